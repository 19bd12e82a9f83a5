/*
 * Writes small tables into a test folder and reads them through Setting, by key or by path. The
 * cases follow a table from its first load through sharing, update, reload and reading ahead, then
 * try the rules and formulas inside tables, and end with the check that gathers mistakes. Lines
 * logged by the host are collected, since some cases depend on what is told and what stays silent.
 */
#include "base/setting.h"

#include <gmock/gmock.h>

#include "base/classData.h"
#include "base/rule/formulaRule.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class SettingTest : public testing::Test {
 protected:
  SettingTest() {
    // Has to be written before Setting is added, which reads the constants then; a later change of
    // this file does not reach CONST() until OnReload.
    Write("const_cfg", "SHAKE = 20, Formula = { 翻倍 = when arg1 * 2 }");
    client.Add<Setting>();
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
  }

  void Write(const std::string& table, std::string_view text) {
    client.host.files.Write("script/setting/" + table + ".cfg", text);
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  std::vector<std::string> log;
};

TEST_F(SettingTest, TablesAreLoadedOnceAndSharedByKeyAndPath) {
  Write("secret_area_cfg", "a = 1");
  const Value table = ALLSETTING("SECRET_AREA_TEMP_CFG");
  Write("secret_area_cfg", "a = 2");
  // The second Write goes unnoticed, as the table is already loaded. Both keys and the path lead
  // to that same table.
  EXPECT_EQ(table["a"].Int(), 1);
  EXPECT_EQ(ALLSETTING("SECRET_CFG"), table);
  EXPECT_EQ(setting().Get("setting/secret_area_cfg"), table);

  setting().Update("SECRET_CFG");
  EXPECT_EQ(ALLSETTING("SECRET_CFG")["a"].Int(), 2);
  // Update puts a new table in place and leaves the old one as it was, so a holder of the old
  // value still reads 1 and has to ask again to see 2.
  EXPECT_EQ(table["a"].Int(), 1);
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(SettingTest, ClientsShareATableUntilOneOfItsFilesChanges) {
  // Each call starts another client on the same folder, and the table it returns outlives that
  // client.
  const auto read = [this] {
    Client other(QuietOptions(folder));
    const Client::Scope there(other);
    other.Add<Setting>();
    const Value table = ALLSETTING("SECRET_CFG");
    EXPECT_EQ(table["Most"].Call({5}), 5);  // with the book of this client
    return table;
  };
  Write("parts", "make times(x) = x * 2");
  Write("secret_area_cfg", "use \"setting/parts\" a = times(2), Most = when max(arg1, 3)");
  const Value table = read();
  EXPECT_EQ(read(), table);
  // Only the file named by "use" changes, yet the table is read again: times(2) gives 2 * 3 = 6,
  // while the table held from before keeps 2 * 2 = 4.
  Write("parts", "make times(x) = x * 3");
  EXPECT_EQ(read()["a"].Int(), 6);
  EXPECT_EQ(table["a"].Int(), 4);
}

TEST_F(SettingTest, ConstantsStayThoseOfTheStart) {
  Write("const_cfg", "SHAKE = 30");
  setting().UpdateAllSetting();
  EXPECT_EQ(CONST()["SHAKE"].Int(), 20);
  // The table behind the key is new after UpdateAllSetting although CONST() still gives the old
  // one, so the two may differ until OnReload.
  EXPECT_EQ(ALLSETTING("CONST_CFG")["SHAKE"].Int(), 30);
  setting().OnReload();
  EXPECT_EQ(CONST()["SHAKE"].Int(), 30);
}

TEST_F(SettingTest, MissingTablesAreToldOnceAndRemembered) {
  // Get by path is silent about a missing table; ALLSETTING tells of it, even after that silent
  // miss.
  EXPECT_TRUE(setting().Get("setting/buff").IsNothing());
  EXPECT_THAT(log, IsEmpty());
  for (const char* key : {"BUFF_CFG", "NO_KEY"}) {
    log.clear();
    EXPECT_TRUE(ALLSETTING(key).IsNothing());
    EXPECT_EQ(log.front(), "no table " + std::string(key));
    EXPECT_GT(log.size(), 1u);  // who asked
  }
  log.clear();
  // The miss is remembered, so the new file is not seen before Update. An empty file then counts
  // as an empty table, not as a missing one.
  Write("buff", "");
  EXPECT_TRUE(ALLSETTING("BUFF_CFG").IsNothing());
  EXPECT_THAT(log, IsEmpty());
  setting().Update("BUFF_CFG");
  EXPECT_TRUE(ALLSETTING("BUFF_CFG").IsTable());
}

TEST_F(SettingTest, TableWithMistakesCountsAsMissing) {
  // The first line is sound, but one mistake costs the whole table. Unlike a missing file, it is
  // told even when asked for by path.
  Write("buff", "a = 1,\nb = os.exit()");
  EXPECT_TRUE(setting().Get("setting/buff").IsNothing());
  EXPECT_THAT(log, ElementsAre("script/setting/buff.cfg:2: unknown word \"os\""));
}

TEST_F(SettingTest, FolderIsOneTable) {
  Write("buff/a", "BuffInfo = { [1] = { Life = 5 } }");
  Write("buff/b", "BuffInfo = { [2] = { Life = 6 } }");
  EXPECT_EQ(ALLSETTING("BUFF_CFG")["BuffInfo"][2]["Life"].Int(), 6);
}

TEST_F(SettingTest, FolderIsReadAheadFileByFile) {
  Write("buff/a", "BuffInfo = { [1] = { Life = 5 } }");
  Write("buff/b", "BuffInfo = { [2] = { Life = 6 } }");
  Write("buff/c", "BuffInfo = { [3] = { Life = drop } }");
  const auto readOne = [] {
    // The callback says when to stop: with left = 1 it answers false once and true from then on,
    // so each call does one step. The counter is made anew for every call of readOne.
    return setting().ReadAhead("setting/buff", [left = 1]() mutable { return left-- <= 0; });
  };
  EXPECT_FALSE(readOne());
  Write("buff/a", "BuffInfo = { [1] = { Life = 7 } }");  // so it begins anew
  // Three files take three unfinished steps, and the fourth call finishes. The limit of 9 keeps a
  // read that never ends from hanging the test.
  int times = 0;
  while (!readOne() && times < 9) ++times;
  EXPECT_EQ(times, 3);
  const Value rows = ALLSETTING("BUFF_CFG")["BuffInfo"];
  // 7 + 6 = 13 shows that the changed file was used; the first version of buff/a would give 5 + 6
  // = 11.
  EXPECT_EQ(rows[1]["Life"].Int() + rows[2]["Life"].Int(), 13);
  EXPECT_TRUE(rows[3]["Life"].IsNothing());
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(SettingTest, RulesOutsideRowsKnowTheirArgumentsAndTheConstants) {
  Write("buff/a", "a = when arg1 + CONST.SHAKE");
  // 1 + 20, with SHAKE from the const_cfg of the fixture.
  EXPECT_EQ(ALLSETTING("BUFF_CFG")["a"].Call({1}).Int(), 21);
}

TEST_F(SettingTest, FormulasCallThoseOfTheConstants) {
  FormulaContext context{};
  // 翻倍 comes from Formula in const_cfg: 4 * 2 + 3 = 11. An unknown name still parses and throws
  // only when the formula is called.
  EXPECT_EQ(ParseFormula("翻倍(4) + arg1")(context, {3}).Int(), 11);
  const FormulaRule unknown = ParseFormula("不存在(1)");
  EXPECT_THROW(unknown(context), AssertError);
}

TEST_F(SettingTest, CheckReadsTheFormulasOfAttributes) {
  client.Add<Classes>();
  Write("human_cfg", R"cfg(Attribute = { BuildAtr = {
    Sound = { Formula = "翻倍(floor(Sound)) + self.Cut" },
    Cut = { Formula = "1 + * Nope(" },
    Misspelt = { Formula = "Suond + 1" } } },
    AttributeCounter = { Add = { Formula = "Nope(arg1)" } })cfg");
  // The line is that of the entry in the table, while "formula:1" counts within the formula text.
  // Sound passes, as it may name itself, self.Cut and the formula of the constants.
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/human_cfg.cfg:3: Cut: formula:1: expected a value",
                          "script/setting/human_cfg.cfg:4: Misspelt: unknown attribute Suond",
                          "script/setting/human_cfg.cfg:5: Add: unknown formula Nope"));
}

TEST_F(SettingTest, CheckFindsEveryMistake) {
  Write("ai_cfg", "a = when\n 没有(1)");
  Write("buff/a", "Rows = { [1] = 1,\n [1] = 2 }");
  Write("buff/b", "Rows = { [2] = do floor(1, 2) end,\n\n [1] = 3 }");
  Write("maps/8", "NpcInfo = {}");
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/buff/a.cfg:2: key 1 is given twice",
                          "script/setting/buff/b.cfg:3: key 1 is given twice",
                          "script/setting/ai_cfg.cfg:1: a: unknown function 没有",
                          "script/setting/buff/b.cfg:1: Rows[2]: wrong number of arguments for "
                          "floor: 2 instead of 1"));
  Write("maps/7", "NpcInfo = {");  // what its rows are needed for would be told, too
  // The second check tells only of the new file and does not repeat the mistakes of the first.
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/maps/7.cfg:1: \"{\" of line 1 is not closed"));
}

TEST_F(SettingTest, TheCheckOutlastsOneThatLacksAnotherTable) {
  // A check that fails becomes one more mistake in the list, under the path of its table, and does
  // not stop the others.
  setting().AddCheck("setting/buff", [](const Table&, const auto&) { Fail("no row 11"); });
  Write("buff/a", "a = 1");
  Write("maps/7", "a = 1, a = 2");
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/buff.cfg:1: no row 11",
                          "script/setting/maps/7.cfg:1: key a is given twice"));
  EXPECT_FALSE(setting().IsChecking());
}

}  // namespace

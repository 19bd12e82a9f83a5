#include <gmock/gmock.h>

#include "base/clsCoreObj.h"
#include "base/rule/readTable.h"
#include "support/testClient.h"

using testing::ElementsAre;

namespace {

class clsFighter : public clsCoreObj {
  GAME_CLASS(clsFighter, clsCoreObj)

 public:
  SAVE_VAR(double, Level)
  SAVE_VAR(Value, Title)
};

class RuleTest : public testing::Test {
 protected:
  RuleTest() {
    client.Add<Classes>();
    book.context = {"OP", "BUFF"};
    book.Add("说话", 1, 2, [this](const Args&, const Args& args) { return Note("说话", args); });
    book.Add(77, 0, 3, [this](const Args&, const Args& args) { return Note("77", args); });
    book.Add("owner", 0, 0, [](const Args& context, const Args&) { return context[0]; });
  }

  Value Note(std::string text, const Args& args) {
    for (const Value& value : args) text += ' ' + value.ToText();
    calls.push_back(text);
    return args[0];
  }

  Table Read(const std::string& text) {
    std::vector<std::string> mistakes;
    const Table table = ReadTable({{"a.cfg", text}}, book, mistakes);
    EXPECT_THAT(mistakes, ElementsAre()) << text;
    return table;
  }

  std::vector<std::string> MistakesIn(const std::vector<TableFile>& files) {
    std::vector<std::string> mistakes;
    ReadTable(files, book, mistakes);
    return mistakes;
  }

  // What the expression gives for OP = 5 and BUFF = { List = { 10, 20 }, Name = "x" }.
  std::string Run(const std::string& expression) {
    const Table buff{{"List", Table::List({10, 20})}, {"Name", "x"}};
    const Value rule = ParseExpression(expression, book);
    try {
      return rule.Call({5, buff, 7, 8}).ToText();
    } catch (const AssertError& error) {
      return error.what();
    }
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  RuleBook book{client.host.time};
  std::vector<std::string> calls;
};

TEST_F(RuleTest, ExpressionsGiveValues) {
  const std::pair<const char*, const char*> cases[] = {
      {"1 + 2 * 3 - 4 / 2", "5"},
      {"-(1 + 2) - -3", "0"},
      {"10 - 2 - 3", "5"},
      {"OP + arg1 * arg2", "61"},
      {"OP == 5 and \"yes\" or \"no\"", "yes"},
      {"OP ~= 5 and \"yes\" or \"no\"", "no"},
      {"not OP > 7 and 3 <= 3", "true"},
      {"not not nil", "false"},
      {"nil or false", "false"},
      {"0 and 1", "1"},
      {"BUFF.List[2] * 0.3", "6"},
      {"BUFF.Name == \"x\"", "true"},
      {"BUFF.Other or 0", "0"},
      {"BUFF.Other.Deeper[3]", "nil"},
      {"min(4, max(2.5, 0.01 * 18 * 18))", "3.24"},
      {"floor(2.9) + floor(-0.5)", "1"},
      {"random(3, 3)", "3"},
      {"77(owner(), {1, 2}) -- calls by number", "5"},
  };
  for (const auto& [expression, result] : cases) EXPECT_EQ(Run(expression), result) << expression;
}

TEST_F(RuleTest, MissingValuesInArithmeticAreNamed) {
  const std::pair<const char*, const char*> cases[] = {
      {"1 + BUFF.TalentValue", "formula:1: BUFF.TalentValue is missing"},
      {"BUFF.List[3] * 2", "formula:1: BUFF.List[3] is missing"},
      {"arg3 < 1", "formula:1: arg3 is missing"},
      {"77() - 1", "formula:1: 77() is missing"},
      {"floor(arg3)", "formula:1: arg3 is missing"},
      {"BUFF.Name / 2", "formula:1: BUFF.Name is no number"},
  };
  for (const auto& [expression, error] : cases) EXPECT_EQ(Run(expression), error) << expression;
}

TEST_F(RuleTest, EvaluationStopsWhenTheOutcomeIsKnown) {
  Run("77(false) and 77(1)");
  Run("77(2) or 77(3)");
  EXPECT_THAT(calls, ElementsAre("77 false", "77 2"));
}

TEST_F(RuleTest, StatementsRunInOrder) {
  const Value rule = Read(R"(
    Respond = do
      let level = OP * 2   -- ten
      if level > 100 then
        说话("big")
      elseif level == 10 then
        let level = 11
        说话("ten", level); 77()
        if BUFF then return level end
      else
        说话("small")
      end
      说话("after", level)
    end)")["Respond"];
  EXPECT_EQ(rule.Call({5, true}).Int(), 11);
  EXPECT_TRUE(rule.Call({5}).IsNothing());
  rule.Call({1});
  EXPECT_THAT(calls, ElementsAre("说话 ten 11", "77", "说话 ten 11", "77", "说话 after 10",
                                 "说话 small", "说话 after 2"));
}

TEST_F(RuleTest, FormulasReadTheirObject) {
  book.context = {"self"};
  book.readsOwner = true;
  book.formula = [](Name name, const Args& args) -> Value {
    Assert(name == "翻倍"_n, "no formula " + name.Str());
    return args[0].Number() * 2;
  };
  clsFighter fighter;
  fighter.SetLevel(4);
  const auto run = [&](const char* text) {
    return ParseExpression(text, book).Call({Ref<clsFighter>(&fighter), 100});
  };
  EXPECT_EQ(run("翻倍(Level + 1) + self.Level + arg1").Int(), 114);
  EXPECT_THROW(run("Title + 1"), AssertError);
  EXPECT_THROW(run("别的(1)"), AssertError);  // only when it runs
}

TEST_F(RuleTest, RowsShareATemplate) {
  const Table table = Read(R"(
    make bonus(amount) = { Add = amount }
    make aura(range, grant) = {
      Life = 9999, Grant = grant, Bonus = bonus(range),
      EventOnCreate = do 77(true, range) end,
    }
    [10043] = aura(500, 10029),
    [10044] = aura(600, { 1 }) + { Life = 5, ShowName = "灵气" },
  )");
  EXPECT_EQ(table.Size(), 2u);
  EXPECT_EQ(table[10043]["Life"].Int(), 9999);
  EXPECT_EQ(table[10043]["Bonus"]["Add"].Int(), 500);
  EXPECT_EQ(table[10044]["Life"].Int(), 5);
  EXPECT_EQ(table[10044]["Grant"][1].Int(), 1);
  EXPECT_EQ(table[10044]["ShowName"].Text(), "灵气");
  table[10043]["EventOnCreate"].Call({});
  table[10044]["EventOnCreate"].Call({});
  EXPECT_THAT(calls, ElementsAre("77 true 500", "77 true 600"));
}

TEST_F(RuleTest, FilesOfOneTableAreJoined) {
  std::vector<std::string> mistakes;
  const Table table = ReadTable({{"a.cfg", "make f(x) = { x }\nRows = { [1] = f(1) }, Size = 1"},
                                 {"b.cfg", "return {\nRows = { [2] = f(2) } }"}},
                                book, mistakes);
  EXPECT_THAT(mistakes, ElementsAre());
  EXPECT_EQ(table["Rows"][2][1].Int(), 2);
  EXPECT_THAT(MistakesIn({{"a.cfg", "Rows = { [1] = {} }, Size = 1"},
                          {"b.cfg", "Rows = {\n[1] = 5 },\nSize = 2"}}),
              ElementsAre("b.cfg:2: key 1 is given twice", "b.cfg:3: key Size is given twice"));
}

TEST_F(RuleTest, EveryMistakeIsTold) {
  EXPECT_THAT(MistakesIn({{"a.cfg", R"(
    a = when 说话() or 没有(1),
    b = do 77(1, 2, 3, 4) end, a = 1,
    make f(x) = { x, when TP }
    c = f(), d = f(1),
    e = when 6(1) + { )"},
                          {"b.cfg", "a = os.exit()"}}),
              ElementsAre("a.cfg:2: wrong number of arguments for 说话: 0 instead of 1 to 2",  //
                          "a.cfg:2: unknown entry 没有",                                       //
                          "a.cfg:3: wrong number of arguments for 77: 4 instead of 0 to 3",    //
                          "a.cfg:4: unknown name TP",                                          //
                          "a.cfg:5: wrong number of arguments for f: 0 instead of 1",          //
                          "a.cfg:6: unknown entry 6",                                          //
                          "a.cfg:6: \"{\" of line 6 is not closed",                            //
                          "b.cfg:1: unknown word \"os\""));
  const std::pair<std::string, const char*> cases[] = {
      {"a = do 5 end", "a.cfg:1: expected a call, let, if or return before this"},
      {"a = do 77()", "a.cfg:1: expected \"end\""},
      {"a = do if 1 77() end end", "a.cfg:1: expected \"then\""},
      {"a = when 1 + and", "a.cfg:1: unexpected \"and\""},
      {"a = when OP.", "a.cfg:1: expected a name"},
      {"a = when (1", "a.cfg:1: expected \")\""},
      {"make a(x) = 5", "a.cfg:1: expected a table"},
      {"make a() = { a() }", "a.cfg:1: unknown word \"a\""},
      {"a = when " + std::string(100000, '('), "a.cfg:1: nested too deep"},
      {"a = when 1" + std::string(100000, '+') + "1", "a.cfg:1: expected a value"},
  };
  for (const auto& [text, mistake] : cases) {
    EXPECT_THAT(MistakesIn({{"a.cfg", text}}), ElementsAre(mistake)) << text.substr(0, 50);
  }
  std::string sum = "a = when 1";
  for (int i = 0; i < 100000; ++i) sum += "+1";
  EXPECT_THAT(MistakesIn({{"a.cfg", sum}}), ElementsAre("a.cfg:1: rule too long"));
}

}  // namespace

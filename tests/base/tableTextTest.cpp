/*
 * Turns tables into text in several forms: the serialized one that is saved and loaded again, the
 * one-line one, and the indented print that goes to the log. The fixture collects the host's log
 * lines, since the printing functions return nothing to compare and a table nested too deep is
 * told there.
 */
#include "base/tableText.h"

#include <gmock/gmock.h>

#include "base/debugPrint.h"
#include "base/fileTools.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class TableText : public testing::Test {
 protected:
  TableText() {
    // Set before DebugPrint is added, so that lines logged from then on are collected.
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    client.Add<DebugPrint>();
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  std::vector<std::string> log;
};

TEST_F(TableText, SerializesOneLineAnEntry) {
  const Table report = Table::List({Table{{"Uid", 5}, {"Atk", 120}, {"Have", 1}}});
  // Entries come sorted by key, not in the order given. The closing brace of an inner table stands
  // as deep as its entries.
  EXPECT_EQ(table::serialize(report),
            "{\n"
            "[1] = {\n"
            "    [\"Atk\"] = 120,\n"
            "    [\"Have\"] = 1,\n"
            "    [\"Uid\"] = 5,\n"
            "    },\n"
            "}");
}

TEST_F(TableText, SerializesKeysAndValuesByKind) {
  const Table table{
      {"a", 0.5},         {10, "x\"\\\n\r"},       {2, 1e15}, {0.25, false}, {268435456, true},
      {true, "left out"}, {"f", Value(Function())}};
  // Keys sort as text, so 10 comes before 2. A line break is written as a backslash and a real
  // line break, a carriage return as \r. The entry with a boolean key and the one holding a
  // function are left out.
  EXPECT_EQ(table::serialize(table),
            "{\n"
            "[0.250000] = false,\n"
            "[10] = \"x\\\"\\\\\\\n\\r\",\n"
            "[2] = 1e+15,\n"
            "[268435456] = true,\n"
            "[\"a\"] = 0.5,\n"
            "}");
  // The second argument limits the depth, the third turns sorting off: "a" then comes before 10,
  // as it was given.
  EXPECT_THAT(table::serialize(table, 20, false), StartsWith("{\n[\"a\"] = 0.5,\n[10]"));
}

TEST_F(TableText, SavedTablesReadBackAsTheyWere) {
  const Table table{{"text", "a\"b\\\r\n"}, {-1, Table::List({1, 0.25, true})}, {1e12, "key"}};
  // Both kinds of slash part the folders, and the last part is the file name. The folder has to
  // exist before the save below.
  CreateDirByFullPath("drama\\new/one.cfg");
  ASSERT_TRUE(table::save(table, "drama/new/one.cfg"));
  EXPECT_EQ(table::serialize(table::load("drama/new/one.cfg").AsTable()), table::serialize(table));
  EXPECT_TRUE(table::load("drama/none.cfg").IsNothing());
  // Paths that leave the folder are refused in two ways: save returns false, CreateDirByFullPath
  // throws.
  EXPECT_FALSE(table::save(table, "../one.cfg"));
  EXPECT_THROW(CreateDirByFullPath("drama/../../one.cfg"), AssertError);
}

TEST_F(TableText, TablesNestedTooDeepAreLeftOutAndTold) {
  Table loop{{"x", 1}};
  loop.Set("me", loop);
  // Depth 2 allows the table and one level within it. The inner "me" would be the third level, so
  // it is left out and told once.
  EXPECT_EQ(table::serialize(loop, 2),
            "{\n[\"me\"] = {\n    [\"x\"] = 1,\n    },\n[\"x\"] = 1,\n}");
  EXPECT_THAT(log, ElementsAre(StartsWith("待存储table超过可允许的table深度")));
  EXPECT_THAT(table::Table2String(loop), HasSubstr("[\"x\"] = 1,"));
  // Ends the loop, so the table no longer holds itself when the test is over.
  loop.Set("me", {});
}

TEST_F(TableText, OneLineForm) {
  const Table table{{1, "a\"b"}, {"k", Table{{7, true}}}};
  EXPECT_EQ(table::Table2String(table), "{[1] = \"a\"b\",[\"k\"] = {[7] = nil,},}");
}

TEST_F(TableText, ValuesShowTheirKind) {
  // Numbers are marked n, text s and tables t, while true carries its full type name. false shows
  // as nil, just like an empty value.
  const struct {
    Value value;
    const char* text;
  } cases[] = {{{}, "nil"}, {false, "nil"},       {true, "[\"true\"]boolean"},
               {5, "[5]n"}, {0.5, "[0.500000]n"}, {"a", "[\"a\"]s"}};
  for (const auto& [value, text] : cases) EXPECT_EQ(output_value(value), text);
  EXPECT_THAT(output_value(Table()), testing::MatchesRegex("\\[0x[0-9a-f]+\\]t"));
}

TEST_F(TableText, PrintsATableOnceAndThenItsPath) {
  const Table inner{{"x", 1}};
  // The same inner table stands under both keys. It is written out under the first, and the second
  // gives only the path to it, counted from the root.
  table::print(Table{{"a", inner}, {"b", inner}});
  EXPECT_THAT(log, ElementsAre("      {",                                //
                               "        [\"a\"]s = ",                    //
                               "          {",                            //
                               "            [\"x\"]s = [1]n",            //
                               "          }",                            //
                               "        [\"b\"]s = [ .root_table.a ]t",  //
                               "      }"));
  log.clear();
  table::print(5);
  EXPECT_EQ(log[0], "deep_print error, parameter accept is not a table!");
}

TEST_F(TableText, DebugLinesFollowTheirSwitch) {
  XDEBUG("combat"_n, "hit", 1);
  EXPECT_THAT(log, IsEmpty());
  XDEBUG_TAGS()["combat"] = true;
  XDEBUG("combat"_n, "hit", 1);
  // Printed although this test never sets a switch for "net"; the line of XDEBUG above needed the
  // one for "combat".
  X_TABLE_DEBUG("net"_n, Table());
  EXPECT_THAT(log, ElementsAre("[combat]\thit\t1", "[net]", "      {", "      }"));
}

}  // namespace

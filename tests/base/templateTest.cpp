/*
 * Feeds short table texts to ReadTable and compares either the resulting table, written as one
 * line of text, or the list of mistakes. The cases cover templates with their parameters and
 * merging, tables spread over several files, templates shared through "use", and the wording and
 * line of each mistake. Shared files are written to the host's folder, while the tables under test
 * are passed in directly.
 */
#include <gmock/gmock.h>

#include <set>

#include "base/rule/readTable.h"
#include "base/setting.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class TemplateTest : public testing::Test {
 protected:
  // With sorted keys; a rule as what it gives.
  static std::string Show(const Value& value) {
    // A rule is called without arguments and its result shown, so rules that need arguments do not
    // fit here. The set sorts the entries by their text, which makes the result independent of the
    // order in the table.
    if (value.IsFunction()) return Show(value.Call({}));
    if (!value.IsTable()) return value.ToText();
    std::set<std::string> entries;
    for (const auto& [key, entry] : value) entries.insert(key.ToText() + '=' + Show(entry));
    std::string text;
    for (const std::string& entry : entries) text += (text.empty() ? "" : " ") + entry;
    return '{' + text + '}';
  }

  // Needs at least one file, as the first one's text labels a failure. Mistakes fail the test, but
  // the table is shown all the same.
  static std::string Read(const std::vector<TableFile>& files) {
    std::vector<std::string> mistakes;
    const Table table = ReadTable(files, mistakes);
    EXPECT_THAT(mistakes, IsEmpty()) << files[0].text;
    return Show(table);
  }

  static std::vector<std::string> MistakesIn(const std::vector<TableFile>& files) {
    std::vector<std::string> mistakes;
    ReadTable(files, mistakes);
    return mistakes;
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  Setting& tables = client.Add<Setting>();
};

// "+" merges tables key by key, with the right side winning: Life = 9 replaces 5 and Interval
// stays. Lists written without keys are replaced whole, so { 1, 2 } + { 3 } gives { 3 }, whereas
// rows with explicit keys are merged. drop removes a key, at any depth tried here, and like(7)
// starts from a copy of an earlier row's content.
TEST_F(TemplateTest, TemplatesComputeAndMerge) {
  // A default may use an earlier parameter: f(1) gives y = 2, and z stays out because nil + 1 is
  // nil. The remainder takes the sign of the divisor: 5 * -4 % 7 = 1. A template keeps what it
  // named when it was made, so g() gives 1 after f is made anew. A return inside a block passed
  // in, or inside a template called from a block, ends the surrounding rule.
  const std::pair<const char*, const char*> cases[] = {
      {"make g(n) = { Add = n } make f(x) = { x, Bonus = g(x) } a = f(5)",
       "{a={1=5 Bonus={Add=5}}}"},
      {"make N = 4 a = 1 + N * 2, b = (1 + N) * -N % 7, c = 'n' + N", "{a=9 b=1 c=n4}"},
      {"make f(x, y = x * 2, z = nil) = { y = y, z = z + 1 } a = f(1), b = f(1, z = 3)",
       "{a={y=2} b={y=2 z=4}}"},
      {"make f(k = nil, on = nil) = { [k] = 1, [k + 1] = 2 } + (on and { on = on }) a = f(), "
       "b = f(7, true)",
       "{a={} b={7=1 8=2 on=true}}"},
      {"a = { [1] = { Life = 5, Interval = 1 } } + { [1] = { Life = 9 } }",
       "{a={1={Interval=1 Life=9}}}"},
      {"a = { L = { [1] = { x = 1 } } } + { L = { [1] = { y = 2 } } }", "{a={L={1={x=1 y=2}}}}"},
      {"a = { Ids = { 1, 2 }, L = { { x = 1 } } } + { Ids = { 3 }, L = { { y = 2 } } }",
       "{a={Ids={1=3} L={1={y=2}}}}"},
      {"make f() = { x = 1, y = { z = 2, w = 3 } } a = f() + ({ x = drop } + { y = { z = drop } })",
       "{a={y={w=3}}}"},
      {"[7] = { x = { y = 1 } }, [8] = like(7) + { x = { z = 2 } }",
       "{7={x={y=1}} 8={x={y=1 z=2}}}"},
      {"{ { x = 1 }, like(1) + { y = 2 } }", "{1={x=1} 2={x=1 y=2}}"},
      {"make f() = 1 make g() = f() make f() = 2 a = g(), b = f()", "{a=1 b=2}"},
      {"make f() = { a = 1 } return f() + { b = 2 }", "{a=1 b=2}"},
      {"make f(x) = { when x * 2 } a = f(2), b = f(3)", "{a={1=4} b={1=6}}"},
      {"make f(test, first = nil) = do first; if test then return 1 end end "
       "a = f(when 1 < 2), b = f(false), c = f(true, do return 2 end)",
       "{a=1 b=nil c=2}"},
      {"make give(n) = do return n end a = do give(3) end", "{a=3}"},
      {"make f(entry) = when entry(-2), a = f('abs')", "{a=2}"},
  };
  for (const auto& [text, table] : cases) EXPECT_EQ(Read({{"a.cfg", text}}), table) << text;
}

TEST_F(TemplateTest, FilesOfOneTableAreJoined) {
  // Templates and rows of the first file are known in the second: f(2) and like(1) both reach back
  // into a.cfg.
  EXPECT_EQ(Read({{"a.cfg", "make f(x) = { x }\nRows = { [1] = f(1) }, Size = 1"},
                  {"b.cfg", "return {\nRows = { [2] = f(2), [3] = like(1) + { x = 1 } } }"}}),
            "{Rows={1={1=1} 2={1=2} 3={1=1 x=1}} Size=1}");
  // Joining files is stricter than "+": a key in both is a mistake, told at its place in the later
  // file. Only tables such as Rows are joined.
  EXPECT_THAT(MistakesIn({{"a.cfg", "Rows = { [1] = {} }, Size = 1"},
                          {"b.cfg", "Rows = {\n[1] = 5 },\nSize = 2"}}),
              ElementsAre("b.cfg:2: key 1 is given twice", "b.cfg:3: key Size is given twice"));
}

TEST_F(TemplateTest, TablesShareTheTemplatesOfAFile) {
  // The file names itself in "use", which must not load it endlessly. Its own entry Own = 1 stays
  // out of the tables that use it.
  client.host.files.Write("script/setting/rigs.cfg",
                          "use 'setting/rigs'\nmake rig(size) = {\nSize = size * 2 }, Own = 1");
  EXPECT_EQ(Read({{"a.cfg", "use 'setting/rigs'\nreturn rig(2) + { Name = 'x' }"}}),
            "{Name=x Size=4}");
  EXPECT_THAT(MistakesIn({{"a.cfg", "use 'setting/rigs' a = rig({})"}}),
              ElementsAre("a.cfg:1: cannot work out a table * 2, at "
                          "script/setting/rigs.cfg:3"));
}

TEST_F(TemplateTest, NoSharedTemplateTakesThePlaceOfAnother) {
  client.host.files.Write("script/setting/one.cfg", "make A = 1 make A = A + 1");
  client.host.files.Write("script/setting/other.cfg", "use 'setting/one'\nmake A = 5");
  // A file may make its own name anew, and so may the table that uses it: 1 + 1 = 2 in one.cfg,
  // then 2 + 2 = 4 here.
  EXPECT_EQ(Read({{"a.cfg", "use 'setting/one' make A = A + 2 a = A"}}), "{a=4}");
  EXPECT_THAT(MistakesIn({{"a.cfg", "use 'setting/other' a = A"}}),
              ElementsAre("script/setting/other.cfg:2: another file in use makes A, too"));
}

TEST_F(TemplateTest, MistakesOfFormAreToldWithTheirLine) {
  // Long enough to exhaust the stack if the depth of a rule were not limited; it has to end in a
  // mistake instead.
  std::string sum = "a = when 1";
  for (int i = 0; i < 100000; ++i) sum += "+1";
  // Names must be known before they are used, so a template cannot call itself and like(3) cannot
  // look ahead. A brace left open is told at the line where the text ends, with the line that
  // opened it in the message.
  const std::pair<std::string, const char*> cases[] = {
      {"make f(x) = { x }\nc = f()", "a.cfg:2: wrong number of arguments for f: 0 instead of 1"},
      {"make f(x, y = 1) = x a = f(y = 2)", "a.cfg:1: an argument of f is missing"},
      {"make f(x) = x a = f(z = 2)", "a.cfg:1: unknown parameter z"},
      {"make a() = { a() }", "a.cfg:1: unknown word \"a\""},
      {"[2] = like(3), [3] = {}", "a.cfg:1: no row 3 stands before this one"},
      {"use 'setting/nope'", "a.cfg:1: no file script/setting/nope.cfg"},
      {"[{}] = 1", "a.cfg:1: expected a number or text as key"},
      {"a = os.exit()", "a.cfg:1: unknown word \"os\""},
      {"a = when 6(1) + {\n", "a.cfg:2: \"{\" of line 1 is not closed"},
      {"a = do 5 end", "a.cfg:1: expected a call, let, if or return before this"},
      {"a = do 77()", "a.cfg:1: expected \"end\""},
      {"a = do if 1 77() end end", "a.cfg:1: expected \"then\""},
      {"a = when 1 + and", "a.cfg:1: unexpected \"and\""},
      {"a = when OP.", "a.cfg:1: expected a name"},
      {"a = when (1", "a.cfg:1: expected \")\""},
      {"a = " + std::string(100000, '('), "a.cfg:1: nested too deep"},
      {"a = when " + std::string(100000, '('), "a.cfg:1: nested too deep"},
      {"a = when 1" + std::string(100000, '+') + "1", "a.cfg:1: expected a value"},
      {sum, "a.cfg:1: rule too long"},
  };
  for (const auto& [text, mistake] : cases) {
    // Each text gives exactly one mistake, with no others following from it. The label is cut to
    // 50 characters because some texts are over 100000 long.
    EXPECT_THAT(MistakesIn({{"a.cfg", text}}), ElementsAre(mistake)) << text.substr(0, 50);
  }
}

}  // namespace

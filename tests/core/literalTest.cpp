#include "core/literal.h"

#include <gmock/gmock.h>

#include <sstream>

namespace {

// A table in one line, in the order of its walk.
std::string Show(const Value& value) {
  std::ostringstream text;
  if (value.IsText()) {
    text << '"' << value.Text() << '"';
  } else if (value.IsTable()) {
    const char* before = "{";
    for (const auto& [key, inner] : value) {
      text << std::exchange(before, " ") << key.ToText() << '=' << Show(inner);
    }
    text << (value.begin() == value.end() ? "{}" : "}");
  } else {
    text << value.ToText();
  }
  return text.str();
}

std::string MistakeOf(const std::string& text) {
  try {
    ReadLiteralFile(text, "a.cfg");
    return "none";
  } catch (const AssertError& error) {
    return error.what();
  }
}

TEST(Literal, ReadsEveryForm) {
  const struct {
    const char* text;
    const char* table;
  } cases[] = {
      {"", "{}"},
      {"1, 2; 3,", "{1=1 2=2 3=3}"},
      {"{1, 2}", "{1={1=1 2=2}}"},
      {"Name = 'a', [\"b c\"] = \"d\", [7] = {}, 灵气 = true",
       R"({Name="a" b c="d" 7={} 灵气=true})"},
      {"-1, +2.5, .5, 1e3, -1.5E-2, 0.1, 123456789012345678901234567890",
       "{1=-1 2=2.5 3=0.5 4=1000 5=-0.015 6=0.1 7=1.2345678901235e+29}"},
      {R"("a\"b\\c\n\065\
", 'it\'s "so"')",
       "{1=\"a\"b\\c\nA\n\" 2=\"it's \"so\"\"}"},
      {"0xFF8000, 0x0, 0", "{1=16744448 2=0 3=0}"},
      {"-- first\n1, -- second, 5\n-2 --", "{1=1 2=-2}"},
      {"1, nil, 3, a = nil, b = false", "{1=1 3=3 b=false}"},
      {"[1] = 'a', [2] = 'b', [4] = 'd', [3] = 'c'", R"({1="a" 2="b" 3="c" 4="d"})"},
      {"a = 1, b = 2, a = 3", "{a=3 b=2}"},
      {"[1] = 1, 2, [2] = 5, [1] = 3", "{1=3 2=5}"},
      {"returned = 1", "{returned=1}"},
  };
  for (const auto& [text, table] : cases) EXPECT_EQ(Show(ReadLiteral(text)), table) << text;
}

TEST(Literal, FileMayStandInBracesAndAfterReturn) {
  for (const char* text :
       {"a = 1", "{ a = 1 }", "return \n{\n[\"a\"] = 1,\n} -- end", "return a = 1"}) {
    EXPECT_EQ(Show(ReadLiteralFile(text, "a.cfg")), "{a=1}") << text;
  }
  EXPECT_EQ(Show(ReadLiteralFile("return = 1", "a.cfg")), "{return=1}");
}

TEST(Literal, MistakesNameFileAndLine) {
  const std::pair<std::string, const char*> cases[] = {
      {"a = 1,\nb = {\n c = 2,\n", "a.cfg:4: \"{\" of line 2 is not closed"},
      {"a = 1\n}", "a.cfg:2: \"}\" without \"{\""},
      {"{ a = 1 }\n, 2", "a.cfg:2: text after the end"},
      {"a = 1 b = 2", "a.cfg:1: expected \",\" or \"}\""},
      {"a = 1 -- one\n\nb = 2", "a.cfg:1: expected \",\" or \"}\""},
      {"1,, 2", "a.cfg:1: expected a value"},
      {"a =\n\nos.exit()", "a.cfg:3: unknown word \"os\""},
      {"[{}] = 1", "a.cfg:1: expected a value"},
      {"\n'abc\n'", "a.cfg:2: text is not closed"},
      {"'abc", "a.cfg:1: text is not closed"},
      {"'\\q'", "a.cfg:1: unknown escape"},
      {"'\\999'", "a.cfg:1: character number above 255"},
      {"12ab", "a.cfg:1: malformed number"},
      {"1e999", "a.cfg:1: number out of range"},
      {"0x", "a.cfg:1: malformed number"},
      {"0xFFG", "a.cfg:1: malformed number"},
      {std::string(1000000, '{'), "a.cfg:1: nested too deep"},
      {std::string("1, \0 2", 6), "a.cfg:1: expected a value"},
  };
  for (const auto& [text, mistake] : cases)
    EXPECT_EQ(MistakeOf(text), mistake) << text.substr(0, 50);
}

}  // namespace

#include "core/text.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

TEST(Text, SplitKeepsEmptyPieces) {
  EXPECT_THAT(text::split("", ","), IsEmpty());
  EXPECT_THAT(text::split("a,,b", ","), ElementsAre("a", "", "b"));
  EXPECT_THAT(text::split(",a,", ","), ElementsAre("", "a", ""));
  EXPECT_THAT(text::split("1.2.3", "%."), ElementsAre("1", "2", "3"));
  EXPECT_THAT(text::splitbystr("|a||b|", "|"), ElementsAre("a", "b"));
  EXPECT_THROW(text::split("a", ""), AssertError);
}

TEST(Text, AlignsByBytes) {
  EXPECT_EQ(text::align_left("ab", 5), "ab   ");
  EXPECT_EQ(text::align_right("ab", 5), "   ab");
  EXPECT_EQ(text::align_center("ab", 5), " ab  ");
  for (const auto align : {text::align_left, text::align_right, text::align_center}) {
    EXPECT_EQ(align("abc", 2), "abc");
  }
}

TEST(Text, TrimsAndComparesEnds) {
  EXPECT_EQ(text::trim(" \t\r\n a b \v\f"), "a b");
  EXPECT_EQ(text::trim(" \n"), "");
  EXPECT_EQ(text::trim_typed("　 a　b 　\n"), "a　b");
  EXPECT_TRUE(text::startswith("a.b", "a."));
  EXPECT_FALSE(text::startswith("axb", "a."));
  EXPECT_TRUE(text::endswith("a.b", ""));
  EXPECT_FALSE(text::endswith("b", "a.b"));
}

TEST(Text, CountsAndCutsCharacters) {
  const std::string name = "主城门a";
  EXPECT_EQ(text::len_utf8(name), 4);
  EXPECT_EQ(text::utf8length(name), 4);
  EXPECT_EQ(text::utf8length(name, true), 7);
  EXPECT_EQ(text::utf8sub(name, 2, 2), "城门");
  EXPECT_EQ(text::utf8sub(name, 4, 9), "a");
  EXPECT_EQ(text::utf8sub(name, 9, 1), "");
  for (const auto& [most, fitting] :
       {std::pair(7, "主城门a"), {6, "主城门"}, {5, "主城"}, {1, ""}, {0, ""}}) {
    EXPECT_EQ(text::utf8fit(name, most), fitting);
  }
  EXPECT_THAT(text::getword(name, 4), Pair("城", 3));
  EXPECT_THAT(text::getword("\xFFz", 1), Pair("\xFF", 1));
}

TEST(Text, BrokenCharactersEndWithTheText) {
  const std::string cut = "a\xE4\xB8";
  EXPECT_EQ(text::utf8length(cut), 2);
  EXPECT_EQ(text::utf8sub(cut, 2, 3), "\xE4\xB8");
  EXPECT_THAT(text::getword(cut, 2), Pair("\xE4\xB8", 3));
}

TEST(Text, FormatsLikeC) {
  const struct {
    const char* pattern;
    Value value;
    const char* text;
  } cases[] = {{"Lv.%d!", 12.9, "Lv.12!"},
               {"%05d|", -42, "-0042|"},
               {"%-6.2f|", 3.14159, "3.14  |"},
               {"%+i", 5, "+5"},
               {"%06X", 0xC9CCC6, "C9CCC6"},
               {"%x", 1e11, "174876e800"},
               {"%c%%", 65, "A%"},
               {"%s", 0.5, "0.5"},
               {"%5.2s|", "abc", "   ab|"},
               {"%d", "12", "12"},  // messages carry numbers as texts too
               {"%d", 1e300, "9223372036854775807"}};
  for (const auto& [pattern, value, text] : cases) {
    EXPECT_EQ(text::Format(pattern, {value}), text) << pattern;
  }
}

TEST(Text, FormatReadsNoMoreThanItWasGiven) {
  EXPECT_EQ(text::Format("%s+%d", {1}), "1+");
  EXPECT_EQ(text::Format("%s", {1, 2, 3}), "1");
  EXPECT_EQ(text::Format("10% 20%, 提升5%伤害%n%p%", {1}), "10% 20%, 提升5%伤害%n%p%");
  EXPECT_EQ(text::Format("%999999d", {1}), "%999999d");
  EXPECT_EQ(text::Format("%.99f", {1e308}).size(), 309u + 1 + 99);
}

TEST(Text, ReadsNumbersAsPeopleWriteThem) {
  for (const auto& [written, number] : {std::pair("12", 12.0),
                                        {" -0.5 ", -0.5},
                                        {"+30", 30},
                                        {"0x1E", 30},
                                        {"-0xff", -255},
                                        {"2e3", 2000}}) {
    EXPECT_EQ(text::ToNumber(written), Value(number)) << written;
  }
  for (const char* const none : {"", "+", "--1", "+-1", "0x", "0x-1", "1 2", "nan", "1e999"}) {
    EXPECT_TRUE(text::ToNumber(none).IsNothing()) << none;
  }
}

TEST(Text, ReadsTheBodyOfATable) {
  const Table table = text::String2Table("1, -2.5; {3}, k = 'a', [7] = \"b\",");
  EXPECT_EQ(table[2].Number(), -2.5);
  EXPECT_EQ(table[3][1].Int(), 3);
  EXPECT_EQ(table["k"].Text(), "a");
  EXPECT_EQ(table[7].Text(), "b");
  EXPECT_THROW(text::String2Table("os.exit()"), AssertError);
}

}  // namespace

/*
 * Turns literal text into Tables by recursive descent. The text has to outlive the reader's work,
 * since cursor, words and error places point into it. NextEntry finds a key, ReadValue reads what
 * belongs to it, and a brace leads back into ReadEntries. All open tables share the stacks m_List
 * and m_Named: each uses the part from its own start and cuts it off once it is built. The zero
 * behind the text lets the steps look ahead without a bounds check. Lines are counted only when a
 * place is asked for.
 */
#include "core/literal.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdint>
#include <cstring>

namespace {

constexpr int kDeepest = 100;

// The order counts: `>= kDigit` tests for a character that may continue a word. kOther is 0, so
// table entries that are not set fall to it.
enum Class : std::uint8_t { kOther, kBlank, kDigit, kLetter };

constexpr std::array<Class, 256> kClasses = [] {
  std::array<Class, 256> classes{};
  for (const char c : {' ', '\t', '\n', '\r', '\v', '\f'}) classes[static_cast<int>(c)] = kBlank;
  for (int c = '0'; c <= '9'; ++c) classes[c] = kDigit;
  for (int c = 'a'; c <= 'z'; ++c) classes[c] = classes[c - 'a' + 'A'] = kLetter;
  classes['_'] = kLetter;
  for (int c = 128; c < 256; ++c) classes[c] = kLetter;  // names may be Chinese
  return classes;
}();

// 10^0 to 10^18, all exact as doubles. ReadNumber uses them for at most 18 digits, so its count of
// decimals stays a valid index.
constexpr std::array<double, 19> kPowers = [] {
  std::array<double, 19> powers{1};
  for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
  return powers;
}();

// Without the cast, bytes from 128 on would be negative indexes where char is signed.
Class ClassOf(char c) { return kClasses[static_cast<unsigned char>(c)]; }

// The first sign on the rest of the line that belongs into texts alone, as an input method writes
// it in place of a comma, a bracket or a quote. Empty if there is none.
std::string_view FullWidthSign(const char* at) {
  constexpr std::string_view kSigns[] = {"，", "、", "（", "）", "｛", "｝", "［",
                                         "］", "【", "】", "“",  "”",  "‘",  "’",
                                         "＝", "＋", "－", "：", "；", "。"};
  for (; *at && *at != '\n' && *at != '"' && *at != '\''; ++at) {
    for (const std::string_view sign : kSigns) {
      // strnlen stops at the closing zero, so a sign is not compared beyond the end of the text.
      if (std::string_view(at, strnlen(at, sign.size())) == sign) return sign;
    }
  }
  return {};
}

}  // namespace

Table ReadLiteral(std::string_view body) {
  // A view need not end with a zero, which the reader relies on; the copy has one.
  const std::string text(body);
  LiteralReader reader;
  reader.Open(text, "literal");
  return reader.ReadBody();
}

Table ReadLiteralFile(const std::string& text, std::string_view file) {
  LiteralReader reader;
  reader.Open(text, file);
  return reader.ReadFile();
}

LiteralReader::Level::Level(LiteralReader& reader) : m_Reader(reader) {
  // Checked before the count goes up: when a constructor throws, its destructor does not run, and
  // the depth would stay too high.
  if (reader.m_Depth >= kDeepest) reader.Fail("nested too deep");
  ++reader.m_Depth;
}

void LiteralReader::Open(const std::string& text, std::string_view file) {
  const char* begin = text.c_str();
  m_Here = {begin, begin + text.size(), begin, 1, Name(file)};
}

Table LiteralReader::ReadBody() {
  const Table table = ReadEntries();
  CloseFile(nullptr);
  return table;
}

Table LiteralReader::ReadFile() {
  const char* const brace = OpenFile();
  const Table table = ReadEntries();
  CloseFile(brace);
  return table;
}

const char* LiteralReader::OpenFile() {
  // These bytes count as letters and would otherwise become part of the first word.
  if (Take("\xEF\xBB\xBF")) Fail("a byte order mark; save the file without one");
  const Place start = m_Here;
  // In `return = 5` the word is a key, so the cursor goes back before it.
  if (TakeWord() != "return" || Peek() == '=') m_Here = start;
  return Take('{') ? m_Here.at - 1 : nullptr;
}

void LiteralReader::CloseFile(const char* brace) {
  if (brace) CloseTable(brace);
  SkipBlank();
  if (!IsEnd()) Fail(*m_Here.at == '}' ? "\"}\" without \"{\"" : "text after the end");
}

void LiteralReader::CloseTable(const char* brace) {
  if (!Take('}')) Fail("\"{\" of line " + std::to_string(LineOf(brace)) + " is not closed");
}

// Values that continue the list 1, 2, 3 ... go to m_List, the others to m_Named. The starts are
// kept as indexes because nested tables may make the vectors grow and move.
Table LiteralReader::ReadEntries() {
  const std::size_t list = m_List.size();
  const std::size_t named = m_Named.size();
  const std::size_t outerList = std::exchange(m_ListStart, list);
  bool listHasKeys = false;
  std::size_t place = 0;  // of the last value without key
  bool numbered = false;  // some named entry has a number as key
  Value key;
  for (bool first = true; NextEntry(first, key); first = false) {
    const char* const at = m_Here.at;
    const bool keyless = key.IsNothing();
    // The place is used up even if the value turns out to be nil: in { 5, nil, 7 } the 7 has key
    // 3, does not continue the list of one and goes to m_Named.
    if (keyless) key = ++place;
    const Entry entry(*this, key);
    Value value = ReadValue();
    if (*m_Here.at != ',' && *m_Here.at != '}') value = ReadOn(std::move(value));
    if (value.IsNothing() || key.IsBool()) continue;
    if (key.IsNumber()) {
      // A written number may continue the list only while no number has gone to m_Named. After {
      // [2] = a, [1] = b, [2] = c } all three are there in the order written, none split off into
      // the list.
      if ((keyless || !numbered) && key.Number() == m_List.size() - list + 1.0) {
        m_List.push_back(std::move(value));
        listHasKeys |= !keyless;
        continue;
      }
      numbered = true;
    }
    m_Named.push_back({std::move(key), std::move(value)});
    m_KeyAt.push_back(at);
  }
  std::size_t twice;
  const Table table =
      Table::Build(std::span(m_List).subspan(list), std::span(m_Named).subspan(named), &twice);
  // m_KeyAt runs parallel to m_Named, so the same index gives the place in the text where the
  // repeated entry stands.
  for (std::size_t i = named + twice; i < m_Named.size(); ++i) {
    if (!m_Named[i].key.IsNothing()) OnKeyTwice(m_KeyAt[i], m_Named[i].key);
  }
  if (listHasKeys) OnNumberedList(table);
  // Gives the shared stacks back to the table around this one, whose own entries lie below these
  // starts.
  m_ListStart = outerList;
  m_List.resize(list);
  m_Named.resize(named);
  m_KeyAt.resize(named);
  return table;
}

bool LiteralReader::NextEntry(bool first, Value& key) {
  if (!first && !TakeSeparator() && *m_Here.at != '}' && !IsEnd()) {
    const char* end = m_Here.at;  // of the entry before, which may lie some lines above
    while (ClassOf(end[-1]) == kBlank) --end;
    FailAt(end, "expected \",\" or \"}\"");
  }
  for (;;) {
    const char next = Peek();
    if (next == '}' || IsEnd()) return false;
    if (next == '[') {
      ++m_Here.at;
      key = ReadKey();
      Expect(']');
      Expect('=');
      return true;
    }
    const Place start = m_Here;
    const std::string_view word = TakeWord();
    // A word before "==" is no key but the start of a value, which ReadValue then gets whole.
    if (!word.empty() && Peek() == '=' && m_Here.at[1] != '=') {
      ++m_Here.at;
      key = Name(word);
      return true;
    }
    const Entry aside(*this, Value());  // what a definition holds is no entry of this table
    if (word.empty() || !ReadDefinition(word)) {
      // Neither key nor definition, so it is a value. The cursor returns to its start, whatever
      // ReadDefinition has read by then.
      m_Here = start;
      key = Value();
      return true;
    }
    TakeSeparator();
  }
}

Value LiteralReader::ReadValue() {
  const char next = Peek();
  if (next == '"' || next == '\'') return ReadText();
  if (ClassOf(next) == kLetter) {
    const std::string_view word = TakeWord();
    if (word == "true") return true;
    if (word == "false") return false;
    if (word == "nil") return {};
    return ReadWord(word);
  }
  // "-5" is a number at once; "-x" and "(" go to ReadOperand, which a derived reader may answer.
  // Here it reads a number too, so "-.5" still works.
  if (next == '(' || (next == '-' && ClassOf(m_Here.at[1]) != kDigit)) return ReadOperand();
  if (next != '{') return ReadNumber();
  const Level level(*this);
  const char* const brace = m_Here.at++;
  const Table table = ReadEntries();
  CloseTable(brace);
  return table;
}

Value LiteralReader::ReadKey() {
  const char start = Peek();
  // A quoted key becomes a Name like a bare word, so ["a"] and a are the same key.
  return start == '"' || start == '\'' ? Value(Name(ReadText().Text())) : Value(ReadNumber());
}

const Value* LiteralReader::FindEarlier(const Value& key) const {
  const std::size_t place = static_cast<std::size_t>(std::max(key.Int(), 0));
  // Places count from 1 within the innermost table: with m_ListStart 4, key 2 is m_List[5]. The
  // pointer given holds only until another entry is stored.
  if (place > 0 && m_ListStart + place <= m_List.size()) return &m_List[m_ListStart + place - 1];
  // From the back, so that the latest entry wins and inner tables come before outer ones.
  const auto found = std::find_if(m_Named.rbegin(), m_Named.rend(),
                                  [&](const TableEntry& entry) { return entry.key == key; });
  return found == m_Named.rend() ? nullptr : &found->value;
}

Value LiteralReader::ReadWord(std::string_view word) {
  FailAt(word.data(), "unknown word \"" + std::string(word) + '"');
}

double LiteralReader::ReadNumber() {
  const char* const start = m_Here.at;
  const char* at = start;
  const bool negative = *at == '-';
  if (*at == '-' || *at == '+') ++at;
  const char* const digits = at;
  // Up to 18 digits fit; below 2^53 and with few decimals one division is exact.
  std::uint64_t whole = 0;
  while (ClassOf(*at) == kDigit) whole = whole * 10 + static_cast<unsigned>(*at++ - '0');
  std::ptrdiff_t count = at - digits;
  std::ptrdiff_t decimals = 0;
  if (*at == '.') {
    const char* const point = at++;
    while (ClassOf(*at) == kDigit) whole = whole * 10 + static_cast<unsigned>(*at++ - '0');
    decimals = at - point - 1;
    count += decimals;
  }
  // A sign or a point alone has no digits. A value that is missing, as between two commas, ends
  // here too.
  if (count == 0) Fail("expected a value");
  double number;
  // For 0xFF8000 the loop above has stopped behind the 0; from_chars reads the rest as 16744448.
  // More than 32 bits count as malformed.
  if (*at == 'x' && at == digits + 1 && whole == 0) {
    std::uint32_t code = 0;
    const auto [end, error] = std::from_chars(at + 1, m_Here.end, code, 16);
    if (error != std::errc()) Fail("malformed number");
    number = code;
    at = end;
  } else if (count <= 18 && whole <= (1ull << 53) && *at != 'e' && *at != 'E') {
    // 2.5 gives whole 25 and one decimal, so 25 / 10. With more than 18 digits `whole` may have
    // wrapped, but then from_chars reads the digits afresh.
    number = static_cast<double>(whole) / kPowers[decimals];
  } else {
    const auto [end, error] = std::from_chars(digits, m_Here.end, number);
    if (error != std::errc()) Fail("number out of range");
    at = end;
  }
  // Refuses a number that runs on, such as 12a or 1.2.3, rather than reading the rest as something
  // else.
  if (ClassOf(*at) >= kDigit || *at == '.') Fail("malformed number");
  m_Here.at = at;
  return negative ? -number : number;
}

Value LiteralReader::ReadText() {
  const char* const start = m_Here.at + 1;
  const char quote = *m_Here.at;
  const char* at = start;
  while (*at != quote && *at != '\\' && *at != '\n' && (*at != 0 || at != m_Here.end)) ++at;
  // Without escapes the text is taken straight from the source; only others are put together in
  // m_Text.
  if (*at == quote) {
    m_Here.at = at + 1;
    return std::string_view(start, at);
  }
  m_Text.assign(start, at);
  while (*at != quote) {
    // The cursor still stands at the opening quote, so the mistake is told with the line where the
    // text began.
    if (*at == '\n' || at == m_Here.end) Fail("text is not closed");
    if (*at == '\\') {
      m_Text += ReadEscape(++at);
    } else {
      m_Text += *at++;
    }
  }
  m_Here.at = at + 1;
  return m_Text;
}

char LiteralReader::ReadEscape(const char*& at) {
  if (ClassOf(*at) == kDigit) {
    int code = 0;
    // At most three decimal digits: "\0655" is character 65 and then a 5, so "A5".
    for (int i = 0; i < 3 && ClassOf(*at) == kDigit; ++i) code = code * 10 + *at++ - '0';
    if (code > 255) FailAt(at, "character number above 255");
    return static_cast<char>(code);
  }
  // Both strings are matched by position and must keep the same order and length. A backslash
  // before a line break puts the break into the text.
  constexpr std::string_view kLetters = "abfnrtv\n\\\"'";
  constexpr std::string_view kMeanings = "\a\b\f\n\r\t\v\n\\\"'";
  const std::size_t found = kLetters.find(*at);
  if (found == kLetters.npos) FailAt(at, "unknown escape");
  ++at;
  return kMeanings[found];
}

void LiteralReader::SkipBlank() {
  const char* at = m_Here.at;
  for (;;) {
    while (ClassOf(*at) == kBlank) ++at;
    // A comment ends before its line break, which the next round skips as a blank.
    if (*at != '-' || at[1] != '-') break;
    while (*at != '\n' && at != m_Here.end) ++at;
  }
  m_Here.at = at;
}

char LiteralReader::Peek() {
  SkipBlank();
  return *m_Here.at;
}

bool LiteralReader::Take(char wanted) {
  if (Peek() != wanted) return false;
  ++m_Here.at;
  return true;
}

void LiteralReader::Expect(char wanted) {
  if (!Take(wanted)) Fail(std::string("expected \"") + wanted + '"');
}

bool LiteralReader::Take(std::string_view wanted) {
  SkipBlank();
  // Compares characters, not words: "end" would also be taken from the start of "ending".
  if (!std::string_view(m_Here.at, m_Here.end).starts_with(wanted)) return false;
  m_Here.at += wanted.size();
  return true;
}

std::string_view LiteralReader::TakeWord() {
  SkipBlank();
  const char* const start = m_Here.at;
  if (ClassOf(*start) != kLetter) return {};
  const char* at = start;
  while (ClassOf(*at) >= kDigit) ++at;
  m_Here.at = at;
  return {start, at};
}

int LiteralReader::LineIn(Place& text, const char* at) {
  const char*& known = text.lineAt;
  if (at < known) return text.line - static_cast<int>(std::count(at, known, '\n'));
  text.line += static_cast<int>(std::count(known, at, '\n'));
  known = at;
  return text.line;
}

std::string LiteralReader::PlaceIn(Place& text, const char* at) {
  return text.file.Str() + ':' + std::to_string(LineIn(text, at));
}

std::string LiteralReader::MistakeAt(const char* at, const std::string& text) {
  const std::string place = PlaceOf(at);
  // Inside a template the place of use comes first and the one in the template last.
  return m_Use.at ? PlaceOfEntry() + ": " + text + ", at " + place : place + ": " + text;
}

void LiteralReader::FailAt(const char* at, const std::string& text) {
  // The bytes of such signs count as letters, so they surface as an unknown word or a malformed
  // number. In `1，2` the search from the 1 finds the comma and names it instead.
  const std::string sign(FullWidthSign(at));
  ::Fail(MistakeAt(at,
                   sign.empty() ? text : "the full-width sign " + sign + " stands outside a text"));
}

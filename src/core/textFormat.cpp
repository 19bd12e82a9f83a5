#include <cmath>
#include <cstdio>
#include <limits>

#include "core/text.h"

namespace text {

namespace {

// The length of flags, width and precision. Longer ones than these are no code, so that a pattern
// cannot ask for a text of any size.
std::size_t OptionsLength(std::string_view code) {
  constexpr std::string_view kDigits = "0123456789";
  std::size_t at = 0;
  const auto skip = [&](std::string_view characters, int most) {
    for (; most > 0 && at < code.size() && characters.find(code[at]) != code.npos; --most) ++at;
  };
  skip("-+ #0", 5);
  skip(kDigits, 2);
  if (at < code.size() && code[at] == '.') {
    ++at;
    skip(kDigits, 2);
  }
  return at;
}

long long Whole(double number) {
  if (std::fabs(number) < 0x1p63) return static_cast<long long>(number);
  return number > 0 ? std::numeric_limits<long long>::max() : std::numeric_limits<long long>::min();
}

template <class T>
void Print(PoolString& out, const PoolString& code, T value) {
  const int size = std::snprintf(nullptr, 0, code.c_str(), value);
  const std::size_t old = out.size();
  out.resize(old + size + 1);
  std::snprintf(&out[old], size + 1, code.c_str(), value);
  out.pop_back();
}

void Write(PoolString& out, std::string_view options, char letter, const Value& value) {
  PoolString code("%");
  code += options;
  if (letter == 's' || !value.IsNumber()) {
    if (options.empty() && value.IsText()) {
      out += value.Text();
      return;
    }
    const std::string text = value.IsNothing() ? "" : value.ToText();
    if (options.empty()) {
      out += text;
    } else {
      Print(out, code + 's', text.c_str());
    }
    return;
  }
  switch (letter) {
    case 'c': return Print(out, code + 'c', value.Int());
    case 'd':
    case 'i':
    case 'u':
    case 'x':
    case 'X':
    case 'o': return Print(out, code + "ll" + letter, Whole(value.Number()));
    default: return Print(out, code + letter, value.Number());
  }
}

}  // namespace

PoolString FormatInPlay(std::string_view pattern, const Args& args, Missing missing) {
  constexpr std::string_view kLetters = "diuxXocfFeEgGs";
  PoolString out;
  std::size_t next = 0;
  while (!pattern.empty()) {
    const std::size_t percent = pattern.find('%');
    out += pattern.substr(0, percent);
    if (percent == pattern.npos) break;
    pattern.remove_prefix(percent + 1);

    const std::size_t length = OptionsLength(pattern);
    const char letter = length < pattern.size() ? pattern[length] : '\0';
    const bool isFilled = next < args.Count() || missing == Missing::Empty;
    if (isFilled && kLetters.find(letter) != kLetters.npos) {
      Write(out, pattern.substr(0, length), letter, args[next++]);
      pattern.remove_prefix(length + 1);
    } else {
      out += '%';
      if (pattern.starts_with('%')) pattern.remove_prefix(1);
    }
  }
  return out;
}

std::string Format(std::string_view pattern, const Args& args, Missing missing) {
  return std::string(FormatInPlay(pattern, args, missing));
}

}  // namespace text

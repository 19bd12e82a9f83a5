#include "core/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/error.h"

namespace text {

namespace {

int CharacterLength(unsigned char lead) {
  if (lead >= 252) return 6;
  if (lead >= 248) return 5;
  if (lead >= 240) return 4;
  if (lead >= 224) return 3;
  return lead >= 192 ? 2 : 1;
}

// How far `count` characters reach from the start of the text.
std::size_t Reach(std::string_view text, int count) {
  std::size_t at = 0;
  for (; count > 0 && at < text.size(); --count) at += CharacterLength(text[at]);
  return std::min(at, text.size());
}

}  // namespace

std::vector<std::string> split(std::string_view text, std::string_view separator) {
  if (separator == "%.") separator = ".";
  Assert(!separator.empty(), "split: the separator is empty");
  std::vector<std::string> pieces;
  if (text.empty()) return pieces;
  for (std::size_t end; (end = text.find(separator)) != std::string_view::npos;) {
    pieces.emplace_back(text.substr(0, end));
    text.remove_prefix(end + separator.size());
  }
  pieces.emplace_back(text);
  return pieces;
}

std::vector<std::string> splitbystr(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces = split(text, separator);
  std::erase(pieces, "");
  return pieces;
}

std::string align_left(std::string_view text, std::size_t width) {
  std::string aligned(text);
  if (width > text.size()) aligned.append(width - text.size(), ' ');
  return aligned;
}

std::string align_right(std::string_view text, std::size_t width) {
  std::string aligned(width > text.size() ? width - text.size() : 0, ' ');
  return aligned.append(text);
}

std::string align_center(std::string_view text, std::size_t width) {
  if (width <= text.size()) return std::string(text);
  return align_left(align_right(text, text.size() + (width - text.size()) / 2), width);
}

std::string trim(std::string_view text) {
  constexpr std::string_view kSpace = " \t\n\r\v\f";
  const std::size_t begin = text.find_first_not_of(kSpace);
  if (begin == std::string_view::npos) return {};
  return std::string(text.substr(begin, text.find_last_not_of(kSpace) + 1 - begin));
}

std::string trim_typed(std::string_view text) {
  constexpr std::string_view kWide = "\u3000";
  std::string rest = trim(text);
  while (startswith(rest, kWide)) rest = trim(rest.substr(kWide.size()));
  while (endswith(rest, kWide)) rest = trim(rest.substr(0, rest.size() - kWide.size()));
  return rest;
}

Value ToNumber(std::string_view text) {
  const std::string written = trim(text);
  std::string_view digits = written;
  const bool isNegative = digits.starts_with('-');
  if (isNegative || digits.starts_with('+')) digits.remove_prefix(1);
  const bool isHex = digits.starts_with("0x") || digits.starts_with("0X");
  if (isHex) digits.remove_prefix(2);
  if (digits.starts_with('-')) return {};  // a second sign, which from_chars would take
  const char* const end = digits.data() + digits.size();
  double number = 0;
  const auto [stop, error] = std::from_chars(
      digits.data(), end, number, isHex ? std::chars_format::hex : std::chars_format::general);
  if (error != std::errc() || stop != end || !std::isfinite(number)) return {};
  return isNegative ? -number : number;
}

bool startswith(std::string_view text, std::string_view prefix) { return text.starts_with(prefix); }
bool endswith(std::string_view text, std::string_view suffix) { return text.ends_with(suffix); }

std::pair<std::string, int> getword(std::string_view text, std::size_t position) {
  if (position < 1 || position > text.size()) return {};
  const unsigned char lead = text[position - 1];
  const int length = lead >= 254 ? 1 : CharacterLength(lead);
  return {std::string(text.substr(position - 1, length)), length};
}

int len_utf8(std::string_view text) {
  return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) {
    const unsigned char byte = c;
    return byte < 128 || byte > 193;
  }));
}

int utf8length(std::string_view text, bool countWide) {
  int length = 0;
  for (std::size_t at = 0; at < text.size();) {
    const unsigned char lead = text[at];
    length += countWide && lead >= 128 ? 2 : 1;
    at += CharacterLength(lead);
  }
  return length;
}

std::string utf8sub(std::string_view text, int firstCharacter, int count) {
  text.remove_prefix(Reach(text, firstCharacter - 1));
  return std::string(text.substr(0, Reach(text, count)));
}

std::string utf8fit(std::string_view text, int most) {
  std::string fitting = utf8sub(text, 1, most);
  while (utf8length(fitting, true) > most) fitting = utf8sub(text, 1, utf8length(fitting) - 1);
  return fitting;
}

}  // namespace text

/*
 * Appends values to `text` as table literals: numbers, quoted texts, and tables with all that is
 * nested in them. The public entry is Write, which calls itself for the entries of a table.
 */
#include "base/row/rowWriter.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

#include "base/tableText.h"

namespace {

// Whole numbers below 1e15 in size get neither point nor exponent, so 3.0 is written 3. Infinity
// and NaN become 0.
void AppendNumber(std::string& text, double number) {
  constexpr double kMostDigits = 1e15;
  char digits[32];
  const bool isWhole = std::abs(number) < kMostDigits && number == std::floor(number);
  const auto [end, error] =
      isWhole ? std::to_chars(digits, std::end(digits), static_cast<std::int64_t>(number))
              : std::to_chars(digits, std::end(digits), std::isfinite(number) ? number : 0);
  text.append(digits, end);
}

}  // namespace

void RowWriter::Write(std::string_view value) {
  const auto isPlain = [](unsigned char c) { return c >= ' ' && c != '"' && c != '\\'; };
  if (!std::ranges::all_of(value, isPlain)) {
    text += table::Quoted(value);
    return;
  }
  text += '"';
  text += value;
  text += '"';
}

void RowWriter::Write(const Value& value) {
  if (value.IsNumber()) return AppendNumber(text, value.Number());
  if (value.IsText()) {
    Write(value.Text());
  } else if (value.IsTable()) {
    // The first Count() entries of the walk go without keys, the others with theirs: {5, 6, x = 1}
    // gives {5,6,["x"]=1,}.
    std::size_t inList = value.AsTable().Count();
    text += '{';
    for (const auto& [key, item] : value) {
      if (inList > 0) {
        --inList;
        Write(item);
        text += ',';
      } else if (key.IsNumber() || key.IsText()) {
        Field(key, item);
      }
    }
    text += '}';
  } else {
    text += value.IsBool() && value ? "true" : "false";  // nothing, too: it keeps its place
  }
}

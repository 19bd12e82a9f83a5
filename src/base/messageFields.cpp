#include "base/messageFields.h"

#include <sstream>

namespace {

// Takes "[100]" or "(64)" off the end of a word: the number in it, 0 if it is empty.
std::optional<int> TakeLimit(std::string& word, char open, char close) {
  const std::size_t begin = word.find(open);
  if (begin == word.npos || word.back() != close) return {};
  const std::string digits = word.substr(begin + 1, word.size() - begin - 2);
  if (digits.find_first_not_of("0123456789") != digits.npos || digits.size() > 6) return {};
  word.resize(begin);
  return digits.empty() ? 0 : std::stoi(digits);
}

}  // namespace

Table ParseFields(const Value& row) {
  Table fields;
  std::istringstream words{std::string(row.Text())};
  for (std::string word; words >> word;) {
    const std::optional<int> count = TakeLimit(word, '[', ']');
    const std::optional<int> length = TakeLimit(word, '(', ')');
    const std::size_t colon = word.find(':');
    Table field = Table::List(
        {word.substr(0, colon), colon == word.npos ? "number" : word.substr(colon + 1)});
    if (count) field.Push(*count);
    if (length) field.Set("Length"_n, *length);
    fields.Push(field);
  }
  return fields;
}

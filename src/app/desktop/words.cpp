#include "app/desktop/words.h"

#include <cctype>

namespace desktop {

std::vector<std::string> ReadWords(std::string_view names) {
  std::vector<std::string> words(1);
  for (const char c : names) {
    if (c == ',') words.emplace_back();
    if (std::isalpha(c)) words.back() += static_cast<char>(std::tolower(c));
  }
  return words;
}

}  // namespace desktop

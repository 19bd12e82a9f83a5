#include "app/desktop/looksRows.h"

#include <cstdint>
#include <cstdlib>
#include <sstream>

#include "app/desktop/color.h"

namespace desktop {

using Json = nlohmann::json;

std::string TextIn(const Json& row, const char* field) {
  const auto found = row.find(field);
  return found != row.end() && found->is_string() ? found->get<std::string>() : "";
}

double NumberIn(const Json& row, const char* field, double otherwise) {
  const auto found = row.find(field);
  return found != row.end() && found->is_number() ? found->get<double>() : otherwise;
}

SDL_Color ColorIn(const Json& row, const char* field, SDL_Color otherwise) {
  const std::string digits = TextIn(row, field);
  if (digits.empty()) return otherwise;
  return Paint(static_cast<std::uint32_t>(std::strtoul(digits.c_str(), nullptr, 16)));
}

std::vector<std::string> WordsIn(const Json& row, const char* field) {
  std::vector<std::string> words;
  const auto found = row.find(field);
  if (found == row.end()) return words;
  for (const Json& word : *found) {
    std::istringstream text(word.is_string() ? word.get<std::string>() : "");
    for (std::string one; text >> one;) words.push_back(one);
  }
  return words;
}

}  // namespace desktop

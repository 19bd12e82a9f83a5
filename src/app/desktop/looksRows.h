#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include <SDL_pixels.h>
#include <nlohmann/json.hpp>

#include "app/desktop/words.h"

namespace desktop {

// The fields of a model that name something in bodies.json, and in which of its groups.
inline constexpr std::pair<const char*, const char*> kBodyFields[] = {
    {"body", "bodies"}, {"face", "faces"}, {"head", "heads"},
    {"wears", "wears"}, {"adds", "wears"}, {"weapon", "weapons"}};

// What a field holds. One that is missing, or of another kind, has its default.
std::string TextIn(const nlohmann::json& row, const char* field);
double NumberIn(const nlohmann::json& row, const char* field, double otherwise);
SDL_Color ColorIn(const nlohmann::json& row, const char* field, SDL_Color otherwise);
std::vector<std::string> WordsIn(const nlohmann::json& row, const char* field);  // text or a list

template <class Enum>
Enum WordIn(const nlohmann::json& row, const char* field, Enum otherwise) {
  const std::vector<std::string>& words = WordsOf<Enum>();
  const auto found = std::ranges::find(words, TextIn(row, field));
  return found == words.end() ? otherwise : static_cast<Enum>(found - words.begin());
}

}  // namespace desktop

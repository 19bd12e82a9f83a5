#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <SDL_pixels.h>
#include <nlohmann/json.hpp>

namespace desktop {

// The words that rows of setting/host/looks.json may hold, in the order of their enums. The first
// is the default.
inline constexpr std::string_view kModelForms[] = {"volumes", "doll",   "beast", "thing",
                                                   "wings",   "weapon", "none"};
inline constexpr std::string_view kEffectForms[] = {
    "sparks",    "none",   "burst",    "bolt",  "wall",   "portal", "mark",   "ring",  "area",
    "arrow",     "orb",    "alarm",    "shine", "rain",   "snow",   "embers", "flame", "beam",
    "lightning", "ray",    "crescent", "lane",  "zone",   "sector", "cross",  "sweep", "chain",
    "cut",       "shield", "dart",     "wave",  "meteor", "engulf"};
inline constexpr std::string_view kFlashForms[] = {
    "twinkle", "none", "burst", "halo", "frame", "aim", "spin", "throb", "gleam", "count", "door"};
inline constexpr std::string_view kMotes[] = {"spark",  "ember", "shard", "bolt", "breeze",
                                              "bubble", "cross", "star",  "wisp", "stone"};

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
Enum WordIn(const nlohmann::json& row, const char* field, std::span<const std::string_view> words) {
  const auto found = std::ranges::find(words, TextIn(row, field));
  return static_cast<Enum>(found == words.end() ? 0 : found - words.begin());
}

}  // namespace desktop

#include "app/desktop/looks.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <string_view>

#include <nlohmann/json.hpp>

#include "app/desktop/color.h"
#include "app/desktop/looksCheck.h"
#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

using Json = nlohmann::json;

std::string TextIn(const Json& row, const char* field) {
  return row.contains(field) && row[field].is_string() ? row[field].get<std::string>() : "";
}

double NumberIn(const Json& row, const char* field, double otherwise) {
  return row.contains(field) && row[field].is_number() ? row[field].get<double>() : otherwise;
}

SDL_Color ColorIn(const Json& row, const char* field, SDL_Color otherwise) {
  const std::string digits = TextIn(row, field);
  if (digits.empty()) return otherwise;
  return Paint(static_cast<std::uint32_t>(std::strtoul(digits.c_str(), nullptr, 16)));
}

// In the order of their enums. The first is the default.
constexpr std::string_view kModelForms[] = {"volumes", "doll", "weapon", "gem",   "blade", "beast",
                                            "lamp",    "drum", "cannon", "wings", "none"};
constexpr std::string_view kHeads[] = {"hair", "horns", "crown", "hat"};
constexpr std::string_view kWeapons[] = {"none",  "sword", "greatsword", "club",
                                         "spear", "staff", "gun"};
constexpr std::string_view kEffectForms[] = {
    "sparks",    "none", "burst",    "bolt", "wall", "portal", "mark",  "ring",
    "arrow",     "orb",  "shine",    "rain", "snow", "embers", "flame", "beam",
    "lightning", "ray",  "crescent", "lane", "zone", "cross",  "sweep", "chain"};

struct FieldWords {
  const char *list, *field;
  std::span<const std::string_view> words;
};
constexpr FieldWords kFieldWords[] = {{"models", "form", kModelForms},
                                      {"models", "head", kHeads},
                                      {"models", "weapon", kWeapons},
                                      {"effects", "form", kEffectForms}};

template <class Enum>
Enum WordIn(const Json& row, const char* field, std::span<const std::string_view> words) {
  const auto found = std::ranges::find(words, TextIn(row, field));
  return static_cast<Enum>(found == words.end() ? 0 : found - words.begin());
}

double HueOf(Name name) { return name.Hash() % 360 / 360.0; }

}  // namespace

std::vector<std::string> UnknownLooks(Host& host) {
  const std::string file = "script/setting/host/looks.json";
  const std::string text = host.files.Read(file).value_or("");
  const auto table = ReadStandInTable(host.app, host.files, "looks.json");
  std::vector<std::string> told;
  for (const auto& [list, field, words] : kFieldWords) {
    if (!table->contains(list)) continue;
    for (const Json& row : (*table)[list]) {
      const std::string word = TextIn(row, field);
      if (word.empty() || std::ranges::count(words, word) > 0) continue;
      const std::size_t at =
          text.find('"' + word + '"', text.find('"' + TextIn(row, "like") + '"'));
      const auto line = 1 + std::ranges::count(text.substr(0, at), '\n');
      std::string known;
      for (const std::string_view one : words) known.append(known.empty() ? "" : ", ").append(one);
      told.push_back(file + ':' + std::to_string(line) + ": " + field + ": no " + word +
                     "; there are " + known);
    }
  }
  return told;
}

Looks::Looks(Host& host) : m_Table(ReadStandInTable(host.app, host.files, "looks.json")) {}

Json Looks::Gather(const char* list, Name name) const {
  Json gathered = Json::object();
  if (!m_Table->contains(list)) return gathered;
  for (const Json& row : (*m_Table)[list]) {
    if (row.is_object() && name.Text().find(TextIn(row, "like")) != std::string_view::npos) {
      gathered.update(row);
    }
  }
  return gathered;
}

ModelLook Looks::OfModel(Name file, Name dress) {
  NameMap<ModelLook>& looks = m_Models[file];
  if (const ModelLook* const known = looks.Find(dress)) return *known;
  const Json row = Gather("models", Name(file.Str() + ' ' + dress.Str()));
  const SDL_Color color = ColorIn(row, "color", Tone(HueOf(file), 0.5, 0.55));
  return looks[dress] = {WordIn<ModelLook::Form>(row, "form", kModelForms),
                         color,
                         ColorIn(row, "skin", color),
                         ColorIn(row, "trim", Shade(color, 0.55)),
                         ColorIn(row, "sweep", Paint(0xFF5030)),
                         WordIn<ModelLook::Head>(row, "head", kHeads),
                         WordIn<ModelLook::Weapon>(row, "weapon", kWeapons),
                         NumberIn(row, "width", 1),
                         NumberIn(row, "stoop", 0)};
}

EffectLook Looks::OfEffect(Name clip) {
  if (const EffectLook* const known = m_Effects.Find(clip)) return *known;
  const Json row = Gather("effects", clip);
  return m_Effects[clip] = {WordIn<EffectLook::Form>(row, "form", kEffectForms),
                            ColorIn(row, "color", Tone(HueOf(clip), 0.9, 0.72))};
}

WorldLook Looks::OfWorld(Name mapFile) {
  if (const WorldLook* const known = m_Worlds.Find(mapFile)) return *known;
  const Json row = Gather("worlds", mapFile);
  const SDL_Color wall = ColorIn(row, "wall", Paint(0xC4B393));
  return m_Worlds[mapFile] = {ColorIn(row, "ground", Paint(0x76906A)),
                              wall,
                              ColorIn(row, "fence", Paint(0x9B7C52)),
                              ColorIn(row, "sky", Paint(0x4A80B8)),
                              ColorIn(row, "horizon", Paint(0xE2EAE4)),
                              ColorIn(row, "roof", wall),
                              ColorIn(row, "window", Paint(0, 0)),
                              {NumberIn(row, "sunX", 0.55), -1, NumberIn(row, "sunZ", 0.35)}};
}

}  // namespace desktop

#include "app/desktop/looks.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <sstream>
#include <string_view>
#include <utility>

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
constexpr std::string_view kModelForms[] = {"volumes", "doll",   "beast", "thing",
                                            "wings",   "weapon", "none"};
constexpr std::string_view kEffectForms[] = {
    "sparks",    "none", "burst",    "bolt", "wall", "portal", "mark",  "ring",
    "arrow",     "orb",  "shine",    "rain", "snow", "embers", "flame", "beam",
    "lightning", "ray",  "crescent", "lane", "zone", "sector", "cross", "sweep",
    "chain",     "cut",  "shield",   "dart", "wave", "meteor", "engulf"};
constexpr std::string_view kFlashForms[] = {"twinkle", "none",  "burst", "halo",  "frame", "aim",
                                            "spin",    "throb", "gleam", "count", "door"};
constexpr std::string_view kMotes[] = {"spark",  "ember", "shard", "bolt", "breeze",
                                       "bubble", "cross", "star",  "wisp", "stone"};

constexpr std::string_view kModelFields[] = {
    "like", "form", "color", "skin",  "trim", "hair",   "eyes",  "sweep", "mote",
    "body", "face", "head",  "wears", "adds", "weapon", "width", "stoop", "putsAway"};

// The fields of a model that name something in bodies.json, and in which of its groups.
constexpr std::pair<const char*, const char*> kBodyFields[] = {
    {"body", "bodies"}, {"face", "faces"}, {"head", "heads"},
    {"wears", "wears"}, {"adds", "wears"}, {"weapon", "weapons"}};

// One, or a list of them.
std::vector<std::string> WordsIn(const Json& row, const char* field) {
  std::vector<std::string> words;
  for (const Json& word : row.value(field, Json::array())) {
    std::istringstream text(word.is_string() ? word.get<std::string>() : "");
    for (std::string one; text >> one;) words.push_back(one);
  }
  return words;
}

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
  const auto look = [&](const Json& row, const std::string& field, const std::string& word,
                        const auto& known) {
    if (std::ranges::count(known, word) > 0) return;
    const std::size_t at =
        text.find(word, text.find('"' + field + '"', text.find('"' + TextIn(row, "like") + '"')));
    const auto line = 1 + std::ranges::count(text.substr(0, at), '\n');
    told.push_back(file + ':' + std::to_string(line) + ": " + field + ": " + NoSuch(word, known));
  };
  const auto check = [&](const char* list, const char* field, const auto& known) {
    for (const Json& row : table->value(list, Json::array())) {
      for (const std::string& word : WordsIn(row, field)) look(row, field, word, known);
    }
  };
  for (const Json& row : table->value("models", Json::array())) {
    for (const auto& [field, value] : row.items()) look(row, field, field, kModelFields);
  }
  check("models", "form", kModelForms);
  check("effects", "form", kEffectForms);
  check("flashes", "form", kFlashForms);
  for (const char* const list : {"models", "effects"}) check(list, "mote", kMotes);
  Bodies bodies(host);
  for (const auto& [field, group] : kBodyFields) {
    check("models", field, bodies.Names(group));
  }
  for (std::string& mistake : bodies.Mistakes()) told.push_back(std::move(mistake));
  std::vector<std::string> plants;
  for (const Json& row : table->value("plants", Json::array())) {
    plants.push_back(TextIn(row, "like"));
  }
  for (const char* const field : {"trees", "tufts", "props"}) check("worlds", field, plants);
  return told;
}

Looks::Looks(Host& host)
    : m_Table(ReadStandInTable(host.app, host.files, "looks.json")), m_Bodies(host) {}

// Of all pieces that the fields name together.
std::shared_ptr<const Body> Looks::BodyOf(const Json& row,
                                          std::initializer_list<const char*> fields) {
  auto body = std::make_shared<Body>();
  for (const auto& [field, group] : kBodyFields) {
    if (std::ranges::count(fields, std::string_view(field)) == 0) continue;
    for (const std::string& word : WordsIn(row, field)) m_Bodies.AddTo(*body, group, word);
  }
  return body;
}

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
  Json row = Gather("models", Name(file.Str() + ' ' + dress.Str()));
  row.emplace("body", "man");
  const auto form = WordIn<ModelLook::Form>(row, "form", kModelForms);
  if (form == ModelLook::Form::Thing) {  // it has neither head nor clothes
    for (const char* const field : {"face", "head", "wears", "adds"}) row.erase(field);
  }
  const SDL_Color color = ColorIn(row, "color", Tone(HueOf(file), 0.5, 0.55));
  return looks[dress] = {form,
                         color,
                         ColorIn(row, "skin", color),
                         ColorIn(row, "trim", Shade(color, 0.55)),
                         ColorIn(row, "hair", ColorIn(row, "trim", Shade(color, 0.55))),
                         ColorIn(row, "eyes", Paint(0x3C2C34)),
                         ColorIn(row, "sweep", Paint(0xFF5030)),
                         WordIn<Mote>(row, "mote", kMotes),
                         BodyOf(row, {"body", "face", "head", "wears", "adds"}),
                         BodyOf(row, {"weapon"}),
                         NumberIn(row, "width", 1),
                         NumberIn(row, "stoop", 0),
                         row.value("putsAway", false)};
}

EffectLook Looks::OfEffect(Name clip) {
  if (const EffectLook* const known = m_Effects.Find(clip)) return *known;
  const Json row = Gather("effects", clip);
  return m_Effects[clip] = {WordIn<EffectLook::Form>(row, "form", kEffectForms),
                            ColorIn(row, "color", Tone(HueOf(clip), 0.9, 0.72)),
                            WordIn<Mote>(row, "mote", kMotes)};
}

FlashLook Looks::OfFlash(Name file) {
  if (const FlashLook* const known = m_Flashes.Find(file)) return *known;
  const Json row = Gather("flashes", file);
  return m_Flashes[file] = {WordIn<FlashLook::Form>(row, "form", kFlashForms),
                            ColorIn(row, "color", Paint(0xFFE9B0)), NumberIn(row, "size", 30)};
}

std::span<const Plant> Looks::PlantsOf(const std::string& names, SDL_Color leaf, SDL_Color wall) {
  std::vector<Plant>& plants = m_Plants.emplace_back();
  std::istringstream words(names);
  for (std::string name; words >> name;) {
    const Json row = Gather("plants", Name(name));
    if (!row.contains("parts")) continue;
    Plant& plant = plants.emplace_back();
    for (const Json& part : row["parts"]) {
      auto& [color, rings] = plant.parts.emplace_back();
      color = TextIn(part, "color") == "wall" ? wall : ColorIn(part, "color", leaf);
      for (const Json& ring : part["rings"]) rings.push_back({ring[0], ring[1]});
    }
  }
  return plants;
}

WorldLook Looks::OfWorld(Name mapFile) {
  if (const WorldLook* const known = m_Worlds.Find(mapFile)) return *known;
  const Json row = Gather("worlds", mapFile);
  const SDL_Color ground = ColorIn(row, "ground", Paint(0x76906A));
  const SDL_Color wall = ColorIn(row, "wall", Paint(0xC4B393));
  const SDL_Color verge = ColorIn(row, "verge", Shade(ground, 0.86));
  return m_Worlds[mapFile] = {ground,
                              wall,
                              ColorIn(row, "fence", Paint(0x9B7C52)),
                              ColorIn(row, "sky", Paint(0x4A80B8)),
                              ColorIn(row, "horizon", Paint(0xE2EAE4)),
                              ColorIn(row, "roof", wall),
                              ColorIn(row, "window", Paint(0, 0)),
                              {NumberIn(row, "sunX", 0.55), -1, NumberIn(row, "sunZ", 0.35)},
                              verge,
                              Paint(0, 0),
                              ColorIn(row, "water", Paint(0, 0)),
                              PlantsOf(TextIn(row, "trees"), Shade(verge, 0.8), wall),
                              PlantsOf(TextIn(row, "tufts"), Shade(verge, 0.9), wall),
                              PlantsOf(TextIn(row, "props"), Shade(verge, 0.9), wall)};
}

}  // namespace desktop

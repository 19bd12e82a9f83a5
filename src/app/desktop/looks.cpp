#include "app/desktop/looks.h"

#include <algorithm>
#include <array>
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
    "sparks",    "none",   "burst",    "bolt",  "wall",   "portal", "mark",   "ring",  "area",
    "arrow",     "orb",    "alarm",    "shine", "rain",   "snow",   "embers", "flame", "beam",
    "lightning", "ray",    "crescent", "lane",  "zone",   "sector", "cross",  "sweep", "chain",
    "cut",       "shield", "dart",     "wave",  "meteor", "engulf"};
constexpr std::string_view kFlashForms[] = {"twinkle", "none",  "burst", "halo",  "frame", "aim",
                                            "spin",    "throb", "gleam", "count", "door"};
constexpr std::string_view kMotes[] = {"spark",  "ember", "shard", "bolt", "breeze",
                                       "bubble", "cross", "star",  "wisp", "stone"};

constexpr std::string_view kModelFields[] = {
    "like", "form", "color", "skin", "trim",   "hair",  "eyes",  "sweep",    "mote",  "body",
    "face", "head", "wears", "adds", "weapon", "width", "stoop", "putsAway", "paired"};

constexpr std::string_view kModelColors[] = {"color", "skin", "trim", "hair", "eyes", "sweep"};
constexpr std::string_view kPlantFields[] = {"color", "light", "soft", "sides",
                                             "flat",  "twice", "rings"};
constexpr std::string_view kPlantColors[] = {"ground", "wall", "roof", "fence", "glow"};
constexpr std::string_view kWorldColors[] = {"ground", "verge", "wall",  "roof", "fence",
                                             "window", "glow",  "water", "sky",  "horizon"};
constexpr std::string_view kWorldFields[] = {"like", "stars", "cave",  "shade", "sunX",
                                             "sunZ", "trees", "tufts", "props"};
constexpr std::string_view kAreaFields[] = {"rect", "block", "height", "group", "stands", "each"};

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

// What grows is darker than the ground around it.
PlantColors ColorsOf(const WorldLook& look, double light) {
  return {Shade(look.verge, light), look.ground, look.wall, look.roof, look.fence, look.glow};
}

}  // namespace

std::vector<std::string> UnknownLooks(Host& host) {
  for (const char* const file : {"looks.json", "bodies.json", "worlds.json"}) {
    if (ReadStandInTable(host.app, host.files, file)->empty()) return {};  // that is told already
  }
  std::vector<std::string> told;
  // Where the row that begins there has the word in that field.
  const auto tell = [&](const std::string& name, const std::string& row, const std::string& field,
                        const std::string& word, const auto& known) {
    if (std::ranges::count(known, word) > 0) return;
    const std::string file = "script/setting/host/" + name;
    const std::string text = host.files.Read(file).value_or("");
    const std::size_t at = text.find(word, text.find('"' + field + '"', text.find(row)));
    const auto line = 1 + std::ranges::count(text.substr(0, at), '\n');
    told.push_back(file + ':' + std::to_string(line) + ": " + field + ": " + NoSuch(word, known));
  };
  const auto table = ReadStandInTable(host.app, host.files, "looks.json");
  const auto look = [&](const Json& row, const std::string& field, const std::string& word,
                        const auto& known) {
    tell("looks.json", '"' + TextIn(row, "like") + '"', field, word, known);
  };
  const auto check = [&](const char* list, const char* field, const auto& known) {
    for (const Json& row : table->value(list, Json::array())) {
      for (const std::string& word : WordsIn(row, field)) look(row, field, word, known);
    }
  };
  const auto checkColors = [&](const char* list, const auto& fields) {
    for (const Json& row : table->value(list, Json::array())) {
      for (const std::string_view field : fields) {
        const std::string color = TextIn(row, std::string(field).c_str());
        if (!color.empty() && !IsRgb(color))
          look(row, std::string(field), color, std::array{"RRGGBB"});
      }
    }
  };
  for (const Json& row : table->value("models", Json::array())) {
    for (const auto& [field, value] : row.items()) look(row, field, field, kModelFields);
  }
  for (const char* const list : {"models", "effects", "flashes"}) checkColors(list, kModelColors);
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
  const Json known = table->value("plants", Json::object());
  for (const auto& [name, parts] : known.items()) {
    const std::string row = '"' + name + "\": [";
    plants.push_back(name);
    for (const Json& part : parts) {
      for (const auto& [field, value] : part.items()) {
        tell("looks.json", row, field, field, kPlantFields);
      }
      const std::string color = TextIn(part, "color");
      if (!color.empty() && !IsRgb(color)) tell("looks.json", row, "color", color, kPlantColors);
    }
  }
  std::vector<std::string> fields = plants;  // for the one that stands there in its place
  for (const std::string_view field : kWorldFields) fields.emplace_back(field);
  for (const std::string_view field : kWorldColors) fields.emplace_back(field);
  for (const Json& row : table->value("worlds", Json::array())) {
    for (const auto& [field, value] : row.items()) look(row, field, field, fields);
  }
  checkColors("worlds", kWorldColors);
  for (const char* const field : {"trees", "tufts", "props"}) check("worlds", field, plants);
  for (const std::string& name : plants) check("worlds", name.c_str(), plants);
  const auto worlds = ReadStandInTable(host.app, host.files, "worlds.json");
  std::vector<std::string> names;
  for (const auto& [name, world] : worlds->items()) names.push_back(name);
  for (const auto& [name, world] : worlds->items()) {
    if (!world.is_object()) continue;
    const std::string row = '"' + name + "\": {", other = TextIn(world, "like");
    if (!other.empty()) tell("worlds.json", row, "like", other, names);
    if (!other.empty() && !worlds->contains(other)) continue;
    const WalkGrid grid = host.world.GridOf(name);
    for (const Json& area : world.value("areas", Json::array())) {
      const std::string word = TextIn(area, "stands");
      const auto rect = area.value("rect", std::vector<int>());
      if (rect.size() != 4 || !grid.IsInside({rect[0], rect[1]}) ||
          !grid.IsInside({rect[2], rect[3]})) {
        std::string cells = "[";
        for (const int cell : rect) cells += (cells.size() > 1 ? ", " : "") + std::to_string(cell);
        tell("worlds.json", row, "rect", cells + ']',
             std::array{std::to_string(grid.Width()) + " x " + std::to_string(grid.Depth())});
      }
      if (!word.empty()) tell("worlds.json", row, "stands", word, plants);
      for (const auto& [field, value] : area.items()) {
        tell("worlds.json", row, field, field, kAreaFields);
      }
    }
  }
  return told;
}

Looks::Looks(Host& host)
    : m_App(host.app),
      m_Table(ReadStandInTable(host.app, host.files, "looks.json")),
      m_Bodies(host) {}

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
                         row["putsAway"] == true,
                         row["paired"] == true};
}

EffectLook Looks::OfEffect(Name clip) {
  if (const EffectLook* const known = m_Effects.Find(clip)) return *known;
  const Json row = Gather("effects", clip);
  return m_Effects[clip] = {WordIn<EffectLook::Form>(row, "form", kEffectForms),
                            ColorIn(row, "color", Tone(HueOf(clip), 0.9, 0.72)),
                            WordIn<Mote>(row, "mote", kMotes)};
}

Plant Looks::OfPlant(const std::string& name, const PlantColors& colors) const {
  const auto plants = m_Table->find("plants");
  try {
    if (plants != m_Table->end() && plants->contains(name)) {
      return PlantFrom(plants->at(name), colors);
    }
  } catch (const std::exception& mistake) {
    m_App.Log("looks.json: " + name + ": " + mistake.what());
  }
  return {};
}

Plant Looks::OfPlant(const std::string& name, Name mapFile) {
  const std::string own = TextIn(Gather("worlds", mapFile), name.c_str());
  return OfPlant(own.empty() ? name : own, ColorsOf(OfWorld(mapFile), 0.8));
}

FlashLook Looks::OfFlash(Name file) {
  if (const FlashLook* const known = m_Flashes.Find(file)) return *known;
  const Json row = Gather("flashes", file);
  return m_Flashes[file] = {WordIn<FlashLook::Form>(row, "form", kFlashForms),
                            ColorIn(row, "color", Paint(0xFFE9B0)), NumberIn(row, "size", 30),
                            Name(file.Str() + ".png")};
}

std::span<const Plant> Looks::PlantsOf(const std::string& names, const PlantColors& colors) {
  std::vector<Plant>& plants = m_Plants.emplace_back();
  std::istringstream words(names);
  for (std::string name; words >> name;) plants.push_back(OfPlant(name, colors));
  return plants;
}

WorldLook Looks::OfWorld(Name mapFile) {
  if (const WorldLook* const known = m_Worlds.Find(mapFile)) return *known;
  const Json row = Gather("worlds", mapFile);
  WorldLook look;
  look.ground = ColorIn(row, "ground", Paint(0x76906A));
  look.wall = ColorIn(row, "wall", Paint(0xC4B393));
  look.fence = ColorIn(row, "fence", Paint(0x9B7C52));
  look.sky = ColorIn(row, "sky", Paint(0x4A80B8));
  look.horizon = ColorIn(row, "horizon", Paint(0xE2EAE4));
  look.roof = ColorIn(row, "roof", look.wall);
  look.window = ColorIn(row, "window", Paint(0, 0));
  look.glow = ColorIn(row, "glow", Paint(0xFFCC80));
  look.sun = {NumberIn(row, "sunX", 0.55), -1, NumberIn(row, "sunZ", 0.35)};
  look.shade = NumberIn(row, "shade", 0.7);
  look.hasStars = NumberIn(row, "stars", 1) > 0;
  look.isCave = NumberIn(row, "cave", 0) > 0;
  look.verge = ColorIn(row, "verge", Shade(look.ground, 0.86));
  look.veil = Paint(0, 0);
  look.water = ColorIn(row, "water", Paint(0, 0));
  look.trees = PlantsOf(TextIn(row, "trees"), ColorsOf(look, 0.8));
  look.tufts = PlantsOf(TextIn(row, "tufts"), ColorsOf(look, 0.9));
  look.props = PlantsOf(TextIn(row, "props"), ColorsOf(look, 0.9));
  return m_Worlds[mapFile] = look;
}

}  // namespace desktop

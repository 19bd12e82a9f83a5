#include "app/desktop/looks.h"

#include <algorithm>
#include <exception>
#include <span>
#include <sstream>
#include <string_view>

#include <nlohmann/json.hpp>

#include "app/desktop/color.h"
#include "app/desktop/looksRows.h"
#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

using Json = nlohmann::json;

double HueOf(Name name) { return name.Hash() % 360 / 360.0; }

// What grows is darker than the ground around it.
PlantColors ColorsOf(const WorldLook& look, double light) {
  return {Shade(look.verge, light), look.ground, look.wall, look.roof, look.fence, look.glow};
}

}  // namespace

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
  const auto form = WordIn(row, "form", ModelLook::Form::Volumes);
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
                         WordIn(row, "mote", Mote::Spark),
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
  return m_Effects[clip] = {WordIn(row, "form", EffectLook::Form::Sparks),
                            ColorIn(row, "color", Tone(HueOf(clip), 0.9, 0.72)),
                            WordIn(row, "mote", Mote::Spark)};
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
  return m_Flashes[file] = {WordIn(row, "form", FlashLook::Form::Twinkle),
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

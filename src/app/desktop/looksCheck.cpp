#include "app/desktop/looksCheck.h"

#include <algorithm>
#include <array>
#include <exception>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <string_view>
#include <utility>

#include <nlohmann/json.hpp>

#include "app/desktop/bodies.h"
#include "app/desktop/color.h"
#include "app/desktop/looks.h"
#include "app/desktop/looksRows.h"
#include "app/desktop/plants.h"
#include "host/host.h"
#include "host/scene/worldAreas.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

using Json = nlohmann::json;
using Words = std::vector<std::string>;

constexpr const char* kRgb = "RRGGBB";  // among the words of a field: any colour

// What the rows of a list may have. Without words a field holds what it likes.
using Fields = std::map<std::string, std::optional<Words>>;

Words KeysOf(const Json& table) {
  Words keys;
  for (const auto& [key, value] : table.items()) keys.push_back(key);
  return keys;
}

void Add(Fields& fields, std::initializer_list<const char*> names,
         const std::optional<Words>& words = {}) {
  for (const char* const name : names) fields[name] = words;
}

// Tells what is wrong in the rows of one table, which it visits as they stand in its text.
class LooksChecker {
 public:
  LooksChecker(Host& host, const std::string& table, std::vector<std::string>& told)
      : m_Text(host, table), m_Told(told) {}

  // The next row is the first one behind that key.
  void Enter(const std::string& key, const std::string& list = "") {
    m_Place = m_Text.PlaceOf(key, list.empty() ? 0 : m_Text.PlaceOf(list));
  }
  void Tell(const std::string& mistake) { m_Told.push_back(m_Text.Told(m_Place, mistake)); }
  template <class Known>
  void Tell(const std::string& field, const std::string& word, const Known& known) {
    m_Told.push_back(
        m_Text.Told(m_Text.PlaceOf(field, m_Place), field + ": " + NoSuch(word, known)));
  }

  void CheckNext(const Json& row, const Fields& fields) {
    m_Place = m_Text.RowAfter(m_Place);
    for (const auto& [field, value] : row.items()) {
      const auto known = fields.find(field);
      if (known == fields.end()) {
        Tell(field, field, std::views::keys(fields));
      } else if (known->second) {
        CheckWords(row, field, *known->second);
      }
    }
  }
  void CheckList(const Json& table, const char* list, const Fields& fields) {
    Enter(list);
    const Json rows = table.value(list, Json::array());
    for (auto row = rows.begin(); row != rows.end(); ++row) {
      CheckNext(*row, fields);
      const std::string like = TextIn(*row, "like");
      const auto holdsToo = [&](const Json& later) {
        return like.find(TextIn(later, "like")) != like.npos;
      };
      const auto later = std::find_if(std::next(row), rows.end(), holdsToo);
      if (later != rows.end())
        Tell(like + ": " + TextIn(*later, "like") + " below takes its place");
    }
  }

 private:
  void CheckWords(const Json& row, const std::string& field, const Words& known) {
    for (const std::string& word : WordsIn(row, field.c_str())) {
      const auto fits = [&word](const std::string& one) {
        return one == word || (one == kRgb && IsRgb(word));
      };
      if (std::ranges::none_of(known, fits)) Tell(field, word, known);
    }
  }

  LooksText m_Text;
  std::vector<std::string>& m_Told;
  std::size_t m_Place = 0;
};

void CheckLooks(LooksChecker checker, const Json& looks, Bodies& bodies, const Words& plants) {
  const Words rgb{kRgb}, motes = WordsOf<Mote>();
  Fields models{{"form", WordsOf<ModelLook::Form>()}, {"mote", motes}};
  Add(models, {"like", "width", "stoop", "putsAway", "paired"});
  Add(models, {"color", "skin", "trim", "hair", "eyes", "sweep"}, rgb);
  for (const auto& [field, group] : kBodyFields) models[field] = bodies.Names(group);
  checker.CheckList(looks, "models", models);

  Fields effects{{"form", WordsOf<EffectLook::Form>()}, {"color", rgb}, {"mote", motes}};
  Add(effects, {"like"});
  checker.CheckList(looks, "effects", effects);

  Fields flashes{{"form", WordsOf<FlashLook::Form>()}, {"color", rgb}};
  Add(flashes, {"like", "size"});
  checker.CheckList(looks, "flashes", flashes);

  Fields worlds;
  for (const std::string& plant : plants) worlds[plant] = plants;  // which stands in its place
  Add(worlds, {"like", "stars", "cave", "shade", "sunX", "sunZ"});
  Add(worlds, {"ground", "verge", "wall", "roof", "fence", "window", "glow", "water"}, rgb);
  Add(worlds, {"sky", "horizon"}, rgb);
  Add(worlds, {"trees", "tufts", "props"}, plants);
  checker.CheckList(looks, "worlds", worlds);

  Fields parts{{"color", Words{"ground", "wall", "roof", "fence", "glow", kRgb}}};
  Add(parts, {"light", "soft", "sides", "flat", "twice", "rings"});
  for (const std::string& plant : plants) {
    const Json& rows = looks["plants"][plant];
    checker.Enter(plant, "plants");
    try {
      PlantFrom(rows, {});
    } catch (const std::exception& mistake) {
      checker.Tell(plant + ": " + mistake.what());
    }
    for (const Json& part : rows) checker.CheckNext(part, parts);
  }
}

void CheckWorlds(LooksChecker checker, const Json& worlds, const Words& plants) {
  Fields fields, areaFields{{"stands", plants}};
  Add(fields, {"like", "cells", "height", "areas"});
  Add(areaFields, {"rect", "block", "height", "group", "each"});
  for (const auto& [name, world] : worlds.items()) {
    checker.Enter(name);
    WalkGrid grid;
    try {
      grid = GridFrom(worlds, name);
    } catch (const std::exception& mistake) {
      checker.Tell(name + ": " + mistake.what());
      continue;
    }
    if (world.is_string()) continue;  // it is the same as another
    checker.CheckNext(world, fields);
    for (const Json& area : world.value("areas", Json::array())) {
      checker.CheckNext(area, areaFields);
      const auto rect = area["rect"].get<std::array<int, 4>>();
      if (grid.IsInside({rect[0], rect[1]}) && grid.IsInside({rect[2], rect[3]})) continue;
      const std::string size = std::to_string(grid.Width()) + " x " + std::to_string(grid.Depth());
      checker.Tell("rect", area["rect"].dump(), std::array{size});
    }
  }
}

}  // namespace

LooksText::LooksText(Host& host, const std::string& table)
    : m_File("script/setting/host/" + table), m_Text(host.files.Read(m_File).value_or("")) {}

std::size_t LooksText::PlaceOf(const std::string& key, std::size_t from) const {
  const std::string quoted = '"' + key + '"';
  while ((from = m_Text.find(quoted, from)) != m_Text.npos) {
    from = m_Text.find_first_not_of(" \n\t", from + quoted.size());
    if (from != m_Text.npos && m_Text[from] == ':') return from;
  }
  return m_Text.size();
}

std::string LooksText::Told(std::size_t place, const std::string& mistake) const {
  const auto line = 1 + std::ranges::count(m_Text.substr(0, place), '\n');
  return m_File + ':' + std::to_string(line) + ": " + mistake;
}

std::vector<std::string> LooksMistakes(Host& host) {
  const auto read = [&host](const char* table) {
    return ReadStandInTable(host.app, host.files, table);
  };
  const auto looks = read("looks.json"), worlds = read("worlds.json");
  if (looks->empty() || worlds->empty() || read("bodies.json")->empty()) return {};  // told already
  std::vector<std::string> told;
  Bodies bodies(host);
  const Words plants = KeysOf(looks->value("plants", Json::object()));
  CheckLooks({host, "looks.json", told}, *looks, bodies, plants);
  std::ranges::move(bodies.Mistakes(), std::back_inserter(told));
  CheckWorlds({host, "worlds.json", told}, *worlds, plants);
  return told;
}

}  // namespace desktop

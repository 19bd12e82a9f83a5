#include "host/scene/worldAreas.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include <nlohmann/json.hpp>

namespace {

// Without an entry in the table: flat, and fenced in by its outermost cells.
WalkGrid DefaultGrid() {
  constexpr int kSize = 256;
  WalkGrid grid(kSize, kSize, 0);
  grid.SetArea({0, 0}, {kSize - 1, kSize - 1}, WalkGrid::kFixed, {});
  grid.SetArea({1, 1}, {kSize - 2, kSize - 2}, 0, {});
  return grid;
}

WalkGrid EmptyGrid(const nlohmann::json& entry) {
  constexpr int kMostCells = 1024;
  const auto [width, depth] = entry.value("cells", std::array{256, 256});
  if (std::min(width, depth) < 0 || std::max(width, depth) > kMostCells) {
    throw std::runtime_error("cells out of range");
  }
  return {width, depth, entry.value("height", 0.0)};
}

WorldArea AreaFrom(const nlohmann::json& row) {
  const auto [x1, z1, x2, z2] = row.at("rect").get<std::array<int, 4>>();
  WorldArea area{{x1, z1}, {x2, z2}};
  if (row.contains("block")) area.block = std::clamp(row["block"].get<int>(), 0, 255);
  if (row.contains("height")) area.height = row["height"].get<double>();
  area.group = std::clamp(row.value("group", 0), 0, 31);
  area.stands = row.value("stands", "");
  area.each = std::clamp(row.value("each", 0), 0, 1024);
  return area;
}

// One that is "like" another has its areas, and its own on top of them.
WalkGrid ReadGrid(const nlohmann::json& worlds, const std::string& name,
                  const Closure<bool(const WorldArea&)>& isWanted, int depth = 0) {
  constexpr int kDeepest = 16;
  if (depth > kDeepest) throw std::runtime_error("it is like itself");
  if (!worlds.contains(name)) throw std::runtime_error("no world " + name);
  const nlohmann::json& entry = worlds[name];
  if (entry.is_string()) return ReadGrid(worlds, entry, isWanted, depth + 1);
  WalkGrid grid = entry.contains("like") ? ReadGrid(worlds, entry["like"], isWanted, depth + 1)
                                         : EmptyGrid(entry);
  for (const nlohmann::json& row : entry.value("areas", nlohmann::json::array())) {
    const WorldArea area = AreaFrom(row);
    if (isWanted && !isWanted(area)) continue;
    grid.SetArea(area.from, area.to, area.block, area.height);
  }
  return grid;
}

}  // namespace

WalkGrid GridFrom(const nlohmann::json& worlds, const std::string& mapFile,
                  const Closure<bool(const WorldArea&)>& isWanted) {
  return worlds.contains(mapFile) ? ReadGrid(worlds, mapFile, isWanted) : DefaultGrid();
}

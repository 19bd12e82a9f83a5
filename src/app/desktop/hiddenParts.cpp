#include "app/desktop/hiddenParts.h"

#include <algorithm>
#include <array>

#include <nlohmann/json.hpp>

#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

constexpr unsigned kAllGroups = 0xFFFFFFFF, kAllChunks = 0xFFFF;

}  // namespace

HiddenParts::HiddenParts(Host& host)
    : m_Grid(host.world.Grid()),
      m_MapFile(host.world.MapFile()),
      m_Groups(host.world.shown.groups),
      m_Chunks(host.world.shown.terrainChunks) {
  if (m_Groups == kAllGroups) return;
  const auto worlds = ReadStandInTable(host.app, host.files, "worlds.json");
  for (std::string name = m_MapFile.Str(); worlds->contains(name);) {
    const nlohmann::json& world = worlds->at(name);
    if (world.is_string()) {
      name = world;
      continue;
    }
    for (const nlohmann::json& area : world.value("areas", nlohmann::json::array())) {
      if (m_Groups >> area.value("group", 0) & 1) continue;
      const auto [x1, z1, x2, z2] = area.at("rect").get<std::array<int, 4>>();
      m_Areas.push_back({{x1, z1}, {x2, z2}});
    }
    name = world.value("like", "");
  }
}

bool HiddenParts::IsOf(const World& world) const {
  return m_MapFile == world.MapFile() && m_Groups == world.shown.groups &&
         m_Chunks == world.shown.terrainChunks;
}

bool HiddenParts::HasObjects(WalkGrid::Cell cell) const {
  return std::ranges::none_of(m_Areas, [&](const Area& area) {
    return cell.x >= area.from.x && cell.x <= area.to.x && cell.z >= area.from.z &&
           cell.z <= area.to.z;
  });
}

bool HiddenParts::HasGround(WalkGrid::Cell cell) const {
  constexpr int kSide = 4;
  if (m_Chunks == kAllChunks || !m_Grid.IsInside(cell)) return true;
  const int row = cell.z * kSide / m_Grid.Depth(), column = cell.x * kSide / m_Grid.Width();
  return m_Chunks >> (row * kSide + column) & 1;
}

}  // namespace desktop

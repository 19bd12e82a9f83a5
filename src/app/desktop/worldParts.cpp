#include "app/desktop/worldParts.h"

#include <algorithm>
#include <tuple>

#include <nlohmann/json.hpp>

#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

WorldParts::WorldParts(Host& host, Looks& looks)
    : m_MapFile(host.world.MapFile()),
      m_Groups(host.world.shown.groups),
      m_Chunks(host.world.shown.terrainChunks) {
  std::vector<WorldArea> left;
  const auto isShown = [this](const WorldArea& area) { return m_Groups >> area.group & 1; };
  try {
    const auto worlds = ReadStandInTable(host.app, host.files, "worlds.json");
    m_Below = GridFrom(*worlds, m_MapFile.Str(), [&](const WorldArea& area) {
      if (isShown(area) && area.stands.empty()) return true;
      left.push_back(area);
      return false;
    });
  } catch (const std::exception&) {  // told when the world was made
  }
  const WalkGrid& grid = host.world.Grid();
  if (m_Below.Width() != grid.Width() || m_Below.Depth() != grid.Depth()) {  // or changed since
    m_Below = grid;
    left.clear();
  }
  m_IsChanged.resize(static_cast<std::size_t>(m_Below.Width()) * m_Below.Depth());
  for (WorldArea& area : left) {
    area.from = {std::max(area.from.x, 0), std::max(area.from.z, 0)};
    area.to = {std::min(area.to.x, grid.Width() - 1), std::min(area.to.z, grid.Depth() - 1)};
    if (area.block || area.height) Change(area);
    if (isShown(area)) Stand(area, looks);
  }
}

void WorldParts::Change(const WorldArea& area) {
  WalkGrid::Cell cell;
  for (cell.z = area.from.z; cell.z <= area.to.z; ++cell.z) {
    for (cell.x = area.from.x; cell.x <= area.to.x; ++cell.x) {
      m_IsChanged[m_Below.Place(cell)] = true;
    }
  }
}

void WorldParts::Stand(const WorldArea& area, Looks& looks) {
  const auto [at, isNew] = m_Plants.try_emplace(area.stands);
  Plant& plant = at->second;
  if (isNew) plant = looks.OfPlant(area.stands, m_MapFile);
  const auto& [from, to] = std::tie(area.from, area.to);
  const Vec2 middle = (WalkGrid::Centre(from) + WalkGrid::Centre(to)) * 0.5;
  const double rise = area.height.value_or(0) - m_Below.Height(middle.x, middle.y).value_or(0);
  const double high = rise > 0 && plant.height > 0 ? rise / plant.height : 1;
  const bool isAcross = to.z - from.z > to.x - from.x;
  if (area.each <= 0) return m_Things.push_back({from, to, &plant, isAcross, high, high});
  for (WalkGrid::Cell cell = from; cell.x <= to.x && cell.z <= to.z;) {
    m_Things.push_back({cell, cell, &plant, isAcross, 1, high});
    (isAcross ? cell.z : cell.x) += area.each;
  }
}

bool WorldParts::IsOf(const World& world) const {
  return m_MapFile == world.MapFile() && m_Groups == world.shown.groups &&
         m_Chunks == world.shown.terrainChunks;
}

bool WorldParts::HasGround(WalkGrid::Cell cell) const {
  constexpr int kSide = 4;
  const int row = cell.z * kSide / m_Below.Depth(), column = cell.x * kSide / m_Below.Width();
  return m_Chunks >> (row * kSide + column) & 1;
}

}  // namespace desktop

#include "host/scene/pathFinder.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "core/math.h"

namespace {

using Cell = WalkGrid::Cell;

constexpr int kStraight = 10;  // cost of a step
constexpr int kDiagonal = 14;

// Of the shortest way over free ground.
int LeastCost(Cell from, Cell to) {
  const int x = std::abs(from.x - to.x);
  const int z = std::abs(from.z - to.z);
  return kStraight * std::max(x, z) + (kDiagonal - kStraight) * std::min(x, z);
}

}  // namespace

WalkGrid::Cell NearestFree(const WalkGrid& grid, const Vec2& point) {
  const auto cellOn = [](double axis, int cells) {
    return WalkGrid::CellOn(std::clamp(axis, 0.0, (cells - 0.5) * WalkGrid::kCellSize));
  };
  const Cell around{cellOn(point.x, grid.Width()), cellOn(point.y, grid.Depth())};
  Cell nearest = around;
  double best = std::numeric_limits<double>::max();
  // Ring by ring. What is found on one may still be farther than a cell of the next.
  int last = std::max(grid.Width(), grid.Depth());
  for (int ring = 0; ring <= last; ++ring) {
    for (int z = -ring; z <= ring; ++z) {
      const int step = std::abs(z) == ring ? 1 : std::max(2 * ring, 1);
      for (int x = -ring; x <= ring; x += step) {
        const Cell cell{around.x + x, around.z + z};
        if (!grid.IsFree(cell)) continue;
        const double distance = math::distance2Square(point, WalkGrid::Centre(cell));
        if (distance >= best) continue;
        best = distance;
        nearest = cell;
        last = std::min(last, ring + ring / 2 + 1);
      }
    }
  }
  return nearest;
}

std::optional<Path> PathFinder::Find(const WalkGrid& grid, const Vec2& start, const Vec2& target,
                                     bool straightOnly) {
  const Cell goal = WalkGrid::CellAt(target);
  if (grid.HasCells() && !grid.IsFree(goal)) return std::nullopt;
  if (grid.IsOpen(start, target)) return Path({start, target});

  // The way as far as it is settled, and the cells that lead on from there.
  PoolVector<Vec2> nodes{start};
  Cell first = WalkGrid::CellAt(start);
  if (!grid.IsFree(first)) {
    first = NearestFree(grid, start);
    nodes.push_back(WalkGrid::Centre(first));
    if (first == goal || grid.IsOpen(nodes.back(), target)) {
      nodes.push_back(target);
      return Path(std::move(nodes));
    }
  }
  if (straightOnly || !AreJoined(grid, first, goal)) return std::nullopt;

  Search(grid, first, goal);
  PoolVector<Vec2> steps{target};
  for (Cell cell = goal; cell != first;) {
    cell = m_Reached[grid.Place(cell)].from;
    if (cell != first) steps.push_back(WalkGrid::Centre(cell));
  }
  // A corner stays only where the next step cannot be seen from the last corner.
  for (std::size_t i = steps.size(); i-- > 1;) {
    if (!grid.IsOpen(nodes.back(), steps[i - 1])) nodes.push_back(steps[i]);
  }
  nodes.push_back(target);
  return Path(std::move(nodes));
}

// Diagonal steps need both cells beside them free, so they join nothing that straight ones do not.
bool PathFinder::AreJoined(const WalkGrid& grid, Cell a, Cell b) {
  if (m_RegionsOf != grid.Version()) {
    m_RegionsOf = grid.Version();
    m_Regions.assign(grid.Place({0, grid.Depth()}), 0);
    std::uint32_t region = 0;
    std::vector<Cell> open;
    const auto join = [&](Cell cell) {
      if (!grid.IsFree(cell) || m_Regions[grid.Place(cell)]) return;
      m_Regions[grid.Place(cell)] = region;
      open.push_back(cell);
    };
    for (Cell first; first.z < grid.Depth(); ++first.z) {
      for (first.x = 0; first.x < grid.Width(); ++first.x) {
        ++region;
        join(first);
        while (!open.empty()) {
          const Cell cell = open.back();
          open.pop_back();
          join({cell.x - 1, cell.z});
          join({cell.x + 1, cell.z});
          join({cell.x, cell.z - 1});
          join({cell.x, cell.z + 1});
        }
      }
    }
  }
  return m_Regions[grid.Place(a)] == m_Regions[grid.Place(b)];
}

// Fills m_Reached from the start as far as the target, which can be reached.
void PathFinder::Search(const WalkGrid& grid, Cell start, Cell target) {
  m_Reached.resize(grid.Place({0, grid.Depth()}));
  for (std::vector<Open>& open : m_Open) open.clear();
  ++m_Search;

  const auto reach = [&](Cell cell, Cell from, int cost) {
    Reached& reached = m_Reached[grid.Place(cell)];
    if (reached.search == m_Search && reached.cost <= cost) return;
    reached = {m_Search, cost, from};
    m_Open[(cost + LeastCost(cell, target)) % m_Open.size()].push_back({cell, cost});
  };

  reach(start, start, 0);
  for (std::size_t total = LeastCost(start, target);; ++total) {
    std::vector<Open>& open = m_Open[total % m_Open.size()];
    while (!open.empty()) {
      const auto [cell, cost] = open.back();
      open.pop_back();
      if (cell == target) return;
      if (cost > m_Reached[grid.Place(cell)].cost) continue;  // a shorter way has come up since

      for (const int x : {-1, 0, 1}) {
        for (const int z : {-1, 0, 1}) {
          const Cell next{cell.x + x, cell.z + z};
          if (!grid.IsFree(next)) continue;
          const bool isDiagonal = x && z;
          if (isDiagonal && !(grid.IsFree({next.x, cell.z}) && grid.IsFree({cell.x, next.z}))) {
            continue;
          }
          reach(next, cell, cost + (isDiagonal ? kDiagonal : kStraight));
        }
      }
    }
  }
}

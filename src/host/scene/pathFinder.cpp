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

std::optional<Cell> NearestFree(const WalkGrid& grid, const Vec2& point) {
  const Cell around{std::clamp(WalkGrid::CellOn(point.x), 0, grid.Width() - 1),
                    std::clamp(WalkGrid::CellOn(point.y), 0, grid.Depth() - 1)};
  std::optional<Cell> nearest;
  double best = std::numeric_limits<double>::max();
  const int widest = std::max(grid.Width(), grid.Depth());
  // Ring by ring. What is found on one may still be farther than a cell of the next.
  int last = widest;
  for (int ring = 0; ring <= last; ++ring) {
    for (int z = -ring; z <= ring; ++z) {
      const int step = std::abs(z) == ring ? 1 : std::max(2 * ring, 1);
      for (int x = -ring; x <= ring; x += step) {
        const Cell cell{around.x + x, around.z + z};
        if (!grid.IsFree(cell)) continue;
        const double distance = math::distance2Square(point, WalkGrid::Centre(cell));
        if (distance >= best) continue;
        best = distance;
        if (!nearest) last = std::min(widest, ring + ring / 2 + 1);
        nearest = cell;
      }
    }
  }
  return nearest;
}

}  // namespace

std::optional<Path> PathFinder::Find(const WalkGrid& grid, const Vec2& start, const Vec2& target,
                                     bool straightOnly) {
  if (grid.IsOpen(start, target)) return Path({start, target});
  const Cell goal = WalkGrid::CellAt(target);
  if (!grid.IsFree(goal)) return std::nullopt;

  // The way as far as it is settled, and the cells that lead on from there.
  std::vector<Vec2> nodes{start};
  Cell first = WalkGrid::CellAt(start);
  if (!grid.IsFree(first)) {
    const std::optional<Cell> free = NearestFree(grid, start);
    first = *free;  // there is one: the goal
    nodes.push_back(WalkGrid::Centre(first));
    if (first == goal || grid.IsOpen(nodes.back(), target)) {
      nodes.push_back(target);
      return Path(std::move(nodes));
    }
  }
  if (straightOnly || !Search(grid, first, goal)) return std::nullopt;

  std::vector<Vec2> steps{target};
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

bool PathFinder::Search(const WalkGrid& grid, Cell start, Cell target) {
  const auto isWorse = [](const Open& a, const Open& b) {
    return a.total != b.total ? a.total > b.total : a.left > b.left;
  };
  m_Reached.resize(grid.Place({0, grid.Depth()}));
  m_Open.clear();
  ++m_Search;

  const auto reach = [&](Cell cell, Cell from, int cost) {
    Reached& reached = m_Reached[grid.Place(cell)];
    if (reached.search == m_Search && reached.cost <= cost) return;
    reached = {m_Search, cost, from};
    const int left = LeastCost(cell, target);
    m_Open.push_back({cost + left, left, cell});
    std::ranges::push_heap(m_Open, isWorse);
  };

  reach(start, start, 0);
  while (!m_Open.empty()) {
    std::ranges::pop_heap(m_Open, isWorse);
    const auto [total, left, cell] = m_Open.back();
    m_Open.pop_back();
    if (cell == target) return true;
    const int cost = total - left;
    if (cost > m_Reached[grid.Place(cell)].cost) continue;  // a shorter way has come up since

    for (const int x : {-1, 1}) {
      const bool openX = grid.IsFree({cell.x + x, cell.z});
      if (openX) reach({cell.x + x, cell.z}, cell, cost + kStraight);
      for (const int z : {-1, 1}) {
        const Cell corner{cell.x + x, cell.z + z};
        if (openX && grid.IsFree({cell.x, cell.z + z}) && grid.IsFree(corner)) {
          reach(corner, cell, cost + kDiagonal);
        }
      }
    }
    for (const int z : {-1, 1}) {
      if (grid.IsFree({cell.x, cell.z + z})) reach({cell.x, cell.z + z}, cell, cost + kStraight);
    }
  }
  return false;
}

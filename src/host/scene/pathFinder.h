#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "host/scene/walkGrid.h"

// The corners of a walk. Node 0 is the start, the last one the target; y stands for the world's z.
class Path {
 public:
  explicit Path(PoolVector<Vec2> nodes) : m_Nodes(std::move(nodes)) {}

  std::size_t Count() const { return m_Nodes.size(); }  // at least 2
  const Vec2& Node(std::size_t i) const { return m_Nodes[i]; }

 private:
  PoolVector<Vec2> m_Nodes;
};

WalkGrid::Cell NearestFree(const WalkGrid& grid, const Vec2& point);  // there has to be one

// Finds ways over a walk grid in 8 directions, never across a blocked corner, and cuts them short
// where the line is free.
class PathFinder {
 public:
  // None if the target is blocked or out of reach. From a blocked start the way leads over the
  // nearest free cell.
  std::optional<Path> Find(const WalkGrid& grid, const Vec2& start, const Vec2& target,
                           bool straightOnly);

 private:
  using Cell = WalkGrid::Cell;

  // A cell as far as the search has come. One search after the other uses the same memory: what an
  // older one has left does not count.
  struct Reached {
    std::uint32_t search = 0;
    int cost = 0;
    Cell from;
  };
  struct Open {
    Cell cell;
    int cost;
  };

  bool AreJoined(const WalkGrid& grid, Cell a, Cell b);
  void Search(const WalkGrid& grid, Cell start, Cell target);

  std::vector<Reached> m_Reached;
  // By the least length of the whole way, modulo their number: a step adds at most 28.
  std::array<std::vector<Open>, 32> m_Open;
  std::uint32_t m_Search = 0;

  std::vector<std::uint32_t> m_Regions;  // cells with the same number are joined
  unsigned m_RegionsOf = 0;              // version of the grid when they were numbered
};

#pragma once

#include <vector>

#include "host/scene/world.h"

namespace desktop {

// The cells around what the camera looks at, as columns. What stands between the two fades: a house
// as a whole, a long wall as far as it is in the way.
class Relief {
 public:
  struct Column {
    double top = 0;
    bool isWall = false;    // it rises above the floor, and may hide figures
    bool isBeyond = false;  // where nobody comes, and nothing stands
    double shown = 1;       // share of its colour
  };

  static constexpr int kReach = 36;  // cells
  static constexpr double kCell = WalkGrid::kCellSize;
  static constexpr WalkGrid::Cell kSides[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

  Relief(const World& world, const Vec3& eye, const Vec3& target);

  double Floor() const { return m_Floor; }  // where the camera looks
  WalkGrid::Cell Middle() const { return m_Middle; }
  const Column& At(WalkGrid::Cell cell) const { return m_Columns[Place(cell)]; }  // within reach
  // Where a cell and the three before it meet. Walls stand back there: who walks along one has a
  // body.
  Vec2 CornerOf(WalkGrid::Cell cell) const;

 private:
  static constexpr int kSide = 2 * (kReach + 1) + 1;

  bool IsInside(WalkGrid::Cell cell) const;
  std::size_t Place(WalkGrid::Cell cell) const;
  double ShownPast(WalkGrid::Cell cell, const Vec3& eye) const;
  void FadeHouse(WalkGrid::Cell from, std::vector<bool>& isDone);

  const World& m_World;
  Vec3 m_Target;
  double m_Floor;
  WalkGrid::Cell m_Middle;
  std::vector<Column> m_Columns;
};

}  // namespace desktop

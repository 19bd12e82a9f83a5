#pragma once

#include <vector>

#include "app/desktop/worldParts.h"
#include "host/scene/world.h"

namespace desktop {

enum class Trait { X, Z, Patch, Height, Size, Turn, Tone, Light, Kind, Share, Door, Crack };

// From 0 to 1, the same for a trait of a cell whenever it is asked.
double Chance(WalkGrid::Cell cell, Trait trait);
double Patch(WalkGrid::Cell cell);  // the like, with neighbours alike

// The cells around a place beyond what the camera looks at, as columns. What stands between the
// camera and that fades: a house as a whole, a long wall as far as it is in the way.
class Relief {
 public:
  struct Column {
    double top = 0;
    bool isWall = false;    // it rises above the floor, and may hide figures
    bool isFence = false;   // a wall that may go
    bool isBeyond = false;  // where nobody comes, and nothing stands
    double shown = 1;       // share of its colour
  };
  // Where a cell and the three before it meet.
  struct Corner {
    // Walls stand back there: who walks along one has a body. What is open is less regular.
    Vec2 at;
    double wild = 0;     // how much grows there: by walls, and in patches
    double light = 1;    // less where a wall keeps the sun away
    double margin = -1;  // share of the four that are walls, or lie beyond; below 0 not known yet
  };

  static constexpr int kReach = 33;  // cells
  static constexpr double kCell = WalkGrid::kCellSize;
  static constexpr WalkGrid::Cell kSides[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

  Relief();

  // The light of the sun goes that way. Each frame looks anew, in the same memory.
  void Look(const World& world, const WorldParts& parts, const Vec3& eye, const Vec3& target,
            const Vec3& sun);

  double Floor() const { return m_Floor; }  // where the camera looks
  WalkGrid::Cell Middle() const { return m_Middle; }
  bool IsInside(WalkGrid::Cell cell) const;  // the reach; all else here is asked of such a cell
  // From the middle, 1 where the reach ends.
  double Away(WalkGrid::Cell cell) const { return m_Away[Place(cell)]; }
  const Column& At(WalkGrid::Cell cell) const { return m_Columns[Place(cell)]; }
  const Corner& CornerOf(WalkGrid::Cell cell) {
    Corner& corner = m_Corners[Place(cell)];
    if (corner.margin < 0) corner = FindCorner(cell);
    return corner;
  }
  // How high a column is at one of its corners. Steps between roofs become slopes.
  double TopAt(WalkGrid::Cell cell, WalkGrid::Cell corner) const;
  static bool IsStep(double lower, double higher) { return higher - lower <= kStep; }
  // The share that shows of what rises so high there, as it is in the way of the eye.
  double ShownPast(WalkGrid::Cell cell, double top) const;

 private:
  static constexpr int kSide = 2 * (kReach + 1) + 1;
  static constexpr double kStep = 70;

  std::size_t Place(WalkGrid::Cell cell) const;
  void FadeHouse(WalkGrid::Cell from);
  Corner FindCorner(WalkGrid::Cell cell) const;
  bool IsLit(const Vec3& point) const;

  Vec3 m_Eye, m_Target;
  Vec3 m_Sun;
  double m_Floor = 0;
  WalkGrid::Cell m_Middle;
  std::vector<double> m_Away;  // by cell, as the next three
  std::vector<Column> m_Columns;
  std::vector<Corner> m_Corners;
  std::vector<bool> m_IsDone;  // of the columns that may fade
  std::vector<WalkGrid::Cell> m_House;
};

}  // namespace desktop

#include "host/scene/walkGrid.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Cell = WalkGrid::Cell;

// The cells that the way from a to b passes, with the shares of the way at which it enters and
// leaves them.
class CellWalk {
 public:
  CellWalk(const Vec2& a, const Vec2& b, double enter)
      : m_X(a.x, b.x, enter), m_Z(a.y, b.y, enter), m_Enter(enter) {}

  Cell Now() const { return {m_X.cell, m_Z.cell}; }
  double Enter() const { return m_Enter; }
  double Leave() const { return std::min(m_X.border, m_Z.border); }
  // The steps that led here: both at once across a corner.
  int StepX() const { return m_SteppedX; }
  int StepZ() const { return m_SteppedZ; }

  void Next() {
    constexpr double kSame = 1e-9;
    const double x = m_X.border;
    const double z = m_Z.border;
    m_Enter = Leave();
    m_SteppedX = x <= z + kSame ? m_X.Step() : 0;
    m_SteppedZ = z <= x + kSame ? m_Z.Step() : 0;
  }

 private:
  struct Axis {
    Axis(double from, double to, double enter)
        : start(from), way(to - from), cell(WalkGrid::CellOn(from + way * enter)) {
      FindBorder();
    }

    int Step() {
      const int step = way > 0 ? 1 : -1;
      cell += step;
      FindBorder();
      return step;
    }
    void FindBorder() {
      border = way == 0 ? std::numeric_limits<double>::infinity()
                        : ((cell + (way > 0)) * WalkGrid::kCellSize - start) / way;
    }

    double start;
    double way;
    int cell;
    double border;  // share of the way at which the cell ends
  };

  Axis m_X;
  Axis m_Z;
  double m_Enter;
  int m_SteppedX = 0;
  int m_SteppedZ = 0;
};

// The shares of the way from a to b between which it runs from 0 to `size`.
struct Span {
  double from = 0;
  double to = 1;

  void Cut(double a, double b, double size) {
    if (a == b) {
      if (a < 0 || a >= size) to = -1;
      return;
    }
    const double low = (0 - a) / (b - a);
    const double high = (size - a) / (b - a);
    from = std::max(from, std::min(low, high));
    to = std::min(to, std::max(low, high));
  }
};

}  // namespace

WalkGrid::WalkGrid(int width, int depth, double height)
    : m_Width(width), m_Depth(depth), m_Height(height) {
  const std::size_t count = Place({0, depth});
  m_Blocks.resize(count);
  m_Heights.resize(count, height);
}

void WalkGrid::SetArea(Cell from, Cell to, std::optional<int> block, std::optional<double> height) {
  ++m_Version;
  for (int z = std::max(from.z, 0); z <= std::min(to.z, m_Depth - 1); ++z) {
    for (int x = std::max(from.x, 0); x <= std::min(to.x, m_Width - 1); ++x) {
      if (block) m_Blocks[Place({x, z})] = static_cast<std::uint8_t>(*block);
      if (height) m_Heights[Place({x, z})] = *height;
    }
  }
}

int WalkGrid::CellOn(double axis) {
  constexpr double kMost = 1 << 20;
  const double cell = std::floor(axis / kCellSize);
  return cell >= 0 && cell < kMost ? static_cast<int>(cell) : -1;
}

int WalkGrid::GetBlock(double x, double z) const {
  if (!HasCells()) return 0;
  const Cell cell = CellAt({x, z});
  return IsInside(cell) ? m_Blocks[Place(cell)] : kFixed;
}

void WalkGrid::SetBlock(double x, double z, int block) {
  if (GetBlock(x, z) >= kFixed || !HasCells()) return;
  std::uint8_t& value = m_Blocks[Place(CellAt({x, z}))];
  const bool wasFree = value == 0;
  value = static_cast<std::uint8_t>(std::clamp(block, 0, 255));
  if (wasFree != (value == 0)) ++m_Version;
}

std::optional<double> WalkGrid::Height(double x, double z) const {
  const Cell cell = CellAt({x, z});
  return IsInside(cell) ? m_Heights[Place(cell)] : m_Height;
}

std::optional<double> WalkGrid::FirstBlock(const Vec2& a, const Vec2& b) const {
  if (!HasCells()) return std::nullopt;
  for (CellWalk walk(a, b, 0);; walk.Next()) {
    const Cell cell = walk.Now();
    if (!IsFree(cell)) return walk.Enter();
    const bool acrossCorner = walk.StepX() && walk.StepZ();
    if (acrossCorner &&
        !(IsFree({cell.x - walk.StepX(), cell.z}) && IsFree({cell.x, cell.z - walk.StepZ()}))) {
      return walk.Enter();
    }
    if (walk.Leave() >= 1) return std::nullopt;
  }
}

std::optional<SceneHit> WalkGrid::Cast(const Vec3& a, const Vec3& b, bool walls) const {
  if (!m_Height) return std::nullopt;
  const Vec3 way = b - a;
  constexpr Vec3 kUp{0, 1, 0};

  // Against a block that reaches up to `top` between two shares of the way.
  const auto meet = [&](double enter, double leave, double top,
                        const Vec3& side) -> std::optional<SceneHit> {
    constexpr double kSkin = 0.01;  // what stands on the ground is not in it
    if (a.y + way.y * enter < top - kSkin) return SceneHit{a + way * enter, side};
    if (a.y + way.y * leave >= top - kSkin) return std::nullopt;
    const Vec3 point = a + way * ((top - a.y) / way.y);
    return SceneHit{{point.x, top, point.z}, kUp};
  };

  Span inside;
  inside.Cut(a.x, b.x, m_Width * kCellSize);
  inside.Cut(a.z, b.z, m_Depth * kCellSize);
  if (inside.from >= inside.to) return meet(0, 1, *m_Height, kUp);

  if (inside.from > 0) {
    if (auto hit = meet(0, inside.from, *m_Height, kUp)) return hit;
  }
  constexpr double kOverBorder = 1e-9;
  for (CellWalk walk({a.x, a.z}, {b.x, b.z}, inside.from + kOverBorder);
       walk.Enter() < inside.to && IsInside(walk.Now()); walk.Next()) {
    const std::size_t place = Place(walk.Now());
    const bool wall = walls && m_Blocks[place] >= kFixed;
    const Vec3 side = walk.StepX()   ? Vec3{-1.0 * walk.StepX(), 0, 0}
                      : walk.StepZ() ? Vec3{0, 0, -1.0 * walk.StepZ()}
                                     : kUp;
    const double top = m_Heights[place] + (wall ? kWallHeight : 0);
    if (auto hit = meet(walk.Enter(), std::min(walk.Leave(), inside.to), top, side)) return hit;
  }
  if (inside.to >= 1) return std::nullopt;
  return meet(inside.to, 1, *m_Height, kUp);
}

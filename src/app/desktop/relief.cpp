#include "app/desktop/relief.h"

#include <algorithm>
#include <cmath>

#include "core/math.h"

namespace desktop {

namespace {

constexpr double kFaded = 0.14;

}  // namespace

Relief::Relief(const World& world, const Vec3& eye, const Vec3& target)
    : m_World(world),
      m_Target(target),
      m_Floor(world.LandHeight(target.x, target.z).value_or(0)),
      m_Middle(WalkGrid::CellAt({target.x, target.z})),
      m_Columns(kSide * kSide) {
  WalkGrid::Cell cell;
  const auto forEach = [&](const auto& visit) {
    for (cell.z = m_Middle.z - kReach - 1; cell.z <= m_Middle.z + kReach + 1; ++cell.z) {
      for (cell.x = m_Middle.x - kReach - 1; cell.x <= m_Middle.x + kReach + 1; ++cell.x) visit();
    }
  };
  forEach([&] {
    constexpr double kCurb = 28;
    const Vec2 centre = WalkGrid::Centre(cell);
    const bool isInside = world.Grid().IsInside(cell);
    const double land = isInside ? world.LandHeight(centre.x, centre.y).value_or(0) : m_Floor;
    const int block = isInside ? world.GetBlock(centre.x, centre.y) : WalkGrid::kFixed;
    Column& column = m_Columns[Place(cell)];
    column.isBeyond = block >= WalkGrid::kFixed && land <= m_Floor;
    column.isWall = block > 0 && !column.isBeyond;
    column.top = land + (column.isWall ? kCurb : 0);
  });
  forEach([&] {
    if (At(cell).isWall) m_Columns[Place(cell)].shown = ShownPast(cell, eye);
  });
  std::vector<bool> isDone(m_Columns.size());
  forEach([&] {
    if (At(cell).shown < 1 && !isDone[Place(cell)]) FadeHouse(cell, isDone);
  });
}

bool Relief::IsInside(WalkGrid::Cell cell) const {
  return std::abs(cell.x - m_Middle.x) <= kReach + 1 && std::abs(cell.z - m_Middle.z) <= kReach + 1;
}

std::size_t Relief::Place(WalkGrid::Cell cell) const {
  return static_cast<std::size_t>((cell.z - m_Middle.z + kReach + 1) * kSide + cell.x - m_Middle.x +
                                  kReach + 1);
}

// A column hides nothing unless it stands in the cone from the eye to the ground around the target,
// or so close to the eye that it fills much of the picture.
double Relief::ShownPast(WalkGrid::Cell cell, const Vec3& eye) const {
  constexpr double kAround = 70, kFoot = 20, kSoft = 2.5 * kCell;
  constexpr double kClose = 300, kFar = 600;
  const Vec2 centre = WalkGrid::Centre(cell);
  const Vec3 way{m_Target.x - eye.x, 0, m_Target.z - eye.z};
  const Vec3 there{centre.x - eye.x, 0, centre.y - eye.z};
  const double length = math::distance3({}, way);
  if (length < 1) return 1;
  const double part = math::dot(there, way) / (length * length);
  if (part <= 0 || part >= 1) return 1;
  const double top = At(cell).top;
  const double away = math::distance3(eye, {centre.x, std::min(top, eye.y), centre.y});
  const double seen = std::clamp((away - kClose) / (kFar - kClose), kFaded, 1.0);
  const double farEdge = std::min(part + kCell / 2 / length, 1.0);  // it hides the most
  if (top < eye.y + (m_Floor + kFoot - eye.y) * farEdge) return seen;
  const double beside = std::abs(math::cross(there, way).y) / length;
  return std::clamp((beside - kAround * part - kCell / 2) / kSoft, kFaded, seen);
}

void Relief::FadeHouse(WalkGrid::Cell from, std::vector<bool>& isDone) {
  constexpr std::size_t kLargest = 160;  // cells
  std::vector<WalkGrid::Cell> house{from};
  isDone[Place(from)] = true;
  double shown = 1;
  for (std::size_t i = 0; i < house.size(); ++i) {
    shown = std::min(shown, At(house[i]).shown);
    for (const WalkGrid::Cell way : kSides) {
      const WalkGrid::Cell next{house[i].x + way.x, house[i].z + way.z};
      if (!IsInside(next) || !At(next).isWall || isDone[Place(next)]) continue;
      isDone[Place(next)] = true;
      house.push_back(next);
    }
  }
  if (house.size() > kLargest) return;
  for (const WalkGrid::Cell cell : house) m_Columns[Place(cell)].shown = shown;
}

Vec2 Relief::CornerOf(WalkGrid::Cell cell) const {
  constexpr double kBody = 20;
  const auto isHouse = [this](WalkGrid::Cell at) {  // and not a gate, which opens
    const Vec2 centre = WalkGrid::Centre(at);
    return !m_World.Grid().IsFree(at) &&
           m_World.LandHeight(centre.x, centre.y).value_or(0) > m_Floor;
  };
  Vec2 inwards;
  for (const int x : {-1, 0}) {
    for (const int z : {-1, 0}) {
      if (isHouse({cell.x + x, cell.z + z})) inwards = inwards + Vec2{x + 0.5, z + 0.5};
    }
  }
  const auto place = [](int at, double way) {
    return at * kCell + (way == 0 ? 0 : std::copysign(kBody, way));
  };
  return {place(cell.x, inwards.x), place(cell.z, inwards.y)};
}

}  // namespace desktop

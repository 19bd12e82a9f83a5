#include "app/desktop/relief.h"

#include <algorithm>
#include <cmath>

#include "core/math.h"

namespace desktop {

namespace {

constexpr double kFaded = 0.14;
constexpr double kCurb = 28;
constexpr double kAhead = 9 * Relief::kCell;  // more is seen before the camera than beside it

double Smooth(double share) {
  share = std::clamp(share, 0.0, 1.0);
  return share * share * (3 - 2 * share);
}

}  // namespace

double Chance(WalkGrid::Cell cell, Trait trait) {
  std::uint32_t hash = static_cast<std::uint32_t>(cell.x) * 73856093u ^
                       static_cast<std::uint32_t>(cell.z) * 19349663u ^
                       (static_cast<std::uint32_t>(trait) + 1) * 83492791u;
  hash = (hash ^ hash >> 13) * 0x5BD1E995u;
  return static_cast<double>((hash ^ hash >> 15) & 0xFFFF) / 0xFFFF;
}

double Patch(WalkGrid::Cell cell) {
  constexpr int kSize = 5;  // cells
  const auto floorOf = [](int at) { return at >= 0 ? at / kSize : (at + 1) / kSize - 1; };
  const WalkGrid::Cell from{floorOf(cell.x), floorOf(cell.z)};
  const double right = cell.x / double{kSize} - from.x, ahead = cell.z / double{kSize} - from.z;
  const auto at = [&](int x, int z) { return Chance({from.x + x, from.z + z}, Trait::Patch); };
  return std::lerp(std::lerp(at(0, 0), at(1, 0), right), std::lerp(at(0, 1), at(1, 1), right),
                   ahead);
}

Relief::Relief() : m_Columns(kSide * kSide), m_Corners(kSide * kSide) {
  for (int z = -kReach - 1; z <= kReach + 1; ++z) {
    for (int x = -kReach - 1; x <= kReach + 1; ++x) m_Away.push_back(std::hypot(x, z) / kReach);
  }
}

void Relief::Look(const World& world, const WorldParts& parts, const Vec3& eye, const Vec3& target,
                  const Vec3& sun) {
  m_Eye = eye;
  m_Target = target;
  m_Sun = sun;
  m_Floor = world.LandHeight(target.x, target.z).value_or(0);
  const Vec2 way{target.x - eye.x, target.z - eye.z};
  const double length = std::hypot(way.x, way.y);
  m_Middle = WalkGrid::CellAt(Vec2{target.x, target.z} + way * (length > 1 ? kAhead / length : 0));
  std::ranges::fill(m_Corners, Corner());
  WalkGrid::Cell cell;
  const auto forEach = [&](const auto& visit) {
    for (cell.z = m_Middle.z - kReach - 1; cell.z <= m_Middle.z + kReach + 1; ++cell.z) {
      for (cell.x = m_Middle.x - kReach - 1; cell.x <= m_Middle.x + kReach + 1; ++cell.x) visit();
    }
  };
  forEach([&] {
    const Vec2 centre = WalkGrid::Centre(cell);
    const bool isInside = world.Grid().IsInside(cell) && parts.HasGround(cell);
    const WalkGrid* const below = isInside ? parts.Below(cell) : nullptr;
    const WalkGrid& grid = below ? *below : world.Grid();
    const double land = isInside ? grid.Height(centre.x, centre.y).value_or(0) : m_Floor;
    const int block = isInside ? grid.GetBlock(centre.x, centre.y) : WalkGrid::kFixed;
    Column& column = m_Columns[Place(cell)];
    column.shown = 1;
    column.isBeyond = block >= WalkGrid::kFixed && land <= m_Floor;
    column.isWall = block > 0 && !column.isBeyond;
    column.isFence = column.isWall && block < WalkGrid::kFixed;
    column.top = land + (column.isWall ? kCurb : 0);
  });
  forEach([&] {
    if (At(cell).isWall) m_Columns[Place(cell)].shown = ShownPast(cell, At(cell).top);
  });
  m_IsDone.assign(m_Columns.size(), false);
  forEach([&] {
    if (At(cell).shown < 1 && !m_IsDone[Place(cell)]) FadeHouse(cell);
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
double Relief::ShownPast(WalkGrid::Cell cell, double top) const {
  constexpr double kAround = 70, kFoot = 20, kSoft = 2.5 * kCell;
  constexpr double kClose = 300, kFar = 600;
  const Vec2 centre = WalkGrid::Centre(cell);
  const Vec3 way{m_Target.x - m_Eye.x, 0, m_Target.z - m_Eye.z};
  const Vec3 there{centre.x - m_Eye.x, 0, centre.y - m_Eye.z};
  const double length = math::distance3({}, way);
  if (length < 1) return 1;
  const double part = math::dot(there, way) / (length * length);
  if (part <= 0 || part >= 1) return 1;
  const double away = math::distance3(m_Eye, {centre.x, std::min(top, m_Eye.y), centre.y});
  const double seen = std::clamp((away - kClose) / (kFar - kClose), kFaded, 1.0);
  const double farEdge = std::min(part + kCell / 2 / length, 1.0);  // it hides the most
  if (top < m_Eye.y + (m_Floor + kFoot - m_Eye.y) * farEdge) return seen;
  const double beside = std::abs(math::cross(there, way).y) / length;
  return std::clamp((beside - kAround * part - kCell / 2) / kSoft, kFaded, seen);
}

void Relief::FadeHouse(WalkGrid::Cell from) {
  constexpr std::size_t kLargest = 160;  // cells
  m_House.assign(1, from);
  m_IsDone[Place(from)] = true;
  double shown = 1;
  for (std::size_t i = 0; i < m_House.size(); ++i) {
    const WalkGrid::Cell cell = m_House[i];
    shown = std::min(shown, At(cell).shown);
    for (const WalkGrid::Cell way : kSides) {
      const WalkGrid::Cell next{cell.x + way.x, cell.z + way.z};
      if (!IsInside(next) || !At(next).isWall || m_IsDone[Place(next)]) continue;
      m_IsDone[Place(next)] = true;
      m_House.push_back(next);
    }
  }
  if (m_House.size() > kLargest) return;
  for (const WalkGrid::Cell cell : m_House) m_Columns[Place(cell)].shown = shown;
}

Relief::Corner Relief::FindCorner(WalkGrid::Cell cell) const {
  constexpr double kBody = 20, kStray = 14;
  Corner corner{.margin = 0};
  Vec2 inwards;
  const double first = At(cell).top;
  bool isFlat = true;
  double floor = m_Floor;
  for (const int x : {-1, 0}) {
    for (const int z : {-1, 0}) {
      const WalkGrid::Cell at{cell.x + x, cell.z + z};
      const Column& column = At(at);
      const bool isHouse = column.isWall && column.top - m_Floor > kCurb;  // a gate opens
      if (isHouse) inwards = inwards + Vec2{x + 0.5, z + 0.5};
      if (column.isWall || column.isBeyond) corner.margin += 0.25;
      if (!column.isWall) floor = column.top;
      isFlat &= column.top == first;
    }
  }
  const double stray = isFlat && corner.margin == 0 && first <= 0 ? kStray : 0;  // not of paving
  const auto place = [&](int at, double way, Trait axis) {
    const double moved =
        way == 0 ? stray * (2 * Chance(cell, axis) - 1) : std::copysign(kBody, way);
    return at * kCell + moved;
  };
  corner.at = {place(cell.x, inwards.x, Trait::X), place(cell.z, inwards.y, Trait::Z)};
  corner.wild = Smooth(2.4 * Patch(cell) - 1.1 + 1.6 * corner.margin);
  if (!IsLit({corner.at.x, floor, corner.at.y})) corner.light = 0.7;
  return corner;
}

// Up the way that the light comes down.
bool Relief::IsLit(const Vec3& point) const {
  const double run = std::hypot(m_Sun.x, m_Sun.z);
  for (const double way : {0.6, 1.5, 2.5, 3.5}) {  // cells
    const double up = run > 0 ? way * kCell / run : 0;
    const WalkGrid::Cell at = WalkGrid::CellAt({point.x - m_Sun.x * up, point.z - m_Sun.z * up});
    if (IsInside(at) && At(at).isWall && At(at).top > point.y + up) return false;
  }
  return true;
}

double Relief::TopAt(WalkGrid::Cell cell, WalkGrid::Cell corner) const {
  const double own = At(cell).top;
  double top = own;
  for (const int x : {-1, 0}) {
    for (const int z : {-1, 0}) {
      const Column& next = At({corner.x + x, corner.z + z});
      if (next.isWall && IsStep(own, next.top)) top = std::max(top, next.top);
    }
  }
  return top;
}

}  // namespace desktop

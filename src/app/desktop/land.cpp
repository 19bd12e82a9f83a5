#include "app/desktop/land.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "app/desktop/color.h"
#include "app/desktop/turn.h"
#include "core/math.h"

namespace desktop {

namespace {

using Cell = WalkGrid::Cell;

constexpr double kCell = Relief::kCell;
constexpr double kHouse = 190, kRock = 60;  // from this height on
constexpr double kPlain = 0.45;             // so far away small things do not show

// Of so many places that may have a plant.
bool Grows(Cell cell, double share) { return Chance(cell, Trait::Share) < share; }

Transform Upright(const Vec3& foot, double turn, double size) {
  const double ahead = std::cos(turn) * size, aside = std::sin(turn) * size;
  return {{ahead, 0, -aside}, {0, size, 0}, {aside, 0, ahead}, foot};
}

Vec3 NormalOf(const Vec3& a, const Vec3& b, const Vec3& c) {
  const Vec3 normal = math::normalize(math::cross(c - a, b - a));
  return normal.y < 0 ? normal * -1 : normal;
}

}  // namespace

struct Land::Spot {
  Cell cell;
  const Relief::Column& column;
  double away;  // from the middle of the ground, 1 at its edge
  std::array<Relief::Corner, 4> corners;

  Vec3 Corner(int i, double height) const { return {corners[i].at.x, height, corners[i].at.y}; }
  bool IsByWall() const {
    return std::ranges::any_of(corners, [](const Relief::Corner& at) { return at.margin > 0; });
  }
  Cell CornerCell(int i) const { return {cell.x + (i == 1 || i == 2), cell.z + (i >= 2)}; }
};

// How high something is at both ends of a side.
struct Land::Ends {
  double left, right;
  Ends operator+(double more) const { return {left + more, right + more}; }
  Ends operator-(double less) const { return *this + -less; }
};

// A side that shows.
struct Land::Front {
  Vec3 left, right, normal;
  Ends foot, top;
  Cell cells[2];  // of its corners
};

Land::Land(Figures& figures, const WorldLook& look, Relief& relief, const WorldParts& parts,
           const Vec3& eye, double seconds, bool isHazy)
    : m_Figures(figures),
      m_Look(look),
      m_Relief(relief),
      m_Parts(parts),
      m_Eye(eye),
      m_ToSun(math::normalize(look.sun * -1)),
      m_Seconds(seconds),
      m_IsTown(look.window.a > 0),
      m_IsHazy(isHazy) {}

template <class Draw>
void Land::ForEachSeen(Draw draw) {
  constexpr int kReach = Relief::kReach;
  const Cell middle = m_Relief.Middle();
  Cell cell;
  for (cell.z = middle.z - kReach; cell.z <= middle.z + kReach; ++cell.z) {
    for (cell.x = middle.x - kReach; cell.x <= middle.x + kReach; ++cell.x) {
      const double away = m_Relief.Away(cell);
      if (away >= 1) continue;
      const Relief::Column& column = m_Relief.At(cell);
      const Vec2 centre = WalkGrid::Centre(cell);
      const double half = std::abs(column.top - m_Relief.Floor()) / 2;
      const Vec3 heart{centre.x, std::min(column.top, m_Relief.Floor()) + half, centre.y};
      if (m_Figures.IsSeen(heart, half + 2 * kCell)) draw(cell, column, away);
    }
  }
}

SDL_Color Land::Hazy(SDL_Color color, double away) const {
  if (m_Look.veil.a > 0) color = Mix(color, m_Look.veil, m_Look.veil.a / 255.0);
  const double haze = m_IsHazy ? std::min(0.9 * (away - 0.5), 1.0) : 0;
  return haze > 0 ? Mix(color, m_Look.horizon, haze) : color;
}

// What rises fades where the cells end.
double Land::ShownAt(double away) const {
  constexpr double kSoft = 0.12;
  return std::clamp((1 - away) / kSoft, 0.0, 1.0);
}

SDL_Color Land::Seen(SDL_Color color, const Spot& spot) const {
  const double shown = spot.column.shown * (spot.column.isWall ? ShownAt(spot.away) : 1);
  color = Hazy(color, spot.away);
  return shown < 1 ? Fade(color, shown) : color;
}

// Shadows have something of the sky.
SDL_Color Land::Lit(SDL_Color color, const Vec3& normal) const {
  const double light =
      m_Look.shade + 0.15 * normal.y + 0.24 * std::max(0.0, math::dot(normal, m_ToSun));
  return Mix(Shade(color, std::min(light, 1.0)), m_Look.sky, std::max(0.0, 0.3 * (1 - light)));
}

SDL_Color Land::WallOf(const Spot& spot) const {
  if (!spot.column.isWall) return Mix(m_Look.ground, m_Look.wall, 0.5);
  return spot.column.isFence ? m_Look.fence : m_Look.wall;
}

// It has a roof, or grass on it.
bool Land::IsHigh(const Relief::Column& column) const {
  const double rise = column.top - m_Relief.Floor();
  return column.isWall && (m_IsTown ? rise > kHouse : rise > kRock && !column.isFence);
}

// Rocks are rough.
double Land::TopAt(const Spot& spot, int corner) const {
  constexpr double kRough = 34;
  if (!spot.column.isWall) return spot.column.top;
  const Cell cell = spot.CornerCell(corner);
  const double rise = m_IsTown || !IsHigh(spot.column) ? 0 : kRough * Chance(cell, Trait::Height);
  return m_Relief.TopAt(spot.cell, cell) + rise;
}

// ---- The floor

// On it all stands. It shows beyond the cells.
void Land::DrawBase() {
  constexpr int kSides = 24;
  constexpr double kLap = 0.02;  // or the picture's ground would show as dots between them
  constexpr std::array kRings = {0.0, 0.5, 0.7, 0.8, 0.9, 1.0, 1.1,
                                 1.2, 1.3, 1.4, 1.5, 1.6, 1.8, 2.2};
  const Vec2 centre = WalkGrid::Centre(m_Relief.Middle());
  const auto rim = [&](double side, double away) {
    const double turn = kTurn * side / kSides, reach = away * Relief::kReach * kCell;
    return Vec3{centre.x + std::sin(turn) * reach, m_Relief.Floor() - 1,
                centre.y + std::cos(turn) * reach};
  };
  for (std::size_t ring = 1; ring < kRings.size(); ++ring) {
    const double away = kRings[ring], before = kRings[ring - 1];
    const SDL_Color color = Hazy(IsWet() ? m_Look.water : m_Look.verge, (away + before) / 2);
    for (int side = 0; side < kSides; ++side) {
      const double last = side + 1 + kLap, inner = std::max(0.0, before - kLap);
      m_Figures.Face(
          std::array{rim(side, inner), rim(last, inner), rim(last, away), rim(side, away)}, color);
    }
  }
  m_Figures.Draw();
}

void Land::DrawFloor() {
  DrawBase();
  ForEachSeen([this](Cell cell, const Relief::Column& column, double away) {
    if (column.isWall && column.shown == 1) return;
    Spot spot{cell, column, away, {}};
    for (int i = 0; i < 4; ++i) spot.corners[i] = m_Relief.CornerOf(spot.CornerCell(i));
    if (column.isWall) return DrawBed(spot);
    if (column.isBeyond && IsWet()) return DrawWave(spot);
    if (column.top > 0) {
      DrawStone(spot);
    } else {
      m_Figures.Stand(m_Eye + Vec3{0, 0, 1e5});  // what is raised covers it
      DrawMeadow(spot);
      m_Figures.Stand({});
      if (spot.away < kPlain && spot.IsByWall() && Grows(cell, 0.3)) Strew(spot, m_Look.tufts);
    }
    for (int side = 0; side < 4; ++side) DrawFront(spot, side);
  });
  m_Figures.Draw();
}

// Below a wall that fades, or there would be a hole.
void Land::DrawBed(const Spot& spot) {
  const double floor = m_Relief.Floor();
  m_Figures.Face(std::array{spot.Corner(0, floor), spot.Corner(1, floor), spot.Corner(2, floor),
                            spot.Corner(3, floor)},
                 Hazy(Mix(m_Look.ground, m_Look.verge, 0.5), spot.away));
}

// Some of them, which come and go.
void Land::DrawWave(const Spot& spot) {
  constexpr double kShare = 0.4, kMost = 52;
  if (Chance(spot.cell, Trait::Share) > kShare) return;
  const double phase = m_Seconds * 0.8 + 6.28 * Chance(spot.cell, Trait::Turn);
  const double half = kMost * std::max(0.0, std::sin(phase)), thick = 0.09 * half;
  const Vec2 at = WalkGrid::Centre(spot.cell);
  const auto corner = [&](double x, double z) {
    return Vec3{at.x + x, m_Relief.Floor(), at.y + z};
  };
  m_Figures.Face(std::array{corner(-half, 0), corner(0, thick), corner(half, 0), corner(0, -thick)},
                 Seen(Mix(m_Look.water, Paint(0xFFFFFF), 0.35), spot));
}

// What is raised is paved, with a border.
void Land::DrawStone(const Spot& spot) {
  const double top = spot.column.top, light = (spot.corners[0].light + spot.corners[2].light) / 2;
  const bool isBorder = std::ranges::any_of(Relief::kSides, [&](Cell way) {
    return m_Relief.At({spot.cell.x + way.x, spot.cell.z + way.z}).top < top;
  });
  const SDL_Color stone = Mix(m_Look.ground, m_Look.wall, isBorder ? 0.5 : 0.25);
  const SDL_Color color = Shade(stone, light * (0.97 + 0.03 * Chance(spot.cell, Trait::Tone)));
  const std::array corners{spot.Corner(0, top), spot.Corner(1, top), spot.Corner(2, top),
                           spot.Corner(3, top)};
  m_Figures.Face(corners, Seen(color, spot));
}

// Facets, which run into those around them.
void Land::DrawMeadow(const Spot& spot) {
  const double top = spot.column.top;
  const auto face = [&](std::initializer_list<int> ends, double tone) {
    std::array<Vec3, 4> corners;
    double light = 0, wild = 0;
    std::size_t count = 0;
    for (const int i : ends) {
      corners[count++] = spot.Corner(i, top);
      light += spot.corners[i].light / static_cast<double>(ends.size());
      wild += spot.corners[i].wild / static_cast<double>(ends.size());
    }
    const SDL_Color color = Shade(Mix(m_Look.ground, m_Look.verge, wild), light * tone);
    m_Figures.Face(std::span(corners).first(count), Seen(color, spot));
  };
  const double tone = 0.95 + 0.05 * Chance(spot.cell, Trait::Tone);
  if (spot.away > kPlain) return face({0, 1, 2, 3}, tone);
  const int turn = Chance(spot.cell, Trait::Turn) < 0.5;
  face({turn, turn + 1, turn + 2}, tone);
  face({turn + 2, (turn + 3) % 4, turn}, 0.95 + 0.05 * Chance(spot.cell, Trait::Light));
}

// ---- What rises from it

void Land::DrawWalls() {
  ForEachSeen([this](Cell cell, const Relief::Column& column, double away) {
    if (!column.isWall && (!column.isBeyond || IsWet())) return;
    Spot spot{cell, column, away, {}};
    if (column.isWall) {
      for (int i = 0; i < 4; ++i) spot.corners[i] = m_Relief.CornerOf(spot.CornerCell(i));
      DrawRoof(spot);
      for (int side = 0; side < 4; ++side) DrawFront(spot, side);
    }
    if (m_IsTown && !IsHigh(column)) return;
    if (!Grows(cell, m_IsTown ? 0.12 : column.isBeyond ? 0.15 : 0.3)) return;
    const bool isInner = std::ranges::all_of(Relief::kSides, [&](Cell way) {
      const Relief::Column& next = m_Relief.At({cell.x + way.x, cell.z + way.z});
      return (next.isWall || next.isBeyond) && std::abs(next.top - column.top) < 1;
    });
    if (isInner) Strew(spot, m_Look.trees);
  });
  DrawThings();
}

void Land::DrawRoof(const Spot& spot) {
  std::array<Vec3, 4> corners;
  for (int i = 0; i < 4; ++i) corners[i] = spot.Corner(i, TopAt(spot, i));
  const bool isRoof = IsHigh(spot.column) || (m_IsTown && !spot.column.isFence);
  const SDL_Color color = isRoof ? m_Look.roof : WallOf(spot);
  const double tone = 0.97 + 0.03 * Chance(spot.cell, Trait::Tone);
  const auto draw = [&](const auto& face, const Vec3& normal) {
    if (math::dot(normal, face[0] - m_Eye) >= 0) return;  // seen from below
    m_Figures.Face(face, Seen(Shade(Lit(color, normal), tone), spot));
  };
  const bool isFlat =
      std::ranges::all_of(corners, [&](const Vec3& corner) { return corner.y == corners[0].y; });
  if (isFlat) return draw(corners, kUp);
  const int turn = corners[0].y + corners[2].y < corners[1].y + corners[3].y;
  for (const int half : {0, 2}) {
    const std::array face{corners[turn + half], corners[(turn + half + 1) % 4],
                          corners[(turn + half + 2) % 4]};
    draw(face, NormalOf(face[0], face[1], face[2]));
  }
}

// Where a neighbour lies lower, a side shows.
void Land::DrawFront(const Spot& spot, int side) {
  const Relief::Column& column = spot.column;
  const Cell way = Relief::kSides[side];
  const Relief::Column& next = m_Relief.At({spot.cell.x + way.x, spot.cell.z + way.z});
  const double low = next.top, top = column.top;
  if (low >= top || (column.isWall && next.isWall && m_Relief.IsStep(low, top))) return;
  const int other = (side + 1) % 4;
  const Front front{spot.Corner(side, 0),
                    spot.Corner(other, 0),
                    {double(way.x), 0, double(way.z)},
                    {low, low},
                    {TopAt(spot, side), TopAt(spot, other)},
                    {spot.CornerCell(side), spot.CornerCell(other)}};
  if (math::dot(front.normal, front.left - m_Eye) >= 0) return;  // seen from behind
  if (!IsHigh(column) || top - low < kRock) {
    constexpr double kCoping = 12;
    const SDL_Color wall = WallOf(spot);
    if (!m_IsTown || top - low < kRock) return DrawPanel(spot, front, front.foot, front.top, wall);
    DrawPanel(spot, front, front.foot, front.top - kCoping, wall);
    return DrawPanel(spot, front, front.top - kCoping, front.top, m_Look.roof);
  }
  m_IsTown ? DrawHouse(spot, front) : DrawCliff(spot, front);
  if (next.isWall) return;
  const Vec3 before = (front.left + front.right) * 0.5 + front.normal * 8;
  if (Grows(spot.cell, 0.3)) Grow(spot, m_Look.props, {before.x, low, before.z});
}

void Land::DrawPanel(const Spot& spot, const Front& front, Ends from, Ends to, SDL_Color color,
                     double inset, bool shines) {
  const Vec3 in = (front.right - front.left) * inset;
  const Vec3 left = front.left + in, right = front.right - in;
  m_Figures.Face(std::array<Vec3, 4>{{{left.x, to.left, left.z},
                                      {right.x, to.right, right.z},
                                      {right.x, from.right, right.z},
                                      {left.x, from.left, left.z}}},
                 Seen(shines ? color : Lit(color, front.normal), spot));
}

// Of three bands. At a corner both sides have them at the same height, or the ground would show
// between the two.
void Land::DrawCliff(const Spot& spot, const Front& front) {
  constexpr double kLip = 22;
  const SDL_Color wall = WallOf(spot);
  const Ends lip = front.top - kLip;
  const auto crackAt = [&](const Cell& corner, double top) {
    const double share = 0.2 + 0.45 * Chance(corner, Trait::Crack);
    return std::max(front.foot.left, std::lerp(m_Relief.Floor(), top, share));
  };
  const Ends crack{crackAt(front.cells[0], lip.left), crackAt(front.cells[1], lip.right)};
  DrawPanel(spot, front, front.foot, crack,
            Shade(wall, 0.82 + 0.08 * Chance(spot.cell, Trait::Tone)));
  DrawPanel(spot, front, crack, lip, Shade(wall, 0.92 + 0.08 * Chance(spot.cell, Trait::Light)));
  DrawPanel(spot, front, lip, front.top, m_Look.roof);
}

void Land::DrawHouse(const Spot& spot, const Front& front) {
  constexpr double kPlinth = 16, kEaves = 22, kStorey = 150, kFrame = 5;
  constexpr double kSill = 76, kLintel = 134, kDoor = 100, kGhost = 0.5;
  const SDL_Color wall = WallOf(spot), wood = Shade(m_Look.fence, 0.7);
  const Ends foot = front.foot, eaves = front.top - kEaves;
  DrawPanel(spot, front, foot, foot + kPlinth, Shade(wall, 0.8));
  DrawPanel(spot, front, foot + kPlinth, eaves, wall);
  DrawPanel(spot, front, eaves, front.top, m_Look.roof);
  if (spot.column.shown < kGhost) return;  // lit windows would hang in the air
  const bool hasWindow = (spot.cell.x + spot.cell.z) % 2 == 0;
  for (Ends floor = foot; floor.left + kStorey < eaves.left; floor = floor + kStorey) {
    const bool isGround = floor.left == foot.left;
    if (!isGround) DrawPanel(spot, front, floor, floor + 8, wood);
    if (hasWindow) {
      DrawPanel(spot, front, floor + kSill, floor + kLintel, Mix(wall, Paint(0xFFFFFF), 0.4), 0.2);
      DrawPanel(spot, front, floor + kSill + kFrame, floor + kLintel - kFrame, m_Look.window, 0.27,
                true);
    } else if (isGround && Chance(spot.cell, Trait::Door) < 0.4) {
      DrawPanel(spot, front, foot, foot + kDoor + kFrame, Shade(wood, 0.7), 0.14);
      DrawPanel(spot, front, foot, foot + kDoor, wood, 0.2);
    }
  }
}

// ---- What stands on it

// Somewhere in its cell.
void Land::Strew(const Spot& spot, std::span<const Plant> plants) {
  const Vec2 centre = WalkGrid::Centre(spot.cell);
  Grow(spot, plants,
       {centre.x + 30 * (Chance(spot.cell, Trait::X) - 0.5), spot.column.top,
        centre.y + 30 * (Chance(spot.cell, Trait::Z) - 0.5)});
}

// One of them, if its place has any.
void Land::Grow(const Spot& spot, std::span<const Plant> plants, const Vec3& foot) {
  if (plants.empty()) return;
  const Plant& plant = plants[static_cast<std::size_t>(Chance(spot.cell, Trait::Kind) * 0.999 *
                                                       static_cast<double>(plants.size()))];
  const double size = 0.8 + 0.5 * Chance(spot.cell, Trait::Size);
  const double shown = m_Relief.ShownPast(spot.cell, foot.y + plant.height * size);
  DrawPlant(plant, Upright(foot, 6 * Chance(spot.cell, Trait::Turn), size), spot.away,
            std::min(spot.column.shown, shown));
}

void Land::DrawThings() {
  for (const auto& [from, to, plant, isAcross, wide, high] : m_Parts.Things()) {
    const Vec2 middle = (WalkGrid::Centre(from) + WalkGrid::Centre(to)) * 0.5;
    const Cell cell = WalkGrid::CellAt(middle);
    if (!m_Relief.IsInside(cell) || m_Relief.Away(cell) >= 1) continue;
    const Vec3 foot{middle.x, m_Relief.At(cell).top, middle.y};
    const double half = plant->height * high / 2;
    if (!m_Figures.IsSeen(foot + kUp * half, half + plant->half.x * wide)) continue;
    double shown = 1;
    Cell at;
    for (at.z = from.z; at.z <= to.z; ++at.z) {
      for (at.x = from.x; at.x <= to.x; ++at.x) {
        shown = std::min(shown, m_Relief.ShownPast(at, foot.y + 2 * half));
      }
    }
    Transform place = Upright(foot, isAcross ? kTurn / 4 : 0, wide);
    place.y.y = high;
    DrawPlant(*plant, place, m_Relief.Away(cell), shown);
  }
}

void Land::DrawPlant(const Plant& plant, const Transform& place, double away, double shown) {
  constexpr double kGhost = 0.3;  // of what shows so little only a shadow is left
  shown = std::max(0.0, (shown - kGhost) / (1 - kGhost)) * ShownAt(away);
  if (away < kPlain) {
    std::array<Vec3, Plant::kShade> shade;
    for (std::size_t i = 0; i < shade.size(); ++i) shade[i] = place.ToWorld(plant.shade[i]);
    m_Figures.Stand(place.origin);
    m_Figures.Face(shade, Paint(0, std::lerp(0.08, 0.25, shown)));
    m_Figures.Stand({});
  }
  if (shown <= 0) return;
  const double shrunk = 1 / std::hypot(place.x.x, place.x.z);
  const auto seen = [&](SDL_Color color) { return Fade(Hazy(color, away), shown); };
  std::array<Vec3, 12> corners;
  for (const Plant::Part& part : plant.parts) {
    m_Figures.Stand(place.ToWorld({part.aside.x, 0, part.aside.y}));
    for (const Plant::Face& face : std::span(plant.faces).subspan(part.first, part.count)) {
      Vec3 normal = place.Direction(face.normal) * shrunk;
      normal.y = face.normal.y;
      corners[0] = place.ToWorld(plant.corners[face.first]);
      if (math::dot(normal, corners[0] - m_Eye) >= 0) continue;  // seen from behind
      for (std::uint32_t i = 1; i < face.count; ++i) {
        corners[i] = place.ToWorld(plant.corners[face.first + i]);
      }
      m_Figures.Face(std::span(corners).first(face.count),
                     seen(Mix(Lit(face.color, normal), face.color, face.soft)));
    }
  }
  m_Figures.Stand({});
}

}  // namespace desktop

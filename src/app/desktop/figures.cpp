#include "app/desktop/figures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <tuple>

#include "app/desktop/turn.h"

namespace desktop {

namespace {

constexpr double kNear = 8;  // nothing nearer is seen
constexpr int kPixels = 48;  // radius of round shapes in the atlas

// A picture laid on the ground has no perspective within it, which shows beyond this radius.
constexpr double kLargestPicture = 140;

// A colour in all lights. Shadows are not only darker, but also colder.
class Tones {
 public:
  Tones(SDL_Color color, double soft) : m_Color(color), m_Soft(soft) {}

  SDL_Color Of(const Vec3& normal) {
    const double facing = math::dot(normal, kLight) / std::sqrt(math::dot(normal, normal) + 1e-9);
    const double light = std::clamp(0.2 + 0.85 * facing, 0.0, 0.99);
    const int tone = static_cast<int>(std::lerp(light, kSoftLight, m_Soft) * kTones);
    if (!(m_Known >> tone & 1)) {
      m_Known |= 1u << tone;
      m_Tones[tone] = Mixed(static_cast<double>(tone) / (kTones - 1));
    }
    return m_Tones[tone];
  }

 private:
  static constexpr int kTones = 12;
  static constexpr double kSoftLight = 0.85;
  inline static const Vec3 kLight = math::normalize(Vec3{-0.4, 0.65, -0.7});  // in the view

  SDL_Color Mixed(double light) const {
    const SDL_Color shaded = Mix(m_Color, Paint(0x1C1438), 0.5 * (1 - light));
    return Mix(shaded, Paint(0xFFF4D8), 0.18 * light * light);
  }

  SDL_Color m_Color;
  double m_Soft;
  std::uint32_t m_Known = 0;  // a bit for each tone that has been asked for
  std::array<SDL_Color, kTones> m_Tones;
};

// Points of a circle of radius 1.
const std::array<Vec2, kMostSides>& TurnsOf(int sides) {
  static const auto kTurns = [] {
    std::array<std::array<Vec2, kMostSides>, kMostSides + 1> all{};
    for (int n = 1; n <= kMostSides; ++n) {
      for (int i = 0; i < n; ++i) {
        const double angle = kTurn * (i + 0.5) / n;
        all[n][i] = {std::sin(angle), std::cos(angle)};
      }
    }
    return all;
  }();
  return kTurns[sides];
}

template <int kSides>
std::array<Vec3, kSides> CircleOnGround(const Vec3& centre, double radius) {
  std::array<Vec3, kSides> corners;
  for (int i = 0; i < kSides; ++i) {
    corners[i] = centre + Around(kTurn * i / kSides, radius);
  }
  return corners;
}

// Lit from the upper left.
Sdl<SDL_Surface> DrawBall() {
  Sdl<SDL_Surface> picture = DrawRound(kPixels, 0);
  ForEachPixel(*picture, [](int x, int y, Uint32& pixel) {
    const double across = (x + 0.5) / kPixels - 1, down = (y + 0.5) / kPixels - 1;
    const double out = std::sqrt(std::max(0.0, 1 - across * across - down * down));
    const double light = std::max(0.0, -0.35 * across - 0.6 * down + 0.72 * out);
    const auto part = static_cast<Uint32>(255 * std::min(1.0, 0.38 + 0.62 * light));
    pixel = (pixel & 0xFF000000) | part << 16 | part << 8 | part;
  });
  return picture;
}

}  // namespace

std::vector<Turned::Ring> BallOf(const Vec3& centre, double radius, double halfHeight) {
  constexpr int kBands = 6;
  std::vector<Turned::Ring> rings;
  for (int i = 0; i <= kBands; ++i) {
    const double turn = std::numbers::pi * i / kBands;
    rings.push_back({centre - Vec3{0, std::cos(turn) * halfHeight, 0}, std::sin(turn) * radius});
  }
  return rings;
}

double Figures::Away(const Vec3& point) const {
  const double x = point.x - m_View.eye.x, z = point.z - m_View.eye.z;
  return x * x + z * z;
}

Vec3 Figures::ToView(const Vec3& point) const {
  const Vec3 way = point - m_View.eye;
  return {math::dot(way, m_View.right), math::dot(way, m_View.up), math::dot(way, m_View.forward)};
}

Vec2 Figures::Project(const Vec3& p) const {
  const double half = p.z * m_View.halfHeight;
  return m_View.toDevice({p.x / (half * m_View.aspect), -p.y / half});
}

double Figures::Down(const Vec3& point) const {
  const Vec3 p = ToView(point);
  return std::clamp(0.5 - p.y / (2 * std::max(p.z, kNear) * m_View.halfHeight), 0.0, 1.0);
}

bool Figures::IsSeen(const Vec3& centre, double radius) const {
  const Vec3 p = ToView(centre);
  const auto isWithin = [&](double aside, double half) {
    return std::abs(aside) - p.z * half <= radius * std::sqrt(1 + half * half);
  };
  return p.z > kNear - radius && isWithin(p.y, m_View.halfHeight) &&
         isWithin(p.x, m_View.halfHeight * m_View.aspect);
}

std::optional<Circle> Figures::OnDevice(const Vec3& centre, double radius) const {
  const Vec3 middle = ToView(centre);
  if (middle.z < kNear) return {};
  const Vec2 from = Project(middle), to = Project(middle + Vec3{radius, 0, 0});
  return Circle{from, std::hypot(to.x - from.x, to.y - from.y)};
}

double Figures::Largest(const Vec3& centre, double share) const {
  return 2 * share * std::max(ToView(centre).z, kNear) * m_View.halfHeight;
}

Vec3 Figures::Across(const Vec3& from, const Vec3& to) const {
  const Vec3 across = math::cross(to - from, (from + to) * 0.5 - m_View.eye);
  return across == Vec3() ? across : math::normalize(across);
}

const Atlas::Cell& Figures::BallCell() {
  return m_Canvas.atlas.Get(Atlas::Key(Atlas::Kind::Ball, 0), DrawBall);
}

void Figures::AddCorner(const Vec3& inView, SDL_Color color, SDL_FPoint part) {
  m_Corners.push_back({ToPoint(Project(inView)), m_Grey ? Grey(color) : color, part});
}

void Figures::Close(std::size_t first, double away, double depth, SDL_Texture* texture,
                    std::size_t sides) {
  const auto count = static_cast<std::uint32_t>(m_Corners.size() - first);
  away = m_Standing.value_or(away);
  if (count == 0 || std::isnan(away + depth)) return;  // what is nowhere has no place in an order
  m_Items.push_back({away, depth, texture, static_cast<std::uint32_t>(first), count,
                     sides > 0 ? static_cast<std::uint32_t>(sides) : count});
}

void Figures::Face(std::span<const Vec3> corners, SDL_Color color) {
  const std::size_t first = m_Corners.size();
  double away = 0, depth = 0;
  Vec3 before = ToView(corners.back());
  for (const Vec3& corner : corners) {
    const Vec3 p = ToView(corner);
    away = std::max(away, Away(corner));
    depth += p.z / static_cast<double>(corners.size());
    if ((p.z < kNear) != (before.z < kNear)) {  // the side comes from behind or goes there
      const Vec3 cut = before + (p - before) * ((kNear - before.z) / (p.z - before.z));
      AddCorner(cut, color);
    }
    if (p.z >= kNear) AddCorner(p, color);
    before = p;
  }
  Close(first, away, depth, nullptr);
}

void Figures::Box(const Solid& box, SDL_Color color, double frame) {
  constexpr double kRaised = 0.5;
  for (int axis = 0; axis < 3; ++axis) {
    const Vec3 a = box.axes[(axis + 1) % 3] * box.half[(axis + 1) % 3];
    const Vec3 b = box.axes[(axis + 2) % 3] * box.half[(axis + 2) % 3];
    for (const double way : {-1.0, 1.0}) {
      const Vec3 out = box.axes[axis] * way;
      const Vec3 middle = box.centre + out * box.half[axis];
      if (math::dot(out, middle - m_View.eye) >= 0) continue;  // seen from behind
      const SDL_Color lit = Shade(color, std::min(1.0, 0.72 + 0.28 * out.y - 0.12 * out.x));
      const auto side = [&](const Vec3& at, const Vec3& x, const Vec3& y, SDL_Color paint) {
        Face(std::array{at - x - y, at + x - y, at + x + y, at - x + y}, paint);
      };
      side(middle, a, b, frame > 0 ? Shade(lit, 0.72) : lit);
      if (frame > 0) side(middle + out * kRaised, a * (1 - frame), b * (1 - frame), lit);
    }
  }
}

void Figures::Quad(const Atlas::Cell& cell, const Vec3& centre, const Vec3& across,
                   const Vec3& down, SDL_Color color) {
  const Vec3 corners[] = {ToView(centre - across - down), ToView(centre + across - down),
                          ToView(centre + across + down), ToView(centre - across + down)};
  if (std::ranges::any_of(corners, [](const Vec3& p) { return p.z < kNear; })) return;
  const auto& [x, y, w, h] = cell.part;
  const SDL_FPoint parts[] = {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
  const std::size_t first = m_Corners.size();
  for (int i = 0; i < 4; ++i) AddCorner(corners[i], color, parts[i]);
  // What lies flat is under all that stands on it.
  const double away =
      down.y == 0 ? std::max(Away(centre + down), Away(centre - down)) : Away(centre);
  Close(first, away, ToView(centre).z, m_Canvas.atlas.Texture());
}

void Figures::Ball(const Vec3& centre, double radius, SDL_Color color) {
  Quad(BallCell(), centre, m_View.right * radius, m_View.up * -radius, color);
}

void Figures::Ring(const Vec3& centre, double radius, SDL_Color color) {
  Quad(m_Canvas.RoundCell(kPixels, 4), centre, m_View.right * radius, m_View.up * -radius, color);
}

void Figures::Disc(const Vec3& centre, double radius, SDL_Color color) {
  constexpr int kCorners = 12;
  std::array<Vec3, kCorners> rim;
  for (int i = 0; i < kCorners; ++i) {
    const double angle = kTurn * i / kCorners;
    rim[i] = centre + (m_View.right * std::sin(angle) + m_View.up * std::cos(angle)) * radius;
  }
  Face(rim, color);
}

void Figures::Light(const Vec3& centre, double radius, SDL_Color color) {
  if (const auto circle = OnDevice(centre, radius)) m_Lights.push_back(*circle);
  for (const double share : {0.7, 0.5, 0.3}) Disc(centre, radius * share, Fade(color, 0.16));
}

void Figures::Star(const Vec3& centre, double radius, int points, double turn, SDL_Color color) {
  constexpr double kWaist = 0.16;
  const auto at = [&](double angle, double length) {
    return centre + (m_View.right * std::sin(angle) + m_View.up * std::cos(angle)) * length;
  };
  const double step = kTurn / points;
  for (int i = 0; i < points; ++i) {
    const double angle = turn + i * step, length = radius * (i % 2 == 0 ? 1 : 0.62);
    Face(std::array{centre, at(angle - step / 2, radius * kWaist), at(angle, length),
                    at(angle + step / 2, radius * kWaist)},
         color);
  }
}

void Figures::Pool(const Vec3& centre, double radius, SDL_Color color) {
  for (const double share : {1.0, 0.72, 0.44}) {
    Face(CircleOnGround<16>(centre, radius * share), color);
  }
}

void Figures::Spot(const Vec3& centre, double radius, SDL_Color color) {
  Face(CircleOnGround<20>(centre, radius), color);
}

void Figures::Hoop(const Vec3& centre, double radius, SDL_Color color) {
  if (radius <= kLargestPicture) {
    return Quad(m_Canvas.RoundCell(kPixels, 3), centre, {radius, 0, 0}, {0, 0, -radius}, color);
  }
  constexpr double kWidth = 14;
  constexpr int kSides = 40;
  const auto outer = CircleOnGround<kSides>(centre, radius),
             inner = CircleOnGround<kSides>(centre, radius - kWidth);
  for (int i = 0, before = kSides - 1; i < kSides; before = i++) {
    Face(std::array{outer[before], outer[i], inner[i], inner[before]}, color);
  }
}

void Figures::Line(const Vec3& from, const Vec3& to, double width, SDL_Color color) {
  const Vec3 side = Across(from, to) * (width / 2);
  Face(std::array{from - side, from + side, to + side, to - side}, color);
}

void Figures::Spike(const Vec3& foot, const Vec3& tip, double width, SDL_Color color) {
  const Vec3 side = Across(foot, tip) * (width / 2);
  Face(std::array{foot - side, foot + side, tip}, color);
}

void Figures::Shard(const Vec3& foot, const Vec3& tip, double width, SDL_Color color,
                    double waist) {
  const Vec3 middle = foot + (tip - foot) * waist, side = Across(foot, tip) * (width / 2);
  Face(std::array{foot, middle - side, tip}, Lit(color));
  Face(std::array{foot, tip, middle + side}, color);
}

void Figures::Turn(const Transform& place, const Turned& body, SDL_Color color, const Vec3& shift,
                   double behind) {
  const auto& rings = body.rings;
  const auto centreOf = [&](std::size_t ring) {
    const double share = rings.size() > 1 ? static_cast<double>(ring) / (rings.size() - 1) : 0;
    return rings[ring].centre + shift * (share * share);
  };
  const Vec3 from = rings.front().centre, to = centreOf(rings.size() - 1);
  const Vec3 middle = place.ToWorld((from + to) * 0.5);
  const double distance = ToView(middle).z, away = Away(middle), scale = place.Scale();
  const double widest = std::ranges::max(rings, {}, &Turned::Ring::radius).radius * scale;
  const double pixels =
      widest * m_View.toDevice.d / (std::max(distance, kNear) * m_View.halfHeight);
  const auto isTooNear = [&](const Turned::Ring& ring) {
    return ToView(place.ToWorld(ring.centre)).z < kNear + widest;
  };
  if (pixels < m_View.leastPixels || std::ranges::any_of(rings, isTooNear)) return;
  const Vec3 back = place.Direction({0, 0, body.behind + behind});
  const double depth = distance + math::dot(back, m_View.forward) - body.over * scale;
  const int usual = pixels < 5 ? 4 : pixels < 13 ? 6 : pixels < 40 ? 8 : kMostSides;
  const int sides = body.sides > 0 ? body.sides : usual;
  const std::size_t count = pixels < 20 && rings.size() > 4 ? (rings.size() + 1) / 2 : rings.size();

  // Along the way, across it, and across both.
  const auto inView = [&](const Vec3& local) {
    return ToView(place.ToWorld(local)) - ToView(place.origin);
  };
  const Vec3 way = rings.size() > 1 ? to - from : from;
  const Vec3 along = math::normalize(way == Vec3() ? kUp : way);
  const Vec3 aside = std::abs(along.x) > 0.8 ? kUp : Vec3{1, 0, 0};
  const Vec3 across = math::normalize(aside - along * math::dot(aside, along));
  const Vec3 x = inView(across), y = inView(math::cross(along, across) * body.flat);

  struct Corners {
    Vec3 centre;
    std::array<Vec3, kMostSides> places;
    std::array<SDL_FPoint, kMostSides> points;
  };
  Corners before, now;
  Tones tones(m_Grey ? Grey(color) : color, body.soft);
  const auto addEnd = [&](const Vec3& normal) {
    // Seen from behind; a disc also from the side, where it would stand out from what it lies on.
    const double least = count > 1 ? 0 : -0.3 * now.centre.z;
    if (body.isOpen || math::dot(normal, now.centre) >= least) return;
    const std::size_t first = m_Corners.size();
    const SDL_Color tone = tones.Of(normal);
    for (int i = 0; i < sides; ++i) m_Corners.push_back({now.points[i], tone, {}});
    Close(first, away, depth, nullptr);
  };
  const auto addSides = [&] {
    const Vec3 heart = (now.centre + before.centre) * 0.5;
    for (int i = 0, last = sides - 1; i < sides; last = i++) {
      const Vec3 &a = before.places[last], &b = before.places[i], &c = now.places[i],
                 &d = now.places[last];
      const Vec3 face = (a + b + c + d) * 0.25;
      Vec3 normal = math::cross(c - a, d - b);
      if (math::dot(normal, face - heart) < 0) normal = normal * -1;
      if (math::dot(normal, face) >= 0) continue;  // seen from behind
      const SDL_Color tone = tones.Of(normal);
      for (const SDL_FPoint& point :
           {before.points[last], before.points[i], now.points[i], now.points[last]}) {
        m_Corners.push_back({point, tone, {}});
      }
    }
  };
  std::size_t firstSide = m_Corners.size();
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t ring = count > 1 ? i * (rings.size() - 1) / (count - 1) : 0;
    const double radius = rings[ring].radius;
    now.centre = ToView(place.ToWorld(centreOf(ring)));
    for (int side = 0; side < sides; ++side) {
      const Vec2 turn = TurnsOf(sides)[side] * radius;
      now.places[side] = now.centre + x * turn.x + y * turn.y;
      now.points[side] = ToPoint(Project(now.places[side]));
    }
    if (i > 0) addSides();
    if (i + 1 == count) {
      Close(firstSide, away, depth, nullptr, 4);
      if (radius > 0) addEnd(inView(along));
    } else if (i == 0 && radius > 0) {
      addEnd(inView(along * -1));
      firstSide = m_Corners.size();
    }
    before = now;
  }
}

void Figures::Draw() {
  // Else as they came. A stable sort would take memory for each picture.
  std::ranges::sort(m_Items, [](const Item& a, const Item& b) {
    return std::tuple(b.away, b.depth, a.first) < std::tuple(a.away, a.depth, b.first);
  });
  for (const Item& item : m_Items) {
    for (std::uint32_t i = 0; i < item.count; i += item.sides) {
      m_Canvas.Add(item.texture, std::span(m_Corners).subspan(item.first + i, item.sides));
    }
  }
  m_Items.clear();
  m_Corners.clear();
}

}  // namespace desktop

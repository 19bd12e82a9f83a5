#include "app/desktop/motes.h"

#include <array>
#include <cmath>

#include "app/desktop/color.h"

namespace desktop {

namespace {

// How a kind flies: shares of the way outwards and up, and how it falls.
struct Flight {
  double out, rise, fall;
  bool circles;  // around a body, in place of rising along it
};
constexpr Flight kFlights[] = {{1, 0.7, 0.8, false},    // spark
                               {0.6, 1.1, 0, false},    // ember
                               {0.9, 0.9, 1, true},     // shard
                               {1, 0.4, 0, true},       // bolt
                               {0.9, 0.4, 0, true},     // breeze
                               {0.6, 0.8, 0, false},    // bubble
                               {0.5, 1.1, 0, false},    // cross
                               {0.9, 0.8, 0.2, true},   // star
                               {0.7, 0.7, 0, true},     // wisp
                               {0.9, 1.6, 2.1, true}};  // stone

}  // namespace

SDL_Color Glow(SDL_Color color) { return Mix(Lit(Lit(color)), Paint(0xFFFFFF), 0.4); }

SDL_Color Deep(SDL_Color color) {
  const SDL_Color own{color.r, color.g, color.b, 255};
  return Tint(color, Mix(own, Paint(0xFFFFFF), 0.2));
}

Vec3 Around(double angle, double radius) {
  return {std::sin(angle) * radius, 0, std::cos(angle) * radius};
}

void Motes::Scatter(const Vec3& centre, double reach, double size, double share) const {
  constexpr int kCount = 7;
  const Flight& flight = kFlights[static_cast<int>(m_Kind)];
  const double gone = std::sqrt(share);
  for (int i = 0; i < kCount; ++i) {
    const double far = reach * (0.7 + 0.15 * (i % 3));
    const Vec3 out = Around(m_Turn + i * kGoldenAngle, flight.out);
    const double high = flight.rise * (0.6 + 0.2 * (i % 4));
    const Vec3 at =
        centre + out * (far * gone) + kUp * (far * (high * gone - flight.fall * share * share));
    const Vec3 way = out + kUp * (high - 2 * flight.fall * share);
    Draw(at, math::normalize(way), size * (1 - 0.5 * share), 1 - share * share);
  }
}

void Motes::Surround(const Vec3& foot, double radius, double height, double size,
                     double phase) const {
  constexpr int kCount = 5;
  const bool circles = kFlights[static_cast<int>(m_Kind)].circles;
  for (int i = 0; i < kCount; ++i) {
    const double share = 1.0 * i / kCount, angle = share * kTurn + (circles ? 2.4 : 0.5) * phase;
    const double rise = std::fmod(phase * 0.6 + share * 3, 1);
    const double high = circles ? 0.5 + 0.3 * std::sin(phase * 1.7 + 2 * i) : rise;
    const Vec3 way = circles ? Around(angle + kTurn / 4, 1) : kUp;
    Draw(foot + Around(angle, radius) + kUp * (high * height), way, size,
         circles ? 0.9 : 1 - rise * rise);
  }
}

void Motes::Trail(const Vec3& head, const Vec3& behind, double length, double size,
                  double phase) const {
  constexpr int kCount = 4;
  for (int i = 0; i < kCount; ++i) {
    const double share = std::fmod(phase * 3 + 1.0 * i / kCount, 1);
    const Vec3 aside = Around(m_Turn + i * kGoldenAngle, size * share) + kUp * (size * share);
    Draw(head + behind * (length * (0.2 + share)) + aside, behind, size * (1 - 0.6 * share),
         1 - share);
  }
}

void Motes::Draw(const Vec3& at, const Vec3& way, double size, double left) const {
  constexpr double kLeast = 2;  // on the device
  const auto shown = m_Figures.OnDevice(at, size);
  if (!shown || shown->radius < kLeast) return;
  const SDL_Color color = Fade(m_Color, left), bright = Fade(Lit(m_Color), left);
  switch (m_Kind) {
    case Mote::Spark: return m_Figures.Spike(at, at + way * (1.6 * size), 0.4 * size, bright);
    case Mote::Ember: return m_Figures.Shard(at, at + kUp * (1.3 * size), 0.7 * size, color);
    case Mote::Shard: return m_Figures.Shard(at, at + way * (1.5 * size), 0.6 * size, color);
    case Mote::Bolt: {
      const Vec3 bend = at + (way + kUp * 0.7) * (0.6 * size), back = bend - kUp * (0.6 * size);
      m_Figures.Line(at, bend, 0.22 * size, bright);
      m_Figures.Line(bend, back, 0.22 * size, bright);
      return m_Figures.Line(back, back + (way + kUp * 0.7) * (0.7 * size), 0.22 * size, bright);
    }
    case Mote::Breeze: return m_Figures.Spike(at, at - way * (3 * size), 0.35 * size, bright);
    case Mote::Bubble:
      m_Figures.Disc(at, 0.5 * size, Fade(color, 0.75));
      return m_Figures.Disc(at + kUp * (0.15 * size), 0.2 * size, bright);
    case Mote::Cross: {
      const Vec3 up = kUp * (0.6 * size), aside = m_Figures.Across(at - up, at + up) * (0.6 * size);
      m_Figures.Line(at - up, at + up, 0.4 * size, color);
      return m_Figures.Line(at - aside, at + aside, 0.4 * size, color);
    }
    case Mote::Star: return m_Figures.Star(at, size, 4, m_Turn, bright);
    case Mote::Wisp:
      m_Figures.Disc(at, 0.8 * size, Fade(Deep(color), 0.35));
      return m_Figures.Disc(at, 0.45 * size, Fade(Deep(color), 0.8));
    case Mote::Stone: return m_Figures.Shard(at, at + way * size, size, color);
  }
}

}  // namespace desktop

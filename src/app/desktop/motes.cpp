#include "app/desktop/motes.h"

#include <algorithm>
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
    case Mote::Ember: return m_Figures.Shard(at, at + kUp * (1.5 * size), 0.6 * size, color, 0.2);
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
      m_Figures.Disc(at, 0.5 * size, Fade(Deep(color), 0.35));
      return m_Figures.Disc(at, 0.28 * size, Fade(color, 0.8));
    case Mote::Stone: return m_Figures.Shard(at, at + way * size, size, color);
  }
}

void Motes::Stand(const Vec3& root, const Vec3& tip, double phase, double left) const {
  const double length = math::distance3(root, tip);
  const SDL_Color color = Fade(m_Color, left);
  switch (m_Kind) {
    case Mote::Ember: return Tongue(root, tip, phase, left);
    case Mote::Shard:
    case Mote::Stone: return m_Figures.Shard(root, tip, 0.4 * length, color);
    case Mote::Bolt:
      return DrawJag(m_Figures, root, tip, std::min(0.07 * length, 9.0), phase, color);
    case Mote::Bubble: {  // it rises and bursts
      const double rise = std::fmod(phase, 1);
      const Vec3 at = root + (tip - root) * rise;
      m_Figures.Disc(at, 0.22 * length, Fade(color, 0.6));
      return m_Figures.Disc(at + kUp * (0.07 * length), 0.08 * length, Fade(Glow(m_Color), left));
    }
    case Mote::Wisp:
      return m_Figures.Ball(root + (tip - root) * 0.6, 0.45 * length, Fade(color, 0.6));
    default: return m_Figures.Spike(root, tip, 0.2 * length, Fade(Lit(color), 0.6));
  }
}

// It licks to both sides, and is hotter within.
void Motes::Tongue(const Vec3& root, const Vec3& tip, double phase, double left) const {
  constexpr double kBelly = 0.28, kNeck = 0.62;
  const Vec3 way = tip - root;
  const Vec3 side = m_Figures.Across(root, tip) * (0.17 * math::distance3(root, tip));
  const double sway = std::sin(9 * phase);
  const Vec3 belly = root + way * kBelly, neck = root + way * kNeck + side * (0.7 * sway);
  const SDL_Color color = Fade(m_Color, left);
  m_Figures.Face(std::array{root - side * 0.4, belly - side, neck - side * 0.5, neck + side * 0.5,
                            belly + side, root + side * 0.4},
                 color);
  m_Figures.Face(std::array{neck - side * 0.5, tip - side * (0.6 * sway), neck + side * 0.5},
                 color);
  m_Figures.Shard(root, root + way * 0.55 + side * (0.4 * sway), 0.2 * math::distance3(root, tip),
                  Fade(Mix(m_Color, Paint(0xFFE070), 0.65), left));
}

void DrawJag(Figures& figures, const Vec3& from, const Vec3& to, double width, double phase,
             SDL_Color color) {
  constexpr double kBend = 90, kAside = 0.6;
  const double length = math::distance3(from, to);
  const int bends = std::clamp(static_cast<int>(length / kBend), 4, 9);
  const Vec3 side = figures.Across(from, to) * (kAside * length / bends);
  Vec3 last = from;
  for (int i = 1; i <= bends; ++i) {
    const double aside = i == bends ? 0 : std::sin(2.4 * i + 3.7 * std::floor(phase * 20));
    const Vec3 next = from + (to - from) * (1.0 * i / bends) + side * aside;
    figures.Line(last, next, 2.6 * width, Fade(color, 0.4));
    figures.Line(last, next, width, Glow(color));
    last = next;
  }
}

}  // namespace desktop

#include "app/desktop/sky.h"

#include <array>
#include <cmath>

#include "app/desktop/color.h"
#include "app/desktop/relief.h"
#include "app/desktop/turn.h"

namespace desktop {

namespace {

bool IsDark(SDL_Color color) { return color.r + color.g + color.b < 240; }

// Places are a turn in radians and a height above the horizon, as a share of what is far.
class Sky {
 public:
  Sky(Figures& figures, const WorldLook& look, const Vec3& eye, const Vec3& forward)
      : m_Figures(figures),
        m_Look(look),
        m_Eye(eye),
        m_Ahead(std::atan2(forward.x, forward.z)),
        m_IsNight(IsDark(look.sky)) {}

  void DrawStars() {
    if (!m_IsNight || !m_Look.hasStars) return;
    ForEachAhead(90, 0, [this](int i, double turn) {
      const double height = 0.08 + 0.6 * Chance({i, 0}, Trait::Height);
      const double size = 0.0015 + 0.0025 * Chance({i, 0}, Trait::Size);
      m_Figures.Face(std::array{At(turn - size, height), At(turn, height + size),
                                At(turn + size, height), At(turn, height - size)},
                     Mix(m_Look.sky, Paint(0xFFFFFF), 0.4 + 0.5 * Chance({i, 0}, Trait::Tone)));
    });
  }

  void DrawSun() {
    constexpr int kSides = 12;
    constexpr double kHeight = 0.3, kRadius = 0.045;
    const double turn = std::atan2(-m_Look.sun.x, -m_Look.sun.z);
    std::array<Vec3, kSides> disc;
    for (int i = 0; i < kSides; ++i) {
      const double side = kTurn * i / kSides;
      disc[i] = At(turn + kRadius * std::sin(side), kHeight + kRadius * std::cos(side));
    }
    m_Figures.Face(disc, Mix(m_Look.horizon, Paint(0xFFFFF0), 0.75));
  }

  // Of three puffs each.
  void DrawClouds(double seconds) {
    const SDL_Color color = m_IsNight ? Mix(m_Look.sky, m_Look.horizon, 0.35)
                                      : Mix(m_Look.horizon, Paint(0xFFFFFF), 0.3);
    ForEachAhead(20, seconds * 0.002, [&](int i, double turn) {
      const double low = 0.16 + 0.2 * Chance({i, 1}, Trait::Height);
      const double size = 0.05 + 0.08 * Chance({i, 1}, Trait::Size);
      for (const int puff : {-1, 0, 1}) {
        const double wide = size * (puff == 0 ? 0.8 : 0.55), high = wide * (puff == 0 ? 0.42 : 0.3);
        const auto corner = [&](double x, double y) {
          return At(turn + size * puff * 0.75 + x * wide, low + y * high);
        };
        m_Figures.Face(std::array{corner(-1, 0), corner(-0.8, 0.6), corner(-0.3, 1),
                                  corner(0.35, 1), corner(0.85, 0.55), corner(1, 0)},
                       color);
      }
    });
  }

  void DrawHills(int row, int steps, double highest, double share) {
    const SDL_Color color = HillColor(share);
    const auto heightOf = [&](int i) {
      return highest * (0.25 + Chance({i % steps, row}, Trait::Height));
    };
    ForEachAhead(steps, 0, [&](int i, double turn) {
      const double next = turn + kTurn / steps, foot = -0.03;
      m_Figures.Face(std::array{At(turn, foot), At(turn, heightOf(i)), At(next, heightOf(i + 1)),
                                At(next, foot)},
                     color);
    });
  }

  // Out of which hills of such a colour rise.
  void DrawMist(double share) {
    constexpr int kSteps = 16, kBands = 4;
    constexpr double kFoot = -0.034, kBand = 0.013;
    for (int band = 0; band < kBands; ++band) {
      const double low = kFoot + band * kBand;
      const SDL_Color color = HillColor(share * (band + 0.5) / kBands);
      ForEachAhead(kSteps, 0, [&](int, double turn) {
        const double next = turn + kTurn / kSteps;
        m_Figures.Face(
            std::array{At(turn, low), At(turn, low + kBand), At(next, low + kBand), At(next, low)},
            color);
      });
    }
  }

 private:
  SDL_Color HillColor(double share) const {
    return Mix(m_Look.horizon, Mix(m_Look.verge, m_Look.sky, 0.5), share);
  }

  Vec3 At(double turn, double height) const {
    constexpr double kFar = 9000;
    return m_Eye + Vec3{std::sin(turn), height, std::cos(turn)} * kFar;
  }

  // Those of so many steps of a round that may be seen, as draw(step, turn).
  template <class Draw>
  void ForEachAhead(int steps, double drift, Draw draw) const {
    constexpr double kAside = 1.1;
    const double width = kTurn / steps;
    const int from = static_cast<int>(std::floor((m_Ahead - kAside - drift) / width));
    const int to = static_cast<int>(std::ceil((m_Ahead + kAside - drift) / width));
    for (int i = from; i <= to; ++i) draw((i % steps + steps) % steps, i * width + drift);
  }

  Figures& m_Figures;
  const WorldLook& m_Look;
  const Vec3 m_Eye;
  const double m_Ahead;
  const bool m_IsNight;
};

}  // namespace

void DrawSky(Figures& figures, const WorldLook& look, const Vec3& eye, const Vec3& forward,
             double seconds) {
  if (look.isCave) return;
  Sky sky(figures, look, eye, forward);
  sky.DrawStars();
  sky.DrawSun();
  figures.Draw();
  sky.DrawClouds(seconds);
  figures.Draw();
  sky.DrawHills(2, 40, 0.13, 0.3);
  figures.Draw();
  sky.DrawHills(3, 56, 0.07, 0.55);
  figures.Draw();
  sky.DrawMist(0.55);
  figures.Draw();
}

}  // namespace desktop

#include "app/desktop/flashes.h"

#include <cmath>

#include "app/desktop/color.h"
#include "app/desktop/turn.h"
#include "host/gui/sprites.h"
#include "host/host.h"

namespace desktop {

namespace {

Vec2 Away(double angle, double far) { return {std::sin(angle) * far, -std::cos(angle) * far}; }

// One pass of a flash around the origin of its node. Shares go from 0 to 1.
struct Pass {
  Canvas& canvas;
  const Affine& toDevice;
  const FlashLook& look;
  double passed;
  double alpha;

  double Swelling() const { return 1 - std::abs(2 * passed - 1); }
  SDL_Color Light(double share) const { return Fade(look.color, share * alpha); }

  // Pointed at both ends, from so far to so far away from a centre.
  void Ray(Vec2 centre, double angle, double from, double to, double width, SDL_Color color) const {
    const Vec2 waist = centre + Away(angle, (from + to) / 2), side = Away(angle + kTurn / 4, width);
    for (const double end : {from, to}) {
      canvas.Triangle(toDevice, {centre + Away(angle, end), waist + side, waist - side}, color);
    }
  }

  void Star(Vec2 centre, double radius, SDL_Color color) const {
    for (int i = 0; i < 4; ++i) {
      Ray(centre, i * kTurn / 4, 0, i % 2 ? 0.7 * radius : radius, 0.12 * radius, color);
    }
  }

  // Small stars here and there, one after the other.
  void Twinkle() const {
    constexpr int kStars = 4;
    for (int i = 0; i < kStars; ++i) {
      const double share = std::fmod(passed + 1.0 * i / kStars, 1);
      const double shown = std::sin(share * kTurn / 2);
      Star(Away(2.4 * i + 0.6, look.size * (0.6 + 0.2 * (i % 3))), (0.14 * look.size + 5) * shown,
           Light(shown));
    }
  }

  // A star that bursts into rays.
  void Burst() const {
    constexpr int kRays = 10;
    const double gone = std::sqrt(passed), left = 1 - passed;
    Star({}, look.size * 0.8 * left, Light(left));
    for (int i = 0; i < kRays; ++i) {
      const double far = look.size * (i % 2 ? 0.8 : 1);
      Ray({}, (i + 0.5) * kTurn / kRays, far * 0.8 * gone, far * (0.35 + 0.65 * gone),
          0.035 * look.size + 1, Light(left));
    }
  }

  // A ring of light that breathes.
  void Halo() const {
    constexpr int kDepth = 10;
    const double strength = 0.45 + 0.55 * Swelling();
    for (int i = 0; i < kDepth; ++i) {
      canvas.Ring(toDevice, {}, look.size + i, Light(strength * (1 - 1.0 * i / kDepth)));
    }
  }

  // The edge of an item's frame lights up and fades. Its corners are cut, as those are round.
  void Frame() const {
    constexpr int kCorners = 8;
    constexpr double kDepth = 5, kCut = 9;
    const auto corner = [this](int number, double half) {
      const int side = number / 2;
      const double out = side * kTurn / 4, aside = look.size - kCut;
      return Away(out, half) + Away(out + kTurn / 4, number % 2 ? aside : -aside);
    };
    for (int i = 0; i < kCorners; ++i) {
      const int next = (i + 1) % kCorners;
      const Vec2 inner = corner(i, look.size - kDepth), outer = corner(next, look.size);
      for (const Vec2& third : {corner(i, look.size), corner(next, look.size - kDepth)}) {
        canvas.Triangle(toDevice, {inner, outer, third}, Light(Swelling()));
      }
    }
  }

  // Four heads of arrows, which point at what is in their middle.
  void Aim() const {
    const double near = look.size * (1 + 0.25 * (1 - Swelling())), head = 0.2 * look.size + 4;
    for (const double share : {1.35, 1.0}) {  // with a dark rim
      const SDL_Color color = share > 1 ? Fade(Shade(look.color, 0.25), 0.7 * alpha) : Light(1);
      for (int i = 0; i < 4; ++i) {
        const double angle = (i + 0.5) * kTurn / 4;
        const Vec2 middle = Away(angle, near + head / 2), ahead = Away(angle, head * share / 2);
        const Vec2 side = Away(angle + kTurn / 4, head * share / 2);
        canvas.Triangle(toDevice, {middle - ahead, middle + ahead + side, middle + ahead - side},
                        color);
      }
    }
  }

  // Points in a circle, which light up in turn.
  void Spin() const {
    constexpr int kPoints = 8;
    for (int i = 0; i < kPoints; ++i) {
      const double since = std::fmod(1 + passed - 1.0 * i / kPoints, 1);
      canvas.Disc(toDevice, Away(i * kTurn / kPoints, look.size), 0.16 * look.size,
                  Light(1 - 0.85 * since));
    }
  }

  // At the top and the bottom of the device.
  void Edges(const Size& device, double strength) const {
    const double depth = 0.18 * device.h;
    const SDL_Color edge = Light(strength), clear = Fade(edge, 0);
    canvas.Fill({}, {0, 0, device.w, depth}, edge, clear);
    canvas.Fill({}, {0, device.h - depth, device.w, depth}, clear, edge);
  }
};

}  // namespace

void Flashes::Draw(Host& host, const Flash& flash, const FlashLook& look,
                   const DrawList::Item& item) {
  using Form = FlashLook::Form;
  if (flash.Length() == 0) return;  // it has not begun
  const double passed = flash.Time() / flash.Length();
  // Of those that point at something the last frame stays.
  if (!flash.IsPlaying() && (look.form != Form::Aim || passed < 1)) return;
  const Picture& picture = m_Pictures.Get(host, look.still);
  if (picture.texture) {
    Paste(picture, 1, 1, item);
    return Paste(picture, 1 + 0.2 * passed, 0.4 * (1 - passed), item);
  }
  const Pass pass{m_Canvas, item.toDevice, look, passed, item.alpha};
  switch (look.form) {
    case Form::Twinkle: return pass.Twinkle();
    case Form::None: return;
    case Form::Burst: return pass.Burst();
    case Form::Halo: return pass.Halo();
    case Form::Frame: return pass.Frame();
    case Form::Aim: return pass.Aim();
    case Form::Spin: return pass.Spin();
    case Form::Throb: return pass.Edges(host.app.DeviceSize(), 0.3 + 0.3 * (1 - pass.Swelling()));
    case Form::Gleam: return pass.Edges(host.app.DeviceSize(), 0.9 * (1 - passed));
    case Form::Count:
      return Count(host, static_cast<int>(std::ceil((flash.Length() - flash.Time()) / 1000)), item);
    case Form::Door:  // open, it stays so until the stage shows
      return Door(host, flash.Clip() == "open"_n, flash.HasPassed() ? 1 : passed, item);
  }
}

void Flashes::Paste(const Picture& picture, double scale, double alpha,
                    const DrawList::Item& item) {
  const double w = picture.size.w * scale, h = picture.size.h * scale;
  const SDL_Color color = Paint(0xFFFFFF, alpha * item.alpha);
  m_Canvas.Paste(picture.texture.get(), {0, 0, 1, 1}, item.toDevice, {-w / 2, -h / 2, w, h}, color,
                 color);
}

// Its halves slide together over the device, or apart before the picture of a stage.
void Flashes::Door(Host& host, bool opens, double passed, const DrawList::Item& item) {
  const Size device = host.app.DeviceSize();
  const double scale = item.toDevice({1, 0}).x - item.toDevice({0, 0}).x;
  const double half = device.w / scale / 2, high = device.h / scale;
  // A share of the half, in whole pixels: else a seam would stay.
  const double gap =
      std::floor(std::pow(opens ? passed : 1 - passed, 2) * device.w / 2) / (device.w / 2);
  const SDL_Color color = Paint(0xFFFFFF, item.alpha);
  // Of a picture as wide as the device the part between two shares.
  const auto paste = [&](Name picture, double from, double to, double left) {
    SDL_Texture* const texture = m_Pictures.Get(host, picture).texture.get();
    if (!texture) return;
    const SDL_FRect part{static_cast<float>(from), 0, static_cast<float>(to - from), 1};
    m_Canvas.Paste(texture, part, item.toDevice, {left, -high / 2, (to - from) * 2 * half, high},
                   color, color);
  };
  if (opens) paste("res/loading/stage.jpg"_n, 0, 1, -half);
  paste("res/loading/cabin_door.jpg"_n, gap / 2, 0.5, -half);
  paste("res/loading/cabin_door.jpg"_n, 0.5, 1 - gap / 2, gap * half);
}

void Flashes::Count(Host& host, int seconds, const DrawList::Item& item) {
  LayOutText(std::to_string(seconds),
             {.fontSize = 110,
              .color = 0xFFE27A,
              .drawType = 2,
              .align = TextAlign::Center,
              .box = {200, 132},
              .anchor = {0.5, 0.5}},
             host.gui.fonts, m_Number);
  m_Glyphs.Draw(m_Number.glyphs, {.outline = 0x5A2E00, .alpha = item.alpha}, item.toDevice);
}

}  // namespace desktop

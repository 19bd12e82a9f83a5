#include "app/desktop/lens.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "app/desktop/color.h"

namespace desktop {

namespace {

constexpr int kFactor = 8;  // how much smaller the copy is

// The mean of some pixels, two of their parts at a time.
class Mean {
 public:
  void Add(Uint32 pixel) {
    m_RedBlue += pixel & 0xFF00FF;
    m_Green += pixel >> 8 & 0xFF;
    ++m_Count;
  }
  int Red() const { return static_cast<int>((m_RedBlue >> 16) / m_Count); }
  int Green() const { return static_cast<int>(m_Green / m_Count); }
  int Blue() const { return static_cast<int>((m_RedBlue & 0xFFFF) / m_Count); }

 private:
  Uint32 m_RedBlue = 0, m_Green = 0, m_Count = 0;
};

Uint32 Pixel(int red, int green, int blue) {
  return static_cast<Uint32>(red << 16 | green << 8 | blue);
}

// The cells that a pixel of the picture lies between, on its way across so many.
struct Neighbours {
  Neighbours(int pixel, int cells) {
    const int place = std::clamp((2 * pixel + 1 - kFactor) * (128 / kFactor), 0, (cells - 1) * 256);
    first = place / 256;
    second = std::min(first + 1, cells - 1);
    share = static_cast<Uint32>(place % 256);
  }
  int first, second;
  Uint32 share;  // of the second, in 256
};

Uint32 Mixed(Uint32 a, Uint32 b, Uint32 share) {
  const Uint32 rest = 256 - share;
  return (((a & 0xFF00FF) * rest + (b & 0xFF00FF) * share) >> 8 & 0xFF00FF) |
         (((a >> 8 & 0xFF00FF) * rest + (b >> 8 & 0xFF00FF) * share) & 0xFF00FF00);
}

// Between two rows of the copy. Byte by byte and in 16 bits, as the compiler does many of those at
// once; the shares of the two, in 256, come as an array for the same reason.
struct CopyRow {
  const Uint8 *light, *veil;
};
void CoverRow(const CopyRow& above, const CopyRow& below, const Uint16* __restrict shares,
              int bytes, const Uint8* __restrict from, Uint8* __restrict to) {
  const Uint8 *__restrict light = above.light, *__restrict lightBelow = below.light,
              *__restrict veil = above.veil, *__restrict veilBelow = below.veil;
  const auto mixed = [shares](Uint8 a, Uint8 b) {
    return static_cast<Uint16>(static_cast<Uint16>(a * shares[0] + b * shares[1]) >> 8);
  };
  for (int i = 0; i < bytes; ++i) {
    const auto kept = static_cast<Uint16>(255 - mixed(veil[i], veilBelow[i]));
    const Uint16 left = static_cast<Uint16>(from[i] * kept + 255) >> 8;
    const Uint16 sum = left + mixed(light[i], lightBelow[i]);
    to[i] = static_cast<Uint8>(sum > 255 ? 255 : sum);
  }
}

}  // namespace

// ---- The picture

Lens::Frame Lens::GetFrame() const {
  SDL_Rect view;
  float across = 1, down = 1;
  SDL_RenderGetViewport(m_Renderer, &view);
  SDL_RenderGetScale(m_Renderer, &across, &down);
  const auto onScreen = [across](int length) {
    return static_cast<int>(std::lround(static_cast<float>(length) * across));
  };
  return {{onScreen(view.x), onScreen(view.y), onScreen(view.w), onScreen(view.h)}, across};
}

// With the first effect, since some never see one. For the whole screen at once: a ring that grows
// would need more in each frame.
void Lens::MakeRoom(const SDL_Rect& screen) {
  if (m_Picture && m_Picture->w == screen.w && m_Picture->h == screen.h) return;
  m_Picture =
      Need(SDL_CreateRGBSurfaceWithFormat(0, screen.w, screen.h, 32, SDL_PIXELFORMAT_ARGB8888),
           "picture for the lens");
  m_Texture = Need(SDL_CreateTexture(m_Renderer, SDL_PIXELFORMAT_ARGB8888,
                                     SDL_TEXTUREACCESS_STREAMING, screen.w, screen.h),
                   "lens");
  SDL_SetTextureBlendMode(m_Texture.get(), SDL_BLENDMODE_NONE);
  for (Pixels* const wide : {&m_WideLight, &m_WideVeil}) {
    wide->resize(screen.w * std::max(1, screen.h / kFactor));
  }
}

void Lens::Take(const Frame& frame, const SDL_Rect& box) {
  MakeRoom(frame.place);
  m_Width = box.w;
  m_Height = box.h;
  SDL_RenderReadPixels(m_Renderer, &box, SDL_PIXELFORMAT_ARGB8888, m_Picture->pixels, m_Width * 4);
}

const Uint32* Lens::Taken(int row) const {
  return static_cast<const Uint32*>(m_Picture->pixels) + row * m_Width;
}

template <class Draw>
void Lens::PutBack(const Frame& frame, const SDL_Rect& box, Rows changed, Draw drawRow) {
  if (changed.from >= changed.to) return;
  const SDL_Rect part{0, 0, box.w, changed.to - changed.from};
  void* pixels = nullptr;
  int pitch = 0;
  if (SDL_LockTexture(m_Texture.get(), &part, &pixels, &pitch) != 0) return;
  for (int row = changed.from; row < changed.to; ++row) {
    drawRow(row, static_cast<Uint32*>(pixels));
    pixels = static_cast<Uint8*>(pixels) + pitch;
  }
  SDL_UnlockTexture(m_Texture.get());
  const auto drawn = [&frame](int length) { return static_cast<float>(length) / frame.scale; };
  const SDL_FRect place{drawn(box.x - frame.place.x), drawn(box.y + changed.from - frame.place.y),
                        drawn(part.w), drawn(part.h)};
  SDL_RenderCopyF(m_Renderer, m_Texture.get(), &part, &place);
}

// ---- Its copy

// Of each square 16 points will do.
void Lens::Shrink() {
  constexpr int kStep = kFactor / 4;
  m_Columns = std::max(1, m_Width / kFactor);
  m_Rows = std::max(1, m_Height / kFactor);
  for (Pixels* const copy : {&m_Small, &m_Light, &m_Veil}) copy->assign(m_Columns * m_Rows, 0);
  for (int row = 0; row < m_Height / kFactor; ++row) {
    for (int column = 0; column < m_Width / kFactor; ++column) {
      Mean mean;
      for (int y = 0; y < kFactor; y += kStep) {
        const Uint32* const from = Taken(row * kFactor + y) + column * kFactor;
        for (int x = 0; x < kFactor; x += kStep) mean.Add(from[x]);
      }
      m_Small[row * m_Columns + column] = Pixel(mean.Red(), mean.Green(), mean.Blue());
    }
  }
}

// What is to be added spreads: along the rows, then along the columns.
void Lens::Blur() {
  constexpr int kReach = 3;
  const auto spread = [this](int length, int lines, int step, int nextLine) {
    for (int line = 0; line < lines; ++line) {
      for (int at = 0; at < length; ++at) {
        Mean mean;
        for (int near = at - kReach; near <= at + kReach; ++near) {
          mean.Add(m_Light[line * nextLine + std::clamp(near, 0, length - 1) * step]);
        }
        m_Small[line * nextLine + at * step] = Pixel(mean.Red(), mean.Green(), mean.Blue());
      }
    }
    m_Light.swap(m_Small);
  };
  spread(m_Columns, m_Rows, 1, m_Columns);
  spread(m_Rows, m_Columns, m_Columns, 1);
}

// Whether nothing comes to this row of the copy.
bool Lens::IsClear(int row) const {
  const auto isClear = [&](const Pixels& pixels) {
    const auto from = pixels.begin() + row * m_Columns;
    return std::all_of(from, from + m_Columns, [](Uint32 pixel) { return pixel == 0; });
  };
  return isClear(m_Light) && isClear(m_Veil);
}

void Lens::Widen(const Pixels& from, int row, Pixels& to) const {
  if (IsClear(row)) {
    std::fill_n(&to[row * m_Width], m_Width, 0);
    return;
  }
  for (int x = 0; x < m_Width; ++x) {
    const Neighbours cells(x, m_Columns);
    const Uint32* const line = &from[row * m_Columns];
    to[row * m_Width + x] = Mixed(line[cells.first], line[cells.second], cells.share);
  }
}

void Lens::Cover(const Frame& frame) {
  for (int row = 0; row < m_Rows; ++row) {
    Widen(m_Light, row, m_WideLight);
    Widen(m_Veil, row, m_WideVeil);
  }
  const auto isClear = [this](int y) {
    const Neighbours rows(y, m_Rows);
    return IsClear(rows.first) && IsClear(rows.second);
  };
  Rows changed{0, m_Height};
  while (changed.from < changed.to && isClear(changed.from)) ++changed.from;
  while (changed.from < changed.to && isClear(changed.to - 1)) --changed.to;
  const auto copyRow = [this](int row) {
    const auto line = [&](const Pixels& pixels) {
      return reinterpret_cast<const Uint8*>(&pixels[row * m_Width]);
    };
    return CopyRow{line(m_WideLight), line(m_WideVeil)};
  };
  PutBack(frame, frame.place, changed, [&](int y, Uint32* to) {
    const Neighbours rows(y, m_Rows);
    const Uint16 shares[] = {static_cast<Uint16>(256 - rows.share),
                             static_cast<Uint16>(rows.share)};
    CoverRow(copyRow(rows.first), copyRow(rows.second), shares, m_Width * 4,
             reinterpret_cast<const Uint8*>(Taken(y)), reinterpret_cast<Uint8*>(to));
  });
}

// ---- The effects

void Lens::Rush() {
  constexpr int kSamples = 8;
  constexpr double kReach = 0.35, kClear = 0.25;  // shares of the way from the middle
  const Frame frame = GetFrame();
  Take(frame, frame.place);
  Shrink();
  const double middleX = m_Columns / 2.0, middleY = m_Rows / 2.0;
  for (int row = 0; row < m_Rows; ++row) {
    for (int column = 0; column < m_Columns; ++column) {
      const double x = column - middleX, y = row - middleY;
      Mean mean;
      for (int i = 0; i < kSamples; ++i) {
        const double share = 1 - kReach * i / kSamples;
        mean.Add(m_Small[static_cast<int>(middleY + y * share) * m_Columns +
                         static_cast<int>(middleX + x * share)]);
      }
      const double away = std::hypot(x / middleX, y / middleY);
      const int veil = static_cast<int>(std::clamp((away - kClear) * 1.6, 0.0, 0.9) * 255);
      const int cell = row * m_Columns + column;
      m_Veil[cell] = Pixel(veil, veil, veil);
      m_Light[cell] =
          Pixel(mean.Red() * veil / 255, mean.Green() * veil / 255, mean.Blue() * veil / 255);
    }
  }
  Cover(frame);
}

void Lens::Glow(std::span<const Circle> lights, int land) {
  constexpr int kBright = 190, kMost = 254;
  if (lights.empty()) return;
  const int bright = std::clamp(land, kBright, kMost);
  const Frame frame = GetFrame();
  Take(frame, frame.place);
  Shrink();
  const auto shineAt = [&](int cell) {
    const auto part = [&](int shift) { return static_cast<int>(m_Small[cell] >> shift & 0xFF); };
    const int red = part(16), green = part(8), blue = part(0);
    const int over = std::max({red, green, blue}) - bright;
    const auto shine = [over, bright](int of) { return of * over / (255 - bright); };
    if (over > 0) m_Light[cell] = Pixel(shine(red), shine(green), shine(blue));
  };
  for (const Circle& light : lights) {
    const double scale = frame.scale / kFactor, reach = light.radius * scale;
    const double x = light.centre.x * scale, y = light.centre.y * scale;
    const auto cellOf = [](double at, int cells) {
      return static_cast<int>(std::clamp(at, 0.0, static_cast<double>(cells)));
    };
    for (int row = cellOf(y - reach, m_Rows); row < cellOf(y + reach + 1, m_Rows); ++row) {
      const double down = row + 0.5 - y;
      const double half = std::sqrt(std::max(0.0, reach * reach - down * down));
      const int end = cellOf(x + half + 1, m_Columns);
      for (int column = cellOf(x - half, m_Columns); column < end; ++column) {
        shineAt(row * m_Columns + column);
      }
    }
  }
  Blur();
  Cover(frame);
}

void Lens::Ripple(const Circle& ring) {
  constexpr double kWidth = 0.3, kDepth = 0.12;  // shares of the radius
  const Frame frame = GetFrame();
  const double x = frame.place.x + ring.centre.x * frame.scale,
               y = frame.place.y + ring.centre.y * frame.scale;
  const double radius = ring.radius * frame.scale, width = radius * kWidth, reach = radius + width;
  const SDL_Rect around{static_cast<int>(x - reach), static_cast<int>(y - reach),
                        static_cast<int>(2 * reach) + 1, static_cast<int>(2 * reach) + 1};
  SDL_Rect box;
  if (!SDL_IntersectRect(&around, &frame.place, &box)) return;
  Take(frame, box);
  PutBack(frame, box, {0, m_Height}, [&](int row, Uint32* to) {
    std::copy_n(Taken(row), m_Width, to);
    for (int column = 0; column < m_Width; ++column) {
      const double across = box.x + column - x, down = box.y + row - y;
      const double away = std::sqrt(across * across + down * down), off = (away - radius) / width;
      if (std::abs(off) >= 1 || away < 1) continue;
      const double bent = 1 - kDepth * radius * (1 - off * off) / away;
      const int fromX = std::clamp(static_cast<int>(x + across * bent) - box.x, 0, m_Width - 1);
      const int fromY = std::clamp(static_cast<int>(y + down * bent) - box.y, 0, m_Height - 1);
      to[column] = Taken(fromY)[fromX];
    }
  });
}

}  // namespace desktop

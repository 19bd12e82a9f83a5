#include "app/desktop/canvas.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "app/desktop/brush.h"

namespace desktop {

namespace {

// In steps of the part that changes most.
int Difference(SDL_Color a, SDL_Color b) {
  return std::max(
      {std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
}

// Without a graphics card SDL fills a box white in which less than a pixel of a texture lies.
void ReachAPixel(std::span<SDL_Vertex> corners, float SDL_FPoint::*axis, int pixels) {
  const auto place = [axis](const SDL_Vertex& corner) { return corner.tex_coord.*axis; };
  const auto size = static_cast<float>(pixels);
  const float low = place(std::ranges::min(corners, {}, place));
  const float high = place(std::ranges::max(corners, {}, place));
  const float next = std::floor(low * size) + 1;
  if (high * size >= next) return;
  for (SDL_Vertex& corner : corners) {
    if (place(corner) == high) corner.tex_coord.*axis = (next + 0.5f) / size;
  }
}

// Whole and upright, from the upper left to the lower right, on the device as in its texture.
bool IsBox(std::span<const SDL_Vertex> corners) {
  if (corners.size() != 4) return false;
  const auto shares = [corners](std::size_t a, std::size_t b, float SDL_FPoint::*axis) {
    return corners[a].position.*axis == corners[b].position.*axis &&
           corners[a].tex_coord.*axis == corners[b].tex_coord.*axis;
  };
  const auto rises = [&from = corners[0], &to = corners[2]](float SDL_FPoint::*axis) {
    return from.position.*axis < to.position.*axis && from.tex_coord.*axis <= to.tex_coord.*axis;
  };
  constexpr auto x = &SDL_FPoint::x, y = &SDL_FPoint::y;
  return shares(0, 1, y) && shares(1, 2, x) && shares(2, 3, y) && shares(3, 0, x) && rises(x) &&
         rises(y);
}

bool IsOpaque(std::span<const SDL_Vertex> corners) {
  return std::ranges::all_of(corners,
                             [](const SDL_Vertex& corner) { return corner.color.a == 255; });
}

bool HasOneColor(std::span<const SDL_Vertex> corners) {
  const auto pixel = [](const SDL_Vertex& corner) { return std::bit_cast<Uint32>(corner.color); };
  return std::ranges::all_of(corners, [&, first = pixel(corners[0])](const auto& corner) {
    return pixel(corner) == first;
  });
}

}  // namespace

double ScaleOf(const Affine& m) { return std::sqrt(std::abs(m.a * m.d - m.b * m.c)); }

Sdl<SDL_Surface> DrawRound(int radius, int line) {
  Sdl<SDL_Surface> picture(
      SDL_CreateRGBSurfaceWithFormat(0, radius * 2, radius * 2, 32, SDL_PIXELFORMAT_ARGB8888));
  ForEachPixel(*picture, [=](int x, int y, Uint32& pixel) {
    const double distance = std::hypot(x + 0.5 - radius, y + 0.5 - radius);
    double cover = std::clamp(radius - distance + 0.5, 0.0, 1.0);
    if (line > 0) cover -= std::clamp(radius - line - distance + 0.5, 0.0, 1.0);
    pixel = static_cast<Uint32>(cover * 255) << 24 | 0xFFFFFF;
  });
  return picture;
}

Canvas::Canvas(SDL_Renderer* target, SDL_Surface* pixels)
    : renderer(target), atlas(target, [this] { Flush(); }), m_Pixels(pixels) {}

void Canvas::SetDevice(double w, double h) {
  constexpr double kMargin = 256;  // what merely sticks out is not worth cutting
  m_Reach = Polygon(CornersOf({}, {-kMargin, -kMargin, w + 2 * kMargin, h + 2 * kMargin}));
  m_Device = ToPoint({w, h});
}

void Canvas::Triangle(const Affine& toDevice, const Vec2 (&corners)[3], SDL_Color color) {
  SDL_Vertex vertices[3];
  for (int i = 0; i < 3; ++i) {
    vertices[i] = {ToPoint(toDevice(corners[i])), color, {}};
  }
  Add(nullptr, vertices);
}

void Canvas::Fill(const Affine& toDevice, const Rect& box, SDL_Color top, SDL_Color bottom) {
  if (!IsUpright(toDevice)) return Paste(nullptr, {}, toDevice, box, top, bottom);
  const Vec2 from = toDevice({box.x, box.y}), to = toDevice({box.x + box.w, box.y + box.h});
  const int steps = std::clamp(static_cast<int>(to.y - from.y), 1, 1 + Difference(top, bottom));
  const double left = std::round(from.x), width = std::round(to.x) - left;
  // Bands of one colour, each a step from the next. In a window of another size they would not
  // quite meet, so where nothing shines through each reaches below the next.
  const int overlap = top.a == 255 && bottom.a == 255 ? 1 : 0;
  const auto edge = [&](int step) { return std::round(from.y + (to.y - from.y) * step / steps); };
  for (int i = 0; i < steps; ++i) {
    const double low = i + 1 < steps ? edge(i + 1) + overlap : edge(steps);
    Band({left, edge(i), width, low - edge(i)}, Between(top, bottom, (i + 0.5) / steps));
  }
}

void Canvas::Band(const Rect& onDevice, SDL_Color color) {
  if (onDevice.w <= 0 || onDevice.h <= 0) return;
  if (m_Opening || color.a < 255) return Paste(nullptr, {}, {}, onDevice, color, color);
  Flush();
  const SDL_FPoint corner = ToPoint({onDevice.x, onDevice.y}),
                   size = ToPoint({onDevice.w, onDevice.h});
  const SDL_FRect place{corner.x, corner.y, size.x, size.y};
  SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_NONE);
  SDL_SetRenderDrawColor(renderer, color.r, color.g, color.b, color.a);
  SDL_RenderFillRectF(renderer, &place);
}

void Canvas::Paste(SDL_Texture* texture, const SDL_FRect& part, const Affine& toDevice,
                   const Rect& box, SDL_Color top, SDL_Color bottom) {
  const double right = box.x + box.w, low = box.y + box.h;
  const float partRight = part.x + part.w, partLow = part.y + part.h;
  Add(texture, std::array<SDL_Vertex, 4>{{
                   {ToPoint(toDevice({box.x, box.y})), top, {part.x, part.y}},
                   {ToPoint(toDevice({right, box.y})), top, {partRight, part.y}},
                   {ToPoint(toDevice({right, low})), bottom, {partRight, partLow}},
                   {ToPoint(toDevice({box.x, low})), bottom, {part.x, partLow}},
               }});
}

const Atlas::Cell& Canvas::RoundCell(int radius, int line) {
  const auto size = static_cast<std::uint64_t>(radius << 8 | line);
  return atlas.Get(Atlas::Key(Atlas::Kind::Round, size), [=] { return DrawRound(radius, line); });
}

void Canvas::Disc(const Affine& toDevice, Vec2 centre, double radius, SDL_Color color) {
  const int pixels = std::clamp(static_cast<int>(radius * ScaleOf(toDevice) + 0.5), 1, 256);
  Paste(RoundCell(pixels, 0), toDevice,
        {centre.x - radius, centre.y - radius, radius * 2, radius * 2}, color);
}

void Canvas::Ring(const Affine& toDevice, Vec2 centre, double radius, SDL_Color color) {
  const int pixels = std::clamp(static_cast<int>(radius * ScaleOf(toDevice) + 0.5), 1, 256);
  Paste(RoundCell(pixels, 2), toDevice,
        {centre.x - radius, centre.y - radius, radius * 2, radius * 2}, color);
}

void Canvas::Plate(const Affine& toDevice, const Rect& box, double radius, SDL_Color top,
                   SDL_Color bottom, SDL_Color line) {
  const double scale = ScaleOf(toDevice);
  const int pixels = static_cast<int>(std::min({radius, box.w / 2, box.h / 2}) * scale);
  const double r = pixels / scale;
  const double right = box.x + box.w, low = box.y + box.h;
  const double width = box.w - 2 * r, height = box.h - 2 * r;

  Fill(toDevice, {box.x, box.y + r, box.w, height}, top, bottom);
  Fill(toDevice, {box.x + r, box.y, width, r}, top);
  Fill(toDevice, {box.x + r, low - r, width, r}, bottom);
  const double thin = 1 / scale;
  Fill(toDevice, {box.x + r, box.y, width, thin}, line);
  Fill(toDevice, {box.x + r, low - thin, width, thin}, line);
  Fill(toDevice, {box.x, box.y + r, thin, height}, line);
  Fill(toDevice, {right - thin, box.y + r, thin, height}, line);
  if (pixels <= 0) return;

  const auto corners = [&](const Atlas::Cell& cell, SDL_Color above, SDL_Color below) {
    const SDL_FRect part{cell.part.x, cell.part.y, cell.part.w / 2, cell.part.h / 2};
    for (const bool isLow : {false, true}) {
      for (const bool isRight : {false, true}) {
        const SDL_FRect quarter{part.x + (isRight ? part.w : 0), part.y + (isLow ? part.h : 0),
                                part.w, part.h};
        const SDL_Color color = isLow ? below : above;
        Paste(atlas.Texture(), quarter, toDevice,
              {isRight ? right - r : box.x, isLow ? low - r : box.y, r, r}, color, color);
      }
    }
  };
  corners(RoundCell(pixels, 0), top, bottom);
  corners(RoundCell(pixels, 1), line, line);
}

bool Canvas::IsBeside(std::span<const SDL_Vertex> corners) const {
  const auto lies = [corners](auto beyond) {
    return std::ranges::all_of(corners, beyond, &SDL_Vertex::position);
  };
  return lies([](SDL_FPoint p) { return p.x <= 0; }) ||
         lies([](SDL_FPoint p) { return p.y <= 0; }) ||
         lies([this](SDL_FPoint p) { return p.x >= m_Device.x; }) ||
         lies([this](SDL_FPoint p) { return p.y >= m_Device.y; });
}

void Canvas::Add(SDL_Texture* texture, std::span<const SDL_Vertex> corners) {
  if (IsBeside(corners)) return;
  const bool isOpaque = !texture && IsOpaque(corners);
  if (texture != m_Texture || isOpaque != m_IsOpaque) Flush();
  m_Texture = texture;
  m_IsOpaque = isOpaque;
  if (!m_Opening) return Append(corners);
  for (const Polygon& figure : m_Opening->Figures()) {
    if (figure.Contains(corners)) return Append(corners);
  }
  for (const Polygon& figure : m_Opening->Figures()) {
    Polygon visible(corners);
    visible.CutTo(figure);
    Append(visible.Corners());
  }
}

void Canvas::Append(std::span<const SDL_Vertex> corners) {
  // The software renderer takes memory for all of a figure, seen or not.
  Polygon near;
  if (!m_Reach.Contains(corners)) {
    near = Polygon(corners);
    near.CutTo(m_Reach);
    corners = near.Corners();
  }
  if (corners.empty()) return;
  if (m_Pixels && !m_Texture && HasOneColor(corners)) {
    Flush();
    SDL_RenderFlush(renderer);
    return FillFigure(*m_Pixels, corners, corners[0].color);
  }
  if (m_Pixels && m_Texture) {
    if (IsBox(corners) && HasOneColor(corners)) return Copy(corners[0], corners[2]);
    if (IsTooLarge(corners)) return AppendHalves(corners);
  }
  const int first = static_cast<int>(m_Corners.size());
  m_Corners.insert(m_Corners.end(), corners.begin(), corners.end());
  if (m_Texture) {
    int width = 0, height = 0;
    SDL_QueryTexture(m_Texture, nullptr, nullptr, &width, &height);
    const std::span added = std::span(m_Corners).subspan(first);
    ReachAPixel(added, &SDL_FPoint::x, width);
    ReachAPixel(added, &SDL_FPoint::y, height);
  }
  for (int i = 2; i < static_cast<int>(corners.size()); ++i) {
    m_Order.insert(m_Order.end(), {first, first + i - 1, first + i});
  }
}

// Newer versions of SDL take ten times as long for a box of triangles.
void Canvas::Copy(const SDL_Vertex& from, const SDL_Vertex& to) {
  Flush();
  int width = 0, height = 0;
  SDL_QueryTexture(m_Texture, nullptr, nullptr, &width, &height);
  const auto pixel = [](float share, int pixels) {
    return static_cast<int>(share * static_cast<float>(pixels));
  };
  const int x = pixel(from.tex_coord.x, width), y = pixel(from.tex_coord.y, height);
  const SDL_Rect part{x, y, std::max(pixel(to.tex_coord.x, width) - x, 1),
                      std::max(pixel(to.tex_coord.y, height) - y, 1)};
  const SDL_FRect place{from.position.x, from.position.y, to.position.x - from.position.x,
                        to.position.y - from.position.y};
  SetTint(m_Texture, from.color);
  SDL_RenderCopyF(renderer, m_Texture, &part, &place);
}

// SDL has 32 bits for the way from a pixel of the device to one of the texture. Beyond that some
// versions leave the figure out, and others end the program.
bool Canvas::IsTooLarge(std::span<const SDL_Vertex> corners) const {
  constexpr double kMost = 1 << 28;
  int width = 0, height = 0;
  SDL_QueryTexture(m_Texture, nullptr, nullptr, &width, &height);
  const Rect place = Around(corners);
  return place.w * place.h * std::max(width, height) > kMost;
}

void Canvas::AppendHalves(std::span<const SDL_Vertex> corners) {
  const Rect whole = Around(corners);
  const double middle = std::round(whole.y + whole.h / 2), low = whole.y + whole.h;
  for (const Rect& half : {Rect{whole.x, whole.y, whole.w, middle - whole.y},
                           Rect{whole.x, middle, whole.w, low - middle}}) {
    Polygon part(corners);
    part.CutTo(Polygon(CornersOf({}, half)));
    Append(part.Corners());
  }
}

void Canvas::Flush() {
  if (!m_Order.empty()) {
    SDL_SetRenderDrawBlendMode(renderer, m_IsOpaque ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
    SDL_RenderGeometry(renderer, m_Texture, m_Corners.data(), static_cast<int>(m_Corners.size()),
                       m_Order.data(), static_cast<int>(m_Order.size()));
  }
  m_Corners.clear();
  m_Order.clear();
}

}  // namespace desktop

#include "app/desktop/painter.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "app/desktop/cover.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "host/host.h"

namespace desktop {

namespace {

constexpr Rect kEverywhere{-1e9, -1e9, 2e9, 2e9};

bool IsSprite(NodeKind kind) {
  switch (kind) {
    case NodeKind::Sprite:
    case NodeKind::NineSlice:
    case NodeKind::Button:
    case NodeKind::CheckButton:
    case NodeKind::ComboBox:
    case NodeKind::ProgressBar: return true;
    default: return false;
  }
}

bool IsText(NodeKind kind) { return kind == NodeKind::Label || kind == NodeKind::Edit; }

// What the node itself draws lies inside this box of its own space.
Rect DrawnBox(const Node& node) {
  if (node.Kind() == NodeKind::DrawNode || node.Kind() == NodeKind::Flash) return kEverywhere;
  if (IsSprite(node.Kind())) return node.Box();
  if (!IsText(node.Kind())) return {};
  const auto& glyphs = static_cast<const Label&>(node).Layout().glyphs;
  Rect box = glyphs.empty() ? node.Box() : glyphs[0].cell;
  for (const Glyph& glyph : glyphs) box = Around(box, glyph.cell);
  return box;
}

// Of a progress bar the part that its value fills.
Rect FilledBox(const Sprite& sprite) {
  if (sprite.Kind() != NodeKind::ProgressBar) return sprite.Box();
  const auto& bar = static_cast<const ProgressBar&>(sprite);
  const auto [x, y, w, h] = bar.Box();
  const double part = bar.Share();
  return bar.GetDirection() == 1 ? Rect{x, y + h * (1 - part), w, h * part}
                                 : Rect{x, y, w * part, h};
}

Placeholder::Kind KindOf(const Sprite& sprite) {
  using Kind = Placeholder::Kind;
  switch (sprite.Kind()) {
    case NodeKind::ProgressBar: return Kind::Bar;
    case NodeKind::CheckButton:
      return static_cast<const CheckButton&>(sprite).IsChecked() ? Kind::Button : Kind::Unchecked;
    case NodeKind::Button:
    case NodeKind::ComboBox:
      return static_cast<const Button&>(sprite).IsPressed() ? Kind::Pressed : Kind::Button;
    default: return Kind::Picture;
  }
}

// What reaches from edge to edge of the design area does so on the device; what fills it keeps its
// shape.
void Widen(DrawList::Item& item, const Rect& box, const Size& device) {
  constexpr double kDesignW = 1280, kDesignH = 720, kSlack = 2;
  const double scale = std::min(device.w / kDesignW, device.h / kDesignH);
  const auto share = [scale](double from, double to, double whole, double design) {
    const double free = (whole - design * scale) / 2 + kSlack;
    return from <= free && to >= whole - free ? std::max(1.0, whole / (to - from)) : 0;
  };
  const Vec2 from = item.toDevice({box.x, box.y}),
             to = item.toDevice({box.x + box.w, box.y + box.h});
  double x = share(from.x, to.x, device.w, kDesignW), y = share(from.y, to.y, device.h, kDesignH);
  if (x > 0 && y > 0) x = y = std::max(x, y);
  x = std::max(x, 1.0);
  y = std::max(y, 1.0);
  item.toDevice =
      Affine{x, 0, 0, y, device.w / 2 * (1 - x), device.h / 2 * (1 - y)} * item.toDevice;
}

}  // namespace

Painter::Painter(SDL_Renderer* renderer, SDL_Surface* pixels)
    : m_Canvas(renderer, pixels),
      m_Glyphs(m_Canvas),
      m_Scene(m_Canvas),
      m_Lens(renderer),
      m_Pictures(renderer, m_Scene),
      m_Flashes(m_Canvas, m_Glyphs, m_Pictures) {
  if (pixels) m_Stretched.emplace(renderer, [this] { m_Canvas.Flush(); });
}

void Painter::Draw(Host& host) {
  m_Host = &host;
  m_Canvas.SetDevice(host.app.DeviceSize().w, host.app.DeviceSize().h);
  m_Glyphs.UseFonts(host.gui.fonts, host.files);
  // Windows clear all caches as they come and go, and show the same pictures again at once. Those
  // of the UI alone are cleared when the scene changes and after an update.
  const int clears = host.render.uiCacheClears - host.render.cacheClears;
  if (std::exchange(m_UiClears, clears) != clears) {
    if (m_Stretched) m_Stretched->Clear();
    m_Pictures.Forget();
    m_Film.reset();
  }
  SDL_SetRenderDrawColor(m_Canvas.renderer, 0, 0, 0, 255);
  SDL_RenderClear(m_Canvas.renderer);
  if (host.phone.ScreenFilm()[0]) return DrawScreenFilm();

  m_Scene.DrawWorld(host);
  ChangeWorld();

  host.gui.Draw(m_List);
  for (DrawList::Item& item : m_List.items) {
    if (IsSprite(item.node->Kind())) Widen(item, item.node->Box(), host.app.DeviceSize());
  }
  FindOpenings();
  FindShown(host.app.DeviceSize());
  FindNames(host.app.DeviceSize());
  for (const Shown& shown : m_Shown) {
    m_Canvas.SetOpening(OpeningOf(shown.item->clip));
    DrawNode(shown);
  }
  m_Canvas.SetOpening(nullptr);
  DrawOverlay();
  m_Canvas.Flush();
}

void Painter::ReadAhead(Host& host, const Closure<bool()>& isOver) {
  m_Scene.GetLooks(host);
  m_Pictures.ReadAhead(host, isOver);
}

SDL_Texture* Painter::PictureOf(const std::array<Ref<Texture>, 3>& film) {
  for (const Ref<Texture>& plane : film) {
    if (!plane || plane->pixels.empty()) return nullptr;
  }
  const int w = film[0]->width, h = film[0]->height;
  int oldW = 0, oldH = 0;
  if (m_Film) SDL_QueryTexture(m_Film.get(), nullptr, nullptr, &oldW, &oldH);
  if (w != oldW || h != oldH) {
    SDL_SetYUVConversionMode(SDL_YUV_CONVERSION_AUTOMATIC);
    m_Film = Need(SDL_CreateTexture(m_Canvas.renderer, SDL_PIXELFORMAT_IYUV,
                                    SDL_TEXTUREACCESS_STREAMING, w, h),
                  "film");
    SDL_SetTextureScaleMode(m_Film.get(), SDL_ScaleModeLinear);
  }
  SDL_UpdateYUVTexture(m_Film.get(), nullptr, film[0]->pixels.data(), w, film[1]->pixels.data(),
                       film[1]->width, film[2]->pixels.data(), film[2]->width);
  return m_Film.get();
}

// As large as it fits, between black bars.
void Painter::DrawScreenFilm() {
  const auto& [y, u, v] = m_Host->phone.ScreenFilm();
  double filmW = y->width, filmH = y->height;
  for (const Audio::Video& video : m_Host->audio.Videos()) {
    if (!video.film || video.planes[0] != y) continue;
    filmW = video.film->Planes()[0].width;  // its planes may have another shape
    filmH = video.film->Planes()[0].height;
  }
  const auto [w, h] = m_Host->app.DeviceSize();
  const double scale = std::min(w / filmW, h / filmH);
  const SDL_FPoint size = ToPoint({filmW * scale, filmH * scale}), device = ToPoint({w, h});
  const SDL_FRect place{(device.x - size.x) / 2, (device.y - size.y) / 2, size.x, size.y};
  SDL_Texture* const film = PictureOf({y, u, v});
  SetTint(film);
  SDL_RenderCopyF(m_Canvas.renderer, film, nullptr, &place);
}

void Painter::ChangeWorld() {
  if (!m_Host->world.Current()) return;
  m_Canvas.Flush();
  if (IsActive(*m_Host, "bloom_merge"_n)) m_Lens.Glow(m_Scene.GetLights(), m_Scene.LandLight());
  if (IsActive(*m_Host, "distort"_n)) {
    for (const Circle& blast : m_Scene.GetBlasts()) m_Lens.Ripple(blast);
  }
  if (IsActive(*m_Host, "camera_speedup"_n)) m_Lens.Rush();
}

void Painter::FindOpenings() {
  m_Openings.resize(std::max(m_Openings.size(), m_List.clips.size()));
  for (std::size_t i = 0; i < m_List.clips.size(); ++i) {
    const auto& [stencil, box, toDevice, outer] = m_List.clips[i];
    Opening& opening = m_Openings[i];
    opening.Clear();
    if (stencil->Kind() != NodeKind::DrawNode) {
      opening.Add(CornersOf(toDevice, box), OpeningOf(outer));
      continue;
    }
    for (const auto& triangle : static_cast<const ::DrawNode&>(*stencil).Triangles()) {
      SDL_Vertex corners[3]{};
      for (int corner = 0; corner < 3; ++corner) {
        corners[corner].position = ToPoint(toDevice(triangle.corners[corner]));
      }
      opening.Add(corners, OpeningOf(outer));
    }
  }
}

void Painter::FindShown(const Size& device) {
  m_Shown.clear();
  for (const DrawList::Item& item : m_List.items) {
    const Opening* const opening = OpeningOf(item.clip);
    const Rect place = Common(Around(CornersOf(item.toDevice, DrawnBox(*item.node))),
                              opening ? opening->Bounds() : Rect{0, 0, device.w, device.h});
    if (place.w == 0 || place.h == 0) continue;
    Shown shown{&item, place};
    const auto* const sprite =
        IsSprite(item.node->Kind()) ? static_cast<const Sprite*>(item.node) : nullptr;
    if (sprite && !sprite->CustomTexture()) {
      const Name path = sprite->ShownTexture();
      if (path.Empty()) continue;
      shown.picture = &m_Pictures.Get(*m_Host, path, sprite->IsDrawnGrey());
      if (shown.picture->clear) continue;
    }
    m_Shown.push_back(shown);
  }
}

// Placeholders show their names where nothing lies above, and large ones if they are empty.
void Painter::FindNames(const Size& device) {
  Cover cover(device);
  for (Shown& shown : std::views::reverse(m_Shown)) {
    if (shown.picture && !shown.picture->texture) {
      const Rect& place = shown.place;
      const Size& name = shown.picture->name.size;
      const Rect middle{place.x + (place.w - name.w) / 2, place.y + (place.h - name.h) / 2, name.w,
                        name.h};
      if (cover.IsFree(middle)) shown.nameScale = 1;
      if (cover.IsFree(place)) {
        shown.nameScale = std::clamp(std::min(place.h / 100, place.w / name.w / 2), 1.0, 4.0);
      }
    }
    if (shown.picture || IsText(shown.item->node->Kind())) cover.Take(shown.place);
  }
}

void Painter::DrawNode(const Shown& shown) {
  const DrawList::Item& item = *shown.item;
  const Node& node = *item.node;
  if (IsSprite(node.Kind())) return DrawSprite(static_cast<const Sprite&>(node), shown);
  switch (node.Kind()) {
    case NodeKind::Label: return DrawLabel(static_cast<const Label&>(node), item);
    case NodeKind::Edit:
      DrawLabel(static_cast<const Label&>(node), item);
      return DrawCaret(static_cast<const Edit&>(node), item);
    case NodeKind::DrawNode:
      for (const auto& [corners, color] : static_cast<const ::DrawNode&>(node).Triangles()) {
        m_Canvas.Triangle(item.toDevice, corners, Paint(color, item.alpha));
      }
      return;
    case NodeKind::Flash: {
      const auto& flash = static_cast<const Flash&>(node);
      return m_Flashes.Draw(*m_Host, flash, m_Scene.GetLooks(*m_Host).OfFlash(flash.GetFile()),
                            item);
    }
    default: return;
  }
}

void Painter::DrawSprite(const Sprite& sprite, const Shown& shown) {
  const DrawList::Item& item = *shown.item;
  if (!shown.picture) return DrawPortrait(sprite, item);
  if (shown.picture->texture) return DrawTexture(sprite, *shown.picture, item);

  DrawPlaceholder(m_Canvas, m_Glyphs, *shown.picture,
                  {.kind = KindOf(sprite),
                   .grey = sprite.IsDrawnGrey(),
                   .nameScale = shown.nameScale,
                   .tint = sprite.GetColor(),
                   .alpha = item.alpha},
                  item.toDevice, FilledBox(sprite));
}

// A texture made while the game runs: models show, upright whatever the part, and videos.
void Painter::DrawPortrait(const Sprite& sprite, const DrawList::Item& item) {
  const auto* const models = dynamic_cast<const ModelTexture*>(sprite.CustomTexture().Get());
  if (!models) return DrawVideo(sprite, item);
  m_Frame.Clear();
  m_Frame.Add(CornersOf(item.toDevice, sprite.Box()), OpeningOf(item.clip));
  m_Canvas.SetOpening(&m_Frame);
  m_Scene.DrawModels(*m_Host, *models, item.toDevice, sprite.Box());
}

void Painter::DrawVideo(const Sprite& sprite, const DrawList::Item& item) {
  m_Canvas.Flush();  // the last film may still be waiting to be drawn
  SDL_Texture* const film =
      PictureOf({sprite.GetMaterialTexture("textureY"_n), sprite.GetMaterialTexture("textureU"_n),
                 sprite.GetMaterialTexture("textureV"_n)});
  if (!film) return;
  const SDL_Color color = Paint(sprite.GetColor(), item.alpha);
  m_Canvas.Paste(film, {0, 0, 1, 1}, item.toDevice, sprite.Box(), color, color);
}

void Painter::DrawTexture(const Sprite& sprite, const Picture& picture,
                          const DrawList::Item& item) {
  const Rect box = FilledBox(sprite), whole = sprite.Box();
  const SDL_Color color = Paint(sprite.GetColor(), item.alpha);
  // To fill is many times as fast as to stretch, without a graphics card.
  const auto paste = [&](const SDL_FRect& part, const Rect& place,
                         const std::optional<SDL_Color>& plain) {
    if (plain) return m_Canvas.Fill(item.toDevice, place, Tint(*plain, color));
    PasteStill(picture.texture.get(), part, item.toDevice, place, color);
  };
  if (!sprite.IsNineSlice()) {
    // Of a bar only what its value shows.
    const SDL_FRect part{0, static_cast<float>((box.y - whole.y) / whole.h),
                         static_cast<float>(box.w / whole.w), static_cast<float>(box.h / whole.h)};
    return paste(part, box, picture.plain);
  }
  // The outer thirds keep their size as long as there is room. A cut within a pixel of the device
  // would leave a seam.
  const Vec2 origin = item.toDevice({0, 0}), scale = item.toDevice({1, 1}) - origin;
  const auto cuts = [](double from, double length, double natural, double zero, double pixels) {
    const double edge = std::floor(std::min(natural / 3, length / 2));
    std::array places{from, from + edge, from + length - edge, from + length};
    if (std::abs(pixels) < 0.1) return places;
    for (double& place : places) place = (std::round(zero + place * pixels) - zero) / pixels;
    return places;
  };
  const std::array x = cuts(box.x, box.w, picture.size.w, origin.x, scale.x);
  const std::array y = cuts(box.y, box.h, picture.size.h, origin.y, scale.y);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      constexpr float kThird = 1.0f / 3;
      paste({column * kThird, row * kThird, kThird, kThird},
            {x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]},
            picture.plainParts[row * 3 + column]);
    }
  }
}

// A part of a picture that never changes.
void Painter::PasteStill(SDL_Texture* picture, const SDL_FRect& part, const Affine& toDevice,
                         const Rect& box, SDL_Color color) {
  if (m_Stretched && IsUpright(toDevice)) {
    const SDL_FPoint from = ToPoint(toDevice({box.x, box.y})),
                     to = ToPoint(toDevice({box.x + box.w, box.y + box.h}));
    const int w = static_cast<int>(to.x - from.x), h = static_cast<int>(to.y - from.y);
    if (SDL_Texture* const stretched = m_Stretched->Get(picture, part, w, h)) {
      return m_Canvas.Paste(stretched, {0, 0, 1, 1}, toDevice, box, color, color);
    }
  }
  m_Canvas.Paste(picture, part, toDevice, box, color, color);
}

void Painter::DrawLabel(const Label& label, const DrawList::Item& item) {
  const auto& glyphs = label.Layout().glyphs;
  m_Glyphs.Draw(glyphs,
                {.font = label.GetFont(), .outline = label.GetSecondColor(), .alpha = item.alpha},
                item.toDevice);
  for (const Glyph& glyph : glyphs) {
    if (glyph.icon >= 0) DrawIcon(glyph, item);
  }
}

void Painter::DrawIcon(const Glyph& glyph, const DrawList::Item& item) {
  const Fonts::Icon* const icon = m_Host->gui.fonts.FindIcon(glyph.icon);
  if (!icon) return;
  const Picture& picture = m_Pictures.Get(*m_Host, icon->file);
  const SDL_Color color = Paint(0xFFFFFF, item.alpha);
  if (picture.texture) {
    m_Canvas.Paste(picture.texture.get(), PartOfIcon(*icon), item.toDevice, glyph.cell, color,
                   color);
  } else {
    DrawPlaceholder(m_Canvas, m_Glyphs, picture, {.alpha = item.alpha}, item.toDevice, glyph.cell);
  }
}

void Painter::DrawOverlay() {
  const App& app = m_Host->app;
  std::string text = app.IsFpsShown() ? std::to_string(app.Fps()) : "";
  if (!m_Host->dev.screenText.empty()) text += "  " + m_Host->dev.screenText;
  if (text.empty()) return;
  LayOutText(text, {.fontSize = 14, .color = 0xB0FFB0, .drawType = 1, .markup = false},
             m_Host->gui.fonts, m_Overlay);
  m_Glyphs.Draw(m_Overlay.glyphs, {}, {1, 0, 0, 1, 4, 2});
}

SDL_FRect Painter::PartOfIcon(const Fonts::Icon& icon) const {
  const int columns = std::max(1, icon.columns), rows = std::max(1, icon.rows);
  const auto frame = m_Host->time.NowMs() / std::max<std::int64_t>(1, std::int64_t(icon.rate));
  const int shown = static_cast<int>(frame % std::max(1, icon.count));
  const float w = 1.0f / static_cast<float>(columns), h = 1.0f / static_cast<float>(rows);
  return {static_cast<float>(shown % columns) * w, static_cast<float>(shown / columns) * h, w, h};
}

// At the end of the text, twice a second.
void Painter::DrawCaret(const Edit& edit, const DrawList::Item& item) {
  if (!edit.HasFocus() || m_Host->time.NowMs() % 1000 >= 500) return;
  const Rect box = edit.Box();
  const double width = edit.TextSize().w;
  const double free = edit.GetLineAlign() == TextAlign::Left     ? 0
                      : edit.GetLineAlign() == TextAlign::Center ? (box.w - width) / 2
                                                                 : box.w - width;
  const double height = edit.GetFontSize() * 1.2;
  m_Canvas.Fill(item.toDevice, {box.x + free + width, box.y + (box.h - height) / 2, 2, height},
                Paint(edit.GetColor(), item.alpha));
}

}  // namespace desktop

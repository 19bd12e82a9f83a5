#include "app/desktop/scenePainter.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <numbers>

#include "host/host.h"

namespace desktop {

namespace {

constexpr Size kDesign{1280, 720};  // the shape of the world's picture on any device
constexpr double kCell = WalkGrid::kCellSize;

double TopOf(const World& world, double x, double z) {
  constexpr double kBlockHeight = 28;
  return world.LandHeight(x, z).value_or(0) + (world.Blocked(x, z) ? kBlockHeight : 0);
}

SDL_Color ColorOf(const World& world, WalkGrid::Cell cell, Vec2 middle) {
  const int block = world.GetBlock(middle.x, middle.y);
  if (block >= WalkGrid::kFixed) return Paint(0xC4B393);
  if (block > 0) return Paint(0x9B7C52);
  return Paint((cell.x + cell.z) % 2 == 0 ? 0x6E8761 : 0x76906A);
}

SDL_Color ColorOf(const Look::Numbers& numbers) {
  if (numbers == Look::Numbers()) return Paint(0xFFFFFF);  // none set
  const auto part = [](double share) {
    return static_cast<Uint32>(std::clamp(share, 0.0, 1.0) * 255);
  };
  return Paint(part(numbers[0]) << 16 | part(numbers[1]) << 8 | part(numbers[2]), numbers[3]);
}

double HueOf(const AnimNode& node) { return node.File().Hash() % 360 / 360.0; }

}  // namespace

void ScenePainter::DrawWorld(Host& host) {
  const auto isActive = [&](Name name) {
    const Render::Stage* const stage = host.render.FindStage(name);
    return stage && stage->active;
  };
  if (!host.world.Current() || !isActive("main"_n)) return;
  m_Figures.SetGrey(isActive("screen_gray"_n));
  const Camera& camera = host.camera;
  const Size device = host.app.DeviceSize();
  const double scale = std::min(device.w / kDesign.w, device.h / kDesign.h);
  const double halfW = kDesign.w / 2 * scale, halfH = kDesign.h / 2 * scale;
  m_Figures.SetView({camera.Eye(),
                     camera.Right(),
                     camera.Up(),
                     camera.Forward(),
                     std::tan(camera.GetFov() * std::numbers::pi / 360),
                     kDesign.w / kDesign.h,
                     {halfW, 0, 0, halfH, device.w / 2, device.h / 2}});
  m_Host = &host;
  const Rect area{device.w / 2 - halfW, device.h / 2 - halfH, 2 * halfW, 2 * halfH};
  m_Area.Clear();
  m_Area.Add(CornersOf({}, area), nullptr);
  m_Canvas.SetOpening(&m_Area);
  constexpr std::uint32_t kSky = 0x4A80B8, kHorizon = 0xE2EAE4;
  m_Canvas.Fill({}, area, Paint(kSky), Paint(kHorizon));
  DrawGround(camera.Target());
  DrawShadows(*host.world.Current());
  DrawTree(*host.world.Current());
  m_Figures.Draw();
  DrawNames();
  m_Canvas.SetOpening(nullptr);
}

void ScenePainter::DrawModels(Host& host, const ModelTexture& texture, const Affine& toDevice,
                              const Rect& box) {
  const auto& [eye, target, up] = texture.Pose();
  if (eye == target) return;
  const Vec3 forward = math::normalize(target - eye);
  const Vec3 right = math::normalize(math::cross(up, forward));
  m_Figures.SetView(
      {eye, right, math::cross(forward, right), forward,
       std::tan(texture.lens.fov * std::numbers::pi / 360), box.w / box.h,
       toDevice * Affine{box.w / 2, 0, 0, box.h / 2, box.x + box.w / 2, box.y + box.h / 2}});
  m_Figures.SetGrey(false);
  m_Host = &host;
  for (const Hold<HostObject>& model : texture.Models()) {
    if (auto* node = dynamic_cast<SceneNode*>(model.Get())) DrawTree(*node);
  }
  m_Figures.Draw();
  m_Named.clear();
}

// The cells around a point, paler towards the edge. Where a neighbour lies lower, a side shows.
void ScenePainter::DrawGround(const Vec3& around) {
  const World& world = m_Host->world;
  constexpr int kReach = 36;  // cells
  const Vec3 eye = m_Host->camera.Eye();
  const WalkGrid::Cell middle = WalkGrid::CellAt({around.x, around.z});
  WalkGrid::Cell cell;
  for (cell.z = middle.z - kReach; cell.z <= middle.z + kReach; ++cell.z) {
    for (cell.x = middle.x - kReach; cell.x <= middle.x + kReach; ++cell.x) {
      const double away = std::hypot(cell.x - middle.x, cell.z - middle.z) / kReach;
      if (away >= 1 || !world.Grid().IsInside(cell)) continue;
      const Vec2 centre = WalkGrid::Centre(cell);
      const double top = TopOf(world, centre.x, centre.y);
      const SDL_Color color = Fade(ColorOf(world, cell, centre), 2 * (1 - away));
      const Vec3 corners[] = {{centre.x - kCell / 2, top, centre.y - kCell / 2},
                              {centre.x + kCell / 2, top, centre.y - kCell / 2},
                              {centre.x + kCell / 2, top, centre.y + kCell / 2},
                              {centre.x - kCell / 2, top, centre.y + kCell / 2}};
      m_Figures.Face(corners, color);
      constexpr Vec2 kSides[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
      for (int side = 0; side < 4; ++side) {
        const Vec2 next = centre + kSides[side] * kCell;
        const double low = TopOf(world, next.x, next.y);
        const Vec3 &a = corners[side], &b = corners[(side + 1) % 4];
        const bool isTurnedAway =
            kSides[side].x * (a.x - eye.x) + kSides[side].y * (a.z - eye.z) >= 0;
        if (low >= top || isTurnedAway) continue;
        m_Figures.Face(std::array<Vec3, 4>{{a, b, {b.x, low, b.z}, {a.x, low, a.z}}},
                       Shade(color, side % 2 == 0 ? 0.75 : 0.6));
      }
    }
  }
  m_Figures.Draw();
}

void ScenePainter::DrawShadows(const SceneNode& world) {
  for (const SceneNode* node : world.Children()) {
    const auto* const model = dynamic_cast<const Model*>(node);
    if (!model || !model->IsVisible() || model->BodyVolumes().entries.empty()) continue;
    const Vec3 foot = model->WorldPosition();
    const double ground = m_Host->world.LandHeight(foot.x, foot.z).value_or(0);
    m_Figures.Spot({foot.x, ground + 1, foot.z}, model->BodyVolumes().around.reach, Paint(0, 0.4));
  }
  m_Figures.Draw();
}

void ScenePainter::DrawTree(SceneNode& node) {
  if (!node.IsVisible()) return;
  if (const auto* model = dynamic_cast<const Model*>(&node)) DrawModel(*model);
  if (auto* effect = dynamic_cast<Effect*>(&node)) DrawEffect(*effect);
  if (const auto* shape = dynamic_cast<const Shape*>(&node)) DrawShape(*shape);
  for (SceneNode* child : node.Children()) DrawTree(*child);
}

// A body with a head above it and a nose in front.
void ScenePainter::DrawModel(const Model& model) {
  const SDL_Color color = Tint(Tone(HueOf(model), 0.5, 0.62), ColorOf(model.GetValue("color"_n)));
  const Transform& place = model.WorldTransform();
  if (place.Scale() <= 0) return;
  const Vec3 shift = model.GetOffset(), front = place.z * (-1 / place.Scale());

  const Solid* body = nullptr;
  for (const auto& [volume, solid] : model.BodyVolumes().entries) {
    const VolumeKind kind = volume->GetKind();
    if (kind != VolumeKind::Defence && kind != VolumeKind::Block) continue;
    Solid shown = solid;
    shown.centre = solid.centre + shift;
    if (solid.isBox) {
      m_Figures.Box(shown, color);
    } else {
      m_Figures.Ball(shown.centre, solid.reach, color);
    }
    if (!body || solid.reach > body->reach) body = &solid;
  }
  if (body) {
    const double r = body->reach;
    const Vec3 middle = body->centre + shift;
    const Vec3 head = middle + Vec3{0, r * 1.25, 0};
    m_Figures.Ball(head, r * 0.5, color);
    m_Figures.Ball(head + front * (r * 0.45), r * 0.16, Paint(0xFFF0D0, color.a / 255.0));
    m_Named.push_back({model.File(), place.origin + shift});
  } else if (const BodyBox box = model.GetPickBox();
             box.half != Vec3() && box.half != Vec3{1, 1, 1}) {
    Transform middle = place;
    middle.origin = place.ToWorld(box.centre) + shift;
    m_Figures.Box(Solid::Box(middle, box.half), color);
    m_Named.push_back({model.File(), place.origin + shift});
  } else {
    m_Figures.Ball(place.origin + shift, 9 * place.Scale(), color);
  }
  DrawVolumes(model);
}

// Attacks flash red; the others only for developers, in the colours that their kinds stand for.
void ScenePainter::DrawVolumes(const AnimNode& node) {
  const Dev::Volumes& wanted = m_Host->dev.volumes;
  const auto draw = [&](const VolumeSet& set) {
    for (const auto& [volume, solid] : set.entries) {
      const VolumeKind kind = volume->GetKind();
      if (kind == VolumeKind::Attack) {
        const SDL_Color red = Paint(0xFF3020, m_Host->time.NowMs() % 200 < 100 ? 0.6 : 0.35);
        solid.isBox ? m_Figures.Box(solid, red) : m_Figures.Ball(solid.centre, solid.reach, red);
      } else if (wanted.shown && (wanted.block || kind != VolumeKind::Block) &&
                 (wanted.defence || kind != VolumeKind::Defence) &&
                 (wanted.noKind || kind != VolumeKind::None)) {
        const SDL_Color color = Paint(static_cast<std::uint32_t>(kind), 0.5);
        solid.isBox ? m_Figures.Box(solid, Fade(color, 0.5))
                    : m_Figures.Ring(solid.centre, solid.reach, color);
      }
    }
  };
  const VolumeSet& clip = node.ClipVolumes();
  const VolumeSet& body = node.BodyVolumes();
  draw(clip);
  if (&body != &clip) draw(body);
}

void ScenePainter::DrawEffect(Effect& effect) {
  const SDL_Color color = Tone(HueOf(effect), 0.8, 0.7);
  const Transform& place = effect.WorldTransform();
  const Vec3 centre = place.origin + effect.GetOffset();
  m_Figures.Ring(centre, 36 * place.Scale(), Fade(color, 0.8));
  const Vec3 end = effect.FirstUnit()->GetPosition();
  if (end != Vec3()) m_Figures.Line(centre, end, 8, color);
  DrawVolumes(effect);
}

void ScenePainter::DrawShape(const Shape& shape) {
  using Kind = Shape::Figure::Kind;
  for (const auto& [kind, points, size, rgb] : shape.Figures()) {
    const SDL_Color color = Paint(rgb, 0.5);
    const double radius = size * shape.WorldTransform().Scale();
    const auto at = [&](std::size_t i) { return shape.ToWorld(points[i]); };
    if (kind == Kind::Sphere) m_Figures.Ball(at(0), radius, color);
    if (kind == Kind::Cylinder) {
      m_Figures.Line(at(0), at(1), 2 * radius, Fade(color, 0.5));
      m_Figures.Spot(at(0), radius, color);
    }
    for (std::size_t i = 1; kind == Kind::Line && i < points.size(); ++i) {
      m_Figures.Line(at(i - 1), at(i), 6, Paint(rgb));
    }
  }
}

// Below the feet.
void ScenePainter::DrawNames() {
  for (const auto& [file, foot] : m_Named) {
    const std::optional<Vec2> at = m_Figures.ToDevice(foot);
    if (!at) continue;
    if (!m_Names.Has(file)) {
      LayOutText(std::filesystem::path(file.Str()).stem().string(),
                 {.fontSize = 12, .markup = false}, m_Host->gui.fonts, m_Names[file]);
    }
    const TextLayout& name = m_Names[file];
    const Affine move{1, 0, 0, 1, at->x - name.size.w / 2, at->y + 4};
    m_Glyphs.Draw(name.glyphs, {.alpha = 0.6}, move);
  }
  m_Named.clear();
}

}  // namespace desktop

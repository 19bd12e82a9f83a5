#include "app/desktop/scenePainter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/desktop/doll.h"
#include "app/desktop/land.h"
#include "app/desktop/materials.h"
#include "app/desktop/sky.h"
#include "app/desktop/sparks.h"
#include "app/desktop/sweeps.h"
#include "app/desktop/warnings.h"
#include "host/host.h"

namespace desktop {

namespace {

constexpr Size kDesign{1280, 720};
constexpr double kHalfWidth = 60, kHeight = 200;  // of a man, with his arms
constexpr Vec3 kHeart{0, 100, 0};

// The material of its mesh, or the name of the form that shows in place of that.
Name DressOf(const Model& model) {
  const MeshElement* const mesh = model.FindElement("fashion001"_n);
  if (!mesh || mesh->visible) return mesh ? mesh->material : Name();
  const MeshElement* const form = model.FindElement("form001"_n);
  return form && form->visible ? "form001"_n : Name();
}

// A box that is struck by what has no arms to swing: a jet of fire, a beam.
bool IsLane(const ModelLook& look, const Blow& blow) {
  const bool hasArms = look.form == ModelLook::Form::Doll || look.form == ModelLook::Form::Beast;
  return !hasArms && blow.volume && blow.volume->GetSolid().isBox;
}

bool IsRush(const Model& model) {
  const std::string_view clip = model.GetClip().Text();
  const auto isIn = [clip](std::string_view word) { return clip.find(word) != clip.npos; };
  const bool isShadow = model.GetBlend() == "add"_n;
  return model.Playing() && !isShadow && (isIn("rush") || isIn("dash") || isIn("skill_run"));
}

double OverGround(const Vec3& from, const Vec3& to) { return std::sqrt(math::Dist2D(from, to)); }

// Where somebody stands on a line of sight, which begins at the eye.
struct OnSight {
  double part;  // of it over the ground, 1 at its end
  double beside;
  double below;  // from it to his feet
};
OnSight PlaceOn(const Vec3& sight, const Vec3& there) {
  const double length = sight.x * sight.x + sight.z * sight.z;
  const double part = (there.x * sight.x + there.z * sight.z) / std::max(length, 1.0);
  return {part, std::hypot(there.x - sight.x * part, there.z - sight.z * part),
          sight.y * part - there.y};
}

bool IsBody(VolumeKind kind) { return kind == VolumeKind::Defence || kind == VolumeKind::Block; }

}  // namespace

bool IsActive(Host& host, Name stage) {
  const Render::Stage* const found = host.render.FindStage(stage);
  return found && found->active;
}

void ScenePainter::DrawWorld(Host& host) {
  m_Blasts.clear();
  if (!host.world.Current() || !IsActive(host, "main"_n)) return;
  const bool isGrey = IsActive(host, "screen_gray"_n);
  m_Figures.SetGrey(isGrey);
  const Camera& camera = host.camera;
  const Size device = host.app.DeviceSize();
  // The camera's field of view is that of the design area; the rest of the device shows more.
  const double designH = std::min(device.w / kDesign.w, device.h / kDesign.h) * kDesign.h;
  m_Figures.SetView({camera.Eye(),
                     camera.Right(),
                     camera.Up(),
                     camera.Forward(),
                     std::tan(camera.GetFov() * std::numbers::pi / 360) * device.h / designH,
                     device.w / device.h,
                     {device.w / 2, 0, 0, device.h / 2, device.w / 2, device.h / 2}});
  unsigned nodes = 0;
  for (const Render::Stage& stage : host.render.Stages()) {
    using Kind = Render::Stage::Kind;
    const bool draws = stage.kind == Kind::Main || stage.kind == Kind::Node;
    if (draws && stage.active) nodes |= stage.nodes;
  }
  Begin(host, nodes);
  m_Look = m_Looks->OfWorld(host.world.MapFile());
  if (IsActive(host, "xray1"_n)) {
    m_Look.veil = Paint(0x0A1430, 0.7);
    for (SDL_Color* color : {&m_Look.sky, &m_Look.horizon}) *color = Mix(*color, m_Look.veil, 0.7);
  }
  if (isGrey) {
    for (SDL_Color* color : {&m_Look.sky, &m_Look.horizon}) *color = Grey(*color);
  }
  if (!m_Parts || !m_Parts->IsOf(host.world)) m_Parts.emplace(host, *m_Looks);
  m_Relief.Look(host.world, *m_Parts, camera.Eye(), camera.Target(), m_Look.sun);
  m_Middle = WalkGrid::Centre(m_Relief.Middle());
  FillSky(device);
  const double seconds = static_cast<double>(host.time.NowMs()) / 1000;
  Land land(m_Figures, m_Look, m_Relief, *m_Parts, camera.Eye(), seconds,
            IsActive(host, "camera_depthblur_1"_n));
  if (host.world.shown.terrain) {
    DrawSky(m_Figures, m_Look, camera.Eye(), camera.Forward(), seconds);
    land.DrawFloor();
  }
  ChooseWhoShows(*host.world.Current());
  if (m_Nodes & Render::Actor) DrawUnderfoot(*host.world.Current());
  if (m_Nodes & Render::Entity) land.DrawWalls();
  DrawTree(*host.world.Current());
  m_Figures.Draw();
}

// Down to the horizon, below which all is haze, and on to where the land hides it. The lower the
// camera looks, the less is blue.
void ScenePainter::FillSky(const Size& device) {
  constexpr double kFar = 1e6, kLand = 2500, kWhole = 0.4;  // the last one of the picture
  const Vec3 ahead = m_Host->camera.Forward(), eye = m_Host->camera.Eye();
  const Vec3 way = math::normalize(Vec3{ahead.x, 0, ahead.z});
  const double down = m_Figures.Down(eye + way * kFar), end = std::round(down * device.h);
  const Vec3 land{eye.x + way.x * kLand, m_Relief.Floor(), eye.z + way.z * kLand};
  const bool isHidden = m_Host->world.shown.terrain && eye.y > land.y;
  const double low = isHidden ? std::ceil(m_Figures.Down(land) * device.h) : device.h;
  const SDL_Color top = Mix(m_Look.horizon, m_Look.sky, std::min(1.0, down / kWhole));
  m_Canvas.Fill({}, {0, 0, device.w, end}, top, m_Look.horizon);
  m_Canvas.Fill({}, {0, end, device.w, std::max(end, low) - end}, m_Look.horizon);
}

int ScenePainter::LandLight() const {
  int light = 0;
  for (const SDL_Color color : {m_Look.ground, m_Look.verge, m_Look.wall, m_Look.roof}) {
    light = std::max({light, +color.r, +color.g, +color.b});
  }
  return light;
}

void ScenePainter::DrawModels(Host& host, const ModelTexture& texture, const Affine& toDevice,
                              const Rect& box) {
  const auto& [eye, target, up] = texture.Pose();
  if (eye == target) return;
  constexpr double kFine = 0.6;  // each face has its mouth
  const Vec3 forward = math::normalize(target - eye);
  const Vec3 right = math::normalize(math::cross(up, forward));
  m_Figures.SetView(
      {eye, right, math::cross(forward, right), forward,
       std::tan(texture.lens.fov * std::numbers::pi / 360), box.w / box.h,
       toDevice * Affine{box.w / 2, 0, 0, box.h / 2, box.x + box.w / 2, box.y + box.h / 2}, kFine});
  m_Figures.SetGrey(false);
  m_Middle = {target.x, target.z};
  m_IsPeaceful = true;
  Begin(host);
  for (const Hold<HostObject>& model : texture.Models()) {
    if (auto* node = dynamic_cast<SceneNode*>(model.Get())) DrawTree(*node);
  }
  m_Figures.Draw();
}

void ScenePainter::Begin(Host& host, unsigned nodes) {
  m_Host = &host;
  m_Nodes = nodes;
  GetLooks(host);
}

Looks& ScenePainter::GetLooks(Host& host) {
  if (!m_Looks) m_Looks.emplace(host);
  return *m_Looks;
}

double ScenePainter::GroundBelow(const Vec3& point) const {
  return m_Host->world.LandHeight(point.x, point.z).value_or(0);
}

// Shadows, and where a blow is about to fall. Who fights is seen here as well.
void ScenePainter::DrawUnderfoot(const SceneNode& world) {
  constexpr double kCalmsDownMs = 4000;
  const auto now = static_cast<double>(m_Host->time.NowMs());
  m_Figures.Draw();
  for (const SceneNode* node : world.Children()) {
    const auto* const model = dynamic_cast<const Model*>(node);
    if (!model || !model->IsVisible() || m_LeftOut.contains(model)) continue;
    const Vec3 foot = model->WorldPosition();
    const double ground = GroundBelow(foot);
    const ModelLook look = m_Looks->OfModel(model->File());
    const double size = model->WorldTransform().Scale() * model->BodyScale();
    if (look.form == ModelLook::Form::Doll) DrawShadow(*model, ground, size * look.width);
    if (look.form == ModelLook::Form::Beast) {
      m_Figures.Spot({foot.x, ground + 1, foot.z}, 48 * size * look.width,
                     Paint(0, 0.3 * ShareInShot(*model)));
    }
    DrawWarnings(m_Figures, *model, ground);
    const Blow blow = NearestBlow(*model);
    if (IsLane(look, blow)) DrawLane(m_Figures, *model, blow, ground);
    if (blow.volume || model->HasMacro("M_OPPONENT"_n)) m_FoughtMs = now;
  }
  m_IsPeaceful = now - m_FoughtMs > kCalmsDownMs;
  m_Figures.Draw();
}

// A disc, or what the sun casts: the body, and the head beyond it, so that neither darkens the
// other.
void ScenePainter::DrawShadow(const Model& model, double ground, double size) {
  const SDL_Color dark = Paint(0, 0.3 * ShareInShot(model));
  Vec3 foot = model.WorldPosition();
  const double above = foot.y - ground;
  foot.y = ground + 1;
  const bool isCast = m_Host->render.shadow.customLight && model.hints.castsShadow;
  if (!isCast || !IsActive(*m_Host, "shadow"_n)) return m_Figures.Spot(foot, 48 * size, dark);

  const Vec3 given = m_Host->render.shadow.light;
  const Vec3 light = given.y < 0 ? given * (-1 / given.y) : m_Look.sun;
  const Vec3 way{light.x, 0, light.z};
  foot = foot + way * above;
  const Vec3 aside = math::normalize(Vec3{-way.z, 0, way.x}) * size;
  const Vec3 shoulders = foot + way * (0.68 * kHeight * size);
  m_Figures.Face(std::array{foot - aside * 18, foot + aside * 18, shoulders + aside * 34,
                            shoulders - aside * 34},
                 dark);
  m_Figures.Spot(foot + way * (0.88 * kHeight * size), 24 * size, dark);
}

// Around the first of them the picture trembles.
void ScenePainter::NoteBlast(const Effect& effect) {
  constexpr double kMs = 200, kReach = 150, kLargest = 240;
  constexpr std::size_t kMost = 2;
  if (effect.IsLoop() || effect.GetTime() >= kMs || m_Blasts.size() == kMost) return;
  const double reach = kReach * effect.WorldTransform().Scale() * (0.4 + effect.GetTime() / kMs);
  const auto circle = m_Figures.OnDevice(effect.WorldPosition(), reach);
  if (circle && circle->radius <= kLargest) m_Blasts.push_back(*circle);
}

// Nothing floats beyond the ground.
double ScenePainter::ShownAt(const Vec3& place) const {
  const double away = std::hypot(place.x - m_Middle.x, place.z - m_Middle.y) / Relief::kCell;
  return std::clamp(4 * (1 - away / Relief::kReach), 0.0, 1.0);
}

void ScenePainter::DrawTree(SceneNode& node) {
  if (!node.IsVisible() || m_LeftOut.contains(&node)) return;
  const auto* const model = dynamic_cast<const Model*>(&node);
  if (model && m_Nodes & Render::Actor && ShownAt(model->WorldPosition()) > 0) {
    m_Figures.Stand(model->WorldPosition());
    DrawModel(*model);
    m_Figures.Stand({});
  }
  auto* const effect = dynamic_cast<Effect*>(&node);
  if (effect && m_Nodes & Render::Effect) DrawEffect(*effect);
  const auto* const shape = dynamic_cast<const Shape*>(&node);
  if (shape && m_Nodes & Render::Primitive) DrawShape(*shape);
  for (SceneNode* child : node.Children()) DrawTree(*child);
}

void ScenePainter::DrawEffect(Effect& effect) {
  using Form = EffectLook::Form;
  EffectLook look = m_Looks->OfEffect(effect.ClipName());
  const Vec3 foot = effect.WorldPosition();
  if (look.form == Form::Portal) {  // at the lens it would colour the whole picture
    const double away = math::distance3(m_Host->camera.Eye(), foot) / 600;
    look.color = Fade(look.color, std::min(1.0, away * away));
  }
  if (look.form == Form::Wall) look.color = Fade(look.color, ShownAt(foot));
  if (look.form == Form::Burst) NoteBlast(effect);
  if (look.form == Form::Arrow) {
    DrawArrow(effect, look.color);
  } else {
    desktop::DrawEffect(m_Figures, effect, look, GroundBelow(foot),
                        static_cast<double>(m_Host->time.NowMs()));
  }
  DrawVolumes(effect);
}

// One that lies round somebody leads him. If it leads away from the camera it lies beyond his head,
// which would hide it, and before a wall that it points into, as if at his feet.
void ScenePainter::DrawArrow(const Effect& effect, SDL_Color color) {
  constexpr double kRound = 250, kBeyond = 330;
  const Transform& place = effect.WorldTransform();
  if (place.Scale() <= 0) return;
  const Vec3 ahead = math::normalize(place.z * -1);
  Vec3 foot = place.origin, ground = foot;
  const Ref<SceneNode> guided = m_Host->camera.GetFollow();
  if (guided && math::Dist2D(foot, guided->WorldPosition()) < kRound * kRound) {
    Vec3 sight = guided->WorldPosition() - m_Host->camera.Eye();
    sight.y = 0;
    const double away = math::dot(sight, ahead) / std::max(1.0, std::sqrt(math::dot(sight, sight)));
    foot = ground = foot + ahead * (kBeyond * place.Scale() * std::max(0.0, away));
    if (m_Host->world.Blocked(foot.x, foot.z)) {
      ground = guided->WorldPosition();
      m_Figures.Stand(ground);
    }
  }
  desktop::DrawArrow(m_Figures, {foot.x, GroundBelow(ground) + 2, foot.z}, ahead, place.Scale(),
                     color, static_cast<double>(m_Host->time.NowMs()));
  m_Figures.Stand({});
}

void ScenePainter::DrawModel(const Model& model) {
  using Form = ModelLook::Form;
  ModelLook look = m_Looks->OfModel(model.File(), DressOf(model));
  Transform standing = model.WorldTransform();
  standing.origin = standing.origin + model.GetOffset();
  const Transform place = standing * Transform::Of({}, {}, model.BodyScale());
  if (place.Scale() <= 0) return;
  const double shown = ShownShare(model, place, look.width);
  for (SDL_Color* color :
       {&look.color, &look.skin, &look.trim, &look.hair, &look.eyes, &look.black, &look.white}) {
    *color = Fade(Dyed(model, *color), shown);
  }

  const bool isFigure = look.form == Form::Doll || look.form == Form::Beast;
  if (isFigure && DrawBurrowed(model, place.origin)) return;
  // So that not all blink at once.
  const double seconds =
      static_cast<double>(m_Host->time.NowMs()) / 1000 + model.File().Hash() % 97;
  switch (look.form) {
    case Form::None: return DrawVolumes(model);
    case Form::Doll:
      Arm(look, model);
      DrawDoll(m_Figures, place, model, look, DollPose(model, seconds), seconds);
      break;
    case Form::Beast:
      DrawBeast(m_Figures, place, model, look, PoseOf(model, m_IsPeaceful), seconds);
      break;
    case Form::Wings: DrawWings(m_Figures, place, look, seconds); break;
    case Form::Thing: DrawThing(m_Figures, standing, look); break;
    case Form::Volumes: DrawProp(model, place, look.color); break;
    case Form::Weapon:
      if (model.GetParent() != m_Host->world.Current()) break;  // a doll holds it
      DrawWeapon(m_Figures, look, place.origin, place.z * -1);
  }
  if (IsRush(model)) DrawRush(m_Figures, place, look.sweep, seconds);
  if (const Blow blow = NearestBlow(model); !IsLane(look, blow)) {
    DrawSweep(m_Figures, place, blow, {EffectLook::Form::Sweep, look.sweep, look.mote});
  }
  DrawVolumes(model);
}

// Of who is deep in the ground only a mound shows.
bool ScenePainter::DrawBurrowed(const Model& model, const Vec3& foot) {
  constexpr double kDeep = 100;
  static const Turned kMound{BallOf({}, 46, 30)};
  const double ground = model.GetParent() ? GroundBelow(foot) : foot.y;
  if (foot.y >= ground - kDeep) return false;
  m_Figures.Turn({.origin = {foot.x, ground, foot.z}}, kMound, Paint(0x7A5A3A));
  return true;
}

Pose ScenePainter::DollPose(const Model& model, double seconds) const {
  Pose pose = PoseOf(model, m_IsPeaceful);
  if (model.HasMacro("M_ARMED"_n)) pose.isAtEase = false;
  const bool isMouthOpen = std::sin(13 * seconds) + std::sin(5 * seconds) > 0.3;
  const bool speaks = model.HasMacro("M_SPEAKING"_n) && pose.mood == Mood::Calm;
  if (speaks && isMouthOpen) pose.mood = Mood::Speaking;
  return pose;
}

// Who spoils a shot fades in once he is out of its way. From then on he may walk through it, though
// not before the lens. Who is left out takes along what lies at his feet.
void ScenePainter::ChooseWhoShows(const SceneNode& world) {
  constexpr double kAtFeet = 5, kFadeMs = 200;
  constexpr double kReach = 160;  // of a man, with what he holds
  const Camera& camera = m_Host->camera;
  const bool isShot = !camera.GetFollow();
  if (!isShot || std::exchange(m_Cuts, camera.CountCuts()) != camera.CountCuts()) m_InShot.clear();
  m_LeftOut.clear();
  if (!isShot) return;
  const auto now = static_cast<double>(m_Host->time.NowMs());
  const double step = (now - std::exchange(m_ChosenMs, now)) / kFadeMs;
  for (const SceneNode* node : world.Children()) {
    const auto* const model = dynamic_cast<const Model*>(node);
    if (!model || !model->IsVisible()) continue;
    const double size = model->WorldTransform().Scale() * model->BodyScale();
    if (!m_Figures.IsSeen(model->WorldPosition() + kHeart, kReach * size)) continue;
    const auto [his, isNew] = m_InShot.try_emplace(model, 0);
    double& shown = his->second;
    const bool shows = !SpoilsShot(*model, shown > 0);
    shown = isNew ? shows : std::clamp(shown + (shows ? step : -step), 0.0, 1.0);
    if (shown == 0) m_LeftOut.insert(model);
  }
  const std::set<const SceneNode*> models = m_LeftOut;
  for (const SceneNode* node : world.Children()) {
    const auto isHis = [node](const SceneNode* model) {
      return OverGround(node->WorldPosition(), model->WorldPosition()) < kAtFeet;
    };
    if (dynamic_cast<const Effect*>(node) && std::ranges::any_of(models, isHis)) {
      m_LeftOut.insert(node);
    }
  }
}

// In a fight anybody may stand anywhere. So nobody shows who is so close that he would fill the
// picture, or comes into it where he hides whom it is of. A portrait is of one, named or not, and
// others come into it whole or not at all.
bool ScenePainter::SpoilsShot(const Model& model, bool isInIt) {
  constexpr double kPortrait = 600, kShown = 100, kClose = 220, kCloseInPortrait = 330;
  const Camera& camera = m_Host->camera;
  const Vec3 place = model.WorldPosition(), eye = camera.Eye(), target = camera.Target();
  const Ref<SceneNode> subject = camera.GetSubject();
  const double size = model.WorldTransform().Scale() * model.BodyScale();
  if (subject ? subject.Get() == &model : OverGround(place, target) < kShown) return false;

  const bool isPortrait = OverGround(eye, target) < kPortrait;
  if (OverGround(eye, place) < (isPortrait ? kCloseInPortrait : kClose)) return true;
  if (isInIt || (!isPortrait && !subject)) return false;
  const double halfWidth = kHalfWidth * size * m_Looks->OfModel(model.File()).width;
  const Vec3 shown = subject ? subject->WorldPosition() + kHeart : target;
  const auto [part, beside, below] = PlaceOn(shown - eye, place - eye);
  const double end = subject ? 1 : 0.75;  // who is not named may come close to where it looks
  const bool hidesHim = part < end && beside < halfWidth && below < kHeight * size;
  return hidesHim || (isPortrait && !m_Figures.IsSeen(place + kHeart, -halfWidth));
}

double ScenePainter::ShareInShot(const Model& model) const {
  const auto his = m_InShot.find(&model);
  return his == m_InShot.end() ? 1 : his->second;
}

// Who stands between the camera and whom it follows fades: giants all the way, others close to the
// camera. Of giants and of whom he fights half stays, unless they fill the picture; nothing does of
// others who would.
double ScenePainter::ShownShare(const Model& model, const Transform& place, double width) const {
  constexpr double kGiant = 1.5, kClose = 0.85;
  constexpr double kLens = 420;
  const Ref<SceneNode> hero = m_Host->camera.GetFollow();
  const double size = place.Scale();
  if (!hero) return ShareInShot(model);
  if (!model.GetParent() || hero.Get() == &model) return 1;
  const Vec3 eye = m_Host->camera.Eye(), there = place.origin - eye;
  const auto [part, beside, below] = PlaceOn(hero->WorldPosition() + kHeart - eye, there);
  const bool isGiant = size * width >= kGiant;
  if (part <= 0 || part >= (isGiant ? 1 : kClose)) return 1;
  const double distance = math::distance3({}, there);
  const bool isAtLens = distance < kLens;  // its head alone fills the picture
  if (!isAtLens && below > kHeight * size) return 1;
  // The closer to the camera, the more of the picture a body takes.
  const double hidden = kHalfWidth * size * width / (isGiant ? 1 : std::max(part, 0.25));
  const bool isFoe = isGiant || model.HasMacro("M_OPPONENT"_n);
  const double least = isFoe && !isAtLens ? 0.5 : 0.2;
  const double most = isFoe ? 1 : std::clamp((distance / kLens - 1) * 4, 0.0, 1.0);
  return std::min(std::clamp(beside / hidden - 1 + least, least, 1.0), most);
}

// With the first weapon that hangs on one of its sockets, and what makes it shine. While that
// weapon is hidden its hand is empty.
void ScenePainter::Arm(ModelLook& look, const Model& model) {
  bool isArmed = false;
  for (const SceneNode* socket : model.Children()) {
    for (SceneNode* const node : socket->Children()) {
      const auto* const effect = dynamic_cast<const Effect*>(node);
      const auto* const worn = dynamic_cast<const Model*>(node);
      if (effect && effect->IsVisible()) {
        const EffectLook light = m_Looks->OfEffect(effect->ClipName());
        if (light.form == EffectLook::Form::Shine) look.shine = light.color;
      } else if (worn && !isArmed) {
        const ModelLook held = m_Looks->OfModel(worn->File());
        if (held.form != ModelLook::Form::Weapon) continue;
        isArmed = worn->IsVisible();
        look.weapon = isArmed ? held.weapon : nullptr;
      }
    }
  }
}

// As it is struck; failing that, as it is picked.
void ScenePainter::DrawProp(const Model& model, const Transform& place, SDL_Color color) {
  constexpr double kFrame = 0.14;
  const double ground = GroundBelow(place.origin);
  bool hasBody = false;
  for (auto [volume, solid] : model.BodyVolumes().entries) {
    if (!IsBody(volume->GetKind())) continue;
    solid.centre = solid.centre + model.GetOffset();
    hasBody = true;
    if (place.origin.y < ground && solid.isBox) {  // it has sunk into the ground
      const double top = solid.centre.y + solid.half[1];
      if (top <= ground) continue;
      solid.half[1] = std::min(solid.half[1], (top - ground) / 2);
      solid.centre.y = top - solid.half[1];
    }
    solid.isBox ? m_Figures.Box(solid, color, kFrame)
                : m_Figures.Ball(solid.centre, solid.reach, color);
  }
  if (hasBody) return;
  const BodyBox box = model.GetPickBox();
  if (box.half == Vec3() || box.half == Vec3{1, 1, 1}) {
    return m_Figures.Ball(place.origin, 9 * place.Scale(), color);
  }
  Transform middle = model.WorldTransform();
  middle.origin = middle.ToWorld(box.centre) + model.GetOffset();
  m_Figures.Box(Solid::Box(middle, box.half), color, kFrame);
}

// For developers, in the colours that their kinds stand for.
void ScenePainter::DrawVolumes(const AnimNode& node) {
  const Dev::Volumes& wanted = m_Host->dev.volumes;
  if (!wanted.shown) return;
  const auto draw = [&](const VolumeSet& set) {
    for (const auto& [volume, solid] : set.entries) {
      const VolumeKind kind = volume->GetKind();
      if ((kind == VolumeKind::Block && !wanted.block) ||
          (kind == VolumeKind::Defence && !wanted.defence) ||
          (kind == VolumeKind::None && !wanted.noKind)) {
        continue;
      }
      const SDL_Color color = Paint(static_cast<std::uint32_t>(kind), 0.5);
      solid.isBox ? m_Figures.Box(solid, Fade(color, 0.5))
                  : m_Figures.Ring(solid.centre, solid.reach, color);
    }
  };
  const VolumeSet& clip = node.ClipVolumes();
  const VolumeSet& body = node.BodyVolumes();
  draw(clip);
  if (&body != &clip) draw(body);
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

}  // namespace desktop

#include "screen/render/renderMgr.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <string_view>

#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"

namespace {

constexpr double kShadowSize = 1024, kCloseShadowSize = 256;  // of the shadow camera

Render::Stage& MainStage() { return *host().render.FindStage("main"_n); }
Render::Stage& ShadowStage() { return *host().render.FindStage("shadow"_n); }

bool IsBrand(std::string_view brand) {
  return std::ranges::equal(EnvConst().PHONE_BRAND.Text(), brand, {},
                            [](unsigned char letter) { return std::tolower(letter); });
}

}  // namespace

RenderMgr& renderMgr() { return Client::Current().Get<RenderMgr>(); }

RenderMgr::RenderMgr() {
  Render& render = host().render;
  render.gles3 = false;  // only extra outputs need it, and no effect has any
  MakeTargets(1.2);

  Render::Stage& main = MainStage();
  main.clearColor = 0x808080FF;
  main.clearDepth = 1;
  main.clearStencil = 0;

  ShadowStage().nodes = Render::Entity | Render::Actor | Render::Primitive;
  render.shadow.size = kShadowSize;
  EnableShadow();

  m_Output = &render.AddStage("output3d", Render::Stage::Kind::Post, 240, "screen_quad");
  m_Output->clearColor = 0;
  m_Output->clearDepth = 1;
  m_Output->clearStencil = 0;

  for (const PostEffectInfo& info : PostEffects()) m_Effects.emplace_back(info);
  SetDepthInfo(2000, 6000);
  for (const PostEffectInfo& info : PostEffects()) EnabledPost(info.name, info.startsOn);
}

void RenderMgr::MakeTargets(double scale) {
  m_Scale = scale;
  Render& render = host().render;
  const auto make = [&](Texture::Format format) {
    return render.CreateTexture(static_cast<int>(std::lround(Const::SCREEN_W * scale)),
                                static_cast<int>(std::lround(Const::SCREEN_H * scale)), format);
  };
  m_Color = make(Texture::Format::RGBA8);
  render.ring.Clear();
  render.ring.Add(m_Color);
  render.ring.Add(make(Texture::Format::RGBA8));
  render.mask = make(Texture::Format::RGB8);
  render.depth = make(Texture::Format::D24S8);
}

void RenderMgr::RebuildChain() {
  Render& render = host().render;
  render.ring.Reset();
  Hold<Texture> picture = render.ring.Next();
  MainStage().color = picture;
  MainStage().depth = render.depth;
  for (PostEffect& effect : m_Effects) picture = effect.ResetColorTexture(picture);
  m_Output->inputs[0] = picture;
  m_Output->active = true;
}

void RenderMgr::EnabledPost(Name name, bool on) {
  const auto effect = std::ranges::find(m_Effects, name, &PostEffect::GetName);
  Assert(effect != m_Effects.end(), "no such screen effect");
  if (effect->IsActive() == on) return;
  effect->SetActive(on);
  RebuildChain();
}

void RenderMgr::EnableDistort(bool on) { EnabledPost("Distort"_n, on || IsBrand("meizu")); }

void RenderMgr::SetDepthInfo(double nearest, double farthest) {
  World& world = host().world;
  if (world.Current()) world.shown.depth = {1, nearest, farthest};
}

void RenderMgr::EnableShadow() { ShadowStage().active = true; }
void RenderMgr::DisableShadow() { ShadowStage().active = false; }

void RenderMgr::OpenDynamicShadowDepthWrite(bool on) {
  EnableShadow();
  host().render.shadow.depthWrite = on;
}

void RenderMgr::DefineDynamicShadowCamera(const Vec3& lookAt, std::optional<Vec3> sunDirection) {
  EnableShadow();
  Render::Shadow& shadow = host().render.shadow;
  shadow.camera = CameraPose{.eye = {}, .target = lookAt};
  shadow.customLight = true;
  if (sunDirection) shadow.light = *sunDirection;
  shadow.size = kCloseShadowSize;
}

void RenderMgr::UndefineDynamicShadowCamera() {
  EnableShadow();
  Render::Shadow& shadow = host().render.shadow;
  shadow.camera.reset();
  shadow.customLight = false;
  shadow.size = kShadowSize;
}

void RenderMgr::ScreenShot3D(const std::string& path) { host().render.Save(m_Color, path); }

void RenderMgr::Recreate(double scale) {
  if (scale == m_Scale) return;
  MakeTargets(scale);
  RebuildChain();
}

void RenderMgr::SetEffectLevel(double level) {
  Render& render = host().render;
  render.effectLevel = level;
  render.particleLevel = level <= 0   ? Render::Level::Low
                         : level <= 1 ? Render::Level::Middle
                                      : Render::Level::High;
}

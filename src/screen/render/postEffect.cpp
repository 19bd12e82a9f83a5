#include "screen/render/postEffect.h"

#include "base/client.h"

namespace {

using Kind = Render::Stage::Kind;

const PostEffectInfo kEffects[] = {
    {.name = "Xray",
     .stages = {{{"xray1", Kind::Post, 16, "game/xray"}, {"xray2", Kind::Node, 17}}}},
    {.name = "Bloom",
     .stages = {{{"screen_gaussianblur", Kind::Post, 32, "game/screen_gaussianblur"},
                 {"bloom_merge", Kind::Post, 33, "game/bloom_merge"}}},
     .blurWidth = 320},
    {.name = "Distort", .stages = {{{"distort", Kind::Distortion, 48}}}, .startsOn = true},
    {.name = "CameraSpeedup",
     .stages = {{{"camera_speedup", Kind::Post, 64, "game/camera_speedup"}}}},
    {.name = "ScreenGray", .stages = {{{"screen_gray", Kind::Post, 80, "game/screen_gray"}}}},
    {.name = "CameraDepthBlur",
     .stages = {{{"camera_depthblur_1", Kind::Post, 96, "game/screen_gaussianblur"},
                 {"camera_depthblur_3", Kind::Post, 98, "game/camera_depthblur"}}},
     .blurWidth = 426,
     .startsOn = true},
};

}  // namespace

std::span<const PostEffectInfo> PostEffects() { return kEffects; }

void PostEffect::SetActive(bool on) {
  if (m_Active == on) return;
  m_Active = on;
  if (m_Stages.empty()) MakeStages();
  for (Render::Stage* stage : m_Stages) {
    stage->active = on;
    if (stage->kind != Kind::Node) continue;
    // What the effect draws itself, the main stage leaves out.
    host().render.FindStage("main"_n)->nodes = Render::AllNodes & ~(on ? stage->nodes : 0);
  }
}

void PostEffect::MakeStages() {
  Render& render = host().render;
  for (const PostEffectInfo::Stage& info : m_Info.stages) {
    if (info.name.Empty()) continue;
    Render::Stage& stage = render.AddStage(info.name, info.kind, info.order, info.material);
    if (info.kind == Kind::Node) {
      stage.nodes = Render::Actor | Render::Effect;
      stage.depthBias = true;
    } else {
      stage.clearColor = 0;
    }
    m_Stages.push_back(&stage);
  }
  if (m_Info.blurWidth == 0) return;
  const Size device = host().app.DeviceSize();
  const int width = m_Info.blurWidth;
  const int height = static_cast<int>(width * device.h / device.w);
  m_Blur = render.CreateTexture(width, height, Texture::Format::RGB8);
  m_Stages.front()->values["u_offsetinfo"_n] = {1.0 / width, 1.0 / height};
}

Hold<Texture> PostEffect::ResetColorTexture(const Hold<Texture>& input) {
  if (!m_Active) return input;
  Render& render = host().render;
  const Hold<Texture> result = render.ring.Next();
  for (Render::Stage* stage : m_Stages) {
    const bool blurs = m_Blur && stage == m_Stages.front();
    stage->color = blurs ? m_Blur : result;
    if (stage->kind == Kind::Node) {
      stage->depth = render.depth;
    } else {
      stage->inputs = {input, blurs ? Hold<Texture>() : m_Blur};
    }
  }
  return result;
}

#include "host/render.h"

#include <algorithm>
#include <utility>

#include "core/error.h"

Hold<Texture> Render::Ring::Next() {
  if (m_Targets.empty()) return {};
  return m_Targets[m_Next++ % m_Targets.size()];
}

void Render::Ring::Clear() {
  m_Targets.clear();
  Reset();
}

Render::Render(Sweep& sweep) : m_Sweep(sweep) {
  AddStage("shadow", Stage::Kind::Shadow, -1);
  AddStage("main", Stage::Kind::Main, 0).active = true;
}

Render::Stage& Render::AddStage(Name name, Stage::Kind kind, int order, Name material) {
  Assert(!FindStage(name), "a stage of this name is there already: " + name.Str());
  const auto later =
      std::ranges::find_if(m_Stages, [order](const Stage& stage) { return stage.order > order; });
  Stage& stage = *m_Stages.emplace(later);
  stage.name = name;
  stage.kind = kind;
  stage.order = order;
  stage.material = material;
  return stage;
}

Render::Stage* Render::FindStage(Name name) {
  const auto found = std::ranges::find(m_Stages, name, &Stage::name);
  return found != m_Stages.end() ? &*found : nullptr;
}

Hold<Texture> Render::CreateTexture(int width, int height, Texture::Format format) {
  return Hold<Texture>(new Texture(&m_Sweep, width, height, format));
}

Hold<ModelTexture> Render::CreateModelTexture(int width, int height, ModelTexture::Lens lens) {
  return Hold<ModelTexture>(new ModelTexture(&m_Sweep, width, height, lens));
}

void Render::Save(const Ref<Texture>& texture, const std::string& path) {
  if (texture) saved.push_back({texture, path});
}

void Render::CastShadow(const Ref<HostObject>& node, bool on) {
  std::erase_if(shadow.casters,
                [&](const Ref<HostObject>& caster) { return !caster || caster == node; });
  if (on && node) shadow.casters.push_back(node);
}

void Render::BuildMaterial(Name material, Name macro) {
  const Program program{material, macro};
  if (std::ranges::find(programs, program) == programs.end()) programs.push_back(program);
}

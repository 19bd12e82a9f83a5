#include "world/model/materialLooks.h"

#include "screen/scene/sceneMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr MaterialLook kMaterialLooks[] = {MaterialLook::NoHitAct, MaterialLook::OnHurt,
                                           MaterialLook::NoHurt};

template <class Step>
void ForBodyAndWeapons(const clsSceneObj& object, Step step) {
  if (Model* const body = object.body.Get()) step(*body);
  for (const Ref<Model>& weapon : object.GetWeapons()) {
    if (weapon) step(*weapon);
  }
}

}  // namespace

void MaterialLooks::ChModelMetrialEff(bool Enable, MaterialLook Key, bool Force) {
  Way& now = m_Ways[static_cast<int>(Key)];
  const Way way = Force ? Way::Forced : Way::Plain;
  if (Enable && now != Way::Off) {
    now = std::max(now, way);
  } else if (Enable || now == way) {
    now = Enable ? way : Way::Off;
    Show(Key, Enable);
  }
}

void MaterialLooks::Show(MaterialLook Key, bool on) {
  switch (Key) {
    case MaterialLook::NoHitAct:
      return ForBodyAndWeapons(m_Owner, [on](Model& model) { model.SetMacro("M_FEATURE3"_n, on); });
    case MaterialLook::OnHurt:
      return ForBodyAndWeapons(m_Owner, [on](Model& model) {
        model.SetValue("xcolor"_n, {on ? 0.5 : 0, 0, 0, 0});
        model.SetMacro("M_FEATURE4"_n, on);
      });
    case MaterialLook::NoHurt: return on ? BlendAdditively() : RestoreBlends();
  }
}

void MaterialLooks::BlendAdditively() {
  if (!sceneMgr().IsCombatScene()) return;
  ForBodyAndWeapons(m_Owner, [this](Model& model) {
    const auto change = [this](Tracked& holder, Look& look) {
      m_OrgBlends.push_back({&holder, &look, look.GetBlend()});
      look.SetBlend("add"_n);
    };
    change(model, model);
    model.ForEachElement([&](Name, MeshElement& element) { change(element, element); });
  });
}

void MaterialLooks::RestoreBlends() {
  for (const OrgBlend& org : m_OrgBlends) {
    if (org.holder) org.look->SetBlend(org.blend);
  }
  m_OrgBlends.clear();
}

void MaterialLooks::SetGhost(bool on) {
  ForBodyAndWeapons(m_Owner, [on](Model& model) { model.SetMacro("M_FEATURE2"_n, on); });
}

void MaterialLooks::Reapply() {
  for (const MaterialLook look : kMaterialLooks) {
    if (IsOn(look)) Show(look, true);
  }
}

void MaterialLooks::Clear() {
  for (const MaterialLook look : kMaterialLooks) {
    if (IsOn(look)) Show(look, false);
  }
}

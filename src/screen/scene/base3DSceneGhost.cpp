// The ghost view of a 3-D scene.

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/resMgr.h"

void clsBase3DScene::EnableGhostView() {
  constexpr int kFlash = 30035;
  if (m_IsGhostView || !m_Hero) return;
  const Name state = m_Hero->GetCurState();
  if (state != "待机"_n && state != "移动"_n) return;

  const auto [flash, clip] = resMgr().CreateGuiFlash(kFlash);
  flash->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  GetUiLayer("UI"_n)->AddChild(flash);
  flash->Play(clip, false);
  m_GhostFlash = flash;
  SwitchGhostView(true);
}

void clsBase3DScene::DisableGhostView() {
  if (!m_IsGhostView) return;
  m_GhostFlash->RemoveFromParent();
  SwitchGhostView(false);
  CheckBossPart();  // takes the colours away
  m_GhostBossWeakParts.clear();
}

void clsBase3DScene::SwitchGhostView(bool on) {
  m_IsGhostView = on;
  if (m_Hero) {
    const double usual = CONST()["CAMERA_DEFAULT_FOV"_n].Number();
    const double ghost = CONST()["CAMERA_GHOST_FOV"_n].Number();
    m_Hero->ChangeCameraFov(on ? usual : ghost, on ? ghost : usual);
    m_Hero->ChangeCameraDistance(1);
  }
  renderMgr().EnableXray(on);
  m_FighterMap.Walk([on](clsBaseSceneObj& fighter) {
    fighter.GetEntity()->SetMacro("M_FEATURE2"_n, on);
    for (const Ref<Model>& weapon : fighter.GetWeapons()) weapon->SetMacro("M_FEATURE2"_n, on);
  });
}

void clsBase3DScene::UpdateGhostView() {
  if (!m_IsGhostView) return;
  Guarded([this] {
    CheckBossPart();
    ChangeBossWeak();
  });
}

void clsBase3DScene::CheckBossPart() {
  m_FighterMap.Walk([this](clsBaseSceneObj& boss) {
    if (!boss.IsBoss()) return;
    NameMap<Blink>& weakParts = m_GhostBossWeakParts[boss.GetUid()];
    for (const auto& [id, data] : boss.GetByName("PartDataList"_n)) {
      const Ref<clsCoreObj> part = data.Object<clsCoreObj>();
      if (!part || !part->GetByName("NeedGhostView"_n)) continue;
      const bool isBroken(part->GetByName("IsBroken"_n));
      Name element = part->GetByName("DeadHideModel"_n).AsName();
      if (element.Empty()) {
        element = part->GetByName(isBroken ? "DeadModel"_n : "NormalModel"_n).AsName();
      }
      if (element.Empty()) continue;
      const Ref<MeshElement> mesh = boss.GetEntity()->Element(element);
      const bool isWeak = part->GetByName("WeakFlag"_n) == 1;
      if (isWeak && !weakParts.Has(element)) {
        weakParts[element] = {};
        mesh->SetValue("tcolor"_n, {});
      }
      if (!m_IsGhostView || isBroken) {
        mesh->SetValue("xcolor"_n, {});
        continue;
      }
      const double share = part->GetByName("Hp"_n).Number() / part->GetByName("PartHp"_n).Number(1);
      const double light = isWeak ? 0.6 : 0.2;
      // White, green, yellow, red.
      const double red = share > 0.5 && share <= 0.75 ? 0 : light;
      const double green = share > 0.25 ? light : 0;
      const double blue = share > 0.75 ? light : 0;
      mesh->SetValue("xcolor"_n, {red, green, blue, 1});
    }
  });
}

void clsBase3DScene::ChangeBossWeak() {
  if (!m_IsGhostView) return m_GhostBossWeakParts.clear();
  constexpr int kSteps = 5;
  for (auto& [uid, parts] : m_GhostBossWeakParts) {
    const Ref<clsBaseSceneObj> boss = GetSceneObjByUid(uid);
    if (!boss) continue;
    for (auto& [element, blink] : parts) {
      blink.counter += blink.step;
      if (blink.counter >= kSteps) blink.step = -1;
      if (blink.counter <= 0) blink.step = 1;
      const double red = 200.0 * blink.counter / kSteps / 255;
      boss->GetEntity()->Element(element)->SetValue("tcolor"_n, {red, 0, 0});
    }
  }
}

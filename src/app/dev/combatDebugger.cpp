#include "app/dev/combatDebugger.h"

#include <numbers>
#include <string>

#include "base/debugPrint.h"
#include "combat/battle/combatScene.h"
#include "combat/skill/skillCfg.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"

namespace {

void ShowDamage() {
  clsCombatScene* const battle = CurBattle();
  if (!battle) return host().app.Log("非战斗场景无法显示伤害统计!");
  battle->damageRecord.EnableDamageRecord(false);
  battle->damageRecord.ShowDamageRecord();
}

}  // namespace

void clsCombatDebugger::OnCreate() {
  clsCompBaseUI::OnCreate("dev/combatDebugger", false, true);
  OfferPause();
  OfferVolumes();
  OnClick("SkillBtn"_n, [this] { UpdateSkills(); });
  OnClick("CameraBtn"_n, [this] { ShowCamera(); });
  OnClick("QuietBtn"_n, [] {
    for (auto& [tag, isOn] : XDEBUG_TAGS()) isOn = false;
  });
  OnClick("DamageBtn"_n, ShowDamage);
}

// Only a battle can rest.
void clsCombatDebugger::OfferPause() {
  const Ref<clsCombatScene> battle = CurBattle();
  Show("PauseBtn"_n, battle.Alive());
  Show("StepBtn"_n, battle.Alive());
  if (!battle) return;
  OnClick("PauseBtn"_n, [=, this] { battle->loop.Pause(m_IsPausing = !m_IsPausing); });
  OnClick("StepBtn"_n, [=] { battle->loop.OneStep(); });
}

void clsCombatDebugger::OfferVolumes() {
  OnClick("VolumesBtn"_n, [this] {
    m_CombatScene->SetShowDebugBox(!m_CombatScene->GetShowDebugBox());
    host().dev.volumes.shown = m_CombatScene->GetShowDebugBox();
  });
  const auto hides = [this](Name name, bool Dev::Volumes::*kind) {
    OnClick(name, [=, this] { host().dev.volumes.*kind = !Comp<CheckButton>(name).IsChecked(); });
  };
  hides("BlockCheck"_n, &Dev::Volumes::block);
  hides("DefenceCheck"_n, &Dev::Volumes::defence);
  hides("RangeCheck"_n, &Dev::Volumes::noKind);
}

void clsCombatDebugger::OnShow(const Args& params) {
  host().app.Log("------------CombatDebugger OnShow");
  clsCompBaseUI::OnShow(params);
  const Ref<clsBaseSceneObj>& hero = m_CombatScene->GetHero();
  std::string ids;
  for (const auto& [slot, groove] : hero ? hero->GetByName("SkillGrooveVar"_n) : Value()) {
    ids += (ids.empty() ? "" : ",") + groove["SkillId"_n].ToText();
  }
  Comp<Edit>("SkillEdit"_n).SetText(ids);
}

// The hero's record keeps its own.
void clsCombatDebugger::UpdateSkills() {
  const Ref<clsBaseSceneObj>& hero = m_CombatScene->GetHero();
  if (!hero) return;
  Table grooves = table::deep_clone(hero->GetByName("SkillGrooveVar"_n).AsTable());
  for (const std::string& word : text::split(Comp<Edit>("SkillEdit"_n).GetText(), ",")) {
    const int id = text::ToNumber(text::trim(word)).Int();
    const GrooveSkill* const row = FindIn(SkillCfg::kTable->grooveSkills, id);
    if (!row) continue;
    const int slot = row->SubType;
    if (!grooves[slot]) grooves.Set(slot, Table{{"Id", slot}, {"Level", 1}});
    grooves[slot].AsTable().Set("SkillId"_n, id);
  }
  hero->SetByName("SkillGrooveVar"_n, grooves);
}

void clsCombatDebugger::ShowCamera() {
  const clsBase3DScene& scene = *m_CombatScene;
  host().dev.screenText = text::Format("镜头距离:%.2f\n镜头高度:%.2f\n镜头角度:%.2f",
                                       {scene.GetCameraDistance(), scene.GetCameraHeight(),
                                        scene.GetCameraRadian() * 180 / std::numbers::pi});
}

void clsCombatDebugger::OnDestroy() {
  host().app.Log("----------CombatDebugger Destroy");
  if (m_IsPausing) CurBattle()->loop.Pause(false);
  clsCompBaseUI::OnDestroy();
  host().dev.screenText.clear();
}

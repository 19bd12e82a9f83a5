#include "app/dev/combatDebugger.h"

#include <algorithm>
#include <numbers>
#include <string>
#include <vector>

#include "base/debugPrint.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/player.h"
#include "combat/skill/skillCfg.h"
#include "combat/skill/skillInfo.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"

namespace {

// The skills that the character has on its buttons.
std::vector<int> HeroSlots() {
  std::vector<int> ids;
  if (!HeroFighter()) return ids;
  for (const Id<SkillInfo>& skill : SkillSlotRow::Of(HeroFighter()->GetUseMid()).skills) {
    if (skill) ids.push_back(skill.Int());
  }
  return ids;
}

// The button on which some character has it, also as a step of a chain.
std::optional<SkillSlot> SlotOf(int id) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(id);
  if (!skill) return {};
  for (const SkillSlotRow& row : SkillSlotRow::kTable) {
    if (const std::optional<SkillSlot> slot = row.SlotOf(skill->OriginId())) return slot;
  }
  return {};
}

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
  std::string ids;
  for (const int skill : HeroSlots()) {
    ids +=
        (ids.empty() ? "" : ",") + std::to_string(HeroFighter()->chains.FindTheRightSkillId(skill));
  }
  Comp<Edit>("SkillEdit"_n).SetText(ids);
}

// Until the scene ends, each where it belongs, whatever the order. What is no skill is left out.
void clsCombatDebugger::UpdateSkills() {
  clsPlayer* const hero = AsPlayer(HeroFighter());
  if (!hero) return;
  Table grooves = table::clone(hero->GetSkillGrooveVar());
  const SkillSlotRow& own = SkillSlotRow::Of(hero->GetUseMid());
  for (const std::string& word : text::split(Comp<Edit>("SkillEdit"_n).GetText(), ",")) {
    const int id = text::ToNumber(text::trim(word)).Int();
    if (const GrooveSkill* const row = FindIn(SkillCfg::kTable->grooveSkills, id)) {
      if (!grooves[row->SubType])
        grooves.Set(row->SubType, Table{{"Id", row->SubType}, {"Level", 1}});
      grooves[row->SubType].AsTable().Set("SkillId"_n, id);
    } else if (const std::optional<SkillSlot> slot = SlotOf(id)) {
      hero->chains.Replace(own[*slot].Int(), id);
    }
  }
  hero->SetSkillGrooveVar(grooves);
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

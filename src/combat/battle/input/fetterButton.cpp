#include "combat/battle/input/fetterButton.h"

#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/skillInfo.h"

void FetterButton::InitFetterSkillEvent() {
  m_Touches.Battle().RemoveEvent("HeroFetterSkillEvent"_n);
  m_FetterCurSkill = nullptr;
  const clsBaseFighter* const hero = m_Touches.Hero();
  const SkillSlotRow* const slots = hero ? SkillSlotRow::kTable.Find(hero->GetUseMid()) : nullptr;
  for (std::size_t slot = 0; slots && slot < slots->skills.size(); ++slot) {
    const SkillInfo* const skill = slots->skills[slot].Find();
    if (!skill || !skill->FetterSkillId) continue;
    m_FetterCurSkill = skill;
    m_FetterSkillName = static_cast<SkillSlot>(slot);
    return m_Touches.Battle().AddEvent("HeroFetterSkillEvent"_n, {"FETTER_SKILL_EVENT"_n},
                                       [this](const Raised& offer) { OnOffer(offer); });
  }
}

void FetterButton::OnUpdate() {
  if (!IsViewing()) return;
  const bool isOver = m_Touches.Battle().GetTotalFrame() >= *m_FetterViewFrame;
  const clsBaseFighter* const target = AsFighter(m_Offer.Target.Get());
  if (isOver || !target || !target->IsAlive()) SetFetterSkillView(false);
}

void FetterButton::OnDestroy() {
  m_Touches.Battle().RemoveEvent("HeroFetterSkillEvent"_n);
  m_FetterHeadViewList.clear();
  m_Timers.ClearAll();
}

// ---- The button

// Target's uid, id of the offer, frames to wait, the partner.
void FetterButton::OnOffer(const Raised& offer) {
  constexpr int kUsualWaitFrames = 30;
  const clsBaseFighter* const hero = m_Touches.Hero();
  if (offer[1].Int() != m_FetterCurSkill->FetterSkillId || IsViewing() || !hero) return;
  if (hero->m_IsFetterSkill || hero->casting.m_NotTriggerFetterSkill) return;
  clsBaseFighter* const target = FindFighter(ToObjUid(offer[0]));
  const Ref<clsBaseFighter> partner = offer[3].Object<clsBaseFighter>();
  if (!target || !target->IsAlive() || !hero->IsEnemyOf(*target, true)) return;
  if (!partner || hero->IsEnemyOf(*partner, true)) return;
  m_Offer = {.Target = target, .TargetPos = target->GetPosition(), .PartnerObj = partner};
  m_FetterWaitFrame = offer[2].Int(kUsualWaitFrames);
  SetFetterSkillView(true);
}

void FetterButton::SetFetterSkillView(bool show) {
  clsCombatScene& battle = m_Touches.Battle();
  if (show) {
    m_FetterViewFrame = battle.GetTotalFrame() + m_FetterWaitFrame;
    battle.hud().ShowFetterBtn(m_FetterCurSkill ? m_FetterCurSkill->SkillBtnIcon : Name());
    return battle.DispatchEvent("FETTER_SKILL_BTN"_n);
  }
  m_FetterViewFrame.reset();
  battle.hud().HideFetterBtn();
  m_Touches.presses.End(HudButton::FetterSkill);
  m_Touches.UpdateTouchTime();
}

void FetterButton::Press() {
  clsBaseFighter& hero = *m_Touches.Hero();
  if (hero.bindCamera.IsBound() || !m_FetterCurSkill || hero.IsDead()) return;
  CombatMgr::CastSkill(hero, m_FetterSkillName, &m_Offer);
  SetFetterSkillView(false);
}

// ---- The banners

void FetterButton::FetterHeadView(int SkillId) {
  if (!m_Touches.Hero()) return;
  m_FetterHeadViewList.push_back(SkillId);
  PlayFetterHeadView();
}

void FetterButton::PlayFetterHeadView() {
  if (m_FetterHeadViewPlaying || m_FetterHeadViewList.empty()) return;
  m_FetterHeadViewPlaying = true;
  const int SkillId = m_FetterHeadViewList.front();
  m_FetterHeadViewList.pop_front();
  m_Touches.Battle().hud().notices.PlayFetterShowBySkillId(
      SkillId, IfAlive(&m_Touches, [this] {
        m_FetterHeadViewPlaying = false;
        m_Timers.ClearAll();
        m_Timers.Create("Next"_n, 0, false, [this] { PlayFetterHeadView(); });
      }));
}

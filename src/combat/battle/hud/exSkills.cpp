#include "combat/battle/hud/exSkills.h"

#include <algorithm>
#include <utility>

#include "base/battleClock.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/combatMgr.h"

namespace {

const Name kExGroups[] = {"Ex1Skill", "Ex2Skill", "Ex3Skill", "Ex4Skill"};

bool IsBusy(const clsBaseFighter& hero) {
  if (hero.IsActionComplete()) return false;
  const bool isCasting = hero.GetState() == ActState::Skill && !hero.progress.InBackwave();
  return isCasting || IsReeling(hero.GetState()) || hero.progress.IsCmdEnd();
}

bool HasUses(const ExSkillButton& entry) { return entry.MaxCount <= 0 || entry.SkillCount > 0; }

}  // namespace

void ExSkills::ShowExSkillBtn() {
  clsBaseFighter* const hero = HeroFighter();
  if (!hero) return;
  std::span<const Name> free = kExGroups;
  for (ExSkillButton& entry : hero->casting.m_ExSkillData) {
    entry.BtnName = {};
    if (free.empty() || !HasUses(entry) || !SkillInfo::kTable.Find(entry.SkillId)) continue;
    entry.BtnName = free.front();
    free = free.subspan(1);
    Dress(entry);
  }
  for (const Name group : free) m_Hud.ShowNode(group.Str() + "Btn", false);
}

const SkillInfo* ExSkills::FindSkill(int place) const {
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero) return nullptr;
  const std::vector<ExSkillButton>& entries = hero->casting.m_ExSkillData;
  const auto entry = std::ranges::find(entries, kExGroups[place - 1], &ExSkillButton::BtnName);
  return entry == entries.end() ? nullptr : SkillInfo::kTable.Find(entry->SkillId);
}

void ExSkills::Dress(const ExSkillButton& entry) {
  constexpr int kBlinkFlash = 30092;
  const Ref<Node> holder = m_Hud.Find(entry.BtnName.Str() + "Icon");
  holder->SetScale(entry.BtnScale);
  holder->RemoveAllChild();
  if (entry.BtnSlotBG == "blink"_n) {
    AddLoopingFlash(holder, kBlinkFlash, {2, 2})->SetScale(0.9);
  } else {
    AddIcon(holder, entry.BtnSlotBG);
  }
  AddIcon(holder, SkillInfo::kTable.At(entry.SkillId).SkillBtnIcon);

  const Ref<Node> button = m_Hud.Find(entry.BtnName.Str() + "Btn");
  button->SetVisible(true);
  button->On(UiEvent::OnLButtonDown, [this, group = entry.BtnName] {
    if (m_Hud.Scene().IsEnableTouch()) CastExSkillByData(group);
  });
  ShowCooldown(entry);
}

void ExSkills::ShowCooldown(const ExSkillButton& entry) {
  const double left = entry.SkillCd - (battleClock().GetTime() - entry.LastUseTime);
  m_Hud.cooldowns.SkillCoolDown(entry.BtnName.Str() + "Btn",
                                std::min(entry.SkillCd, std::max(left, 0.0)), entry.SkillCd);
}

void ExSkills::OnUpdate() {
  if (!m_Waiting.Empty()) CastExSkillByData(std::exchange(m_Waiting, {}));
}

void ExSkills::CastExSkillByData(Name BtnName) {
  clsBaseFighter* const hero = HeroFighter();
  if (!hero || !hero->IsAlive()) return;
  std::vector<ExSkillButton>& entries = hero->casting.m_ExSkillData;
  const double now = battleClock().GetTime();
  auto entry = std::ranges::find(entries, BtnName, &ExSkillButton::BtnName);
  if (entry == entries.end() || now < entry->LastUseTime + entry->SkillCd) return;
  if (IsBusy(*hero)) {
    m_Waiting = BtnName;
    return;
  }
  const int SkillId = entry->SkillId;
  if (CombatMgr::CastExtraSkill(*hero, SkillId) != CombatMgr::CastResult::Cast) return;

  entry = std::ranges::find(entries, SkillId, &ExSkillButton::SkillId);  // it may have lent others
  if (entry == entries.end()) return;
  entry->LastUseTime = now;
  if (entry->MaxCount > 0) --entry->SkillCount;
  HasUses(*entry) ? ShowCooldown(*entry) : ShowExSkillBtn();
}

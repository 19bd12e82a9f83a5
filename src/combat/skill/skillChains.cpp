/*
 * Resolves the id in a slot to the skill that is really cast. OnCast stores the chain's step under
 * its origin id, FindTheRightSkillId reads it, and OnSkillEnd drops it along with the changed
 * icon, unless the step has nolimit or the next skill continues the chain.
 */
#include "combat/skill/skillChains.h"

#include "combat/fighter/fighter.h"
#include "combat/skill/skillButtons.h"

const ComboSkillInfo* SkillChains::LiveStep(int start) const {
  const auto found = m_ComboSkillInfo.find(start);
  return found == m_ComboSkillInfo.end() ? nullptr : found->second;
}

// A live step with a next skill goes before a replacement. For the chain cast last, that step
// counts only during the Skill state, unless it has nolimit.
int SkillChains::FindTheRightSkillId(int BaseId) const {
  const ComboSkillInfo* const step = LiveStep(BaseId);
  const bool isInTime = BaseId != m_OriginSkillId || m_Owner.GetState() == ActState::Skill;
  if (step && step->next && (step->nolimit || isInTime)) return step->next.Int();

  const auto replaced = m_ChangeSkillId.find(BaseId);
  return replaced != m_ChangeSkillId.end() && replaced->second != 0 ? replaced->second : BaseId;
}

// The first call for an id creates a 0 and returns it. Passing 0 cancels a replacement, as the
// lookup skips zeros.
int SkillChains::Replace(int BaseId, int SkillId) {
  return std::exchange(m_ChangeSkillId[BaseId], SkillId);
}

void SkillChains::OnCast(const SkillInfo& skill, std::optional<SkillSlot> slot) {
  m_OriginSkillId = skill.OriginId();
  if (!skill.ComboSkillInfo) return;
  const ComboSkillInfo& step = *skill.ComboSkillInfo;
  m_ComboSkillInfo[m_OriginSkillId] = &step;
  if (step.changeicon.Empty() || !slot || !m_Owner.IsHero()) return;
  skillButtons().ChangeSkillBtnIcon(*slot, step.changeicon);
  m_IsChangeIcon[m_OriginSkillId] = *slot;
}

bool SkillChains::GoesOnWith(const SkillInfo* next) const {
  const ComboSkillInfo* const step = LiveStep(m_OriginSkillId);
  return step && step->next && next && next->ComboSkillInfo &&
         next->ComboSkillInfo->start == step->start;
}

void SkillChains::OnSkillEnd(const SkillInfo* next) {
  const ComboSkillInfo* const step = LiveStep(m_OriginSkillId);
  if (!step || step->nolimit || GoesOnWith(next)) return;
  Break(m_OriginSkillId);
  RestoreIcon(m_OriginSkillId);
}

void SkillChains::RestoreIcon(int start) {
  // Extracting forgets the button, so a second call changes nothing.
  const auto changed = m_IsChangeIcon.extract(start);
  const SkillInfo* const first = changed ? SkillInfo::kTable.Find(start) : nullptr;
  if (first) skillButtons().ChangeSkillBtnIcon(changed.mapped(), first->SkillBtnIcon);
}

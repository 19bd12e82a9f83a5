#include "combat/fighter/player.h"
#include "combat/skill/consumeComp.h"
#include "combat/skill/funcs/coolDownFuncs.h"
#include "combat/skill/skillComp.h"
#include "combat/skill/skillInfo.h"

int clsPlayer::GetExtSkillLevel(int SkillSubType) const {
  const Name kExtSkillLevels[] = {"LandBSLv"_n, "AirBSLv"_n, "SpecialBSLv"_n, "ShadowBSLv"_n};
  if (SkillSubType < 1 || SkillSubType > std::ssize(kExtSkillLevels)) return 0;
  return GetByName(kExtSkillLevels[SkillSubType - 1]).Int();
}

void clsPlayer::StartFinalSkillCd(double CDTime) {
  if (CDTime <= 0) return;
  const Id<SkillInfo>& final = SkillSlotRow::Of(GetUseMid())[SkillSlot::FinalSkill];
  SkillFuncs::CoolDownSlot(*this, final.Int(), {.CDTime = CDTime});
}

std::span<const Name> clsPlayer::CheckSkillAction(ActState state) {
  return GetCompObj<clsSkillComp>()->CheckSkillAction(state);
}

bool clsPlayer::HasSkillState(ActState state) const {
  return GetCompObj<clsSkillComp>()->HasSkillState(state) != nullptr;
}

void clsPlayer::OnShadowStart() {
  clsSkillComp& skills = *GetCompObj<clsSkillComp>();
  skills.m_ShadowSkillInfo = skills.GetCurSkillInfo();
}

void clsPlayer::BeforeAttack() { GetCompObj<clsConsumeComp>()->AllowRecovery(); }

void clsPlayer::OnAttack(HitInfo& hit) {
  const clsSkillComp& skills = *GetCompObj<clsSkillComp>();
  if (skills.GetCurSkillInfo()) skills.DescribeHit(hit, *skills.GetCurSkillInfo());
  clsBaseFighter::OnAttack(hit);
  GetCompObj<clsConsumeComp>()->OnAttack(hit);
}

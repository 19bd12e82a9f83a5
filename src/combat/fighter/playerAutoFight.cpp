#include "base/setting.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/battle/stage/stage.h"

namespace {

Name AutoFightRulesOfStage() {
  const bool isDuel =
      stage::Type() == STAGE_ARENA_TYPE || stage::Type() == STAGE_EXPLORE_FIGHT_TYPE;
  const Value name = isDuel ? AttrSheet("ARENA_CFG"_n, "竞技场常量"_n)["AIName"_n] : Value();
  return name ? name.AsName() : "主角默认自动战斗"_n;
}

}  // namespace

// An opponent is safe while it is down from the start.
void clsPlayer::BeginDuel() {
  constexpr int kStandsFirm = 73100;
  if (IsPlayer()) AddDuelBuff(kSafeWhileDown);
  AddDuelBuff(kStandsFirm);
  EnableAutoFight(true);
}

void clsPlayer::EnableAutoFight(bool bEnable) {
  if (!bEnable) return comps.DelCompObj(CompType::AutoFight);
  if (GetAutoFight()) return;
  weapons.PutGunAway();
  AddCompObj<clsAutoFightComp>(*this, AutoFightRulesOfStage());
}

clsAutoFightComp* clsPlayer::GetAutoFight() const { return GetCompObj<clsAutoFightComp>(); }

bool clsPlayer::HasAutoCmd() const { return GetAutoFight() && GetAutoFight()->HasNextCmd(); }

void clsPlayer::OnAutoActionComplete() {
  if (GetAutoFight()) GetAutoFight()->OnActionComplete();
}

void clsPlayer::ResetAutoFight() {
  if (GetAutoFight()) GetAutoFight()->Reset();
}

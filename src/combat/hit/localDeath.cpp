/*
 * Ends a fighter's life, either for a hit reckoned here or on the server's word. Both ways stop
 * the AI and count a kill before the victim is marked dead, then choose between a standing, a
 * launched and an ordinary death, of which the first two are kept for plain monsters. The choice
 * is left in m_IsDead and m_DeadType of the victim's reactions, while m_LastBurst of the attacker
 * limits the bursts.
 */
#include "combat/hit/localDeath.h"

#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/skillInfo.h"

namespace {

// Of those whom an attacker kills at a stroke, only the first bursts.
bool TakeBurst(clsBaseFighter* attacker) {
  const int frame = attacker ? attacker->GetSceneFrame() : 0;
  // The exchange both asks and marks: the first kill in frame 120 finds another number and gets
  // the burst, a second one in 120 finds 120 and does not, and a kill in 121 does again.
  return attacker && std::exchange(attacker->strikes.m_LastBurst, frame) != frame;
}

void FallDead(clsBaseFighter& victim) {
  if (victim.GetState() != ActState::Dead) victim.CallState(ActState::Dead, true);
  victim.reactions.m_IsDead = true;
}

void DieStanding(clsBaseFighter& victim, clsBaseFighter& attacker) {
  constexpr int kMachineBurst = 1559, kFleshBurst = 1560;
  FallDead(victim);
  victim.reactions.m_DeadType = DeadType::Standing;
  // Victims after the first keep their visible body and die without the effect.
  if (!TakeBurst(&attacker)) return;
  victim.SetVisible(false);
  victim.PlayEffect(
      victim.GetIsMachine() ? kMachineBurst : kFleshBurst,
      {.OtherPos = victim.sockets.GetCenterPoint(), .OtherRota = victim.GetRotation()});
}

void DieLaunched(clsBaseFighter& victim, clsBaseFighter& attacker, HitInfo& hit) {
  victim.reactions.m_IsDead = true;
  victim.reactions.m_DeadType = DeadType::Launched;
  if (TakeBurst(&attacker)) victim.reactions.m_IsCanPlayBombEffect = true;

  const HitConst& speeds = *HitConst::kTable;
  SkillContext blow{attacker, victim, SkillInfo::None(), hit};
  // The launch takes one pair of speeds for a victim on land and one for a victim in the air. If
  // it does not come about, the victim falls dead like any other.
  if (SkillFuncs::Launch(blow, {speeds.deathLandUp, speeds.deathLandAway, speeds.deathAirUp,
                                speeds.deathAirAway})) {
    return;
  }
  victim.reactions.m_DeadType = DeadType::None;
  FallDead(victim);
}

void DieOrdinarily(clsBaseFighter& victim, clsBaseFighter* attacker) {
  const std::optional<FlyUpInfo>& flight = victim.reactions.m_FlyUpInfo;
  if (victim.GetState() != ActState::FlyUp || !flight || !flight->IsFly) return FallDead(victim);
  // A victim in flight is not torn out of it: death is set as the state to follow, though it
  // counts as dead from now on.
  victim.m_NextState = ActState::Dead;
  victim.reactions.m_IsDead = true;
  if (TakeBurst(attacker)) victim.reactions.m_IsCanPlayBombEffect = true;
}

void StopMind(clsBaseFighter& victim) {
  if (clsMonsterAi* const ai = victim.GetAiMgr()) {
    ai->Stop();
    ai->InterruptPrepareSkill();
  }
}

bool IsPlainMonster(const clsBaseFighter& victim) {
  return victim.IsMonster() && !victim.IsTriggerObj() && !victim.IsBoss();
}

}  // namespace

void DieLocally(clsBaseFighter& victim, HitInfo& hit) {
  // This guard makes a second deadly hit harmless, so the kill is counted and the passive skills
  // run once.
  if (victim.IsDead()) return;
  StopMind(victim);
  if (victim.IsPlayer() && BattleOf(victim)) BattleOf(victim)->hud().HideSightIcon();
  CountKill(victim);

  clsBaseFighter* const attacker = FindFighter(hit.AttackerId);
  // The attacker may be gone by now; then neither passives nor a special death apply.
  if (attacker) attacker->passives.DoSkillOnKill(victim, hit.SkillId);
  if (attacker && IsPlainMonster(victim)) {
    if (hit.DeadType == DeathKind::Standing) return DieStanding(victim, *attacker);
    if (hit.DeadType == DeathKind::Launched) return DieLaunched(victim, *attacker, hit);
  }
  DieOrdinarily(victim, attacker);
}

void DieByServer(clsBaseFighter& victim, int type) {
  constexpr int kStanding = 1, kLaunched = 2;
  StopMind(victim);
  // Unlike DieLocally, this goes on for a victim already dead, so that the server's kind of death
  // still applies, but without a second count.
  if (!victim.IsDead()) CountKill(victim);
  if (type <= 0 || !IsPlainMonster(victim)) return DieOrdinarily(victim, nullptr);

  Reactions& struck = victim.reactions;
  // A victim that is already getting up again no longer counts as in the air.
  const bool isUp =
      victim.GetState() == ActState::FlyUp && struck.m_FlyUpInfo && !struck.m_FlyUpInfo->IsRaise;
  // The flight goes on and only the marks are set. A launched death for a victim on the ground
  // becomes a plain fall.
  if (type == kLaunched && isUp) {
    struck.m_IsDead = true;
    struck.m_DeadType = DeadType::Launched;
    return;
  }
  FallDead(victim);
  if (type == kStanding) struck.m_DeadType = DeadType::Standing;
}

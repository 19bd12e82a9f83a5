#include "base/global.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/lockOn.h"
#include "combat/battle/stageFrames.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/simulation.h"

void clsBaseFighter::UpdateDeadStatus() {
  if (GetHp() > 0) return;
  reactions.m_IsDead = true;
  if (clsCombatScene* const battle = BattleOf(*this)) battle->lockOn().OnFighterDead(*this);
  DispatchEvent(event_dead, {this});
}

void clsBaseFighter::DoDead() {
  if (std::exchange(m_IsDeathDone, true)) return;
  targets.ResumeLockEnemy();
  SetHp(0);
  reactions.m_IsDead = true;
  m_BuffMgr->ClearAll();
  for (const ObjUid uid : std::exchange(m_CallMonsterList, {})) {
    if (clsBaseFighter* const summon = FindFighter(uid)) summon->DoDead();
  }

  clsCombatScene* const battle = BattleOf(*this);
  if (!IsPlayer()) {
    if (battle) battle->timeouts.SetTimeOut(1, IfAlive(this, [this] { LeaveAfterDeath(); }));
    return;
  }
  simulation().OnObjDie(GetObjUid());
  if (battle && IsHero()) battle->frames().OnHeroDead();
}

void clsBaseFighter::LeaveAfterDeath() {
  clsBase3DScene* const scene = GetCurScene();
  const Value uid = GetUid();
  if (!global().IsLocalMode && IsMonster() && SyncCombatCheck()) {
    for_caller().Send("s_nobj_die"_n, {uid});
  }
  simulation().OnObjDie(GetObjUid());
  if (scene) scene->DelSceneObjByUid(uid);
  if (!IsHuman()) DispatchEvent(event_dead);
}

void clsBaseFighter::RebornPlayer(bool IsCostGold) {
  m_IsDeathDone = false;
  reactions.m_IsDead = false;
  reactions.m_IsDoDead = false;
  reactions.m_DeadType = DeadType::None;
  ClearNextState();
  casting.m_NextAutoCastSkill = 0;
  immunity.ResetNoHurtCount();  // first: its rising has a hold of its own
  CallState(ActState::Reborn, true);
  SetHp(GetMaxHp());
  if (GetCurScene()) SetBodyBlock(GetCurScene()->GetIsBodyBlock());
  if (GetBattle() && IsRunHere()) {
    m_BuffMgr->OnProcessFighterReborn();
    DispatchEvent(event_InitFighterGift, {IsCostGold ? "reborn"_n : "autoreborn"_n});
  }
}

/*
 * Steers a monster by the rules of its status. OnUpdate keeps the attack and the threats going in
 * every update, and lets the fighter think in one of nine through Tick, unless something holds it.
 * Tick forgets the last choices, breaks off or carries on the attack under way and then runs the
 * rules, which work on this object through the context. A skill chosen in a tick is kept until the
 * next one, so that a condition which asks for it and the step that uses it agree. A change of
 * status through Run drops attack, movement and choices together.
 */
#include "combat/ai/monsterAi.h"

#include "base/battleClock.h"
#include "base/client.h"
#include "base/combatConst.h"
#include "base/debugPrint.h"
#include "base/setting.h"
#include "combat/ai/jointAttack.h"
#include "combat/ai/outOfControl.h"
#include "combat/battle/combatScene.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/sync/syncCmdComp.h"
#include "core/text.h"
#include "world/action/actionComp.h"
#include "world/overhead/overhead.h"

clsMonsterAi::clsMonsterAi(clsMonster& owner, Name AiName)
    : context{owner, *this},
      threat(owner),
      stepBack(owner),
      m_Owner(owner),
      m_Rules(AiName),
      m_DelayFrames(CONST()["AI_DELAY_FRAME"_n].Int()) {
  // A fighter without a skill group, or one shown in the interface, gets no skills. It then has no
  // joint skills either, because InitJointSkill looks through the skills loaded here.
  if (owner.GetSkillGroupId() == 0 || owner.body.IsUiObj()) return;
  skills.InitSkill(SkillGroupRow::kTable.At(owner.GetSkillGroupId()));
  InitJointSkill(context);
}

void clsMonsterAi::OnDestroy() {
  Stop();
  // Stop spares a skill in its Using phase, so the attack is cleared once more.
  attack.Clear();
  m_Owner.StopWarningEffect();
  EndJointSkill(context);
  CutRefs();
}

// ---- Thinking

// The uid spreads the fighters, and with them their searches for paths, over the frames.
void clsMonsterAi::OnUpdate() {
  constexpr unsigned kFramesToTick = 9;
  attack.OnUpdate();
  threat.OnUpdate();
  // A held fighter still updates its attack and its threats above; only the thinking pauses, and
  // its frame counter with it.
  if (IsHeld() || IsHeldBack() || !IsLedHere() || m_Owner.IsDead() || DEBUG_FLAG().PAUSEAI) return;
  // A fighter with uid 20 thinks when the counter leaves a remainder of 2. Run sets the counter to
  // 1, so this one thinks in the next update after a change of status, and one with uid 19 only in
  // the ninth.
  if (++m_CurFrame % kFramesToTick == m_Owner.GetObjUid() % kFramesToTick) Tick();
}

bool clsMonsterAi::IsHeld() const {
  const clsCombatScene* const battle = BattleOf(m_Owner);
  return m_Owner.GetBuffMgr().HoldsAi() || !battle || battle->ai.IsHeld(m_Owner);
}

bool clsMonsterAi::IsHeldBack() const {
  // A taunt is played to its end before the fighter thinks again, while idling holds it back for
  // its first m_DelayFrames frames only.
  if (m_Owner.GetState() == ActState::Taunt) return !m_Owner.IsActionComplete();
  return m_Owner.GetState() == ActState::Idle &&
         m_Owner.GetActionComp().GetCurFrame() < m_DelayFrames;
}

// A mercenary needs client mode or a passed sync check besides running here.
bool clsMonsterAi::IsLedHere() const {
  if (!m_Owner.IsRunHere()) return false;
  return !m_Owner.IsMercenary() || m_Owner.GetClientMode() || m_Owner.SyncCombatCheck();
}

void clsMonsterAi::Tick() {
  ForgetChoices();
  if (!m_Status || !m_Owner.limit.IsAllow("AiUpdate"_n)) return;
  const AiSkillRow* const skill = attack.GetRow();
  // The interruption comes before GoOn, so that an attack whose condition has just called it off
  // is not carried a step further.
  if (skill && skill->InterruptSkillCondition.Holds(context)) InterruptCurSkill();
  if (attack.IsGoing2Atk() && CheckCanUseSkill()) attack.GoOn();  // whatever the rules say
  m_Rules.Run(context);
}

void clsMonsterAi::ForgetChoices() {
  m_Choice.reset();
  targets.Forget();
}

// ---- Statuses

void clsMonsterAi::Run(AiStatus status) {
  // A false entry under the status's name switches that status off. The call then changes nothing,
  // and the present status goes on.
  const bool* const isLeftOut = DEBUG_FLAG().DEBUG_AI.Find(NameOf(status));
  if (isLeftOut && *isLeftOut) return;
  m_Rules.SetStatus(status);
  // Clear drops the attack in any phase, even the Using phase that Stop would spare. Stop also
  // resets the status, so the new one can be set only after it.
  Clear();
  Stop();
  if (IsDebugOn("ai"_n)) {
    XDEBUG("ai"_n, text::Format("[%s]切换AI:%s", {m_Owner.GetName(), NameOf(status)}));
  }
  m_Status = status;
  m_StartTime = battleClock().NowMs();
  m_CurFrame = 1;
  ForgetChoices();
  clsSyncCmdComp* const sync = status == AiStatus::Enraged ? OutSyncOf(m_Owner) : nullptr;
  if (sync) sync->TellEvent("MONSTER_ANGRY"_n);
}

// A skill that has begun plays to its end.
void clsMonsterAi::Stop() {
  if (attack.GetPhase() != AiAttack::Phase::Using) attack.Clear();
  m_Owner.following.CancelFollow();
  m_Owner.CancelMoveTo();
  m_Owner.RemoveTimer("CallMonster"_n);
  m_Owner.RemoveTimer("FollowMaster"_n);
  m_Status.reset();
}

std::int64_t clsMonsterAi::GetStatusTime() const { return battleClock().NowMs() - m_StartTime; }

// Whole seconds are cut, not rounded: 2999 ms give 2.
int clsMonsterAi::GetFightingTime() const {
  return m_Status == AiStatus::Fight ? static_cast<int>(GetStatusTime() / 1000) : 0;
}

// ---- Skills

bool clsMonsterAi::CheckCanUseSkill() const {
  const ActState state = m_Owner.GetState();
  if (state == ActState::Skill || state == ActState::Attack) return false;
  return !DEBUG_FLAG().NOAISKILL && !IsOutOfControl(state);
}

// An empty m_Choice means not asked yet in this tick, while a null one means that there is no
// skill to use. The first caller's isUse decides; later callers get the stored answer whatever
// they pass.
clsMonsterSkill* clsMonsterAi::ChooseSkill(bool isUse) {
  if (!m_Choice) {
    m_Choice = nullptr;  // for a condition of the group that asks again
    if (CheckCanUseSkill() && !attack.IsGoing2Atk()) m_Choice = skills.Choose(isUse);
  }
  return *m_Choice;
}

void clsMonsterAi::UseSkillGroup() {
  if (attack.IsInPostTime()) return;
  const bool canUse = CheckCanUseSkill();
  // A start callback belongs to an attack still to begin, so it is dropped when the fighter cannot
  // use skills or has fallen idle.
  if (!canUse || m_Owner.GetState() == ActState::Idle) attack.ForgetStartCallback();
  if (!canUse || attack.IsGoing2Atk()) return;

  clsMonsterSkill* const chosen = ChooseSkill(true);
  // Without a new choice the attack component goes on with what it has.
  if (!chosen) return attack.GoOn();
  m_Owner.motion.InFightFollowState = false;
  attack.GotoAttack(*chosen);
}

void clsMonsterAi::Clear() {
  attack.Clear();
  m_Owner.CancelMoveTo();
  HpBar* const bar = m_Owner.GetBossHpBar() ? m_Owner.GetBossHpBar() : m_Owner.GetHpBar();
  if (bar) bar->HidePrepareProgress();
}

void clsMonsterAi::InterruptCurSkill() {
  Clear();
  if (m_Owner.burrow.IsDunLandState() || m_Owner.burrow.IsDunLanding()) {
    m_Owner.burrow.StopDunLand();
  }
}

// Does nothing outside a wind-up. Going idle is done here because InterruptCurSkill leaves the
// state to its caller.
void clsMonsterAi::InterruptPrepareSkill() {
  if (!m_Owner.windUp.IsPreparing()) return;
  m_Owner.windUp.End();
  InterruptCurSkill();
  m_Owner.CallState(ActState::Idle, true);
}

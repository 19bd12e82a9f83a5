#pragma once

#include <cstdint>

#include "combat/ai/monsterSkill.h"
#include "core/closure.h"
#include "core/handle.h"
#include "core/vec.h"

// One attack, from the choice of a skill to its end. Phases that a skill does not need are left
// out, and from each an interruption leads back to Idle.
class AiAttack {
 public:
  enum class Phase : std::uint8_t {
    Idle,
    PreAction,      // it burrows
    Approach,       // it follows its target until that is in reach
    Leap,           // to a place from where the skill reaches it
    StepBack,       // the target is too near
    Turn,           // to the target
    WaitCondition,  // of the skill; another one may be chosen meanwhile
    Using,
  };

  explicit AiAttack(AiContext& context) : m_Context(context) {}

  Phase GetPhase() const { return m_Phase; }
  clsMonsterSkill* GetCurSkill() const { return m_Skill; }  // or none
  const AiSkillRow* GetRow() const { return m_Skill ? &m_Skill->row : nullptr; }
  std::optional<double> GetReach() const;  // of that skill, if it has one
  bool IsGoing2Atk() const { return m_Phase != Phase::Idle && m_Phase != Phase::WaitCondition; }
  bool IsUsingSkill() const { return IsGoing2Atk() && m_Phase > Phase::Approach; }
  bool IsPlayingPreAction() const { return m_Phase == Phase::PreAction; }
  bool IsInJointSkill() const { return m_IsJoint; }
  bool IsInPostTime() const;  // it recovers from the last attack

  // A joint attack needs no way to its target, and begins whatever the fighter is doing.
  void GotoAttack(clsMonsterSkill& skill, bool isJoint = false);
  // From where it stands. `ended` is called however the skill ends.
  void UseAtOnce(clsMonsterSkill& skill, Closure<void()> ended);
  void GoOn();  // at a tick in which skills may be used
  void Clear();
  void ForgetStartCallback() { m_HasRunStartCallback = false; }

  // ---- From the fighter

  void OnUpdate();
  void OnAttackStep();  // the state Attack takes its next animation
  void AfterAttack();   // that state or the state Skill ends
  Vec3 GetJumpSpeed() const;
  void OnLeapEnd();

 private:
  void Enter(Phase phase);
  Closure<void()> Then(void (AiAttack::*step)());
  bool NeedsTarget() const { return m_Skill->row.NeedDistance && !m_IsJoint; }
  clsBaseFighter* GetTarget() const;

  void PlayPreAction();
  void Approach();
  void RefreshFollow(clsBaseFighter& target);
  bool Leaps(const clsBaseFighter& target);
  void MakeRoom(clsBaseFighter& target);
  void Turn();
  void Start();
  void UseSkill();
  void Cast(const SkillInfo* real);
  void Finish();
  void Reset();

  AiContext& m_Context;
  clsMonsterSkill* m_Skill = nullptr;
  Phase m_Phase = Phase::Idle;
  int m_Turn = 0;  // counts the phases: a callback from an earlier one is ignored
  std::int64_t m_PhaseStart = 0, m_PostTime = 0;  // ms
  bool m_IsJoint = false;
  bool m_HasRunStartCallback = false;
  bool m_IsOnFoot = false;  // there is no room for a leap
  Vec3 m_LeapGoal;
  bool m_IsPlaying = false;  // the fighter is in the state of this skill
  Ref<clsBaseFighter> m_Tracked;
  Closure<void()> m_Ended;
};

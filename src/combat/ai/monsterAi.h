#pragma once

#include <optional>

#include "combat/ai/aiAttack.h"
#include "combat/ai/aiData.h"
#include "combat/ai/aiTargets.h"
#include "combat/ai/hatredMgr.h"
#include "combat/ai/skillGroup.h"
#include "combat/ai/stepBack.h"

// What the entries of the rules keep for a fighter's life.
struct AiMemory {
  bool isOnWay = false;         // to a point of its patrol
  std::int64_t restsUntil = 0;  // ms
  std::size_t nextPoint = 0;    // one past the last is the centre of its area
  int ticks = 0;
  std::vector<int> reachedGuides;
  std::optional<Vec3> ownerPlace;  // when it last planned to follow its owner
  Vec3 followGoal;
  bool hasTaunted = false;
};

// The mind of a monster, a companion or a shadow; players have none. In every ninth update it tries
// the rules of its status, and these steer the fighter. Its parts are spoken to directly:
//
//   if (clsMonsterAi* const ai = fighter.GetAiMgr()) ai->threat.OnHit(attacker, hit);
class clsMonsterAi : public Tracked {
 public:
  clsMonsterAi(clsMonster& owner, Name AiName);

  void OnUpdate();
  void OnDestroy();

  // ---- Statuses

  void Run(AiStatus status);  // drops the attack under way
  void Stop();
  // By a buff or the battle: it does not think, but keeps its status and what it is at.
  bool IsHeld() const;
  std::optional<AiStatus> GetStatus() const { return m_Status; }  // none once it is stopped
  std::int64_t GetStatusTime() const;                             // ms since it began
  int GetFightingTime() const;  // whole seconds; 0 in any other status

  // ---- Skills

  bool CheckCanUseSkill() const;
  bool ExsitAvailbleSkill() { return ChooseSkill(false) != nullptr; }
  void UseSkillGroup();

  clsMonsterSkill* GetCurSkill() const { return attack.GetCurSkill(); }  // or none
  // Of that skill, or without one the greatest threat.
  const AiTargets::List& GetTargetList() { return targets.GetTargetList(attack.GetRow()); }
  clsBaseFighter* GetCurTarget() { return targets.GetFirst(attack.GetRow()); }  // or none

  void InterruptCurSkill();      // the state of the fighter is the caller's to end
  void InterruptPrepareSkill();  // during a wind-up: the fighter goes idle

  // ---- Parts

  AiContext context;
  clsHatredMgr threat;
  clsMonsterSkillGroup skills{context};
  AiTargets targets{context};
  AiAttack attack{context};
  StepBack stepBack;
  AiMemory memory;

 private:
  bool IsHeldBack() const;
  bool IsLedHere() const;
  void Tick();
  void ForgetChoices();
  void Clear();
  clsMonsterSkill* ChooseSkill(bool isUse);

  clsMonster& m_Owner;
  clsAiData m_Rules;
  const int m_DelayFrames;
  std::optional<AiStatus> m_Status;
  std::int64_t m_StartTime = 0;  // ms
  int m_CurFrame = 0;
  std::optional<clsMonsterSkill*> m_Choice;  // of this tick, once it is made
};

#pragma once

#include "base/const.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/fighter.h"
#include "core/closure.h"

// At whom an effect function aims when it is told nobody, and when it acts.
namespace SkillFuncs {

// That of its AI, else the enemy at whom it strikes; or none.
inline clsSceneObj* OwnTargetOf(const clsBaseFighter& fighter) {
  if (clsMonsterAi* const ai = fighter.GetAiMgr()) return ai->GetCurTarget();
  return fighter.targets.GetAimedEnemy();
}

// At once without a delay. What waits goes with the fighter.
inline void ActAfter(clsBaseFighter& fighter, double DelayFrame, Closure<void()> act) {
  DelayFrame > 0 ? fighter.Delay(DelayFrame * Const::FPS_TIME, std::move(act)) : act();
}

}  // namespace SkillFuncs

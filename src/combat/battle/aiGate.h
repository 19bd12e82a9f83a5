#pragma once

#include <unordered_map>

#include "combat/ai/aiStatus.h"
#include "screen/scene/sceneObj.h"

class clsCombatScene;
class clsBaseFighter;

// Stops the AI of a whole battle, and starts each fighter again where it was.
class AiGate {
 public:
  explicit AiGate(clsCombatScene& scene) : m_Scene(scene) {}

  void StopAllAi(bool OnlyEnemy = false);
  void ResumeAllAi();                             // who had no AI running goes on patrol
  bool IsAiStop() const { return m_bStopAllAi; }  // then no AI may start, not even a friend's

  void HaltEveryAi();  // for the end of a fight: nothing is remembered
  void OnHide();

 private:
  bool IsConcerned(const clsBaseFighter& fighter, bool OnlyEnemy) const;

  clsCombatScene& m_Scene;
  std::unordered_map<ObjUid, AiStatus> m_Uid2AiName;
  bool m_bStopAllAi = false;
  bool m_bStopEnemyAi = false;
};

#include "combat/battle/aiGate.h"

#include "combat/battle/combatScene.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

namespace {

// LATER(ai): these three speak to the fighter's AI manager, and do nothing without one.
Name RunningAiOf(const clsBaseFighter& /*fighter*/) { return {}; }
void StopAiOf(clsBaseFighter& /*fighter*/) {}
void RunAiOf(clsBaseFighter& /*fighter*/, Name /*AiName*/) {}

}  // namespace

bool AiGate::IsConcerned(const clsBaseFighter& fighter, bool OnlyEnemy) const {
  if (!OnlyEnemy) return true;
  const clsSceneObj* const hero = AsSceneObj(m_Scene.GetHero().Get());
  return campMgr().IsEnemy(hero ? hero->GetCamp() : campMgr().CAMP.USER1, fighter.GetCamp(), true);
}

// A stop within a stop adds to it.
void AiGate::StopAllAi(bool OnlyEnemy) {
  m_bStopEnemyAi = OnlyEnemy && (m_bStopEnemyAi || !m_bStopAllAi);
  m_bStopAllAi = true;
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (!IsConcerned(fighter, OnlyEnemy)) return;
    const Name running = RunningAiOf(fighter);
    if (!running.Empty()) m_Uid2AiName[fighter.GetObjUid()] = running;
    StopAiOf(fighter);
  });
}

void AiGate::ResumeAllAi() {
  m_bStopAllAi = false;
  const bool OnlyEnemy = std::exchange(m_bStopEnemyAi, false);
  const auto names = std::exchange(m_Uid2AiName, {});
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (fighter.GetState() == ActState::Dead || !IsConcerned(fighter, OnlyEnemy)) return;
    const auto known = names.find(fighter.GetObjUid());
    RunAiOf(fighter, known == names.end() ? "巡逻"_n : known->second);
  });
}

void AiGate::HaltEveryAi() { roster().ForEach(StopAiOf); }

void AiGate::OnHide() {
  m_Uid2AiName.clear();
  m_bStopAllAi = m_bStopEnemyAi = false;
}

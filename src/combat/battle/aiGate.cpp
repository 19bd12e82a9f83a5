#include "combat/battle/aiGate.h"

#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

namespace {

// A player has no AI, and only stops walking.
void StopAiOf(clsBaseFighter& fighter) {
  fighter.GetAiMgr() ? fighter.GetAiMgr()->Stop() : fighter.CancelMoveTo();
}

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
    const clsMonsterAi* const ai = fighter.GetAiMgr();
    if (ai && ai->GetStatus()) m_Uid2AiName[fighter.GetObjUid()] = *ai->GetStatus();
    StopAiOf(fighter);
  });
}

void AiGate::ResumeAllAi() {
  m_bStopAllAi = false;
  const bool OnlyEnemy = std::exchange(m_bStopEnemyAi, false);
  const auto names = std::exchange(m_Uid2AiName, {});
  roster().ForEach([&](clsBaseFighter& fighter) {
    clsMonsterAi* const ai = fighter.GetAiMgr();
    if (!ai || fighter.GetState() == ActState::Dead || !IsConcerned(fighter, OnlyEnemy)) return;
    const auto known = names.find(fighter.GetObjUid());
    ai->Run(known == names.end() ? AiStatus::Patrol : known->second);
  });
}

void AiGate::HaltEveryAi() { roster().ForEach(StopAiOf); }

void AiGate::OnHide() {
  m_Uid2AiName.clear();
  m_bStopAllAi = m_bStopEnemyAi = false;
}

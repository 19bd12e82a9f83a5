#include "combat/battle/aiGate.h"

#include "combat/battle/combatScene.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

bool AiGate::IsEnemy(const clsBaseFighter& fighter) const {
  const clsSceneObj* const hero = AsSceneObj(m_Scene.GetHero().Get());
  return campMgr().IsEnemy(hero ? hero->GetCamp() : campMgr().CAMP.USER1, fighter.GetCamp(), true);
}

AiHold AiGate::Hold(bool OnlyEnemy) {
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (OnlyEnemy && !IsEnemy(fighter)) return;
    fighter.following.CancelFollow();
    fighter.CancelMoveTo();
  });
  return OnlyEnemy ? m_Enemies : m_All;
}

bool AiGate::IsHeld(const clsBaseFighter& fighter) const {
  return Count(m_All) > 0 || (Count(m_Enemies) > 0 && IsEnemy(fighter));
}

void AiGate::OnHide() {
  m_Stage.reset();
  m_All = std::make_shared<char>();
  m_Enemies = std::make_shared<char>();
}

#include "combat/battle/lockOn.h"

#include "combat/battle/combatScene.h"
#include "world/object/clsSceneObj.h"

// LATER(hud): the choice of a target, its markers and the lock camera. Targets are only kept.

LockOn::LockOn(clsCombatScene& scene) : m_Scene(scene) {}

clsSceneObj* LockOn::GetLockEnemy() {
  if (m_LockEnemy && m_LockEnemy->GetHp() <= 0) SetLockEnemy(nullptr);
  return m_LockEnemy.Get();
}

void LockOn::SetLockEnemy(clsSceneObj* Enemy) {
  if (Enemy == m_LockEnemy.Get()) return;
  SetRemindEnemy(nullptr);
  m_LockEnemy = Enemy;
}

clsSceneObj* LockOn::GetRemindEnemy() {
  if (m_RemindEnemy && m_RemindEnemy->IsDead()) m_RemindEnemy = nullptr;
  return m_RemindEnemy.Get();
}

void LockOn::SetRemindEnemy(clsSceneObj* Enemy) { m_RemindEnemy = Enemy; }

void LockOn::UpdateLockEnemy() {}
void LockOn::OnFighterDead(clsSceneObj& /*fighter*/) {}
void LockOn::Step() {}
void LockOn::OnLockEnemy(bool /*RefreshMode*/) {}

void LockOn::SetFollowCamera(bool bFollow) {
  const Ref<clsBaseSceneObj>& hero = m_Scene.GetHero();
  if (!hero) return;
  hero->SetFollowCamera(bFollow);
  if (bFollow) hero->SetRotationY(m_Scene.GetCameraRadian());
}

void LockOn::OnHide() {
  SetFollowCamera(false);
  SetLockEnemy(nullptr);
  SetRemindEnemy(nullptr);
  m_AutoLock = m_bUnlockEnemy = false;
}

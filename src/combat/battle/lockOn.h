#pragma once

#include "core/handle.h"

class clsCombatScene;
class clsSceneObj;

// The enemy that the hero aims at: the lock target while lock-on is automatic, else the remind
// target that it faces.
class LockOn {
 public:
  explicit LockOn(clsCombatScene& scene);

  clsSceneObj* GetLockEnemy();  // none once it has gone or has no health
  void SetLockEnemy(clsSceneObj* Enemy);
  clsSceneObj* GetRemindEnemy();  // none once it is dead
  void SetRemindEnemy(clsSceneObj* Enemy);
  void UpdateLockEnemy();  // locks the best one
  void UpdateLockUI(bool isAutomatic) { m_AutoLock = isAutomatic; }
  void UnlockEnemy(bool bUnlock) { m_bUnlockEnemy = bUnlock; }  // suspends the lock camera
  void OnFighterDead(clsSceneObj& fighter);

  // The hero turns with the camera.
  void SetFollowCamera(bool bFollow);

  // In every step: the choice, which is made anew in each tenth, and then the camera.
  void Step();
  void OnLockEnemy(bool RefreshMode = false);
  void OnHide();

 private:
  clsCombatScene& m_Scene;
  Ref<clsSceneObj> m_LockEnemy, m_RemindEnemy;
  bool m_AutoLock = false;
  bool m_bUnlockEnemy = false;
};

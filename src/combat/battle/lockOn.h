#pragma once

#include <optional>

#include "combat/battle/gunMark.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
class clsCombatScene;
class clsSceneObj;

// The enemy that the hero aims at: the lock target while lock-on is automatic, else the remind
// target that it faces.
class LockOn {
 public:
  explicit LockOn(clsCombatScene& scene);

  clsSceneObj* GetLockEnemy();  // one that has gone or has no health is replaced first
  void SetLockEnemy(clsSceneObj* Enemy);
  clsSceneObj* GetRemindEnemy();  // none once it is dead
  void SetRemindEnemy(clsSceneObj* Enemy);

  // The living enemy nearest to where the hero looks, or with the gun in hand the one that it suits
  // best, else the one before. It is chosen anew in every tenth frame. Another fighter than the
  // hero may say who is an enemy.
  clsBaseFighter* GetIdealEnemy(const clsBaseFighter* Judge = nullptr);
  void UpdateLockEnemy();                // locks that one
  void FindNextLockEnemy(bool Reverse);  // round the view: true = to the right
  void OnFighterDead(clsSceneObj& fighter);

  void SetAutoLock(std::optional<bool> on = {});  // none toggles
  void UpdateLockUI(bool isAutomatic) { m_AutoLock = isAutomatic; }
  void UnlockEnemy(bool bUnlock) { m_bUnlockEnemy = bUnlock; }  // suspends the lock camera

  // The hero turns with the camera.
  void SetFollowCamera(bool bFollow);

  void Step();  // the choice, and then the camera
  // The camera turns to a lone enemy. Without RefreshMode only once the hero has stopped fighting.
  void OnLockEnemy(bool RefreshMode = false);
  void OnHide();

  GunMark gun;

 private:
  clsSceneObj* Hero() const;  // or none
  clsBaseFighter* ChooseEnemy(const clsSceneObj& hero, const clsSceneObj& judge);
  void ChooseAgain();
  void LockEnemyDead();
  bool FollowGrapple();  // false unless the hero's line is out
  bool TurnsCamera(const clsSceneObj& hero, clsSceneObj& target) const;
  bool HasRested(const clsSceneObj& hero);
  bool IsShooting(const clsSceneObj& hero) const;

  clsCombatScene& m_Scene;
  ObjUid m_LockEnemy = 0;
  Ref<clsSceneObj> m_RemindEnemy;
  Ref<clsBaseFighter> m_IdealEnemy, m_OldEnemy;
  std::optional<int> m_TotEnemy;  // living enemies at the last choice
  int m_RemindCount = 0;          // frames since
  int m_OnLockDelay = 0;          // frames that the hero has not fought
  bool m_AutoLock = false;
  bool m_bUnlockEnemy = false;
};

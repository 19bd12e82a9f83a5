#pragma once

#include <optional>

#include "core/handle.h"
#include "core/vec.h"

class clsSceneObj;
class Volume;

// Whom an object fights. The hero's lock and mark live in the battle scene.
class Targets {
 public:
  explicit Targets(clsSceneObj& owner) : m_Owner(owner) {}

  clsSceneObj* GetTargetEnemy() const;  // or none
  // Keeps a target that is nearer than the distance. Gives whether another one was locked.
  bool LockNearestEnemy(double ChangeEnemyDis = 5000);
  clsSceneObj* GetRemindEnemy() const;
  void SetRemindEnemy(clsSceneObj* Enemy);
  // At whom it strikes: the marked one, else the locked one. While the hero has lock-on switched
  // on, nobody stays marked.
  clsSceneObj* GetAimedEnemy() const;
  bool ExsitEnemy() const { return NearestEnemy() != nullptr; }  // a living one of a main camp

  void UnlockEnemy(bool suspend);  // an animation suspends the scene's lock-on
  void ResumeLockEnemy();          // if this object has suspended it

  // With a chance in percent it dodges out of a warning volume, after a delay in seconds. Gives
  // whether it is going to.
  bool NeedRush(double Rate = 100, double DelayTime = 0);
  Ref<Volume> IsInWarningArea() const;  // the volume of an enemy that it stands in, or none
  Vec3 GetDodgePoint(const Volume& WarningBox) const;

  // The centre of the first free cell from there towards the object's owner.
  Vec3 GetSuitableDefaultPos(const Vec3& Pos) const;

 private:
  clsSceneObj* NearestEnemy() const;

  clsSceneObj& m_Owner;
  Ref<clsSceneObj> m_LockEnemy, m_Enemy;
  bool m_bNeedResumeLockEnemy = false;
};

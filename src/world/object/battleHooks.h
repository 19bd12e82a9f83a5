#pragma once

class AnimEvent;
class clsSceneObj;

// What scene objects ask of the battle scene, which derives from this too. Its lock-on target they
// read with the 3-D scene's GetLockEnemy.
class BattleHooks {
 public:
  virtual void SetLockEnemy(clsSceneObj* /*Enemy*/) {}
  virtual void UpdateLockEnemy() {}  // locks the best one
  virtual void UpdateLockUI(bool /*isAutomatic*/) {}
  virtual void UnlockEnemy(bool /*suspend*/) {}
  virtual clsSceneObj* GetRemindEnemy() { return nullptr; }
  virtual void SetRemindEnemy(clsSceneObj* /*Enemy*/) {}

  virtual bool IsPause() const { return false; }  // frames come in single steps or slowly
  // Slow motion that spares some: rates, frame counts, "1" for the hero, and who else is spared.
  virtual void ChangeUpdateRateOfFree(const AnimEvent&) {}
  virtual void OnFetterSkill(clsSceneObj& /*caster*/, clsSceneObj& /*partner*/) {}

 protected:
  ~BattleHooks() = default;
};

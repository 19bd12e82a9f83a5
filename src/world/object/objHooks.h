#pragma once

#include <optional>
#include <span>

#include "core/vec.h"
#include "world/action/actState.h"
#include "world/action/skillActions.h"

class AnimEvent;
class clsSceneObj;
class Effect;
class Model;
class Volume;

// What a scene object, its components and its action states ask of a fighter. The answers here are
// those of an object that does not fight.
class ObjHooks {
 public:
  // ---- What it is

  virtual bool HasMaxHp() const { return false; }                  // else it begins with an Hp of 1
  virtual int GetShapeType() const { return 1; }                   // the size of its blob shadow
  virtual double GetModelClipping() const { return 0; }            // distance; 0 = the usual one
  virtual double GetMoveSpeed(bool /*IsRun*/) const { return 0; }  // RunSpeed or WalkSpeed
  virtual double GetAtkSpeed() const { return 1; }
  virtual int GetJobId() const { return 0; }            // of a player, 1 to 6
  virtual double GetFaintTime() const { return 3000; }  // ms
  virtual bool IsFlyer() const { return false; }
  virtual bool IsNoPathTo() const { return false; }  // no walk leads to it
  virtual bool IsInGoodArea() const { return false; }
  virtual bool IsEnemyOf(const clsSceneObj& /*other*/, bool /*mainCampsOnly*/) const {
    return false;
  }
  virtual bool SyncCombatCheck() const { return false; }  // online, this client runs its combat

  virtual void OnMoved() {}  // it has a new position or size

  // ---- The factory. It calls the last two for an object that is announced again, too.

  virtual void PlayStartAnim(Name /*StartAnim*/) {}
  virtual void KeepCombatStat() {}  // its record goes, and it is about to
  virtual void AfterCreate() {}
  virtual void AddPassiveSkillEffect() {}  // in battle, where its combat runs

  // ---- Weapons. Who gives true takes the model or the effect over.

  virtual bool InitWeapon(const Hold<Model>& /*Child*/, Name /*WeaponType*/, int /*TransShapeId*/) {
    return false;
  }
  virtual bool InitWeaponEffect(const Hold<Effect>& /*Child*/, Name /*WeaponType*/) {
    return false;
  }
  virtual void ChangeWeaponModel(Name /*WeaponType*/, bool /*IsTrans*/) {}
  virtual void ChangeWeaponEffect(Name /*WeaponType*/) {}
  virtual void CheckMoveShoot() {}
  virtual void SetThornState(THORN_STATE) {}

  // ---- Cues of its animations. At the end of each, trail and weapons get an empty one.

  virtual void OnAnimationStart() {}  // whom the last one has struck is to be forgotten
  virtual void OnIdleAgain() {}       // after one that was played by itself
  virtual void OnShoot(const Volume* /*Bounding*/) {}
  virtual void OnShakeCamera(const AnimEvent&) {}
  virtual void OnParryNow() {}
  virtual void OnDoParryNow() {}
  virtual void OnTailShadow(const AnimEvent&) {}
  virtual void OnCopyShadow(const AnimEvent&) {}
  virtual void OnFollowShadow(const AnimEvent&) {}
  virtual void OnHideWeapon(const AnimEvent&) {}

  // ---- Skills

  // Runs a phase of a skill, if there is one of that id, with the object as attacker and hitter.
  // With a cue the hit record has its four numbers as ValueCache and the DamageId 999; else it is
  // empty.
  enum class OwnPhase { AttackSkillEffect, HitSkillEffect };
  virtual void RunOwnSkill(int /*SkillId*/, OwnPhase, const AnimEvent* /*cue*/ = nullptr) {}

  // Of the skill whose state is being entered, asked after the state before has ended.
  virtual std::optional<SkillActions> GetStateSkillActions() { return {}; }
  virtual bool IsInNormalSkill() const { return false; }  // it goes at the attack speed
  // As the partner, put in its place: it drops what it does, stops the enemies' AI and casts.
  virtual void JoinFetterSkill(int /*FetterPartnerId*/) {}

  // The animations that the skill slots have for a state; the first also uses that slot's skill.
  virtual std::span<const Name> CheckSkillAction(ActState) { return {}; }
  virtual bool HasSkillState(ActState) const { return false; }

  // The recovery of an animation begins: a queued skill is due a frame later.
  virtual void OnBackwave() {}
  virtual bool AutoCastNextSkill() { return false; }  // a state has ended; false = none is queued
  virtual void CastBaseSkill() {}                     // the hero has gone idle with the key held

  // ---- Action states

  virtual void BeforeAttack() {}
  virtual void AfterAttack() {}
  virtual void OnComboStart() {}   // cooldown, cost and start effect of the skill being cast
  virtual void OnAttackStep() {}   // the state Attack takes its next animation
  virtual void OnShadowStart() {}  // the state Shadow begins: its skill is to be remembered
  virtual void SyncRotationY() {}  // the other clients are to hear of its yaw
  virtual void ResetCh() {}
  virtual void SetTrial(std::span<const struct TrialKey> /*Trial*/, double /*Radian*/) {}
  virtual void AddOwnBuff(int /*BuffId*/) {}
  virtual bool HasBuff(int /*BuffId*/) const { return false; }

  virtual void UpdateDeadStatus() {}  // the state Dead begins
  virtual void Chat(int /*kind*/) {}
  virtual void OnDrop() {}
  virtual void DoDead() {}

  // As the hero. The amount is one of money or experience, 0 for any other item.
  virtual void OnPickUp(int /*ItemId*/, double /*amount*/) {}

  // ---- AI and auto-battle

  virtual void InterruptCurSkill() {}
  virtual bool IsPlayingPreAction() const { return false; }
  virtual const clsSceneObj* GetFollowTarget() const { return nullptr; }  // to face in a fight
  virtual Vec3 GetJumpSpeed() const { return {}; }
  virtual void StopWarningEffect() {}  // a leap has landed
  virtual void OnLeapEnd() {}

  virtual bool HasAutoCmd() const { return false; }  // auto-battle has a next command
  virtual void OnAutoActionComplete() {}
  virtual void ResetAutoFight() {}

 protected:
  ~ObjHooks() = default;
};

// A key frame of the trail that a dodge leaves.
struct TrialKey {
  int Frame;
  Vec3 offset;
};

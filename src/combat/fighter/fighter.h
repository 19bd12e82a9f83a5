#pragma once

#include "combat/fighter/fighterAttrs.h"
#include "combat/fighter/following.h"
#include "combat/fighter/grapple.h"
#include "combat/fighter/rampScale.h"
#include "combat/fighter/shooting.h"
#include "combat/fighter/weapons.h"
#include "combat/hit/battleState.h"
#include "combat/hit/health.h"
#include "combat/hit/hitTaker.h"
#include "combat/hit/shields.h"
#include "combat/hit/strikes.h"
#include "combat/hitInfo.h"
#include "combat/skill/casting.h"
#include "combat/skill/effectMemory.h"
#include "combat/skill/passiveSkills.h"
#include "combat/skill/skillChains.h"

class clsBuffDataMgr;
class clsBuffMgr;
class clsMonsterAi;
class clsPlayerData;
struct PeakAttrRow;

// Whom a skill, a missile or a search may take. Tables write the numbers.
enum class TargetType {
  Enemy,         // of a main camp
  OtherFriend,   // not hostile
  Self,          //
  Friend,        // not hostile, the fighter itself too
  OtherOfCamp,   //
  OwnersTarget,  // one that its owner has struck last
  Other,         //
  Any,
};

// A scene object that fights: a player, a companion, a monster, a shadow. Like the scene object it
// is made of parts that are spoken to directly:
//
//   fighter.health.SubHp(hit);   fighter.shields.AddDamageAbsorb(pid, 500);
//
// One that has ended stays in memory until the frame ends, so a reference will do within a chain of
// calls. What waits longer holds a Ref or a uid.
class clsBaseFighter : public clsFighterAttrs {
  GAME_CLASS(clsBaseFighter, clsFighterAttrs)
  GAME_EVENT(dead)             // the fighter; once more without it when a monster has left
  GAME_EVENT(OBJ_HP_CHANGE)    // its uid and the damage that it is about to take, in local play
  GAME_EVENT(InitFighterGift)  // a reason, or none: its talents are to be set up

 public:
  explicit clsBaseFighter(ObjKind kind);
  ~clsBaseFighter() override;

  // ---- Life

  void OnCreate(const Value& Oci) override;
  void EnterWorld(double X, double Y) override;
  void LeaveWorld() override;
  void PlayStartAnim(Name StartAnim) override;
  void OnStageEnter();  // for those who have come before the stage was known, as the hero does
  void OnUpdate() override;
  void OnDestroy() override;

  bool IsAlive() const { return !IsDead() && GetHp() > 0 && !IsDestroyed(); }
  void UpdateDeadStatus() override;
  void DoDead() override;  // the last step of a death; its summons die with it
  void RebornPlayer(bool IsCostGold);
  void AddCallMonster(const Value& Uid) override { m_CallMonsterList.push_back(ToObjUid(Uid)); }
  void StopLogic();  // the stage is over

  // ---- What it is. The kinds are exact: a companion is no monster, an opponent no player.

  bool IsPlayer() const { return GetObjKind() == ObjKind::Player; }
  bool IsArenaPlayer() const { return GetObjKind() == ObjKind::ArenaPlayer; }
  bool IsMercenary() const { return GetObjKind() == ObjKind::Mercenary; }
  bool IsMonster() const { return GetObjKind() == ObjKind::Monster; }
  bool IsHuman() const { return IsPlayer() || IsArenaPlayer(); }
  virtual bool IsTriggerObj() const { return false; }  // a mechanism

  // For the suppression by level.
  virtual int GetObjLevel() const { return 0; }
  virtual bool IsPlayerFighter() const { return false; }
  bool IsMonsterFighter() const { return IsMonster() && !IsPlayerFighter(); }

  clsBaseFighter* GetOwnerFighter() const;  // its player or summoner, or none
  double GetReach() const;  // of its radius and its body volumes, from where it stands

  virtual clsMonsterAi* GetAiMgr() const { return nullptr; }  // a player has none

  // ---- Targets

  bool IsAvailableTarget(TargetType type, const clsBaseFighter* Target,
                         bool IgnoreTriggerObj = false) const;
  bool IsEnemyOf(const clsSceneObj& other, bool mainCampsOnly) const final;
  Vec3 PointAhead(double distance) const;
  // How far it gets on the straight way to a point, keeping `Radius` clear of walls.
  Vec3 CheckPath(const Vec3& Pos, double Radius = 0) const;

  // ---- Fighting

  // Its side of each hit that it deals.
  virtual void OnAttack(HitInfo& hit) { hits.SetHitStop(hit.SelfHitStop); }

  // It shows that it has noticed, and attacks after so many seconds.
  virtual void StartEnterFighting(int EffectId = 0, int AudioId = 0, double Duration = 1);
  bool IsEnterFighting() const { return m_bEnterFighting; }

  bool IsInParryState() const;
  void AddStatus(Name Status);
  void DelStatus(Name Status);
  void OnPeakAttr(const PeakAttrRow& peak);  // the stage gives it a fixed set of attributes

  // ---- Buffs

  clsBuffMgr& GetBuffMgr() const { return *m_BuffMgr; }              // adds, deletes and knows them
  clsBuffDataMgr& GetBuffDataMgr() const { return *m_BuffDataMgr; }  // shows them
  bool HasBuff(int BuffId) const final;
  bool IsBounceNoHurt() const { return HasBuff(1019); }  // it has been knocked down
  void AddOwnBuff(int BuffId) final;
  void ResetBuffs() final;

  // ---- Its model

  void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {}) override;
  void ResetModelShow(int ShapeId = 0);  // a transformation; 0 ends it
  int GetDefaultShapeId() const;
  void DoShakeBody();
  void SetVisible(bool bShow) override;
  bool IsVisible() const override { return m_bShow; }

  // ---- What the scene object and its states ask

  bool HasMaxHp() const final { return true; }
  int GetShapeType() const final;
  double GetModelClipping() const final;
  double GetMoveSpeed(bool IsRun) const final;
  double GetAtkSpeed() const final;
  void SetSpeed(const Velocity& speed, bool IsNotSync = false) final;
  void SyncRotationY() final;
  void ActionComplete() override;
  void OnAnimationStart() override { strikes.Restart(); }
  void OnDoParryNow() override;
  void OnParryNow() override;
  void OnShakeCamera(const AnimEvent& cue) final;
  void OnTailShadow(const AnimEvent& cue) final;
  void OnCopyShadow(const AnimEvent& cue) final;
  void OnFollowShadow(const AnimEvent& cue) final;

  // ---- Skills. CombatMgr casts them.

  // Once, unless the fighter has ended by then.
  void Delay(double Seconds, Closure<void()> Func);
  // Again and again, for as long as it gives true and the fighter is there.
  void Repeat(double Seconds, Closure<bool()> Func);
  // Before a skill plays an animation: one that its model does not describe is to strike that far.
  void ProvideAttack(Name animation, double reach);

  void AddPassiveSkillEffect() final;
  void RunOwnSkill(int SkillId, OwnPhase phase, const AnimEvent* cue = nullptr) final;
  std::optional<SkillActions> GetStateSkillActions() final;
  bool IsInNormalSkill() const final;
  void OnBackwave() final;
  void CastAfterReeling();
  bool AutoCastNextSkill() final;
  void CastBaseSkill() final;
  void OnComboStart() final;

  // ---- Weapons, shots and the grapple line. Their parts do the work.

  bool InitWeapon(const Hold<Model>& Child, Name Type, int TransShapeId) final {
    return weapons.InitWeapon(Child, Type, TransShapeId);
  }
  bool InitWeaponEffect(const Hold<Effect>& Child, Name Type) final {
    return weapons.InitWeaponEffect(Child, Type);
  }
  void ChangeWeaponModel(Name Type, bool IsTrans) final {
    weapons.ChangeWeaponModel(Type, IsTrans);
  }
  void ChangeWeaponEffect(Name Type) final { weapons.ChangeWeaponEffect(Type); }
  std::array<Ref<Model>, 4> GetWeapons() const final { return weapons.GetModels(); }
  void OnHideWeapon(const AnimEvent& cue) final { weapons.OnHideWeapon(cue.Has(1)); }
  void OnShoot(const Volume* Bounding) final {
    if (Bounding) shooting.DoShoot(*Bounding);
  }
  void CheckMoveShoot() final { shooting.CheckMoveShoot(); }
  int GetThornState() const final { return static_cast<int>(grapple.GetThornState()); }
  void SetThornState(THORN_STATE State) final { grapple.SetThornState(State); }

  // ---- Parts

  Health health{*this};
  HitTaker hits{*this};
  Strikes strikes;
  Shields shields{*this};
  BattleState battleState{*this};
  Casting casting;
  EffectMemory effectMemory;
  SkillChains chains{*this};
  PassiveSkills passives{*this};
  Weapons weapons{*this};
  Shooting shooting{*this};
  Grapple grapple{*this};
  Following following{*this};
  RampScale rampScale{*this};

  SAVE_VAR(Name, AtkType)  // of its hits, unless they say otherwise
  SAVE_VAR(bool, IsStopLogic)

 protected:
  void ChangeTmpAttr(const PeakAttrRow& peak);
  void TakeStrength(const clsPlayerData* owner);  // to which that one has raised this character
  void SetStartHp();                              // of a player or a companion
  bool IsInSyncArena() const;

  static constexpr int kSafeWhileDown = 1020;
  void AddDuelBuff(int BuffId);  // only in an arena-like stage

 private:
  friend class Roster;

  void OnMoved() final;
  void SetClipping();
  void LeaveAfterDeath();
  void LoadTalents(Name reason);

  const std::unique_ptr<clsBuffMgr> m_BuffMgr;
  const std::unique_ptr<clsBuffDataMgr> m_BuffDataMgr;
  std::optional<std::size_t> m_RosterPlace;
  std::vector<ObjUid> m_CallMonsterList;  // those that die with it
  int m_LastDelayKey = 0;                 // counts down, clear of all other keys
  bool m_IsDeathDone = false;
  bool m_bShow = true;
  bool m_bEnterFighting = false;
};

// Of the current scene, or none.
clsBaseFighter* FindFighter(ObjUid uid);
clsBaseFighter* HeroFighter();
// None for what does not fight.
clsBaseFighter* AsFighter(clsBaseSceneObj* object);

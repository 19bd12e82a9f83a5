#pragma once

#include "combat/fighter/armour.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/minions.h"
#include "combat/fighter/partData.h"
#include "combat/fighter/stageBoost.h"
#include "combat/fighter/wandering.h"

// An enemy, a mechanism or a boss; also the base of all else that an AI leads.
class clsMonster : public clsBaseFighter {
  GAME_CLASS(clsMonster, clsBaseFighter)
  ATTRIBUTE_FILES({"setting/monster_cfg", "Id"})

 public:
  explicit clsMonster(ObjKind kind = ObjKind::Monster);
  ~clsMonster() override;

  void OnCreate(const Value& Oci) override;
  void AfterCreate() override;
  void EnterWorld(double X, double Y) override;
  void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {}) override;
  void StartEnterFighting(int EffectId = 0, int AudioId = 0, double Duration = 1) override;
  void Chat(int ConditionType) override;
  void OnDrop() override;
  void DoDead() override;
  void OnPlayersBlow(HitInfo& hit);  // in local play
  void OnMissedPlayer();             // who has dodged, likewise
  void SelfDestroy();                // it counts as beaten, and leaves without a death of its own

  bool IsBoss() const final { return GetActionTemplet() == "BOSS"_n || GetIsBossHpStrand(); }
  bool IsTriggerObj() const final {
    return IsMonster() && (GetActionTemplet() == "机关"_n || GetActionTemplet() == "全场机关"_n);
  }
  bool IsBreakable() const { return IsTriggerObj() || GetActionTemplet() == "可破坏"_n; }
  bool IsFlyer() const final { return GetMonsterType() == 1; }
  bool IsNoPathTo() const final { return GetNoPathTo(); }
  double GetFaintTime() const final;
  int GetObjLevel() const override { return IsMonster() ? GetMissionLv() : 0; }
  bool IsPlayerFighter() const override { return IsMonster() && GetMonsterNpc() == 1; }
  bool SyncCombatCheck() const override;

  // What its states ask of its AI.
  clsMonsterAi* GetAiMgr() const final { return m_AiMgr.get(); }
  void InterruptCurSkill() final;
  bool IsPlayingPreAction() const final;
  const clsSceneObj* GetFollowTarget() const final;
  void JoinFetterSkill(int FetterPartnerId) final;
  void OnAttackStep() final;
  void AfterAttack() override;
  Vec3 GetJumpSpeed() const final;
  void OnLeapEnd() final;

  // Marks the ground where a leap is going to land.
  void PlayWarningEffect(const Vec3& place);
  void StopWarningEffect() final;

  int GetSceneStageType() const;  // for the formulas of its attributes
  GAME_GETTER(SceneStageType)

  // Where the killing blow has struck, and from where: its drops fly away from there.
  struct Dropinfo {
    Vec3 HitPoint, Position;
  };
  std::optional<Dropinfo> dropinfo;

  Minions minions{*this};
  BossParts parts;
  SAVE_VAR(Value, PartDataList)  // the same by id, for the ghost view

  // From its announcement.
  SAVE_VAR(int, GroupId)  // those of a group enter a fight together; 0 and -1 = none
  SAVE_VAR(int, BallId)   // its place in the scene's list of monsters
  SAVE_VAR(double, Face)
  SAVE_VAR(bool, ClientMode)  // this client runs it, whoever owns it
  SAVE_VAR(Value, Oattach)    // worn over its AttachList
  SAVE_VAR(Value, EscapePos)  // the escape areas that it may flee to; nothing = all
  TMP_VAR(int, MonsterNpc)    // 1 = it stands for a player

  // From its row.
  TMP_VAR(Name, ActionTemplet)
  TMP_VAR(Name, AiName)
  TMP_VAR(int, SkillGroupId)
  TMP_VAR(double, GuardAngle)  // degrees of its view; 0 = all around
  TMP_VAR(double, MinAtkDistance)
  TMP_VAR(int, BackType)  // from a nearer target: 1 it backs away, 2 it turns and runs
  TMP_VAR(int, BackCD)    // ms
  TMP_VAR(int, MonsterType)
  TMP_VAR(bool, NoPathTo)
  TMP_VAR(bool, IsBossHpStrand)
  TMP_VAR(bool, LockCamera)  // the camera turns to it while it is the only enemy
  TMP_VAR(bool, IsShowName)
  TMP_VAR(int, HpViewMode)  // 1 = bar and name show once it fights
  SAVE_VAR(Name, HpStrandName)
  SAVE_VAR(double, FaintVal)
  TMP_VAR(double, MaxFaintVal)

 protected:
  void Say(std::string_view Tips);

 private:
  bool LoadAsIllusion();
  void LoadAsModel();
  void CreateAi();
  void AddSkillBuffs();
  void LieDown();

  std::unique_ptr<clsMonsterAi> m_AiMgr;
  Ref<Effect> m_WarningEffect;
  Armour m_Armour;
  StageBoost m_StageBoost{*this};
  Wandering m_Wandering{*this};
  bool m_IsAnnounced = false;
};

// Companions and shadows too.
inline clsMonster* AsMonster(clsBaseFighter* fighter) {
  return fighter && !fighter->IsHuman() ? static_cast<clsMonster*>(fighter) : nullptr;
}

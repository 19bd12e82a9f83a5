#pragma once

#include <unordered_map>

#include "combat/fighter/fighter.h"

class clsAutoFightComp;
class clsPlayerData;

// The hero, or the character of another player. It has the form and the skills of a companion.
class clsPlayer : public clsBaseFighter {
  GAME_CLASS(clsPlayer, clsBaseFighter)
  ATTRIBUTE_FILES({"setting/human_cfg", "Id"}, {"setting/yongbing_cfg", "Id"})

 public:
  explicit clsPlayer(ObjKind kind = ObjKind::Player) : clsBaseFighter(kind) {}

  void OnCreate(const Value& Oci) override;
  void AfterCreate() override;
  void EnterWorld(double X, double Y) override;
  void OnBindUser() override;
  void OnGuideIdDone(int GuideId, int Idx) override;
  void ActionComplete() override;
  void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {}) final;
  void ChangeCharacter(int Id);  // takes on its rig, attributes and skills
  void OnPickUp(int ItemId, double amount) override;

  const clsPlayerData* GetRecord() const;  // or none
  int GetObjLevel() const final { return IsPlayer() ? GetMLevel() : 0; }
  bool IsPlayerFighter() const final { return IsPlayer(); }
  bool SyncCombatCheck() const final;
  int GetJobId() const final { return GetJob(); }
  bool IsInGoodArea() const final { return GetInGoodArea() > 0; }

  void OnAttack(HitInfo& hit) final;
  void StartFinalSkillCd(double CDTime);  // a stage may begin with it

  // The skills of its grooves.
  std::span<const Name> CheckSkillAction(ActState state) final;
  bool HasSkillState(ActState state) const final;
  void BeforeAttack() final;
  void OnShadowStart() final;
  int GetExtSkillLevel(int SkillSubType) const;

  void BeginDuel();  // after its count

  // Auto-battle.
  void EnableAutoFight(bool bEnable);
  clsAutoFightComp* GetAutoFight() const;  // none while it is off
  bool IsAutoFightting() const final { return GetAutoFight(); }
  bool HasAutoCmd() const final;
  void OnAutoActionComplete() final;
  void ResetAutoFight() final;

  // Levels by id, as the server has told them.
  std::unordered_map<int, int> CombatSkillInfo, CombatGiftInfo;

  SAVE_VAR(int, Job)
  SAVE_VAR(std::string_view, GuildName)
  SAVE_VAR(double, Fighting)
  SAVE_VAR(Value, SkillGrooveVar)
  SAVE_VAR(int, InGoodArea)
  SAVE_VAR(bool, IsPvp)
  TMP_VAR(int, CmdGroupId)  // how auto-battle chooses its skills; it follows the Id

 private:
  Table CompleteOci(Table Oci) const;
};

// An opponent that this client plays itself, on auto-battle.
class clsArenaPlayer : public clsPlayer {
  GAME_CLASS(clsArenaPlayer, clsPlayer)

 public:
  clsArenaPlayer() : clsPlayer(ObjKind::ArenaPlayer) {}

  void OnCreate(const Value& Oci) override;
  void AfterCreate() override;
};

inline clsPlayer* AsPlayer(clsBaseFighter* fighter) {
  return fighter && fighter->IsHuman() ? static_cast<clsPlayer*>(fighter) : nullptr;
}

#pragma once

#include <array>

#include "combat/fighter/monster.h"

class clsMercenaryData;
class clsPlayerData;

// Notices a companion that has lost its player: far away, or walking on the spot, for so many
// looks in a row.
class StrayWatch {
 public:
  static constexpr int kLooks = 150;

  // `step` is how far it has come in the last frame; none while it does not walk.
  bool HasStrayed(std::optional<double> ownerDistance, std::optional<double> step);

 private:
  int m_FarCount = 0;
  int m_StepCount = 0;
  double m_StepSum = 0;
  std::array<double, kLooks> m_Steps{};
};

// A companion: it fights beside its player, led by the AI.
class clsMercenary : public clsMonster {
  GAME_CLASS(clsMercenary, clsMonster)
  ATTRIBUTE_FILES({"setting/yongbing_cfg", "Id"})

 public:
  clsMercenary() : clsMonster(ObjKind::Mercenary) {}

  void OnCreate(const Value& Oci) override;
  void AfterCreate() override;
  void KeepCombatStat() override;
  void OnUpdate() override;
  void Chat(int ConditionType) final;

  int GetObjLevel() const final { return GetMLevel(); }
  bool IsPlayerFighter() const final { return true; }
  bool SyncCombatCheck() const final;

  std::optional<Vec3> GetFormationPos() const;  // its place beside its player, if that is there
  void SetToDefaultPos();
  Ref<clsMercenaryData> GetRosterEntry() const;  // in its player's record, or none

  SAVE_VAR(double, Ap)
  SAVE_VAR(double, HpPercent)

 private:
  const clsPlayerData* GetOwnerRecord() const;  // or none
  void JoinOwner();

  StrayWatch m_Watch;
};

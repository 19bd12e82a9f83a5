#pragma once

#include <cstdint>

#include "combat/hitInfo.h"

// Every change of a fighter's health and energy: applied, shown, counted and, online, reported.
// Online a loss is only shown and reported; the health itself comes from the server.
class Health {
 public:
  explicit Health(clsBaseFighter& owner) : m_Owner(owner) {}

  // The amounts are the record's Damage and Heal. The dead take neither.
  void SubHp(HitInfo& hit, bool IsNotShow = false);
  void AddHp(HitInfo& hit, bool IsNotShow = false);
  // The same without buffs, stage rules and the question whether it lives.
  void ObjSubHp(HitInfo& hit, bool IsNotShow = false);
  void ObjAddHp(HitInfo& hit, bool IsNotShow = false);

  // By the heal formula. HealId 0 takes the record's row of the damage table.
  void OnHeal(clsBaseFighter& healer, HitInfo& hit, int HealId = 0, double HealPercent = 0,
              double BaseHeal = 0);

  void AddOp(double AddValue, bool IsNotSync = false);
  void SubOp(double SubValue, bool IsNotSync = false);

  // In ms: when it last took damage, was healed, and dodged a hit.
  std::int64_t m_LastDamagedTime = 0, m_LastHealedTime = 0, m_LastRushEvadeTime = 0;

 private:
  clsBaseFighter& m_Owner;
};

// Heals count less where players fight each other.
double GetRealHealNumByStage(double Heal);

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

  // What the server tells of hits that others have worked out: shown, no more.
  struct ShownDamage {
    double Damage = 0;
    bool IsMiss = false, IsCrit = false;
    Name AnimName;  // the attacker's, with the number of its attack window
    int AtkBoxIndex = 0;
    Vec3 HitPoint;
  };
  void ShowDamage(clsBaseFighter& Attacker, const ShownDamage& shown);
  void ShowHeal(ObjUid AttackerId, double Heal);

  // Its dodge has saved it from a blow.
  void OnEvaded(clsBaseFighter& attacker);

  void AddOp(double AddValue, bool IsNotSync = false);
  void SubOp(double SubValue, bool IsNotSync = false);

  // In ms: when it last took damage, was healed, and dodged a hit.
  std::int64_t m_LastDamagedTime = 0, m_LastHealedTime = 0, m_LastRushEvadeTime = 0;

 private:
  bool IsDown() const;
  void SubHpLocally(clsBaseFighter* attacker, HitInfo& hit, bool IsNotShow);
  void TellOfLoss(clsBaseFighter* attacker, HitInfo& hit, double before);
  void Report(const HitInfo& hit, bool IsNotShow) const;

  clsBaseFighter& m_Owner;
  double m_LossToCome = 0;  // buffs hear of a loss before it is taken, and may deal another
};

// Heals count less where players fight each other.
double GetRealHealNumByStage(double Heal);

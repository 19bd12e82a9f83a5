#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "combat/skill/skillContext.h"

class clsMonster;

// A quirk of the monsters of a secret area. Its rules are effect functions, with the monster as
// attacker and hitter.
struct AffixRow {
  static const RowTable<AffixRow> kTable;
  void Read(RowReader& in);

  Name name;
  SkillRule MonsterBornEffect, MonsterDeadEffect;
};

// The affixes of a season, in the order in which harder keys bring them.
struct AffixCycleRow {
  static const RowTable<AffixCycleRow> kTable;
  void Read(RowReader& in);

  Id<AffixRow> FirstAffix, SecondAffix, ThirdAffix, FourAffix;
};

// How hard a team has made a secret area.
struct SecretKeyRow {
  static const RowTable<SecretKeyRow> kTable;
  void Read(RowReader& in);

  Value MonsterEffect;  // a list of { counter, value }
  int AffixNum = 0;
};

// What some types of stage give their monsters: the buffs of nests and expeditions, the strength
// of a guild's boss, the key and the affixes of a secret area.
class StageBoost {
 public:
  explicit StageBoost(clsMonster& owner) : m_Owner(owner) {}

  void Apply();
  void OnDead();

 private:
  void AddBuffs(const std::vector<int>& BuffIds);
  void AddCounters(const Table& counters);
  void ApplyGuildBoss();
  void ApplySecretKey();
  void RunAffixes(SkillRule AffixRow::*effect);

  clsMonster& m_Owner;
  std::vector<const AffixRow*> m_AffixSets;
};

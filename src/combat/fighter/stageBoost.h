#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/skill/skillContext.h"
#include "record/item/reward.h"

class clsMonster;

// A quirk of the monsters of a secret area. Its rules are effect functions, with the monster as
// attacker and hitter.
struct AffixRow {
  static const RowTable<AffixRow> kTable;
  void Read(RowReader& in);

  Name name;
  std::string Desc;
  SkillRule MonsterBornEffect, MonsterDeadEffect;
};

// The affixes of a season, in the order in which harder keys bring them.
struct AffixCycleRow {
  static const RowTable<AffixCycleRow> kTable;
  void Read(RowReader& in);

  static const AffixCycleRow& OfDay(int day);  // a game day; each week has the next one
  std::vector<const AffixRow*> First(int count) const;

  int id = 0;
  Id<AffixRow> FirstAffix, SecondAffix, ThirdAffix, FourAffix;
};

// How hard a team has made a secret area, and what that pays.
struct SecretKeyRow {
  static const RowTable<SecretKeyRow> kTable;
  void Read(RowReader& in);

  static int After(int best);  // the hardest that may be used after a win with that one

  int id = 0;
  Value MonsterEffect;  // a list of { counter, value }
  int AffixNum = 0;
  Rewards Reward;
};

// What stages give their monsters: the buffs of their rows, the strength of a guild's boss, the key
// and the affixes of a secret area.
class StageBoost {
 public:
  explicit StageBoost(clsMonster& owner) : m_Owner(owner) {}

  void Apply();
  void OnDead();

 private:
  void AddBuff(int BuffId);
  void AddCounters(const Table& counters);
  void ApplyGuildBoss();
  void ApplySecretKey();
  void RunAffixes(SkillRule AffixRow::*effect);

  clsMonster& m_Owner;
  std::vector<const AffixRow*> m_AffixSets;
};

#pragma once

#include "base/row/rowTable.h"
#include "combat/hit/damage.h"

// How hard a hit or a heal is, by the DamageId of its key.
struct DamageRow {
  static const RowTable<DamageRow> kTable;
  static const DamageRow& Of(int DamageId);  // the defaults for an id without a row
  void Read(RowReader& in);

  static constexpr int kOfSkill = 1;    // its type of damage is the skill's
  static constexpr int kLeech = 268;    // the heal of life steal
  static constexpr int kBreaker = 999;  // harms only mechanisms and props

  int DamageType = 1;      // see DamageSource
  double BoxFactor = 100;  // percent of the attack
  double Hatred = 1;       // threat for each point of damage
};

// The percent of its damage that a skill keeps against players.
struct PvpBalanceRow {
  static const RowTable<PvpBalanceRow> kTable;  // by skill
  void Read(RowReader& in);

  double ZhenYingPVPPec = 100, ArenaPVPPec = 100;
};

// What the constants table says of hits.
struct HitConst {
  static const OneRow<HitConst> kTable;
  void Read(RowReader& in);

  double critBase = 50, weakPointBase = 50, fearedElement = 20;  // percent
  double deathLandUp = 0, deathLandAway = 0, deathAirUp = 0, deathAirAway = 0;
  std::vector<int> DAMAGE_DJYZ_STAGE_TYPE;  // where levels suppress
  LevelSuppression DAMAGE_DJYZ_BY_LEVEL;
};

#pragma once

#include "record/worldData.h"

// A companion: one that the server has announced in the scene, or one of a player's roster.
class clsMercenaryData : public clsAnnouncedData {
  GAME_CLASS(clsMercenaryData, clsAnnouncedData)
  ATTRIBUTE_FILES({"setting/yongbing_cfg", "Id"})

 public:
  Table GetOci() const override;
  Table GetInfo() const;  // for views

  SAVE_VAR(int, Id)
  SAVE_VAR(Value, Owner)      // uid of its player
  SAVE_VAR(double, Face)      // radians
  SAVE_VAR(bool, ClientMode)  // this client runs it
  SAVE_VAR(Value, Attach)
  SAVE_VAR(int, Fashion)

  // In the team.
  SAVE_VAR(int, Fight)  // 1 = it is in
  SAVE_VAR(int, FightPos)
  SAVE_VAR(Value, StandPos)  // { sideways, forward } from its player, if not that of its FightPos

  // Growth.
  SAVE_VAR(int, MLevel)
  SAVE_VAR(int, RankLv)
  SAVE_VAR(int, Star)
  SAVE_VAR(int, MasteryLv)
  SAVE_VAR(int, SkillPoints)
  SAVE_VAR(int, MPowerOpen)
  SAVE_VAR(double, Exp)
  SAVE_VAR(double, RankExp)
  SAVE_VAR(double, StarExp)
  SAVE_VAR(double, Mastery)
  SAVE_VAR(double, MagicPower)
  SAVE_VAR(double, Fighting)
  SAVE_VAR(Table, SkillList)

  // Equipment.
  SAVE_VAR(Table, Items)  // entries with Itemid
  SAVE_VAR(Table, RuneRabbetList)
  SAVE_VAR(Value, WeaponUid)
  SAVE_VAR(int, WeaponEnhanceLv)
  SAVE_VAR(int, WeaponAdvancedLv)
  SAVE_VAR(double, WeaponEnhanceProbability)

  // State.
  SAVE_VAR(Table, Counts)    // group -> list of { attribute, value }
  SAVE_VAR(Table, BuffData)  // by the buff's pid
  SAVE_VAR(double, Ap)
  SAVE_VAR(double, HpPercent)

  // The server's figures, for views.
  SAVE_VAR(double, An)
  SAVE_VAR(double, AnAtk)
  SAVE_VAR(double, AnMagAtk)
  SAVE_VAR(double, AnDef)
  SAVE_VAR(double, AnMagDef)
  SAVE_VAR(double, AnHp)
  SAVE_VAR(double, AnMaxAtk)
  SAVE_VAR(double, AnMaxMagAtk)
  SAVE_VAR(double, AnMaxDef)
  SAVE_VAR(double, AnMaxMagDef)
  SAVE_VAR(double, AnMaxHp)
  SAVE_VAR(double, AtkA)
  SAVE_VAR(double, MagAtkA)
  SAVE_VAR(double, DefA)
  SAVE_VAR(double, MagDefA)
  SAVE_VAR(double, MaxHpA)
};

double CompanionExpOf(int level);  // what it needs for the next one

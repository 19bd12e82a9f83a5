#pragma once

#include "world/object/clsSceneObj.h"

// The numbers of a fighter. The attribute file of its class computes them, and buffs change them
// through counters; what it does not define reads as 0. Rates are fractions, speeds units a frame.
class clsFighterAttrs : public clsSceneObj {
  GAME_CLASS(clsFighterAttrs, clsSceneObj)

 public:
  using clsSceneObj::clsSceneObj;

  // Who it is.
  SAVE_VAR(int, Id)      // its row: that of the monster, or of the companion whose form it has
  SAVE_VAR(int, UseMid)  // the companion whose skills it has; 0 for a monster
  SAVE_VAR(std::string_view, Name)
  SAVE_VAR(Value, Alias)  // under which cut-scenes and stages find it
  SAVE_VAR(int, Level)
  SAVE_VAR(int, MLevel)     // of a companion
  SAVE_VAR(int, MissionLv)  // of a monster
  SAVE_VAR(int, MasteryLv)
  TMP_VAR(bool, IsMachine)

  // What it has.
  TMP_VAR(double, MaxHp)
  SAVE_VAR(double, Op)  // energy
  TMP_VAR(double, MaxOp)
  SAVE_VAR(double, Sp)  // rounds for its gun

  // Striking.
  TMP_VAR(double, Atk)
  TMP_VAR(double, MagAtk)
  TMP_VAR(double, HitRate)
  TMP_VAR(double, CritRate)
  TMP_VAR(double, MagCritRate)
  TMP_VAR(double, CritFactor)
  TMP_VAR(double, PscPene)  // off the target's defence rate
  TMP_VAR(double, MagPene)
  TMP_VAR(double, AllDamageAdd)
  TMP_VAR(double, MonsterDamage)
  TMP_VAR(double, FlyHitCombo)  // on a launched target
  TMP_VAR(double, Leech)
  TMP_VAR(double, HatredFactor)
  TMP_VAR(double, Cd)  // off its cooldowns

  // Being struck.
  TMP_VAR(double, DodgeRate)
  TMP_VAR(double, DefRate)
  TMP_VAR(double, MagDefRate)
  TMP_VAR(double, CritFactorResist)
  TMP_VAR(double, AllDamageReduce)
  TMP_VAR(bool, IgnoreHatred)  // nobody picks it as a target
  TMP_VAR(bool, NotHitFly)
  TMP_VAR(bool, NotHitBack)
  TMP_VAR(bool, NotCatch)
  TMP_VAR(bool, NotTaunt)

  // Healing.
  TMP_VAR(double, TreatEff)     // that it gives
  TMP_VAR(double, CurativeEff)  // that it gets

  // Moving.
  TMP_VAR(double, WalkSpeed)
  TMP_VAR(double, RunSpeed)
  TMP_VAR(double, RangeWalkSpeed)
  TMP_VAR(double, ThornWalkSpeed)  // while its grapple line holds

  // Under AI. The rates scale the distances, in percent.
  TMP_VAR(double, GuardDistance)
  TMP_VAR(double, MissingDistance)
  SAVE_VAR(double, GuardRate)
  SAVE_VAR(double, MissingRate)
  SAVE_VAR(int, AIMode)  // 1 = companions attack by themselves
};

#pragma once

#include <optional>
#include <vector>

#include "core/name.h"

// How a hit kills. Where it does not say, the damage formula makes it a launch.
enum class DeathKind { Unset, Standing, Launched, Ordinary };

// What an attack key or a missile key of an animation says about its hit. One record is shared by
// all models of a description and never changes, so its address stands for the key: a fighter
// strikes a target once for each. The host hands it back with `Volume::Data()`.
//
// An id of 0 and an empty name mean none.
struct HitData {
  int AtkBoxIndex = 0;  // the number of the window within its animation
  int FrameIndex = 0;   // travels as the hit count
  int DamageId = 0;
  std::vector<double> DamageTimes;  // the damage is shown in these shares, in percent

  // How the target takes it.
  Name HitType;                // "硬直" staggers, "浮空" launches
  std::optional<int> AtkDir;   // 1 left, 2 middle, 3 right
  std::optional<int> Stiff;    // ms
  int SelfHitStop = 0;         // ms that the attacker stands still
  int SufferHitStop = 0;       // and the target
  int NoHitAct = 1;            // 1 it reacts, 2 it does not, 3 its body only shakes
  bool AtkRound = false;       // pushed away from the volume, not along the attacker's facing
  bool IsIgnoreParry = false;  // goes through parry and super armour
  double SpeedY = 0;           // up and away, a frame, for a target on the ground
  double SpeedZ = 0;
  double AirSpeedY = 0;  // and for one in the air
  double AirSpeedZ = 0;
  DeathKind DeadType = DeathKind::Unset;  // 1 a burst, 2 a launch, 3 a fall

  // How it looks and sounds.
  Name AtkType;           // "利器", "钝器" ...; none = that of the attacker's weapon
  Name HitBladeFlashDir;  // "左" or "右"; none = "左"
  int HitEffectId = 0;    // in place of the blade flash
  int AudioId = 0;        // in place of the sound of the AtkType
  bool NoEffect = false;

  // A missile key launches it, unless it is -1. The hit of an attack key counts as its hit.
  int MissileId = 0;
  int MissileSerialNum = 0;
};

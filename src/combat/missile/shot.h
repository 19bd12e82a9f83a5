#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/vec.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
enum class TargetType;

// By missile id, the special functions that a weapon has not unlocked yet.
using UnActiveSpecials = std::map<int, std::vector<int>>;

// Tables and messages may give any number up to 255; the others mean nothing.
enum class FlyingType : std::uint8_t {
  Plain,
  OnlyTarget,  // passes all but its target
  OneFighter,  // straight at its target and through walls; strikes the first that it meets
};

// What a fighter fires. An id of 0 and an empty name mean none.
struct Shot {
  int Id = 0;  // of the first missile
  Vec3 StartPos;
  double RadianX = 0;  // yaw: 0 is +z, a quarter turn +x
  double RadianY = 0;  // pitch, upwards
  Vec3 Offset;         // from the shooter to its muzzle

  int SkillId = 0;  // whose hit and end phases run; none = the one that the shooter has cast last
  int MissileSerialNum = 0;
  Name AtkType;
  Name AttackAttr;          // the element
  double DamageRate = 100;  // percent
  double ThrowRate = 100;   // percent of the way that a parabola has by its row
  std::shared_ptr<const UnActiveSpecials> UnActiveSpecialInfo;

  Ref<clsBaseFighter> Target;    // to home on
  Ref<clsBaseFighter> AiTarget;  // whom behaviours that aim take first
  std::optional<::TargetType> TargetType;
  std::optional<Vec2> TargetPos;  // x and z: it ends there, and not by its life
  ::FlyingType FlyingType{};
  bool IsNotBoom = false;  // its volume does not burst on fighters

  bool IsAimed = false;       // by hand: this client decides its hits, and the others only show it
  bool IsNoDamage = false;    // only shows another client's shot
  bool IsSvrMode = false;     // the server decides its hits
  ObjUid BUid = 0, MUid = 0;  // the server's, for the bullet and its first missile
};

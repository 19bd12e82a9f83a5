#pragma once

#include <optional>
#include <vector>

#include "host/scene/effect.h"

class clsSceneObj;

// The blow that an object is taking, as far as its hit states look at it.
struct Blow {
  int AtkDir = 2;  // 1 left, 2 middle, 3 right
  double HitAniSpeed = 1;
  std::optional<double> attackerYaw;  // none without an attacker
  std::optional<Vec3> AtkBoxPos;      // of an attack that strikes all round
};

// A knock-back on the ground: the state Stagger.
struct HitProcInfo {
  Vec3 StartPos, FinalPos;
  int MoveFrame = 0;
  Name HitReturnActionName;

  int HasRunFrame = 0;
  bool IsHitReturn = false;  // the slide is over
  bool IsPlayReturnAnim = false;
};

// A launch: the state FlyUp.
struct FlyUpInfo {
  Vec3 StartPos, FinalPos;
  double SpeedY = 0;
  int MoveFrame = 0;
  Name BounceActionName, RaiseActionName;

  int HasRunFrame = 0;
  bool IsFly = true, IsMove = true;
  bool IsBounce = false, IsRaise = false;
  bool IsCallBounceEffect = false, IsCallRaiseEffect = false;  // those of Reactions have run
  bool HasPVPBounceEffect = false;
};

// A pull and the hold after it: the state Caught.
struct CatchInfo {
  Vec3 StartPos, EndPos;
  int MoveFrame = 0, StopFrame = 0;
  Ref<Effect> CenterEffect, BloodEffect;

  int HasRunFrame = 0;
  bool IsMove = true, IsStop = false;
};

enum class DeadType { None, Standing, Launched };

// What blows have done to an object. Whoever deals them writes it, the action states play it.
struct Reactions {
  std::optional<Blow> m_CurHitInfo;  // set around entering a hit state
  // Each is made before its state is entered and dropped by that state's callback.
  std::optional<HitProcInfo> m_HitProcInfo;
  std::optional<FlyUpInfo> m_FlyUpInfo;
  std::optional<CatchInfo> m_CatchInfo;

  // Frames of the scene up to which the object stands still, and cannot recover from a hit.
  int m_HitStop = 0, m_Stiff = 0;

  // Skills whose start effect runs once a launch: on the bounce and on getting up. 0 = none.
  int m_IsBounceEffect = 0, m_IsRaiseEffect = 0;
  bool m_IsBounceNoHurt = false;
  bool m_IsPVPBounceEffect = false;

  std::vector<double> PartDeadActionTimes;  // ms that each animation of PartBreak holds at least

  bool m_IsDead = false;
  bool m_IsDoDead = false;  // the death has been completed
  DeadType m_DeadType = DeadType::None;
  bool m_IsCanPlayBombEffect = false;  // a launched body may burst
};

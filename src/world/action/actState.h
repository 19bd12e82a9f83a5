#pragma once

#include <cstdint>
#include <optional>

#include "core/closure.h"
#include "core/name.h"

// What an object is doing. Tables and messages call the states by the names of their traits.
// clang-format off
enum class ActState : std::uint8_t {
  Idle, ThornIdle, Move, Run, ThornMove, Brake, TurnLeft, TurnRight,
  Common, Taunt, Transition, Born, Reborn, ChangeWeapon, RunChangeWeapon,
  Jump, JumpUp, JumpDown, Landing, Rush, ThornRush, AirRush,

  Hit, HitReturn, HitFly, GuardBreak, Stagger, FlyUp, Caught, Faint, PartBreak, Stun, Frozen, Dead,

  Skill, Attack, Shadow,
  GroundA1, GroundA2, GroundA3, GroundA4, GroundB, GroundAB, GroundAAB, GroundAAAB,
  AirA1, AirA2, AirA3, AirA4, AirB, AirAB, AirAAB, StepA, StepB,
  ThornThrow, ThornPull, ThornLand, ThornEnd,
  LeapForthReady, LeapForth, LeapForthDown, LeapForthEnd,
  LeapBackReady, LeapBack, LeapBackDown, LeapBackEnd,
  Parry, ParryLoop, ParryEnd, ParryRebound, ParryCounter,
  kCount
};
// clang-format on

// What sets the states apart, besides their handlers and their rows in the action table.
struct StateTraits {
  ActState state;
  Name name;                   // "待机"
  bool isIdle = false;         // standing, walking or running
  bool isHit = false;          // keeps the hit window open
  bool isInJump = false;       // allows one attack in the air
  bool canRotate = false;      // a timed turn goes on
  bool changesWeapon = false;  // the camera keeps its distance when the animation ends
};

const StateTraits& TraitsOf(ActState state);
// Struck, thrown or stunned: whoever is cannot act.
inline bool IsReeling(ActState state) { return ActState::Hit <= state && state < ActState::Dead; }
inline Name StateName(ActState state) { return TraitsOf(state).name; }
std::optional<ActState> FindState(Name name);

// Called once when a state ends: with true and that state when it has run to its end, with false
// and the state that replaces it otherwise.
using StateCallback = Closure<void(bool finished, ActState state)>;

// Of the grapple line.
enum class THORN_STATE { None, Emitting, EndEmit, EndEmit2, Moving, EndMove, End };

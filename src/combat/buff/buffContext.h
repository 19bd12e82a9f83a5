#pragma once

#include "combat/buff/buffRow.h"

class clsBaseFighter;
class clsBuffData;
class clsBuffObj;
struct BuffArgs;
struct HitInfo;

// Why a hook runs.
struct BuffOccasion {
  BuffEvent event = BuffEvent::Update;
  clsBaseFighter* OP = nullptr;  // who acts: the owner, but in a hit the attacker, who may be gone
  clsBaseFighter* TP = nullptr;  // who is hit, or enters or leaves the halo
  HitInfo* hit = nullptr;
  int SkillId = 0, SkillIdx = 0;  // of the skill whose step begins
  bool* isWaived = nullptr;       // the price to be paid, as soon as an effect gives true
};

// What a hook runs on, and with it each effect function that it calls.
struct BuffContext : BuffOccasion {
  static void Describe(RuleBook<BuffContext>& book);

  // The buff as the deciding side has it. For a client hook that is its twin of the same pid; none
  // once that has ended.
  clsBuffObj* Decided() const;
  clsBaseFighter* Caster() const;  // or none

  clsBuffData& BUFF;
  clsBaseFighter& owner;
};

// What EventTrigger runs on. It calls the checks.
struct BuffCheckContext : BuffContext {
  static void Describe(RuleBook<BuffCheckContext>& book);
};

// A fault in a hook is reported, and ends no more than the hook.
void RunHook(const BuffHook& hook, clsBuffData& buff, clsBaseFighter& owner,
             clsBaseFighter* TP = nullptr);
bool PassesTrigger(const BuffContext& context);  // true without one
// `now` is in seconds. All buffs that hear of an event share its roll.
void OfferEvent(clsBuffData& buff, clsBaseFighter& owner, const BuffOccasion& occasion, double now,
                int roll);

// That of the skill or item that has brought a buff; 1 if none is known.
int LevelOfSource(const BuffArgs& args);

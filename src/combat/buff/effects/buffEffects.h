#pragma once

#include "base/rule/ruleBook.h"
#include "combat/buff/buffMgr.h"
#include "combat/buff/oneOf.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/skillInfo.h"

// The effect functions that the hooks of buffs call. Each file of this folder holds one theme and
// enters it into the book; docs/buffs.md names the most used.
namespace BuffEffects {

using EffectBook = RuleBook<BuffContext>;

void AddGrantEffects(EffectBook& book);
void AddHealthEffects(EffectBook& book);
void AddHitEffects(EffectBook& book);
void AddControlEffects(EffectBook& book);
void AddReachEffects(EffectBook& book);
void AddSkillEffects(EffectBook& book);
void AddLookEffects(EffectBook& book);
void AddQueryEffects(EffectBook& book);

inline const Value kNil;  // the default of a value that may be left out

// `targets` is a fighter or a list of uids.
template <class Visit>
void ForTargets(const Value& targets, Visit visit) {
  if (const Ref<clsBaseFighter> one = targets.Object<clsBaseFighter>()) return visit(*one);
  for (const auto& [place, uid] : targets) {
    if (clsBaseFighter* const fighter = FindFighter(ToObjUid(uid))) visit(*fighter);
  }
}

inline clsBaseFighter& Needed(clsBaseFighter* fighter) {
  Assert(fighter, "缺少对象");
  return *fighter;
}

// One operation of the deciding side's buff.
template <void (clsBuffObj::*operation)()>
void OnDecided(BuffContext& c) {
  if (clsBuffObj* const buff = c.Decided()) (buff->*operation)();
}

}  // namespace BuffEffects

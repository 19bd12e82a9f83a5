// A skill whose outcome depends on how long its button is held.

#include <algorithm>
#include <limits>

#include "base/client.h"
#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillButtons.h"

namespace SkillFuncs {
namespace {

// The rules are { condition, what to do, with what }; of those that hold, the last counts. A
// condition is the least time in ms, or the key of a variable that has to be 1.
struct HeldCharge {
  // Tested before use in Release, because the button may come up after the caster is gone.
  Ref<clsBaseFighter> caster;
  // The caster's cast number when the charge began. A release or display step that comes when this
  // cast is over does nothing.
  int cast;
  const SkillInfo* skill;
  Value variables;
  Table rules;

  void Release(double held) const;
  void Carry(Name ToDoWhat, const Value& ToDoValue) const;
  Name ChoosePose(const Value& options) const;
};

// Takes the time held in ms.
void HeldCharge::Release(double held) const {
  if (!caster || !caster->casting.IsStillIn(cast) || !caster->GetEntity() || caster->IsDead())
    return;
  // Goes from the last rule to the first and stops at the first that holds, so longer times belong
  // further down. With least times 0, 500 and 1000, a hold of 700 fails the third and carries out
  // the second.
  for (std::size_t place = rules.Count(); place > 0; --place) {
    const Value& condition = rules[place][1];
    const bool holds =
        condition.IsNumber() ? held >= condition.Number() : variables[condition] == Value(1);
    if (holds) return Carry(rules[place][2].AsName(), rules[place][3]);
  }
}

void HeldCharge::Carry(Name ToDoWhat, const Value& ToDoValue) const {
  clsBaseFighter& fighter = *caster;
  if (ToDoWhat == "gotoframe"_n) {
    fighter.body.PlayAnimationToTime(ToDoValue.Number() * Const::FPS_UTIME);
  } else if (ToDoWhat == "playpose"_n) {
    const Name pose = ChoosePose(ToDoValue);
    // No option fitted, so the animation that is playing goes on.
    if (pose.Empty()) return;
    fighter.ProvideAttack(pose, skill->NeedDistance);
    fighter.body.PlayAnimation(pose, false, skill->IsNormalSkill);
  } else if (ToDoWhat == "castskill"_n && fighter.GetState() == ActState::Skill) {
    // The running skill is left through the idle state before the extra one is cast. A caster that
    // is no longer in a skill casts nothing.
    fighter.CallState(ActState::Idle, true);
    CombatMgr::CastExtraSkill(fighter, ToDoValue.Int());
  }
}

// A name, or a list of names and { buff, name }: the last that fits.
Name HeldCharge::ChoosePose(const Value& options) const {
  // In a list, a plain name works as the fallback and has to stand before the pairs. Placed after
  // them it would win even when the buff is there.
  Name pose = options.AsName();
  for (const auto& [place, option] : options) {
    if (option.IsText()) pose = option.AsName();
    if (option.IsTable() && caster->HasBuff(option[1].Int())) pose = option[2].AsName();
  }
  return pose;
}

// The ms after which a longer hold does more.
double NextStepOf(const Table& rules) {
  // Rules with time 0 hold from the start and are passed over. If no rule has a positive time the
  // result is the largest double, so the second stage of the display is not reached in practice.
  double next = std::numeric_limits<double>::max();
  for (const auto& [place, rule] : rules) {
    if (rule[1].Number() > 0) next = std::min(next, rule[1].Number());
  }
  return next;
}

// Only the hero is tied to the buttons, so for every other fighter this is false and ChargeAttack
// releases with a hold of 0.
bool IsHeldBy(const clsBaseFighter& caster, SkillSlot slot) {
  return caster.IsHero() && skillButtons().IsSkillBtnDown(slot);
}

void ChargeAttack(SkillContext& context, SkillSlot slot, Value CastSkillData) {
  constexpr double kAtOnce = 0.01;
  if (!CastSkillData.IsTable()) return host().app.Log("蓄力攻击参数错误!");
  clsBaseFighter& caster = context.Attacker;
  // Recorded before the button is looked at, as IsCharging later needs the slot.
  caster.casting.m_XuLiBtnName = slot;
  caster.casting.m_NextSkill.reset();

  // Gathers what the callbacks need, since they run after this call has returned.
  const HeldCharge charge{&caster, caster.casting.m_CastNumber, &context.Skill,
                          context.Hit.ValueCache, CastSkillData.AsTable()};
  if (IsHeldBy(caster, slot)) {
    skillButtons().ShowCharge(1);
    // Rule times are in ms and the delay in seconds, so 500 waits 0.5. Releasing the button does
    // not cancel the delay, which is why it asks again about the cast and the button.
    caster.Delay(NextStepOf(charge.rules) / 1000, [charge, slot] {
      const clsBaseFighter& holder = *charge.caster;
      if (holder.casting.IsStillIn(charge.cast) && IsHeldBy(holder, slot)) {
        skillButtons().ShowCharge(2);
      }
    });
    return skillButtons().NextFuncOnBtnUp(slot, [charge](double held) {
      skillButtons().ShowCharge(0);
      charge.Release(held);
    });
  }
  // Without a held button the rules are still worked through, with a hold of 0: those with time 0
  // or a variable equal to 1 can hold. The old timer is removed first, so one release per skill is
  // pending.
  const Value key = "AutoXuLiRelease_" + std::to_string(context.Skill.SkillId);
  caster.RemoveTimer(key);
  caster.CreateTimer(key, kAtOnce, false, [charge] { charge.Release(0); });
}

// A recorded slot is not enough; the button has to be down at this moment.
bool IsCharging(SkillContext& context) {
  const std::optional<SkillSlot> slot = context.Attacker.casting.m_XuLiBtnName;
  return slot && IsHeldBy(context.Attacker, *slot);
}

}  // namespace

void AddChargeFuncs(RuleBook<SkillContext>& book) {
  book.Add<ChargeAttack>("蓄力攻击");
  book.Add<IsCharging>("是否蓄力中");
}

}  // namespace SkillFuncs

#include "sim/simBuffHooks.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/guarded.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "combat/buff/buffMgr.h"
#include "combat/skill/funcs/buffFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "sim/simFighter.h"

namespace SimHooks {
namespace {

struct Context {
  static void Describe(RuleBook<Context>& book);

  SimFighter& owner;
  SimBuffs::Buff& buff;
  SimFighter* TP;
};

// ---- What hooks read

SimFighter* OwnerOf(Context& c) { return &c.owner; }
clsBuffData& BuffOf(Context& c) { return c.buff; }
int LevelOf(Context&) { return 1; }  // it knows no levels of skills

// Energy also grows untold, so a hook that takes all there is must take the most.
double EnergyOf(const SimFighter& fighter) {
  return fighter.Attributes().GetByName("MaxOp"_n).Number();
}

bool Holds(SimFighter* fighter, Id<BuffRow> buff) {
  return fighter && fighter->buffs.Has(buff.Int());
}

// ---- What a buff holds until its end

void HoldCounter(Context& c, Name counter, double value) {
  c.owner.buffs.HoldCounter(c.buff, counter, value);
}
void HoldNoHurt(Context& c) { c.owner.buffs.HoldNoHurt(c.buff); }
void HoldNoHitAct(Context& c) { c.owner.buffs.HoldNoHitAct(c.buff); }
void RaiseShield(Context& c) { c.buff.isShield = true; }

// ---- Health and energy

void LoseHp(Context& c, double amount) { c.owner.SubHp(amount); }
void GainHp(Context& c, double amount) { c.owner.AddHp(amount); }
void Die(Context& c) { c.owner.SubHp(c.owner.GetHp()); }

void GainEnergy(Context& c, double amount) {
  c.owner.Tell("c_add_op"_n, {c.owner.GetUid(), wire::Tenths(amount)});
}
void LoseEnergy(Context& c, double amount) {
  c.owner.Tell("c_sub_op"_n, {c.owner.GetUid(), wire::Tenths(amount)});
}

// ---- Other buffs

void Grant(Context& c, SimFighter* target, Id<BuffRow> buff) {
  if (target && buff.Find()) target->buffs.Add(*buff, {.CasterFid = ToObjUid(c.owner.GetUid())});
}

void TakeAway(SimFighter* target, Id<BuffRow> buff) {
  if (target) target->buffs.DelById(buff.Int());
}

void EndItself(Context& c) { c.owner.buffs.End(c.buff, BuffReason::kByHook); }

// A mark for each tenth of its health.
void PayForBloodMarks(Context& c, double amount) {
  LoseHp(c, amount);
  c.buff.bloodPaid += amount;
  const double cost = std::floor(c.owner.GetMaxHp() / 10);
  for (int mark = SkillFuncs::kFirstBloodMark;
       mark <= SkillFuncs::kLastBloodMark && c.buff.bloodPaid >= cost; ++mark) {
    if (c.owner.buffs.Has(mark)) continue;
    c.buff.bloodPaid -= cost;
    Grant(c, &c.owner, Id<BuffRow>(mark));
  }
}

Halo::OnCross HaloHooks(SimBuffs::Buff& buff, SimFighter& owner) {
  return [&buff, &owner](ObjUid uid, bool enters) {
    RunSimHook(enters ? "EventHaloEnter"_n : "EventHaloLeave"_n, buff, owner, owner.FindOther(uid));
  };
}

void CheckHalo(Context& c, bool IsEnemy, double Range, bool IsIncludeSelf) {
  c.buff.halo.Admit(c.owner.InRange({IsEnemy, Range, IsIncludeSelf}), c.buff,
                    HaloHooks(c.buff, c.owner));
}

// ---- Skills. A client can be asked for a hit phase only, and that without variables.

void HitWithSkill(Context& c, const Value& target, Id<SkillInfo> skill, const Value& /*options*/) {
  const Ref<SimFighter> given = target.Object<SimFighter>();
  const SimFighter* const caster = c.owner.FindOther(c.buff.args.CasterFid);
  (given ? *given : c.owner).TakeSkillHit(caster ? *caster : c.owner, skill.Int());
}

// So one that hits nobody but its caster does in that phase what it does at its start.
void StartSkill(Context& c, const Value& /*target*/, Id<SkillInfo> skill,
                const Value& /*options*/) {
  constexpr int kOnlyItself = 6;
  if (skill.Find() && skill->TargetCampType == kOnlyItself) {
    c.owner.TakeSkillHit(c.owner, skill.Int());
  }
}

void PassOver(const Value& /*unused*/) {}

void Context::Describe(RuleBook<Context>& book) {
  const Value nil;
  book.Member<OwnerOf>("OP");
  book.Member<&Context::TP>("TP");
  book.Member<BuffOf>("BUFF");
  book.Level<LevelOf>();
  book.Getter<&SimFighter::GetHp>("Hp");
  book.Getter<&SimFighter::GetMaxHp>("MaxHp");
  book.Getter<EnergyOf>("Op");
  book.Getter<AddedWith<&BuffArgs::TalentValue>>("TalentValue");
  book.Getter<AddedWith<&BuffArgs::DamagePercent>>("DamagePercent");
  book.Getter<AddedWith<&BuffArgs::DefenceValue>>("DefenceValue");
  book.Getter<AddedWith<&BuffArgs::AbsorbValue>>("AbsorbValue");

  for (const int number : {1, 2, 58}) book.Add<Grant>(number);
  book.Add<HoldCounter>(5);
  book.Add<TakeAway>(11);
  book.Add<HoldNoHurt>(34);
  book.Add<HoldNoHitAct>(36);
  book.Add<Holds>(49);
  book.Add<RaiseShield>(55);
  book.Add<LoseHp>(63);
  book.Add<GainHp>(64);
  book.Add<GainEnergy>(65);
  book.Add<PayForBloodMarks>(66);
  book.Add<LoseEnergy>(69);
  book.Add<CheckHalo>(77, {false});
  book.Add<EndItself>(83);
  book.Add<Die>(86);
  book.Add<StartSkill>(107, {nil});
  book.Add<HitWithSkill>(108, {nil});
  for (const int givenBackAnyway : {35, 37, 56, 78}) book.Add<PassOver>(givenBackAnyway, {nil});
  for (const int onlyOnScreen : {84, 85, 99}) book.Add<PassOver>(onlyOnScreen, {nil});
}

}  // namespace
}  // namespace SimHooks

void RunSimHook(Name hook, SimBuffs::Buff& buff, SimFighter& owner, SimFighter* TP) {
  const Value written = ALLSETTING("BUFF_CFG"_n)["BuffInfo"_n][buff.GetId()][1][hook];
  if (!written) return;
  Rule<SimHooks::Context> rule;
  try {
    rule = Rule<SimHooks::Context>(written);
  } catch (const AssertError&) {
    return;
  }
  const auto kept = buff.shared_from_this();
  SimHooks::Context context{owner, buff, TP};
  Guarded([&] { rule(context); });
}

void EndSimHalo(SimBuffs::Buff& buff, SimFighter& owner) {
  buff.halo.Admit({}, buff, SimHooks::HaloHooks(buff, owner));
}

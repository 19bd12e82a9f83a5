#include "combat/buff/buffContext.h"

#include "base/guarded.h"
#include "base/rule/ruleBook.h"
#include "combat/buff/buffMgr.h"
#include "combat/buff/checks.h"
#include "combat/buff/effects/buffEffects.h"
#include "combat/fighter/fighter.h"

namespace {

clsBaseFighter* ActorOf(BuffContext& context) { return context.OP; }
clsBaseFighter* ActedOnOf(BuffContext& context) { return context.TP; }
clsBaseFighter& OwnerOf(BuffContext& context) { return context.owner; }
clsBuffData& BuffOf(BuffContext& context) { return context.BUFF; }
int BuffLevelOf(BuffContext& context) { return context.BUFF.GetLevel(); }

template <class Context>
void DescribeNames(RuleBook<Context>& book) {
  book.template Member<ActorOf>("OP");
  book.template Member<ActedOnOf>("TP");
  book.template Member<OwnerOf>("OWNER");
  book.template Member<BuffOf>("BUFF");
  book.template Level<BuffLevelOf>();

  book.template Getter<&clsBuffData::GetId>("Id");
  book.template Getter<&clsBuffData::Pid>("Pid");
  book.template Getter<&clsBuffData::GetLevel>("Level");
  book.template Getter<&clsBuffData::GetLife>("Life");
  book.template Getter<&clsBuffData::GetMergeCount>("MergeCount");
  book.template Getter<&clsBuffData::DestroyReason>("DestroyReason");
  book.template Getter<&clsBuffData::m_Result>("m_Result");
  book.template Getter<&clsBuffData::m_BuffValue>("m_BuffValue");
  book.template Getter<&clsBuffData::m_LinkTargetDisSaq>("m_LinkTargetDisSaq");

  book.template Getter<AddedWith<&BuffArgs::CasterFid>>("CasterFid");
  book.template Getter<AddedWith<&BuffArgs::Param1>>("Param1");
  book.template Getter<AddedWith<&BuffArgs::Param2>>("Param2");
  book.template Getter<AddedWith<&BuffArgs::Param3>>("Param3");
  book.template Getter<AddedWith<&BuffArgs::Param4>>("Param4");
  book.template Getter<AddedWith<&BuffArgs::Param5>>("Param5");
  book.template Getter<AddedWith<&BuffArgs::ObjList>>("ObjList");
  book.template Getter<AddedWith<&BuffArgs::TalentValue>>("TalentValue");
  book.template Getter<AddedWith<&BuffArgs::ExtraArgs>>("ExtraArgs");
  book.template Getter<AddedWith<&BuffArgs::DamagePercent>>("DamagePercent");
  book.template Getter<AddedWith<&BuffArgs::DefenceValue>>("DefenceValue");
  book.template Getter<AddedWith<&BuffArgs::DefencePercent>>("DefencePercent");
  book.template Getter<AddedWith<&BuffArgs::AbsorbValue>>("AbsorbValue");
}

}  // namespace

void BuffContext::Describe(RuleBook<BuffContext>& book) {
  DescribeNames(book);

  using namespace BuffEffects;
  AddGrantEffects(book);
  AddHealthEffects(book);
  AddHitEffects(book);
  AddControlEffects(book);
  AddReachEffects(book);
  AddSkillEffects(book);
  AddLookEffects(book);
  AddQueryEffects(book);
}

void BuffCheckContext::Describe(RuleBook<BuffCheckContext>& book) {
  DescribeNames(book);
  AddBuffChecks(book);
}

clsBuffObj* BuffContext::Decided() const {
  auto* const itself = dynamic_cast<clsBuffObj*>(&BUFF);
  return itself ? itself : owner.GetBuffMgr().GetBuffByPid(BUFF.Pid);
}

clsBaseFighter* BuffContext::Caster() const { return FindFighter(BUFF.args.CasterFid); }

void RunHook(const BuffHook& hook, clsBuffData& buff, clsBaseFighter& owner, clsBaseFighter* TP) {
  if (!hook) return;
  const auto kept = buff.shared_from_this();
  BuffContext context{{.OP = &owner, .TP = TP}, buff, owner};
  Guarded([&] { hook(context); });
}

bool PassesTrigger(const BuffContext& context) {
  const Rule<BuffCheckContext>& trigger = context.BUFF.level.EventTrigger;
  BuffCheckContext check{context};
  bool passes = !trigger;
  if (trigger) Guarded([&] { passes = trigger.Holds(check); });
  return passes;
}

void OfferEvent(clsBuffData& buff, clsBaseFighter& owner, const BuffOccasion& occasion, double now,
                int roll) {
  if (!buff.row.Listens(occasion.event) || buff.IsEnding()) return;
  if (roll > std::min(buff.row.Probability, buff.level.Probability)) return;
  if (!buff.OnCheckCoolTime(now)) return;

  const auto kept = buff.shared_from_this();
  BuffContext context{occasion, buff, owner};
  if (!PassesTrigger(context) || !buff.level.EffectTrigger) return;
  buff.LastTime = now;  // first, for the effect may bring the same event again
  Guarded([&] {
    const bool isTrue = buff.level.EffectTrigger(context) == Value(true);
    if (occasion.isWaived) *occasion.isWaived |= isTrue;
  });
  buff.Event.reset();
}

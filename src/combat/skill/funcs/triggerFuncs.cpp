// Effect functions that run the phases of other skills: now, later, again and again, or on hits.

#include "base/battleClock.h"
#include "base/debugPrint.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/funcs/acting.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "record/userMgr.h"

namespace SkillFuncs {
namespace {

void CopyVariables(const Value& from, const Value& to) {
  if (!to.IsTable()) return;
  for (const auto& [key, value] : from) to.AsTable().Set(key, value);
}

void RunPhaseNow(SkillContext& context, Id<SkillInfo> skill, SkillPhase phase,
                 Value CopyValueCache) {
  if (!skill.Find()) return;
  CopyVariables(CopyValueCache, context.Hit.ValueCache);
  if (phase <= SkillPhase::End) skill->Run(phase, context.Attacker, context.Hitter, context.Hit);
}

void RunAfterWindUp(SkillContext& context, double QianYaoTime, Id<SkillInfo> skill,
                    Value CopyValueCache) {
  clsBaseFighter& caster = context.Attacker;
  const int cast = caster.casting.m_CastNumber;
  if (!skill.Find()) return XDEBUG("combat"_n, "[WARNING-前摇技能效果]未知技能", skill.Int());
  if (!caster.casting.IsStillIn(cast)) {
    return XDEBUG("combat"_n, "[WARNING-前摇技能效果]并未处在技能施放状态", skill.Int());
  }
  const Ref<clsBaseFighter> hitter = &context.Hitter;
  const Value variables = context.Hit.ValueCache;
  caster.Delay(QianYaoTime / 1000, [&caster, cast, hitter, skill, variables, CopyValueCache] {
    if (!caster.casting.IsStillIn(cast) || !hitter) return;
    caster.casting.m_LastSkillReleaseTime = battleClock().NowMs();
    CopyVariables(CopyValueCache, variables);
    HitInfo hit;
    hit.IsInReleaseStep = true;
    hit.ValueCache = variables;
    skill->Run(SkillPhase::Attack, caster, *hitter, hit);
  });
}

bool IsAfterWindUp(SkillContext& context) { return context.Hit.IsInReleaseStep; }

void PublishEvent(SkillContext& context, Name EventName, Value EventArgs, double DelayFrame) {
  if (!EventArgs.IsTable()) EventArgs = EventArgs.IsNothing() ? Table() : Table::List({EventArgs});
  ActAfter(context.Attacker, DelayFrame,
           [EventName, EventArgs] { UserMgr().DispatchEvent(EventName, {EventArgs}); });
}

// A count below 0 takes that many runs away.
void RunPeriodically(clsBaseFighter* Target, Id<SkillInfo> skill, int LoopCount, double LoopInv,
                     Value FuncName, Value SkillParam) {
  if (!Target) return;
  if (LoopCount < 0) return Target->passives.RemoveSkillOnUpdate(skill.Int(), -LoopCount);
  Target->passives.AddSkillOnUpdate(skill.Int(), LoopCount, LoopInv, FuncName.AsName(), SkillParam);
}

void RunOnHits(clsBaseFighter* Target, Id<SkillInfo> skill, Value SkillParam,
               const OneOrList<int>& OnAttackId, double TriggerChance, double SkillCd,
               const Value& IsEnable) {
  if (!Target) return;
  const bool isOn = IsEnable && IsEnable != 0;  // a 0 that is worked out switches it off too
  Target->passives.EnableSkillOnLocalAttack(
      {skill.Int(), SkillParam, OnAttackId, TriggerChance, SkillCd, isOn});
}

void QueueTalent(SkillContext& context, Id<SkillInfo> skill, int SkillLv, Name FuncName,
                 Name Reason) {
  context.Attacker.passives.AddSkillOnInitGift(skill.Int(), SkillLv, FuncName, Reason);
}

void RunQueuedTalents(SkillContext& context) { context.Attacker.passives.DoSkillOnInitGift(); }

}  // namespace

void AddTriggerFuncs(RuleBook<SkillContext>& book) {
  book.Add<RunPhaseNow>("触发技能效果", {Value()});
  book.Add<RunAfterWindUp>("前摇技能效果", {Value()});
  book.Add<IsAfterWindUp>("是否前摇结束");
  book.Add<PublishEvent>("发布事件", {Value(), 0});
  book.Add<RunPeriodically>("自动触发技能", {0, 1, Value(), Value()});
  book.Add<RunOnHits>("击中敌人时触发", {Value(), 0, 100, 0, true});
  book.Add<QueueTalent>("AddSkillOnInitGift", {1, "", ""});
  book.Add<RunQueuedTalents>("DoSkillOnInitGift");
}

}  // namespace SkillFuncs

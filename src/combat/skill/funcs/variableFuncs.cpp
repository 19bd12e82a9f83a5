// What a skill remembers between its phases, and the gates that let it act only now and then.

#include "base/battleClock.h"
#include "base/client.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRules.h"
#include "combat/skill/funcs/skillFuncs.h"

namespace SkillFuncs {
namespace {

bool StoreVariable(const Value& variables, const Value& Key, const Value& value,
                   std::optional<double> PlusValue) {
  if (!variables.IsTable()) return false;
  if (PlusValue && !value.IsNumber()) {
    variables.AsTable().Set(Key, variables[Key].Number() + *PlusValue);
  } else {
    variables.AsTable().Set(Key, value ? value : Value(0));
  }
  return true;
}

Value StoredVariable(const Value& variables, const Value& Key) {
  return variables[Key] ? variables[Key] : Value(0);
}

bool SetVariable(SkillContext& context, Value Key, Value value, std::optional<double> PlusValue) {
  return StoreVariable(context.Hit.ValueCache, Key, value, PlusValue);
}

Value GetVariable(SkillContext& context, Value Key) {
  return StoredVariable(context.Hit.ValueCache, Key);
}

bool SetCastVariable(SkillContext& context, Value Key, Value value,
                     std::optional<double> PlusValue) {
  return StoreVariable(context.Attacker.casting.m_CurSkillValueCache, Key, value, PlusValue);
}

Value GetCastVariable(SkillContext& context, Value Key) {
  return StoredVariable(context.Attacker.casting.m_CurSkillValueCache, Key);
}

bool IsFirstTime(SkillContext& context, Value TriggerKey) {
  const Value& variables = context.Hit.ValueCache;
  if (!variables.IsTable() || variables["OnceCache"_n][TriggerKey]) return false;
  Table used = variables["OnceCache"_n].AsTable();
  used.Set(TriggerKey, true);
  variables.AsTable().Set("OnceCache"_n, used);
  return true;
}

bool IsWithinCount(SkillContext& context, double LimitNum) {
  const Value& variables = context.Hit.ValueCache;
  return variables["TriggerCount"_n].Number() < LimitNum &&
         StoreVariable(variables, "TriggerCount"_n, {}, 1);
}

// An entry is a value, or { value, weight }.
Value DrawByWeight(Table ValueList) {
  double sum = 0;
  for (const auto& [place, entry] : ValueList) sum += entry[2].Number(1);
  if (sum < 1) return 0;
  double drawn = host().time.Random(1, Value(sum).Int());
  for (const auto& [place, entry] : ValueList) {
    drawn -= entry[2].Number(1);
    if (drawn <= 0) return entry[2].IsNumber() ? entry[1] : entry;
  }
  return 0;
}

bool IsSpecialEffectReady(clsBaseFighter* Target, Value Key, double CdTime, bool IsUpdate) {
  if (!Target) return false;
  auto& lastUses = Target->casting.m_ExLastUseTime;
  const double now = battleClock().GetTime();
  if (lastUses.contains(Key) && lastUses[Key] + CdTime >= now) return false;
  if (IsUpdate) lastUses[Key] = now;
  return true;
}

}  // namespace

void AddVariableFuncs(RuleBook<SkillContext>& book) {
  book.Add<SetVariable>("设置变量", {Value(), Value()});
  book.Add<GetVariable>("读取变量");
  book.Add<SetCastVariable>("设置当前技能变量", {Value(), Value()});
  book.Add<GetCastVariable>("读取当前技能变量");

  book.Add<IsFirstTime>("只触发一次", {1});
  book.Add<IsWithinCount>("触发次数限制");
  book.Add<RollsUnder>("概率");
  book.Add<DrawByWeight>("概率取值");
  book.Add<IsSpecialEffectReady>("是否特殊效果冷却", {false});
}

}  // namespace SkillFuncs

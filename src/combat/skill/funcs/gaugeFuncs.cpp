// Numbers that a skill keeps in a buff, and buffs that it switches on and off.

#include <algorithm>

#include "base/rule/ruleBook.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/funcs/buffFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"

namespace SkillFuncs {
namespace {

// Without a name, its gauge.
double ValueOfBuff(clsBaseFighter* Target, int BuffId, Name GetName) {
  const clsBuffObj* const buff = Target ? Target->GetBuffMgr().GetBuffById(BuffId) : nullptr;
  if (!buff) return 0;
  const BuffArgs& args = buff->args;
  const std::pair<Name, Value> values[] = {
      {Name(), args.Param4},
      {"Param2"_n, args.Param2},
      {"Param3"_n, args.Param3},
      {"Param4"_n, args.Param4},
      {"Param5"_n, args.Param5},
      {"Param6"_n, args.Param6},
      {"Level"_n, buff->GetLevel()},
      {"Life"_n, buff->GetLife().value_or(0)},
      {"MergeCount"_n, args.MergeCount},
      {"CasterFid"_n, args.CasterFid},
      {"TalentValue"_n, args.TalentValue},
      {"DamagePercent"_n, args.DamagePercent},
      {"DefenceValue"_n, args.DefenceValue},
      {"DefencePercent"_n, args.DefencePercent},
      {"AbsorbValue"_n, args.AbsorbValue},
  };
  for (const auto& [name, value] : values) {
    if (name == GetName) return ParamNumber(value).value_or(0);
  }
  return 0;
}

void ChangeGauge(SkillContext& context, clsBaseFighter* Target, int BuffId, double ChangeValue,
                 double MaxLimit) {
  if (!Target) return;
  const double sum = ValueOfBuff(Target, BuffId, {}) + ChangeValue;
  const Table gauge{{"Param4"_n, std::max(std::min(sum, MaxLimit), 0.0)}, {"Param5"_n, MaxLimit}};
  AddBuff(context, *Target, BuffId, gauge);
  // One that has only been stacked has kept its old values.
  if (clsBuffObj* const buff = Target->GetBuffMgr().GetBuffById(BuffId)) buff->args.Take(gauge);
}

// An entry of these lists is an id, or { id, values }.
int ListedBuffId(const Value& entry) { return (entry.IsTable() ? entry[1] : entry).Int(); }

// Adds the extra buffs. While the first of ExBuffList lasts, the same call again takes them away.
std::optional<bool> ToggleExtraBuffs(SkillContext& context, int BuffId, Value /*BuffList*/,
                                     Table ExBuffList, Table ExAddBuffList) {
  clsBaseFighter& caster = context.Attacker;
  const bool isOn =
      caster.casting.m_LanYuLastSkill == BuffId && caster.HasBuff(ListedBuffId(ExBuffList[1]));
  caster.casting.m_LanYuLastSkill = isOn ? 0 : BuffId;

  const int listed = static_cast<int>(ExAddBuffList.Count());
  if (isOn) {
    for (int i = 1; i <= listed; ++i) DelBuff(caster, ListedBuffId(ExAddBuffList[i]));
    return {};
  }
  for (int i = 1; i <= std::min(ExAddBuffList["num"_n].Int(listed), listed); ++i) {
    AddBuff(context, caster, ListedBuffId(ExAddBuffList[i]), ExAddBuffList[i][2]);
  }
  return true;
}

}  // namespace

void AddGaugeFuncs(RuleBook<SkillContext>& book) {
  book.Add<ValueOfBuff>("获取buff值", {""});
  book.Add<ChangeGauge>("改变buff值", {100});
  book.Add<ToggleExtraBuffs>("岚羽专用");
}

}  // namespace SkillFuncs

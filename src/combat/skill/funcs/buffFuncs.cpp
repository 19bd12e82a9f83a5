/*
 * Lets skill tables add, delete and query buffs, and runs the taunt and the blood marks on top of
 * that. AddBuffFuncs ties the table names to the functions. Adds go through AddBuff, which turns
 * away the dead and the immune, fills in the arguments and calls the target's buff manager at once
 * or from a timer. The functions for tables take a target pointer that may be null and test it,
 * because AddBuff and DelBuff need a real fighter. What has to last between casts, such as the
 * blood tally and charge, is kept in the attacker's casting state.
 */
#include "combat/skill/funcs/buffFuncs.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"

namespace SkillFuncs {
namespace {

// One immune category is enough to refuse the whole buff, and the log names the first that
// matched. A row without categories is never refused.
bool IsImmuneTo(const clsBaseFighter& Target, const BuffRow& row) {
  for (const Name category : row.Category) {
    if (!Target.immunity.IsImmuneFromBuff(category)) continue;
    host().app.Log("[加buff]目标免疫 buff_" + std::to_string(row.id) + ", 类别:" + category.Str());
    return true;
  }
  return false;
}

// The camp is judged from the side of `fighter`, by asking it about each fighter on the roster.
template <class Visit>
void ForCampOf(const clsBaseFighter& fighter, TargetType TargetCamp, Visit visit) {
  roster().ForEach([&](clsBaseFighter& other) {
    if (fighter.IsAvailableTarget(TargetCamp, &other)) visit(other);
  });
}

// ---- Adding and deleting

void AddBuffTo(SkillContext& context, clsBaseFighter* Target, Id<BuffRow> buff,
               const BuffValues& values, std::optional<double> DelayTime) {
  if (Target) AddBuff(context, *Target, buff.Int(), values, DelayTime);
}

void DelBuffFrom(clsBaseFighter* Target, Id<BuffRow> buff) {
  if (Target) DelBuff(*Target, buff.Int());
}

// A delayed add makes one timer on each target. The timer key holds no target, which does no harm
// as every fighter is asked to keep its own.
void AddBuffToCamp(SkillContext& context, TargetType TargetCamp, Id<BuffRow> buff,
                   const BuffValues& values, std::optional<double> Delay) {
  ForCampOf(context.Attacker, TargetCamp,
            [&](clsBaseFighter& other) { AddBuff(context, other, buff.Int(), values, Delay); });
}

void DelBuffFromCamp(SkillContext& context, TargetType TargetCamp, Id<BuffRow> buff) {
  ForCampOf(context.Attacker, TargetCamp,
            [&](clsBaseFighter& other) { DelBuff(other, buff.Int()); });
}

void Dispel(clsBaseFighter* Target, int DisperseType, Name DisperseValue) {
  // The numbers come from the tables: 1, 2 and 3. Any other number deletes nothing.
  enum { kByName = 1, kByCategory, kByKind };
  if (!Target) return;
  const Name reason = "驱散删除"_n;
  clsBuffMgr& buffs = Target->GetBuffMgr();
  if (DisperseType == kByName) buffs.DelBuffByName(reason, DisperseValue);
  if (DisperseType == kByCategory) buffs.DelBuffByCategory(reason, DisperseValue);
  if (DisperseType == kByKind) {
    // The text is read as a kind only in this case, since for the other two it is a plain name.
    buffs.DelBuffByBuffType(reason, ReadAs<BuffKind>(DisperseValue, "驱散buff"));
  }
}

// ---- Asking

bool HasAnyBuff(clsBaseFighter* Target, const OneOrList<Id<BuffRow>>& BuffIds) {
  // A null target and an empty list both give false.
  return Target && std::ranges::any_of(BuffIds, [&](const Id<BuffRow>& buff) {
           return Target->HasBuff(buff.Int());
         });
}

clsBuffData* FindBuff(clsBaseFighter* Target, Id<BuffRow> buff) {
  return Target ? Target->GetBuffMgr().GetBuffById(buff.Int()) : nullptr;
}

int CountStacks(clsBaseFighter* Target, Id<BuffRow> buff) {
  return Target ? Target->GetBuffMgr().GetBuffMergeCountById(buff.Int()) : 0;
}

// Levels count from 1. An unknown buff, a level outside the row's list and a level without a life
// all give 0.
double LifeOfBuff(Id<BuffRow> buff, int BuffLevel) {
  const BuffRow* const row = buff.Find();
  if (!row || BuffLevel < 1 || BuffLevel > std::ssize(row->levels)) return 0;
  return row->AtLevel(BuffLevel).Life.value_or(0);
}

double SumByBuffs(clsBaseFighter* Target,
                  const OneOrList<std::pair<Id<BuffRow>, double>>& BuffList) {
  double sum = 0;
  for (const auto& [buff, value] : BuffList) {
    // A buff adds its value once, however many stacks it has, but a buff listed twice adds both
    // values.
    if (Target && Target->HasBuff(buff.Int())) sum += value;
  }
  return sum;
}

// ---- Values kept in a buff

Value ValueOfBuff(clsBaseFighter* Target, Id<BuffRow> buff, Name GetName) {
  clsBuffData* const held = FindBuff(Target, buff);
  // A buff that is not there reads as 0, which is why ChangeValueOfBuff can start from nothing.
  if (!held) return 0;
  const BuffArgs& args = held->args;
  // Param4 and Param5 may hold something other than a number, and then read as 0. So does a name
  // that is not in this list.
  const std::pair<Name, Value> values[] = {{"Param1"_n, args.Param1},
                                           {"Param2"_n, args.Param2},
                                           {"Param3"_n, args.Param3},
                                           {"Param4"_n, ParamNumber(args.Param4).value_or(0)},
                                           {"Param5"_n, ParamNumber(args.Param5).value_or(0)},
                                           {"Life"_n, held->GetLife().value_or(0)},
                                           {"Level"_n, held->GetLevel()},
                                           {"MergeCount"_n, args.MergeCount},
                                           {"AbsorbValue"_n, args.AbsorbValue},
                                           {"TalentValue"_n, args.TalentValue},
                                           {"DamagePercent"_n, args.DamagePercent}};
  for (const auto& [name, value] : values) {
    if (name == GetName) return value;
  }
  return 0;
}

void ChangeValueOfBuff(SkillContext& context, clsBaseFighter* Target, Id<BuffRow> buff,
                       double ChangeValue, double MaxLimit) {
  // The sum is kept between 0 and the limit: 30 plus 80 with limit 100 gives 100, and 30 minus 50
  // gives 0. It is stored by adding the buff again with new values, so the tests in AddBuff apply
  // to the change as well.
  const double sum = ValueOfBuff(Target, buff, "Param4"_n).Number() + ChangeValue;
  AddBuffTo(context, Target, buff,
            {Table{{"Param4", std::min(std::max(sum, 0.0), MaxLimit)}, {"Param5", MaxLimit}}}, {});
}

// An entry of the lists is a buff id, or { id, values }.
bool ToggleExtraBuffs(SkillContext& context, Id<BuffRow> buff, const Value& /*BuffList*/,
                      const Value& ExBuffList, const Value& ExAddBuffList) {
  const auto idOf = [](const Value& entry) { return (entry.IsTable() ? entry[1] : entry).Int(); };
  clsBaseFighter& caster = context.Attacker;
  // Deletes only if the caster still has the first buff of ExBuffList and the last toggle was an
  // add for this same buff. Otherwise it adds.
  const bool adds =
      !caster.HasBuff(idOf(ExBuffList[1])) || caster.casting.m_YuKeLastSkill != buff.Int();
  caster.casting.m_YuKeLastSkill = adds ? buff.Int() : 0;

  const int listed = static_cast<int>(ExAddBuffList.AsTable().Count());
  // An add stops at "num" if that is given, while a delete goes through the whole list. With 4
  // entries and num 2, entries 1 and 2 are added, but 1 to 4 are deleted.
  for (int i = 1; i <= (adds ? ExAddBuffList["num"_n].Int(listed) : listed); ++i) {
    const Value& entry = ExAddBuffList[i];
    adds ? AddBuff(context, caster, idOf(entry), entry[2]) : DelBuff(caster, idOf(entry));
  }
  return adds;
}

double ConfinedDamage(SkillContext& context) {
  const clsCombatDataComp* const sums = CombatDataOf(&context.Attacker);
  return sums ? sums->GetConfineHurt() : 0;
}

// ---- The taunt

// False if it goes on with its skill.
bool BreakOffForTaunt(clsBaseFighter& fighter) {
  clsMonsterAi* const ai = fighter.GetAiMgr();
  // Without an AI, or outside the skill state, there is nothing to break off and the taunt may go
  // ahead.
  if (!ai || fighter.GetState() != ActState::Skill) return true;
  if (!ai->GetCurSkill() || ai->GetCurSkill()->row.IsCanNotInterrupt) return false;
  // A skill still winding up and one already running are stopped by different calls.
  fighter.windUp.IsPreparing() ? ai->InterruptPrepareSkill() : ai->InterruptCurSkill();
  return true;
}

void TauntHitter(SkillContext& context) {
  constexpr int kTaunted = 10012, kTaunting = 10013;
  clsBaseFighter& hitter = context.Hitter;
  // The order matters: BreakOffForTaunt interrupts the skill as it answers, so a fighter exempt
  // from taunts has to be sorted out first.
  if (hitter.GetNotTaunt() || !BreakOffForTaunt(hitter)) return;
  // The state is read again here, as the interruption may have changed it. The turn speed is
  // raised just for this one turn and then put back, or the fighter would keep turning that fast.
  if (hitter.GetState() == ActState::Idle) {
    const double usual = hitter.GetRotateSpeed();
    hitter.SetRotateSpeed(2 * Const::PI);
    hitter.turning.FaceTo(context.Attacker);
    hitter.SetRotateSpeed(usual);
  }
  AddBuff(context, hitter, kTaunted);
  AddBuff(context, context.Attacker, kTaunting);
}

// ---- Blood marks

void DelBloodMarks(SkillContext& context) {
  for (int mark = kFirstBloodMark; mark <= kLastBloodMark; ++mark) DelBuff(context.Hitter, mark);
  context.Attacker.casting.m_MoXueDamageTaken = 0;
}

double ChargeBlood(SkillContext& context, double ChargeNum, double MaxNum) {
  double& charge = context.Attacker.casting.m_MoXueChargeNum;
  // A change of 0 only reads the charge, so a call without arguments is a query. A charge of 90
  // plus 20 with a maximum of 100 becomes 100.
  if (ChargeNum != 0) charge = std::min(MaxNum, std::max(0.0, charge + ChargeNum));
  return charge;
}

}  // namespace

void AddBuff(SkillContext& context, clsBaseFighter& Target, int BuffId, const Value& values,
             std::optional<double> DelayTime) {
  const BuffRow* const row = BuffRow::kTable.Find(BuffId);
  // These tests are made once, at the call. A delayed add goes straight to the buff manager when
  // its timer fires.
  if (!row || Target.IsDead() || IsImmuneTo(Target, *row)) return;

  const int SkillId = context.Skill.SkillId;
  BuffArgs args{.CasterFid = context.Attacker.GetObjUid(),
                .Param1 = Target.IsPlayer() ? "Skill"_n : "AISkill"_n,
                .Param2 = Target.GetUid(),
                .Param3 = SkillId != 0 ? Value(SkillId) : Value(),
                .SkillId = SkillId};
  // This has to come after the defaults above, so that the caller's keys can replace them.
  args.Take(values);
  // Only a missing delay means at once; a delay of 0 still goes through the timer.
  if (!DelayTime) {
    Target.GetBuffMgr().AddBuff(BuffId, std::move(args));
    return;
  }
  // The key names skill and buff, so adds of one buff by two skills can wait side by side.
  const std::string key = "SkillBuff_" + std::to_string(SkillId) + '_' + std::to_string(BuffId);
  Target.RemoveTimer(key);
  Target.CreateTimer(key, *DelayTime, false,
                     [&Target, BuffId, args] { Target.GetBuffMgr().AddBuff(BuffId, args); });
}

void DelBuff(clsBaseFighter& Target, int BuffId) {
  Target.GetBuffMgr().DelBuffById(BuffReason::kAsked, BuffId);
}

void GainBloodMarks(SkillContext& context, double SubHpNum, int AddCount) {
  clsBaseFighter& attacker = context.Attacker;
  double& paid = attacker.casting.m_MoXueDamageTaken;
  if (SubHpNum > 0) {
    TakeHp(context, SubHpNum);
    paid += SubHpNum;
  }
  // The price of a mark is a tenth of maximum health, rounded down. With a maximum of 1000 and 250
  // paid, two marks are due and 50 stays in the tally for the next call. A maximum below 10 makes
  // the price 0, and then health buys no marks.
  if (const double cost = std::floor(attacker.GetMaxHp() * 0.1); cost > 0 && cost <= paid) {
    const double marks = std::floor(paid * 10 / attacker.GetMaxHp());
    paid -= marks * cost;
    AddCount += static_cast<int>(marks);
  }
  // Fills the free ids from the lowest up. There are ten of them, and marks beyond that are
  // dropped.
  for (int mark = kFirstBloodMark; mark <= kLastBloodMark && AddCount > 0; ++mark) {
    if (attacker.HasBuff(mark)) continue;
    AddBuff(context, attacker, mark);
    --AddCount;
  }
}

void AddBuffFuncs(RuleBook<SkillContext>& book) {
  const Value nil;
  book.Add<AddBuffTo>("加buff", {nil, nil});
  book.Add<DelBuffFrom>("删buff");
  book.Add<AddBuffToCamp>("群体加buff", {nil, nil});
  book.Add<DelBuffFromCamp>("群体删buff");
  book.Add<Dispel>("驱散buff");
  book.Add<HasAnyBuff>("是否有buff");
  book.Add<FindBuff>("获取buff");
  book.Add<CountStacks>("当前buff层数");
  book.Add<LifeOfBuff>("获取buff生命周期", {1});
  book.Add<SumByBuffs>("Buff加值");
  book.Add<ValueOfBuff>("获取buff值", {"Param4"});
  book.Add<ChangeValueOfBuff>("改变buff值", {100});
  book.Add<ToggleExtraBuffs>("羽客专用");
  book.Add<ConfinedDamage>("获取buff时间内伤害值");
  book.Add<TauntHitter>("嘲讽");
  book.Add<GainBloodMarks>("魔血", {0, 0});
  book.Add<DelBloodMarks>("删除所有魔血");
  book.Add<ChargeBlood>("魔血充能", {0, 100});

  // These make the fields of the buff that 获取buff returns readable by name in the tables.
  book.Getter<&clsBuffData::GetLife>("Life");
  book.Getter<&clsBuffData::GetLevel>("Level");
  book.Getter<&clsBuffData::GetMergeCount>("MergeCount");
  book.Getter<&clsBuffData::Pid>("Pid");
}

}  // namespace SkillFuncs

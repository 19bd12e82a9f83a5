#include "combat/skill/funcs/coolDownFuncs.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/combatConst.h"
#include "base/rule/ruleBook.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/hit/damageRules.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillButtons.h"
#include "screen/render/effectRow.h"

namespace SkillFuncs {
namespace {

clsCoolDownComp* CoolDownsOf(SkillContext& context) {
  return context.Attacker.GetCompObj<clsCoolDownComp>();
}

// While it lasts, the cast counts as one from that slot.
class PressedSlot {
 public:
  PressedSlot(Casting& casting, SkillSlot slot)
      : m_Button(casting.m_PressSlotBtnName), m_Before(std::exchange(m_Button, ButtonOf(slot))) {}
  ~PressedSlot() { m_Button = m_Before; }

 private:
  Name& m_Button;
  const Name m_Before;
};

void TryQuickEvade(clsBaseFighter& caster, CoolDownRequest& request) {
  constexpr double kQuickTime = 0.5;
  constexpr int kQuickEffect = 52302;
  if (request.CDType != CoolDownType::NORMAL_CD || request.CDTime <= kQuickTime) return;
  if (caster.casting.m_QuickEvade <= 0 || !RollsUnder(caster.casting.m_QuickEvade)) return;
  request.CDTime = kQuickTime;
  if (EffectRow::kTable.Find(kQuickEffect))
    caster.PlayEffect(kQuickEffect, {.SocketName = "base"_n});
}

void BookCoolDown(clsBaseFighter& caster, const SkillInfo& skill, CoolDownRequest request) {
  constexpr int kHasteBuff = 925;  // takes a second off long cooldowns
  constexpr double kLongCoolDown = 6;
  if (DEBUG_FLAG().NOSKILLCD) return;
  if (skill.SkillType == SkillInfo::kDodge) TryQuickEvade(caster, request);
  caster.casting.m_LastSkillTime[skill.SkillId] = battleClock().GetTime();

  auto* const coolDowns = caster.GetCompObj<clsCoolDownComp>();
  const Name button = caster.casting.m_PressSlotBtnName;
  if (!coolDowns || button.Empty()) return;
  coolDowns->SkillCoolDown(skill.OriginId(), request, button);
  if (request.CDTime >= kLongCoolDown && caster.HasBuff(kHasteBuff)) {
    coolDowns->SubCoolDown(skill.OriginId(), 1);
  }
}

void StartCoolDown(SkillContext& context, CoolDownType CDType, double CDTime, int CDCount,
                   int RefreshTimes, double LimitTime) {
  BookCoolDown(context.Attacker, context.Skill, {CDType, CDTime, CDCount, RefreshTimes, LimitTime});
}

void StartCoolDownOf(SkillContext& context, Id<SkillInfo> skill, CoolDownType CDType, double CDTime,
                     int CDCount, int RefreshTimes, double LimitTime) {
  CoolDownSlot(context.Attacker, skill.Int(), {CDType, CDTime, CDCount, RefreshTimes, LimitTime});
}

void GiveCharges(SkillContext& context, int SkillId, int AddCount, bool IgnoreMaxLimit) {
  if (auto* const coolDowns = CoolDownsOf(context)) {
    coolDowns->AddCharge(SkillId, AddCount, IgnoreMaxLimit);
  }
}

std::optional<bool> IsCoolingDown(SkillContext& context, int SkillId) {
  const auto* const coolDowns = CoolDownsOf(context);
  return coolDowns ? std::optional(coolDowns->IsInCoolDown(SkillId)) : std::nullopt;
}

void ShowCharges(Name BtnName, int Count) { skillButtons().SkillCoolDownCount(BtnName, Count); }

void ClearCoolDowns(SkillContext& context, const OneOrList<int>& SkillIds) {
  if (auto* const coolDowns = CoolDownsOf(context)) {
    for (const int SkillId : SkillIds) coolDowns->RemoveCoolDown(SkillId);
  }
  for (auto& [SkillId, time] : context.Attacker.casting.m_LastSkillTime) time = 0;
}

double CurrentEnergy(SkillContext& context) { return context.Attacker.GetOp(); }
double MostEnergy(SkillContext& context) { return context.Attacker.GetMaxOp(); }
double EnergyBeforePaying(SkillContext& context) { return context.Attacker.casting.m_LastOpValue; }
bool HasEnergy(SkillContext& context, double needed) { return needed <= context.Attacker.GetOp(); }
void GainEnergy(SkillContext& context, double amount) { context.Attacker.health.AddOp(amount); }

}  // namespace

void CoolDownSlot(clsBaseFighter& caster, int SkillId, const CoolDownRequest& request) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  const std::optional<SkillSlot> slot = SkillSlotRow::Of(caster.GetUseMid()).SlotOf(SkillId);
  if (!skill || !slot) return;
  const PressedSlot pressed(caster.casting, *slot);
  BookCoolDown(caster, *skill, request);
}

void RunCoolDownPhase(SkillContext& context, int SkillId) {
  clsBaseFighter& caster = context.Attacker;
  if (!caster.IsHero() || caster.casting.m_PressSlotBtnName.Empty()) return;
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  const std::optional<SkillSlot> slot = SkillSlotRow::Of(caster.GetUseMid()).SlotOf(SkillId);
  if (!skill || !slot) return;
  const PressedSlot pressed(caster.casting, *slot);
  skill->RunOn(SkillPhase::CoolDown, caster, caster.casting.m_CurSkillValueCache);
}

void ShortenCoolDown(SkillContext& context, int SkillId, double SubTime) {
  if (auto* const coolDowns = CoolDownsOf(context)) {
    coolDowns->SubCoolDown(SkillId, SubTime * std::max(0.0, 1 - context.Attacker.GetCd()));
  }
}

double SpendEnergy(SkillContext& context, double amount) {
  clsBaseFighter& caster = context.Attacker;
  caster.casting.m_LastOpValue = caster.GetOp();
  const double taken = std::min(amount, caster.GetOp());
  if (taken <= 0) return 0;
  if (!caster.GetBuffDataMgr().OnProcessConsume()) caster.health.SubOp(taken);
  return taken;
}

void AddCoolDownFuncs(RuleBook<SkillContext>& book) {
  book.Add<StartCoolDown>("进入冷却", {2, 0, 0});
  book.Add<StartCoolDownOf>("指定技能进入冷却", {2, 0, 0});
  book.Add<RunCoolDownPhase>("技能冷却");
  book.Add<ShortenCoolDown>("减少冷却");
  book.Add<GiveCharges>("增加充能", {false});
  book.Add<IsCoolingDown>("是否在冷却中");
  book.Add<ShowCharges>("初始充能冷却次数");
  book.Add<ClearCoolDowns>("清除冷却信息");

  book.Add<CurrentEnergy>("当前能量");
  book.Add<MostEnergy>("最大能量");
  book.Add<EnergyBeforePaying>("使用前能量");
  book.Add<HasEnergy>("检查能量");
  book.Add<SpendEnergy>("扣除能量");
  book.Add<GainEnergy>("添加能量");
}

}  // namespace SkillFuncs

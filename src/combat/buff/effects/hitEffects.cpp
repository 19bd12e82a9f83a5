#include <cmath>

#include "combat/buff/effects/buffEffects.h"

// Triggers that change the hit which has set them off, before it takes any health.
namespace BuffEffects {
namespace {

bool IsHarmful(const BuffContext& c) { return c.hit && c.hit->Damage > 0; }
bool IsPercent(Name kind) { return kind == "百分比"_n; }
bool IsWhole(const clsBaseFighter& fighter) { return fighter.GetHp() >= fighter.GetMaxHp(); }

constexpr std::array kOfDamage{"整值", "百分比"};

void AttackerRegains(BuffContext& c, clsBaseFighter* fighter, OneOf<kOfDamage> kind, double value) {
  if (!c.hit || IsWhole(Needed(fighter)) || !c.OP || IsWhole(*c.OP)) return;
  if (IsPercent(kind) && IsHarmful(c)) c.hit->AttackerRegain += c.hit->Damage * value / 100;
  if (kind == "整值"_n) c.hit->AttackerRegain += value;
}

constexpr std::array kRegained{"整值", "当前血量百分比", "最大血量百分比"};
void TargetRegains(BuffContext& c, OneOf<kRegained> kind, double value) {
  if (!c.hit || !c.TP || IsWhole(*c.TP) || c.TP->GetHp() <= 0) return;
  const double amount = kind == "当前血量百分比"_n   ? c.TP->GetHp() * value / 100
                        : kind == "最大血量百分比"_n ? c.TP->GetMaxHp() * value / 100
                        : kind == "整值"_n           ? value
                                                     : 0;
  if (c.TP->GetHp() + amount > 0) c.hit->HitterRegain += std::ceil(amount);
}

void AbsorbWithStored(BuffContext& c) {
  clsBuffObj* const buff = c.Decided();
  if (!buff || !IsHarmful(c)) return;
  buff->Temp -= c.hit->Damage;
  c.hit->Damage = std::max(0.0, -buff->Temp);
  if (buff->Temp <= 0) c.owner.GetBuffMgr().DelBuff("已经无效果"_n, *buff);
}

void LowerDamage(BuffContext& c, OneOf<kOfDamage> kind, double value) {
  if (!IsHarmful(c) || !c.TP || c.TP->GetHp() <= 0) return;
  const double less = IsPercent(kind) ? c.hit->Damage * value / 100 : kind == "整值"_n ? value : 0;
  c.hit->Damage = std::ceil(std::max(0.0, c.hit->Damage - less));
}

void SurviveOnce(BuffContext& c) {
  if (!IsHarmful(c) || !c.TP || c.TP->GetHp() <= 0 || c.hit->Damage < c.TP->GetHp()) return;
  c.hit->Damage = c.TP->GetHp() - 1;
  c.TP->GetBuffMgr().DelBuffById(BuffReason::kByHook, c.BUFF.GetId());
}

void CancelDamage(BuffContext& c) {
  if (!IsHarmful(c) || c.TP != &c.owner) return;
  c.hit->Damage = 0;
  c.hit->IsNoDamege = true;
}

void RaiseDamage(BuffContext& c, Name /*attack*/, Name kind, double value) {
  Assert(c.hit, "缺少参数");
  if (!IsHarmful(c)) return;
  c.hit->Damage =
      std::ceil(c.hit->Damage + (IsPercent(kind) ? c.hit->Damage * value / 100 : value));
}

void ChangeDamage(BuffContext& c, Name kind, double value) {
  if (!c.hit) return;
  const double change = IsPercent(kind) ? std::floor(c.hit->Damage * value / 100) : value;
  c.hit->Damage = std::ceil(std::max(0.0, c.hit->Damage + change));
}

void SetCritBonus(BuffContext& c, Name kind, double value) {
  Assert(c.hit, "缺少参数");
  c.hit->CritPerc = IsPercent(kind) ? Needed(c.OP).GetCritRate() * value : value;
}

}  // namespace

void AddHitEffects(EffectBook& book) {
  book.Add<AttackerRegains>(13);
  book.Add<AbsorbWithStored>(15);
  book.Add<TargetRegains>(16);
  book.Add<LowerDamage>(17);
  book.Add<SurviveOnce>(18);
  book.Add<CancelDamage>(25);
  book.Add<RaiseDamage>(31);
  book.Add<ChangeDamage>(47);
  book.Add<SetCritBonus>(53);
}

}  // namespace BuffEffects

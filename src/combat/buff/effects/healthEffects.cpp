#include <cmath>

#include "base/messages.h"
#include "base/setting.h"
#include "combat/buff/effects/buffEffects.h"
#include "combat/skill/funcs/buffFuncs.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/skillInfo.h"
#include "record/sheetRows.h"

// Attributes, health, shields and energy.
namespace BuffEffects {
namespace {

// ---- Attributes

void ChangeAttributeOf(BuffContext& c, const Value& targets, CounterName counter, double value,
                       const Value& more) {
  clsBuffObj* const buff = c.Decided();
  if (!buff) return;
  ForTargets(targets, [&](clsBaseFighter& target) {
    buff->AddCounterByName(target, counter.name, {value, more});
  });
}

void ChangeAttribute(BuffContext& c, CounterName counter, double value, const Value& more) {
  ChangeAttributeOf(c, &c.owner, counter, value, more);
}

// ---- Losses

void Hurt(clsBaseFighter* by, clsBaseFighter& victim, double amount) {
  HitInfo hit;
  SkillContext blow{by ? *by : victim, victim, SkillInfo::None(), hit};
  SkillFuncs::TakeHp(blow, amount);
}

constexpr std::array kAttacks{"近战攻击",   "远程攻击",   "火元素攻击",
                              "雷元素攻击", "冰元素攻击", "风元素攻击"};

double AttackOf(const clsBaseFighter& fighter, Name kind) {
  static const std::pair<Name, Name> kAttributes[] = {
      {kAttacks[0], "MeleeAtk"},   {kAttacks[1], "RangeAtk"}, {kAttacks[2], "FireAtk"},
      {kAttacks[3], "ThunderAtk"}, {kAttacks[4], "IceAtk"},   {kAttacks[5], "WindAtk"}};
  for (const auto& [word, attribute] : kAttributes) {
    if (word == kind) return fighter.GetByName(attribute).Number();
  }
  return 0;
}

void LoseHp(BuffContext& c, double amount) { Hurt(&c.owner, c.owner, amount); }

// The first tick fixes the damage of all.
void TickDamage(BuffContext& c, OneOf<kAttacks> attack, double percent) {
  clsBuffObj* const buff = c.Decided();
  if (!buff || !c.OP || c.OP->GetHp() <= 0) return;
  if (!buff->DotValue) {
    const double strength = c.Caster() ? AttackOf(*c.Caster(), attack) : 0;
    if (strength <= 0) return;
    buff->DotValue = std::ceil(strength * percent / 100);
  }
  Hurt(c.Caster(), *c.OP, *buff->DotValue + (buff->row.HasCategory("DOT"_n) ? buff->Temp : 0));
}

constexpr std::array kDealt{"整值", "施法者近战攻击力百分比"};
void HurtAttacker(BuffContext& c, OneOf<kDealt> kind, double value) {
  if (!c.OP) return;
  if (kind == "整值"_n) return Hurt(c.Caster(), *c.OP, value);
  if (kind != "施法者近战攻击力百分比"_n || !c.Caster()) return;
  Hurt(c.Caster(), *c.OP, AttackOf(*c.Caster(), "近战攻击"_n) * value / 100);
}

void PayForBloodMarks(BuffContext& c, double amount) {
  HitInfo hit;
  SkillContext own{Needed(c.OP), *c.OP, SkillInfo::None(), hit};
  SkillFuncs::GainBloodMarks(own, amount);
}

// ---- Heals

void Restore(clsBaseFighter& by, clsBaseFighter& target, double amount) {
  HitInfo hit;
  SkillContext heal{by, target, SkillInfo::None(), hit};
  SkillFuncs::GiveHp(heal, amount);
}

void GainHp(BuffContext& c, double amount) { Restore(c.owner, c.owner, amount); }

double HealOf(const BuffContext& c, const clsBaseFighter& target, Name kind, double value) {
  if (kind == "当前血量百分比"_n) return target.GetHp() * value / 100;
  if (kind == "最大血量百分比"_n) return target.GetMaxHp() * value / 100;
  if (kind == "施法者近战攻击力百分比"_n) return AttackOf(c.owner, "近战攻击"_n) * value / 100;
  return kind == "整值"_n ? value : 0;
}

constexpr std::array kHealed{"整值", "当前血量百分比", "最大血量百分比", "施法者近战攻击力百分比"};

// The living ones become the buff's list. Every client would run a client hook, so none heals.
void Heal(BuffContext& c, const Value& targets, OneOf<kHealed> kind, double value) {
  if (c.Decided() != &c.BUFF || targets.IsNothing()) return;
  std::vector<ObjUid> living;
  ForTargets(targets, [&](clsBaseFighter& target) {
    if (target.GetHp() <= 0) return;
    living.push_back(target.GetObjUid());
    const double amount =
        std::min(std::ceil(HealOf(c, target, kind, value)), target.GetMaxHp() - target.GetHp());
    if (amount <= 0) return;
    HitInfo heal;
    heal.AttackerId = c.owner.GetObjUid();
    heal.HitPoint = target.sockets.GetCenterPoint();
    heal.Heal = amount;
    heal.IsRecover = true;
    target.health.AddHp(heal);
  });
  c.BUFF.args.ObjList = std::move(living);
}

// ---- Shields

void RaiseShield(BuffContext& c, std::optional<Name> kind, double percent) {
  clsBuffObj* const buff = c.Decided();
  if (!buff || buff->IsEnding()) return;
  if (kind == "最大生命"_n)
    buff->args.AbsorbValue += std::floor(c.owner.GetMaxHp() * percent / 100);
  c.owner.shields.AddDamageAbsorb(buff->Pid, buff->args.AbsorbValue);
}

void DropShield(BuffContext& c) { c.owner.shields.RemoveDamageAbsorb(c.BUFF.Pid); }

constexpr std::array kStored{"整值", "最大血量百分比"};
void StoreAmount(BuffContext& c, OneOf<kStored> kind, double value) {
  clsBuffObj* const buff = c.Decided();
  if (!buff) return;
  const bool isShare = kind == "最大血量百分比"_n;
  buff->Temp = isShare ? Needed(c.OP).GetMaxHp() * value / 100 : kind == "整值"_n ? value : 0;
}

// ---- Energy

void GainEnergy(BuffContext& c, double amount) {
  if (c.OP) c.OP->health.AddOp(amount);
}

void LoseEnergy(BuffContext& c, double amount) {
  if (c.OP) c.OP->health.SubOp(amount);
}

void TellOfRecovery(BuffContext& c) { for_maker().Call("c_buff_op_recover"_n, {c.owner.GetUid()}); }

}  // namespace

void AddHealthEffects(EffectBook& book) {
  book.Add<ChangeAttribute>(5, {0, kNil});
  book.Add<TickDamage>(12);
  book.Add<StoreAmount>(14);
  book.Add<Heal>(19);
  book.Add<ChangeAttributeOf>(26, {0, kNil});
  book.Add<TellOfRecovery>(38);
  book.Add<HurtAttacker>(39);
  book.Add<RaiseShield>(55, {0});
  book.Add<DropShield>(56);
  book.Add<LoseHp>(63);
  book.Add<GainHp>(64);
  book.Add<GainEnergy>(65);
  book.Add<PayForBloodMarks>(66);
  book.Add<LoseEnergy>(69);
}

}  // namespace BuffEffects

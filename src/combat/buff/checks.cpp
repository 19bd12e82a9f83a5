#include "combat/buff/checks.h"

#include <algorithm>
#include <cmath>

#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffData.h"
#include "combat/buff/oneOf.h"
#include "combat/fighter/fighter.h"

namespace BuffChecks {
namespace {

using Context = BuffCheckContext;

enum class Memory {
  Damage,
  Landed,
  LandedOnKind,
  HpChange,
  Struck,
  Angry,
  Kills,
  Crit,
  Death,
  Consume,
  TargetKind,
  Skill,
};

bool Recall(const Context& c, Memory key) { return c.BUFF.Event[static_cast<std::size_t>(key)]; }

bool Remember(Context& c, Memory key, bool seen) {
  c.BUFF.Event[static_cast<std::size_t>(key)] = seen;
  return seen;
}

bool Latch(Context& c, Memory key, bool seen) { return Remember(c, key, seen || Recall(c, key)); }

bool IsLoss(const Context& c) { return c.event == BuffEvent::SubHp && c.hit; }
bool OwnerDeals(const Context& c) { return IsLoss(c) && c.OP == &c.owner; }
bool OwnerTakes(const Context& c) { return IsLoss(c) && c.TP == &c.owner; }
bool IsMachine(const clsBaseFighter* fighter) { return fighter && fighter->GetIsMachine(); }
bool IsMonster(const clsBaseFighter* fighter) { return fighter && fighter->IsMonster(); }

constexpr std::array kComparisons{"大于", "小于", "等于"};
bool HasHpShare(const clsBaseFighter* fighter, double percent, Name comparison) {
  if (!fighter) return false;
  const double hp = fighter->GetHp(), bound = fighter->GetMaxHp() * percent / 100;
  if (comparison == "大于"_n) return hp > bound;
  if (comparison == "小于"_n) return hp < bound;
  return comparison == "等于"_n && hp == bound;
}

// Here the bound itself counts.
constexpr std::array kBounds{"大于", "小于", "大于%", "小于%"};
bool TargetHpReaches(const Context& c, Name comparison, double value, bool selfCounts) {
  if (!c.TP || (c.OP == c.TP && !selfCounts)) return false;
  const double hp = c.TP->GetHp(), share = std::floor(c.TP->GetMaxHp() * value / 100);
  if (comparison == "大于"_n) return hp >= value;
  if (comparison == "小于"_n) return hp <= value;
  if (comparison == "大于%"_n) return hp >= share;
  return comparison == "小于%"_n && hp <= share;
}

// ---- A loss of health, before it is taken

bool DealsToHolder(Context& c, clsBaseFighter* holder, std::span<const Id<BuffRow>> buffs) {
  if (c.event != BuffEvent::SubHp) return Recall(c, Memory::Damage);
  if (!OwnerDeals(c) || c.hit->Damage <= 0) return false;
  Assert(holder, "缺少对象");
  const auto isHeld = [&](const Id<BuffRow>& buff) { return holder->HasBuff(buff.Int()); };
  return Remember(c, Memory::Damage, std::ranges::all_of(buffs, isHeld));
}

bool HasLanded(Context& c) { return Latch(c, Memory::Landed, IsLoss(c) && !c.hit->IsMiss); }

bool LandsOnKind(Context& c, Name kind) {
  if (IsLoss(c) && !OwnerDeals(c)) return false;
  if (!IsLoss(c) || c.hit->IsMiss) return Recall(c, Memory::LandedOnKind);
  return Remember(c, Memory::LandedOnKind, IsMachine(c.TP) == (kind == "机械"_n));
}

bool TakesDamage(Context& c) { return OwnerTakes(c) && c.hit->Damage > 0; }
bool Dodges(Context& c) { return OwnerTakes(c) && c.hit->IsMiss; }

bool IsStruck(Context& c, std::optional<Name> by) {
  if (IsLoss(c) && !OwnerTakes(c)) return false;
  const bool isByIt = !by || (by == "怪物"_n && IsMonster(c.OP));
  return Latch(c, Memory::Struck, IsLoss(c) && !c.hit->IsMiss && isByIt);
}

bool TakesLethalBlow(Context& c) {
  if (!OwnerTakes(c) || !IsMonster(c.OP) || !c.TP->IsPlayer()) return false;
  return c.TP->GetHp() > 0 && c.hit->Damage >= c.TP->GetHp();
}

bool DealsAtHpShare(Context& c, clsBaseFighter* whose, double percent,
                    OneOf<kComparisons> comparison) {
  return OwnerDeals(c) && HasHpShare(whose, percent, comparison);
}

bool TakesAtHpShare(Context& c, clsBaseFighter* whose, double percent,
                    OneOf<kComparisons> comparison) {
  return OwnerTakes(c) && HasHpShare(whose, percent, comparison);
}

bool DealsCrit(Context& c) {
  if (!IsLoss(c)) return Recall(c, Memory::Crit);
  return OwnerDeals(c) && Remember(c, Memory::Crit, !c.hit->IsMiss && c.hit->IsCrit);
}

bool IsCombo(Context& c) { return IsLoss(c) && c.hit->ComboNum > 0; }

bool LandsWithOwnerAs(Context& c, clsBaseFighter* side) {
  if (c.event != BuffEvent::SubHp) return Recall(c, Memory::Damage);
  return side == &c.owner && Remember(c, Memory::Damage, c.hit && !c.hit->IsMiss);
}

bool Deals(Context& c, bool selfCounts) { return OwnerDeals(c) && (c.OP != c.TP || selfCounts); }

bool DealsAtTargetHp(Context& c, OneOf<kBounds> comparison, double value, bool selfCounts) {
  return OwnerDeals(c) && TargetHpReaches(c, comparison, value, selfCounts);
}

bool TakesAtHp(Context& c, OneOf<kBounds> comparison, double value, bool selfCounts) {
  return OwnerTakes(c) && TargetHpReaches(c, comparison, value, selfCounts);
}

// ---- Hits and what follows from them

bool Attacks(Context& c) { return c.event == BuffEvent::Attack; }
bool AttacksPlainly(Context& c) { return c.event == BuffEvent::PlainAttack; }
bool IsHitPlainly(Context& c) { return c.event == BuffEvent::PlainHit && c.hit && !c.hit->IsMiss; }

bool IsHit(Context& c, bool selfCounts) {
  return c.event == BuffEvent::Hit && (c.OP != c.TP || selfCounts);
}
bool IsHitOutsidePvp(Context& c, bool selfCounts) {
  return IsHit(c, selfCounts) && !stage::IsPVPStage();
}
bool IsHitInPvp(Context& c, bool selfCounts) { return IsHit(c, selfCounts) && stage::IsPVPStage(); }

bool HpHasChangedTo(Context& c, Name kind, double value, Name comparison) {
  if (c.event != BuffEvent::HpChange) return false;
  if (!c.hit || !c.TP) return Recall(c, Memory::HpChange);
  const double hp = c.TP->GetHp();
  if (hp <= 0) return false;
  const double bound = kind == "百分比"_n ? c.TP->GetMaxHp() * value / 100 : value;
  return Remember(c, Memory::HpChange,
                  comparison == "大于"_n   ? hp > bound
                  : comparison == "小于"_n ? hp < bound
                                           : hp == bound);
}

bool MonsterIsAngry(Context& c) {
  if (c.event != BuffEvent::MonsterAngry) return Recall(c, Memory::Angry);
  return c.TP && Remember(c, Memory::Angry, true);
}

// Every `period` kills of one monster, or from a number of kills of any on. The statistics count a
// kill only after this event.
bool ReachesKills(Context& c, int IdOrCount, std::optional<int> period) {
  if (c.event != BuffEvent::KillMonster || !c.hit) return Recall(c, Memory::Kills);
  const clsCombatDataComp* const hero = HeroCombatData();
  const int kills = 1 + (!hero    ? 0
                         : period ? hero->GetMonsterKillById(IdOrCount)
                                  : hero->GetAllMonsterKill());
  if (!period) return Remember(c, Memory::Kills, kills >= IdOrCount);
  if (!c.TP || c.TP->GetId() != IdOrCount) return false;
  return Remember(c, Memory::Kills, *period != 0 && kills % *period == 0);
}

bool MonsterHasDied(Context& c) {
  return Latch(c, Memory::Death, c.event == BuffEvent::KillMonster && c.hit);
}

// ---- Stages and revivals

bool EntersStage(Context& c) { return c.event == BuffEvent::StageType; }
bool EntersStageOfType(Context& c, int type) { return EntersStage(c) && stage::Type() == type; }
bool EntersStageOutsidePvp(Context& c) { return EntersStage(c) && !stage::IsPVPStage(); }
bool EntersPvpStage(Context& c) { return EntersStage(c) && stage::IsPVPStage(); }

bool Revives(Context& c) { return c.event == BuffEvent::FighterReborn; }
bool RevivesOutsidePvp(Context& c) { return Revives(c) && !stage::IsPVPStage(); }
bool RevivesInPvp(Context& c) { return Revives(c) && stage::IsPVPStage(); }

// ---- The client's events

bool HasSpent(Context& c) { return Latch(c, Memory::Consume, c.event == BuffEvent::Consume); }

bool WorksOutAtHpShare(Context& c, clsBaseFighter* whose, double percent,
                       OneOf<kComparisons> comparison) {
  if ((c.event != BuffEvent::AttackDamage && c.event != BuffEvent::HitDamageUp) || !c.hit) {
    return false;
  }
  Assert(whose, "缺少对象");
  return HasHpShare(whose, percent, comparison);
}

bool AimsAtKind(Context& c, Name kind) {
  if (c.event != BuffEvent::ProcessAttack) return Recall(c, Memory::TargetKind);
  const bool wantsFlesh = kind == "非机械"_n || kind == "肉质"_n;
  return c.hit && Remember(c, Memory::TargetKind, IsMachine(c.TP) ? kind == "机械"_n : wantsFlesh);
}

bool IsAboutToBeHit(Context& c) { return c.event == BuffEvent::ProcessHit; }

bool IsHitOnGround(Context& c) {
  return c.event == BuffEvent::HitDamage && c.TP && !c.TP->IsInAir();
}

// The buff names the skill in Param2 and the step in Param3.
bool BeginsItsSkillStep(Context& c) {
  if (c.event != BuffEvent::UseSkill) return Recall(c, Memory::Skill);
  const BuffArgs& args = c.BUFF.args;
  return ParamNumber(args.Param2) == c.SkillId && ParamNumber(args.Param3) == c.SkillIdx &&
         Remember(c, Memory::Skill, true);
}

void AddAll(RuleBook<Context>& book) {
  book.Add<Attacks>(1);
  book.Add<DealsToHolder>(2);
  book.Add<HasLanded>(3);
  book.Add<LandsOnKind>(4);
  book.Add<HpHasChangedTo>(5);
  book.Add<TakesDamage>(6);
  book.Add<Dodges>(7);
  book.Add<IsStruck>(8);
  book.Add<TakesLethalBlow>(9);
  book.Add<MonsterIsAngry>(10);
  book.Add<DealsAtHpShare>(11);
  book.Add<ReachesKills>(12);
  book.Add<IsHitPlainly>(13);
  book.Add<DealsCrit>(14);
  book.Add<EntersStageOfType>(15);
  book.Add<AttacksPlainly>(16);
  book.Add<IsCombo>(17);
  book.Add<LandsWithOwnerAs>(18);
  book.Add<MonsterHasDied>(19);
  book.Add<Deals>(20, {false});
  book.Add<TakesAtHpShare>(21);
  book.Add<EntersStage>(22);
  book.Add<DealsAtTargetHp>(23, {false});
  book.Add<TakesAtHp>(24, {false});
  book.Add<IsHit>(25, {false});
  book.Add<EntersStageOutsidePvp>(26);
  book.Add<EntersPvpStage>(27);
  book.Add<IsHitOutsidePvp>(28, {false});
  book.Add<IsHitInPvp>(29, {false});
  book.Add<Revives>(30);
  book.Add<RevivesOutsidePvp>(31);
  book.Add<RevivesInPvp>(32);
  book.Add<HasSpent>(33);
  book.Add<WorksOutAtHpShare>(34);
  book.Add<AimsAtKind>(35);
  book.Add<IsAboutToBeHit>(36);
  book.Add<IsHitOnGround>(37);
  book.Add<BeginsItsSkillStep>(38);
}

}  // namespace
}  // namespace BuffChecks

void AddBuffChecks(RuleBook<BuffCheckContext>& book) { BuffChecks::AddAll(book); }

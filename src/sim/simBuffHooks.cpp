#include "sim/simBuffHooks.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/guarded.h"
#include "base/rule/ruleBook.h"
#include "base/rule/ruleSyntax.h"
#include "base/setting.h"
#include "combat/buff/buffContext.h"
#include "combat/buff/buffMgr.h"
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
int LevelOf(Context& c) { return c.buff.GetLevel(); }

// Energy also grows untold, so a hook that takes all there is must take the most.
double EnergyOf(const SimFighter& fighter) {
  return fighter.Attributes().GetByName("MaxOp"_n).Number();
}

bool HasBuff(SimFighter* fighter, Id<BuffRow> buff) {
  return fighter && fighter->buffs.Has(buff.Int());
}

// ---- What a buff holds until its end

void ChangeAttribute(Context& c, Name counter, double value) {
  c.owner.buffs.HoldCounter(c.buff, counter, value);
}
void GiveInvulnerability(Context& c) { c.owner.buffs.HoldNoHurt(c.buff); }
void GiveSuperArmour(Context& c) { c.owner.buffs.HoldNoHitAct(c.buff); }
void RaiseShield(Context& c, std::optional<Name> kind, double percent) {
  if (kind == "最大生命"_n)
    c.buff.args.AbsorbValue += std::floor(c.owner.GetMaxHp() * percent / 100);
  c.buff.isShield = true;
}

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

void AddBuffByParam(Context& c, SimFighter* target, Id<BuffRow> buff, const BuffValues& values) {
  BuffArgs args{.CasterFid = ToObjUid(c.owner.GetUid())};
  args.Take(values);
  if (target && buff.Find()) target->buffs.Add(*buff, args);
}
void AddBuff(Context& c, SimFighter* target, Id<BuffRow> buff) {
  AddBuffByParam(c, target, buff, {});
}

void EndBuff(SimFighter* target, Id<BuffRow> buff) {
  if (target) target->buffs.DelById(buff.Int());
}

void EndItself(Context& c, bool /*flag*/) { c.owner.buffs.End(c.buff, BuffReason::kByHook); }

Halo::OnCross HaloHooks(SimBuffs::Buff& buff, SimFighter& owner) {
  return [&buff, &owner](ObjUid uid, bool enters) {
    RunSimHook(enters ? "EventHaloEnter"_n : "EventHaloLeave"_n, buff, owner, owner.FindOther(uid));
  };
}

void CheckHalo(Context& c, bool IsEnemy, double Range, bool IsIncludeSelf) {
  c.buff.halo.Admit(c.owner.InRange({IsEnemy, Range, IsIncludeSelf}), c.buff,
                    HaloHooks(c.buff, c.owner));
}

// ---- Links

// To the nearest on the owner's side; for one who stands alone, to the caster.
void LinkToPartner(Context& c, Id<BuffRow> farEnd, bool /*flag*/, int /*count*/) {
  SimFighter* partner = nullptr;
  for (const ObjUid uid : c.owner.InRange({.Range = HUGE_VAL})) {
    SimFighter* const other = c.owner.FindOther(uid);
    if (!partner || c.owner.DistanceTo(*other) < c.owner.DistanceTo(*partner)) partner = other;
  }
  if (!partner) partner = c.owner.FindOther(c.buff.args.CasterFid);
  if (partner && partner != &c.owner && farEnd.Find()) {
    c.owner.buffs.Link(c.buff, *partner, *farEnd);
  }
}

void MeasureLink(Context& c) {
  if (!c.buff.partner) return;
  const SimFighter* const partner = c.owner.FindOther(c.buff.partner);
  if (!partner || !partner->IsThere()) return EndItself(c, false);
  const double distance = c.owner.DistanceTo(*partner);
  c.buff.m_LinkTargetDisSaq = distance * distance;
}

// ---- Skills. A client can be asked for a hit phase only, and that without variables.

void Hit(Context& c, const Value& target, const SimFighter* attacker, Id<SkillInfo> skill) {
  const Ref<SimFighter> given = target.Object<SimFighter>();
  (given ? *given : c.owner).TakeSkillHit(attacker ? *attacker : c.owner, skill.Int());
}

void CallHitSkillFunc(Context& c, const Value& target, Id<SkillInfo> skill,
                      const Value& /*options*/) {
  Hit(c, target, c.owner.FindOther(c.buff.args.CasterFid), skill);
}

// So one that hits nobody but its caster does in that phase what it does at its start.
void CallCastSkillFunc(Context& c, const Value& target, Id<SkillInfo> skill,
                       const Value& /*options*/) {
  constexpr int kOnlyItself = 6;
  if (skill.Find() && skill->TargetCampType == kOnlyItself) Hit(c, target, &c.owner, skill);
}

void PassOver(const Value& /*unused*/) {}

void Context::Describe(RuleBook<Context>& book) {
  const Value nil;
  for (const Name name : {"OP"_n, "OWNER"_n}) book.Member<OwnerOf>(name);
  book.Member<&Context::TP>("TP");
  book.Member<BuffOf>("BUFF");
  book.Level<LevelOf>();
  book.Getter<&SimFighter::GetHp>("Hp");
  book.Getter<&SimFighter::GetMaxHp>("MaxHp");
  book.Getter<EnergyOf>("Op");
  book.Getter<AddedWith<&BuffArgs::TalentValue>>("TalentValue");
  book.Getter<AddedWith<&BuffArgs::DamagePercent>>("DamagePercent");
  book.Getter<AddedWith<&BuffArgs::DefenceValue>>("DefenceValue");
  book.Getter<AddedWith<&BuffArgs::DefencePercent>>("DefencePercent");
  book.Getter<AddedWith<&BuffArgs::ExtraArgs>>("ExtraArgs");
  book.Getter<&clsBuffData::GetLife>("Life");
  book.Getter<&clsBuffData::GetMergeCount>("MergeCount");
  book.Getter<AddedWith<&BuffArgs::AbsorbValue>>("AbsorbValue");
  book.Getter<&clsBuffData::m_LinkTargetDisSaq>("m_LinkTargetDisSaq");

  for (const int number : {1, 2}) book.Add<AddBuff>(number);
  book.Add<ChangeAttribute>(5);
  book.Add<EndBuff>(11);
  book.Add<GiveInvulnerability>(34);
  book.Add<GiveSuperArmour>(36);
  book.Add<HasBuff>(49);
  book.Add<RaiseShield>(55, {0});
  book.Add<AddBuffByParam>(58, {nil});
  book.Add<LoseHp>(63);
  book.Add<GainHp>(64);
  book.Add<GainEnergy>(65);
  book.Add<LoseEnergy>(69);
  book.Add<CheckHalo>(77, {false});
  book.Add<LinkToPartner>(81, {false, 1});
  book.Add<MeasureLink>(82);
  book.Add<EndItself>(83, {false});
  book.Add<Die>(86);
  book.Add<CallCastSkillFunc>(107, {nil});
  book.Add<CallHitSkillFunc>(108, {nil});
  for (const int givenBackAnyway : {35, 37, 56, 78}) book.Add<PassOver>(givenBackAnyway, {nil});
  book.Add<PassOver>(84);  // news for a screen
  // The names are those that the same hooks use on a client.
  book.Entries().numbers = Book<BuffContext>().Entries().numbers;
}

// Whether a hook calls what needs a body, or reads the lists that only clients keep. It is left to
// them whole, since a part of it may do harm. Any other hook has to bind, or the table check tells.
bool IsOnlyForClients(const RuleSyntax& part) {
  using enum RuleSyntax::Kind;
  if (part.kind == Getter && part.value == "ObjList"_n) return true;
  if (part.kind == Call && part.value != "lv"_n && !Book<Context>().Has(part.value)) return true;
  return std::ranges::any_of(part.parts, IsOnlyForClients);
}

bool MeasuresHalo(const RuleSyntax& part) {
  const RuleEntries& book = Book<Context>().Entries();
  const bool isIt =
      part.kind == RuleSyntax::Kind::Call && book.Find(part.value) == book.Find("CheckHalo"_n);
  return isIt || std::ranges::any_of(part.parts, MeasuresHalo);
}

// The deciding hooks of a buff, by its level.
struct HookRow {
  static const RowTable<HookRow> kTable;
  void Read(RowReader& in);

  struct Hooks : NameMap<Rule<Context>> {
    void Read(RowReader& in);
    std::vector<Name> leftToClients;
  };
  const Hooks& AtLevel(int level) const {
    return level >= 1 && level <= std::ssize(levels) ? levels[level - 1] : levels.front();
  }
  std::vector<Hooks> levels;
};

const RowTable<HookRow> HookRow::kTable("setting/buff", "BuffInfo");

void HookRow::Read(RowReader& in) {
  for (int level = 1; level == 1 || in.Here()[level]; ++level) {
    in.Field(level, levels.emplace_back());
  }
  in.IgnoreRest();
}

void HookRow::Hooks::Read(RowReader& in) {
  const std::size_t before = in.mistakes.size();
  bool hasBodilyHalo = false;  // then who does to others what it does also finds them
  for (const char* const name :
       {"EventHaloEnter", "EventHaloLeave", "EventOnCreate", "EventOnUpdate", "EventOnDestroy"}) {
    const UnboundRule* const written = in.Here()[name].Target<UnboundRule>();
    if (!written) continue;
    if (IsOnlyForClients(written->root) || (hasBodilyHalo && MeasuresHalo(written->root))) {
      hasBodilyHalo |= std::string_view(name).starts_with("EventHalo");
      leftToClients.emplace_back(name);
    } else {
      in.Field(name, (*this)[name]);
    }
  }
  if (in.Here()["EffectTrigger"_n]) leftToClients.emplace_back("EffectTrigger");  // as its events
  in.IgnoreRest();
  for (std::size_t i = before; i < in.mistakes.size(); ++i) {
    in.mistakes[i].text += " (on the practice server)";
  }
}

}  // namespace
}  // namespace SimHooks

void RunSimHook(Name hook, SimBuffs::Buff& buff, SimFighter& owner, SimFighter* TP) {
  using SimHooks::HookRow;
  const HookRow* const row = HookRow::kTable.Find(buff.GetId());
  const auto* const rule = row ? row->AtLevel(buff.GetLevel()).Find(hook) : nullptr;
  if (!rule) return;
  const auto kept = buff.shared_from_this();
  SimHooks::Context context{owner, buff, TP};
  Guarded([&] { (*rule)(context); });
}

// All levels of a buff call the same functions.
bool IsLeftToClients(int BuffId, Name hook) {
  const auto* const row = SimHooks::HookRow::kTable.Find(BuffId);
  return row && std::ranges::count(row->levels.front().leftToClients, hook) > 0;
}

void EndSimHalo(SimBuffs::Buff& buff, SimFighter& owner) {
  buff.halo.Admit({}, buff, SimHooks::HaloHooks(buff, owner));
}

#include "combat/buff/effects/buffEffects.h"
#include "combat/fighter/roster.h"
#include "record/sheetRows.h"

// Buffs that add and delete buffs.
namespace BuffEffects {
namespace {

BuffArgs CastBy(const clsBaseFighter* caster, const Value& more = {}) {
  BuffArgs args{.CasterFid = caster ? caster->GetObjUid() : 0};
  args.Take(more);
  return args;
}

void Grant(BuffContext& c, clsBaseFighter& target, int BuffId, BuffArgs args) {
  clsBuffObj* const granted = target.GetBuffMgr().AddBuff(BuffId, std::move(args));
  if (clsBuffObj* const giver = granted ? c.Decided() : nullptr) giver->NoteGrant(*granted);
}

void GrantAll(BuffContext& c, const Value& targets, int BuffId, const BuffArgs& args,
              double delay) {
  Assert(!targets.IsNothing(), "缺少对象");
  ForTargets(targets, [&](clsBaseFighter& target) {
    delay > 0 ? target.GetBuffMgr().AddBuffLater(delay, BuffId, args)
              : Grant(c, target, BuffId, args);
  });
}

constexpr std::array kSides{"自己", "来源", "目标"};
clsBaseFighter* Chosen(const BuffContext& c, Name who) {
  if (who == "自己"_n) return &c.owner;
  return who == "来源"_n ? c.OP : who == "目标"_n ? c.TP : nullptr;
}

// ---- Adding

// The values from the delay on follow those of the source as parameters, or are tables.
void AddBuffAtSameLevel(BuffContext& c, const Value& targets, Id<BuffRow> buff,
                        const BuffValues& delay, const BuffValues& second, const BuffValues& third,
                        const BuffValues& fourth) {
  const Value& kind = c.BUFF.args.Param1;
  const bool hasTwo =
      kind == "ShenJi"_n || kind == "Skill"_n || kind == "WeaponSkill"_n || kind == "Missile"_n;
  const int handedOn = kind == "AISkill"_n ? 3 : hasTwo ? 2 : 0;

  BuffArgs args = CastBy(c.OP);
  int number = 0;
  while (number++ < handedOn) args.Param(number) = c.BUFF.args.Param(number);
  for (const Value& value : {delay.written, second.written, third.written, fourth.written}) {
    args.Take(value);
    if (!value.IsTable() && !value.IsNothing() && number <= 6) args.Param(number) = value;
    ++number;
  }
  GrantAll(c, targets, buff.Int(), args, delay.written.Number());
}

void AddBuff(BuffContext& c, const Value& targets, Id<BuffRow> buff, double delay) {
  GrantAll(c, targets, buff.Int(), CastBy(c.OP), delay);
}

void AddBuffByParam(BuffContext& c, clsBaseFighter* target, Id<BuffRow> buff,
                    const BuffValues& values) {
  if (target) Grant(c, *target, buff.Int(), CastBy(&c.owner, values));
}

void GiveBuffTo(BuffContext& c, OneOf<kSides> who, Id<BuffRow> buff, const BuffValues& values) {
  AddBuffByParam(c, Chosen(c, who), buff, values);
}

void AddBuffAround(BuffContext& c, std::optional<Name> relation, double range, Id<BuffRow> buff,
                   const BuffValues& values) {
  if (!c.Caster()) return;
  const BuffArgs args = CastBy(c.Caster(), values);
  const bool isParty = relation == "友方"_n || relation == "其他友方"_n;
  const HaloRange around{!isParty && relation != "友方怪物"_n, range, relation == "友方"_n};
  for (const ObjUid uid : GetObjInRange(c.owner, around)) {
    clsBaseFighter* const other = FindFighter(uid);
    if (!other || (isParty && !other->IsPlayer() && !other->IsMercenary())) continue;
    Grant(c, *other, buff.Int(), args);
  }
}

void GiveBuffIfOwnerIs(BuffContext& c, const OneOrList<int>& ids, Id<BuffRow> buff,
                       const BuffValues& values) {
  if (std::ranges::count(ids, c.owner.GetId()) > 0) AddBuffByParam(c, &c.owner, buff, values);
}

void GiveBuffIfOwnerIsPlayer(BuffContext& c, Id<BuffRow> buff, const BuffValues& values) {
  if (c.owner.IsPlayer()) AddBuffByParam(c, &c.owner, buff, values);
}

void AddBuffToMonster(BuffContext& c, Id<MonsterSheetRow> monster, Id<BuffRow> buff) {
  clsBaseFighter* const first = roster().FindIf(
      [&](const clsBaseFighter& it) { return it.GetId() == monster.Int() && !it.IsDead(); });
  if (first) Grant(c, *first, buff.Int(), CastBy(c.OP));
}

// { held, added, values, 1 = the held one goes }. Without a held one it is the fallback.
struct GrantChoice {
  void Read(RowReader& in) { in.Items(2, held, added, values, consumes); }

  Id<BuffRow> held, added;
  BuffValues values;
  bool consumes = false;
};

Id<BuffRow> GiveBuffByWhatIsHeld(BuffContext& c, clsBaseFighter* target,
                                 const OneOrList<GrantChoice>& choices) {
  Assert(target, "need target");
  const GrantChoice* fallback = nullptr;
  for (const GrantChoice& choice : choices) {
    if (!choice.held) fallback = &choice;
    if (!target->HasBuff(choice.held.Int())) continue;
    AddBuffByParam(c, target, choice.added, choice.values);
    if (choice.consumes) target->GetBuffMgr().DelBuffById(BuffReason::kByHook, choice.held.Int());
    return choice.added;
  }
  if (fallback) AddBuffByParam(c, target, fallback->added, fallback->values);
  return {};
}

void ReplaceBuff(BuffContext& c, OneOf<kSides> who, Id<BuffRow> old, Id<BuffRow> next,
                 const BuffValues& values) {
  Assert(static_cast<bool>(old), "缺少原始buffid");
  Assert(static_cast<bool>(next), "缺少替换buffid");
  clsBaseFighter* const target = Chosen(c, who);
  if (!target || !target->HasBuff(old.Int())) return;
  target->GetBuffMgr().DelBuffById("BUFF替换删除"_n, old.Int(), c.owner.GetObjUid());
  AddBuffByParam(c, target, next, values);
}

// ---- Deleting

void EndOwnGrants(BuffContext& c, const Value& targets, Id<BuffRow> buff, Name reason) {
  ForTargets(targets, [&](const clsBaseFighter& target) {
    if (clsBuffObj* const giver = c.Decided()) giver->DelGrants(target, buff.Int(), reason);
  });
}

void EndBuff(BuffContext& c, const Value& targets, Id<BuffRow> buff, Name reason, bool onlyOwners) {
  const auto caster = onlyOwners ? std::optional(c.owner.GetObjUid()) : std::nullopt;
  ForTargets(targets, [&](const clsBaseFighter& target) {
    target.GetBuffMgr().DelBuffById(reason, buff.Int(), caster);
  });
}

void EndBuffOfCaster(BuffContext& c, Id<BuffRow> buff) {
  if (c.Caster()) c.Caster()->GetBuffMgr().DelBuffById(BuffReason::kByHook, buff.Int());
}

void EndItself(BuffContext& c, bool /*flag*/) { OnDecided<&clsBuffObj::SelfDel>(c); }

void WardOff(BuffContext& c, double percent, const std::vector<Name>& categories) {
  if (clsBuffObj* const buff = c.Decided()) buff->Immune(percent, categories);
}

// ---- Gauges

double GaugeOf(clsBaseFighter* fighter, Id<BuffRow> gauge) {
  const clsBuffObj* const held = Needed(fighter).GetBuffMgr().GetBuffById(gauge.Int());
  return held ? ParamNumber(held->args.Param4).value_or(0) : 0;
}

// The new one has the caster of the old, as only then it takes its place.
void ChangeGauge(clsBaseFighter* fighter, Id<BuffRow> gauge, double change, double most) {
  const double value = std::min(std::max(GaugeOf(fighter, gauge) + change, 0.0), most);
  BuffArgs args{.Param1 = 0, .Param2 = 0, .Param3 = 0, .Param4 = value, .Param5 = most};
  clsBuffMgr& buffs = fighter->GetBuffMgr();
  if (const clsBuffObj* const old = buffs.GetBuffById(gauge.Int())) {
    args.CasterFid = old->args.CasterFid;
  }
  buffs.AddBuff(gauge.Int(), std::move(args));
}

double ReadGauge(BuffContext& c, clsBaseFighter* fighter, Id<BuffRow> gauge) {
  return c.BUFF.m_BuffValue = GaugeOf(fighter, gauge);
}

}  // namespace

void AddGrantEffects(EffectBook& book) {
  book.Add<AddBuffAtSameLevel>(1, {kNil, kNil, kNil, kNil});
  book.Add<AddBuff>(2, {0});
  book.Add<EndOwnGrants>(10, {BuffReason::kByHook});
  book.Add<EndBuff>(11, {BuffReason::kByHook, false});
  book.Add<EndBuffOfCaster>(23);
  book.Add<WardOff>(33);
  book.Add<ReplaceBuff>(48, {kNil});
  book.Add<ChangeGauge>(50, {100});
  book.Add<ReadGauge>(51);
  book.Add<AddBuffByParam>(58, {kNil});
  book.Add<EndItself>(83, {false});
  book.Add<AddBuffAround>(91, {3000, kNil, kNil});
  book.Add<GiveBuffTo>(92, {kNil});
  book.Add<GiveBuffIfOwnerIs>(96, {kNil});
  book.Add<AddBuffToMonster>(97);
  book.Add<GiveBuffByWhatIsHeld>(100);
  book.Add<GiveBuffIfOwnerIsPlayer>(101, {kNil});
}

}  // namespace BuffEffects

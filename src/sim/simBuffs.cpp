#include "sim/simBuffs.h"

#include "base/client.h"
#include "base/guarded.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "combat/buff/buffMgr.h"
#include "sim/simFighter.h"

namespace {

// ---- Hooks

// The effect functions that a server without bodies can run, under their usual numbers.
struct SimBuffContext {
  static void Describe(RuleBook<SimBuffContext>& book);

  SimFighter& owner;
  SimBuffs::Holds& holds;
};

clsCoreObj* AttributesOfOwner(SimBuffContext& c) { return &c.owner.Attributes(); }
int LevelOfSimBuff(SimBuffContext&) { return 1; }  // it knows no levels of skills

void HoldCounter(SimBuffContext& c, Name counter, double value) {
  c.holds.counters.Push(Table{{"key", counter}, {"value", value}});
}
void HoldNoHurt(SimBuffContext& c) { c.holds.isNoHurt = true; }
void HoldNoHitAct(SimBuffContext& c) { c.holds.isNoHitAct = true; }
void DrainOwner(SimBuffContext& c, double amount) { c.owner.SubHp(amount); }
void HealOwner(SimBuffContext& c, double amount) { c.owner.AddHp(amount); }

void SimBuffContext::Describe(RuleBook<SimBuffContext>& book) {
  book.Member<AttributesOfOwner>("OP");
  book.Level<LevelOfSimBuff>();
  book.Add<HoldCounter>(5);
  book.Add<HoldNoHurt>(34);
  book.Add<HoldNoHitAct>(36);
  book.Add<DrainOwner>(63);
  book.Add<HealOwner>(64);
}

// One that names anything else cannot be bound, and is left out whole.
void RunSimHook(Name hook, const clsBuffData& buff, SimBuffContext context) {
  const Value written = ALLSETTING("BUFF_CFG"_n)["BuffInfo"_n][buff.GetId()][1][hook];
  if (!written) return;
  Rule<SimBuffContext> rule;
  try {
    rule = Rule<SimBuffContext>(written);
  } catch (const AssertError&) {
    return;
  }
  Guarded([&] { rule(context); });
}

SimBuffs::Buff& AsSimBuff(clsBuffData& buff) { return static_cast<SimBuffs::Buff&>(buff); }
Name GroupOf(const SimBuffs::Buff& buff) { return "BUFF_" + std::to_string(buff.Pid); }

}  // namespace

SimBuffs::Buff::Buff(const BuffRow& config, int pid, BuffArgs values)
    : clsBuffData(config, pid, std::move(values)), clock(*this, host().time.NowMs()) {}

// ---- Coming

// Clients take no news of a buff that they have: one that stacks goes, and comes again.
void SimBuffs::Add(const BuffRow& row, const BuffArgs& args) {
  using enum AddVerdict::Kind;
  const auto [kind, standing] = JudgeAdd(m_Buffs, row, args.CasterFid);
  if (kind == Refuse || !m_Owner.IsAlive()) return;
  if (kind == Stack) {
    Buff& buff = AsSimBuff(*standing);
    const int before = buff.GetMergeCount();
    TakeBack(buff, BuffReason::kReplaced);
    StackOnce(buff, args);
    buff.clock.Renew(buff.args.Life, host().time.NowMs());
    if (buff.GetMergeCount() > before) RunSimHook("EventOnCreate"_n, buff, {m_Owner, buff});
    return Begin(buff);
  }
  if (kind == Replace) End(AsSimBuff(*standing), BuffReason::kReplaced);
  const auto buff = std::make_shared<Buff>(row, ++m_LastPid, args);
  m_Buffs.Add(buff);
  RunSimHook("EventOnCreate"_n, *buff, {m_Owner, *buff});
  Begin(*buff);
}

void SimBuffs::Begin(Buff& buff) {
  Table recipes;
  for (const auto& [place, counter] : buff.counters) {
    recipes.Push(Table::List({counter["key"_n], counter["value"_n]}));
  }
  if (!recipes.Empty()) m_Owner.Attributes().AddCounterGroup(GroupOf(buff), recipes);
  TellOf(buff, std::bind_front(&SimFighter::Tell, &m_Owner));
}

void SimBuffs::TellOf(const Buff& buff, const Viewer& viewer) const {
  const auto one = [](const Value& value) { return Table::List({value}); };
  const Value& uid = m_Owner.GetUid();
  viewer("c_buff_add"_n,
         {uid, one(buff.GetId()), one(buff.Pid),
          one(buff.clock.SecondsLeft(host().time.NowMs()).value_or(0)), one(buff.args.CasterFid),
          one(buff.GetMergeCount()), one(buff.args.JoinParams())});
  if (!buff.counters.Empty()) {
    viewer("c_add_max_hp"_n, {uid, GroupOf(buff), one(Table{{"counterList", buff.counters}})});
  }
  const Table hold{{"Param1", 1}, {"Param2", buff.GetId()}};
  if (buff.isNoHurt) viewer("c_add_no_hurt"_n, {uid, hold});
  if (buff.isNoHitAct) viewer("c_add_no_hit_act"_n, {uid, hold, 0});
}

void SimBuffs::TellAll(const Viewer& viewer) const {
  m_Buffs.ForEach([&](clsBuffData& buff) { TellOf(AsSimBuff(buff), viewer); });
}

// ---- Going

void SimBuffs::Step() {
  if (!m_Owner.IsAlive()) return Clear();
  const std::int64_t now = host().time.NowMs();
  m_Buffs.ForEach([&](clsBuffData& entry) {
    Buff& buff = AsSimBuff(entry);
    if (buff.clock.TakeUpdate(now) && !buff.row.Listens(BuffEvent::Update)) {
      Holds dropped;  // an update only changes health
      RunSimHook("EventOnUpdate"_n, buff, {m_Owner, dropped});
    }
    if (buff.clock.IsOver(now)) End(buff, BuffReason::kLifeOver);
  });
}

void SimBuffs::DelById(int BuffId) {
  while (clsBuffData* const buff = m_Buffs.ById(BuffId)) End(AsSimBuff(*buff), BuffReason::kAsked);
}

void SimBuffs::Clear() {
  m_Buffs.ForEach([this](clsBuffData& buff) { End(AsSimBuff(buff), BuffReason::kCleared); });
}

void SimBuffs::End(Buff& buff, Name reason) {
  TakeBack(buff, reason);
  m_Buffs.Remove(buff);
}

void SimBuffs::TakeBack(const Buff& buff, Name reason) {
  const Value& uid = m_Owner.GetUid();
  if (buff.isNoHurt) m_Owner.Tell("c_del_no_hurt"_n, {uid});
  if (buff.isNoHitAct) {
    m_Owner.Tell("c_add_no_hit_act"_n, {uid, Table{{"Param1", 0}, {"Param2", buff.GetId()}}, 0});
  }
  if (m_Owner.Attributes().DelCounterGroup(GroupOf(buff))) {
    m_Owner.Tell("c_del_max_hp"_n, {uid, GroupOf(buff)});
    m_Owner.AddHp(0);  // no more than it can have now
  }
  m_Owner.Tell("c_buff_del"_n, {uid, buff.Pid, buff.GetId(), reason});
}

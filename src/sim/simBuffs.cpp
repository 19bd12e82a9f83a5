#include "sim/simBuffs.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "base/client.h"
#include "combat/buff/buffMgr.h"
#include "sim/simBuffHooks.h"
#include "sim/simFighter.h"

namespace {

SimBuffs::Buff& AsSimBuff(clsBuffData& buff) { return static_cast<SimBuffs::Buff&>(buff); }
Name GroupOf(const SimBuffs::Buff& buff) { return "BUFF_" + std::to_string(buff.Pid); }
Table ListOfOne(const Value& value) { return Table::List({value}); }

Table CountersOf(const SimBuffs::Buff& buff) {
  return ListOfOne(Table{{"counterList", buff.counters}});
}
Table HoldOf(const SimBuffs::Buff& buff, bool isOn = true) {
  return {{"Param1", +isOn}, {"Param2", buff.GetId()}};
}

}  // namespace

SimBuffs::Buff::Buff(const BuffRow& config, int pid, BuffArgs values)
    : clsBuffData(config, pid, std::move(values)), clock(*this, host().time.NowMs()) {}

std::optional<double> SimBuffs::Buff::GetLife() const {
  return clock.SecondsLeft(host().time.NowMs());
}

// ---- Coming

// Clients take no news of a buff that they have: one that stacks goes, and comes again.
SimBuffs::Buff* SimBuffs::Add(const BuffRow& row, const BuffArgs& args) {
  using enum AddVerdict::Kind;
  const auto [kind, standing] = JudgeAdd(m_Buffs, row, args.CasterFid);
  if (kind == Refuse || !m_Owner.IsAlive()) return nullptr;
  if (kind == Stack) {
    Buff& buff = AsSimBuff(*standing);
    const int before = buff.GetMergeCount();
    TakeBack(buff, BuffReason::kReplaced);
    StackOnce(buff, args);
    buff.clock.Renew(buff.args.Life, host().time.NowMs());
    Begin(buff);
    if (buff.GetMergeCount() > before) RunSimHook("EventOnCreate"_n, buff, m_Owner);
    return &buff;
  }
  if (kind == Replace) End(AsSimBuff(*standing), BuffReason::kReplaced);
  const auto buff = std::make_shared<Buff>(row, ++m_LastPid, args);
  m_Buffs.Add(buff);
  Begin(*buff);
  RunSimHook("EventOnCreate"_n, *buff, m_Owner);
  return buff->IsEnding() ? nullptr : buff.get();
}

void SimBuffs::Begin(Buff& buff) {
  CountIn(buff);
  TellOf(buff, std::bind_front(&SimFighter::Tell, &m_Owner));
}

void SimBuffs::TellOf(const Buff& buff, const Viewer& viewer) const {
  const Value& uid = m_Owner.GetUid();
  viewer("c_buff_add"_n, {uid, ListOfOne(buff.GetId()), ListOfOne(buff.Pid),
                          ListOfOne(buff.clock.SecondsLeft(host().time.NowMs()).value_or(0)),
                          ListOfOne(buff.args.CasterFid), ListOfOne(buff.GetMergeCount()),
                          ListOfOne(buff.args.TellParams())});
  if (!buff.counters.Empty()) viewer("c_add_max_hp"_n, {uid, GroupOf(buff), CountersOf(buff)});
  if (buff.isNoHurt) viewer("c_add_no_hurt"_n, {uid, HoldOf(buff)});
  if (buff.isNoHitAct) viewer("c_add_no_hit_act"_n, {uid, HoldOf(buff), 0});
  if (buff.partner) viewer("c_buff_effect_play"_n, {uid, buff.Pid, ListOfOne(buff.partner)});
}

void SimBuffs::TellAll(const Viewer& viewer) const {
  m_Buffs.ForEach([&](clsBuffData& buff) { TellOf(AsSimBuff(buff), viewer); });
}

// ---- Holding

void SimBuffs::HoldCounter(Buff& buff, Name counter, double value) {
  if (buff.IsEnding()) return;
  buff.counters.Push(Table{{"key", counter}, {"value", value}});
  CountIn(buff);
  m_Owner.Tell("c_add_max_hp"_n, {m_Owner.GetUid(), GroupOf(buff), CountersOf(buff)});
}

void SimBuffs::CountIn(const Buff& buff) {
  Table recipes;
  for (const auto& [place, counter] : buff.counters) {
    recipes.Push(Table::List({counter["key"_n], counter["value"_n]}));
  }
  if (!recipes.Empty()) m_Owner.Attributes().AddCounterGroup(GroupOf(buff), recipes);
}

void SimBuffs::HoldNoHurt(Buff& buff) {
  if (buff.IsEnding() || std::exchange(buff.isNoHurt, true)) return;
  m_Owner.Tell("c_add_no_hurt"_n, {m_Owner.GetUid(), HoldOf(buff)});
}

void SimBuffs::HoldNoHitAct(Buff& buff) {
  if (buff.IsEnding() || std::exchange(buff.isNoHitAct, true)) return;
  m_Owner.Tell("c_add_no_hit_act"_n, {m_Owner.GetUid(), HoldOf(buff), 0});
}

void SimBuffs::Link(Buff& buff, SimFighter& partner, const BuffRow& farEnd) {
  if (buff.IsEnding() || buff.partner) return;
  buff.partner = ToObjUid(partner.GetUid());
  BuffArgs same = buff.args;
  same.Life = same.Interval = std::nullopt;
  if (Buff* const other = partner.buffs.Add(farEnd, same)) buff.farEnd = other->weak_from_this();
  m_Owner.Tell("c_buff_effect_play"_n, {m_Owner.GetUid(), buff.Pid, ListOfOne(buff.partner)});
}

double SimBuffs::Absorb(double damage) {
  m_Buffs.ForEach([&](clsBuffData& entry) {
    Buff& buff = AsSimBuff(entry);
    if (!buff.isShield || damage <= 0) return;
    const double taken = std::clamp(buff.args.AbsorbValue, 0.0, damage);
    damage -= taken;
    buff.args.AbsorbValue -= taken;
    if (buff.args.AbsorbValue <= 0) End(buff, BuffReason::kOverAbsorb);
  });
  return damage;
}

// ---- Going

void SimBuffs::Step() {
  if (!m_Owner.IsAlive()) return Clear();
  const std::int64_t now = host().time.NowMs();
  m_Buffs.ForEach([&](clsBuffData& entry) {
    Buff& buff = AsSimBuff(entry);
    if (buff.clock.TakeUpdate(now) && !buff.row.Listens(BuffEvent::Update)) {
      RunSimHook("EventOnUpdate"_n, buff, m_Owner);
    }
    if (buff.clock.IsOver(now)) End(buff, BuffReason::kLifeOver);
  });
}

void SimBuffs::DelById(int BuffId) {
  m_Buffs.ForEach([&](clsBuffData& buff) {
    if (buff.GetId() == BuffId) End(AsSimBuff(buff), BuffReason::kAsked);
  });
}

void SimBuffs::Clear() {
  m_Buffs.ForEach([this](clsBuffData& buff) { End(AsSimBuff(buff), BuffReason::kCleared); });
}

void SimBuffs::End(Buff& buff, Name reason) {
  if (buff.IsEnding()) return;
  const auto kept = buff.shared_from_this();
  buff.DestroyReason = reason;
  m_Buffs.Remove(buff);
  TakeBack(buff, reason);
  EndSimHalo(buff, m_Owner);
  SimFighter* const partner = m_Owner.FindOther(buff.partner);
  const auto farEnd = buff.farEnd.lock();
  if (partner && farEnd) partner->buffs.End(AsSimBuff(*farEnd), BuffReason::kLinkEnded);
  RunSimHook("EventOnDestroy"_n, buff, m_Owner);
}

void SimBuffs::TakeBack(const Buff& buff, Name reason) {
  const Value& uid = m_Owner.GetUid();
  if (buff.isNoHurt) m_Owner.Tell("c_del_no_hurt"_n, {uid});
  if (buff.isNoHitAct) m_Owner.Tell("c_add_no_hit_act"_n, {uid, HoldOf(buff, false), 0});
  if (m_Owner.Attributes().DelCounterGroup(GroupOf(buff))) {
    m_Owner.Tell("c_del_max_hp"_n, {uid, GroupOf(buff)});
    m_Owner.AddHp(0);  // no more than it can have now
  }
  m_Owner.Tell("c_buff_del"_n, {uid, buff.Pid, buff.GetId(), reason});
}

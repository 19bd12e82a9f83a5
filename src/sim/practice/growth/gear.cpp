// What companions get beside their level: the sum of what each feature answers, in groups that each
// replace the last one of their name.

#include "sim/practice/growth/gear.h"

#include "core/text.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/skills.h"
#include "sim/practice/worn/godBodies.h"
#include "sim/practice/worn/relics.h"
#include "sim/practiceServer.h"

namespace {

Gear GearOf(Account& me, const Value& companion) {
  Gear gear;
  const bool isCaptain = companion["Id"_n] == me.role["UseMid"_n];
  me.server.Raise(me, GearAsked{.companion = companion, .gear = gear, .isCaptain = isCaptain});
  return gear;
}

// ---- Combat power

std::map<std::string, double> SharesOf(Account& me, const Value& companion, const Gear& gear) {
  constexpr double kPowerOfLevel = 200;
  const int id = companion["Id"_n].Int(), level = companion["MLevel"_n].Int();
  std::map<std::string, double> shares{{"等级", kPowerOfLevel * level},
                                       {"技能", CalSkillFighting(id, SkillsOf(me))},
                                       {"天赋", CalGiftFighting(id, TalentsOf(me))}};
  for (const auto& [group, gains] : gear) shares[group] += PowerOfGains(gains, level);
  return shares;
}

double PowerOf(Account& me, const Value& companion, const Gear& gear) {
  double power = 0;
  for (const auto& [source, share] : SharesOf(me, companion, gear)) power += share;
  return std::round(power);
}

// The hero's own is that of all who fight. Whoever loses some comes first, as clients show the last
// change: a new captain's gain, and not what the old one has lost with his place.
void TellPower(Account& me, const std::map<int, Gear>& gear) {
  double sum = 0;
  std::multimap<double, std::pair<Value, double>> changes;  // by what is gained
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const double power = PowerOf(me, companion, gear.at(companion["Id"_n].Int()));
    changes.emplace(power - companion["Fighting"_n].Number(), std::pair(companion, power));
    if (companion["Fight"_n] == 1) sum += power;
  }
  for (const auto& [gain, change] : changes) SetOf(me, change.first, "Fighting"_n, change.second);
  if (me.Get("Fighting"_n) == sum) return;
  me.Set("Fighting"_n, sum);
  me.server.Raise(me, SeenAnew{});
}

void TellPowers(Account& me, Name message, Powers& told, const Powers& now) {
  double total = 0;
  for (const auto& [which, power] : now) total += power;
  for (const auto& [which, power] : now) {
    if (std::exchange(told[which], power) != power) {
      me.Send(message, {std::round(total), std::round(power)});
    }
  }
}

// ---- Effects

using Effects = std::vector<std::pair<int, std::string>>;

Effects EffectsOf(Account& me) {
  Effects effects;
  me.server.Raise(me, EffectsAsked{CompanionOf(me, me.role["UseMid"_n]), effects});
  return effects;
}

// What its client knows.
struct ToldGear {
  std::map<int, Gear> companions;
  Effects effects;
  Powers relics, bodies;
  double titles = 0;
};

Table ToCounterGroups(const Gear& gear) {
  Table groups;
  for (const auto& [group, gains] : gear) {
    Table counters;
    for (const auto& [name, amount] : gains) {
      counters.Push(Table{{"key", name}, {"value", amount}});
    }
    groups.Push(Table{{"group", group}, {"counterList", counters}});
  }
  return groups;
}

void TellEffects(Account& me, const Effects& effects) {
  constexpr int kFirstPid = 900000;  // those of a stage count from 1
  int pid = kFirstPid;
  for (const auto& [buff, params] : std::exchange(me.State<ToldGear>().effects, effects)) {
    me.Send("c_buff_del"_n, {me.Uid(), pid++, buff, ""});
  }
  Table buffs, pids, forGood, casters, once, all;
  for (const auto& [buff, params] : effects) {
    buffs.Push(buff);
    pids.Push(kFirstPid + pids.Count());
    forGood.Push(0);
    casters.Push(me.Uid());  // without one a buff is of level 1
    once.Push(1);
    all.Push(params);
  }
  if (!effects.empty()) {
    me.Send("c_buff_add"_n, {me.Uid(), buffs, pids, forGood, casters, once, all});
  }
}

void TellCounters(Account& me, const Value& companion, Gear& told, const Gear& now) {
  Gear changed = now;
  std::erase_if(changed, [&](const auto& group) {
    const auto old = told.find(group.first);
    return old != told.end() && old->second == group.second;
  });
  for (const auto& [group, gains] : told) {
    if (now.contains(group)) continue;
    me.Send("c_mercenary_counters_group_del"_n, {me.Uid(), companion["Id"_n], group});
  }
  told = now;
  if (changed.empty()) return;
  me.Send("c_mercenary_counters"_n, {me.Uid(), companion["Id"_n], ToCounterGroups(changed)});
}

// As the hero's own power is that of all who fight, so is what he wears worth what it gives to
// them.
void TellPowersOfWorn(Account& me) {
  ToldGear& told = me.State<ToldGear>();
  Powers relics, bodies;
  double titles = 0;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] != 1) continue;
    const Gear& gear = told.companions[companion["Id"_n].Int()];
    const int level = companion["MLevel"_n].Int();
    const bool isCaptain = companion["Id"_n] == me.role["UseMid"_n];
    for (const auto& [galaxy, power] : PowersOfRelics(gear, level)) relics[galaxy] += power;
    for (const auto& [type, power] : PowersOfBodies(me, level, isCaptain)) bodies[type] += power;
    const auto title = gear.find("称号");
    if (title != gear.end()) titles += PowerOfGains(title->second, level);
  }
  TellPowers(me, "c_get_galaxy_fighting"_n, told.relics, relics);
  TellPowers(me, "c_get_shenti_fighting"_n, told.bodies, bodies);
  titles = std::round(titles);
  if (std::exchange(told.titles, titles) != titles) me.Send("c_honor_active_fight"_n, {titles});
}

void TellChanges(Account& me) {
  ToldGear& told = me.State<ToldGear>();
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    TellCounters(me, companion, told.companions[companion["Id"_n].Int()], GearOf(me, companion));
  }
  TellPower(me, told.companions);
  TellPowersOfWorn(me);
  if (const Effects effects = EffectsOf(me); effects != told.effects) TellEffects(me, effects);
}

// A client that comes back may have some of it already.
void TellAllGear(Account& me) {
  me.State<ToldGear>() = {};
  TellChanges(me);
}

}  // namespace

void GearAsked::Add(const std::string& group, const AttributeGains& gains) const {
  if (!gains.empty()) std::ranges::copy(gains, std::back_inserter(gear[group]));
}

void EffectsAsked::Add(int buff, int level) const {
  effects.emplace_back(buff, "GalaxySkill," + std::to_string(level));
}

void EffectsAsked::Add(int buff, std::string_view source, double item, double value) const {
  effects.emplace_back(
      buff, text::Format("%s,%s,%s", {source, Value(item).ToText(), Value(value).ToText()}));
}

void TellGear(Account& me) {
  TellChanges(me);
  me.server.Raise(me, CompanionGrew{});
}

double PowerOf(Account& me, const Value& companion) {
  return PowerOf(me, companion, GearOf(me, companion));
}
std::map<std::string, double> SharesOf(Account& me, const Value& companion) {
  return SharesOf(me, companion, GearOf(me, companion));
}

Table ListEffects(Account& me) {
  Table list;
  for (const auto& [buff, params] : EffectsOf(me)) {
    list.Push(Table{{"key", std::to_string(buff)}, {"value", params}});
  }
  return list;
}

void TellEffectsAnew(Account& me) {
  me.State<ToldGear>().effects = {};
  TellGear(me);
}

Table CountersOf(Account& me, const Value& companion) {
  return companion ? ToCounterGroups(GearOf(me, companion)) : Table();
}

void AnswerGear(PracticeServer& server) { server.OnLogin(TellAllGear); }

// What companions get beside their level: one function works it out from everything that they and
// their player have, in groups that each replace the last one of their name.

#include "sim/practice/growth/gear.h"

#include "combat/buff/buffRow.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/gearRows.h"
#include "feature/growth/weaponRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/skills.h"
#include "sim/practice/growth/weapons.h"
#include "sim/practice/play/expedition.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"

namespace {

// How far the suites of each galaxy have grown; players see 1 as +0.
struct Galaxies {
  LASTS(Galaxies, levels)

  explicit Galaxies(const Caller& me) {
    for (const auto& [galaxy, set] : me.role["Genes"_n])
      levels[galaxy.Int()] = set["Level"_n].Int();
  }
  std::map<int, int> levels;
};

using Gear = std::map<std::string, AttributeGains>;  // by group

// What stands in the role of an account, for all that it wears.
struct Wearer {
  Caller& me;
  const Value& companion;
  int id = companion["Id"_n].Int();
  bool isCaptain = id == me.role["UseMid"_n];  // who has the effects of whole sets
};

// ---- What it has grown itself

void AddRank(const Wearer& who, Gear& gear) {
  const std::size_t pieces = who.companion["Items"_n].AsTable().Count();
  gear["进阶"] = StrengthOf(who.id, who.companion["RankLv"_n].Number() * kPercentOfRank +
                                        static_cast<double>(pieces) * kPercentOfPiece);
}

void AddStars(const Wearer& who, Gear& gear) {
  const double won = std::max(who.companion["Star"_n].Number() - 1, 0.0);
  gear["升星"] = StrengthOf(who.id, won * kPercentOfStar);
}

void AddMedals(const Wearer& who, Gear& gear) {
  AttributeGains gains;
  for (const auto& [medal, count] : who.companion["Medals"_n]) {
    for (const auto& [name, amount] : ItemRow::kTable.At(medal).MercenaryGains) {
      gains.emplace_back(name, amount * count.Number());
    }
  }
  if (!gains.empty()) gear["潜力"] = gains;
}

void AddTalents(const Wearer& who, Gear& gear) {
  const AttributeGains gains = GainsOfTalents(who.id, TalentsOf(who.me));
  if (!gains.empty()) gear["天赋"] = gains;
}

void AddWeapon(const Wearer& who, Gear& gear) {
  const int level = who.companion["WeaponEnhanceLv"_n].Int();
  if (level > 0) gear["武器"] = GainsOfWeapon(level);
}

void AddRunes(const Wearer& who, Gear& gear) {
  const std::vector<const ItemStack*> runes = RunesOf(who.me, who.id);
  AttributeGains gains = GainsOfSuits(KindsOf(runes));
  for (const ItemStack* const rune : runes) {
    std::ranges::copy(GainsOfRune(rune->ItemId, rune->Level), std::back_inserter(gains));
  }
  if (!gains.empty()) gear["符文"] = gains;
}

// ---- What its player wears for all

bool Serves(int galaxy, int companion) {
  const std::vector<int>& served = GalaxyRow::kTable.At(galaxy).MercenaryIds;
  return served.empty() || std::ranges::count(served, companion) > 0;
}

GeneContext ContextOf(Caller& me) {
  return {me.role["Level"_n].Int(), me.role["VipLevel"_n].Int(), {}};
}

// By galaxy.
std::map<int, GeneContext> WornGenesOf(Caller& me) {
  std::map<int, GeneContext> all;
  for (const ItemStack& stack : StacksOf(me)) {
    const GeneRow* const piece = stack.IsWorn() ? GeneRow::kTable.Find(stack.ItemId) : nullptr;
    if (piece)
      all.try_emplace(piece->Galaxy, ContextOf(me)).first->second.Wear(*piece, stack.Level);
  }
  return all;
}

void AddGenes(const Wearer& who, Gear& gear) {
  for (auto& [galaxy, worn] : WornGenesOf(who.me)) {
    if (!Serves(galaxy, who.id)) continue;
    gear["圣物" + std::to_string(galaxy)] =
        GainsOfGalaxy(galaxy, GalaxyLevel(who.me, galaxy), worn, who.isCaptain);
  }
}

// A suite of god bodies, and what its pieces activate.
struct WornBodies {
  const BodySuiteRow& suite;
  std::vector<const ItemStack*> pieces = {};
  std::vector<const BodySuiteRow::Tier*> tiers = {};
};

std::vector<WornBodies> WornBodiesOf(Caller& me) {
  std::vector<WornBodies> all;
  for (const BodySuiteRow& suite : BodySuiteRow::kTable) {
    WornBodies& worn = all.emplace_back(suite);
    for (const ItemStack& stack : StacksOf(me)) {
      const BodyRow* const piece = stack.IsWorn() ? BodyRow::kTable.Find(stack.ItemId) : nullptr;
      if (piece && piece->SuiteId == suite.id) worn.pieces.push_back(&stack);
    }
    BodyContext context{me.role["Level"_n].Int(), static_cast<int>(worn.pieces.size())};
    for (const BodySuiteRow::Tier& tier : suite.Attr) {
      if (tier.Condition.Holds(context)) worn.tiers.push_back(&tier);
    }
  }
  return all;
}

AttributeGains GainsOf(const WornBodies& worn, bool isCaptain) {
  AttributeGains gains;
  for (const ItemStack* const piece : worn.pieces) {
    std::ranges::copy(BodyRow::kTable.At(piece->ItemId).GainsAt(piece->Level, piece->HasSuffix),
                      std::back_inserter(gains));
  }
  for (const BodySuiteRow::Tier* const tier : worn.tiers) {
    std::ranges::copy(tier->AttrList, std::back_inserter(gains));
    if (tier->Fighting && isCaptain) gains.emplace_back(kWorthOfEffect, tier->Fighting);
  }
  return gains;
}

void AddBodies(const Wearer& who, Gear& gear) {
  AttributeGains all;
  for (const WornBodies& worn : WornBodiesOf(who.me)) {
    std::ranges::copy(GainsOf(worn, who.isCaptain), std::back_inserter(all));
  }
  if (!all.empty()) gear["神体"] = all;
}

void AddTitles(const Wearer& who, Gear& gear) {
  const AttributeGains gains = GainsOfTitles(who.me);
  if (!gains.empty()) gear["称号"] = gains;
}

void AddSupplies(const Wearer& who, Gear& gear) {
  const double percent = AttackInExpedition(who.me);
  if (percent) gear["文明之战"] = {{"增加全攻击", percent}};
}

// ---- All together

constexpr void (*kSources[])(const Wearer& who, Gear& gear) = {
    AddRank,  AddStars, AddMedals, AddTalents, AddWeapon,
    AddRunes, AddGenes, AddBodies, AddTitles,  AddSupplies};

Gear GearOf(Caller& me, const Value& companion) {
  Gear gear;
  for (const auto add : kSources) add({me, companion}, gear);
  return gear;
}

// ---- Combat power

std::map<std::string, double> SharesOf(Caller& me, const Value& companion, const Gear& gear) {
  constexpr double kPowerOfLevel = 200;
  const int id = companion["Id"_n].Int(), level = companion["MLevel"_n].Int();
  std::map<std::string, double> shares{{"等级", kPowerOfLevel * level},
                                       {"技能", CalSkillFighting(id, SkillsOf(me))},
                                       {"天赋", CalGiftFighting(id, TalentsOf(me))}};
  for (const auto& [group, gains] : gear) shares[group] += PowerOfGains(gains, level);
  return shares;
}

double PowerOf(Caller& me, const Value& companion, const Gear& gear) {
  double power = 0;
  for (const auto& [source, share] : SharesOf(me, companion, gear)) power += share;
  return std::round(power);
}

// The hero's own is that of all who fight. Whoever loses some comes first, as clients show the last
// change: a new captain's gain, and not what the old one has lost with his place.
void TellPower(Caller& me, const std::map<int, Gear>& gear) {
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

using Powers = std::map<int, double>;

// By galaxy, and by type of god body: what they give to the captain.
Powers PowersOfRelics(const Gear& gear, int level) {
  Powers powers;
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    const auto group = gear.find("圣物" + std::to_string(galaxy.id));
    powers[galaxy.id] = group == gear.end() ? 0 : PowerOfGains(group->second, level);
  }
  return powers;
}
Powers PowersOfBodies(Caller& me, int level) {
  Powers powers;
  for (const WornBodies& worn : WornBodiesOf(me)) {
    powers[worn.suite.ShenTiType] += PowerOfGains(GainsOf(worn, true), level);
  }
  return powers;
}

void TellPowers(Caller& me, Name message, Powers& told, const Powers& now) {
  double total = 0;
  for (const auto& [which, power] : now) total += power;
  for (const auto& [which, power] : now) {
    if (std::exchange(told[which], power) != power) {
      me.Send(message, {std::round(total), std::round(power)});
    }
  }
}

// ---- Effects

// The effects of whole sets, on the hero: buffs with their parameters.
using Effects = std::vector<std::pair<int, std::string>>;

Effects EffectsOf(Caller& me) {
  Effects effects;
  const auto add = [&effects](int buff, int level) {
    effects.emplace_back(buff, "GalaxySkill," + std::to_string(level));
  };
  for (auto& [galaxy, worn] : WornGenesOf(me)) {
    if (!Serves(galaxy, me.role["UseMid"_n].Int())) continue;
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
      if (!suite.Condition.Holds(worn)) continue;
      for (const Id<BuffRow>& buff : suite.Effect) add(buff.Int(), GalaxyLevel(me, galaxy));
    }
  }
  for (const WornBodies& worn : WornBodiesOf(me)) {
    for (const BodySuiteRow::Tier* const tier : worn.tiers) {
      if (tier->BuffId) add(tier->BuffId.Int(), 1);
    }
  }
  const std::vector<int> runes = KindsOf(RunesOf(me, me.role["UseMid"_n].Int()));
  for (const int buff : EffectsOfSuits(runes)) add(buff, 1);
  return effects;
}

// What its client knows.
struct ToldGear {
  std::map<int, Gear> companions;
  Effects effects;
  Powers relics, bodies;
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

void TellEffects(Caller& me, const Effects& effects) {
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

void TellCounters(Caller& me, const Value& companion, Gear& told, const Gear& now) {
  Gear changed = now;
  std::erase_if(changed, [&](const auto& group) {
    const auto old = told.find(group.first);
    return old != told.end() && old->second == group.second;
  });
  for (const auto& [group, gains] : told) {
    if (!now.contains(group)) changed[group] = {};
  }
  told = now;
  if (changed.empty()) return;
  me.Send("c_mercenary_counters"_n, {me.Uid(), companion["Id"_n], ToCounterGroups(changed)});
}

void TellChanges(Caller& me) {
  ToldGear& told = me.State<ToldGear>();
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    TellCounters(me, companion, told.companions[companion["Id"_n].Int()], GearOf(me, companion));
  }
  TellPower(me, told.companions);
  const Value captain = CompanionOf(me, me.role["UseMid"_n]);
  const int level = captain["MLevel"_n].Int();
  TellPowers(me, "c_get_galaxy_fighting"_n, told.relics,
             PowersOfRelics(told.companions[captain["Id"_n].Int()], level));
  TellPowers(me, "c_get_shenti_fighting"_n, told.bodies, PowersOfBodies(me, level));
  if (const Effects effects = EffectsOf(me); effects != told.effects) TellEffects(me, effects);
}

// A client that comes back may have some of it already.
void TellAllGear(Caller& me) {
  me.State<ToldGear>() = {};
  TellChanges(me);
}

}  // namespace

GeneContext GenesOf(Caller& me, int galaxy) {
  const std::map<int, GeneContext> all = WornGenesOf(me);
  const auto found = all.find(galaxy);
  return found == all.end() ? ContextOf(me) : found->second;
}

int GalaxyLevel(Caller& me, int galaxy) {
  const std::map<int, int>& levels = me.State<Galaxies>().levels;
  const auto found = levels.find(galaxy);
  return found == levels.end() ? 1 : found->second;
}

void SetGalaxyLevel(Caller& me, int galaxy, int level) {
  me.State<Galaxies>().levels[galaxy] = level;
}

void TellGear(Caller& me) {
  TellChanges(me);
  me.server.Raise(me, CompanionGrew{});
}

double PowerOf(Caller& me, const Value& companion) {
  return PowerOf(me, companion, GearOf(me, companion));
}
std::map<std::string, double> SharesOf(Caller& me, const Value& companion) {
  return SharesOf(me, companion, GearOf(me, companion));
}

void TellEffectsAnew(Caller& me) {
  me.State<ToldGear>().effects = {};
  TellGear(me);
}

Table CountersOf(Caller& me, const Value& companion) {
  return companion ? ToCounterGroups(GearOf(me, companion)) : Table();
}

void AnswerGear(PracticeServer& server) { server.OnLogin(TellAllGear); }

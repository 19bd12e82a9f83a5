// What companions get beside their level: one function works it out from everything that they and
// their player have, in groups that each replace the last one of their name.

#include "sim/practice/gear.h"

#include "combat/buff/buffRow.h"
#include "feature/gearRows.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/weaponRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/companions.h"
#include "sim/practice/weapons.h"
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
};

template <class T, class Amount>
void AddCounters(AttributeGains& gains, const CounterList<T>& list, const Amount& amount) {
  for (const auto& [name, of] : list) gains.emplace_back(name, amount(of));
}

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

struct WornGenes {
  GeneContext context;
  std::vector<const ItemStack*> pieces;
};

// By galaxy.
std::map<int, WornGenes> WornGenesOf(Caller& me) {
  std::map<int, WornGenes> all;
  for (const ItemStack& stack : StacksOf(me)) {
    const GeneRow* const piece = stack.IsWorn() ? GeneRow::kTable.Find(stack.ItemId) : nullptr;
    if (!piece) continue;
    WornGenes& worn = all[piece->Galaxy];
    worn.context.heroLevel = me.role["Level"_n].Int();
    worn.context.vipLevel = me.role["VipLevel"_n].Int();
    worn.context.worn[piece->Index[0] - 1] = {piece->Quality, stack.Level};
    worn.pieces.push_back(&stack);
  }
  return all;
}

void AddGenes(const Wearer& who, Gear& gear) {
  for (auto& [galaxy, worn] : WornGenesOf(who.me)) {
    if (!Serves(galaxy, who.id)) continue;
    AttributeGains& gains = gear["圣物" + std::to_string(galaxy)];
    for (const ItemStack* const piece : worn.pieces) {
      AddCounters(gains, GeneRow::kTable.At(piece->ItemId).BaseAttributeList,
                  [&](const Id<GeneCurveRow>& curve) { return curve->At(piece->Level); });
    }
    const int level = GalaxyLevel(who.me, galaxy);
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
      if (!suite.Condition.Holds(worn.context)) continue;
      AddCounters(gains, suite.AttrList,
                  [&](const Id<GeneCurveRow>& curve) { return curve->At(level); });
    }
  }
}

std::vector<const BodyRow*> WornBodiesOf(Caller& me) {
  std::vector<const BodyRow*> worn;
  for (const ItemStack& stack : StacksOf(me)) {
    const BodyRow* const item = stack.IsWorn() ? BodyRow::kTable.Find(stack.ItemId) : nullptr;
    if (item) worn.push_back(item);
  }
  return worn;
}

std::vector<const BodySuiteRow::Tier*> BodyTiers(Caller& me) {
  std::map<int, int> suites;
  for (const BodyRow* const item : WornBodiesOf(me)) ++suites[item->SuiteId];
  std::vector<const BodySuiteRow::Tier*> tiers;
  for (const auto& [suite, worn] : suites) {
    BodyContext context{me.role["Level"_n].Int(), worn};
    for (const BodySuiteRow::Tier& tier : BodySuiteRow::kTable.At(suite).Attr) {
      if (tier.Condition.Holds(context)) tiers.push_back(&tier);
    }
  }
  return tiers;
}

void AddBodies(const Wearer& who, Gear& gear) {
  const auto asTold = [](double amount) { return amount; };
  AttributeGains gains;
  for (const BodyRow* const item : WornBodiesOf(who.me)) {
    AddCounters(gains, item->BaseAttributeList, asTold);
  }
  for (const auto* const tier : BodyTiers(who.me)) AddCounters(gains, tier->AttrList, asTold);
  if (!gains.empty()) gear["神体"] = gains;
}

// ---- All together

constexpr void (*kSources[])(const Wearer& who, Gear& gear) = {
    AddRank, AddStars, AddMedals, AddWeapon, AddRunes, AddGenes, AddBodies};

Gear GearOf(Caller& me, const Value& companion) {
  Gear gear;
  for (const auto add : kSources) add({me, companion}, gear);
  return gear;
}

double WorthOf(const Gear& gear) {
  double worth = 0;
  for (const auto& [group, gains] : gear) worth += CalFightingByAtts(nullptr, gains, false);
  return worth;
}

// The effects of whole sets, on the hero: buffs with their parameters.
using Effects = std::vector<std::pair<int, std::string>>;

Effects EffectsOf(Caller& me) {
  Effects effects;
  const auto add = [&effects](const Id<BuffRow>& buff, int level) {
    effects.emplace_back(buff.Int(), "GalaxySkill," + std::to_string(level));
  };
  for (auto& [galaxy, worn] : WornGenesOf(me)) {
    if (!Serves(galaxy, me.role["UseMid"_n].Int())) continue;
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
      if (!suite.Condition.Holds(worn.context)) continue;
      for (const Id<BuffRow>& buff : suite.Effect) {
        add(buff, suite.StepAt(GalaxyLevel(me, galaxy)));
      }
    }
  }
  for (const auto* const tier : BodyTiers(me)) {
    if (tier->BuffId) add(tier->BuffId, 1);
  }
  const std::vector<int> runes = KindsOf(RunesOf(me, me.role["UseMid"_n].Int()));
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    if (std::cmp_equal(suit.CountIn(runes), suit.Runes.size())) add(suit.Effect, 1);
  }
  return effects;
}

// What its client knows.
struct ToldGear {
  std::map<int, Gear> companions;
  Effects effects;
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
  Table buffs, pids, nothing, once, all;
  for (const auto& [buff, params] : effects) {
    buffs.Push(buff);
    pids.Push(kFirstPid + pids.Count());
    nothing.Push(0);
    once.Push(1);
    all.Push(params);
  }
  if (!effects.empty()) {
    me.Send("c_buff_add"_n, {me.Uid(), buffs, pids, nothing, nothing, once, all});
  }
}

// A client that comes back may have some of it already.
void TellAllGear(Caller& me) {
  me.State<ToldGear>() = {};
  TellGear(me);
}

}  // namespace

int GalaxyLevel(Caller& me, int galaxy) {
  const std::map<int, int>& levels = me.State<Galaxies>().levels;
  const auto found = levels.find(galaxy);
  return found == levels.end() ? 1 : found->second;
}

void SetGalaxyLevel(Caller& me, int galaxy, int level) {
  me.State<Galaxies>().levels[galaxy] = level;
}

void TellGear(Caller& me) {
  ToldGear& told = me.State<ToldGear>();
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const Value& id = companion["Id"_n];
    const Gear now = GearOf(me, companion);
    const auto [before, isNew] = told.companions.try_emplace(id.Int(), Gear());
    Gear changed = now;
    std::erase_if(changed, [&](const auto& group) {
      const auto old = before->second.find(group.first);
      return old != before->second.end() && old->second == group.second;
    });
    for (const auto& [group, gains] : before->second) {
      if (!now.contains(group)) changed[group] = {};
    }
    if (!changed.empty()) {
      me.Send("c_mercenary_counters"_n, {me.Uid(), id, ToCounterGroups(changed)});
    }
    if (!isNew) AddPowerOf(me, companion, WorthOf(now) - WorthOf(before->second));
    before->second = now;
  }
  if (const Effects effects = EffectsOf(me); effects != told.effects) TellEffects(me, effects);
}

void TellEffectsAnew(Caller& me) {
  me.State<ToldGear>().effects = {};
  TellGear(me);
}

Table CountersOf(Caller& me, const Value& companion) {
  return companion ? ToCounterGroups(GearOf(me, companion)) : Table();
}

void AnswerGear(PracticeServer& server) { server.OnLogin(TellAllGear); }

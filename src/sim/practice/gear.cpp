// What a role wears beside its bag works by itself: its bonuses are told at the login.

#include "sim/practice/gear.h"

#include "combat/buff/buffRow.h"
#include "feature/gearRows.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kFirstPid = 900000;  // of the buffs; those of a stage count from 1

class Bonuses {
 public:
  explicit Bonuses(const Table& role) {
    for (const auto& [galaxy, set] : role["Genes"_n]) WearGenes(role, galaxy.Int(), set);
    if (const Value& bodies = role["Bodies"_n]) WearBodies(role, bodies);
  }

  Table CountersOf(const Value& companion) const {
    Table groups;
    for (const Group& group : m_Groups) {
      const std::vector<int>& some = group.companions;
      if (!some.empty() && std::ranges::count(some, companion.Int()) == 0) continue;
      groups.Push(Table{{"group", group.name}, {"counterList", group.counters}});
    }
    return groups;
  }
  void TellBuffs(Caller& me) const {
    if (m_Buffs.Empty()) return;
    Table pids, nothing, once;
    for (std::size_t i = 0; i < m_Buffs.Count(); ++i) {
      pids.Push(kFirstPid + i);
      nothing.Push(0);
      once.Push(1);
    }
    me.Send("c_buff_add"_n, {me.Uid(), m_Buffs, pids, nothing, nothing, once, m_Params});
  }

 private:
  struct Group {
    std::string name;
    std::vector<int> companions = {};  // none = it is for all
    Table counters = {};

    template <class T, class Amount>
    void Add(const CounterList<T>& list, const Amount& amount) {
      for (const auto& [counter, of] : list) {
        counters.Push(Table{{"key", counter}, {"value", amount(of)}});
      }
    }
  };

  // `set` is {Level, Pieces}.
  void WearGenes(const Table& role, int galaxy, const Value& set) {
    Group& group = m_Groups.emplace_back("圣物" + std::to_string(galaxy),
                                         GalaxyRow::kTable.At(galaxy).MercenaryIds);
    const int level = set["Level"_n].Int();
    const auto atLevel = [level](const Id<GeneCurveRow>& curve) { return curve->At(level); };
    GeneContext context{
        .heroLevel = role["Level"_n].Int(), .vipLevel = role["VipLevel"_n].Int(), .worn = {}};
    for (const auto& [place, id] : set["Pieces"_n]) {
      const GeneRow& piece = GeneRow::kTable.At(id);
      context.worn[piece.Index[0] - 1] = {piece.Quality, level};
      group.Add(piece.BaseAttributeList, atLevel);
    }
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
      if (!suite.Condition.Holds(context)) continue;
      group.Add(suite.AttrList, atLevel);
      for (const Id<BuffRow>& buff : suite.Effect) AddBuff(buff, suite.StepAt(level));
    }
  }

  void WearBodies(const Table& role, const Value& items) {
    Group& group = m_Groups.emplace_back("神体");
    const auto asTold = [](double amount) { return amount; };
    std::map<int, int> suites;
    for (const auto& [place, id] : items) {
      const BodyRow& item = BodyRow::kTable.At(id);
      ++suites[item.SuiteId];
      group.Add(item.BaseAttributeList, asTold);
    }
    for (const auto& [suite, worn] : suites) {
      BodyContext context{role["Level"_n].Int(), worn};
      for (const BodySuiteRow::Tier& tier : BodySuiteRow::kTable.At(suite).Attr) {
        if (!tier.Condition.Holds(context)) continue;
        group.Add(tier.AttrList, asTold);
        if (tier.BuffId) AddBuff(tier.BuffId, 1);
      }
    }
  }

  void AddBuff(const Id<BuffRow>& buff, int level) {
    m_Buffs.Push(buff.Key());
    m_Params.Push("GalaxySkill," + std::to_string(level));
  }

  std::vector<Group> m_Groups;
  Table m_Buffs, m_Params;
};

void TellGear(Caller& me) {
  const Bonuses bonuses(me.role);
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const Value& id = companion["Id"_n];
    const Table groups = bonuses.CountersOf(id);
    if (!groups.Empty()) me.Send("c_mercenary_counters"_n, {me.Uid(), id, groups});
  }
  bonuses.TellBuffs(me);
}

}  // namespace

Table CountersOf(const Table& role, const Value& companion) {
  return Bonuses(role).CountersOf(companion);
}

void AnswerGear(PracticeServer& server) { server.OnLogin(TellGear); }

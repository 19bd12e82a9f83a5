// What a role wears beside its bag works by itself: its bonuses are told at the login.

#include "combat/buff/buffRow.h"
#include "feature/gearRows.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kFirstPid = 900000;  // of the buffs; those of a stage count from 1

class Bonuses {
 public:
  template <class T, class Amount>
  void Add(const CounterList<T>& list, const Amount& amount) {
    for (const auto& [name, of] : list) {
      m_Counters.Push(Table{{"key", name}, {"value", amount(of)}});
    }
  }
  void Add(const Id<BuffRow>& buff, int level) {
    m_Buffs.Push(buff.Key());
    m_Params.Push("GalaxySkill," + std::to_string(level));
  }

  void TellCounters(Caller& me, std::string_view group, const std::vector<int>& companions) {
    const Table counts = Table::List({Table{{"group", group}, {"counterList", m_Counters}}});
    for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
      const Value& id = companion["Id"_n];
      if (companions.empty() || std::ranges::count(companions, id.Int()) > 0) {
        me.Send("c_mercenary_counters"_n, {me.Uid(), id, counts});
      }
    }
    m_Counters = {};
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
  Table m_Counters, m_Buffs, m_Params;
};

// `set` is {Level, Pieces}.
void WearGenes(Caller& me, Bonuses& bonuses, int galaxy, const Value& set) {
  const int level = set["Level"_n].Int();
  const auto atLevel = [level](const Id<GeneCurveRow>& curve) { return curve->At(level); };
  GeneContext context{
      .heroLevel = me.role["Level"_n].Int(), .vipLevel = me.role["VipLevel"_n].Int(), .worn = {}};
  for (const auto& [place, id] : set["Pieces"_n]) {
    const GeneRow& piece = GeneRow::kTable.At(id);
    context.worn[piece.Index[0] - 1] = {piece.Quality, level};
    bonuses.Add(piece.BaseAttributeList, atLevel);
  }
  for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
    if (!suite.Condition.Holds(context)) continue;
    bonuses.Add(suite.AttrList, atLevel);
    for (const Id<BuffRow>& buff : suite.Effect) bonuses.Add(buff, suite.StepAt(level));
  }
  bonuses.TellCounters(me, "圣物" + std::to_string(galaxy),
                       GalaxyRow::kTable.At(galaxy).MercenaryIds);
}

void WearBodies(Caller& me, Bonuses& bonuses, const Value& items) {
  const auto asTold = [](double amount) { return amount; };
  std::map<int, int> suites;
  for (const auto& [place, id] : items) {
    const BodyRow& item = BodyRow::kTable.At(id);
    ++suites[item.SuiteId];
    bonuses.Add(item.BaseAttributeList, asTold);
  }
  for (const auto& [suite, worn] : suites) {
    BodyContext context{me.role["Level"_n].Int(), worn};
    for (const BodySuiteRow::Tier& tier : BodySuiteRow::kTable.At(suite).Attr) {
      if (!tier.Condition.Holds(context)) continue;
      bonuses.Add(tier.AttrList, asTold);
      if (tier.BuffId) bonuses.Add(tier.BuffId, 1);
    }
  }
  bonuses.TellCounters(me, "神体", {});
}

void TellGear(Caller& me) {
  Bonuses bonuses;
  for (const auto& [galaxy, set] : me.role["Genes"_n]) WearGenes(me, bonuses, galaxy.Int(), set);
  if (const Value& bodies = me.role["Bodies"_n]) WearBodies(me, bonuses, bodies);
  bonuses.TellBuffs(me);
}

}  // namespace

void AnswerGear(PracticeServer& server) { server.OnLogin(TellGear); }

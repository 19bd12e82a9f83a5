// How much each thing that a player can grow by adds to his captain's combat power.

#include "feature/growth/strong.h"
#include "feature/fightingCal.h"
#include "sim/practice/companions.h"
#include "sim/practice/gear.h"
#include "sim/practice/skills.h"
#include "sim/practiceServer.h"

namespace {

std::map<std::string, double> SharesOf(Caller& me, const Value& companion) {
  const int id = companion["Id"_n].Int();
  std::map<std::string, double> shares{{"技能", CalSkillFighting(id, SkillsOf(me))},
                                       {"天赋", CalGiftFighting(id, TalentsOf(me))}};
  for (const auto& [place, group] : CountersOf(me, companion)) {
    AttributeGains gains;
    for (const auto& [i, counter] : group["counterList"_n]) {
      gains.emplace_back(counter["key"_n].AsName(), counter["value"_n].Number());
    }
    shares[group["group"_n].ToText()] += CalFightingByAtts(nullptr, gains, false);
  }
  return shares;
}

void s_get_strengthen_info(Caller& me) {
  const auto shares = SharesOf(me, CompanionOf(me, me.role["UseMid"_n]));
  Table list;
  for (const StrongRow& way : StrongRow::kTable) {
    double power = 0;
    for (const auto& [name, share] : shares) power += name.starts_with(way.name) ? share : 0;
    list.Push(Table{{"Id", way.id}, {"Value", std::round(power)}});
  }
  me.Send("c_get_strengthen_info"_n, {list});
}

}  // namespace

void AnswerStrong(PracticeServer& server) { ANSWER(s_get_strengthen_info); }

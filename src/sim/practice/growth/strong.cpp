// How much each thing that a player can grow by adds to his captain's combat power.

#include "feature/growth/strong.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practiceServer.h"

namespace {

void s_get_strengthen_info(Account& me) {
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

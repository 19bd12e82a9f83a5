// Festivals, whose goals are days of logging in.

#include "sim/practice/activity/deals.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

void TellFestival(Caller& me) {
  Table list;
  for (const auto& [place, state] : DealsOf(me, DealPage::kFestival)) {
    list.Push(Table{{"CompCount", state.have}, {"Status", state.status}});
  }
  me.Send("c_festival_achieve_data"_n, {list});
}

void s_festival_achieve_get_reward(Caller& me, int Index) {
  const Rewards rewards = TakeDeal(me, DealPage::kFestival, Index);
  if (rewards.empty()) return;
  TellFestival(me);
  ShowRewards(me, rewards);
}

}  // namespace

void AnswerFestivals(PracticeServer& server) {
  ANSWER(s_festival_achieve_get_reward);
  server.Tells(TellFestival);
}

// Festivals, whose goals are days of logging in.

#include "feature/activity/schedule.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

void TellFestival(Account& me) {
  Table list;
  for (const auto& [place, state] : DealsOf(me, DealPage::kFestival)) {
    list.Push(Table{{"CompCount", state.have}, {"Status", state.status}});
  }
  me.Send("c_festival_achieve_data"_n, {list});
}

void s_festival_achieve_get_reward(Account& me, int Index) {
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kFestival, Index);
  if (!rewards) return;
  TellFestival(me);
  ShowRewards(me, *rewards);
}

// For a busy day, while they can be exchanged.
void GiveEmblems(Account& me, const DayChestEmptied& chest) {
  const bool isTime =
      RunningActivity(me, Schedule::kEmblems) || RunningActivity(me, Schedule::kFestival);
  if (!chest.isLast || !isTime) return;
  const Rewards emblems{{54100, 10}};
  GiveWon(me, emblems);
  ShowRewards(me, emblems);
}

}  // namespace

void AnswerFestivals(PracticeServer& server) {
  ANSWER(s_festival_achieve_get_reward);
  server.Tells(TellFestival);
  server.On(GiveEmblems);
}

// Festivals, whose goals are days of logging in. What is left at the end of one comes by mail.

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/activity/signing.h"
#include "sim/practice/rewards.h"

namespace {

// Only days of the festival count.
Goals FestivalIn(Caller& me, const ActivityRow& event) {
  Goals goals;
  const GoalGroup* const festival = GoalGroup::kFestival.Find(event.ID);
  const std::set<int>& logins = me.State<Ledger>().loginDays;
  const auto days = std::distance(logins.lower_bound(FirstDayOf(me, event)), logins.end());
  for (int i = 1; festival && std::cmp_less_equal(i, festival->goals.size()); ++i) {
    goals[i] = StateOf(me, OfEdition("festival", event.ID), i, static_cast<double>(days),
                       festival->goals[i - 1].CompCount);
  }
  return goals;
}

// What is done later does not count.
void PayForFestivals(Caller& me, const LoginDayComes& /*event*/) {
  PayForPast(me, Schedule::kFestival, [](Caller& who, const ActivityRow& event) {
    Rewards owed;
    for (const auto& [place, state] : FestivalIn(who, event)) {
      if (state.first != kUsual.ready) continue;
      TakeUnasked(who, OfEdition("festival", event.ID), place,
                  GoalGroup::kFestival.At(event.ID).goals[place - 1].Rewards, owed);
    }
    return owed;
  });
}

void TellFestival(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kFestival);
  Table list;
  for (const auto& [place, state] : event ? FestivalIn(me, *event) : Goals()) {
    list.Push(Table{{"CompCount", state.second}, {"Status", state.first}});
  }
  me.Send("c_festival_achieve_data"_n, {list});
}

void s_festival_achieve_get_reward(Caller& me, int Index) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kFestival);
  if (!event) return me.Refuse();
  const bool isDue = IsReached(FestivalIn(me, *event), Index);
  const Rewards rewards =
      isDue ? GoalGroup::kFestival.At(event->ID).goals[Index - 1].Rewards : Rewards();
  if (!Claim(me, OfEdition("festival", event->ID), Index, isDue, rewards)) return;
  TellFestival(me);
  ShowRewards(me, rewards);
}

}  // namespace

void AnswerFestivals(PracticeServer& server) {
  ANSWER(s_festival_achieve_get_reward);
  server.Tells(TellFestival);
  server.On(PayForFestivals);
}

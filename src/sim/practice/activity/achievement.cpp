// Achievements, and the titles that are earned like them.

#include <algorithm>

#include "feature/activity/achieveRow.h"
#include "record/honorRow.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/ledger.h"
#include "sim/practice/measures.h"
#include "sim/practice/rewards.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"

namespace {

// What was once reached can be claimed, though days in a row have broken off or a rank is lost.
std::pair<int, double> StateOf(Account& me, const AchieveRow& row) {
  const double have = MeasureOf(me, row.CurValue);
  std::set<int>& reached = me.State<Ledger>().reached["achievement"];
  if (Taken(me, "achievement").contains(row.id)) {
    reached.erase(row.id);
    return {kTakenGoal, have};
  }
  if (have >= row.ToValue) reached.insert(row.id);
  if (!reached.contains(row.id)) return {kOpenGoal, have};
  return {kReadyGoal, std::max(have, row.ToValue)};
}

Goals AchievementsOf(Account& me) {
  Goals goals;
  for (const AchieveRow& row : AchieveRow::kTable) {
    if (IsWithinReach(me, row.CurValue, row.ToValue)) goals[row.id] = StateOf(me, row);
  }
  return goals;
}

// The titles that it has earned since this was last asked. One that lasts for a while comes again
// with each further time.
void GrantEarnedTitles(Account& me) {
  constexpr double kMostTimes = 1e6;  // the file may say anything
  std::vector<int> granted;
  for (const HonorRow& title : HonorRow::kTable) {
    if (!title.CurValue) continue;
    const double earned = MeasureOf(me, title.CurValue) / title.ToValue;
    const int times = static_cast<int>(std::clamp(earned, 0.0, kMostTimes));
    const bool isFirst = !title.Delay || times <= 1;
    const std::string turn = isFirst ? "title" : "title " + std::to_string(times);
    if (times > 0 && Taken(me, turn).insert(title.id).second) granted.push_back(title.id);
  }
  GrantTitles(me, granted);
}

void TellAchievements(Account& me) {
  GrantEarnedTitles(me);
  Table list;
  for (const auto& [id, state] : me.State<Ledger>().achievements = AchievementsOf(me)) {
    list.Push(Table{{"id", id}, {"status", state.first}, {"curvalue", state.second}});
  }
  me.Send("c_achieve_open"_n, {list});
}

void TellMovedAchievements(Account& me, const GoalsMoved& /*event*/) {
  GrantEarnedTitles(me);
  Table ids, statuses, values;
  for (const auto& [id, state] : NewsOf(me.State<Ledger>().achievements, AchievementsOf(me))) {
    ids.Push(id);
    statuses.Push(state.first);
    values.Push(state.second);
  }
  if (!ids.Empty()) me.Send("c_achieve_chgstatus"_n, {ids, statuses, values});
}

void s_achieve_getreward(Account& me, int Id) {
  const Goals goals = AchievementsOf(me);
  const auto found = goals.find(Id);
  const bool isDue = found != goals.end() && found->second.first != kOpenGoal;
  const Rewards rewards = isDue ? AchieveRow::kTable.At(Id).Reward : Rewards();
  if (!Claim(me, "achievement", Id, isDue, rewards)) return;
  me.server.Raise(me, GoalsMoved{});
  me.Send("c_achieve_getreward"_n, {Id, 1});
}

}  // namespace

void AnswerAchievements(PracticeServer& server) {
  ANSWER(s_achieve_getreward);
  server.OnLogin(TellAchievements);
  server.On(TellMovedAchievements);
}

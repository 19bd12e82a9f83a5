// The recruiting celebration: goals that bring points, and boxes that open with those.

#include "base/row/neededRows.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

Table CelebrationGoal(int id, const DealState& state) {
  double total = 0;
  for (const Deal& goal : NeededRow<DealPage, DealPage::kCelebration>().In(1)) {
    if (goal.id == id) total = goal.Need;
  }
  return {{"TargetKey", id},
          {"Total", total},
          {"Cur", state.have},
          {"Type", id},  // each counts something else
          {"Status", state.status}};
}

void TellCelebration(Account& me) {
  Table goals, boxes;
  for (const auto& [id, state] : DealsOf(me, DealPage::kCelebration)) {
    goals.Push(CelebrationGoal(id, state));
  }
  double score = 0;
  for (const auto& [id, state] : DealsOf(me, DealPage::kCelebrationBoxes)) {
    boxes.Push(Table{{"RewardKey", id}, {"Status", state.status}});
    score = std::max(score, state.have);
  }
  me.Send("c_recruit_system_data"_n, {goals, boxes, score});
}

void TellMovedCelebration(Account& me, const GoalsMoved& /*event*/) {
  for (const auto& [id, state] : NewsOfDeals(me, DealPage::kCelebration)) {
    const Table goal = CelebrationGoal(id, state);
    me.Send("c_update_recruitsystem_data"_n,
            {id, goal["Cur"_n], goal["Total"_n], goal["Type"_n], goal["Status"_n]});
  }
}

// Of one of the goals, or a box.
void s_go_and_get_reward(Account& me, int Type, int Key) {
  constexpr int kGoal = 1, kBox = 2, kNone = -1;
  if (IsClosed(me, "福利")) return;
  if (Type != kGoal && Type != kBox) return me.Refuse();
  const bool isBox = Type == kBox;
  if (!TakeDeal(me, isBox ? DealPage::kCelebrationBoxes : DealPage::kCelebration, Key)) return;
  TellCelebration(me);
  const Table goal = isBox ? Table{{"Status", kNone}}
                           : CelebrationGoal(Key, DealsOf(me, DealPage::kCelebration)[Key]);
  const double score = DealsOf(me, DealPage::kCelebrationBoxes).begin()->second.have;
  me.Send("c_go_and_get_reward"_n, {isBox ? Key : 0, isBox ? kTakenGoal : 0, score, goal});
}

}  // namespace

void AnswerCelebration(PracticeServer& server) {
  ANSWER(s_go_and_get_reward);
  server.Tells(TellCelebration);
  server.On(TellMovedCelebration);
}

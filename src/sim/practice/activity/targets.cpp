// Lists of targets, one after the other.

#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kTargetType = 1;

void TellTargets(Account& me) {
  Table statuses, counts;
  for (const auto& [index, state] : DealsOf(me, DealPage::kTargets)) {
    statuses.Push(state.status);
    counts.Push(state.have);
  }
  me.Send("c_TargetReward_List"_n, {statuses.Empty() ? 0 : 1, kTargetType, statuses, counts});
}

void TellMovedTargets(Account& me, const GoalsMoved& /*event*/) {
  for (const auto& [index, state] : NewsOfDeals(me, DealPage::kTargets)) {
    me.Send("c_TargetReward_chgstatus"_n, {1, kTargetType, index, state.status, state.have});
  }
}

void s_TargetReward_getreward(Account& me, int TypeId, int Index) {
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kTargets, Index);
  if (!rewards) return;
  me.Send("c_TargetReward_getreward"_n, {TypeId, Index, 1});
  ShowRewards(me, *rewards);
}

}  // namespace

void AnswerTargets(PracticeServer& server) {
  ANSWER(s_TargetReward_getreward);
  server.Tells(TellTargets);
  server.On(TellMovedTargets);
}

// What comes back of payments.

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

int StatusIn(const DealStates& states, int deal) {
  const auto found = states.find(deal);
  return found == states.end() ? kOpenGoal : found->second.status;
}

// Before its last day there is nothing to tell.
void TellRebate(Account& me) {
  const DealStates states = DealsOf(me, DealPage::kRebate);
  Table rewards;
  for (const auto& [id, state] : states) {
    const Reward reward = GivesOf(me, DealPage::kRebate, id)[0];
    rewards.Push(Table{{"ItemId", reward.item.Int()}, {"Num", reward.Amount}});
  }
  me.Send("c_cumulative_pay_inner_reward_statu"_n,
          {StatusIn(states, 1), StatusIn(states, 2), me.Get("VipLevel"_n), rewards});
}

void s_cumulative_pay_inner_reward(Account& me, int Id) {
  if (IsClosed(me, "福利")) return;
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kRebate, Id);
  if (!rewards) return;
  ShowRewards(me, *rewards);
  TellRebate(me);
}

void TellPaidAhead(Account& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kPayAhead);
  if (!activity) return;
  const BookingPayRow& offer = BookingPayRow::kTable.At(activity->ID);
  const double begin = WindowOf(me, *activity).begin;
  const auto daysOf = [begin](const std::vector<int>& days) {
    constexpr double kDay = 24 * 60 * 60;
    return Table::List({begin + (days[0] - 1) * kDay, begin + days[1] * kDay});
  };
  const double diamonds = GivesOf(me, DealPage::kReturned, 1)[0].Amount;
  me.Send("c_booking_pay_msg"_n,
          {diamonds / offer.RechargePre / PayGoods::kGoldPerYuan, diamonds,
           StatusIn(DealsOf(me, DealPage::kReturned), 1), Table::List({offer.RechargePre}),
           daysOf(offer.RechargeTime), daysOf(offer.GetTime)});
}

void s_booking_pay_get_return_money(Account& me) {
  if (IsClosed(me, "福利")) return;
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kReturned, 1);
  if (!rewards) return;
  ShowRewards(me, *rewards);
  me.Send("c_booking_pay_get_return_money"_n, {rewards->front().Amount, kTakenGoal});
}

void TellReturns(Account& me) {
  TellRebate(me);
  TellPaidAhead(me);
}

}  // namespace

void AnswerPaySums(PracticeServer& server) {
  ANSWER(s_cumulative_pay_inner_reward);
  ANSWER(s_booking_pay_get_return_money);
  server.Tells(TellReturns);
  server.On<Paid>([](Account& me, const Paid&) { TellReturns(me); });
}

// The seven-day event: its goals, prizes and offers.

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

int SevenDayToday(Account& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  return event ? PracticeServer::Today() - FirstDayOf(me, *event) + 1 : 0;
}

// Its numbers for what is ready and taken are the other way round.
void TellSevenGoals(Account& me, const DealStates& goals) {
  constexpr int kStatuses[] = {kOpenGoal, kTakenGoal, kReadyGoal};
  Table list;
  for (const auto& [id, state] : goals) {
    list.Push(Table{{"id", id}, {"status", kStatuses[state.status]}, {"curvalue", state.have}});
  }
  me.Send("c_seven_act_achieve_info"_n, {list});
}

void TellMovedSevenGoals(Account& me, const GoalsMoved& /*event*/) {
  const DealStates news = NewsOfDeals(me, DealPage::kSevenGoals);
  if (!news.empty()) TellSevenGoals(me, news);
}

void s_seven_act_achieve_get_reward(Account& me, int Id) {
  if (IsClosed(me, "七日活动") || !TakeDeal(me, DealPage::kSevenGoals, Id)) return;
  me.Send("c_seven_act_achieve_get_reward"_n, {Id});
}

void s_seven_act_exchange(Account& me, int Id) {
  if (IsClosed(me, "七日活动") || !TakeDeal(me, DealPage::kSevenPrizes, Id)) return;
  me.Send("c_seven_act_exchange"_n, {Id});
}

// To all accounts together.
int SoldOf(Account& me, const SevenOffer& offer) {
  int sold = 0;
  for (auto& [name, account] : me.server.Accounts()) {
    sold += TimesTaken(account, DealPage::kSevenOffers, offer.id);
  }
  return sold;
}

void TellSevenOffers(Account& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return;
  const SevenEdition& edition = SevenEdition::kTable.At(event->ID);
  Table bought, sold;
  for (int day = 1; day <= SevenEdition::kDays; ++day) {
    for (int number = 1; const SevenOffer* const offer = edition.OfferOf(day, number); ++number) {
      sold.Push(Table{{"Id", offer->id}, {"Count", SoldOf(me, *offer)}});
      if (TimesTaken(me, DealPage::kSevenOffers, offer->id)) {
        bought.Push(Table{{"Day", day}, {"Number", number}});
      }
    }
  }
  me.Send("c_seven_act_buy_info"_n, {bought});
  me.Send("c_seven_act_buy_limit_buy_count_info"_n, {sold});
}

// One of each, on its day.
void s_seven_act_buy(Account& me, int Day, int Number) {
  if (IsClosed(me, "七日活动")) return;
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const SevenOffer* const offer = event && Day == SevenDayToday(me)
                                      ? SevenEdition::kTable.At(event->ID).OfferOf(Day, Number)
                                      : nullptr;
  if (!offer || me.Get("VipLevel"_n) < offer->VipLimit) return me.Refuse();
  if (SoldOf(me, *offer) >= offer->LimitCount) return me.Refuse(kSoldOut);
  if (!TakeDeal(me, DealPage::kSevenOffers, offer->id)) return;
  me.Send("c_seven_act_limit_buy_count"_n, {offer->id, SoldOf(me, *offer)});
  me.Send("c_seven_act_buy"_n, {Day, Number});
}

void s_seven_act_get_all_limit_buy_count(Account& me) { TellSevenOffers(me); }

// For who has paid.
void TellSevenSigns(Account& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return;
  Table statuses;
  for (const auto& [day, state] : DealsOf(me, DealPage::kSevenSigns)) statuses.Push(state.status);
  const int bought = TimesBought(me, PayGoods::kSevenSigns, PaidSince(me, *event));
  me.Send("c_seven_act_sign_info"_n, {statuses, bought});
}

void s_seven_act_sign(Account& me, int Day) {
  if (IsClosed(me, "七日活动")) return;
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kSevenSigns, Day);
  if (!rewards) return;
  ShowRewards(me, *rewards);
  TellSevenSigns(me);
}

void TellSevenDays(Account& me) {
  TellSevenSigns(me);
  TellSevenGoals(me, DealsOf(me, DealPage::kSevenGoals));
  Table prizes;
  for (const auto& [id, state] : DealsOf(me, DealPage::kSevenPrizes)) {
    if (state.status == kTakenGoal) prizes.Push(id);
  }
  me.Send("c_seven_act_exchange_info"_n, {prizes});
  TellSevenOffers(me);
}

}  // namespace

void AnswerSevenDays(PracticeServer& server) {
  ANSWER(s_seven_act_achieve_get_reward);
  ANSWER(s_seven_act_exchange);
  ANSWER(s_seven_act_sign);
  ANSWER(s_seven_act_buy);
  ANSWER(s_seven_act_get_all_limit_buy_count);
  server.Tells(TellSevenDays);
  server.On(TellMovedSevenGoals);
  server.On<Paid>([](Account& me, const Paid&) { TellSevenSigns(me); });
}

// Month cards and the growth fund, which practice money has bought.

#include <algorithm>
#include <set>
#include <utility>

#include "base/timeMgr.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

// ---- Month cards

struct MonthCards {
  LASTS(MonthCards, cards, day)

  struct Card {
    LASTS(Card, bought, times, claims, taken)
    double bought = 0;
    int times = 0;
    int claims = 0;       // since then: a wrong clock may have made that a day that lies ahead
    std::set<int> taken;  // game days
  };
  std::map<int, Card> cards;
  int day = 0;  // on which their owner was last here
};

bool IsRunning(const MonthCardRow& row, const MonthCards::Card& card,
               int day = PracticeServer::Today()) {
  const int age = day - TimeMgr().GameDay(card.bought);
  const bool isEndless = row.id == MonthCardRow::kEndless;
  return card.times && (isEndless || std::max(age, card.claims) < row.DaysFor(card.times));
}

// What has been paid for and not taken by the end of a day.
void MailForgotten(Account& me) {
  MonthCards& all = me.State<MonthCards>();
  const int last = std::exchange(all.day, PracticeServer::Today());
  if (last == all.day) return;
  double owed = 0;
  for (auto& [id, card] : all.cards) {
    const MonthCardRow* const row = MonthCardRow::kTable.Find(id);
    const bool isDue =
        row && last >= TimeMgr().GameDay(Happened(card.bought)) && IsRunning(*row, card, last);
    if (!isDue || !card.taken.insert(last).second) continue;
    ++card.claims;
    owed += row->DailyRewardGold;
  }
  if (owed > 0) SendRewards(me, "DAY_REWARD"_n, "月卡", {{ItemRow::kDiamonds, owed}});
}

void TellCards(Account& me) {
  MailForgotten(me);
  Table list;
  for (const auto& [id, card] : me.State<MonthCards>().cards) {
    if (!card.bought) continue;  // earlier versions kept one for whoever had only asked
    list.Push(Table{{"Id", id},
                    {"BuyTime", Happened(card.bought)},
                    {"Times", card.times},
                    {"DayGetRewardTimes", card.taken.contains(PracticeServer::Today()) ? 1 : 0}});
  }
  me.Send("c_month_card_info"_n, {list});
}

void s_month_card_get_reward(Account& me, int Id) {
  if (IsClosed(me, "福利")) return;
  const MonthCardRow* const row = MonthCardRow::kTable.Find(Id);
  if (!row) return me.Refuse();
  std::map<int, MonthCards::Card>& cards = me.State<MonthCards>().cards;
  const auto found = cards.find(Id);
  if (found == cards.end() || !IsRunning(*row, found->second)) return me.Refuse("月卡已到期");
  MonthCards::Card& card = found->second;
  if (!card.taken.insert(PracticeServer::Today()).second) return me.Refuse("今天已经领取过了");
  ++card.claims;
  me.Give(ItemRow::kDiamonds, row->DailyRewardGold);
  me.Send("c_month_card_get_reward"_n, {Id});
}

// One that runs lasts longer.
void AddCard(Account& me, const MonthCardRow& row) {
  MonthCards::Card& card = me.State<MonthCards>().cards[row.id];
  const double now = me.State<Ledger>().Begin();
  if (!IsRunning(row, card, TimeMgr().GameDay(now))) card = {.bought = now, .taken = card.taken};
  ++card.times;
  TellCards(me);
}

// ---- The fund

constexpr const char *kFundLevels = "成长基金", *kFundBuyers = "全民福利";

bool HasFund(Account& me) { return TimesBought(me, PayGoods::kFund) > 0; }

// The people of the city buy it, too, each on a day of his own.
int CountBuyers(PracticeServer& server) {
  constexpr int kDaysOfResidents[] = {3, 10, 17, 24};
  const int day = PracticeServer::Today() - TimeMgr().GameDay(server.OpenTime()) + 1;
  int buyers = 0;
  for (const int first : kDaysOfResidents) buyers += first <= day;
  for (auto& [name, account] : server.Accounts()) buyers += HasFund(account);
  return buyers;
}

void s_get_global_func_count(Account& me) {
  me.Send("c_get_global_func_count"_n, {CountBuyers(me.server)});
}

void TellFund(Account& me) {
  me.Send("c_get_reward_list"_n, {HasFund(me) ? 1 : 0, ListIds(Taken(me, kFundLevels))});
  me.Send("c_get_global_func_rewards"_n, {CountBuyers(me.server), ListIds(Taken(me, kFundBuyers))});
}

void s_get_func_reward(Account& me, int Id) {
  if (IsClosed(me, "福利")) return;
  const GrowthFundRow* const row = GrowthFundRow::kTable.Find(Id);
  if (!row) return me.Refuse();
  const bool isDue = HasFund(me) && me.Get("Level"_n) >= row->level;
  if (!Claim(me, kFundLevels, Id, isDue, {{ItemRow::kDiamonds, row->gift_diamond}})) return;
  me.Send("c_get_func_reward"_n, {Id});
}

void s_get_global_func_reward(Account& me, int Id) {
  if (IsClosed(me, "福利")) return;
  const GlobalFundRow* const row = GlobalFundRow::kTable.Find(Id);
  if (!row) return me.Refuse();
  if (!Claim(me, kFundBuyers, Id, CountBuyers(me.server) >= row->count, row->rewards)) return;
  me.Send("c_get_global_func_reward"_n, {Id});
}

void OnPaid(Account& me, const Paid& paid) {
  const MonthCardRow* const card =
      MonthCardRow::kTable.Find(paid.goods.id - PayGoods::kFirstCard + 1);
  if (card) AddCard(me, *card);
  if (paid.goods.id != PayGoods::kFund) return;
  me.Send("c_growth_func_buy"_n, {1});
  TellFund(me);
}

}  // namespace

void AnswerCards(PracticeServer& server) {
  ANSWER(s_month_card_get_reward);
  ANSWER(s_get_func_reward);
  ANSWER(s_get_global_func_reward);
  ANSWER(s_get_global_func_count);
  server.Tells(TellCards);
  server.Tells(TellFund);
  server.On(OnPaid);
}

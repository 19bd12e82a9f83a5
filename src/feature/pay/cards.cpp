#include "feature/pay/cards.h"

#include <algorithm>

#include "base/accountValues.h"
#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/welfareRows.h"
#include "feature/badge.h"
#include "feature/pay/orders.h"
#include "feature/pay/payRows.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"

namespace {

const Name kFundSeen = "FundSeen";
constexpr int kFundIsNews = 304;

Goal::State StateOf(bool isTaken, bool isDue) {
  return isTaken ? Goal::kTaken : isDue ? Goal::kReady : Goal::kOpen;
}

// How many have the fund changes with what others buy.
void WatchBuyers() {
  constexpr double kPeriod = 300;
  const Name clock = "Global_Func_Count"_n;
  TimeMgr().DelClock(clock);
  TimeMgr().AddClock(clock, kPeriod);
}

}  // namespace

void AddCards(Client& client) { client.Add<Cards>(); }

Cards& cards() { return Client::Current().Get<Cards>(); }

Cards::Cards() {
  clsForMaker& on = for_maker();
  on.Install("c_month_card_info", [this](const Table& Cards) {
    told.cards.clear();
    for (const auto& [place, card] : Cards) {
      told.cards[card["Id"_n].Int()] = {
          card["BuyTime"_n].Number(), card["Times"_n].Int(1),
          card["DayGetRewardTimes"_n].Int() ? TimeMgr().GameDay() : -1};
    }
  });
  on.Install("c_month_card_get_reward", [this](int Id) {
    if (told.cards.contains(Id)) told.cards[Id].takenDay = TimeMgr().GameDay();
    const MonthCardRow* const row = MonthCardRow::kTable.Find(Id);
    if (row) AddRewardPopup({{ItemRow::kDiamonds, row->DailyRewardGold}});
  });

  KEEP(c_get_reward_list, told.hasFund, told.levels);
  on.Install("c_growth_func_buy", [this](int IsBuy) {
    constexpr int kBought = 10103;
    told.hasFund = IsBuy == 1;
    if (told.hasFund) MessageMgr().AddMessageById(kBought);
  });
  on.Install("c_get_func_reward", [this](int Id) {
    told.levels.insert(Id);
    const GrowthFundRow* const row = GrowthFundRow::kTable.Find(Id);
    if (row) AddRewardPopup({{ItemRow::kDiamonds, row->gift_diamond}});
  });
  on.Install("c_get_global_func_rewards", [this](int Count, const std::set<int>& Ids) {
    told.buyers = Count;
    told.counts = Ids;
    WatchBuyers();
  });
  KEEP(c_get_global_func_count, told.buyers);
  on.Install("c_get_global_func_reward", [this](int Id) {
    told.counts.insert(Id);
    const GlobalFundRow* const row = GlobalFundRow::kTable.Find(Id);
    if (row) AddRewardPopup(row->rewards);
  });

  RedDotMgr().Answer(301, [this] { return HasReward(Fund()); });
  RedDotMgr().Answer(302, [this] { return HasReward(OfAllBuyers()); });
  RedDotMgr().Answer(kFundIsNews, [this] {  // it can be bought, would pay at once, and is news
    return !told.hasFund && UserMgr().Hero() &&
           UserMgr().Hero()->GetLevel() >= GrowthFundRow::kTable.At(1).level &&
           orders().CanPay(PayGoods::kFund) && !SystemUtils().GetAccountValue(kFundSeen);
  });
}

void Cards::SeeFund() {
  if (!RedDotMgr().ResultOf(kFundIsNews)) return;
  SystemUtils().SetAccountValue(kFundSeen, true);
  EventMgr().DispatchEvent("FUND_SEEN"_n);
}

int Cards::DaysLeft(int id, const Card& card) const {
  const MonthCardRow* const row = MonthCardRow::kTable.Find(id);
  if (!row) return 0;
  if (id == MonthCardRow::kEndless) return 1;
  const int past = TimeMgr().GameDay() - TimeMgr().GameDay(card.BuyTime);
  return std::max(row->DaysFor(card.Times) - past, 0);
}

std::vector<int> Cards::GetDueCards() const {
  std::vector<int> due;
  for (const auto& [id, card] : told.cards) {
    if (card.takenDay != TimeMgr().GameDay() && DaysLeft(id, card)) due.push_back(id);
  }
  return due;
}

// ---- The pages

std::vector<GoalPage> Cards::Pages() const {
  const std::string hint = orders().WalletText();
  return {{.name = "月卡", .list = [this] { return MonthCards(); }, .hint = hint},
          {.name = "成长基金", .list = [this] { return Fund(); }, .hint = hint},
          {.name = "全民福利", .list = [this] { return OfAllBuyers(); }, .hint = hint}};
}

std::vector<Goal> Cards::MonthCards() const {
  std::vector<Goal> goals;
  for (const MonthCardRow& row : MonthCardRow::kTable) {
    const auto card = told.cards.find(row.id);
    const int left = card == told.cards.end() ? 0 : DaysLeft(row.id, card->second);
    Goal goal = orders().Offer(PayGoods::kFirstCard + row.id - 1);
    if (left) {
      goal.state = StateOf(card->second.takenDay == TimeMgr().GameDay(), true);
      goal.claim = Claims("s_month_card_get_reward", {row.id});
      goal.action = "领取";
      goal.done = "明天再领";
      goal.isQuiet = false;
    }
    goal.text = row.name + "：每天一次";
    goal.rewards = {{ItemRow::kDiamonds, row.DailyRewardGold}};
    goal.note = !row.Days
                    ? "永久有效"
                    : text::Format(left ? "剩余%d天" : "有效期%d天", {left ? left : row.Days});
    goals.push_back(goal);
  }
  return goals;
}

std::vector<Goal> Cards::Fund() const {
  std::vector<Goal> goals;
  const int level = UserMgr().Hero() ? UserMgr().Hero()->GetLevel() : 1;
  if (!told.hasFund) {
    double sum = 0;
    for (const GrowthFundRow& row : GrowthFundRow::kTable) sum += row.gift_diamond;
    goals.push_back(orders().Offer(PayGoods::kFund));
    goals.back().note = text::Format("购买后，按等级共返还%d钻石", {sum});
  }
  for (const GrowthFundRow& row : GrowthFundRow::kTable) {
    const bool isDue = told.hasFund && level >= row.level;
    goals.push_back({.text = text::Format("等级达到%d级", {row.level}),
                     .have = 1.0 * level,
                     .need = 1.0 * row.level,
                     .rewards = {{ItemRow::kDiamonds, row.gift_diamond}},
                     .state = StateOf(told.levels.contains(row.id), isDue),
                     .claim = Claims("s_get_func_reward", {row.id})});
  }
  return goals;
}

std::vector<Goal> Cards::OfAllBuyers() const {
  std::vector<Goal> goals;
  for (const GlobalFundRow& row : GlobalFundRow::kTable) {
    goals.push_back({.text = text::Format("全服%d人购买成长基金", {row.count}),
                     .have = 1.0 * told.buyers,
                     .need = 1.0 * row.count,
                     .rewards = row.rewards,
                     .state = StateOf(told.counts.contains(row.id), told.buyers >= row.count),
                     .claim = Claims("s_get_global_func_reward", {row.id})});
  }
  return goals;
}

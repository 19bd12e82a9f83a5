// All that is given for items, or once so much has been done: one record of what was taken serves
// every page.

#include "sim/practice/activity/deals.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/timeMgr.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/activity/signing.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/measures.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

int CountIn(const std::map<int, int>& counts, int id) {
  const auto found = counts.find(id);
  return found == counts.end() ? 0 : found->second;
}

// A page while its activity runs, or as it was then.
struct PageTurn {
  PageTurn(Account& me, const DealPage& page, int number, int since, DealTurn& kept)
      : me(me), page(page), number(number), since(since), kept(kept) {
    const ActivityRow* const activity = ActivityRow::kTable.Find(kept.ActivityID);
    deals = page.In(activity ? activity->ID : 0);
  }

  int Today() const { return PracticeServer::Today() - since + 1; }
  double Done(const Deal& deal) const;
  double DoneInAll(const Deal& deal) const {
    return deal.rule ? MeasureOf(me, *deal.rule) : MeasureOf(me, deal.Counts, deal.Detail);
  }
  double DoneBefore(const Deal& deal) const;
  DealState Look(const Deal& deal);
  void Rest(bool rests);
  bool IsPayable(const Deal& deal, double have) const;
  bool IsWorthBuying(const Deal& deal) const;
  int DaysLeft() const {  // after today
    return TimeMgr().GameDay(kept.end) - PracticeServer::Today();
  }
  int DaysCome() const;
  void ReckonReturns();

  Account& me;
  const DealPage& page;
  const int number;  // by which it is kept
  const int since;   // the game day on which it began
  DealTurn& kept;
  std::vector<Deal> deals;
};

double PointsTaken(Account& me, const DealPage& page, int number) {
  const PageTurn turn(me, page, number, number, me.State<Ledger>().turns[page.id][number]);
  double points = 0;
  for (const Deal& deal : turn.deals) points += deal.Point * CountIn(turn.kept.taken, deal.id);
  return points;
}

// None of those that lie ahead, if the clock is behind.
int PageTurn::DaysCome() const {
  return static_cast<int>(std::ranges::count_if(me.State<Ledger>().loginDays, [this](int day) {
    return day >= since && day <= PracticeServer::Today();
  }));
}

double PageTurn::DoneBefore(const Deal& deal) const {
  const auto before = kept.before.find(deal.id);
  return before == kept.before.end() ? 0 : before->second;
}

// Days of logging in are always those of the turn: what there was before may break off.
double PageTurn::Done(const Deal& deal) const {
  if (page.Goods && !TimesBought(me, page.Goods, std::min(since, number))) return 0;
  if (deal.Counts == Name(Deal::kPoints)) {
    return PointsTaken(me, DealPage::kTable.At(deal.Detail), number);
  }
  const Ledger& ledger = me.State<Ledger>();
  if (deal.Counts == "GetContinueLogins"_n) {
    return ledger.DaysInARow(ledger.LastLogin(), since);
  }
  if (deal.Counts == "GetLoginDay"_n) return DaysCome();
  if (deal.InAll) return DoneInAll(deal);
  return kept.rests ? DoneBefore(deal) : DoneInAll(deal) - DoneBefore(deal);
}

// A clock that is wrong for an evening leads into another turn, and what is done there counts for
// that one alone.
void PageTurn::Rest(bool rests) {
  if (std::exchange(kept.rests, rests) == rests) return;
  for (const Deal& deal : deals) {
    if (!deal.Need || deal.InAll) continue;
    // An earlier version has not kept that of rules, of which it counted all that was ever done.
    if (!rests && deal.rule && !kept.before.contains(deal.id)) continue;
    double& before = kept.before[deal.id];
    before = DoneInAll(deal) - before;
  }
}

// Practice money comes day by day: nobody sees what he could not pay for in time.
bool PageTurn::IsPayable(const Deal& deal, double have) const {
  const bool isGold = deal.Counts == "GetRechargeGold"_n;
  const bool isMoney = deal.Counts == "GetRechargeMoney"_n;
  if (page.id <= DealPage::kFirstPay || !page.Sort || !(isGold || isMoney)) return true;
  return deal.Need - have <= (isGold ? MostGold(me, DaysLeft()) : MostYuan(me, DaysLeft()));
}

// Nor pays anybody for days that he has missed.
bool PageTurn::IsWorthBuying(const Deal& deal) const {
  if (!page.Goods) return true;
  const bool isNoted = me.State<Ledger>().loginDays.contains(PracticeServer::Today());
  return deal.Need <= DaysCome() + (isNoted ? 0 : 1) + DaysLeft();
}

// A part of the diamonds that were paid for, and tickets by the VIP level.
void PageTurn::ReckonReturns() {
  if (deals.empty()) return;
  if (page.id == DealPage::kReturnGold) {
    constexpr double kPart = 0.2, kMost = 500;
    deals[0].Gives[0].Amount = std::min(std::floor(GoldBought(me) * kPart), kMost);
  }
  if (page.id != DealPage::kRebate && page.id != DealPage::kReturned) return;
  constexpr double kRebate = 0.1;
  const ActivityRow* const activity = ActivityRow::kTable.Find(kept.ActivityID);
  const double rate =
      page.id == DealPage::kRebate ? kRebate : BookingPayRow::kTable.At(activity->ID).RechargePre;
  deals[0].Gives[0].Amount = std::floor(Done(deals[0]) * PayGoods::kGoldPerYuan * rate);
  if (deals.size() < 2) return;
  deals[1].Gives = {{DrawRow::kTicket, std::ceil(me.Get("VipLevel"_n) / 2)}};
}

// What was once reached stays so, though days in a row have broken off.
DealState PageTurn::Look(const Deal& deal) {
  const int taken = CountIn(kept.taken, deal.id);
  const double have = deal.Need ? Done(deal) : 0;
  const double times = deal.Need ? std::floor(have / deal.Need) : deal.Times;
  const int most = deal.TimesBy(std::max(Today(), 1));
  int& reached = kept.reached[deal.id];
  reached = std::max(reached, static_cast<int>(std::clamp(times, 0.0, 1.0 * most)));
  if (taken < most && taken >= reached) return {kOpenGoal, have, taken};
  const int status = taken >= most ? kTakenGoal : kReadyGoal;
  return {status, std::max(have, reached * deal.Need), taken};
}

// Each time that its activity comes is a turn of its own. A clock that is wrong for an evening may
// lead to another one, and back.
std::optional<PageTurn> TurnOf(Account& me, const DealPage& page) {
  const ActivityRow* const activity = page.Sort ? RunningActivity(me, page.Sort) : nullptr;
  if (page.Sort && !activity) return {};
  const int number = activity ? TurnNumber(me, *activity) : 0;
  const auto [found, isNew] = me.State<Ledger>().turns[page.id].try_emplace(number);
  DealTurn& kept = found->second;
  if (activity) {
    kept.ActivityID = activity->ActivityID;
    kept.end = WindowOf(me, *activity).end;
  }
  PageTurn turn(me, page, number, activity ? FirstDayOf(me, *activity) : 0, kept);
  turn.Rest(false);
  for (const Deal& deal : turn.deals) {
    if (!isNew || !deal.Need || deal.InAll) continue;
    if (const double done = turn.Done(deal)) kept.before[deal.id] = done;
  }
  turn.ReckonReturns();
  return turn;
}

// What is done later does not count, unless all does that was ever done.
void TakeUnasked(PageTurn turn, Rewards& owed) {
  turn.ReckonReturns();
  for (const Deal& deal : turn.deals) {
    if (!deal.Need || deal.Cost.item) continue;
    if (deal.InAll) turn.Look(deal);
    int& taken = turn.kept.taken[deal.id];
    const int times = std::min(CountIn(turn.kept.reached, deal.id), deal.Times) - taken;
    if (times <= 0) continue;
    taken += times;
    for (Reward reward : deal.Gives) {
      reward.Amount *= times;
      owed.push_back(reward);
    }
  }
}

void EndTurns(Account& me, const LoginDayComes& /*event*/) {
  std::map<const ActivityRow*, Rewards> owed;
  for (const DealPage& page : DealPage::kTable) {
    const ActivityRow* const running = page.Sort ? RunningActivity(me, page.Sort) : nullptr;
    const int runs = running ? TurnNumber(me, *running) : 0;
    for (auto& [number, kept] : me.State<Ledger>().turns[page.id]) {
      const ActivityRow* const activity = ActivityRow::kTable.Find(kept.ActivityID);
      if (!activity || number == runs) continue;
      PageTurn turn(me, page, number, number, kept);
      if (kept.end && kept.end < PracticeServer::Now()) {
        kept.end = 0;
        TakeUnasked(turn, owed[activity]);
      }
      turn.Rest(true);
    }
  }
  for (const auto& [activity, rewards] : owed) {
    const bool isSevenDays = activity->Sort == Schedule::kSevenDays;
    const SevenEdition* const edition =
        isSevenDays ? SevenEdition::kTable.Find(activity->ID) : nullptr;
    SendRewards(me, edition ? edition->MailID : "OPEN_SERVER_REWARD"_n,
                edition ? edition->AchieveName : activity->name, rewards);
  }
}

// ---- What clients are told

struct DealsTold {
  std::map<int, DealStates> pages;
};

DealStates StatesOf(Account& me, const DealPage& page) {
  DealStates states;
  std::optional<PageTurn> turn = TurnOf(me, page);
  if (!turn) return states;
  for (const Deal& deal : turn->deals) {
    if (deal.rule && !IsWithinReach(me, *deal.rule, turn->DoneBefore(deal) + deal.Need)) continue;
    const DealState state = turn->Look(deal);
    const bool isThere =
        deal.Day <= turn->Today() && turn->IsPayable(deal, state.have) && turn->IsWorthBuying(deal);
    if (isThere) states[deal.id] = state;
  }
  return states;
}

Table ListItems(const Rewards& rewards) {
  Table items;
  for (const Reward& reward : rewards) {
    items.Push(Table{{"ItemId", reward.item.Int()}, {"Num", reward.Amount}});
  }
  return items;
}

// With the names that the records of all these messages have: each takes its own.
Table RecordOf(const Deal& deal, const DealState& state, int times) {
  return {{"Id", deal.id},
          {"Money", deal.Detail.IsNumber() ? deal.Detail.Number() : deal.Need},
          {"Price", deal.Cost.Amount},
          {"Status", state.status},
          {"Times", times},
          {"Count", times},
          {"Have", state.have},
          {"CompCount", state.have},
          {"Cost", ListItems(deal.Cost.item ? Rewards{deal.Cost} : Rewards())},
          {"Rewards", ListItems(deal.Gives)},
          {"Items", ListItems(deal.Gives)}};
}

void TellPage(Account& me, const DealPage& page) {
  const std::optional<PageTurn> turn = TurnOf(me, page);
  if (!turn) return;
  const DealStates states = DealsOf(me, page.Which());
  Table offers, list;
  double most = 0;
  for (const Deal& deal : turn->deals) {
    const auto state = states.find(deal.id);
    if (state == states.end()) continue;
    most = std::max(most, state->second.have);
    offers.Push(RecordOf(deal, state->second, deal.Times));
    list.Push(RecordOf(deal, state->second, state->second.times));
  }
  const DealMessages* const own = DealMessages::Of(page.id);
  if (!own) return me.Send("c_deal_data"_n, {page.id, list});
  if (own->entry) return me.Send(Name(own->states), {own->entry, list});
  if (!own->count.empty()) me.Send(Name(own->count), {most});
  if (!own->offers.empty() && own->offers != own->states) me.Send(Name(own->offers), {offers});
  me.Send(Name(own->states), {list});
}

// Other features tell of their own pages.
void TellDeals(Account& me) {
  for (const DealPage& page : DealPage::kTable) {
    if (!page.View.Empty()) TellPage(me, page);
  }
}

void TellMovedDeals(Account& me, const GoalsMoved& /*event*/) {
  for (const DealPage& page : DealPage::kTable) {
    if (!page.View.Empty() && !NewsOfDeals(me, page.Which()).empty()) TellPage(me, page);
  }
}

void s_deal_take(Account& me, int Page, int Id, int Count) {
  if (IsClosed(me, "福利")) return;
  const DealPage* const page = DealPage::kTable.Find(Page);
  if (!page || page->View.Empty()) return me.Refuse();
  const std::optional<Rewards> rewards = TakeDeal(me, page->Which(), Id, Count);
  if (!rewards) return;
  const DealMessages* const own = DealMessages::Of(Page);
  if (!own || !own->isShown) ShowRewards(me, *rewards);
  TellPage(me, *page);
  if (!own || own->answer.empty()) return;
  if (own->isShown) return me.Send(Name(own->answer), {RunningActivity(me, page->Sort)->ID, Id, 1});
  const auto& [status, have, times] = me.State<DealsTold>().pages[Page][Id];
  own->hasStatus ? me.Send(Name(own->answer), {Id, status, times})
                 : me.Send(Name(own->answer), {Id, times});
}

}  // namespace

DealStates DealsOf(Account& me, DealPage::Id page) {
  return me.State<DealsTold>().pages[page] = StatesOf(me, DealPage::kTable.At(+page));
}

DealStates NewsOfDeals(Account& me, DealPage::Id page) {
  return NewsOf(me.State<DealsTold>().pages[page], StatesOf(me, DealPage::kTable.At(+page)));
}

Rewards GivesOf(Account& me, DealPage::Id page, int deal) {
  const std::optional<PageTurn> turn = TurnOf(me, DealPage::kTable.At(+page));
  if (!turn) return {};
  const auto found = std::ranges::find(turn->deals, deal, &Deal::id);
  return found == turn->deals.end() ? Rewards() : found->Gives;
}

int TimesTaken(Account& me, DealPage::Id page, int deal) {
  const ActivityRow* const activity = RunningActivity(me, DealPage::kTable.At(+page).Sort);
  const std::map<int, DealTurn>& turns = me.State<Ledger>().turns[page];
  const auto turn = turns.find(activity ? TurnNumber(me, *activity) : 0);
  return turn == turns.end() ? 0 : CountIn(turn->second.taken, deal);
}

std::optional<Rewards> TakeDeal(Account& me, DealPage::Id page, int deal, int times, int tenths) {
  constexpr int kNotYet = 1303, kTaken = 1304;  // in feedback_cfg
  const auto refuse = [&me](const auto&... why) {
    me.Refuse(why...);
    return std::nullopt;
  };
  std::optional<PageTurn> turn = TurnOf(me, DealPage::kTable.At(+page));
  if (!turn) return refuse("活动已结束");
  const auto found = std::ranges::find(turn->deals, deal, &Deal::id);
  if (found == turn->deals.end() || found->Yuan || found->Day > turn->Today()) return refuse();
  const DealState state = turn->Look(*found);
  if (state.status != kReadyGoal) return refuse(state.status == kTakenGoal ? kTaken : kNotYet);
  const int left = CountIn(turn->kept.reached, deal) - state.times;
  if (times < 1 || times > left) return refuse();
  if (found->Cost.item && !me.Pay(Discounted(found->Cost, tenths), times)) return {};
  turn->kept.taken[deal] += times;
  Rewards rewards = found->Gives;
  for (Reward& reward : rewards) reward.Amount *= times;
  GiveWon(me, rewards);
  me.server.Raise(me, DealTaken{page});
  return rewards;
}

void AnswerDeals(PracticeServer& server) {
  ANSWER(s_deal_take);
  server.Tells(TellDeals);
  server.On(EndTurns);
  server.On(TellMovedDeals);
}

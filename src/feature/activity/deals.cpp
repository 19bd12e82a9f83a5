#include "feature/activity/deals.h"

#include <algorithm>
#include <set>

#include "base/client.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/item/itemFrames.h"
#include "feature/pay/orders.h"
#include "link/networkMgr.h"

namespace {

bool IsThere(const DealPage& page) {
  return !page.Sort || schedule().IsCheckActivityStatusById(page.Sort, page.ID);
}

// Of the activity that brings the page; its first is 1.
int DayOf(const DealPage& page) {
  const auto* const activity = schedule().GetActivityDataBySort(page.Sort);
  if (!activity) return 1;
  return TimeMgr().GameDay() - TimeMgr().GameDay(activity->BeginTime) + 1;
}

// What the server offers, if it tells that, holds in place of the row.
std::vector<Deal> OffersOf(const DealPage& page, const Value& told) {
  const auto* const activity = schedule().GetActivityDataBySort(page.Sort);
  std::vector<Deal> deals = page.In(activity ? activity->ID : 0);
  if (told.IsNothing()) return deals;
  std::vector<Deal> offers;
  for (const auto& [place, offer] : told) {
    const auto own = std::ranges::find(deals, offer["Id"_n].Int(), &Deal::id);
    Deal& deal = offers.emplace_back(own == deals.end() ? Deal() : *own);
    deal.id = offer["Id"_n].Int();
    deal.Times = std::max((offer["Times"_n] ? offer["Times"_n] : offer["Count"_n]).Int(), 1);
    const Value& gives = offer["Rewards"_n] ? offer["Rewards"_n] : offer["Items"_n];
    if (gives) deal.Gives = RewardsOf(gives);
    if (const Rewards cost = RewardsOf(offer["Cost"_n]); !cost.empty()) deal.Cost = cost[0];
    if (offer["Price"_n]) deal.Cost = {ItemRow::kDiamonds, offer["Price"_n].Number()};
  }
  return offers;
}

}  // namespace

void AddDeals(Client& client) { client.Add<Deals>(); }

Deals& deals() { return Client::Current().Get<Deals>(); }

Deals::Deals() {
  clsForMaker& on = for_maker();
  on.Install("c_deal_data", [this](int Page, const Table& List) { Keep(Page, List); });
  std::set<std::string_view> shared;  // by several pages
  for (const DealMessages& own : DealMessages::kAll) {
    const int page = own.page;
    if (own.entry) {
      if (!shared.insert(own.states).second) continue;
      on.Install(own.states, [this, states = own.states](int ActId, const Table& List) {
        for (const DealMessages& each : DealMessages::kAll) {
          if (each.entry == ActId && each.states == states) Keep(each.page, List);
        }
      });
      continue;
    }
    const bool isOne = own.offers == own.states;
    if (!own.offers.empty()) {
      on.Install(own.offers, [this, page, isOne](const Table& List) {
        told[page].offers = List;
        if (isOne) Keep(page, List);
      });
    }
    if (!isOne) on.Install(own.states, [this, page](const Table& List) { Keep(page, List); });
    if (!own.count.empty()) {
      on.Install(own.count, [this, page](double Count) { told[page].count = Count; });
    }
    if (own.isShown) continue;
    if (own.hasStatus) {
      on.Install(own.answer, [this, page](int Id, int Status, int Times) {
        told[page].states[Id] = {Status, Times};
      });
    } else if (!own.answer.empty()) {
      on.Install(own.answer,
                 [this, page](int Id, int Times) { told[page].states[Id].Times = Times; });
    }
  }
  RedDotMgr().Answer(322, [this] { return HasReward(GoalsOf(DealPage::kSecondTargets)); });
  RedDotMgr().Answer(1201, [this] {
    return std::ranges::any_of(PagesOf("WelfareView"_n),
                               [](const GoalPage& page) { return HasReward(page.list()); });
  });
}

// Some have their place for a number, and other names for the rest.
void Deals::Keep(int page, const Table& states) {
  for (const auto& [place, one] : states) {
    const Value& id = one["Id"_n] ? one["Id"_n] : place;
    const Value& times = one["Count"_n] ? one["Count"_n] : one["Times"_n];
    const Value& have = one["CompCount"_n] ? one["CompCount"_n] : one["Have"_n];
    told[page].states[id.Int()] = {one["Status"_n].Int(), times.Int(), have.Number()};
  }
}

std::vector<Name> Deals::News(std::vector<Name> others) {
  others.insert(others.end(), {"c_deal_data"_n, "c_activity_control_list"_n});
  for (const DealMessages& own : DealMessages::kAll) {
    for (const std::string_view message : {own.offers, own.states, own.answer, own.count}) {
      if (!message.empty()) others.emplace_back(message);
    }
  }
  return others;
}

std::vector<GoalPage> Deals::PagesOf(Name view) const {
  std::vector<GoalPage> pages;
  for (const DealPage& page : DealPage::kTable) {
    if (page.View != view || !IsThere(page)) continue;
    pages.push_back({page.name, [this, id = page.Which()] { return GoalsOf(id); }});
    pages.back().hint = page.id < DealPage::kFirstPay ? schedule().TimeLeft(page.Sort)
                                                      : orders().WalletText(page.Sort);
  }
  return pages;
}

std::vector<Goal> Deals::GoalsOf(DealPage::Id id) const {
  constexpr int kReady = 1, kTaken = 2;
  const DealPage& page = DealPage::kTable.At(+id);
  if (!IsThere(page)) return {};
  const auto found = told.find(id);
  const Page known = found == told.end() ? Page() : found->second;
  const int day = DayOf(page);
  std::vector<Goal> goals;
  for (const Deal& deal : OffersOf(page, known.offers)) {
    const auto at = known.states.find(deal.id);
    const State state = at == known.states.end() ? State() : at->second;
    const int left = deal.TimesBy(day) - state.Times;
    const auto take = [page = page.id, id = deal.id](int count) {
      const DealMessages* const own = DealMessages::Of(page);
      const std::string_view answer = !own                  ? "c_deal_data"
                                      : own->answer.empty() ? own->states
                                                            : own->answer;
      networkMgr().SendPto("s_deal_take"_n, {Name(answer)}, {}, {page, id, count});
    };
    Goal goal{.rewards = deal.Gives,
              .state = left <= 0 || state.Status == kTaken ? Goal::kTaken
                       : state.Status == kReady            ? Goal::kReady
                                                           : Goal::kOpen,
              .claim = [take] { take(1); },
              .way = deal.Way};
    if (deal.Cost.item && !deal.Gives.empty()) {
      goal = Sale(deal.Gives[0], deal.Cost, left, take);
      goal.rewards = deal.Gives;
      goal.action = "兑换";
      goal.done = "已兑换";
    }
    goal.have = std::max(state.Have, known.count);
    goal.need = deal.Need;
    goal.text = !deal.Text.empty() ? deal.Text : NamesOf(deal.Gives);
    if (deal.Times > 1 && left > 0) goal.note = text::Format("还可%d次", {left});
    goals.push_back(goal);
  }
  return goals;
}

#include "feature/pay/sums.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/pay/orders.h"
#include "screen/view/services.h"

PaySums& paySums() { return Client::Current().Get<PaySums>(); }

void AddPaySums(Client& client) { client.Add<PaySums>(); }

PaySums::PaySums() {
  KEEP(c_cumulative_pay_inner_reward_statu, told.rebate.LeftStatus, told.rebate.Status, std::ignore,
       told.rebate.Info);
  clsForMaker& on = for_maker();
  on.Install(
      "c_booking_pay_msg",
      [this](double /*Money*/, double ReMoney, int Status, const std::vector<double>& Pre,
             const Table& /*RechargeTime*/, const std::vector<double>& GetTime) {
        told.ahead = {ReMoney, Status, Pre.empty() ? 0 : Pre[0], GetTime.empty() ? 0 : GetTime[0]};
      });
  on.Install("c_booking_pay_get_return_money", [this](double Money, int Status) {
    told.ahead.ReMoney = Money;
    told.ahead.Status = Status;
  });

  OfferGoals("PrognosisRechargeFrame"_n, "预充值",
             Deals::News({"c_booking_pay_msg", "c_booking_pay_get_return_money", "c_pay_wallet"}),
             [this] { return PagesAhead(); });
  OfferEntrance(
      "PrerechargeBtn"_n, {},
      [] {
        return Client::Current().Get<FuncOpenService>().IsFuncOpen("福利") &&
               schedule().IsCheckActivityStatusById(Schedule::kPayAhead);
      },
      [](const clsCompBaseUI& city, bool isShown) {
        const Schedule::Activity* const offer =
            schedule().GetActivityDataBySort(Schedule::kPayAhead);
        AdornEntrance(city, "PreRechFlashNode"_n,
                      isShown ? BookingPayRow::kTable.At(offer->ID).FlashId : 0);
      });
  RedDotMgr().Answer(315, [this] { return HasReward(Rebate()); });
  RedDotMgr().Answer(317, [this] {
    return std::ranges::any_of(PagesAhead(),
                               [](const GoalPage& page) { return HasReward(page.list()); });
  });
}

std::vector<GoalPage> PaySums::Pages() const {
  if (Rebate().empty()) return {};
  return {{.name = "充值返利",
           .list = [this] { return Rebate(); },
           .hint = orders().WalletText(Schedule::kCumulativePay)}};
}

// On the last day.
std::vector<Goal> PaySums::Rebate() const {
  std::vector<Goal> goals;
  const Rewards rewards = RewardsOf(told.rebate.Info);
  if (!schedule().IsCheckActivityStatusById(Schedule::kCumulativePay)) return goals;
  const int statuses[] = {told.rebate.LeftStatus, told.rebate.Status};
  for (int id = 1; id <= 2 && std::cmp_less_equal(id, rewards.size()); ++id) {
    goals.push_back({.text = id == 1 ? "储值钻石返还一成" : "按VIP等级赠送",
                     .rewards = {rewards[id - 1]},
                     .state = GoalStates().Of(statuses[id - 1]),
                     .claim = Claims("s_cumulative_pay_inner_reward", {id},
                                     "c_cumulative_pay_inner_reward_statu"),
                     .note = "领取后的储值不再计入"});
  }
  return goals;
}

std::vector<GoalPage> PaySums::PagesAhead() const {
  std::vector<GoalPage> pages = deals().PagesOf("PrognosisRechargeFrame"_n);
  if (pages.empty()) return pages;
  pages.push_back({.name = "返还", .list = [this] { return Returned(); }, .hint = pages[0].hint});
  if (pages[0].list().empty()) pages.erase(pages.begin());  // nothing that he could reach
  return pages;
}

std::vector<Goal> PaySums::Returned() const {
  const auto& [diamonds, status, rate, from] = told.ahead;
  return {{.text = text::Format("储值钻石返还%d%%", {std::round(rate * 100)}),
           .rewards = {{ItemRow::kDiamonds, diamonds}},
           .state = GoalStates().Of(status),
           .claim = Claims("s_booking_pay_get_return_money"),
           .way = "充值",
           .note = DayAndTime(from) + "起返还，只领一次"}};
}

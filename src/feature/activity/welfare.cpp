#include "feature/activity/welfare.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "base/client.h"
#include "base/extension/share.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "feature/badge.h"
#include "feature/pay/cards.h"
#include "feature/pay/sums.h"
#include "feature/shop/shop.h"
#include "record/userMgr.h"

namespace {

std::tm GameDate() { return DateOfGameDay(TimeMgr().GetTime()); }

const SignMonth& ThisMonth() { return SignMonth::kTable.At(GameDate().tm_mon + 1); }

int VipLevel() { return UserMgr().Hero() ? UserMgr().Hero()->GetVipLevel() : 0; }

Reward RewardOf(const SignMonth::Day& day) {
  Reward reward = day.For(VipLevel());
  if (day.VipLevel) reward.Mark = "V" + std::to_string(day.VipLevel);
  return reward;
}

// The amount beside it is doubled already for those who have the level.
std::string SignNote(int doubledFrom) {
  if (!doubledFrom) return "";
  return text::Format(VipLevel() >= doubledFrom ? "已享VIP%d双倍" : "VIP%d双倍", {doubledFrom});
}

void PopUpTier(const PayTiers* tiers, int RewardId) {
  const PayTiers::Tier* const tier = tiers ? tiers->Find(RewardId) : nullptr;
  if (tier) AddRewardPopup(UpdateNumByVip(tier->reward));
}

// ---- Messages that only tell of a reward

// Of the activity that runs, whichever the message names.
void c_cumulative_pay_get_reward(int /*ActivityId*/, int RewardId, int Success) {
  const auto* const activity = schedule().GetActivityDataBySort(Schedule::kCumulativePay);
  const auto* const row = activity ? CumulativePayRow::kTable.Find(activity->ID) : nullptr;
  if (Success == 1 && row) PopUpTier(PayTiers::kSums.Find(row->type), RewardId);
}

void c_day_pay_get_reward(int /*ActivityId*/, int RewardId, int Success) {
  if (Success == 1) PopUpTier(PayTiers::kDays.Find(PayTiers::kEachDay), RewardId);
}

}  // namespace

Welfare& welfare() { return Client::Current().Get<Welfare>(); }

void AddWelfare(Client& client) { client.Add<Welfare>(); }

Welfare::Welfare() {
  clsForMaker& on = for_maker();
  KEEP(c_sign_info, told.SignDays, told.ReplenishSign, told.TotalRewardDay, told.SignSum);
  KEEP(c_sign_share, told.SharedDays);
  KEEP(c_get_tips_packet, told.TipsPacket);
  on.Install("c_sign", [this](int Day, int RewardNum, int ReplenishSign) {
    told.SignDays.insert(Day);
    told.ReplenishSign = ReplenishSign;
    ++told.SignSum;
    for (const SignTotalRow& total : SignTotalRow::kTable) {
      if (total.Day <= told.SignSum) told.TotalRewardDay = std::max(told.TotalRewardDay, total.Day);
    }
    TakeSignReward(RewardNum);
  });

  on.Install("c_TargetReward_List", [this](int /*ActivityId*/, int /*TypeId*/,
                                           const Table& Statuses, const Table& CompCounts) {
    told.targets.Clear();
    for (const auto& [index, status] : Statuses) {
      told.targets.Set(index.Int(), status.Int(), CompCounts[index].Number());
    }
  });
  on.Install("c_TargetReward_chgstatus",
             [this](int /*ActivityId*/, int /*TypeId*/, int Index, int Status, double CompCount) {
               told.targets.Set(Index, Status, CompCount);
             });
  on.Install("c_TargetReward_getreward", [this](int /*TypeId*/, int Index, int Flag) {
    if (Flag == 1) told.targets.Take(Index);
  });

  INSTALL_HANDLER(c_cumulative_pay_get_reward);
  INSTALL_HANDLER(c_day_pay_get_reward);

  OfferGoals(
      "WelfareView"_n, "福利",
      Deals::News({"c_sign_info", "c_sign", "c_sign_share", "c_get_tips_packet",
                   "c_TargetReward_List", "c_TargetReward_chgstatus", "c_TargetReward_getreward",
                   "c_shop_money_strength", "c_pay_wallet", "c_month_card_info",
                   "c_month_card_get_reward", "c_get_reward_list", "c_get_func_reward",
                   "c_get_global_func_rewards", "c_get_global_func_count",
                   "c_get_global_func_reward", "c_cumulative_pay_inner_reward_statu"}),
      [this] { return Pages(); }, [] { cards().SeeFund(); });
  RedDotMgr().Answer(230, [this] { return HasReward(SignDays()); });
  RedDotMgr().Answer(316, [this] { return HasReward(Targets()); });
}

void Welfare::TakeSignReward(int RewardNum) {
  const std::vector<SignMonth::Day>& days = ThisMonth().days;
  if (RewardNum < 1 || std::cmp_greater(RewardNum, days.size())) return;
  AddRewardPopup(UpdateNumByVip({days[RewardNum - 1].For(VipLevel())}));
}

// ---- The window

std::vector<GoalPage> Welfare::Pages() const {
  std::vector<GoalPage> pages{{"每日签到", [this] { return SignDays(); }}};
  if (schedule().IsCheckActivityStatusById(Schedule::kTargets)) {
    pages.push_back({.name = "目标奖励",
                     .list = [this] { return Targets(); },
                     .hint = schedule().TimeLeft(Schedule::kTargets)});
  }
  pages.push_back({"聚宝盆", [] { return std::vector{ShopDataMgr().CoinsForSale()}; }});
  for (const auto& more : {deals().PagesOf("WelfareView"_n), paySums().Pages(), cards().Pages()}) {
    pages.insert(pages.end(), more.begin(), more.end());
  }
  return pages;
}

// The rewards of a month come in their order, one a day, and some for so many days together.
std::vector<Goal> Welfare::SignDays() const {
  std::vector<Goal> goals{TipsPacket()};
  const int today = GameDate().tm_mday;
  const bool isSigned = told.SignDays.contains(today);
  const bool isMissed = told.ReplenishSign > 0 && FirstMissed(told.SignDays, today);
  int number = 0;
  for (const SignMonth::Day& day : ThisMonth().days) {
    const bool isNext = ++number == told.SignSum + 1;
    Goal& goal = goals.emplace_back(Goal{.text = text::Format("签到%d天", {number}),
                                         .rewards = {RewardOf(day)},
                                         .state = number <= told.SignSum ? Goal::kTaken
                                                  : isNext && !isSigned  ? Goal::kReady
                                                                         : Goal::kOpen,
                                         .claim = Claims("s_sign"),
                                         .action = "签到",
                                         .note = SignNote(day.VipLevel)});
    if (isNext && isMissed) {
      goal.state = Goal::kReady;
      goal.claim = Claims("s_sign_replenish", {}, "c_sign");
      goal.action = "补签";
      goal.price = SignRules::kTable->ReplenishPrice;
      goal.pays = "补签一天";
      if (!goal.note.empty()) goal.note += "    ";
      goal.note += text::Format("本月还可补签%d天", {told.ReplenishSign});
    }
    const SignTotalRow* const share = SignTotalRow::kShared.Find(number);
    if (share && vorn_extools::OffersShare()) goals.push_back(Sharing(*share));
    const SignTotalRow* const total = SignTotalRow::kTable.Find(number);
    if (!total) continue;
    goals.push_back({.text = text::Format("本月累计签到%d天", {number}),
                     .have = 1.0 * told.SignSum,
                     .need = 1.0 * number,
                     .rewards = total->Reward,
                     .state = number <= told.TotalRewardDay ? Goal::kTaken : Goal::kOpen,
                     .note = total->Desc});
  }
  return goals;
}

Goal Welfare::Sharing(const SignTotalRow& share) const {
  const Closure<void()> claim = Claims("s_sign_share", {share.Day});
  return {.text = text::Format("分享签到%d天", {share.Day}),
          .rewards = share.Reward,
          .state = told.SharedDays.contains(share.Day) ? Goal::kTaken
                   : share.Day <= told.SignSum         ? Goal::kReady
                                                       : Goal::kOpen,
          .claim =
              [&share, claim] {
                vorn_extools::ShareWith("wx", "txt", "每日签到", share.Desc);
                claim();
              },
          .action = "分享",
          .isQuiet = true};
}

// The server tells of it when the tutorial is over.
Goal Welfare::TipsPacket() const {
  return {.text = "贴士礼包：完成新手引导",
          .rewards = SignRules::kTable->TipsPacket,
          .state = told.TipsPacket.IsNothing() ? Goal::kOpen
                   : told.TipsPacket == 1      ? Goal::kTaken
                                               : Goal::kReady,
          .claim = Claims("s_get_tips_packet"),
          .note = "新玩法开放时，跟着指引走一遍"};
}

std::vector<Goal> Welfare::Targets() const {
  constexpr int kType = 1;
  std::vector<Goal> goals;
  const auto* const activity = schedule().GetActivityDataBySort(Schedule::kTargets);
  const TargetSet* const set = activity ? TargetSet::kTable.Find(activity->ID) : nullptr;
  if (!set) return goals;
  int index = 0;
  for (const TargetRow& target : set->targets) {
    const GoalStates::Entry state = told.targets.Get(++index);
    goals.push_back({.text = target.Text(state.count),
                     .rewards = target.Rewards,
                     .state = state.state,
                     .claim = Claims("s_TargetReward_getreward", {kType, index}),
                     .way = target.Test->GoTo});
  }
  return goals;
}

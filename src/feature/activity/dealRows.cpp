#include "feature/activity/dealRows.h"

#include <algorithm>
#include <cmath>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "core/text.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "feature/item/itemFrames.h"
#include "feature/shop/mysteryRows.h"
#include "screen/view/uiMgr.h"

const RowTable<DealPage> DealPage::kTable("setting/activity/deal_cfg");
const NeededRows kNeededDeals{&DealPage::kTable};

const std::vector<DealMessages> DealMessages::kAll{
    {DealPage::kSpent, "c_cumulative_comsume_data_push", "c_cumulative_comsume_data_push", "",
     "c_cumulative_comsume_score_push"},
    {DealPage::kEmblems, "c_exchange_item_sync_exchange_list", "c_exchange_item_sync_data",
     "c_exchange_item_exchange"},
    {DealPage::kFestivalGoods, "c_festival_buy_sync_conf", "c_festival_buy_sync_data"},
    {DealPage::kFestivalEmblems, "", "c_festival_exchange_sync_data", "c_festival_exchange"},
    {DealPage::kSecondTargets, "", "c_targetrewardtwo_data"},
    {DealPage::kSinglePay, "c_single_recharge_sync_reward_list", "c_single_recharge_sync_data",
     "c_single_recharge_get_reward", "", true},
    {DealPage::kPaySums, "c_cumulative_pay_alread_rewards", "c_cumulative_pay_alread_rewards",
     "c_cumulative_pay_get_reward", "c_cumulative_pay_count", false, true},
    {DealPage::kPayDays, "c_day_pay_already_get_rewards", "c_day_pay_already_get_rewards",
     "c_day_pay_get_reward", "c_cumulative_pay_day_count", false, true},
    {DealPage::kBooking, "c_booking_pay_reward_list", "c_booking_pay_alread_rewards",
     "c_booking_pay_get_reward"},
    {.page = DealPage::kReturnLogin, .states = "c_act_palyer_return_achieve_data", .entry = 1},
    {.page = DealPage::kReturnTasks, .states = "c_act_palyer_return_achieve_data", .entry = 2},
    {.page = DealPage::kReturnShop, .states = "c_act_palyer_return_shop_data", .entry = 4},
    {.page = DealPage::kReturnOffers, .states = "c_act_palyer_return_shop_data", .entry = 5},
};

const DealMessages* DealMessages::Of(int page) {
  const auto found = std::ranges::find(kAll, page, &DealMessages::page);
  return found == kAll.end() ? nullptr : &*found;
}

void Deal::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Gives);
  FIELDS(in, Times, Daily, Cost, Yuan, Need, Counts, Detail, InAll, Day, Point, Text, Way);
  in.CheckWithin({"Times", "Need", "Day"}, 1);
  CheckRoom(in, "Text", 14);
  in.CheckLater("Way", [Way = Way] { return CheckSource(Way); });
  if (Cost.item) CheckPrice(in, Gives, Cost);
}

Reward Discounted(Reward price, int tenths) {
  price.Amount = std::ceil(price.Amount * tenths / kFullPrice);
  return price;
}

// ---- Tables of their own

namespace {

std::vector<Deal> LoginDeals(const GoalGroup* group) {
  std::vector<Deal> deals;
  if (!group) return deals;
  for (const ConditionGoal& goal : group->goals) {
    deals.push_back({.Gives = goal.Rewards,
                     .Need = goal.CompCount,
                     .Counts = "GetLoginDay"_n,
                     .Text = text::Format("累计登录%d天", {goal.CompCount})});
  }
  return deals;
}

std::vector<Deal> FestivalDeals(int ID) { return LoginDeals(GoalGroup::kFestival.Find(ID)); }
std::vector<Deal> ReturnLoginDeals(int /*ID*/) { return LoginDeals(GoalGroup::kReturn.Find(1)); }

std::vector<Deal> TargetDeals(int ID) {
  std::vector<Deal> deals;
  const TargetSet* const set = TargetSet::kTable.Find(ID);
  if (!set) return deals;
  for (const TargetRow& target : set->targets) {
    deals.push_back({.Gives = target.Rewards,
                     .Need = target.CompCount,
                     .Counts = target.Test->Word,
                     .Detail = target.Test->EventStagetype});
  }
  return deals;
}

std::vector<Deal> SevenGoalDeals(int ID) {
  std::vector<Deal> deals;
  const SevenEdition* const edition = SevenEdition::kTable.Find(ID);
  if (!edition) return deals;
  for (const auto& [id, goal] : edition->Goals()) {
    if (!goal.Fuc.IsWhole()) continue;
    deals.push_back({.id = id,
                     .Gives = goal.Reward,
                     .Need = std::max(goal.Fuc.Total(), 1.0),
                     .InAll = !goal.Fuc.Measure().Anew,
                     .rule = &goal.Fuc,
                     .Day = goal.Day,
                     .Point = goal.Point});
  }
  return deals;
}

std::vector<Deal> SevenPrizeDeals(int ID) {
  std::vector<Deal> deals;
  const SevenEdition* const edition = SevenEdition::kTable.Find(ID);
  if (!edition) return deals;
  for (const SevenPrize& prize : edition->Prizes()) {
    deals.push_back({.Gives = prize.Reward,
                     .Need = 1.0 * prize.Point,
                     .Counts = Deal::kPoints,
                     .Detail = +DealPage::kSevenGoals,
                     .InAll = true});
  }
  return deals;
}

std::vector<Deal> SevenOfferDeals(int ID) {
  std::vector<Deal> deals;
  const SevenEdition* const edition = SevenEdition::kTable.Find(ID);
  if (!edition) return deals;
  for (int day = 1; day <= SevenEdition::kDays; ++day) {
    for (int number = 1; const SevenOffer* const offer = edition->OfferOf(day, number); ++number) {
      deals.push_back({.id = offer->id,
                       .Gives = {offer->Item},
                       .Cost = {ItemRow::kDiamonds, offer->Cost},
                       .Day = day});
    }
  }
  return deals;
}

// Their conditions are words.
std::vector<Deal> DealsOfWords(const GoalGroup* group) {
  std::vector<Deal> deals;
  if (!group) return deals;
  for (const ConditionGoal& goal : group->goals) {
    const ConditionWord& word = ConditionWord::kTable.At(goal.APIType);
    const Value least = goal.Condition ? Value(*goal.Condition) : Value();
    const bool asksForBoth = !word.Detail.IsNothing() && least;
    const int told = goal.Condition.value_or(0) / word.Unit;
    deals.push_back({.Gives = goal.Rewards,
                     .Need = goal.CompCount,
                     .Counts = word.Counts,
                     .Detail = asksForBoth ? Value(Table::List({word.Detail, least}))
                               : least     ? least
                                           : word.Detail,
                     .InAll = word.InAll,
                     .Point = goal.Point,
                     .Text = text::Format(word.Text, {goal.CompCount, told}),
                     .Way = word.Way});
  }
  return deals;
}

std::vector<Deal> SecondTargetDeals(int ID) { return DealsOfWords(GoalGroup::kTargets.Find(ID)); }

std::vector<Deal> CelebrationDeals(int ID) {
  return DealsOfWords(GoalGroup::kCelebration.Find(ID));
}

std::vector<Deal> CelebrationBoxDeals(int /*ID*/) {
  std::vector<Deal> deals;
  for (const CelebrationBox& box : CelebrationBox::kTable) {
    deals.push_back({.id = box.id,
                     .Gives = box.Gives(),
                     .Need = box.Score,
                     .Counts = Deal::kPoints,
                     .Detail = +DealPage::kCelebration,
                     .InAll = true});
  }
  return deals;
}

std::vector<Deal> MysteryDeals(int ID) {
  std::vector<Deal> deals;
  const MysteryVersion* const version = MysteryVersion::kTable.Find(ID);
  if (!version) return deals;
  for (const MysteryVersion::Offer& offer : version->Goods) {
    deals.push_back({.Gives = {offer.Item}, .Cost = {ItemRow::kDiamonds, offer.Price}});
  }
  return deals;
}

// ---- For payments

constexpr const char* kPaying = "充值";

std::vector<Deal> PaySumDeals(int ID) {
  std::vector<Deal> deals;
  const CumulativePayRow* const activity = CumulativePayRow::kTable.Find(ID);
  if (!activity) return deals;
  for (const PayTiers::Tier& tier : PayTiers::kSums.At(activity->type).tiers) {
    deals.push_back({.Gives = tier.reward,
                     .Need = tier.sum_diamond,
                     .Counts = "GetRechargeGold"_n,
                     .Text = text::Format("累计储值%d钻石", {tier.sum_diamond}),
                     .Way = kPaying});
  }
  return deals;
}

std::vector<Deal> PayDayDeals(int /*ID*/) {
  std::vector<Deal> deals;
  double days = 0;
  for (const PayTiers::Tier& tier : PayTiers::kDays.At(PayTiers::kEachDay).tiers) {
    ++days;
    deals.push_back({.Gives = tier.reward,
                     .Need = days,
                     .Counts = "GetRechargeDays"_n,
                     .Text = text::Format("%d天储值任意金额", {days}),
                     .Way = kPaying});
  }
  return deals;
}

std::vector<Deal> BookingDeals(int ID) {
  std::vector<Deal> deals;
  const BookingPayRow* const offer = BookingPayRow::kTable.Find(ID);
  if (!offer) return deals;
  for (const BookingPayTiers::Tier& tier : BookingPayTiers::kTable.At(offer->SubID).tiers) {
    deals.push_back({.Gives = tier.ItemList,
                     .Need = tier.Money,
                     .Counts = "GetRechargeMoney"_n,
                     .Text = tier.Desc,
                     .Way = kPaying});
  }
  return deals;
}

// The server reckons what these bring, from what was paid by then.
Deal ReturnOn(int day) {
  return {
      .Gives = {{ItemRow::kDiamonds, 0}}, .Need = 1, .Counts = "GetRechargeMoney"_n, .Day = day};
}
std::vector<Deal> RebateDeals(int /*ID*/) {
  constexpr int kLastDay = 7;
  return {ReturnOn(kLastDay), ReturnOn(kLastDay)};
}
std::vector<Deal> ReturnedDeals(int ID) {
  const BookingPayRow* const offer = BookingPayRow::kTable.Find(ID);
  return offer ? std::vector{ReturnOn(offer->GetTime[0])} : std::vector<Deal>();
}

std::vector<Deal> ReturnGoldDeals(int /*ID*/) {
  return {{.Gives = {{ItemRow::kDiamonds, 0}},
           .Need = 1,
           .Counts = "GetRechargeGold"_n,
           .InAll = true}};
}

std::vector<Deal> SevenSignDeals(int /*ID*/) {
  constexpr double kDiamondsADay = 30;
  std::vector<Deal> deals;
  for (int day = 1; day <= SevenEdition::kDays; ++day) {
    deals.push_back({.Gives = {{ItemRow::kDiamonds, kDiamondsADay}},
                     .Need = 1.0 * day,
                     .Counts = "GetLoginDay"_n});
  }
  return deals;
}

std::vector<Deal> MergedLoginDeals(int /*ID*/) {
  return DealsOfWords(GoalGroup::kMerged.Find(+ActivityEntry::kLogins));
}
std::vector<Deal> MergedPayDeals(int /*ID*/) {
  return DealsOfWords(GoalGroup::kMerged.Find(+ActivityEntry::kPays));
}

struct DealSheet {
  int page;
  std::vector<Deal> (*deals)(int ID);
};
constexpr DealSheet kDealSheets[] = {
    {DealPage::kFestival, FestivalDeals},       {DealPage::kTargets, TargetDeals},
    {DealPage::kSevenGoals, SevenGoalDeals},    {DealPage::kSevenPrizes, SevenPrizeDeals},
    {DealPage::kSevenOffers, SevenOfferDeals},  {DealPage::kSecondTargets, SecondTargetDeals},
    {DealPage::kCelebration, CelebrationDeals}, {DealPage::kCelebrationBoxes, CelebrationBoxDeals},
    {DealPage::kMystery, MysteryDeals},         {DealPage::kPaySums, PaySumDeals},
    {DealPage::kPayDays, PayDayDeals},          {DealPage::kBooking, BookingDeals},
    {DealPage::kRebate, RebateDeals},           {DealPage::kReturned, ReturnedDeals},
    {DealPage::kSevenSigns, SevenSignDeals},    {DealPage::kMergedLogins, MergedLoginDeals},
    {DealPage::kMergedPays, MergedPayDeals},    {DealPage::kReturnLogin, ReturnLoginDeals},
    {DealPage::kReturnGold, ReturnGoldDeals},
};

}  // namespace

void DealPage::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name);
  FIELDS(in, View, Sort, ID, Deals, Goods);
  CheckRoom(in, "Name", 7);
  const bool hasSheet = std::ranges::count(kDealSheets, id, &DealSheet::page) > 0;
  if (Deals.empty() != hasSheet) in.Complain("Deals", "it has none, or two tables");
  in.CheckLater("View", [window = View] {
    return window.Empty() || uiMgr().Has(window) ? "" : "no window " + window.Str();
  });
  in.CheckLater("Sort", [sort = Sort, number = ID]() -> std::string {
    for (const ActivityRow& activity : ActivityRow::kTable) {
      if (activity.Sort == sort && (!number || activity.ID == number)) return {};
    }
    return sort ? "no activity of setting/activity/activity_control_cfg brings it" : "";
  });
}

std::vector<Deal> DealPage::In(int number) const {
  if (ID && number != ID) return {};
  const auto* const sheet = std::ranges::find(kDealSheets, id, &DealSheet::page);
  std::vector<Deal> deals = sheet == std::end(kDealSheets) ? Deals : sheet->deals(number);
  int place = 0;
  for (Deal& deal : deals) {
    ++place;
    if (!deal.id) deal.id = place;
  }
  return deals;
}

#include "feature/activity/welfareRows.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "core/text.h"

namespace {

constexpr const char* kSignFile = "setting/activity/sign_cfg";
constexpr const char* kCardFile = "setting/activity/month_card_cfg";
constexpr const char* kBookingFile = "setting/activity/booking_pay_cfg";
constexpr const char* kDrawFile = "setting/activity/lottery_ten_cfg";

// Whoever reaches the next one has more.
template <class Tiers, class Amount>
void ExpectRising(RowReader& in, const Tiers& tiers, Amount amount) {
  for (std::size_t i = 1; i < tiers.size(); ++i) {
    if (tiers[i].*amount < tiers[i - 1].*amount) return in.Complain(i + 1, "comes too late");
  }
}

}  // namespace

// ---- Signing in

const RowTable<SignMonth> SignMonth::kTable(kSignFile, "DAY_INFO");
const RowTable<SignTotalRow> SignTotalRow::kShared(kSignFile, "SHARE_REWARD");
const RowTable<SignTotalRow> SignTotalRow::kTable(kSignFile, "TOTAL_DAY_REWARD");

const OneRow<SignRules> SignRules::kTable(kSignFile, "SIGN_RULES");

void SignRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Replenished, ReplenishPrice, TipsPacket);
}

int FirstMissed(const std::set<int>& signedDays, int today) {
  if (!signedDays.contains(today)) return 0;
  int day = 1;
  while (signedDays.contains(day)) ++day;
  return day < today ? day : 0;
}

void SignMonth::Read(RowReader& in) {
  constexpr int kMonths = 12;
  in.Convert(in.Here(), days);
  in.CheckLater([month = in.Key().Int()] {
    return month == kMonths || kTable.Find(month + 1) ? "" : "no month comes after it";
  });
}

void SignMonth::Day::Read(RowReader& in) {
  in.Items(2, reward.item, reward.Amount, VipLevel);
  if (in.IsTableCheck() && reward.Amount < 1) in.Complain("brings nothing");
}

Reward SignMonth::Day::For(int level) const {
  Reward given = reward;
  if (VipLevel && level >= VipLevel) given.Amount *= 2;
  return given;
}

void SignTotalRow::Read(RowReader& in) {
  in.Key(Day);
  REQUIRED_FIELDS(in, Desc, Reward);
}

// ---- Recharging

const RowTable<MonthCardRow> MonthCardRow::kTable(kCardFile, "MonthCard");
const RowTable<GrowthFundRow> GrowthFundRow::kTable(kCardFile, "GrowthRewardInfo");
const RowTable<GlobalFundRow> GlobalFundRow::kTable(kCardFile, "GlobalGrowthfuncRewards");
const RowTable<CumulativePayRow> CumulativePayRow::kTable(kCardFile, "CumulativeActivity");
const RowTable<PayTiers> PayTiers::kSums(kCardFile, "CumulativeReward");
const RowTable<PayTiers> PayTiers::kDays(kCardFile, "EveryDayPayReward");
const RowTable<BookingPayRow> BookingPayRow::kTable(kBookingFile, "BOOKING_PAY_CFG");
const RowTable<BookingPayTiers> BookingPayTiers::kTable(kBookingFile, "REWARD_CFG");

void MonthCardRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Days, DailyRewardGold);
}

void GrowthFundRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, level, gift_diamond);
}

void GlobalFundRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, count, rewards);
}

void CumulativePayRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, type, timetype, start_time, end_time, mail_title, mail_content);
  in.CheckLater([type = type]() -> std::string {
    return PayTiers::kSums.Find(type) ? "" : "there are no tiers " + std::to_string(type);
  });
}

void PayTiers::Read(RowReader& in) {
  in.Convert(in.Here(), tiers);
  ExpectRising(in, tiers, &Tier::sum_diamond);
}

void PayTiers::Tier::Read(RowReader& in) { FIELDS(in, sum_diamond, reward); }

const PayTiers::Tier* PayTiers::Find(int id) const {
  return id < 1 || std::cmp_greater(id, tiers.size()) ? nullptr : &tiers[id - 1];
}

void BookingPayRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, SubID, RechargePre, RechargeTime, GetTime);
  FIELDS(in, ReturnMailID, RewardMailID, FlashId);
}

void BookingPayTiers::Read(RowReader& in) {
  in.Convert(in.Here(), tiers);
  ExpectRising(in, tiers, &Tier::Money);
}

void BookingPayTiers::Tier::Read(RowReader& in) { REQUIRED_FIELDS(in, Money, Desc, ItemList); }

// ---- Drawing

const RowTable<DrawRow> DrawRow::kTable(kDrawFile, "LOTTERY_TYPE");
const RowTable<DrawRow> DrawRow::kVariants(kDrawFile, "ALL_CHIP");

const DrawRow& DrawRow::Recruiting(int offer) {
  const DrawRow* const variant = kVariants.Find(offer);
  return variant ? *variant : kTable.At(+COMMON);
}

GrowthStep DrawRow::Step(int times, const DrawRecord& record, double now,
                         const Closure<double(int item)>& held) const {
  const bool isFree = times > 1 ? !record.hasDrawnTen : FreeAt(record) <= now;
  if (isFree) return {};
  double diamonds = (times > 1 ? CostTenGold : CostGold) * DiscountActivity / 100;
  GrowthStep step;
  for (const auto& [ticket, worth] : {std::pair(kTicket, 30.0), {kBetterTicket, 100}}) {
    const double used = std::min(held(ticket), std::floor(diamonds / worth));
    if (used == 0) continue;
    step.price.emplace_back(ticket, used);
    diamonds -= used * worth;
  }
  if (diamonds > 0) step.price.emplace_back(ItemRow::kDiamonds, diamonds);
  return step;
}

void DrawRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, CostGold, CostTenGold, FreeTimes, FreeIntervalTime);
  in.CheckWithin({"CostGold", "CostTenGold"}, 1);
  FIELDS(in, DiscountActivity, CritId, Desc, FirstReward, FirstTimesReward, Best, Middle, Normal,
         MiddlePoint, PointRange);
}

// ---- What lies out, and the time exploration

const RowTable<EquipGoods> EquipGoods::kTable(kDrawFile, "EQUIP_GOODS");
const RowTable<OriginRow> OriginRow::kTable(kDrawFile, "EXPLORATION");
const NeededRows kNeededWelfare{&SignMonth::kTable, &GrowthFundRow::kTable, &EquipGoods::kTable};

namespace {

// Whatever comes of it, it has cost more.
void CheckDrawn(RowReader& in, const Value& rule, double diamonds) {
  in.CheckLater([=]() -> std::string {
    double worth = 0;
    for (const Reward& each : GetRewardListByBonusId(rule)) worth += MostWorth(each);
    const double paid = MostWorth({ItemRow::kDiamonds, diamonds});
    return paid > worth ? "" : text::Format("costs %d and may bring %d", {paid, worth});
  });
}

template <class Prizes, class Chance>
void ExpectHundred(RowReader& in, const Prizes& prizes, Chance chance) {
  int sum = 0;
  for (const auto& prize : prizes) sum += prize.*chance;
  if (sum != 100) in.Complain("the chances have to be 100 together");
}

}  // namespace

void EquipGoods::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Count, Chance, Price);
  FIELDS(in, Quality, Items);
  for (const Id<ItemRow>& item : Items) {
    CheckPrice(in, {{item.Int(), 1}}, {ItemRow::kDiamonds, Price});
  }
  if (Items.empty() == (Quality == 0)) in.Complain("it needs Quality or Items");
}

// The one whose share of a row of things reaches that far.
const EquipGoods& EquipGoods::By(int EquipGoods::*share, int number) {
  const EquipGoods* last = nullptr;
  for (const EquipGoods& goods : kTable) {
    last = &goods;
    if ((number -= goods.*share) <= 0) break;
  }
  return *last;
}

int EquipGoods::Places() {
  int places = 0;
  for (const EquipGoods& goods : kTable) places += goods.Count;
  return places;
}

void OriginRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, CostGold, CostFiveGold, Prizes, Gifts);
  ExpectHundred(in, Prizes, &Prize::Chance);
  ExpectRising(in, Gifts, &Gift::Points);
  for (const Prize& prize : Prizes) CheckDrawn(in, prize.Rule.Key(), CostFiveGold / kAtOnce);
}

void OriginRow::Prize::Read(RowReader& in) {
  in.Items(2, Rule, Chance, Text);
  if (Text.empty()) CheckIsCertain(in, Rule);
}

void OriginRow::Gift::Read(RowReader& in) {
  in.Items(2, Points, Rule, Times);
  CheckIsCertain(in, Rule);
}

Rewards OriginRow::Gift::Gives() const {
  Rewards gives = GetRewardListByBonusId(Rule.Key());
  for (Reward& reward : gives) reward.Amount *= Times;
  return gives;
}

std::size_t OriginRow::At(int luck) const {
  std::size_t place = 0;
  while (place + 1 < Prizes.size() && (luck -= Prizes[place].Chance) > 0) ++place;
  return place;
}

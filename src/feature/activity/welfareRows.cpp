#include "feature/activity/welfareRows.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/row/rowReader.h"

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

void SignMonth::Read(RowReader& in) { in.Convert(in.Here(), days); }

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

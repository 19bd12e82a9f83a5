#pragma once

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/closure.h"
#include "feature/growth/growthStep.h"
#include "record/item/reward.h"

// ---- Signing in

struct SignMonth {
  static const RowTable<SignMonth> kTable;
  void Read(RowReader& in);

  struct Day {
    void Read(RowReader& in);
    // What a player of that VIP level gets.
    Reward For(int level) const;

    Reward reward;
    int VipLevel = 0;  // from which it is doubled; 0 = never
  };
  std::vector<Day> days;
};

struct SignRules {
  static const OneRow<SignRules> kTable;
  void Read(RowReader& in);

  int Replenished = 0;  // missed days of a month that can be signed for later
  Reward ReplenishPrice;
  Rewards TipsPacket;  // for who has finished the tutorial
};
// Of the days before today; 0 if there is none, or if today is not signed yet.
int FirstMissed(const std::set<int>& signedDays, int today);

// For so many days of one month: for telling others, and by themselves.
struct SignTotalRow {
  static const RowTable<SignTotalRow> kShared, kTable;
  void Read(RowReader& in);

  int Day = 0;
  std::string Desc;
  Rewards Reward;
};

// ---- Recharging

struct MonthCardRow {
  static const RowTable<MonthCardRow> kTable;
  void Read(RowReader& in);

  static constexpr int kEndless = 3;
  static constexpr int kMostTimes = 10'000;  // that are believed
  int DaysFor(int times) const { return Days * std::clamp(times, 0, kMostTimes); }

  int id = 0;
  std::string name;
  int Days = 0;  // that one lasts
  double DailyRewardGold = 0;
};

struct GrowthFundRow {
  static const RowTable<GrowthFundRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  int level = 0;
  double gift_diamond = 0;
};

struct GlobalFundRow {
  static const RowTable<GlobalFundRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  int count = 0;  // of players who have bought the fund
  Rewards rewards;
};

struct CumulativePayRow {
  static const RowTable<CumulativePayRow> kTable;
  void Read(RowReader& in);

  int type = 0;  // its tiers
  int timetype = 2;
  std::string start_time, end_time, mail_title, mail_content;
};

// Rewards of one activity: for a sum in diamonds, or for a day of recharging in a row.
struct PayTiers {
  static const RowTable<PayTiers> kSums, kDays;
  static constexpr int kEachDay = 1;  // of kDays
  void Read(RowReader& in);

  struct Tier {
    void Read(RowReader& in);
    double sum_diamond = 0;
    Rewards reward;
  };
  const Tier* Find(int id) const;

  std::vector<Tier> tiers;
};

// An offer to recharge in advance, and its tiers in money.
struct BookingPayRow {
  static const RowTable<BookingPayRow> kTable;
  void Read(RowReader& in);

  int SubID = 0;
  double RechargePre = 0;                  // the part that comes back
  std::vector<int> RechargeTime, GetTime;  // the first day and the last
  Name ReturnMailID, RewardMailID;
  int FlashId = 0;
};
struct BookingPayTiers {
  static const RowTable<BookingPayTiers> kTable;
  void Read(RowReader& in);

  struct Tier {
    void Read(RowReader& in);
    double Money = 0;
    std::string Desc;
    Rewards ItemList;  // the most important first
  };
  std::vector<Tier> tiers;
};

// ---- Drawing

// What somebody has drawn of a kind.
struct DrawRecord {
  int Times = 0;
  bool hasDrawnTen = false;  // at once
  double LastTime = 0;       // of the last free draw
};

struct DrawRow {
  static const RowTable<DrawRow> kTable, kVariants;  // by kind; of recruiting, by its offer
  void Read(RowReader& in);

  enum Type { COMMON = 1, EQUIP, GENE };
  static constexpr int kAtOnce = 10;
  static constexpr int kTicket = 10999, kBetterTicket = 10998;
  static const DrawRow& Recruiting(int offer);  // that runs; 0 = none

  double FreeAt(const DrawRecord& record) const { return record.LastTime + FreeIntervalTime * 60; }
  // What so many draws take: nothing, or tickets as far as they go, and diamonds for the rest.
  GrowthStep Step(int times, const DrawRecord& record, double now,
                  const Closure<double(int item)>& held) const;

  double CostGold = 0, CostTenGold = 0;
  int FreeTimes = 0;
  double FreeIntervalTime = 0;    // minutes
  double DiscountActivity = 100;  // percent of the price
  std::optional<int> CritId;
  std::string Desc;
  int FirstReward = 0, FirstTimesReward = 0, Best = 0, Middle = 0, Normal = 0;  // the server's
  int MiddlePoint = 0;
  std::vector<int> PointRange;
};

// What lies out for draws of equipment: so many relics of a colour, or some of these items.
struct EquipGoods {
  static const RowTable<EquipGoods> kTable;
  void Read(RowReader& in);

  static const EquipGoods& AtPlace(int place) { return By(&EquipGoods::Count, place); }  // from 1
  static const EquipGoods& At(int luck) { return By(&EquipGoods::Chance, luck); }        // to 100
  static int Places();
  static constexpr int kPurple = 4;

  int Quality = 0;  // of relics; 0 = one of Items
  std::vector<Id<ItemRow>> Items;
  int Count = 0, Chance = 0;  // of a hundred draws
  double Price = 0;           // of one that is bought outright, in diamonds

 private:
  static const EquipGoods& By(int EquipGoods::*share, int number);
};
constexpr int kEquipRefreshPrice = 20;  // in diamonds

// An edition of the time exploration.
struct OriginRow {
  static const RowTable<OriginRow> kTable;
  void Read(RowReader& in);

  static constexpr int kAtOnce = 5, kPointsOfOne = 10;

  struct Prize {
    void Read(RowReader& in);
    Id<RewardRule> Rule;
    int Chance = 0;    // of a hundred draws
    std::string Text;  // where the rule leaves it to chance
  };
  struct Gift {
    void Read(RowReader& in);
    Rewards Gives() const;

    double Points = 0;
    Id<RewardRule> Rule;
    int Times = 1;
  };
  std::size_t At(int luck) const;  // the place of a prize; luck is from 1 to 100

  double CostGold = 0, CostFiveGold = 0;  // in diamonds
  std::vector<Prize> Prizes;              // the best first
  std::vector<Gift> Gifts;                // for points; with the last one they begin anew
};

#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "record/item/reward.h"
#include "record/serverRule.h"

// What is given for something: for items, for practice money, or once so much has been done.
struct Deal {
  void Read(RowReader& in);

  int id = 0;  // on its page
  Rewards Gives;
  int Times = 1;                     // that it can be taken in a turn
  bool Daily = false;                // not more often than days of the turn have begun
  Reward Cost{0, 0};                 // of which item how many; none if it is free
  double Yuan = 0;                   // practice money
  double Need = 0;                   // so much of what it counts, for each time
  Name Counts;                       // a measure of the server's, or kPoints
  Value Detail;                      // what that is told
  bool InAll = false;                // also what was done before the turn
  const ServerRule* rule = nullptr;  // in place of Counts
  int Day = 1;                       // of the turn, from which on it is there
  int Point = 0;                     // that it brings when it is taken
  std::string Text;                  // unless its items say it all
  std::string Way;                   // where the player can work on it

  int TimesBy(int day) const { return Daily ? std::min(Times, day) : Times; }

  static constexpr const char* kPoints =
      "Points";  // of what was taken of the page that Detail names
};

// What is left of a price, rounded up.
constexpr int kFullPrice = 10;
Reward Discounted(Reward price, int tenths);

// A page of deals: setting/activity/deal_cfg, or a table of its own. Each time that its activity
// comes is a turn, in which all begins anew.
struct DealPage {
  static const RowTable<DealPage> kTable;
  void Read(RowReader& in);

  enum Id {
    kFestival = 1,
    kTargets,
    kSevenGoals,
    kSevenPrizes,
    kSevenOffers,
    kSpent = 11,
    kEmblems,
    kFestivalGoods,
    kFestivalEmblems,
    kSecondTargets,
    kCelebration = 21,
    kCelebrationBoxes,
    kMystery = 31,
    kFirstPay = 41,
    kVipPacks,
    kSinglePay,
    kPaySums,
    kPayDays,
    kBooking,
    kRebate,
    kReturned,
    kSevenSigns,
    kMergedLogins = 51,
    kMergedPays,
    kReturnLogin = 61,
    kReturnTasks,
    kReturnShop,
    kReturnOffers,
    kReturnGold,
  };

  std::vector<Deal> In(int number) const;  // that its activity has
  Id Which() const { return static_cast<Id>(id); }

  int id = 0;
  std::string name;
  Name View;     // the window that has it; none if a feature of its own shows it
  int Sort = 0;  // its activity; 0 = always, in a turn without an end
  int ID = 0;    // only when that has this number
  std::vector<Deal> Deals;
  int Goods = 0;  // that have to be bought for it, in its turn
};

// Pages with messages of their own: perhaps what there is, how far the player is, and perhaps the
// answer to a claim and how much has been counted for all of them. One may be the first two, if
// each deal is taken once. The others have c_deal_data.
struct DealMessages {
  int page;
  std::string_view offers, states, answer = "", count = "";
  bool hasStatus = false;  // in the answer, before the times
  bool isShown = false;    // the answer itself: the activity, the deal, and 1
  int entry = 0;           // the number that these messages begin with, if several pages share them

  static const DealMessages* Of(int page);  // or none
  static const std::vector<DealMessages> kAll;
};

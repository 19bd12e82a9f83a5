#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/vec.h"
#include "record/item/reward.h"
#include "record/serverRule.h"

// The seven-day event, which comes in editions, and the days of logging in.

struct SevenGoal {
  static const Measures kMeasures;
  void Read(RowReader& in);

  int id = 0;
  int Day = 0;
  std::string TypeDesc;  // its category; kDaily is the goal of the day
  std::string ConditionDesc;
  int Point = 0;
  Rewards Reward;
  ServerRule Fuc{kMeasures};
  std::optional<double> TotalProgress;  // unless it follows from the rule
  double Total() const { return TotalProgress.value_or(Fuc.Total()); }  // 0 = it is done or not
  std::string CurStr;                                                   // for its progress
  std::string Shed;  // where the player can work on it: "技能|9"
  std::string TargetType;
  int ImportNum = 0;  // it is featured

  static constexpr const char* kDaily = "每日目标";
};

struct SevenOffer {
  void Read(RowReader& in);

  int id = 0;
  Reward Item;
  double Cost = 0, Price = 0;  // now, and without the discount
  int DiscountNum = 0, LimitCount = 0, VipLimit = 0;
};

struct SevenPrize {
  void Read(RowReader& in);

  int Point = 0;
  Rewards Reward;
};

struct SevenEdition {
  static const RowTable<SevenEdition> kTable;
  void Read(RowReader& in);

  const std::map<int, SevenGoal>& Goals() const;
  const SevenOffer* OfferOf(int Day, int Number) const;  // or none
  const std::vector<SevenPrize>& Prizes() const;

  static constexpr int kDays = 7;
  static constexpr int kLeastSigns = 4;  // paid days that can still be reached, or none are sold

  int id = 0;
  std::string AchieveName, RewardStr;
  int AchieveID = 0, BuyID = 0, PointID = 0;
  Name MailID;
  int FlashId = 0;
  Name BtnStrIcon, LogoIcon, StrIcon;
  Vec2 LogoPos;
};

struct LoginDayRow {
  static const RowTable<LoginDayRow> kTable;
  void Read(RowReader& in);

  Rewards Reward;
  std::string Str;         // for the city's button
  bool IsHideStr = false;  // which then goes with the reward
  Name Propaganda;         // a picture over the whole screen
  int PropagandaFlash1 = 0;
};

const SevenGoal* FindSevenGoal(int id);  // of any edition, or none

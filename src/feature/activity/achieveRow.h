#pragma once

#include <optional>
#include <string>

#include "record/item/reward.h"
#include "record/serverRule.h"

struct PictureRow;

// A goal moves only while what the server measures lies between the two.
struct AchieveCheck {
  AchieveCheck();
  void Read(RowReader& in);

  ServerRule rule;
  double least = 0, most;
};

// A long-term goal: reached when what the server measures has come up to `ToValue`.
struct AchieveRow {
  static const RowTable<AchieveRow> kTable;
  static const Measures kMeasures;
  void Read(RowReader& in);

  const AchieveRow* After() const;  // the next goal of its tab, or none

  enum Kind { kTeam = 1, kWeapon, kStory, kOthers, kPartners = 11 };

  int id = 0;
  std::string name, Desc;
  std::string Way;  // to where the player can work on it
  Id<PictureRow> AchievementIcon;
  int Tab = 0;  // a row of AchieveTabRow; 0 = none
  int ShowType = kTeam;
  Rewards Reward;
  bool SpecialDisplay = false;  // without a count

  ServerRule CurValue{kMeasures};
  double ToValue = 1;
  Name Type;                // the server's event after which it looks at the goal
  bool LoginCheck = false;  // also at login
  std::optional<AchieveCheck> PreCheck;

  // Of a companion that is to be collected, in the order of `Sort`.
  Id<ItemRow> ItemId;
  int PartnerStar = 0, LeaveForId = 0, Sort = 0, StageId = 0;
};

struct AchieveTabRow {
  static const RowTable<AchieveTabRow> kTable;
  void Read(RowReader& in);

  std::string name;
};

#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "record/item/reward.h"

// ---- The schedule

// One time in which an activity runs.
struct ActivityRow {
  static const RowTable<ActivityRow> kTable;
  void Read(RowReader& in);

  struct Window {
    double begin = 0, end = 0;  // seconds since 1970
    int day = 0;                // kByServerDay: that on which it begins
  };
  // The one that `now` lies in, or the next; for a server that opened at that time, or a player who
  // came back then.
  Window At(double now, double opened) const;

  enum TimeForm { kOnce = 1, kByServerDay, kWeekly, kByReturn };
  struct Moment {  // a day, from 1, and the second of it
    void Read(RowReader& in);
    auto operator<=>(const Moment&) const = default;
    int day = 1;
    int second = 0;
  };
  // A moment of an activity that has begun then.
  static double MomentOf(double begin, const Moment& moment);
  bool Meets(const ActivityRow& other) const;  // one of the same kind and form

  int ActivityID = 0;
  int Sort = 0;  // its kind
  int ID = 0;    // its number in the tables of that kind
  std::string name, Type;
  int OpenStatus = 1, IsBackControl = 1, Version = 1;
  TimeForm TimeType = kOnce;
  double from = 0, to = 0;  // kOnce
  bool Yearly = false;      // the same: at that time of each later year, too
  Moment first, last;       // the others: of the server, a week from Monday on, or a return
  int Every = 0;            // kByServerDay: after so many days it comes again; 0 = never
};

// ---- Targets

// What the server counts for the targets.
struct TargetTest {
  static const RowTable<TargetTest> kTable;
  void Read(RowReader& in);

  Name Word;
  std::string name, EventDesc, Memo;
  int EventStagetype = 0;  // of the stages whose wins count; 0 = none
  std::string GoTo;
};

struct TargetRow {
  void Read(RowReader& in);

  std::string Text(double count) const;

  Id<TargetTest> Test;
  double CompCount = 1;
  std::string Desc;  // unless it follows from the test
  ::Rewards Rewards;
};

// By the number that the schedule names.
struct TargetSet {
  static const RowTable<TargetSet> kTable;
  void Read(RowReader& in);

  std::vector<TargetRow> targets;
};

// What a goal's condition counts.
struct ConditionWord {
  static const RowTable<ConditionWord> kTable;
  void Read(RowReader& in);

  Name Counts;         // a measure of the server's
  Value Detail;        // what that is told, before the goal's own Condition
  bool InAll = false;  // also what was there before
  std::string Text;    // for the count, and the Condition
  int Unit = 1;        // of the Condition in that text: ten levels of a weapon are a tier
  std::string Way;     // where the player can work on it
};

// A goal whose condition is such a word and a count.
struct ConditionGoal {
  void Read(RowReader& in);

  std::string Text(double count) const;

  Name APIType;
  double CompCount = 1;
  std::optional<int> Condition;
  std::string Desc;  // for the count so far; else the word says it all
  std::string GoTo, Reset;
  int Point = 0;  // that it brings
  Name Image;
  ::Rewards Rewards;
};

struct GoalGroup {
  // Further targets; those of merged servers, of festivals and for players who come back.
  static const RowTable<GoalGroup> kTargets, kMerged, kFestival, kReturn, kCelebration;
  void Read(RowReader& in);

  std::vector<ConditionGoal> goals;
};

// What the points of the recruiting celebration bring.
struct CelebrationBox {
  static const RowTable<CelebrationBox> kTable;
  void Read(RowReader& in);

  Rewards Gives() const;

  int id = 0;
  std::vector<Id<ItemRow>> RewardId;
  std::vector<double> Count;
  double Score = 0;  // that opens it
};

// ---- Merged servers, and players who come back

// A tab of such an activity.
struct ActivityEntry {
  static const RowTable<ActivityEntry> kMerged, kReturn;
  void Read(RowReader& in);

  enum Merged { kLogins = 1, kPays, kPacks, kRace };  // the entries of kMerged

  int id = 0;
  std::string name, Type;
  int CfgID = 0, Panle = 0;  // in the tables of its type; the server's
  Name MailID;
  std::vector<int> Time;  // the first day and the last
};

struct MergedGoods {
  void Read(RowReader& in);

  double Price = 0;
  Id<ItemRow> Currency;
  int BuyTimes = 1, ImportantShow = 0;
  bool BringsCoins = false;  // more than it costs: no way leads from them back to diamonds
  std::string Reset;
  Rewards ItemList;
};
struct MergedShop {
  static const RowTable<MergedShop> kTable;
  void Read(RowReader& in);

  std::vector<MergedGoods> goods;
};

// The race for combat power.
struct MergedRace {
  static const RowTable<MergedRace> kTable;
  void Read(RowReader& in);

  struct Tier {
    void Read(RowReader& in);
    double Fighting = 0;
    ::Rewards Rewards;
  };

  const std::vector<Tier>& Tiers() const;   // for the power itself: only the highest
  const std::vector<Tier>& Places() const;  // for the first ones
  double Least() const { return LowestFighting * 10'000; }  // to be ranked at all
  static constexpr double kCounted = 10;                    // so many times a player's combat power

  int FightRewardID = 0, TopRewardID = 0;
  double LowestFighting = 0;  // in ten thousands
  ActivityRow::Moment AwardTime;
  Name FightMailID, TopMailID;
  std::string Rule;
};

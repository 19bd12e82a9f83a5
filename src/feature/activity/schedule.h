#pragma once

#include <ctime>
#include <string>
#include <vector>

#include "screen/view/services.h"

// When which activity runs, as the server has told it.
class Schedule : public ActivityService {
 public:
  enum Sort {
    kCumulativePay = 2,
    kTenDraw = 4,
    kGeneDraw = 5,
    kTargets = 7,
    kDoubleIncome = 8,
    kSevenDays = 9,
    kExploration = 10,
    kMystery = 11,
    kPayAhead = 13,
    kEmblems = 14,
    kCampBattle = 16,
    kFestival = 18,
    kDinner = 19,
    kMerged = 20,
    kReturn = 21,
    kCelebration,
  };
  struct Activity {
    explicit Activity(const Value& told);
    bool IsRunning() const;

    int Sort, ID;
    double BeginTime, EndTime;  // both belong to it
  };

  Schedule();

  // Of several times of one kind, the first that runs, or else the next. None if all are over.
  const Activity* GetActivityDataBySort(int Sort) const;
  // Whether that kind runs, with that number if one is given.
  bool IsCheckActivityStatusById(int Sort, int ID = 0) const override;
  std::string TimeLeft(int Sort) const;  // as windows tell it; nothing if that kind does not run
  bool IsCheckFightingRankOpen() const;  // the ranking of a new server
  // When its first places win their titles, at a server that opened then.
  static double FightingRankEnd(double opened);

  // From 5:00 of one day of the server to 5:00 of another, whose end may be open.
  static bool IsBetweenDays(int first, int last);

  void ClearData() override { told.clear(); }

 private:
  static constexpr int kFightingRankEnds = 7;  // a day of the server
  std::vector<Activity> told;
};

Schedule& schedule();

// That of its game day: before 5:00 it is still yesterday.
std::tm DateOfGameDay(double time);

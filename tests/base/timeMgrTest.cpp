#include "base/timeMgr.h"

#include <gmock/gmock.h>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "support/testFolder.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// 2026-05-04 00:00:00 in the tests' zone.
constexpr int kZone = 480;
constexpr double kMidnight = 1777852800 - kZone * 60.0;

class City : public ClockCity {
 public:
  bool IsAway() const override { return isAway; }
  bool IsFuncOpen(int id) const override { return id == 19; }
  bool IsLoginActivityOpen(int) const override { return false; }
  bool HasNotice(Name) const override { return notice; }
  void AddNotice(Name, double endTime) override {
    notice = true;
    noticeEnd = endTime;
  }
  void RemoveNotice(Name) override { notice = false; }

  bool isAway = false;
  bool notice = false;
  double noticeEnd = 0;
};

class Hero : public clsCoreObj {
  GAME_CLASS(Hero, clsCoreObj)
 public:
  SAVE_VAR(double, CreateTime)
};

class Hub : public clsUserHub {
 public:
  Ref<clsCoreObj> GetHeroUserData() const override { return hero ? &*hero : nullptr; }
  mutable std::optional<Hero> hero;
};

class Clock : public testing::Test {
 protected:
  Clock() {
    client.host.time.SetZone(kZone);
    client.Add<Classes>();
    client.Add<clsForCaller>();
    client.Add<EnvSettings>();
    client.Add<class Const>();
    client.Add<Global>();
    client.Add<clsCallout>();
    client.Add<Setting>();
    client.Add<clsEventMgr>();
    hub = &client.Add<Hub>();
    client.Provide<clsUserHub>(*hub);
    city = &client.Add<City>();
    client.Provide<ClockCity>(*city);
    client.Add<clsTimeMgr>();
    EventMgr().AddEvent("test", {"TIME_POINT_CHANGE", "TIME_CLOCK_UPDATE"},
                        [this](const Raised& e) { log.push_back(e[0].ToText()); });
  }

  void SetHour(double hour) { TimeMgr().UpdateTimeData("System", 0, kMidnight + hour * 3600); }

  TestFolder folder;
  Client client{{.package = SOURCE_DIR "/package", .writable = folder / "data", .quiet = true}};
  Client::Scope scope{client};
  Hub* hub;
  City* city;
  std::vector<std::string> log;
};

TEST_F(Clock, RunsOnFromTheServersTime) {
  TimeMgr().UpdateTimeData("Other", 0, 5);
  TimeMgr().UpdateTimeData("System", 0, 1000);
  client.Advance(1500);
  EXPECT_DOUBLE_EQ(TimeMgr().GetTime(), 1001.5);
  EXPECT_DOUBLE_EQ(TimeMgr().GetSerTime(), 1000);
}

TEST_F(Clock, GameDaysBeginAtFive) {
  const auto day = [](double hour) { return TimeMgr().GetRelaDayNo(kMidnight + hour * 3600, 5); };
  EXPECT_EQ(day(4.99) + 1, day(5));
  EXPECT_EQ(day(5), day(28.99));
  const double first = 1072886400 - kZone * 60.0 + 5 * 3600;  // 2004-01-01 05:00:00
  EXPECT_EQ(TimeMgr().GetRelaDayNo(first, 5), 1);

  SetHour(6);
  EXPECT_EQ(TimeMgr().GetPassCreateTime(), 0);
  hub->hero.emplace().SetCreateTime(kMidnight + 4 * 3600);
  EXPECT_EQ(TimeMgr().GetPassCreateTime(), 2);
}

TEST_F(Clock, OpeningDaysFollowTheCalendar) {
  TimeMgr().UpdateTimeData("System", -2, kMidnight - 3600);
  SetHour(1);
  EXPECT_EQ(TimeMgr().GetPassOpenSerTime(), 2);

  // A day on which the clocks change is no fraction of a day.
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  TimeMgr().UpdateTimeData("System", -2, 1774695600);  // 2026-03-28, the day before the change
  TimeMgr().UpdateTimeData("System", 0, 1774868400);   // 2026-03-30
  client.host.time.UseDeviceZone();
  EXPECT_EQ(TimeMgr().GetPassOpenSerTime(), 3);
  unsetenv("TZ");
}

TEST_F(Clock, HourChangesAreToldInTheCityOnly) {
  SetHour(10.66);
  TimeMgr().SwitchMgr(true);
  client.Advance(1100);
  city->isAway = true;
  SetHour(11.1);
  client.Advance(1100);
  EXPECT_THAT(log, IsEmpty());
  city->isAway = false;
  client.Advance(1100);
  EXPECT_THAT(log, ElementsAre("11"));

  TimeMgr().ClearData();
  SetHour(15);
  TimeMgr().SwitchMgr(true);
  client.Advance(1100);
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(Clock, WhoWaitsWaitsNoLongerWhenTheServersTimeIsSetBack) {
  SetHour(10);
  TimeMgr().SwitchMgr(true);
  TimeMgr().AddClock("delay", 2);
  TimeMgr().AddClock("time", {}, kMidnight + 10 * 3600 + 2);
  SetHour(9);
  client.Advance(3100);
  EXPECT_THAT(log, ElementsAre("delay"));
}

TEST_F(Clock, ClocksFireOncePerDueTime) {
  SetHour(10);
  TimeMgr().SwitchMgr(true);
  TimeMgr().AddClock("a", 0);
  TimeMgr().AddClock("a", 0);
  TimeMgr().AddClock("a", 2);
  TimeMgr().AddClock("b", 2);
  TimeMgr().AddClock("c", {});
  TimeMgr().DelClock("b");
  EXPECT_TRUE(TimeMgr().IsHasEvent("a"));
  EXPECT_FALSE(TimeMgr().IsHasEvent("b"));
  EventMgr().AddEvent("again", {"TIME_CLOCK_UPDATE"}, [](const Raised&) {
    if (!TimeMgr().IsHasEvent("late")) TimeMgr().AddClock("late", 0);
  });
  client.Advance(1100);
  EXPECT_THAT(log, ElementsAre("a"));  // what is added in a tick waits for the next
  client.Advance(2000);
  EXPECT_THAT(log, ElementsAre("a", "late", "late", "a"));
}

TEST_F(Clock, TheTimeIsShownAnewAsTheMinuteChanges) {
  client.host.time.SetWall(1000 * 60 + 42);
  TimeMgr().SwitchMgr(true);
  TimeMgr().AddClock("SYSTEM_STATUS_UPDATE", 0);
  client.Advance(17'000);
  EXPECT_THAT(log, ElementsAre("SYSTEM_STATUS_UPDATE"));
  client.Advance(3000);
  EXPECT_THAT(log, ElementsAre("SYSTEM_STATUS_UPDATE", "SYSTEM_STATUS_UPDATE"));
}

TEST_F(Clock, AClockThatFailsLeavesTheOthersAlone) {
  EventMgr().AddEvent("fails", {"TIME_CLOCK_UPDATE"}, [](const Raised& e) {
    if (e[0] == Value("a")) Fail("a");
  });
  for (const char* key : {"a", "SYSTEM_STATUS_UPDATE"}) TimeMgr().AddClock(key, 0);
  TimeMgr().OnUpdate();
  EXPECT_EQ(client.host.app.ErrorCount(), 1);
  EXPECT_TRUE(TimeMgr().IsHasEvent("SYSTEM_STATUS_UPDATE"));  // comes again each minute
}

TEST_F(Clock, DoubleRewardIsNotedDuringItsHours) {
  const Value& hours = CONST()["TEAM_CONST"]["SECRET_DOUBLE_REWARD_TIME"];
  const auto fireAt = [&](double hour) {
    SetHour(hour);
    TimeMgr().AddClock("ACTIVITY_SECRET_STAGE", 0);
    TimeMgr().OnUpdate();
  };
  fireAt(hours[1].Number());
  EXPECT_TRUE(city->notice);
  EXPECT_DOUBLE_EQ(city->noticeEnd, kMidnight + hours[2].Number() * 3600);
  fireAt(hours[2].Number());
  EXPECT_FALSE(city->notice);
}

TEST_F(Clock, Calendar) {
  EXPECT_EQ(clsTimeMgr::ValidDate(1900, 2), 28);
  EXPECT_EQ(clsTimeMgr::ValidDate(2000, 2), 29);
  EXPECT_EQ(clsTimeMgr::ValidDate(2026, 4), 30);
  EXPECT_EQ(clsTimeMgr::ValidDate(2026, 12), 31);

  SetHour(10);
  const auto at = [](int hour, int sec) {
    return Table{{"year", 2026}, {"month", 5}, {"day", 4}, {"hour", hour}, {"sec", sec}};
  };
  EXPECT_TRUE(TimeMgr().IsCheckWithin(at(10, 0), at(11, 0)));
  EXPECT_TRUE(TimeMgr().IsCheckWithin(at(9, 0), at(10, 0)));
  EXPECT_FALSE(TimeMgr().IsCheckWithin(at(10, 1), at(11, 0)));
  EXPECT_FALSE(TimeMgr().IsCheckWithin({}, at(11, 0)));
}

}  // namespace

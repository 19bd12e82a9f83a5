#include <fstream>
#include <regex>

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/guild/buildingRow.h"
#include "sim/lastingFixture.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/titles.h"

namespace {

// An evening with a clock that is so many days off, between two with the right one.
using WrongClockTest = LastingAccountsTest;

struct TimeZone {
  explicit TimeZone(const char* name) { Set(name); }
  ~TimeZone() { Set("UTC0"); }  // that of all tests

 private:
  static void Set(const char* name) {
    setenv("TZ", name, 1);
    tzset();
  }
};

TEST_F(WrongClockTest, AClockThatIsSetBackCostsNothing) {
  constexpr int kRegain = 300;
  { Guest(*std::make_unique<Program>(data, kMorning + 365 * kDay), "veteran"); }
  Program program(data);
  Guest veteran(program, "veteran");
  EXPECT_THAT(veteran.said, Contains(Line("c_strength_info", {kMorning + kRegain})));
  veteran.Ask("s_excavate_money");
  EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_excavate_money [1-9]")));
}

TEST_F(WrongClockTest, AnEveningTakesNothingForGood) {
  constexpr int kTitle = 58;  // for a week
  for (const int off : {-365, -15, -8, -1, 1, 8, 15, 365}) {
    SCOPED_TRACE(off);
    const TestFolder home;
    const auto evening = [&](int day, const std::function<void(Guest&, Account&)>& play) {
      Program program(home / "data/", kMorning + day * std::int64_t{kDay});
      Guest veteran(program, "veteran");
      play(veteran, *practiceServer().Find(veteran.uid));
      EXPECT_THAT(program.errors, IsEmpty());
    };
    const auto finishMissions = [](Guest& veteran) {
      for (int Pid = 1; Pid <= 3; ++Pid) veteran.Ask("s_mercenary_mission_finish", {Pid});
    };
    double opened = 0;
    evening(0, [&](Guest& veteran, Account& me) {
      opened = practiceServer().OpenTime();
      GrantTitles(me, {kTitle});
      veteran.Ask("s_sign");
      SendSomebody(veteran);
    });
    evening(1 + off, [&](Guest& veteran, Account&) {
      finishMissions(veteran);
      SendSomebody(veteran);
      veteran.Ask("s_sign");
    });
    evening(2, [&](Guest& veteran, Account& me) {
      EXPECT_EQ(practiceServer().OpenTime(), opened);
      EXPECT_THAT(veteran.said, Not(Contains("c_seven_act_achieve_info {}")));
      EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_get_reward_mail_count [3-9]")));
      EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_nest_strength 10 0")));
      veteran.Ask("s_honor_active", {kTitle});
      EXPECT_EQ(me.Get("UsedHonorId"), kTitle);
      veteran.Ask("s_sign");
    });
    evening(3, [&](Guest& veteran, Account& me) {
      finishMissions(veteran);
      for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
        EXPECT_FALSE(IsAway(me, companion["Id"_n]));
      }
    });
  }
}

TEST_F(WrongClockTest, WhatLastsForDaysCountsFromTheRightOne) {
  constexpr int kTitle = 58, kCard = 1;  // for a week, and for a month
  for (const int day : {0, 1 - 7, 2, 28}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * std::int64_t{kDay});
    Guest veteran(program, "veteran");
    Account& me = *practiceServer().Find(veteran.uid);
    if (day < 0) {
      GrantTitles(me, {kTitle});
      veteran.Ask("s_wizcmd", {"$yuan 100"});
      for (const int goods : {+PayGoods::kFirstCard, +PayGoods::kSevenSigns}) {
        veteran.Ask("s_pay_done", {std::to_string(goods), goods});
      }
    }
    veteran.Ask("s_month_card_get_reward", {kCard});
    EXPECT_EQ(std::ranges::count(veteran.said, Line("c_month_card_get_reward", {kCard})), day != 0);
    veteran.Ask("s_honor_active", {kTitle});
    EXPECT_EQ(me.Get("UsedHonorId") == kTitle, day < 0 || day == 2);
    if (day != 2) continue;
    EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_seven_act_sign_info .* 1$")));
  }
}

// Neither his friends nor his guild make him wait for the day to which it led.
TEST_F(WrongClockTest, TheTownGoesOnAfterAnEveningAWeekOff) {
  constexpr int kFragment = 53012, kTree = GuildBuildingRow::kWishTree;
  for (const int off : {-7, 7}) {
    SCOPED_TRACE(off);
    const TestFolder home;
    int level = 0;  // of the tree
    for (const int day : {0, 1 + off, 2}) {
      SCOPED_TRACE(day);
      Program program(home / "data/", kMorning + day * std::int64_t{kDay});
      Guest alone(program, "veteran");
      Account& me = *practiceServer().Find(alone.uid);
      const Value neighbour = practiceServer().Accounts().at("level30").Uid();
      if (!GuildOf(me)) {
        alone.Ask("s_create_guild", {"夜行", ""});
        alone.Ask("s_friend_apply", {neighbour});
        alone.Ask("s_guild_recruit", {neighbour});
      }
      Guild& guild = *GuildOf(me);
      guild.info.Level = 5;
      guild.GuildCoin = 5000;
      alone.said.clear();
      alone.Ask("s_guild_donate", {1});
      EXPECT_GT(guild.GuildCoin, 5000);
      alone.Ask("s_guild_do_wish_request", {kFragment});
      EXPECT_THAT(alone.said, Contains(HasSubstr("c_guild_do_wish_request 0 1")));
      alone.Ask("s_visit_friend_home_town", {neighbour});
      alone.Ask("s_take_visit_event", {neighbour});
      program.client.host.time.SetWall(kMorning + day * std::int64_t{kDay} + 3600);
      EXPECT_EQ(GuildBuildingLevel(guild, kTree), level++);
      alone.Ask("s_guild_open_building", {kTree});  // which goes on without him
      EXPECT_THAT(alone.said, Not(Contains(HasSubstr("c_feedback_message"))));
      EXPECT_THAT(program.errors, IsEmpty());
    }
  }
}

// The server opens anew on each of those evenings, and a long way back somebody seems to return. In
// another time zone its dates are others.
TEST_F(WrongClockTest, EveningsBeforeTheFirstDayPayNoEventAgain) {
  const auto evening = [this](double day, const std::function<void(Guest&)>& look = {},
                              const char* name = "UTC0") {
    const TimeZone zone(name);
    Program program(data, kMorning + static_cast<std::int64_t>(day * kDay));
    Guest guest(program, "level45");
    guest.Ask("s_seven_act_achieve_get_reward", {1});
    if (look) look(guest);
    std::string mails;
    for (int page = 1; page <= 4; ++page) {
      guest.Ask("s_get_mail_list", {page});
      mails += guest.said.back();
    }
    int fromEvent = 0;
    for (auto at = mails.find("开服盛宴"); at != mails.npos; at = mails.find("开服盛宴", at + 1)) {
      ++fromEvent;
    }
    return fromEvent;
  };
  evening(0, [](const Guest& guest) {
    EXPECT_THAT(guest.said, Contains("c_seven_act_achieve_get_reward 1"));
  });
  const std::pair<double, const char*> others[] = {
      {-1.0 / 3, "UTC0"}, {-1, "UTC0"},   {-8, "UTC0"},  {-30, "UTC0"},   {-90, "UTC0"},
      {-200, "UTC0"},     {-400, "UTC0"}, {0.1, "EST5"}, {0.1, "NZST-12"}};
  for (const auto& [off, zone] : others) {
    SCOPED_TRACE(zone + std::to_string(off));
    evening(
        off,
        [](const Guest& guest) {
          EXPECT_THAT(guest.said, Not(Contains("c_seven_act_achieve_get_reward 1")));
        },
        zone);
    EXPECT_EQ(evening(1,
                      [](const Guest& guest) {
                        EXPECT_THAT(guest.said,
                                    Contains(HasSubstr("c_act_palyer_return_base_msg 0 0")));
                      }),
              0);
  }
  const int paid = evening(9);
  EXPECT_GT(paid, 0);
  for (const int off : {-2, -500}) {
    evening(off);
    EXPECT_EQ(evening(10), paid) << off;
  }
}

// Accounts know a time of an activity by the number that its first day once had, in summer or not.
TEST_F(WrongClockTest, AFormerServerGoesOnWithTheEventsThatItKnew) {
  constexpr int kSummer = kMorning - 100 * kDay;
  const TimeZone zone("CET-1CEST,M3.5.0,M10.5.0/3");
  const auto expectKnown = [](Guest& guest, int sort) {
    Account& me = *practiceServer().Find(guest.uid);
    const ActivityRow* const activity = RunningActivity(me, sort);
    ASSERT_TRUE(activity) << sort;
    EXPECT_EQ(TurnNumber(me, *activity), FirstDayOf(me, *activity)) << activity->name;
  };
  {
    Program program(data, kSummer);
    Guest guest(program, "level45");
    expectKnown(guest, Schedule::kSevenDays);
  }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  const std::string text =
      std::regex_replace(kept.str(), std::regex(R"(\["m_FirstDay"\]=\d+,)"), "");
  ASSERT_NE(text, kept.str());
  std::ofstream(data + kFile) << text;
  Program program(data);
  Guest guest(program, "level45");
  expectKnown(guest, Schedule::kExploration);
}

TEST_F(WrongClockTest, EachDateOfSummerIsSignedOnce) {
  constexpr int kEarly = 1'815'535'800;  // half past five on the 14th of July
  constexpr int kHour = 3600;
  const TimeZone zone("CET-1CEST,M3.5.0,M10.5.0/3");
  Program program(data, kEarly - 12 * kHour);
  Guest anna(program, "anna");
  for (const int time : {kEarly - 12 * kHour, kEarly, kEarly + kHour}) {
    program.client.host.time.SetWall(time);
    anna.Ask("s_sign");
  }
  std::erase_if(anna.said, [](const std::string& line) { return !line.starts_with("c_sign "); });
  EXPECT_THAT(anna.said, ElementsAre(Line("c_sign", {13, 1, 3}), Line("c_sign", {14, 2, 3})));
}

TEST_F(WrongClockTest, AFirstStartAYearAheadLeavesTheEventItsSevenDays) {
  { Guest(*std::make_unique<Program>(data, kMorning + 365 * std::int64_t{kDay}), "anna"); }
  for (int day = 1; day <= 8; ++day) {
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
    EXPECT_EQ(HasFirstEvent(anna), day < 8) << day;
  }
}

}  // namespace

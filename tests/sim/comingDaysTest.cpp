#include <filesystem>
#include <fstream>

#include "core/text.h"
#include "feature/guild/dungeonRow.h"
#include "feature/quest/questRow.h"
#include "sim/lastingFixture.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/quests.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"

namespace {

// What a new day, the end of an event and a long absence bring, and what outlasts them.
using ComingDaysTest = LastingAccountsTest;

TEST_F(ComingDaysTest, EachDayBringsWhatIsDue) {
  struct Day {
    int number, logins, signs;
    bool hasEvent;  // that of a new server's first week
    int mails;
  };
  double money = 0;
  for (const auto& [number, logins, signs, hasEvent, mails] :
       {Day{1, 1, 1, true, 4}, Day{2, 2, 2, true, 4}, Day{3, 3, 3, true, 4}, Day{5, 4, 4, true, 4},
        Day{6, 5, 5, true, 4}, Day{8, 6, 6, false, 3}, Day{40, 7, 1, false, 4}}) {
    SCOPED_TRACE(number);
    Program program(data, kMorning + (number - 1) * kDay);
    Guest anna(program, "anna"), veteran(program, "veteran");
    anna.Ask("s_total_login_get_reward", {logins});
    anna.Ask("s_total_login_get_reward", {logins + 1});  // which is refused
    anna.Ask("s_sign");
    anna.Ask("s_sign");
    EXPECT_THAT(anna.said, Contains("c_feedback_message 1303 {} 0"));  // not yet
    EXPECT_THAT(anna.said, Contains("c_feedback_message 1304 {} 0"));  // once a day
    EXPECT_THAT(anna.said, Contains(Line("c_total_login_get_reward", {logins})));
    EXPECT_THAT(anna.said, Contains(testing::ContainsRegex(Line("c_sign [0-9]+", {signs, 3}))));
    EXPECT_EQ(HasFirstEvent(anna), hasEvent);
    EXPECT_THAT(anna.said, Contains(Line("c_new_mail_list", {mails})));

    veteran.Ask("s_excavate_money");
    const double earned = practiceServer().Find(veteran.uid)->Get("Money"_n);
    EXPECT_GT(earned, std::exchange(money, earned));
    EXPECT_THAT(program.errors, IsEmpty());
  }
}

// Of himself, his titles and what comes back in time he hears otherwise.
TEST_F(ComingDaysTest, WhoPlaysOnAtFiveHearsAllThatALoginTells) {
  constexpr int kFive = kMorning - 3 * 60 * 60;
  constexpr const char* kOthers[] = {"c_login",     "c_send_time", "c_hero",
                                     "c_honor_all", "c_strength",  "c_skill_spt"};
  Program program(data);
  Guest(program, "veteran");
  for (const int day : {1, 7, 14, 21, 35}) {  // events begin and end on most of them
    program.client.host.time.SetWall(kFive + day * kDay - 3);
    program.Frames(2);
    Guest online(program, "veteran");
    program.Seconds(4);
    online.Ask("s_ping");
    Lines news = Guest(program, "veteran").said;
    std::erase_if(news, [&](const std::string& line) {
      const auto begins = [&line](const char* name) { return line.starts_with(name); };
      return std::ranges::any_of(kOthers, begins) || std::ranges::count(online.said, line) > 0;
    });
    EXPECT_THAT(news, IsEmpty()) << "on day " << day;
  }
}

TEST_F(ComingDaysTest, OfTheNextEditionNothingIsTaken) {
  const std::string schedule = data + "script/setting/activity/activity_control_cfg.cfg";
  std::filesystem::create_directories(std::filesystem::path(schedule).parent_path());
  std::ofstream(schedule) << R"(
make runs(sort, edition, from, to) = {
  Sort = sort, ID = edition, Name = "", Type = "运营", TimeType = 2, BeginTime = { from, 18000 }, EndTime = { to + 1, 0 },
}
[1] = runs(9, 1, 1, 7), [2] = runs(9, 2, 8, 14), [3] = runs(18, 1, 1, 7), [4] = runs(18, 2, 8, 14),)";
  for (const int day : {0, 7}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    Guest veteran(program, "veteran");
    EXPECT_THAT(veteran.said, Contains("c_seven_act_exchange_info {}"));
    EXPECT_THAT(veteran.said, Contains("c_seven_act_buy_info {}"));
    veteran.Ask("s_seven_act_buy", {1, 1});
    EXPECT_THAT(veteran.said, Contains("c_seven_act_buy 1 1"));
    veteran.Ask("s_festival_achieve_get_reward", {2});  // on its first day
    EXPECT_THAT(veteran.said, Contains("c_feedback_message 1303 {} 0"));
    veteran.Ask("s_festival_achieve_get_reward", {1});
    EXPECT_THAT(veteran.said.back(), HasSubstr("c_item_showreward"));
  }
}

// Of the second seven days, which begin on the 57th day. As their messages count, 2 is ready.
constexpr int kEliteWins = 111, kFurtherQuests = 118, kOpen = 0, kReady = 2;

auto TellsGoal(int goal, int status, int count) {
  return Contains(HasSubstr(
      text::Format(R"(["id"] = %d,["status"] = %d,["curvalue"] = %d,)", {goal, status, count})));
}
void WinElite(Guest& who, int times) {
  for (int i = 0; i < times; ++i) {
    practiceServer().Raise(*practiceServer().Find(who.uid),
                           StageWon{StageRow::kTable.At(150101), 3});
  }
  who.Ask("s_ping");
}

TEST_F(ComingDaysTest, TheSecondSevenDaysCountWhatIsDoneInThem) {
  {
    Program program(data);
    Guest veteran(program, "level70");
    WinElite(veteran, 15);
  }
  Program program(data, kMorning + 56 * kDay);
  Guest veteran(program, "level70");
  EXPECT_THAT(veteran.said, TellsGoal(kEliteWins, kOpen, 0));
  EXPECT_THAT(veteran.said, Not(TellsGoal(kFurtherQuests, kOpen, 0)))
      << "he has seen the end of the story";
  WinElite(veteran, 15);
  EXPECT_THAT(veteran.said, TellsGoal(kEliteWins, kOpen, 14));
  EXPECT_THAT(veteran.said, TellsGoal(kEliteWins, kReady, 15));
}

TEST_F(ComingDaysTest, WhoIsInThemSinceAllCountedThatWasEverDoneLosesNothing) {
  {
    Program program(data);
    Guest anna(program, "anna");
    WinElite(anna, 10);
  }
  for (const int day : {56, 99}) {  // then the clock is wrong for an evening
    Program program(data, kMorning + day * kDay);
    const std::string table = "activity/seven_day_act_cfg";
    program.Write(table, std::regex_replace(*host().files.Read("script/setting/" + table + ".cfg"),
                                            std::regex(", Anew = true"), ""));
    Guest anna(program, "anna");
    if (day == 56) EXPECT_THAT(anna.said, TellsGoal(kEliteWins, kOpen, 10));
    std::filesystem::remove_all(data + "script");
  }
  Program program(data, kMorning + 57 * kDay);
  Guest anna(program, "anna");
  EXPECT_THAT(anna.said, TellsGoal(kEliteWins, kOpen, 10));
  WinElite(anna, 5);
  EXPECT_THAT(anna.said, TellsGoal(kEliteWins, kReady, 15));
}

TEST_F(ComingDaysTest, AGoalWhoseRuleLacksAnArgumentTakesNoOtherWithIt) {
  Program program(data);
  struct Fault {
    std::string table, whole, damaged;
  };
  for (const auto& [table, whole, damaged] :
       {Fault{"activity/seven_day_act_cfg", "{ 34, k, lv }", "{ 34, k }"},
        Fault{"achieve_cfg", "{ 21, group }", "{ 21 }"},
        Fault{"honor_cfg", "{ 78, level }", "{ 78 }"}}) {
    std::string text = *host().files.Read("script/setting/" + table + ".cfg");
    program.Write(table, text.replace(text.find(whole), whole.size(), damaged));
  }
  Guest veteran(program, "veteran");
  EXPECT_TRUE(HasFirstEvent(veteran));
  for (const char* const message : {"c_achieve_open", "c_honor_open"}) {
    EXPECT_THAT(veteran.said, Contains(HasSubstr(message)));
  }
  EXPECT_THAT(program.errors, IsEmpty());
}

TEST_F(ComingDaysTest, PointsOfExplorationsLastAndWhoIsAwayWinsTheRaceToo) {
  const std::string schedule = data + "script/setting/activity/activity_control_cfg.cfg";
  std::filesystem::create_directories(std::filesystem::path(schedule).parent_path());
  std::ofstream(schedule) << R"(
make runs(sort, from, to) = {
  Sort = sort, ID = 1, Name = "", Type = "运营", TimeType = 2, BeginTime = { from, 18000 }, EndTime = { to + 1, 0 },
}
[1] = runs(10, 1, 7), [2] = runs(20, 1, 8),)";
  {
    Program program(data);
    Guest racer(program, "level50");
    racer.Ask("s_lottery_fashion", {1});
    EXPECT_THAT(racer.said.back(), HasSubstr("c_lottery_fashion 10"));
    racer.Ask("s_wizcmd", {"$item 1002,99999"});
    for (int i = 0; i < 40; ++i) racer.Ask("s_lottery_fashion", {5});
  }
  {
    Program program(data, kMorning + 60);
    Guest racer(program, "level50");
    EXPECT_THAT(racer.said,
                Contains(AllOf(HasSubstr("c_lottery_fashion_data"), HasSubstr(R"(["Times"] = 120)"),
                               HasSubstr(R"(["Integral"] = 2010)"))));
    EXPECT_THAT(racer.said, Contains(HasSubstr(R"(c_lottery_fashion_best_list {[1] = {["Name"])")));
  }
  Program program(data, kMorning + 9 * kDay);
  Guest(program, "level55");  // who has not taken part
  for (const auto& [name, mails] : {std::pair("level50", 2), {"level55", 0}}) {
    Guest racer(program, name);
    racer.Ask("s_get_mail_list", {1});
    int won = 0;
    for (const char* const mail : {R"(["TextId"] = 11)", R"(["TextId"] = 12)"}) {
      won += racer.said.back().find(mail) != std::string::npos;
    }
    EXPECT_EQ(won, mails) << racer.said.back();
  }
}

TEST_F(ComingDaysTest, WhatWasDoneBeforeNewTargetsDoesNotCountForThem) {
  Value uid;
  {
    Program program(data);
    Guest veteran(program, "veteran");
    uid = veteran.uid;
    for (int i = 0; i < 5; ++i) veteran.Ask("s_lottery_gene", {1});
  }
  Program program(data, kMorning + 7 * kDay);
  practiceServer().Raise(*practiceServer().Find(uid), DeedDone{"收到点赞", 1});  // while he is away
  const Guest veteran(program, "veteran");
  EXPECT_THAT(veteran.said,
              Contains(testing::ContainsRegex(R"(c_TargetReward_List 1 1 .* \{(\[.\] = 0,)+\}$)")));
}

TEST_F(ComingDaysTest, WhatTargetsAndFestivalsOweComesByMailOnce) {
  const auto titles = [this](int day, const char* account = "anna") {
    Program program(data, kMorning + day * kDay);
    Guest guest(program, account);
    guest.Ask("s_get_mail_list", {1});
    return guest.said.back();
  };
  for (const int day : {0, 1, 2}) EXPECT_THAT(titles(day), Not(HasSubstr("开服目标"))) << day;
  EXPECT_THAT(titles(9), HasSubstr("开服目标"));
  EXPECT_THAT(titles(15), HasSubstr("开服庆典"));
  EXPECT_THAT(titles(16, "bert"), Not(HasSubstr("开服")));  // who was not there
  const std::string late = titles(60);
  EXPECT_EQ(late.find("开服庆典"), late.rfind("开服庆典"));
  EXPECT_NE(late.find("开服庆典"), late.npos);
}

// Whoever comes each day and takes nothing himself.
TEST_F(ComingDaysTest, EachTurnOfAnEventOwesWhatWasReadyOnce) {
  constexpr int kDays = 92;
  Program program(data);
  for (int day = 0; day < kDays; ++day) {
    program.client.host.time.SetWall(kMorning + day * kDay);
    const Guest anna(program, "anna");
  }
  std::string mails;
  Guest anna(program, "anna");
  for (int page = 1; page <= 4; ++page) {
    anna.Ask("s_get_mail_list", {page});
    mails += anna.said.back();
  }
  for (const auto& [event, turns] : {std::pair("开服目标", 1),
                                     {"开服庆典", 1},
                                     {"节日庆典", 3},
                                     {"目标有礼", 1},
                                     {"限时目标", 1},
                                     {"消费有礼", 0}}) {
    int count = 0;
    for (auto at = mails.find(event); at != mails.npos; at = mails.find(event, at + 1)) ++count;
    EXPECT_EQ(count, turns) << event;
  }
}

TEST_F(ComingDaysTest, AReachedTargetStaysSoThoughTheDaysInARowBreakOff) {
  const auto tells = [](const std::string& states) {
    return Contains(AllOf(HasSubstr("c_TargetReward_List"), HasSubstr(" {[1] = 1,[2] = " + states),
                          HasSubstr(" {[1] = 1,[2] = 2,[3] = 1,")));  // days
  };
  for (const int day : {0, 1}) {
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
  }
  {
    Program program(data, kMorning + 4 * kDay);
    Guest anna(program, "anna");
    EXPECT_THAT(anna.said, tells("1,[3] = 0,"));  // ready
    anna.Ask("s_TargetReward_getreward", {1, 2});
    EXPECT_THAT(anna.said, Contains(HasSubstr("c_TargetReward_getreward 1 2 1")));
  }
  Program program(data, kMorning + 6 * kDay);
  EXPECT_THAT(Guest(program, "anna").said, tells("2,[3] = 0,"));  // taken
}

TEST_F(ComingDaysTest, WhoeverWasAwayForAMonthIsHonouredEachTime) {
  for (const auto& [day, isHonoured] :
       {std::pair(0, false), {40, true}, {41, false}, {80, true}, {81, false}}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
    const auto isHonour = [](const std::string& line) {
      return line.starts_with("c_honor_update");
    };
    EXPECT_EQ(std::ranges::any_of(anna.said, isHonour), isHonoured);
  }
}

// Diamonds have bought them. A day's own tries are used first.
TEST_F(ComingDaysTest, ABoughtTryWaitsUntilItIsUsed) {
  constexpr int kTrial = 401;
  struct Day {
    int wins, trials, ruins, dungeons;  // the tries that are left at its begin
  };
  int day = 0;
  for (const auto& [wins, trials, ruins, dungeons] :
       {Day{0, 2, 5, 2}, Day{1, 3, 6, 3}, Day{3, 3, 6, 3}, Day{0, 2, 5, 2}}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    Guest veteran(program, "veteran");
    Account& me = *practiceServer().Find(veteran.uid);
    const StageRow &trial = StageRow::kTable.At(40101), &ruin = StageRow::kTable.At(130001);
    const StageRow& dungeon = *GuildDungeonRow::kTable.At(1).Levels.front().Stage;
    EXPECT_EQ(TriesLeft(me, trial), trials);
    EXPECT_EQ(TriesLeft(me, ruin), ruins);
    EXPECT_THAT(veteran.said,
                Contains(testing::StartsWith(Line("c_guild_subline", {dungeons, 0}))));
    if (day++ == 0) {
      veteran.Ask("s_trialstage_buy", {kTrial});
      veteran.Ask("s_buy_hero_story_times");
      veteran.Ask("s_create_guild", {"夜行", ""});
      veteran.Ask("s_guild_buy_subline_count");
    }
    for (int i = 0; i < wins; ++i) {
      TakeTries(me, trial, 1);
      TakeTries(me, ruin, i == 0 ? 4 : 1);
      practiceServer().Raise(me, StageWon{dungeon, 3});
    }
  }
}

// It pays twice as much as the first.
TEST_F(ComingDaysTest, AStepOfTheSecondRingStaysOneOvernight) {
  constexpr int kSteps = 10;
  const auto fulfil = [](Guest& who) {
    for (const QuestRow& row : QuestRow::kTable) {
      if (row.TaskType != TASK_TYPE_LOOP) continue;
      who.Ask("s_task_accept", {row.id});
      for (const QuestRow::Target& target : row.Cond) {
        CountForQuests(*practiceServer().Find(who.uid), target.Type, target.Id ? target.Id : 98,
                       target.Count);
      }
    }
  };
  const auto submit = [](Guest& who) {
    const double money = practiceServer().Find(who.uid)->Get("Money");
    for (const QuestRow& row : QuestRow::kTable) {
      if (row.TaskType == TASK_TYPE_LOOP) who.Ask("s_task_submit", {row.id});
    }
    return practiceServer().Find(who.uid)->Get("Money") - money;
  };
  {
    Program program(data);
    Guest veteran(program, "veteran");
    practiceServer().Find(veteran.uid)->Give(3001, 10);
    for (int step = 0; step < kSteps; ++step) {
      fulfil(veteran);
      submit(veteran);
    }
    fulfil(veteran);
  }
  Program program(data, kMorning + kDay);
  Guest veteran(program, "veteran");
  EXPECT_EQ(submit(veteran), 600);
  fulfil(veteran);
  EXPECT_EQ(submit(veteran), 300);
}

TEST_F(ComingDaysTest, ARewardOutlastsItsMail) {
  { Guest(*std::make_unique<Program>(data), "anna"); }
  Program program(data, kMorning + 100 * kDay);
  Guest anna(program, "anna");
  anna.Ask("s_get_mail_reward", {1});
  EXPECT_THAT(anna.said, Contains("c_get_mail_reward 1"));
}

TEST_F(ComingDaysTest, AGiftOutlastsTheFriendship) {
  Program program(data);
  Guest anna(program, "anna"), bert(program, "bert");
  bert.Ask("s_friend_apply", {anna.uid});
  anna.Ask("s_friend_accept", {bert.uid});
  bert.Ask("s_friend_gift_friship", {anna.uid});
  bert.Ask("s_friend_delfriend", {anna.uid});
  anna.Ask("s_ping");
  EXPECT_THAT(anna.said, Contains("c_get_reward_mail_count 4"));
}

}  // namespace

#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/fighter.h"
#include "feature/titles.h"
#include "screen/view/views.h"
#include "sim/practice/battlefield.h"
#include "sim/stageFixture.h"

namespace {

using BattlefieldTest = StageTest;

// Told what a server would tell; tests/sim/duelTest plays a whole one.
TEST_F(BattlefieldTest, ADuelInRealTimeGoesFromBoutToReport) {
  Lines sent;
  faults.refuses = [&](Name request) {
    if (request.Text().find("pvp") != std::string_view::npos) sent.push_back(request.Str());
    return false;
  };
  EnterStage();
  const auto tell = [](Name message, const Args& fields) {
    serverMessages().HandleLocal(message, fields);
  };
  const Value hero = UserMgr().HEROUID, team = Table::List({35010, 35001});
  const auto startBout = [&](int number) {
    tell("c_start_next_fighting", {hero, team, Table(), 99, team, Table(), number});
  };
  startBout(1);
  EXPECT_TRUE(Shows("第1回合"));
  EXPECT_TRUE(Shows("烈风"));
  Seconds(2.5);
  EXPECT_THAT(sent, IsEmpty());
  Seconds(5);
  EXPECT_THAT(sent, ElementsAre("s_pvp_user_load_ready"));
  tell("c_pvp_start_fighting", {});
  EXPECT_FALSE(Shows("第1回合"));

  tell("c_pvp_change_peak_atr", {hero, 5});
  EXPECT_EQ(HeroFighter()->GetHp(), 20000);

  sent.clear();
  tell("c_pvp_end", {99, 35001, 0});
  EXPECT_TRUE(Shows("本回合结束"));
  startBout(2);  // one that begins early gets no word from this client
  tell("c_pvp_start_fighting", {});
  Seconds(4);
  EXPECT_THAT(sent, ElementsAre("s_send_pvp_report_data"));

  const auto result = [](const char* name, int hurt) {
    return Table{{"Name", name}, {"HighestCombo", 7}, {"HurtSum", hurt}};
  };
  tell("c_send_pvp_report", {0, 99, result("远山", 900), result("旅人", 400)});
  EXPECT_TRUE(Shows("战斗失败"));
  EXPECT_TRUE(Shows("总伤害900"));
  Seconds(0.5);
  Tap("离开");
  EXPECT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene(); }));
}

TEST_F(BattlefieldTest, ATeamStandsAsThePlayerHasPutItTogether) {
  LogIn();
  ShowBattlefieldView();
  Seconds(0.5);
  const auto isIn = [this](const char* name) { return std::ranges::count(Texts(), name) > 0; };
  ASSERT_TRUE(isIn("烈风") && !isIn("白苏"));
  Tap("烈风");
  Seconds(0.5);
  Tap("白苏");
  Seconds(0.5);
  for_caller().Send("s_battlefield_open");  // as at the end of a duel that he has given up
  Seconds(0.5);
  EXPECT_TRUE(isIn("白苏") && !isIn("烈风"));
}

TEST_F(BattlefieldTest, DuelsFillBoxesThatOpenOnce) {
  LogIn();
  Seconds(1);
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const auto tapFirstBox = [&] {
    uiMgr().CloseAllUi();
    ShowBattlefieldView();
    Seconds(0.5);
    const double money = me.Get("Money");
    Tap("今日1场", 40);
    Seconds(0.5);
    return me.Get("Money") - money;
  };
  EXPECT_EQ(tapFirstBox(), 0);
  EXPECT_TRUE(Shows("今日1场#r#e001 ×2000"));
  StageRow duel;
  duel.type = STAGE_SYNC_ARENA_TYPE;
  practiceServer().Raise(me, DuelOver{duel, false});
  EXPECT_EQ(tapFirstBox(), 2000);
  for_caller().Send("s_battlefield_take_reward", {1, 1});
  Seconds(0.5);
  EXPECT_EQ(tapFirstBox(), 0);
}

TEST_F(BattlefieldTest, ASeasonThatAWrongClockHasEndedHandsItsPointsOnOnce) {
  constexpr double kDay = 86400;
  LogIn();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  DuelStage::Side winner{.role = me.role}, loser{.role = Table{{"Name", "远山"}}};
  winner.hasWon = true;
  const auto winTen = [&] {
    for (int i = 0; i < 10; ++i) SettleDuel(me, StageRow::kTable.At(111), winner, loser);
  };
  const auto scoreAfter = [&](double days) {
    client.host.time.SetWall(host().time.Wall() + days * kDay);
    for_caller().Send("s_battlefield_open");
    Seconds(0.5);
    return DuelScoreOf(me);
  };
  winTen();
  const double handedOn = scoreAfter(10);
  EXPECT_EQ(scoreAfter(-10), handedOn);
  winTen();
  const double later = DuelScoreOf(me);
  EXPECT_GT(later, handedOn);
  EXPECT_EQ(scoreAfter(10), later);
  EXPECT_LT(scoreAfter(31), later);  // the next one ends as usual
}

TEST_F(BattlefieldTest, ASeasonEndsOnceWithATitleAPlaceInTheHallAndAMail) {
  constexpr double kDay = 86400;
  LogIn();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const Value earlier = me.role["UsedHonorId"];
  DuelStage::Side winner{.role = me.role}, loser{.role = Table{{"Name", "远山"}}};
  winner.hasWon = true;
  for (int i = 0; i < 10; ++i) SettleDuel(me, StageRow::kTable.At(111), winner, loser);
  Seconds(1);
  for (const int title : {51, 54}) EXPECT_TRUE(titles().Get().HonorList.contains(title));

  client.host.time.SetWall(host().time.Wall() + 10 * kDay);
  ShowBattlefieldView();
  Seconds(1);
  EXPECT_TRUE(Shows("第四赛季") && Shows("青铜　积分600") && Shows("名人堂　第三赛季"));
  EXPECT_TRUE(Shows("旅人") && Shows("积分900"));

  // The mail is there at the next login, and no second one at that after it.
  for (int login = 0; login < 2; ++login) {
    CutAt("c_battlefield_reward", false,
          [] { for_caller().Send("s_battlefield_check_reward", {1}); });
    uiMgr().CloseAllUi();
    ShowMailView();
    Seconds(1);
    EXPECT_EQ(std::ranges::count(Texts(), "决斗场第三赛季（铂金）奖励"), 1);
  }
  for_caller().Send("s_honor_active", {66});
  Seconds(1);
  EXPECT_EQ(me.role["UsedHonorId"], 66);

  // Who defends his title keeps it on. It goes with a season in which nobody has fought.
  const auto endSeason = [&] {
    client.host.time.SetWall(host().time.Wall() + 31 * kDay);
    uiMgr().CloseAllUi();
    ShowBattlefieldView();
    Seconds(1);
  };
  SettleDuel(me, StageRow::kTable.At(111), winner, loser);
  endSeason();
  EXPECT_TRUE(Shows("第五赛季") && Shows("名人堂　第四赛季"));
  EXPECT_EQ(me.role["UsedHonorId"], 66);
  endSeason();
  EXPECT_EQ(me.role["UsedHonorId"], earlier);
  uiMgr().CloseAllUi();
  ShowMailView();
  Seconds(1);
  EXPECT_TRUE(Shows("称号失效"));  // among many others
}

}  // namespace

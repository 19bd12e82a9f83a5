#include <limits>

#include "base/timeMgr.h"
#include "link/pingMgr.h"
#include "link/wildFields.h"
#include "record/rpcFixture.h"
#include "record/sceneLineMgr.h"
#include "record/seeInfoMgr.h"
#include "screen/view/settingDataMgr.h"

namespace {

class RpcOtherTest : public RpcTest {
 protected:
  void SayNextPointIn(double seconds) { Say("c_strength_info", {TimeMgr().GetTime() + seconds}); }
};

TEST_F(RpcOtherTest, TheClockTakesTheServersTimeIfItIsOne) {
  constexpr double kNow = 1'900'000'000;
  Connect();
  Say("c_send_time", {"System", 0, kNow, 0});
  Say("c_send_time", {"System", -2, kNow - 2 * 86400, 0});
  for (const double time : {1e300, -1e300}) Say("c_send_time", {"System", 0, time, 0});
  EXPECT_NEAR(TimeMgr().GetTime(), kNow, 1);
  EXPECT_EQ(TimeMgr().GetPassOpenSerTime(), 3);
}

TEST_F(RpcOtherTest, LatenciesReachTheProbeAndTheTeam) {
  Connect();
  Hear(UserMgr(), {"c_change_ping_time"});
  Say("c_receive_ping_time", {client.host.time.NowMs() - 1000, 5'000'000});
  EXPECT_NEAR(PingMgr().GetCurrentPing(), 500, Host::kFrameMs);
  EXPECT_NEAR(PingMgr().GetCurrentServerTime(), 5000, 1);
  Say("c_change_ping_time", {8, 120});
  EXPECT_THAT(Heard(), ElementsAre("c_change_ping_time 8 120"));
}

TEST_F(RpcOtherTest, OnlyTheAnswerToTheFrameRateRecommendsAQuality) {
  Connect();
  Say("c_client_stat", {1, List({2, 9})});
  Say("c_client_stat", {2, List({3})});
  Say("c_client_stat", {1, Table()});
  EXPECT_EQ(settingDataMgr().SettingData.GetServerRecommendQuality(), 2);
}

TEST_F(RpcOtherTest, StaminaIsAskedForOnceWhenItsNextPointIsDue) {
  clsUserData& hero = LogIn();
  SayNextPointIn(2);
  SayNextPointIn(5);
  EXPECT_NEAR(hero.GetStrengthRegainTime(), TimeMgr().GetTime() + 5, 0.1);
  hero.SetStrength(120);
  SayNextPointIn(60);  // at the cap the earlier timer runs on
  Seconds(4.5);
  EXPECT_THAT(Sent(), IsEmpty());
  Seconds(1);
  EXPECT_THAT(Sent(), ElementsAre("s_strength_info"));
  Seconds(60);
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(RpcOtherTest, AStaminaTimeInThePastWaitsASecond) {
  LogIn();
  SayNextPointIn(-1e300);
  Seconds(0.8);
  EXPECT_THAT(Sent(), IsEmpty());
  Seconds(0.4);
  EXPECT_THAT(Sent(), ElementsAre("s_strength_info"));
}

TEST_F(RpcOtherTest, SceneLinesAreNamedByTheirPlaceAndReplaceTheOldOnes) {
  const auto line = [](int id) { return Table{{"SceneId", kCity}, {"LineId", id}, {"Status", 1}}; };
  Connect();
  Say("c_get_scene_line_info", {kCity, 1, List({line(1), line(2), line(3)})});
  Hear(SceneLineMgr(), {"UpdateSceneline"});
  Say("c_get_scene_line_info", {kCity, 9, List({line(4), line(9)})});
  EXPECT_THAT(Heard(), ElementsAre("UpdateSceneline"));
  EXPECT_EQ(SceneLineMgr().GetCurSceneId(), kCity);
  EXPECT_EQ(SceneLineMgr().GetCurLineId(), 9);
  const Table lines = SceneLineMgr().GetLines();
  ASSERT_EQ(lines.Count(), 2u);
  EXPECT_EQ(
      Line("line", {lines[2]["Id"], lines[2]["LineId"], lines[2]["Status"], lines[2]["Name"]}),
      "line 2 9 1 分线2");
}

TEST_F(RpcOtherTest, OfADataTextOnlyAReadableRechargeListIsTaken) {
  const std::pair<std::string, bool> cases[] = {
      {"RECHARGELIST = { { Cost = 6 } }", true},
      {"OTHER = 'x'; RECHARGELIST = { { Cost = 6 } }\nLAST = true", true},
      {"OTHER = { { Cost = 6 } }", false},
      {"", false},
      {"RECHARGELIST = { { Cost = 6 }", false},
      {"RECHARGELIST = { { Cost = 6 } } quit()", false},
      {"RECHARGELIST = HEROUID", false},
      {"RECHARGELIST = " + std::string(50'000, '{') + std::string(50'000, '}'), false},
      {"RECHARGELIST = '" + std::string(300'000, 'x') + "'", false},
  };
  Connect();
  UserMgr().RegisterEvent("RechargeList");
  UserMgr().AddEvent("test", {"RechargeList"},
                     [](const Raised& event) { Note("cost", {event[0][1]["Cost"]}); });
  for (const auto& [text, isTaken] : cases) {
    Say("c_chunk", {text});
    EXPECT_EQ(Noted(), isTaken ? Lines{"cost 6"} : Lines()) << text.substr(0, 60);
  }
}

TEST_F(RpcOtherTest, FeedbackIsShownAndToldOn) {
  Connect();
  Hear(UserMgr(), {"FeedBackMessage"});
  Say("c_feedback_message", {1, List({"no room"}), 0});
  EXPECT_TRUE(Shows("no room"));
  EXPECT_THAT(Heard(), ElementsAre(HasSubstr("FeedBackMessage 1 ")));
}

TEST_F(RpcOtherTest, APlayersPageAnswersWhoAskedForIt) {
  Connect();
  Hear(PlayerSeeInfoDataMgr(), {"c_get_player_seeinfo8"});
  PlayerSeeInfoDataMgr().GetPlayerSeeInfoData(8, false);
  Say("c_get_player_seeinfo",
      {Table{{"Uid", 8}, {"Name", "bert"}}, 4, List({Table{{"Id", 35011}}})});
  EXPECT_THAT(Heard(), ElementsAre(testing::AllOf(HasSubstr("bert"), HasSubstr("35011"))));
  EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_OK);
}

// ---- A server that says everything at any time

class WildServerTest : public RpcTest, public testing::WithParamInterface<int> {};

TEST_P(WildServerTest, NoMessageBreaksTheClient) {
  const Value messages = ALLSETTING("ALLPTO")["ProtoList"];
  const int SceneId = GetParam();
  constexpr int kStranger = 777;
  constexpr double kMost = std::numeric_limits<double>::max();
  for (WildFields wild : std::initializer_list<WildFields>{
           {kHero, 0}, {kHero, 1}, {kHero, 2e9}, {kHero, 1e19}, {kHero, kMost}, {kStranger, 1}}) {
    for (const auto& [message, row] : messages) {
      if (!message.Text().starts_with("c_") || message == "c_data_merge") continue;
      const bool isThere = !SceneId || (FindSceneObj(kHero) && Cur3DScene()->GetId() == SceneId);
      if (!networkMgr().IsConnected() || !isThere) {
        for_maker().Call("c_close_connection", {"已注销"});
        Frames();
        Connect();
        if (SceneId) Say("c_hero_create", {Table{{"Uid", kHero}}, 1001, Table(), 2, 1});
        if (SceneId) Enter(SceneId);
      }
      Say(message.AsName(), Args(wild.Of(row)));
      Frames(2);
      std::erase(errors, "the account has come without its role");
      std::erase_if(errors, [](const std::string& error) {  // what does not exist is told
        return error.find("setting/stage/stage_cfg") != error.npos ||
               error.find("setting/map_res_cfg") != error.npos || error.starts_with("no record");
      });
      ASSERT_THAT(errors, IsEmpty()) << message.Text() << ' ' << wild.uid << ' ' << wild.number;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(AtLoginInTheCityAndInBattle, WildServerTest,
                         testing::Values(0, 10001, 166));

}  // namespace

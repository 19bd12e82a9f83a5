#include "base/timeMgr.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "feature/faction.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

using Mgr = clsFactionDataMgr;

class LobbyTest : public PracticeTest {
 protected:
  // Joins a faction and comes to the lobby.
  static void Enter(int faction) {
    networkMgr().SendPto("s_zhenying_join", {"c_zhenying_own_info"}, {}, {faction});
    networkMgr().SendPto("s_zhenying_fight_sign_up", {"c_zhenying_fight_own_info"});
    networkMgr().SendPto("s_zhenying_enter_stage", {"c_enter_place"});
  }
  static bool IsInLobby() {
    return sceneMgr().IsCurScene("CampScene") && global().Hero && !loading().IsLoading();
  }
  void EnterAlone() {
    LogIn("veteran");
    Enter(Mgr::AngelFactionID);
    ASSERT_TRUE(Until(IsInLobby));
    ASSERT_TRUE(
        Until([] { return FactionDataMgr().GetBattleStatusData().status == Mgr::kRunning; }));
    Seconds(1);
  }
  void WinAFight(int monster = 3) {
    networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere(monster)});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
    Seconds(1);
    for_caller().Send("s_zhenying_fight_fight_monser_end", {1, 100});
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(Until(IsInLobby));
    Seconds(1);
  }
  static ObjUid MonsterHere(int id = 3) {
    ObjUid found = 0;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& object) {
      if (object.GetByName("Id"_n) == id) found = ToObjUid(object.GetUid());
    });
    return found;
  }
};

TEST_F(LobbyTest, TheBattleBeginsAndABrokenOffFightLeadsBack) {
  EnterAlone();
  EXPECT_TRUE(Shows("战斗开始") && Shows("天使  1人"));
  networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere()});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  Seconds(1);
  const clsBaseFighter* const foe = FindFighter(MonsterHere());
  ASSERT_NE(foe, nullptr);
  EXPECT_EQ(foe->GetObjLevel(), HeroFighter()->GetLevel());
  EXPECT_GE(foe->GetByName("MaxHpPerDelta").Number(), 300) << "it stands alone";
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(Until(IsInLobby));
  Seconds(1);
  EXPECT_NE(MonsterHere(), 0u);
  EXPECT_EQ(FactionDataMgr().GetIntegralData().angels, 0);
  EXPECT_FALSE(Shows("战斗开始"));  // it runs already
}

TEST_F(LobbyTest, WhoLosesTheLinkOnTheWayIntoAFightIsBackAndMayFightThatOne) {
  UseCable();
  EnterAlone();
  for (const char* const last : {"c_enter_place", "c_drop_stage", "c_stage_enter"}) {
    SCOPED_TRACE(last);
    CutAt(last, false, [] {
      networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere()});
    });
    ASSERT_TRUE(Until(IsInLobby));
    Seconds(1);
  }
  WinAFight();
}

TEST_F(LobbyTest, AWeekOfFightsPaysWhenItIsOverOnceByItsRank) {
  EnterAlone();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const auto tokensFor = [&](const char* request) {
    const double before = me.Get("HonorMoney");
    for_caller().Send(request);
    Seconds(0.5);
    return me.Get("HonorMoney") - before;
  };
  WinAFight();
  WinAFight(2);
  EXPECT_TRUE(Shows("#r老兵 击败了"));  // below the first
  tokensFor("s_change_zhenying");
  EXPECT_TRUE(Shows("已报名阵营战，暂时不能更换阵营"));
  EXPECT_EQ(tokensFor("s_zhenying_get_week_reward"), 0);  // the week goes on

  serverMessages().Handle("c_close_connection", {"已注销"});
  client.host.time.SetWall(client.host.time.Wall() + 7 * 24 * 60 * 60);
  Seconds(1);
  LogIn("veteran");
  EXPECT_EQ(UserMgr().Hero()->GetZhenYingUid(), +Mgr::AngelFactionID);
  ShowFactionMainView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("天使") && Shows("贡献 0") && Shows("上周奖励"));
  EXPECT_EQ(tokensFor("s_zhenying_get_week_reward"), 40);
  EXPECT_EQ(tokensFor("s_zhenying_get_week_reward"), 0);
}

TEST_F(LobbyTest, ABattleIsRememberedForAWeekAndTheOtherSideIsShortOfPeople) {
  EnterAlone();
  WinAFight();
  Tap("战况");
  Seconds(0.5);
  EXPECT_TRUE(Shows("我 80分") && Shows("老兵 击败了"));
  Seconds(601);
  for_caller().Send("s_leave_zhenying_fight_stage");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  ShowFactionMainView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("我第1名"));
  Tap("战绩");
  Seconds(0.5);
  EXPECT_TRUE(Shows("天使 80 : 0 恶魔") && Shows("我 80"));

  Join("guest");
  const Client::Scope there(other->client);
  for (const int faction : {Mgr::AngelFactionID, Mgr::DemonFactionID}) {
    networkMgr().SendPto("s_zhenying_join", {"c_zhenying_own_info"}, {}, {faction});
    Both(1);
  }
  EXPECT_TRUE(other->Shows("本周这一方人手较多"));
  EXPECT_EQ(UserMgr().Hero()->GetZhenYingUid(), +Mgr::DemonFactionID);
}

TEST_F(LobbyTest, ARankHasItsPictureOverTheHead) {
  EnterAlone();
  const auto picture = [] { return factions().GetCurLevelByUid(ToObjUid(UserMgr().HEROUID)); };
  EXPECT_EQ(picture(), "主界面新_图标头衔1");
  WinAFight();
  WinAFight(2);
  EXPECT_EQ(picture(), "主界面新_图标头衔2");
}

TEST_F(LobbyTest, WhoChangesSidesLosesTheWeek) {
  EnterAlone();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  WinAFight();
  const Value captain = UserMgr().Hero()->GetUseMid();
  for_caller().Send("s_change_shape_id", {35001});
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), 35001);
  for_caller().Send("s_leave_zhenying_fight_stage");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), captain);  // the other has stood in for the battle
  EXPECT_FALSE(Shows("伙伴战斗力"));                  // nobody has grown
  ShowFactionMainView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("天使") && Shows("贡献 80"));
  Tap("更换阵营");
  Seconds(0.5);
  Tap("确定");
  Seconds(0.5);
  EXPECT_TRUE(Shows("恶魔") && Shows("贡献 0"));
  EXPECT_EQ(me.Get("ZhenYingUid"), Mgr::DemonFactionID);
}

TEST_F(LobbyTest, ANewWeekBeginsInTheOpenWindowToo) {
  EnterAlone();
  WinAFight();
  for_caller().Send("s_leave_zhenying_fight_stage");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  ShowFactionMainView();
  Seconds(0.5);
  ASSERT_TRUE(Shows("贡献 80"));
  client.host.time.SetWall(client.host.time.Wall() + 7 * 24 * 60 * 60);
  ASSERT_TRUE(Until([this] { return Shows("上周奖励"); }));
  Seconds(0.5);
  EXPECT_THAT(Texts(), Not(Contains("80")));  // not in the list either
}

TEST_F(LobbyTest, WhoComesAnewFromAFightHasHisOldCaptain) {
  EnterAlone();
  const Value captain = UserMgr().Hero()->GetUseMid();
  for_caller().Send("s_change_shape_id", {35001});
  Seconds(1);
  networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere()});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(1);
  LogIn("veteran");
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), captain);
  EXPECT_FALSE(Shows("伙伴战斗力"));
}

TEST_F(LobbyTest, WhoHasLostRestsWhileAnotherFights) {
  EnterAlone();
  const auto fight = [this](int result) {
    networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere()});
    Seconds(1);
    if (!Until([] { return sceneMgr().IsCombatScene() && global().Hero; }, 3)) return false;
    for_caller().Send("s_zhenying_fight_fight_monser_end", {result, 0});
    Seconds(1);
    stage::Leave(stage::LeaveFrom::Exit);
    EXPECT_TRUE(Until(IsInLobby));
    Seconds(1);
    return true;
  };
  const Value captain = UserMgr().Hero()->GetUseMid();
  ASSERT_TRUE(fight(0));
  EXPECT_TRUE(Shows("出战的伙伴已经倒下") && Shows("休整中"));
  EXPECT_FALSE(fight(1));
  Tap("烈风");
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), 35001);
  EXPECT_FALSE(Shows("挑选伙伴"));
  for_caller().Send("s_change_shape_id", {captain});
  Seconds(1);
  EXPECT_TRUE(Shows("伙伴正在休整"));
  ASSERT_TRUE(fight(1));
  EXPECT_GT(FactionDataMgr().GetIntegralData().angels, 0);
  Seconds(60);
  for_caller().Send("s_change_shape_id", {captain});
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), captain);
}

TEST_F(LobbyTest, WhoComesBackAfterTheEndFindsTheResultAsItWas) {
  EnterAlone();
  WinAFight();
  Seconds(580);
  networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere(2)});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  CurBattle()->ai.StopAllAi();
  Seconds(90);
  for_caller().Send("s_zhenying_fight_fight_monser_end", {1, 100});
  Seconds(1);
  EXPECT_TRUE(Shows("这一战不计积分"));
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(Until(IsInLobby));
  Seconds(1);
  EXPECT_TRUE(Shows("战斗结束") && Shows("这场战斗不再计分"));
  EXPECT_EQ(FactionDataMgr().GetBattleStatusData().status, +Mgr::kNoBattle);
  EXPECT_EQ(FactionDataMgr().GetEndIntegral().angels, 80);
}

TEST_F(LobbyTest, AResultGoesWhenTheNextBattleBegins) {
  EnterAlone();
  Join("guest");
  const auto enterThere = [this] {
    const Client::Scope there(other->client);
    Enter(Mgr::DemonFactionID);
  };
  Seconds(601);
  enterThere();
  Both(2);
  EXPECT_TRUE(other->Shows("秒后可以再战"));
  Both(5);
  EXPECT_FALSE(other->Shows("秒后可以再战"));
  {
    const Client::Scope there(other->client);
    ShowFactionSignUpView();
  }
  Both(1);
  EXPECT_TRUE(other->Shows("秒后可以再战"));
  EXPECT_TRUE(Shows("战斗结束"));
  Both(61);
  EXPECT_TRUE(other->Shows("第一个人进入后，战斗就会开始"));
  enterThere();
  Both(5);
  EXPECT_FALSE(Shows("战斗结束"));
}

TEST_F(LobbyTest, TheNextBattleWaitsOnlyWhileSomebodyLooksAtTheResult) {
  EnterAlone();
  Join("guest");
  {
    const Client::Scope there(other->client);
    for_caller().Send("s_zhenying_join", {+Mgr::DemonFactionID});
    for_caller().Send("s_zhenying_fight_sign_up");
    ShowFactionSignUpView();
  }
  Both(602);
  EXPECT_TRUE(Shows("1. 老兵") && !Shows("旅人"));  // who was not there has no rank
  EXPECT_TRUE(other->Shows("秒后可以再战"));
  client.host.dev.CloseSocket();
  Both(5);
  EXPECT_TRUE(other->Shows("秒后可以再战"));
  for_caller().Send("s_leave_zhenying_fight_stage");
  Both(2);
  EXPECT_TRUE(other->Shows("第一个人进入后，战斗就会开始"));
}

TEST_F(LobbyTest, AClockThatIsSetBackMakesNeitherBattleNorRestLonger) {
  EnterAlone();
  networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {MonsterHere()});
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && global().Hero; }));
  for_caller().Send("s_zhenying_fight_fight_monser_end", {0, 0});
  Seconds(1);
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(Until(IsInLobby));
  Join("guest");
  {
    const Client::Scope there(other->client);
    ShowFactionSignUpView();
  }
  Both(1);
  client.host.time.SetWall(client.host.time.Wall() - 24 * 60 * 60);
  Both(3);
  EXPECT_LE(FactionDataMgr().GetBattleStatusData().endtime - TimeMgr().GetTime(), 600);
  EXPECT_TRUE(other->Shows("本场战斗还剩09:5"));
  EXPECT_TRUE(FactionDataMgr().NeedsOtherCompanion());
  Seconds(60);
  EXPECT_FALSE(FactionDataMgr().NeedsOtherCompanion());
}

TEST_F(LobbyTest, ABattleIsOverInTimeThoughTheComputerHasSlept) {
  EnterAlone();
  client.host.time.SetWall(client.host.time.Wall() + 600);
  Seconds(2);
  EXPECT_TRUE(Shows("战斗结束"));
}

TEST_F(LobbyTest, ABattleIsOverInTimeThoughNobodyPlaysWhileTheComputerSleeps) {
  EnterAlone();
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(1);
  client.host.time.SetWall(client.host.time.Wall() + 600);
  Seconds(1);
  LogIn("veteran");
  Enter(Mgr::AngelFactionID);
  ASSERT_TRUE(Until(IsInLobby));
  EXPECT_EQ(FactionDataMgr().GetBattleStatusData().status, +Mgr::kSoon) << "the next one begins";
}

TEST_F(LobbyTest, ABrokenLinkLeadsBackAndTheWayOutToTheCitysEntry) {
  LogIn("veteran");
  const Vec3 entry = BoundHero()->GetPosition();
  const Value captain = UserMgr().Hero()->GetUseMid();
  Enter(Mgr::AngelFactionID);
  ASSERT_TRUE(Until(IsInLobby));
  for_caller().Send("s_change_shape_id", {35001});
  Seconds(1);
  const Lines before = World();
  client.host.dev.CloseSocket();
  Seconds(5);
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), 35001);
  EXPECT_EQ(World(), before);
  for_caller().Send("s_leave_zhenying_fight_stage");
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), captain);  // the other has stood in for the battle
  EXPECT_LT(GroundDistance(BoundHero()->GetPosition(), entry), 5);
}

TEST_F(LobbyTest, ALogoutLeavesNothingBehind) {
  EnterAlone();
  serverMessages().Handle("c_close_connection", {"已注销"});
  ASSERT_TRUE(Until([] { return uiMgr().IsUiShow("LoginEnterView"); }));
  EXPECT_EQ(FactionDataMgr().GetBattleStatusData().status, +Mgr::kNoBattle);
  LogIn("guest");
  EXPECT_FALSE(Shows("战斗开始"));
  ShowFactionMainView();
  Seconds(1);
  EXPECT_TRUE(Shows("选择你的阵营"));  // this one is in none
  Enter(Mgr::AngelFactionID);
  ASSERT_TRUE(Until(IsInLobby));
  EXPECT_FALSE(Shows("出战的伙伴已经倒下"));  // though the list is yet to come
}

TEST_F(LobbyTest, PlayersOfBothSidesMeetAndWaitForTheBattle) {
  LogIn("veteran");
  Player& rival = Join("35012");
  Enter(Mgr::AngelFactionID);
  {
    const Client::Scope there(rival.client);
    Enter(Mgr::DemonFactionID);
  }
  Both(6);
  ASSERT_TRUE(IsInLobby());
  EXPECT_TRUE(Shows("1人  恶魔") && Shows("天使  1人"));
  EXPECT_THAT(Present(), Contains("试用35012"));
  const Value uid = practiceServer().Find("试用35012")->Uid();
  networkMgr().SendPto("s_challenge_player", {"c_enter_place"}, {}, {uid});
  Both(1);
  EXPECT_TRUE(IsInLobby() && Shows("战斗进行时才能挑战"));
}

TEST_F(LobbyTest, AMonsterFightsOneAtATime) {
  EnterAlone();
  Player& rival = Join("35012");
  const ObjUid monster = MonsterHere();
  const auto challenge = [monster] {
    networkMgr().SendPto("s_challenge_monster", {"c_enter_place"}, {}, {monster});
  };
  const auto challengeThere = [&] {
    const Client::Scope there(rival.client);
    challenge();
  };
  challenge();
  Both(3);
  ASSERT_TRUE(sceneMgr().IsCombatScene());
  {
    const Client::Scope there(rival.client);
    Enter(Mgr::DemonFactionID);
  }
  Both(6);
  {
    const Client::Scope there(rival.client);
    EXPECT_EQ(FindObj(monster)->GetFightStatus(), 2);
  }
  challengeThere();
  Both(1);
  EXPECT_TRUE(rival.Shows("它正在与别人战斗"));

  serverMessages().Handle("c_close_connection", {"已注销"});  // in the middle of the fight
  Both(2);
  challengeThere();
  Both(5);
  const Client::Scope there(rival.client);
  EXPECT_TRUE(sceneMgr().IsCombatScene());
}

}  // namespace

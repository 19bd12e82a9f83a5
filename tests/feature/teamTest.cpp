#include "feature/team/team.h"

#include "combat/battle/stage/leave.h"
#include "combat/battle/stageFrames.h"
#include "screen/view/hudUnits.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/views.h"
#include "sim/sharedStageFixture.h"

namespace {

// Two players in the city, each with a client of its own.
class TeamTest : public SharedStageTest {
 protected:
  TeamTest() { LogInBoth(); }

  // The owner's is the first.
  void OpenRoomForTwo() {
    ShowTeamListView();
    Both(15);
    Tap("创建队伍");
    Both(15);
    EXPECT_TRUE(uiMgr().IsUiShow("TeamView"));
    On(mate, [] { ShowTeamListView(); });
    Both(15);
    mate.Tap("加入");
    Both(15);
    EXPECT_TRUE(On(mate, [] { return uiMgr().IsUiShow("TeamView"); }));
  }
  void CallToArms() {
    mate.Tap("准备");
    Both(15);
    Tap("出击");
    Both(15);
  }
};

TEST_F(TeamTest, ARoomLeadsTwoIntoTheFightAndTakesThemBack) {
  OpenRoomForTwo();
  EXPECT_TRUE(Shows("老兵"));
  EXPECT_TRUE(mate.Shows("旅人"));
  CallToArms();
  mate.Tap("同意");
  ASSERT_TRUE(AreBoth(IsIn));
  EXPECT_THAT(Present(), Contains("老兵"));
  ExpectWinForBoth();
  ReturnToRoom();
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);

  On(mate, [] { TeamMgr().LeaveTeam(); });
  Both(15);
  Tap("邀请");  // again
  Both(15);
  EXPECT_TRUE(
      On(mate, [] { return SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM).Alive(); }));
}

TEST_F(TeamTest, ATapOnACallForMatesLeadsIntoTheRoom) {
  ShowTeamListView();
  Both(15);
  Tap("创建队伍");
  Both(15);
  Tap("喊话");
  Both(15);
  EXPECT_THAT(Texts(), Not(Contains("喊话")));  // it counts down
  On(mate, [] { ShowChatMainView(); });
  Both(15);
  const Lines heard = mate.Texts();
  const auto call = std::ranges::find_if(
      heard, [](const std::string& line) { return line.ends_with("点击加入］"); });
  ASSERT_NE(call, heard.end()) << testing::PrintToString(heard);
  mate.Tap(*call);
  Both(15);
  EXPECT_TRUE(On(mate, [] { return uiMgr().IsUiShow("TeamView"); }));
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);
}

TEST_F(TeamTest, WhoClosesTheGameInTheFightComesBackIntoIt) {
  OpenRoomForTwo();
  CallToArms();
  mate.Tap("同意");
  ASSERT_TRUE(AreBoth(IsIn));
  On(mate, [] { for_maker().Call("c_close_connection", {"已注销"}); });
  Both(60);
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 1u);
  mate.TapEnter("veteran");
  ASSERT_TRUE(BothUntil([&] { return On(mate, IsIn); }));
  EXPECT_FALSE(On(mate, [] { return uiMgr().IsUiShow("TeamView"); }));
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);
  ExpectWinForBoth();
  ReturnToRoom();
}

TEST_F(TeamTest, WhoGivesUpIsToldThatHeLeavesTheOthers) {
  OpenRoomForTwo();
  CallToArms();
  mate.Tap("同意");
  ASSERT_TRUE(AreBoth(IsIn));
  On(mate, [] { CurBattle()->frames().ShowExitFrame(); });
  Both(30);
  mate.Tap("退出关卡");
  Both(15);
  EXPECT_TRUE(mate.Shows("并离开队伍") && On(mate, IsIn));
  mate.Tap("确定");
  EXPECT_TRUE(BothUntil([&] { return On(mate, [] { return sceneMgr().IsMainScene(); }); }));
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 1u);
  // Who is alone loses his room, too.
  CurBattle()->frames().ShowExitFrame();
  Both(30);
  Tap("退出关卡");
  Both(15);
  EXPECT_TRUE(Shows("并离开队伍"));
}

TEST_F(TeamTest, ATeamIsNamedAfterWhoLeadsIt) {
  OpenRoomForTwo();
  EXPECT_TRUE(mate.Shows("旅人的队伍"));
  TeamMgr().LeaveTeam();
  Both(15);
  EXPECT_TRUE(mate.Shows("老兵的队伍"));
}

TEST_F(TeamTest, ADesertedRoomIsForgottenInTime) {
  for (const int minutes : {1, 6}) {
    for_caller().Send("s_create_room", {kRing, "", 0, 0, 1});
    Both(15);
    for_maker().Call("c_close_connection", {"已注销"});
    Both(30);
    client.host.time.SetWall(client.host.time.Wall() + minutes * 60);
    Both(60);
    LogIn();
    EXPECT_EQ(TeamMgr().GetMemberUids().empty(), minutes > 5);
    TeamMgr().LeaveTeam();
    Both(15);
  }
}

TEST_F(TeamTest, WhoReturnsTheNextDayIsInNoRoomThoughItStillStands) {
  OpenRoomForTwo();
  for_maker().Call("c_close_connection", {"已注销"});
  Both(30);
  client.host.time.SetWall(client.host.time.Wall() + 24 * 60 * 60);
  Both(60);
  LogIn();
  EXPECT_THAT(TeamMgr().GetMemberUids(), IsEmpty());
  EXPECT_EQ(On(mate, [] { return TeamMgr().GetMemberUids().size(); }), 1u);
}

TEST_F(TeamTest, WhoIsReadyComesAlongWithoutAnAnswer) {
  OpenRoomForTwo();
  CallToArms();
  EXPECT_TRUE(Shows("等待同意") && mate.Shows("是否同意"));
  EXPECT_TRUE(AreBoth(IsIn));
}

TEST_F(TeamTest, ALineInTheRoomStaysThere) {
  Player third(loginData().Servers);
  third.TapEnter("third");
  for (int frame = 0; frame < 150; ++frame) Both(1), third.Frames();
  OpenRoomForTwo();
  uiMgr().CloseAllUi();
  Both(15);
  Tap("队聊");
  client.host.Inject(input::TextInput{"第三关见"});
  Both(1);
  Tap("发送");
  for (int frame = 0; frame < 30; ++frame) Both(1), third.Frames();
  On(mate, [] { uiMgr().CloseAllUi(); });
  Both(15);
  EXPECT_TRUE(mate.Shows("旅人：第三关见"));
  EXPECT_FALSE(third.Shows("第三关见"));
  On(mate, [] { TeamMgr().LeaveTeam(); });
  Both(15);
  EXPECT_FALSE(mate.Shows("第三关见"));
}

TEST_F(TeamTest, NewsOfTheRoomEndNoCallThatStillHolds) {
  OpenRoomForTwo();
  CallToArms();
  Table members;
  for (const ObjUid uid : TeamMgr().GetMemberUids()) members.Push(Table{{"Uid", uid}});
  for_maker().Call("c_room_refresh", {1, +STAGE_STORY_TYPE, kRing, "晨练", UserMgr().HEROUID,
                                      Table(), 0, 0, 0, 1, members, Table(), 0});
  mate.Tap("同意");
  EXPECT_TRUE(AreBoth(IsIn));
}

TEST_F(TeamTest, ARefusalIsNamedAndNobodyEnters) {
  OpenRoomForTwo();
  Tap("出击");
  Both(10);
  EXPECT_TRUE(Shows("尚有队员没准备") && mate.Shows("尚有队员没准备"));
  CallToArms();
  mate.Tap("拒绝");
  Both(10);
  EXPECT_TRUE(Shows("玩家老兵拒绝出击"));
  Both(10 * 30);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_TRUE(On(mate, [] { return sceneMgr().IsMainScene(); }));
}

TEST_F(TeamTest, ARoomLeadsToNoDuel) {
  constexpr int kBattlefield = 111;
  for_caller().Send("s_create_room", {kBattlefield, "", 0, 0, 1});
  Both(1);
  EXPECT_THAT(TeamMgr().GetMemberUids(), IsEmpty());
}

TEST_F(TeamTest, NobodyFightsWhoCannotPayForTheWin) {
  OpenRoomForTwo();
  const auto veteran = On(mate, [] { return UserMgr().HEROUID; });
  practiceServer().Find(veteran)->Set("Strength"_n, 5);
  CallToArms();
  EXPECT_TRUE(Shows("老兵体力不足"));
  EXPECT_FALSE(mate.Shows("是否同意"));
}

TEST_F(TeamTest, NobodyWaitsForAMateWhoSleeps) {
  OpenRoomForTwo();
  CallToArms();
  Seconds(12);
  EXPECT_TRUE(Shows("玩家老兵拒绝出击") && Shows("未准备"));
  Both(30);
  EXPECT_FALSE(mate.Shows("是否同意"));
}

// Both screens show the same, whoever was away.
TEST_F(TeamTest, WhoHasBeenAwayIsNoLongerReady) {
  OpenRoomForTwo();
  const auto fight = [this](Player& player) {
    On(player, [] { for_caller().Send("s_start_chapterstage", {kBareStage, 0}); });
    const auto isThere = [] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); };
    ASSERT_TRUE(BothUntil([&] { return On(player, isThere); }));
    EXPECT_TRUE(Shows("不在主城") || mate.Shows("不在主城"));
    EXPECT_FALSE(Shows("秒后出击") || mate.Shows("秒后出击"));
    On(player, [] { stage::Leave(stage::LeaveFrom::Result); });
    const auto isBack = [] { return sceneMgr().IsMainScene() && uiMgr().IsUiShow("TeamView"); };
    ASSERT_TRUE(BothUntil([&] { return On(player, isBack); }));
    Both(30);
    EXPECT_FALSE(Shows("不在主城") || mate.Shows("不在主城"));
  };
  mate.Tap("准备");
  Both(15);
  fight(mate);
  EXPECT_TRUE(Shows("未准备") && mate.Shows("未准备"));
  mate.Tap("准备");
  Both(15);
  fight(*this);
  EXPECT_TRUE(Shows("已准备") && mate.Shows("已准备"));
  EXPECT_TRUE(BothUntil([&] { return mate.Shows("是否同意"); }));
}

TEST_F(TeamTest, ACaptainWhoIsBusyElsewhereHearsThatTheFightBegins) {
  OpenRoomForTwo();
  uiMgr().CloseAllUi();
  Both(15);
  mate.Tap("准备");
  EXPECT_TRUE(BothUntil([&] { return mate.Shows("是否同意"); }));
  EXPECT_TRUE(Shows("队伍即将出击"));
}

TEST_F(TeamTest, NobodyIsAskedOnceTheCallHasEnded) {
  OpenRoomForTwo();
  CallToArms();
  EXPECT_TRUE(mate.Shows("是否同意"));
  for_caller().Send("s_start_chapterstage", {kBareStage, 0});
  Both(15);
  EXPECT_FALSE(mate.Shows("是否同意"));
  EXPECT_TRUE(mate.Shows("玩家旅人拒绝出击"));
}

TEST_F(TeamTest, AnInvitationStandsForAMinute) {
  ShowTeamListView();
  Both(15);
  Tap("创建队伍");
  Both(15);
  const auto hasNotice = [] {
    return SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM).Alive();
  };
  Tap("邀请");
  Both(15);
  EXPECT_THAT(Texts(), Not(Contains("邀请")));
  Both(5 * 30);
  EXPECT_THAT(Texts(), Contains("邀请"));  // he may have refused
  const auto invite = [&] {
    for_caller().Send("s_invite_player", {On(mate, [] { return UserMgr().HEROUID; })});
    Both(15);
  };
  invite();
  EXPECT_TRUE(On(mate, hasNotice));
  Both(40 * 30);
  invite();  // for another minute
  Both(59 * 30);
  EXPECT_TRUE(On(mate, hasNotice));
  Both(2 * 30);
  EXPECT_FALSE(On(mate, hasNotice));

  invite();
  const Vec2 icon = On(mate, [] {
    Node& node = SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM)->Comp("Icon"_n);
    return node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
  });
  mate.Tap(icon);
  Both(15);
  mate.Tap("加入");
  Both(15);
  EXPECT_TRUE(On(mate, [] { return uiMgr().IsUiShow("TeamView"); }));
  EXPECT_THAT(Texts(), Not(Contains("邀请")));  // who has come
  EXPECT_FALSE(On(mate, hasNotice));
}

TEST_F(TeamTest, NothingIsRefusedWhenBothLeaveAtOnce) {
  OpenRoomForTwo();
  for (Player* const player : {static_cast<Player*>(this), &mate}) player->Tap("离开队伍");
  Both(15);
  EXPECT_FALSE(Shows("队伍已解散") || mate.Shows("队伍已解散"));
}

TEST_F(TeamTest, AListThatIsNoLongerTrueIsShownAnewWithTheRefusal) {
  ShowTeamListView();
  Both(15);
  Tap("创建队伍");
  Both(15);
  On(mate, [] { ShowTeamListView(); });
  Both(15);
  Tap("离开队伍");
  Both(15);
  mate.Tap("加入");
  Both(15);
  EXPECT_TRUE(mate.Shows("队伍已解散") && mate.Shows("还没有队伍"));
}

TEST_F(TeamTest, WhoInvitesInVainIsToldWhy) {
  OnBoth([] { for_caller().Send("s_create_room", {kRing, "", 0, 0, 1}); });
  Both(15);
  for_caller().Send("s_invite_player", {On(mate, [] { return UserMgr().HEROUID; })});
  Both(15);
  EXPECT_TRUE(Shows("对方已在队伍中"));
}

TEST_F(TeamTest, EachFighterIsHiredOnceAndTwoAtMost) {
  ShowTeamListView();
  Both(15);
  Tap("创建队伍");
  Both(15);
  const auto count = [this](const char* text) { return std::ranges::count(Texts(), text); };
  EXPECT_EQ(count("招募"), 4);
  Tap("招募");
  Both(15);
  EXPECT_EQ(count("招募"), 3);
  Tap("招募");
  Both(15);
  EXPECT_EQ(count("已招募"), 2);
  EXPECT_EQ(count("招募"), 0);
  Tap("移除");
  Both(15);
  EXPECT_EQ(count("招募"), 3);
}

// The other player looks on from the city.
TEST_F(TeamTest, APlayerAndAHiredFighterWinTheRing) {
  ShowTeamListView();
  Both(15);
  Tap("快速匹配");
  Both(7 * 30);
  EXPECT_TRUE(Shows("已招募"));
  Tap("出击");
  ASSERT_TRUE(BothUntil(IsIn));
  Both(60);
  const auto fighters = ObjsOf(ObjKind::Monster);
  ASSERT_EQ(fighters.size(), 1u);
  const clsBaseFighter& robot = *AsFighter(fighters.front());
  EXPECT_EQ(robot.GetCamp(), HeroFighter()->GetCamp());
  clsMonsterData kept;  // as the server counts his health
  kept.UpdateInfo(Table{
      {"Id", robot.GetId()}, {"MissionLv", robot.GetLevel()}, {"SceneStageType", +stage::Type()}});
  EXPECT_EQ(robot.GetMaxHp(), kept.GetByName("MaxHp").Number());
  EXPECT_EQ(robot.GetHp(), robot.GetMaxHp());
  EXPECT_TRUE(FightUntil(IsDecided));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
}

TEST_F(TeamTest, TwoWhoSearchMeetWithoutAHiredFighter) {
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { ShowTeamListView(); });
    Both(15);
    player->Tap("快速匹配");
    Both(15);
  }
  Both(6 * 30);  // the first search would have ended by now
  EXPECT_TRUE(Shows("老兵"));
  EXPECT_TRUE(mate.Shows("旅人"));
  EXPECT_FALSE(Shows("已招募"));
}

TEST_F(TeamTest, ASearchEndsWithItsWindow) {
  ShowTeamListView();
  Both(15);
  Tap("快速匹配");
  Both(15);
  ReleaseTeamListView();
  Both(6 * 30);
  EXPECT_THAT(TeamMgr().GetMemberUids(), IsEmpty());
}

TEST_F(TeamTest, ASearchEndsWithItsLink) {
  ShowTeamListView();
  Both(15);
  Tap("快速匹配");
  Both(15);
  client.host.dev.CloseSocket();
  Both(60);
  EXPECT_TRUE(Shows("快速匹配"));
}

TEST_F(TeamTest, WhoSearchesMeetsWhoOpensARoom) {
  OnBoth([] { ShowTeamListView(); });
  Both(15);
  mate.Tap("快速匹配");
  Both(15);
  Tap("创建队伍");
  Both(15);
  EXPECT_TRUE(Shows("老兵"));
  EXPECT_TRUE(mate.Shows("旅人"));
}

TEST_F(TeamTest, ALogoutForgetsRoomAndInvitations) {
  OpenRoomForTwo();
  for_maker().Call("c_invite_player", {99, 8, kRing, "别的队伍", 0, 0, 1, 5, "远山", 0});
  EXPECT_TRUE(SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM).Alive());
  client.host.phone.Answer("OnLogout", {0});
  Both(60);
  EXPECT_TRUE(uiMgr().IsUiShow("LoginEnterView"));
  EXPECT_THAT(TeamMgr().GetMemberUids(), IsEmpty());
  EXPECT_EQ(On(mate, [] { return TeamMgr().GetMemberUids().size(); }), 1u);

  TapEnter("35001");
  Both(200);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_FALSE(uiMgr().IsUiShow("TeamView"));
  EXPECT_FALSE(SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM).Alive());
}

TEST_F(TeamTest, AMemberWhoseLinkDropsGetsItsSeatBack) {
  OpenRoomForTwo();
  const auto count = [] { return TeamMgr().GetMemberUids().size(); };
  ShowFriendMainView();
  mate.faults.tamper = [cuts = true](Name, std::string&) mutable {
    return std::exchange(cuts, false);
  };
  EXPECT_TRUE(BothUntil([&] { return count() == 1; }));
  EXPECT_TRUE(BothUntil([&] { return count() == 2 && On(mate, count) == 2; }));
  EXPECT_TRUE(uiMgr().IsUiShow("FriendMainView"));  // his return disturbs nobody
}

TEST_F(TeamTest, WhoIsAloneKeepsTheRoomWhenTheLinkDrops) {
  ShowTeamListView();
  Both(15);
  Tap("创建队伍");
  Both(15);
  client.host.dev.CloseSocket();
  Both(90);
  EXPECT_TRUE(uiMgr().IsUiShow("TeamView"));
  EXPECT_FALSE(Shows("不在主城"));
  Tap("离开队伍");
  EXPECT_TRUE(BothUntil([] { return TeamMgr().GetMemberUids().empty(); }));
}

// As after another window has taken the server over, which knows no rooms of the former one.
TEST_F(TeamTest, ARoomThatTheServerDoesNotKnowEndsWithTheLink) {
  constexpr int kUnknown = 99;
  const Value me = UserMgr().HEROUID;
  for_maker().Call("c_create_room", {kRing, kUnknown, "旧队伍", 0, 0, 1});
  for_maker().Call("c_room_refresh", {kUnknown, +STAGE_STORY_TYPE, kRing, "旧队伍", me, Table(), 0,
                                      0, 0, 1, Table::List({Table{{"Uid", me}}}), Table(), 0});
  Both(15);
  ASSERT_TRUE(uiMgr().IsUiShow("TeamView"));
  client.host.dev.CloseSocket();
  EXPECT_TRUE(BothUntil([&] { return Shows("你已不在队伍中"); }));
  EXPECT_FALSE(uiMgr().IsUiShow("TeamView"));
}

TEST_F(TeamTest, ANewTargetAsksTheMembersWhetherTheyStay) {
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    std::string table = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
    table.insert(table.find("  [166] = "), "  [111] = like(110) + { Name = \"后院\" },\n");
    On(*player, [&] { player->Write("stage/stage_cfg", table); });
  }
  OpenRoomForTwo();
  mate.Tap("准备");
  Both(15);
  TeamMgr().ShowTeamView(111);
  Both(15);
  EXPECT_EQ(On(mate, [] { return TeamMgr().GetStageId(); }), 111);
  EXPECT_TRUE(Shows("未准备"));
  EXPECT_TRUE(mate.Shows("队伍目标已切换，是否留在队伍？"));
  mate.Tap("确 认");
  Both(15);
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);
}

}  // namespace

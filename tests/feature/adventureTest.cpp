#include "feature/play/adventures.h"

#include "base/const.h"
#include "combat/battle/stage/leave.h"
#include "combat/fighter/player.h"
#include "feature/growth/companionRows.h"
#include "feature/team/team.h"
#include "record/item/bag.h"
#include "screen/view/hudUnits.h"
#include "screen/view/sceneUnitMgr.h"
#include "sim/practice/quests.h"
#include "sim/sharedStageFixture.h"

namespace {

// After each quest of his somebody needs help.
class AdventureTest : public SharedStageTest {
 protected:
  AdventureTest() {
    std::string table = *client.host.files.Read("script/setting/const_cfg.cfg");
    const std::string_view field = "ADVENTURE_STAGE_PROBABILITY = 15";
    Write("const_cfg",
          table.replace(table.find(field), field.size(), "ADVENTURE_STAGE_PROBABILITY = 100"));
    LogIn("veteran");
    Seconds(1);
  }

  void FinishQuest() {
    Account& me = *practiceServer().Find(UserMgr().HEROUID);
    practiceServer().Raise(me, QuestDone{10000});
    Frames(10);
  }
  // Two in a room for it. It goes by the younger one.
  int MeetForIt(const std::string& account = "guest") {
    mate.TapEnter(account);
    Both(150);
    FinishQuest();
    TeamMgr().ShowTeamView(0, 0, Whom());
    Both(15);
    Tap("邀请");
    Both(15);
    const Vec2 icon = On(mate, [] {
      Node& node = SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_TEAM)->Comp("Icon"_n);
      return node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
    });
    mate.Tap(icon);
    Both(15);
    mate.Tap("加入");
    Both(15);
    return Whom();
  }
  static int Whom() { return OpenAdventures()[1]["Index"_n].Int(); }
  static Ref<clsNoticeItem> Notice(int companion) {
    return SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_ADVENTURE + std::to_string(companion));
  }
  static double Fragments(int companion) {
    return bag().GetItemAmountByItemId(FragmentOf(companion));
  }
};

TEST_F(AdventureTest, WhoHelpsInTimeGetsFragmentsAndTwiceAsManyAtFirst) {
  FinishQuest();
  const int companion = Whom();
  ASSERT_TRUE(Notice(companion).Alive());
  FinishQuest();
  EXPECT_EQ(OpenAdventures().Count(), 1u);  // one at a time

  const double before = Fragments(companion);
  Node& icon = Notice(companion)->Comp("Icon"_n);
  Tap(icon.ConvertToWorldSpace(icon.GetSize().w / 2, icon.GetSize().h / 2));
  Seconds(0.5);
  EXPECT_TRUE(Shows("在附近被人围攻"));
  Tap("前往");
  Seconds(0.5);
  ASSERT_TRUE(uiMgr().IsUiShow("TeamView"));
  Tap("出击");
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  Seconds(1);
  AsPlayer(HeroFighter())->EnableAutoFight(true);
  ASSERT_TRUE(FramesUntil(IsDecided, 300 * 30));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
  EXPECT_EQ(Fragments(companion), before + 2 * ThanksOf(companion).Amount);

  stage::Leave(stage::LeaveFrom::Stars);
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(0.5);
  EXPECT_FALSE(Notice(companion).Alive());
  EXPECT_TRUE(Shows("这场奇遇已经结束"));
  EXPECT_TRUE(TeamMgr().GetMemberUids().empty() && !uiMgr().IsUiShow("TeamView"));
  FinishQuest();
  EXPECT_TRUE(OpenAdventures().Empty());  // the next one takes its time
}

TEST_F(AdventureTest, HiredFightersComeAlongAgainAfterADefeatAndALogin) {
  FinishQuest();
  TeamMgr().ShowTeamView(0, 0, Whom());
  Seconds(0.5);
  const auto hired = [this] { return std::ranges::count(Texts(), "已招募"); };
  EXPECT_EQ(hired(), 2);
  Tap("出击");
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  Lose(UserMgr().HEROUID, 1e9);
  ASSERT_TRUE(FramesUntil(IsDecided, 60 * 30));
  stage::Leave(stage::LeaveFrom::Failure);
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(1);
  EXPECT_EQ(hired(), 2);
  for_maker().Call("c_close_connection", {"已注销"});
  Frames();
  LogIn("veteran");
  Seconds(1);
  TeamMgr().ShowTeamView();
  Seconds(0.5);
  EXPECT_EQ(hired(), 2);
}

TEST_F(AdventureTest, WhoIsInvitedComesAlongAndIsThankedToo) {
  const int companion = MeetForIt();
  EXPECT_FALSE(mate.Shows("喊话"));  // nobody else could follow it
  mate.Tap("准备");
  Both(15);
  Tap("出击");
  Both(15);
  mate.Tap("同意");
  ASSERT_TRUE(AreBoth(IsIn));
  const double before = On(mate, [=] { return Fragments(companion); });
  OnBoth([] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
  ASSERT_TRUE(AreBoth(IsDecided, 300 * 30));
  Both(15);
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
  EXPECT_EQ(On(mate, [=] { return Fragments(companion); }),
            before + 2 * ThanksOf(companion).Amount);
}

TEST_F(AdventureTest, WithoutWhomItHasMetItIsOverForAll) {
  MeetForIt();
  ASSERT_EQ(On(mate, [] { return TeamMgr().GetMemberUids().size(); }), 2u);
  TeamMgr().LeaveTeam();
  Both(45);
  EXPECT_TRUE(On(mate, [] { return TeamMgr().GetMemberUids().empty(); }));
  EXPECT_TRUE(mate.Shows("队长已离开") && !mate.Shows("离开队伍"));
}

TEST_F(AdventureTest, AClockThatIsSetBackLetsNobodyWaitLongerForACaptainWhoHasGone) {
  MeetForIt();
  serverMessages().Handle("c_close_connection", {"已注销"});
  Both(2);
  client.host.time.SetWall(client.host.time.Wall() - 24 * 60 * 60);
  EXPECT_TRUE(BothUntil([&] { return mate.Shows("队长已离开"); }, 20 * 30));
}

TEST_F(AdventureTest, ACaptainWhoseLinkDropsComesBackAndLeads) {
  MeetForIt();
  const auto count = [] { return TeamMgr().GetMemberUids().size(); };
  client.host.dev.CloseSocket();
  ASSERT_TRUE(BothUntil([&] { return On(mate, count) == 1; }));
  ASSERT_TRUE(BothUntil([&] { return count() == 2 && On(mate, count) == 2; }));
  Both(60);
  mate.Tap("准备");
  Both(15);
  Tap("出击");
  Both(15);
  EXPECT_TRUE(mate.Shows("同意"));
}

TEST_F(AdventureTest, ALinkThatBreaksForAMomentChangesNoTarget) {
  practiceServer().Find(UserMgr().HEROUID)->Set("Level"_n, 20);
  MeetForIt("level45");
  mate.Tap("准备");
  Both(15);
  const auto count = [] { return TeamMgr().GetMemberUids().size(); };
  client.host.dev.CloseSocket();
  ASSERT_TRUE(BothUntil([&] { return On(mate, count) == 1; }));
  ASSERT_TRUE(BothUntil([&] { return On(mate, count) == 2; }));
  Both(15);
  EXPECT_FALSE(mate.Shows("目标已切换"));
  EXPECT_TRUE(mate.Shows("取消准备"));
}

TEST_F(AdventureTest, ATeamThatHasLostTheLinkMeetsAgainWhoeverComesFirst) {
  MeetForIt();
  const auto count = [] { return TeamMgr().GetMemberUids().size(); };
  mate.client.host.dev.CloseSocket();
  client.host.dev.CloseSocket();
  Both(120);
  EXPECT_EQ(count(), 2u);
  EXPECT_EQ(On(mate, count), 2u);
}

TEST_F(AdventureTest, WhoeverIsLeftMayLeadElsewhere) {
  MeetForIt();
  const auto count = [] { return TeamMgr().GetMemberUids().size(); };
  serverMessages().Handle("c_close_connection", {"已注销"});
  ASSERT_TRUE(BothUntil([&] { return On(mate, count) == 1; }));
  On(mate, [] { for_caller().Send("s_modify_room_info", {0, 110, "", 0, 1, 1}); });
  Both(20 * 30);
  EXPECT_EQ(On(mate, count), 1u);
  EXPECT_FALSE(mate.Shows("队长已离开"));
}

TEST_F(AdventureTest, NobodyWaitsLongerThanAnHour) {
  FinishQuest();
  const int companion = Whom();
  TeamMgr().ShowTeamView(0, 0, companion);
  Seconds(1);
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 1u);
  Seconds(3601);
  EXPECT_FALSE(Notice(companion).Alive());
  EXPECT_TRUE(TeamMgr().GetMemberUids().empty());
  for_caller().Send("s_adventure_stage_create_room", {companion, "", 0, 1});
  Seconds(0.5);
  EXPECT_TRUE(Shows("这场奇遇已经结束"));
  EXPECT_TRUE(TeamMgr().GetMemberUids().empty());
}

}  // namespace

#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "sim/ownStageFixture.h"

namespace {

// Where the server refuses what a stage's end asks of it, or is not there any more.
class StageEndTest : public StageRulesTest {
 protected:
  static constexpr const char* kOneMonster =
      "MonsterInfo = { { Id = 1, AreaX = 900, AreaY = 900 } }";
  static constexpr const char* kDuel =
      R"([900] = own + { StageType = 6, Opponent = { HeroInfo = { Name = "rival", Level = 9 } } })";

  void RefuseOnce(Name request) {
    faults.refuses = [request, left = 1](Name asked) mutable {
      return asked == request && left-- > 0;
    };
  }
  static ObjUid Rival() { return ObjsOf(ObjKind::ArenaPlayer).at(0)->GetObjUid(); }
  void FallSilent() {
    faults.tamper = [](Name, std::string& frame) { return frame.clear(), false; };
  }
  std::string Bars() {
    const std::vector<Ref<Node>> icons = CurBattle()->hud().Find("WifiIcon")->Children();
    return icons.empty() ? "" : icons[0]->As<Sprite>()->GetTexture().Str();
  }
};

TEST_F(StageEndTest, ARefusedLeaveGoesOnToAResult) {
  EnterOwn("TimeLimit = 20", kOneMonster);
  for (const bool wins : {true, false}) {
    if (!wins) EnterStage(kOwnStage);
    RefuseOnce("s_leave_chapterstage");
    stage::Leave(stage::LeaveFrom::Exit);
    Seconds(2);
    ASSERT_THAT(StateLine(), HasSubstr("stage=900 result=none"));
    if (wins) BeatAll();
    EXPECT_TRUE(StateHas(wins ? "result=won" : "result=lost", 700));
    stage::Leave(stage::LeaveFrom::Stars);
    ASSERT_TRUE(IsBackInCity());
  }
}

TEST_F(StageEndTest, AWinIsToldUntilTheServerTakesItAndPaidOnce) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70", kOneMonster);
  RefuseOnce("s_finish_stage");
  BeatAll();
  Seconds(3);
  EXPECT_THAT(StateLine(), HasSubstr("result=none"));
  EXPECT_TRUE(StateHas("result=won"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
  for_caller().Send("s_finish_stage", {kOwnStage, 1, 3});
  Frames(3);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
}

TEST_F(StageEndTest, AWonDuelStaysWonThoughItsReportIsRefused) {
  WriteStages(kDuel);
  for (const bool givesUp : {false, true}) {
    EnterStage(kOwnStage);
    RefuseOnce("s_arena_fight_end");
    if (givesUp) {
      stage::Leave(stage::LeaveFrom::Exit);
      Frames(5);
      EXPECT_THAT(StateLine(), HasSubstr("result=none"));
    }
    simulation().OnNoHp(Rival());
    Seconds(2);
    if (!givesUp) stage::Leave(stage::LeaveFrom::Exit);
    EXPECT_TRUE(StateHas("result=won"));
    stage::Leave(stage::LeaveFrom::Result);
    ASSERT_TRUE(IsBackInCity());
  }
}

TEST_F(StageEndTest, TheChatsKeyLeavesATrialsResultOpen) {
  constexpr int kTrial = 108, kEnter = 0x0D;
  EnterStage(kTrial);
  Seconds(3);
  simulation().FinishStage();
  Seconds(1);
  client.host.Inject(input::KeyInput{kEnter, true});
  Seconds(1);
  EXPECT_TRUE(Shows("战斗胜利"));
}

TEST_F(StageEndTest, AWinOverALostLinkIsWarnedOfAndShowsNoReward) {
  EnterOwn("", kOneMonster);
  client.host.dev.CloseSocket();
  Frames(2);
  EXPECT_TRUE(Shows("成绩将无法保存"));
  BeatAll();
  Seconds(6);
  EXPECT_FALSE(IsOpen(StageFrames::kOptimum) || IsOpen(StageFrames::kEvaluate));
  EXPECT_TRUE(Shows("请重新登录"));
}

TEST_F(StageEndTest, ASilentLinkShowsOneBarAndThenCountsAsLost) {
  EnterOwn("", kOneMonster);
  Seconds(5);
  ASSERT_THAT(Bars(), HasSubstr("3"));
  FallSilent();
  EXPECT_TRUE(FramesUntil([&] { return Bars().find('1') != std::string::npos; }, 11 * 30));
  EXPECT_FALSE(Shows("成绩将无法保存"));
  EXPECT_TRUE(FramesUntil([&] { return Shows("成绩将无法保存"); }, 11 * 30));
}

TEST_F(StageEndTest, OverASilentLinkTheCityComesBackByItself) {
  LogIn();
  FallSilent();
  EXPECT_TRUE(FramesUntil([&] { return attempts == 2; }));
  faults = {};
  Seconds(5);
  EXPECT_THAT(World(), Contains("旅人"));
}

}  // namespace

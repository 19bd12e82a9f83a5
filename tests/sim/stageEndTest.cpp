#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/fighter/fighter.h"
#include "sim/ownStageFixture.h"

namespace {

// Where the server refuses what a stage's end asks of it, or is not there any more.
class StageEndTest : public StageRulesTest {
 protected:
  static constexpr const char* kOneMonster =
      "MonsterInfo = { { Id = 1, AreaX = 900, AreaY = 900 } }";
  static constexpr const char* kDuel =
      R"([900] = own + { StageType = 10, Opponent = { HeroInfo = { Name = "rival", Level = 9 } } })";

  void RefuseOnce(Name request) {
    faults.refuses = [request, left = 1](Name asked) mutable {
      return asked == request && left-- > 0;
    };
  }
  void WinTrial() {
    LogIn();
    Write("maps/102", R"(PlayerAppearInfo = { { AreaX = 1792, AreaY = 1500 } },
      MonsterInfo = { { Id = 1, AreaX = 1792, AreaY = 1700 } })");
    EnterStage(40101);
    BeatAll();
    ASSERT_TRUE(StateHas("result=won"));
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

TEST_F(StageEndTest, ALinkThatBreaksOnTheWayOutLeadsToTheCity) {
  using enum Cable::Faults::Cut;
  LogIn();
  WriteStages("[900] = own + { TimeLimit = 3 }", kOneMonster);
  for (const auto cut : {BeforeServer, BehindServer}) {
    for (const auto from : {stage::LeaveFrom::Stars, stage::LeaveFrom::Failure}) {
      EnterStage(kOwnStage);
      if (from == stage::LeaveFrom::Stars) BeatAll();
      ASSERT_TRUE(StateHas(from == stage::LeaveFrom::Stars ? "result=won" : "result=lost", 700));
      faults.cuts = [cut, isDue = true](Name request) mutable {
        return request == "s_leave_chapterstage"_n && std::exchange(isDue, false) ? cut : None;
      };
      stage::Leave(from);
      ASSERT_TRUE(IsBackInCity());
      Seconds(1);
      EXPECT_FALSE(Shows("重新登录") || Shows("现在不能这样做"));
      EXPECT_THAT(StateLine(), HasSubstr("stage=none"));
      EXPECT_NE(global().BlockWaitting, BLOCKWAIT_ING);
    }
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
  constexpr int kTrial = 40101, kEnter = 0x0D;
  EnterStage(kTrial);
  Seconds(3);
  simulation().FinishStage();
  Seconds(1);
  client.host.Inject(input::KeyInput{kEnter, true});
  Seconds(1);
  EXPECT_TRUE(Shows("战斗结束"));  // nobody has fallen
}

TEST_F(StageEndTest, WhoLeavesBetweenTheLastBlowAndTheResultIsPaid) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70", kOneMonster);
  BeatAll();
  CurBattle()->frames().ShowExitFrame();
  Tap("退出关卡");
  EXPECT_TRUE(StateHas("result=won"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
}

// The fight goes on meanwhile, and nothing is told twice.
TEST_F(StageEndTest, ALinkThatIsLostInAFightIsOpenedAgainBehindIt) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70, TimeLimit = 600", kOneMonster);
  const auto fight = [] {
    return std::tuple(HeroFighter(), HeroFighter()->GetHp(), ObjsOf(ObjKind::Monster));
  };
  const auto before = fight();
  client.host.dev.CloseSocket();
  Frames(2);
  EXPECT_FALSE(Shows("正在连接") || CurBattle()->IsPause());
  Seconds(2);
  EXPECT_EQ(attempts, 2);
  EXPECT_TRUE(fight() == before);
  BeatAll();
  EXPECT_TRUE(StateHas("result=won"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
  stage::Leave(stage::LeaveFrom::Stars);
  ASSERT_TRUE(IsBackInCity());
  Seconds(1);
  EXPECT_THAT(World(), Contains("旅人"));
}

// Its client has heard neither of the money nor of the new level.
TEST_F(StageEndTest, WhatALostAnswerHasBroughtIsTold) {
  LogIn();
  CutAt("c_level_up", true, [] { for_caller().Send("s_wizcmd", {"$level 20"}); });
  EXPECT_TRUE(Shows("战队升级"));
  Tap("点击任意处继续");
  Seconds(3);

  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.AddExp(me.Get("LevelExp"_n) - me.Get("Exp"_n) - 1);
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70, RewardExp = 5", kOneMonster);
  faults.cuts = [isDue = true](Name request) mutable {
    using enum Cable::Faults::Cut;
    return request == "s_finish_stage"_n && std::exchange(isDue, false) ? BehindServer : None;
  };
  BeatAll();
  EXPECT_TRUE(StateHas("result=won"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
  EXPECT_EQ(UserMgr().Hero()->GetLevel(), 21);
  EXPECT_FALSE(Shows("战队升级"));
  stage::Leave(stage::LeaveFrom::Stars);
  ASSERT_TRUE(IsBackInCity());
  Seconds(2);
  EXPECT_TRUE(Shows("战队升级"));
}

TEST_F(StageEndTest, AWinWaitsForALinkThatStaysAway) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70", kOneMonster);
  client.host.link.SetDial([](const std::string&, int) { return nullptr; });
  client.host.dev.CloseSocket();
  Seconds(9);
  EXPECT_TRUE(Shows("战斗可以继续"));
  BeatAll();
  Seconds(17);
  EXPECT_TRUE(Shows("服务器还没有回应"));
  UseCable();
  EXPECT_TRUE(StateHas("result=won", 300));
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 70);
}

TEST_F(StageEndTest, ARevivalIsPaidOnceThoughItsAnswerIsLost) {
  constexpr double kPrice = 20;
  LogIn();
  EnterOwn("RebornTimes = 1", kOneMonster);
  const double gold = UserMgr().Hero()->GetGold();
  CurBattle()->frames().OnHeroDead();
  Seconds(3);
  CutAt("c_hero_reborn", true, [this] {
    Tap("复活 (1/1)");
    for_caller().Send("s_strength_info");  // as it does by itself when stamina has come back
  });
  EXPECT_FALSE(Shows("你倒下了"));
  EXPECT_EQ(UserMgr().Hero()->GetGold(), gold - kPrice);
  EXPECT_EQ(practiceServer().Find(UserMgr().HEROUID)->Get("Gold"), gold - kPrice);
}

TEST_F(StageEndTest, ACardIsPaidOnceThoughItsAnswerIsLost) {
  using enum Cable::Faults::Cut;
  WinTrial();
  const double gold = UserMgr().Hero()->GetGold();
  faults.cuts = [isDue = true](Name request) mutable {
    return request == "s_trial_diamond_card" && std::exchange(isDue, false) ? BehindServer : None;
  };
  Seconds(0.5);
  Tap("？");
  Seconds(0.5);
  Tap("确定");
  Seconds(3);
  EXPECT_TRUE(Shows("战斗胜利") && !Shows("？"));
  const clsStageMgr::Settlement& told = stage::InstMgr().settlement;
  const Reward bought(told.cards[told.SoldPos]);
  const double found = bought.item == ItemRow::kDiamonds ? bought.Amount : 0;
  EXPECT_EQ(practiceServer().Find(UserMgr().HEROUID)->Get("Gold"), gold - 20 + found);
}

TEST_F(StageEndTest, ACardIsBoughtThoughItsWindowHasGone) {
  WinTrial();
  Seconds(0.5);
  Tap("？");
  Seconds(0.5);
  uiMgr().Release("SettlementView1");
  Tap("确定");
  Seconds(1);
  EXPECT_TRUE(stage::InstMgr().settlement.SoldPos);
}

TEST_F(StageEndTest, ASilentLinkShowsOneBarUntilAnotherIsThere) {
  EnterOwn("", kOneMonster);
  Seconds(5);
  ASSERT_THAT(Bars(), HasSubstr("3"));
  FallSilent();
  const auto hasBars = [&](char count) { return Bars().find(count) != std::string::npos; };
  EXPECT_TRUE(FramesUntil([&] { return hasBars('1'); }, 11 * 30));
  BeatAll();  // its report goes into the void
  EXPECT_TRUE(FramesUntil([&] { return attempts == 2; }, 11 * 30));
  EXPECT_TRUE(hasBars('1'));
  faults = {};
  EXPECT_TRUE(StateHas("result=won", 11 * 30));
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

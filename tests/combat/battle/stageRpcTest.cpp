#include <limits>
#include <numbers>

#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stageFrames.h"
#include "feature/play/nest.h"
#include "link/gameFixture.h"
#include "screen/view/settingDataMgr.h"

namespace {

// Online, in a stage that the test's server runs.
class StageRpcTest : public GameTest {
 protected:
  // Stage N has the type N; the stages from 101 on have the columns given.
  void EnterBattle(const Lines& columns = {}) {
    std::string rows;
    const auto add = [&](std::size_t id, const std::string& more) {
      rows += "[" + std::to_string(id) + "] = { Name = \"s\", SrcIds = { 100 }, " + more + " },";
    };
    for (int type = 1; type < kStageTypes; ++type) add(type, "StageType = " + std::to_string(type));
    for (std::size_t i = 0; i < columns.size(); ++i) add(101 + i, columns[i]);
    Write("stage/stage_cfg",
          "PeakAttrCfg = { { Msic = { Atk = 77 } } }, BaseStageCfg = {" + rows + "}");
    LogIn();
    Enter(100);
  }
  void Begin(int StageId, int Drama = 0) {
    Say("c_stage_enter", {StageId, ++runs, 1, 500, Drama, 0});
    Say("c_peak_attr", {kHero, StageId, Table()});
    Sent();
  }
  // The requests since the last look, which the server refuses.
  std::string Refused() {
    Frames(2);
    std::string sent;
    for (const std::string& line : Sent()) sent += line;
    Say("c_feedback_message", {0});
    return sent;
  }
  static bool IsOpen(StageFrames::Slot slot) { return CurBattle()->frames().Get(slot); }

  int runs = 0;
};

TEST_F(StageRpcTest, EachTypeIsLeftByItsOwnRequestOnceUntilItIsAnswered) {
  const std::string C = "s_leave_chapterstage # ", nest = "s_leave_neststage";
  const Lines chapter{C + "1", C + "0", C + "0", C + "1", C + "0"};
  const auto all = [](const std::string& request) { return Lines(5, request); };
  const auto exitOnly = [&](const std::string& request) {
    return Lines{request, C + "0", C + "0", C + "1", C + "0"};
  };
  const std::string trial = "s_leave_trialstage #", onHook = "s_leave_onhookstage";
  const std::map<int, Lines> special{
      {STAGE_TRIAL_TYPE, {trial, trial, trial, trial, C + "0"}},
      {STAGE_ONHOOK_TYPE, {"", onHook, onHook, onHook, onHook}},
      {STAGE_BONUS_TYPE, {C + "1", nest, C + "0", C + "1", nest}},
      {STAGE_MONSTERNEST_TYPE, exitOnly(nest)},
      {STAGE_EXPEDITION_TYPE, all("s_leave_expedition_stage")},
      {STAGE_ADVENTURE_TYPE, all("s_leave_adventure_stage")},
      {STAGE_ACTIVITY_TYPE, all("s_leave_christmas_stage")},
      {STAGE_LUCKY_TYPE, exitOnly("s_leave_lucky_stage")},
      {STAGE_ARENA_TYPE, exitOnly("s_arena_fight_end # 7 0")},
      {STAGE_EXPLORE_FIGHT_TYPE, exitOnly("s_explore_fight_end 0 0 0")},
      {STAGE_GUILD_PVP_TYPE, exitOnly("s_guild_pvp_fight_end # 7 0 {}")},
      {STAGE_SYNC_ARENA_TYPE, exitOnly("s_pvp_quit 7")},
      {STAGE_ZHENYING_PVP_TYPE, all("s_leave_stage #")}};
  using enum stage::LeaveFrom;
  uiMgr().Offer<clsComp2D>("OnHookSettlementView");
  EnterBattle();
  for (int type = 1; type < kStageTypes; ++type) {
    Begin(type);
    auto expected = (special.contains(type) ? special.at(type) : chapter).begin();
    for (const stage::LeaveFrom from : {Exit, Stars, Failure, Growth, Revive}) {
      std::string request = *expected++;
      if (const auto id = request.find('#'); id != request.npos) {
        request.replace(id, 1, std::to_string(type));
      }
      stage::Leave(from);
      if (type != STAGE_SYNC_ARENA_TYPE) stage::Leave(from);
      EXPECT_THAT(Refused(), testing::EndsWith(request)) << "type " << type;
      EXPECT_THAT(Sent(), IsEmpty()) << "type " << type;
    }
  }
}

TEST_F(StageRpcTest, AnyStageMayLeadBackIntoAChapterOfTheStory) {
  EnterBattle();
  for (const StageType type : {STAGE_NORMAL_TYPE, STAGE_TRIAL_TYPE, STAGE_ACTIVITY_TYPE}) {
    Begin(type);
    stage::Leave(stage::LeaveFrom::Exit);
    Frames(2);
    EXPECT_NE(global().BlockWaitting, BLOCKWAIT_OK) << +type;
    Say("c_enter_mini_city", {0, 1});
    EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_OK) << +type;
  }
}

TEST_F(StageRpcTest, AResultOpensWhatTheTypeCallsFor) {
  const struct {
    StageType type;
    int Result;
    std::string follows;
  } cases[] = {{STAGE_NORMAL_TYPE, 0, "stars"},
               {STAGE_NORMAL_TYPE, 2, "failure"},
               {STAGE_TRIAL_TYPE, 0, "SettlementView1"},
               {STAGE_TRIAL_TYPE, 1, "failure"},
               {STAGE_ONHOOK_TYPE, 1, "OnHookSettlementView"},
               {STAGE_MONSTERNEST_TYPE, 0, ""},
               {STAGE_ZHENYING_PVE_TYPE, 0, "s_leave_chapterstage 21 1"},
               {STAGE_ZHENYING_PVP_TYPE, 1, "s_leave_stage 22"}};
  for (const Name view : {"SettlementView1", "OnHookSettlementView"})
    uiMgr().Offer<clsComp2D>(view);
  EnterBattle();
  for (const auto& [type, Result, follows] : cases) {
    uiMgr().CloseAllUi();
    Enter(100);
    Begin(type);
    Say("c_result_stage", {+type, Result, 30, 0});
    EXPECT_EQ(Refused() + uiMgr().GetCurUiName().Str() +
                  (IsOpen(StageFrames::kOptimum) ? "stars" : "") +
                  (IsOpen(StageFrames::kPassFail) ? "failure" : ""),
              follows);
    EXPECT_EQ(stage::InstMgr().run.end.IsWon(), Result == 0);
  }
}

TEST_F(StageRpcTest, ARunKeepsItsCountsOverAReentryAndTheNextBeginsAnew) {
  EnterBattle();
  Begin(STAGE_STORY_TYPE, 10102);
  const StageRun& run = stage::InstMgr().run;
  Say("c_stage_progress_Info", {-1, Table::List({Table{{"Uid", 8}, {"Damage", 70}}}), Table(), 2});
  Say("c_stage_enter", {+STAGE_STORY_TYPE, runs, 1, 900, 0, 1});
  EXPECT_EQ(run.CombatStat.at(8).HurtSum, 70);
  EXPECT_EQ(run.RebornTimes, 2);
  Say("c_stage_progress_Info", {-1, Table(), Table(), std::numeric_limits<int>::min()});
  EXPECT_EQ(run.RebornTimes, 2);
  EXPECT_EQ(run.CurrentTime, 500);
  EXPECT_THAT(Sent(), IsEmpty());

  Say("c_star_num", {+STAGE_STORY_TYPE, 2, Table::List({1, 3}), 40});
  Say("c_result_stage", {+STAGE_STORY_TYPE, 0, 30, 0});
  EXPECT_EQ(run.Stars, 2);
  EXPECT_EQ(Refused(), "s_finish_drama 1 10102");

  Begin(STAGE_STORY_TYPE);
  EXPECT_TRUE(run.CombatStat.empty() && run.Condition.empty());
  EXPECT_EQ(run.Stars + run.RebornTimes, 0);

  Say("c_stage_enter", {999, 77, 1, 0, 0, 0});
  EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
  EXPECT_EQ(stage::InstMgr().GetStageUid(), runs);
}

TEST_F(StageRpcTest, TheRowSetsWorldAndCamera) {
  EnterBattle(
      {"CameraInfo = { { 800, 500, 90, 1 } }, HideGroupIdList = { 0, 5, 32 }, "
       "TerrainIds = { 3, 16 }",
       "CameraInfo = { { 800, 500, 90 } }, CameraFree = true, CameraInfo2 = { 50, 80 }",
       "CameraInfo = { { 800, 500, 90 } }, StageType = 10"});
  const clsCombatScene& battle = *CurBattle();
  const auto framing = [&] {
    return Vec3{battle.GetCameraDistance(), battle.GetCameraHeight(), battle.GetCameraRadian()};
  };
  Begin(101);
  EXPECT_EQ(host().world.shown.groups, ~(1u << 5));
  EXPECT_EQ(host().world.shown.terrainChunks, 1u << 3);
  EXPECT_EQ(framing(), (Vec3{800, 500, std::numbers::pi / 2}));
  EXPECT_DOUBLE_EQ(battle.m_Camera3DArgs.distance, 560);
  EXPECT_TRUE(battle.m_IsCameraFixed && host().camera.locked);
  Say("c_stage_leave", {101});
  EXPECT_FALSE(host().camera.locked);

  settingDataMgr().SettingData.SetCameraFree(true);
  Begin(102);
  EXPECT_EQ(framing(), (Vec3{400, 400, std::numbers::pi / 2}));
  EXPECT_FALSE(battle.m_IsCameraFixed);

  Begin(103);
  EXPECT_EQ(host().camera.Eye(), (Vec3{800, 500, 90}));
  EXPECT_EQ(host().camera.Target(), (Vec3{100, 100, 100}));
}

TEST_F(StageRpcTest, TheServersAttributesCountOnlyWhereTheStageHasASetOfItsOwn) {
  EnterBattle({"", "PeakAttr = 1"});
  const Table told = Table::List({Table{{"key", "MaxHp"}, {"value", "4321"}}});
  Say("c_peak_attr", {kHero, 101, told});
  EXPECT_NE(global().Hero->GetByName("MaxHp"), 4321);
  Say("c_peak_attr", {kHero, 102, told});
  EXPECT_EQ(global().Hero->GetByName("Atk"), 77);
  EXPECT_EQ(global().Hero->GetHp(), 4321);
}

TEST_F(StageRpcTest, ListsAndCountsAreKeptForTheViews) {
  EnterBattle({"DayTimes = 4"});
  clsStageRecords& records = StageRecords();
  const Table none;
  Say("c_chapterstage_list",
      {Table::List({101, 1}), Table::List({1}), Table::List({2}), none, none});
  Say("c_chapterstage_reset", {101, 1});
  EXPECT_EQ(records.stages.size(), 2u);
  EXPECT_EQ(records.stages[101].Score, 2);
  EXPECT_EQ(records.stages[101].LeftTimes, 4);

  const Table trial{{"TrialId", 401}, {"Times", 2}, {"BuyTimes", 1}};
  Say("c_trialstage_list", {none, none, none, none, Table::List({trial})});
  Say("c_trialstage_buy", {401, 2});
  EXPECT_EQ(records.trials[401].Times, 3);
  Say("c_end_trialstage", {4, "0.456", 0});
  EXPECT_EQ(stage::InstMgr().Rate, "0.5");

  for (const bool isNews : {false, true}) {
    Say("c_nest_refresh", {0, 60});
    Frames(3);
    EXPECT_EQ(std::ranges::count(host().audio.Sounds(), "ui/nest_refresh"_n, &Audio::Sound::event),
              isNews);
  }
  Hear(UserMgr(), {"c_nest_return_refresh_time"});
  Say("c_nest_return_refresh_time", {1, 60, 20});
  EXPECT_EQ(nest().Get().FreshNeedGlod, 20);
  EXPECT_THAT(Heard(), ElementsAre("c_nest_return_refresh_time 1 60 20"));

  ClearClientData();
  EXPECT_TRUE(records.stages.empty() && nest().Get().FreshNeedGlod == 0);
}

}  // namespace

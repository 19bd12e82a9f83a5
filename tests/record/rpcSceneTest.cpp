#include "record/rpcFixture.h"
#include "record/services.h"
#include "screen/render/audio.h"
#include "screen/view/views.h"

namespace {

class RpcSceneTest : public RpcTest {
 protected:
  static constexpr int kLobby = 6, kBoard = 7;

  RpcSceneTest() {
    Write("map_res_cfg", R"(
      make place(type) = { SceneType = type, MapFile = "maps/gate" }
      [2] = place("同步竞技场"), [3] = place("异步竞技场"), [4] = place("公会刺探副本"),
      [5] = place("阵营PVP场景"), [6] = place("阵营战场场景"), [7] = place("午夜探险战斗场景"),
      [166] = place("关卡场景"), [10001] = place("城镇场景"))");
    Write("stage/stage_drama_cfg", R"(
      DramaGroup = { { ChapterId = 1, Dramas = { 11, 12 } }, { ChapterId = 2, Dramas = { 21 } } },
      BaseDramaCfg = { [11] = { SrcId = 10001, X = 600, Y = 700 }, [21] = { SrcId = 166 } })");
    for (const Name view : {"ArmingView", "TeamView", "FactionSignUpView"}) {
      uiMgr().Offer<clsComp2D>(view);
    }
    Play(kCity);
  }

  // The kind of the scene and its arguments, once it has loaded.
  std::string Shown() {
    FinishLoading();
    return static_cast<clsNotingScene*>(Cur3DScene())->shownWith;
  }
  bool IsSpeedingUp() {
    const Render::Stage* const stage = client.host.render.FindStage("camera_speedup");
    return stage && stage->active;
  }
  void WaitForTheDoor() {
    for (int frame = 0; !loading().IsLoading() && frame < 300; ++frame) Frames();
  }
};

TEST_F(RpcSceneTest, TheTypeOfAPlaceChoosesTheScene) {
  const std::pair<int, const char*> cases[] = {
      {kStage, "CombatScene 166 600 700 0 关卡场景"},
      {2, "CombatScene 2 "},
      {3, "CombatScene 3 "},
      {4, "CombatScene 4 "},
      {5, "CombatScene 5 "},
      {kLobby, "CampScene 6 600 700 0"},
      {kBoard, "ExplorePlayScene 7 600 700 0"},
      {kCity, "MainScene 10001 600 700 0 城镇场景"},
  };
  Hear(UserMgr(), {"RequestTaskData"});
  for (const auto& [SceneId, shown] : cases) {
    Say("c_enter_place", {500 + SceneId, 600, 700, SceneId, 0});
    EXPECT_THAT(Shown(), testing::StartsWith(shown));
    EXPECT_EQ(Cur3DScene()->GetSceneUid(), 500 + SceneId);
    EXPECT_EQ(Heard().size(), SceneId == kCity ? 1u : 0u);
  }
  Say("c_enter_place", {9, 600, 700, kStage, 1});
  FinishLoading();
  EXPECT_TRUE(global().IsLocalMode);
}

TEST_F(RpcSceneTest, ThePresentPlaceChangesNothingAndAnUnknownOneOnlyResets) {
  const Value present = Cur3DScene()->GetSceneUid();
  Hear(UserMgr(), {"ClearPopupFrame"});
  global().Neighborr[Neighbours::vip].Set(8, 1001);
  audio().SetStopPlayHitSound(true);
  Say("c_enter_place", {present, 600, 700, kCity, 0});
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_EQ(global().Neighborr.Acount(), 1u);

  Say("c_enter_place", {50, 600, 700, 404, 0});
  EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no row 404 in setting/map_res_cfg"));
  EXPECT_THAT(Heard(), ElementsAre("ClearPopupFrame"));
  EXPECT_EQ(global().Neighborr.Acount(), 0u);
  EXPECT_FALSE(audio().GetStopPlayHitSound());
  EXPECT_EQ(Cur3DScene()->GetSceneUid(), present);
  EXPECT_FALSE(loading().IsLoading());

  Say("c_enter_place", {50, 600, 700, kCity, 0});
  EXPECT_TRUE(loading().IsLoading()) << "another line of the same city";
}

TEST_F(RpcSceneTest, OfPlacesNamedInOneBreathTheLastCounts) {
  for (const int SceneId : {kStage, kLobby, kCity, kCity, 2}) {
    server.Send("c_enter_place", {500 + SceneId, 600, 700, SceneId, 0});
  }
  Frames();
  EXPECT_THAT(Shown(), testing::StartsWith("CombatScene 2 "));
  EXPECT_EQ(Cur3DScene()->GetSceneUid(), 502);
  Say("c_stage_set_lv", {5});
  EXPECT_EQ(global().GMMissionLv, 5) << "messages flow again";
}

TEST_F(RpcSceneTest, ABattleClosesTheTeamViewAndTheCityKeepsItsCameraAngle) {
  Hear(UserMgr(), {"ShowFightConfirmPanel"});
  Cur3DScene()->SetCamera({}, {}, 1.25);
  ShowTeamView();
  Enter(kStage);
  EXPECT_FALSE(uiMgr().IsUiShow("TeamView"));
  EXPECT_EQ(Heard().size(), 1u);
  Enter(2);
  Enter(kCity);
  EXPECT_EQ(Cur3DScene()->GetCameraRadian(), 1.25);
}

TEST_F(RpcSceneTest, SwitchesBetweenBattlesAndTheStoryAreSeamless) {
  constexpr int kStory = 0;
  const struct {
    int to;
    bool isSeamless, speedsUp;
  } steps[] = {{kStory, false, false}, {kStage, true, true},  {2, true, false},
               {kStory, true, true},   {kCity, false, false}, {kStage, false, false},
               {kLobby, false, false}, {kBoard, true, false}};
  int number = 100;
  for (const auto& step : steps) {
    SCOPED_TRACE(++number);
    global().IS_SHOW_LOADING = !step.isSeamless;
    step.to == kStory ? Say("c_enter_mini_city_gm", {1, 11})
                      : Say("c_enter_place", {number, 600, 700, step.to, 0});
    EXPECT_EQ(global().IS_SHOW_LOADING, step.isSeamless);
    EXPECT_EQ(IsSpeedingUp(), step.speedsUp);
    FinishLoading();
    Say("c_create_player_ver", {kHero, 600, 700, 1, 2, "近战", 1});  // which ends the speed-up
  }
}

TEST_F(RpcSceneTest, FromTheArmingViewABattleBeginsBehindTheCabinDoor) {
  ShowArmingView();
  server.Send("c_enter_place", {50, 600, 700, kStage, 0});
  Say("c_create_player_ver", {kHero, 600, 700, 1, 2, "近战", 1});
  EXPECT_TRUE(Sounds("ui/cabin_door"));
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_TRUE(uiMgr().IsUiShow("ArmingView"));

  WaitForTheDoor();
  EXPECT_FALSE(uiMgr().IsUiShow("ArmingView"));
  EXPECT_EQ(Shown(), "CombatScene 166 600 700 0 关卡场景");
  EXPECT_EQ(Cur3DScene()->GetSceneUid(), 50);
  EXPECT_TRUE(FindSceneObj(kHero)) << "what came meanwhile was held back";
  EXPECT_FALSE(global().CLOSE_LOADING_TYPE);
}

TEST_F(RpcSceneTest, WithoutASceneThereIsNoDoorToWaitFor) {
  sceneMgr().DestroyAll();
  global().CLOSE_LOADING_TYPE = true;
  Say("c_enter_place", {50, 600, 700, kStage, 0});
  EXPECT_TRUE(sceneMgr().IsCombatScene());
}

TEST_F(RpcSceneTest, TheFactionLobbyIsOnlyTaggedWhenItShowsAlready) {
  ShowFactionSignUpView();
  Enter(kLobby);
  EXPECT_FALSE(uiMgr().IsUiShow("FactionSignUpView"));
  Say("c_enter_place", {50, 600, 700, kLobby, 0});
  EXPECT_EQ(Cur3DScene()->GetSceneUid(), 50);
  EXPECT_TRUE(FindSceneObj(kHero));
}

// ---- The mini-city

TEST_F(RpcSceneTest, TheMiniCityIsWhereTheChaptersFirstCutScenePlays) {
  Say("c_enter_mini_city", {1, 1});
  EXPECT_THAT(Sent(), ElementsAre("s_get_sync_attr 7"));
  EXPECT_EQ(Shown(), "MiniScene 10001 600 700 1 城镇场景");
  Say("c_peak_attr", {kHero});
  EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_OK);

  Hear(UserMgr(), {"ClearPopupFrame", "RequestTaskData"});
  Say("c_leave_mini_city", {0, kCity, 800, 900});
  EXPECT_EQ(Shown(), "MainScene 10001 800 900 nil 城镇场景");
  EXPECT_FALSE(global().IsLocalMode);
  EXPECT_THAT(Heard(), ElementsAre("ClearPopupFrame", "RequestTaskData"));
}

TEST_F(RpcSceneTest, ADeveloperNamesTheCutSceneAndTheDoorClosesWithoutItsSound) {
  ShowArmingView();
  Say("c_enter_mini_city_gm", {2, 21});
  EXPECT_FALSE(Sounds("ui/cabin_door"));
  EXPECT_TRUE(sceneMgr().IsMainScene());
  WaitForTheDoor();
  EXPECT_EQ(Shown(), "MiniScene 166 10 10 1 关卡场景 2 21");
  EXPECT_THAT(Sent(), Not(Contains(HasSubstr("s_get_sync_attr"))));
}

TEST_F(RpcSceneTest, ARefusedOrUnknownMiniCityChangesNothing) {
  Hear(UserMgr(), {"ClearPopupFrame"});
  Say("c_enter_mini_city", {0, 1});
  Say("c_enter_mini_city", {1, 404});
  Say("c_enter_mini_city_gm", {404, 11});
  EXPECT_THAT(Sent(), IsEmpty());
  Say("c_leave_mini_city", {1, 404, 600, 700});
  EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
  EXPECT_TRUE(FindSceneObj(kHero));
  EXPECT_THAT(Heard(), IsEmpty());
}

// ---- Others

TEST_F(RpcSceneTest, AReplacedMapFileHoldsUntilTheNextList) {
  Say("c_scene_replace_source",
      {List({Table{{"scene_id", kStage}, {"source_path", "maps/town"}}})});
  Enter(kStage);
  EXPECT_EQ(client.host.world.Grid().Width(), 64);
  Say("c_scene_replace_source", {Table()});
  Enter(kStage);
  EXPECT_EQ(client.host.world.Grid().Width(), 56);
}

TEST_F(RpcSceneTest, InBattleARevivalIsCountedAndProtectedOnlyForTheHero) {
  struct Stages : StageService {
    void CountReborn(bool IsGold) override { Note("CountReborn", {IsGold}); }
  };
  Provide<StageService, Stages>();
  Say("c_hero_reborn", {1, kStage, kHero, 0});
  EXPECT_THAT(Noted(), IsEmpty());
  Play(kStage);
  Say("c_hero_reborn", {0, kStage, kHero, 0});
  Say("c_hero_reborn", {1, kStage, 8, 0});
  EXPECT_THAT(Noted(), ElementsAre("RebornPlayer 8 false", "ResumeAllAi"));
  EXPECT_THAT(Sent(), IsEmpty());

  Say("c_hero_reborn", {1, kStage, kHero, 2});
  EXPECT_THAT(Noted(), ElementsAre("CountReborn true", "RebornPlayer 7 true", "ResumeAllAi"));
  EXPECT_THAT(Sent(), ElementsAre(testing::ContainsRegex("s_add_buff 7 1043 .*7.*Player")));
}

TEST_F(RpcSceneTest, InLocalPlayTheSimulationHearsOfARevival) {
  struct Simulation : SceneVM {
    void Answer(Name request, const Args&) override { Note(request); }
    void SetReborn() override { Note("SetReborn"); }
  };
  Play(kStage);
  Provide<SceneVM, Simulation>();
  global().IsLocalMode = true;
  Say("c_hero_reborn", {1, kStage, kHero, 0});
  EXPECT_THAT(Noted(),
              ElementsAre("RebornPlayer 7 false", "s_add_buff", "ResumeAllAi", "SetReborn"));
  EXPECT_THAT(Sent(), IsEmpty());
}

}  // namespace

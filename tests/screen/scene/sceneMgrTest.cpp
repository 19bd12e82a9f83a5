/*
 * Checks how scenes follow one another: which are kept or destroyed, in what order their steps
 * run, and what goes along to the next scene. Most tests switch with Show and compare the list of
 * steps, calling Life first to drop those that do not matter. Others look at what scenes share,
 * such as the renderer, the wait overlay and the messages to the server.
 */
#include "screen/scene/sceneFixture.h"
#include "screen/view/blockWait.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DJoystick.h"

namespace {

// The city is hidden and, when it returns, loaded without a second create. The combat scene is
// destroyed on leaving, before the city loads.
TEST_F(ScenesTest, OnlyTheMainCityStaysWhenItIsLeft) {
  Show("MainScene", 1);
  EXPECT_THAT(Life(), ElementsAre("MainScene create", "MainScene load after ", "MainScene show"));
  Show("CombatScene", 2);
  EXPECT_THAT(Life(), ElementsAre("MainScene hide", "CombatScene create",
                                  "CombatScene load after MainScene", "CombatScene show"));
  Show("MainScene", 1);
  EXPECT_THAT(Life(), ElementsAre("CombatScene hide", "CombatScene destroy", "CombatScene hide",
                                  "MainScene load after CombatScene", "MainScene show"));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(ScenesTest, ShownAgainASceneIsKeptAndSomeNeedNoLoadingScreen) {
  Show("CombatScene", 2);
  Show("MiniScene", 1);
  Life();
  Show("MiniScene", 2);
  // A mini city shown again goes without the loading step, while a combat scene below passes
  // through it; neither is destroyed.
  EXPECT_THAT(Life(), ElementsAre("MiniScene hide", "MiniScene show"));
  Show("CombatScene", 2);
  Life();
  Show("CombatScene", 3);
  EXPECT_THAT(Life(),
              ElementsAre("CombatScene hide", "CombatScene load after ", "CombatScene show"));
}

// A switch within the mini city gets ready in the background and is done within a second. Leaving
// it halfway must end that state at once, or the client would go on waiting for a scene that is
// gone.
TEST_F(ScenesTest, ASceneThatGetsReadyWithoutAScreenMayBeLeftMeanwhile) {
  Show("MiniScene", 1);
  Show("MiniScene", 2);
  EXPECT_TRUE(PreloadMgr().GetLoadingStatus());
  Seconds(1);
  EXPECT_FALSE(PreloadMgr().GetLoadingStatus());
  Show("MiniScene", 1);
  Show("CombatScene", 2);
  EXPECT_FALSE(PreloadMgr().GetLoadingStatus());
  EXPECT_FALSE(global().ProtocolCallBackWaitting);
}

TEST_F(ScenesTest, CityAfterTheMiniCityShowsTheSweepList) {
  Show("MiniScene", 1);
  Life();
  Show("MainScene", 1);
  EXPECT_EQ(Life().back(), "MainScene sweep list");
}

TEST_F(ScenesTest, RendererAndViewsFollowTheKindOfScene) {
  Render& render = client.host.render;
  const auto state = [&](Name kind) {
    Show(kind, 2);
    return std::vector<bool>{render.clipByHeroDistance, render.FindStage("main")->active,
                             uiMgr().IsStageActiveFlag};
  };
  EXPECT_THAT(state("CombatScene"), ElementsAre(true, true, false));
  EXPECT_THAT(state("MiniScene"), ElementsAre(false, true, true));
  EXPECT_THAT(state("MainScene"), ElementsAre(true, true, true));
}

TEST_F(ScenesTest, LoginViewGoesWithTheFirstScene) {
  ShowLoginEnterView();
  Show("MainScene", 1);
  EXPECT_TRUE(uiMgr().GetCurUiName().Empty());
}

TEST_F(ScenesTest, WidgetsGoOnLayersOfTheCurrentScene) {
  const Hold<Node> widget = resMgr().CreatePanel();
  // Without a current scene there is no layer to take the widget, and it stays without a parent.
  sceneMgr().AddView(widget);
  EXPECT_FALSE(widget->GetParent());
  const TestScene& scene = Show("MainScene", 1);
  sceneMgr().AddView(widget);
  EXPECT_EQ(widget->GetParent(), scene.GetUiLayer("View"));
  EXPECT_EQ(ErrorOf([&] { sceneMgr().AddView(widget, "ROOF"); }),
            "图层不存在:sceneMgr:AddViewROOF");
}

// The overlay has to move to the new scene's layer before the old one goes, and a wait that was
// showing must not cover the next scene.
TEST_F(ScenesTest, OneWaitOverlayServesAllScenes) {
  Show("MainScene", 1);
  const Ref<clsBlockWait> overlay = global().InstBlockWait;
  overlay->SetVisible(true);
  const TestScene& scene = Show("CombatScene", 2);
  EXPECT_EQ(global().InstBlockWait, overlay);
  EXPECT_EQ(overlay->GetParent(), scene.GetUiLayer("MODE"));
  EXPECT_FALSE(overlay->IsVisible());
}

TEST_F(ScenesTest, AllScenesCanBeReleased) {
  Show("MainScene", 1);
  Show("CombatScene", 2);
  const Ref<Node> root = sceneMgr().GetCurScene()->GetUiParent();
  sceneMgr().DestroyAll();
  // The nodes are looked at after a frame has passed, which gives the release time to finish.
  Frames();
  EXPECT_FALSE(root);
  EXPECT_FALSE(sceneMgr().GetCurScene());
  EXPECT_FALSE(sceneMgr().IsMainScene());
  Life();
  Show("MainScene", 1);
  EXPECT_EQ(Life().front(), "MainScene create");
}

// Loading ends twice here, once inside Show and once by the direct call, so the message and the
// clearing come twice. Frames are counted once in 1.1 seconds and not twice, so the second end
// must not add a second counter.
TEST_F(ScenesTest, EndOfLoadingIsToldAndCountsFramesInBattle) {
  struct Stat : StatService {
    void ClearFpsInfo() override { ++cleared; }
    void CountFpsInfo() override { ++counted; }
    int cleared = 0, counted = 0;
  };
  Stat& stat = client.Add<Stat>();
  client.Provide<StatService>(stat);
  Listen({{"s_enter_place_end", Table()}});
  TestScene& scene = Show("CombatScene", 2);
  scene.HideLoading();
  Seconds(1.1);
  EXPECT_THAT(sent, ElementsAre("s_enter_place_end", "s_enter_place_end"));
  EXPECT_EQ(stat.cleared, 2);
  EXPECT_EQ(stat.counted, 1);

  Show("MainScene", 1);
  sent.clear();
  // The combat scene has been left by now, and its late end of loading must not be reported for
  // the city.
  scene.HideLoading();  // too late
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(ScenesTest, TapsAreIgnoredForAMoment) {
  const Hold<Button> button = resMgr().CreateButton("全透明按钮");
  int clicks = 0;
  button->SetPosition(900, 300);
  button->On(UiEvent::OnLButtonUp, [&] { ++clicks; });
  Show("MainScene", 1).GetUiLayer("UI")->AddChild(button);
  Tap(900, 300);
  EXPECT_EQ(clicks, 0);
  // After this wait both taps count, even in quick succession; the block belongs to the switch and
  // not to the button.
  Seconds(0.3);
  Tap(900, 300);
  Tap(900, 300);
  EXPECT_EQ(clicks, 2);
}

// The failure is noted and the switch goes on; otherwise a broken scene could not be left any
// more.
TEST_F(ScenesTest, ASceneThatFailsToHideIsLeftAllTheSame) {
  struct Stuck : TestScene {
    void OnHide() override { Fail("stuck"); }
  };
  auto stuck = std::make_unique<Stuck>();
  stuck->life = &life;
  sceneMgr().Offer("CombatScene", std::move(stuck));
  Show("CombatScene", 2);
  Show("MainScene", 1);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_THAT(errors, testing::Contains("stuck"));
}

class WideSceneTest : public ScenesTest {
 protected:
  // A 16:9 picture is 1920 wide at this height, which leaves 240 on either side. The touch at 200
  // starts on the left bar, so moving it must not push the stick.
  WideSceneTest() : ScenesTest({2400, 1080}) {}
};

TEST_F(WideSceneTest, ATouchOnABarDoesNotSteer) {
  const Ref<clsComp2DJoystick> stick = Show("CombatScene", 2).GetJoystick();
  Down(200, 850);
  Move(100, 700);
  EXPECT_EQ(stick->GetDirRadius(), 0);
}

}  // namespace

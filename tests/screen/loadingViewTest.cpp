/*
 * Loads scenes behind the loading screen and checks what it shows, what it warms up and when it
 * gives way to the scene. Server messages that arrive during loading are held, then handled in
 * their order, one a frame, after the scene's entries. The tests step the client frame by frame
 * and compare the handled step numbers, the bar and the errors. The later tests cover the handover
 * to the scene, the cabin door that hides a switch, and failures that must not leave the client
 * stuck.
 */
#include "screen/loadingFixture.h"

namespace {

using Type = PreLoadResEntry::Type;
using Entries = std::vector<PreLoadResEntry>;

const PreLoadResEntry kQuick{Type::Effect, 1};  // takes its frame and does nothing

TEST_F(LoadingTest, ABurstArrivesInOrderOneAFrame) {
  onStep = [this](int step) {
    if (step == 1) Load("CombatScene", 1);
    // These ten are sent while older messages are still held, so they must not overtake them. They
    // are all handled in the single frame after step 1000.
    if (step == 500) Send(1001, 1010);
  };
  Send(1, 1000);
  Frames(3);  // the first message leads to the scene, which is shown in the frame after
  for (int step = 2; step <= 1000; ++step) {
    EXPECT_EQ(steps, Count(1, step));
    Frames();
  }
  EXPECT_EQ(steps, Count(1, 1010));
}

TEST_F(LoadingTest, TheBarFollowsTheWork) {
  const struct {
    std::optional<Entries> entries;
    int messages;
    std::vector<double> bar;
  } cases[] = {
      {{}, 0, {40, 100}},
      {{}, 3, {40, 47, 54, 100}},
      {Entries(), 0, {40, 80, 100}},
      {Entries(), 3, {40, 80, 87, 94, 100}},
      {Entries(3, kQuick), 1, {40, 53.33, 66.67, 80, 100}},
  };
  // Entries share the stretch from 40 to 80: three of them add 13.33 each. Messages share 20 in
  // whole steps, so three add 7 each (20 / 3 = 6.67), giving 80, 87, 94, and the last one goes
  // straight to 100. Without a list the messages count on from 40 instead, giving 47 and 54.
  for (const auto& [entries, messages, bar] : cases) {
    Load("CombatScene", 1).entries = entries;
    for (int i = 0; i < messages; ++i) serverMessages().Deliver("c_step", {i});
    EXPECT_EQ(BarValues("Progress1"), bar);
  }
}

TEST_F(LoadingTest, TheGlintSitsWhereTheBarEnds) {
  Load("CombatScene", 1).entries = Entries();
  const Ref<Node> glint = ui->GetCompsByName("FlashNode");
  EXPECT_FALSE(glint->IsVisible());
  Frames();
  EXPECT_TRUE(glint->IsVisible());
  // The bar stands at 40 after one frame, so the glint sits at 934 * 0.4 + 8 = 381.6. It is hidden
  // before that frame.
  EXPECT_EQ(glint->GetPosition(), (Vec2{934 * 0.4 + 8, 0}));
}

TEST_F(LoadingTest, TheRemarkShowsOnTheFirstScreenOnly) {
  for (const bool isFirst : {true, false}) {
    Load("CombatScene", 1);
    EXPECT_EQ(ui->GetCompsByName("RemindLab")->IsVisible(), isFirst);
    EXPECT_NE(TextOf("TipLab"), "");
  }
}

TEST_F(LoadingTest, MessagesWithoutAHandlerAreNotHeld) {
  struct Messages : ServerMessages {
    // Records the message instead of handling it, so the order of arrival can be read from the
    // list.
    void RecievePto(Name message, const Args&) override { received.push_back(message.Str()); }
    std::vector<std::string> received;
  };
  Messages& messages = client.Add<Messages>();
  client.Provide<ServerMessages>(messages);
  Load("CombatScene", 1);
  messages.Deliver("c_step", {1});
  // A message without a handler goes through at once, ahead of the held c_step that was delivered
  // before it. The log tells the two apart by their brackets.
  messages.DeliverUnhandled("c_unknown", {2});
  EXPECT_THAT(messages.received, ElementsAre("c_unknown"));
  Frames(2);
  EXPECT_THAT(messages.received, ElementsAre("c_unknown", "c_step"));
  EXPECT_THAT(log, testing::Contains("{c_unknown}\t2"));
  EXPECT_THAT(log, testing::Contains("[c_step]\t1"));
}

TEST_F(LoadingTest, WhatFailsIsDoneWith) {
  onStep = [](int step) {
    if (step == 2) Fail("broken handler");
  };
  Write("shape_info", "ShapeConfig = {}");
  // Shape 5 is missing from the empty table, so the first entry fails. That entry and the message
  // that fails at step 2 are each reported once and count as done, and the two entries and three
  // messages still finish within six frames.
  Load("CombatScene", 1).entries = Entries{{Type::ShapeId, 5}, kQuick};
  for (int step = 1; step <= 3; ++step) serverMessages().Deliver("c_step", {step});
  Frames(6);
  EXPECT_FALSE(loading().IsLoading());
  EXPECT_EQ(steps, Count(1, 3));
  EXPECT_THAT(errors, ElementsAre("no shape 5", "broken handler"));
}

TEST_F(LoadingTest, MessagesLeftByAScreenThatWentEarlyComeFirst) {
  Load("CombatScene", 1);
  for (int step = 1; step <= 3; ++step) serverMessages().Deliver("c_step", {step});
  Frames(2);
  EXPECT_EQ(steps, Count(1, 1));
  // Steps 2 and 3 are still held when the screen goes. They must be handled before step 4, which
  // is delivered directly, and before 5 and 6, which are sent afterwards.
  sceneMgr().DestroyAll();
  serverMessages().Deliver("c_step", {4});
  Send(5, 6);
  Frames();
  EXPECT_EQ(steps, Count(1, 6));
}

TEST_F(LoadingTest, AMessageMayLeadOnToAnotherScene) {
  onStep = [this](int step) {
    // The second load starts from inside the handler of a held message, while the first screen is
    // still letting messages out. The new screen must run its own bar from 40, and afterwards a
    // message must get through within one frame, so nothing may stay held.
    if (step == 1) Load("MainScene", 2).entries = Entries();
  };
  Load("CombatScene", 1);
  serverMessages().Deliver("c_step", {1});
  Frames(2);
  EXPECT_TRUE(loading().IsLoading());
  EXPECT_EQ(BarValues("Progress1"), (std::vector<double>{40, 80, 100}));
  Send(2, 2);
  Frames();
  EXPECT_EQ(steps, Count(1, 2));
}

TEST_F(LoadingTest, TheScreenIsDeafToTouches) {
  const Hold<Button> button = resMgr().CreateButton("全透明按钮");
  int clicks = 0;
  button->SetPosition(900, 300);
  button->On(UiEvent::OnLButtonUp, [&] { ++clicks; });
  LoadedScene& scene = Load("CombatScene", 1);
  // Thirty entries, taken one a frame, keep the screen at work while the half second passes.
  scene.entries = Entries(30, kQuick);
  scene.GetUiLayer("NOTICE")->AddChild(button);
  // Set only after Load, because a scene loaded with this flag already on starts with its screen
  // hidden.
  global().IS_SHOW_LOADING = true;
  Seconds(0.5);
  Tap(900, 300);
  EXPECT_EQ(clicks, 0);
}

TEST_F(LoadingTest, ASeamlessSwitchShowsNothingUntilItMust) {
  global().IS_SHOW_LOADING = true;
  LoadedScene& scene = Load("CombatScene", 1);
  EXPECT_FALSE(ui->IsVisible());
  // The hidden screen exists from the start; RecoverLoading only brings it into view.
  scene.RecoverLoading();
  EXPECT_TRUE(ui->IsVisible());
}

TEST_F(LoadingTest, WarmedModelsWaitInThePool) {
  Write("shape_info", R"(ShapeConfig = {
    [1] = { ShapeId = 1, ModelPath = "boss" },
    [2] = { ShapeId = 2, ModelPath = "wolf" },
    [3] = { ShapeId = 3, ModelPath = "smith" } })");
  Write("monster_cfg", R"(ConstInfo = { 怪物表 = {
    [11] = { ShapeId = 1, IsBossHpStrand = true }, [12] = { ShapeId = 2 } } })");
  Write("npc_cfg", "ConstInfo = { NPC_配置表 = { [21] = { ShapeId = 3 } } }");
  LoadedScene& scene = Load("CombatScene", 1);
  // The first screen has to finish before the entries are set, or it would work through them
  // itself and disturb the counts below.
  Seconds(1);
  scene.entries =
      Entries{{Type::Monster, 11}, {Type::Monster, 12}, {Type::Monster, 13}, {Type::Npc, 21},
              {Type::Npc, 22},     {Type::ShapeId, 1},  {Type::Flash, 10050}};

  // Four entries lead to a model: monsters 11 and 12 to shapes 1 and 2, npc 21 to shape 3, and
  // shape 1 directly. Monster 13 and npc 22 have no row and are passed over without an error. The
  // arena view makes twice the four models of the plain screen, a preload run only three.
  const std::pair<std::function<void()>, int> cases[] = {
      {[&] { scene.ShowLoading({1}); }, 4},
      {[&] { scene.PutUpLoading(std::make_unique<clsSyncArenaLoadingView>(), {1}); }, 8},
      {[&] { PreloadMgr().StartLoading({}, {}, {1}); }, 3},
  };
  for (const auto& [load, models] : cases) {
    // Empties the pool, so that models warmed by the previous case are not counted again.
    poolMgr().ClearCharacter();
    load();
    Seconds(1);
    EXPECT_EQ(client.host.dev.CountObjects()["Model"], models);
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(LoadingTest, TheLoadedSceneTakesOver) {
  int ends = 0;
  UserHub().RegisterEvent("PlayStageLineEffect");
  UserHub().AddEvent("test", {"PlayStageLineEffect"}, [&](const Raised&) {
    // The event comes exactly once, after loading is over and messages are no longer held back.
    // The subscriber then fails on purpose, and "entered" must be sent all the same.
    ++ends;
    EXPECT_FALSE(loading().IsLoading());
    EXPECT_FALSE(global().ProtocolCallBackWaitting);
    Fail("broken subscriber");
  });
  Load("MainScene", 10002);
  Seconds(1);
  EXPECT_EQ(ends, 1);
  EXPECT_THAT(sent, ElementsAre("entered"));
}

TEST_F(LoadingTest, AViewThatWasAskedForOpensInTheCity) {
  struct clsCompanions : clsComp2D {};
  uiMgr().Offer<clsCompanions>("MercenarynewView");
  for (const auto& [scene, opens] :
       {std::pair("CombatScene", false), std::pair("MainScene", true)}) {
    global().Mercenaries = true;
    Load(scene, 1);
    Seconds(1);
    EXPECT_EQ(uiMgr().IsUiShow("MercenarynewView"), opens);
    // The request is used up by whichever scene loads next, even one that doesn't open the view,
    // so it can't surface later.
    EXPECT_FALSE(global().Mercenaries);
  }
}

TEST_F(LoadingTest, TheCabinDoorClosesOnOneSceneAndOpensOnTheNext) {
  Load("MainScene", 1);
  Seconds(1);
  global().CLOSE_LOADING_TYPE = true;
  loading().CloseCabinDoor([this] { Load("CombatScene", 2); });
  Send(1, 3);
  // The door takes about a second to close, and the next scene is loaded only then: the main scene
  // is still there after 0.9 s and gone after 1.1 s. Messages stay held from the closing until the
  // door has opened again, a little over two seconds after the start.
  Seconds(0.9);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  Seconds(0.2);
  EXPECT_FALSE(sceneMgr().IsMainScene());
  EXPECT_FALSE(ui->IsVisible());
  Seconds(0.8);
  EXPECT_TRUE(loading().IsLoading());  // long done, but the door still opens
  EXPECT_THAT(steps, IsEmpty());
  Seconds(0.3);
  EXPECT_FALSE(loading().IsLoading());
  EXPECT_EQ(steps, Count(1, 3));
}

TEST_F(LoadingTest, ADoorThatLeadsNowhereLetsMessagesIn) {
  Load("MainScene", 1);
  Seconds(1);
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"no other scene", [] {}},
      {"the next scene fails", [] { Fail("no such scene"); }},
      {"logout before it has closed", {}},
  };
  for (const auto& [what, next] : cases) {
    loading().CloseCabinDoor(next);
    Send(1, 1);
    Frames();
    EXPECT_THAT(steps, IsEmpty()) << what;
    // The empty function marks the logout case, where ClearClientData runs while the door is still
    // closing.
    if (!next) {
      global().CLOSE_LOADING_TYPE = true;
      ClearClientData();
      EXPECT_FALSE(global().CLOSE_LOADING_TYPE) << "no door opens after the next login";
    }
    Seconds(1.1);
    // Takes the steps out of the list, so that each case starts from an empty one.
    EXPECT_EQ(std::exchange(steps, {}), Count(1, 1)) << what;
  }
}

TEST_F(LoadingTest, TheSceneOpensEvenIfItsLoadingScreenCannotBeBuilt) {
  // A panel without children makes building the screen fail. That costs one error, but the scene
  // still gets its id, loading ends and "entered" is sent.
  Write("panel/loading/loadingView", "Children = {}");
  const LoadedScene& scene = Load("CombatScene", 1);
  Seconds(1);
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_EQ(scene.GetId(), Value(1));
  EXPECT_FALSE(loading().IsLoading());
  EXPECT_THAT(sent, ElementsAre("entered"));
}

}  // namespace

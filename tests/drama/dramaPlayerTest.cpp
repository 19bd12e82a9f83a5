#include "drama/dramaFixture.h"
#include "drama/talk/chatDialogue.h"
#include "screen/scene/preloadMgr.h"

namespace {

constexpr const char* kWait = R"({ Name = "延迟", Arg1 = 30, IsBlock = true },)";

TEST_F(DramaTest, ItTakesTheControlsAndGivesThemBack) {
  Play();
  const std::string before = Controls();
  Start("one", kWait);
  EXPECT_TRUE(drama().IsPlaying());
  EXPECT_NE(Controls(), before);
  EXPECT_FALSE(Input().IsEnableTouch());
  EXPECT_TRUE(CurBattle()->ai.IsAiStop());
  Seconds(1.1);
  EXPECT_THAT(ended, ElementsAre("one"));
  dramaPlayer().HoldAi(false);  // that is left to the file
  EXPECT_EQ(Controls(), before);
}

TEST_F(DramaTest, TheHeroSpeaksInWhatHeWearsAndHisMouthRestsWhenTheLineStands) {
  Play();
  Hero().SetAttach(ToTable(AttachList{{"fashion", 30022}}));
  const auto talk = clsChatDialogue::CreateChatDialogue({.ResName = "zhujue"}, {.MsgId = 1});
  Frames(2);
  const auto* const picture =
      dynamic_cast<const ModelTexture*>(talk->Comp<Sprite>("HeadText").CustomTexture().Get());
  auto& head = dynamic_cast<Model&>(*picture->Models().front());
  EXPECT_EQ(head.Element("fashion001")->material, "dress/uniform"_n);
  EXPECT_TRUE(head.HasMacro("M_SPEAKING"));
  Seconds(5);
  EXPECT_FALSE(head.HasMacro("M_SPEAKING"));
}

TEST(LessonTest, ItNamesTheKeyWhereThereIsAKeyboard) {
  constexpr int kHoldToStrike = 12;
  for (const Platform platform : {Platform::Desktop, Platform::Android}) {
    WholeClient player(platform);
    const Client::Scope there(player.client);
    game().Enter();
    const auto lesson = clsChatDialogue::CreateSpriteChatMsg({.MsgId = kHoldToStrike}, {});
    const std::string text = lesson->Comp<Label>("MsgLab"_n).GetText();
    EXPECT_EQ(text.find("键盘：H") != text.npos, platform == Platform::Desktop) << text;
  }
}

TEST_F(DramaTest, WhatIsAskedForMeanwhileWaitsItsTurn) {
  Play();
  Film("two", kWait);
  Film("three", kWait);
  Film("one", kWait);
  dramaPlayer().PlayDrama("one", [this] {
    ended.push_back("one");
    Start("three");
  });
  Start("two");
  Start("none");  // there is no such file
  Seconds(4);
  EXPECT_THAT(ended, ElementsAre("one", "two", "three"));
  EXPECT_FALSE(drama().IsPlaying());
}

TEST_F(DramaTest, ASkipRunsTheRestWithoutWaiting) {
  Play();
  Start("one", std::string(kWait) +
                   R"({ Name = "时间缩放", Arg1 = 0.2 }, { Name = "删除Npc", Arg1 = 1010 },)" +
                   kWait);
  Frames(3);
  Skip();
  EXPECT_THAT(ended, ElementsAre("one"));
  EXPECT_EQ(host().time.GetTimeScale(), 1);
}

TEST_F(DramaTest, ATapTooManyBesideTheSkipOpensNothing) {
  Play();
  Start("one", kWait);
  Frames(3);
  const Ref<Node> pause = Hud().Find("CloseBtn");
  const Vec2 place = pause->ConvertToWorldSpace(pause->GetSize().w / 2, pause->GetSize().h / 2);
  Skip();
  Tap(place);
  Seconds(0.6);
  EXPECT_FALSE(Shows("继续战斗"));
  Tap(place);
  Seconds(0.6);
  EXPECT_TRUE(Shows("继续战斗"));
}

TEST_F(DramaTest, SomeCannotBeSkipped) {
  Play();
  Start("one", std::string("NotAllowSkip = true,") + kWait);
  Skip();
  EXPECT_TRUE(drama().IsPlaying());
}

TEST_F(DramaTest, TheFileForTheHerosJobIsPreferred) {
  const int job = Play().GetJob();
  ASSERT_GT(job, 0);
  Film("one", kWait);
  Film("one_" + std::to_string(job), "");
  Start("one");
  EXPECT_THAT(ended, ElementsAre("one"));
}

TEST_F(DramaTest, AFaultEndsItAndLeavesNothingBehind) {
  Play();
  const std::string before = Controls();
  const std::string_view kFaults[] = {R"({ Name = "停止特效" })",
                                      R"({ Name = "创建Npc", Arg1 = 1010 })",
                                      R"({ Name = "播放Flash", Arg1 = "f", Arg2 = 424242 })",
                                      R"({ Name = "时间缩放", Arg1 = "fast" })",
                                      // That effect is one of the world.
                                      R"({ Name = "仅UI单按键有效", Arg1 = 10120, Arg2 = { 0, 0 },
                                           Arg3 = { 9, 9 } })"};
  for (const std::string_view fault : kFaults) {
    Start(
        "one",
        R"({ Name = "时间缩放", Arg1 = 0.5 }, { Name = "暂停游戏" }, { Name = "G锁按钮", Arg1 = "普攻", Arg2 = true },)" +
            std::string(fault) + "," + kWait);
    EXPECT_FALSE(drama().IsPlaying()) << fault;
    EXPECT_EQ(Controls(), before) << fault;
    EXPECT_TRUE(Hud().Find<Button>("BaseSkillBtn")->IsEnabled());
  }
  EXPECT_EQ(ended.size(), std::size(kFaults));
}

TEST_F(DramaTest, ABrokenFileCountsAsMissing) {
  Play();
  const std::string before = Controls();
  Start("one", "{ Name = '延迟', Arg1 = }");
  Start("no such");
  EXPECT_FALSE(drama().IsPlaying());
  EXPECT_EQ(Controls(), before);
  EXPECT_THAT(ended, IsEmpty());
  errors.clear();
}

TEST_F(DramaTest, AnUnknownCommandIsPassedOver) {
  Play();
  Start("one", R"({ Name = "飞", IsBlock = true }, { Name = "floor", Arg1 = 1, IsBlock = true })");
  EXPECT_THAT(ended, ElementsAre("one"));
}

TEST_F(DramaTest, ItWaitsUntilTheSceneIsEntered) {
  Play();
  drama().WaitDrama();
  Start("one", kWait);
  Skip();  // remembered
  EXPECT_TRUE(drama().IsPlaying());
  EXPECT_TRUE(Input().IsEnableTouch());
  drama().ResumeDrama();
  Frames();
  EXPECT_THAT(ended, ElementsAre("one"));
}

TEST_F(DramaTest, NothingPlaysOnInTheNextScene) {
  Play();
  Film("two", kWait);
  Start("one", R"({ Name = "播放特效", Arg1 = "e", Arg2 = 10120, Arg3 = true },
                  { Name = "延迟", Arg1 = 3000, IsBlock = true })");
  Start("two");
  EnterStage(101);
  EXPECT_THAT(ended, ElementsAre("one"));
  EXPECT_FALSE(drama().IsPlaying());
  Seconds(1);
  EXPECT_TRUE(Input().IsEnableTouch());
  EXPECT_TRUE(host().camera.GetFollow());
}

TEST_F(DramaTest, ALogoutForgetsAllRequests) {
  Play();
  Film("two", kWait);
  Film("three", kWait);
  Start("one", kWait);
  Start("two");
  Start("three");
  host().time.SetTimeScale(1);
  ClearClientData();
  EXPECT_FALSE(drama().IsPlaying());
  ClearClientData();
  EXPECT_THAT(ended, ElementsAre("one"));
}

TEST_F(DramaTest, TheGameCannotMoveTheCameraUnlessItIsAllowed) {
  Play();
  Start("one", R"({ Name = "镜头切换到3", Arg1 = { 1, 200, 3 }, Arg2 = 90 },)" +
                   std::string(kWait) + R"({ Name = "允许动作镜头" },)" + kWait);
  drama().SetFollowNode(Hero().GetEntity());
  drama().LookAt({}, {1, 1, 1});
  EXPECT_EQ(host().camera.Eye(), (Vec3{1, 200, 3}));
  EXPECT_FALSE(drama().AllowsBindCamera());
  Seconds(1.1);
  drama().SetFollowNode(Hero().GetEntity());
  EXPECT_EQ(host().camera.GetFollow(), Hero().GetEntity());
}

TEST_F(DramaTest, AShotIsOfWhomItsCutNames) {
  Play();
  Start("one", R"({ Name = "镜头切换到1", Arg4 = 420, Arg6 = "zhujue" },)" + std::string(kWait) +
                   R"({ Name = "镜头切换到3", Arg1 = { 1, 200, 3 } },)" + kWait +
                   R"({ Name = "镜头切换到4", Arg4 = 420, Arg5 = "zhujue" },)" + kWait);
  EXPECT_EQ(host().camera.GetSubject(), Hero().GetEntity());
  Seconds(1.1);
  EXPECT_FALSE(host().camera.GetSubject());
  Seconds(1);
  EXPECT_EQ(host().camera.GetSubject(), Hero().GetEntity());
  Skip();
  EXPECT_FALSE(host().camera.GetSubject());
}

TEST_F(DramaTest, AViewThatStillNarrowsDoesNotStayWide) {  // as on the way from a town into a fight
  Play();
  const double usual = host().camera.GetFov();
  Hero().ChangeCameraFov(usual + 30, usual);
  Frames(3);
  EXPECT_GT(host().camera.GetFov(), usual);
  Start("one", kWait);
  EXPECT_EQ(host().camera.GetFov(), usual);
}

TEST_F(DramaTest, WhoeverHasBoundTheCameraLetsGoOfItAtTheEnd) {
  Play();
  const double usual = host().camera.GetFov();
  Start("one",
        R"({ Name = "创建怪物", Arg1 = 54, Arg2 = 1800, Arg3 = 800, Arg4 = 0, Arg5 = "boss" },
                  { Name = "延迟", Arg1 = 3, IsBlock = true }, { Name = "允许动作镜头" },
                  { Name = "角色播放动作", Arg1 = "boss", Arg2 = "snuff" },)" +
            std::string(kWait) + R"({ Name = "取消动作镜头" })");
  Seconds(0.5);
  EXPECT_NE(host().camera.GetFov(), usual);
  Skip();
  EXPECT_EQ(host().camera.GetFov(), usual);
}

}  // namespace

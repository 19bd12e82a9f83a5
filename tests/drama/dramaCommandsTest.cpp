#include <set>

#include "drama/dramaFixture.h"
#include "screen/render/audio.h"
#include "world/object/clsSceneObj.h"

namespace {

// One of each command. Some wait for the player or for the fight: `act` is what they wait for.
class DramaCommands : public DramaTest {
 protected:
  struct Case {
    const char* name;
    const char* arguments;
    std::function<void(DramaCommands&)> act = {};
  };
  static const std::vector<Case> kCases;

  void TapCentre() { Tap(Vec2{640, 360}); }
  void TapTwice() {
    TapCentre();
    TapCentre();
  }

  void Run(const Case& command, bool isAwaited) {
    SCOPED_TRACE(std::string(command.name) + (isAwaited ? ", awaited" : ""));
    ended.clear();
    log.clear();
    Start("one", R"({ Name = "允许/禁止点击", Arg1 = true }, { Name = "显示UI界面" }, { Name = ")" +
                     std::string(command.name) + "\", IsBlock = " + (isAwaited ? "true" : "false") +
                     ", " + command.arguments +
                     R"( }, { Name = "取消单按键有效" }, { Name = "恢复AI" })");
    if (isAwaited && command.act) {
      Frames(2);
      EXPECT_TRUE(drama().IsPlaying());
      command.act(*this);
    }
    EXPECT_TRUE(FramesUntil([] { return !drama().IsPlaying(); }, 200));
    EXPECT_THAT(ended, ElementsAre("one"));
    EXPECT_THAT(log, Not(Contains(HasSubstr("播放失败"))));
    drama().EndDrama();
    Frames(3);
  }
};

const std::vector<DramaCommands::Case> DramaCommands::kCases = {
    {"延迟", "Arg1 = 5"},
    {"暂停游戏", ""},
    {"恢复游戏", ""},
    {"时间缩放", "Arg1 = 0.5"},
    {"等待剧情事件", "Arg1 = \"cue\"",
     [](DramaCommands&) { CurBattle()->DispatchEvent("DRAMA_EVENT", {"cue"}); }},
    {"等待后摇事件", "", [](DramaCommands&) { Hero().progress.EnterBackwave(); }},
    {"G等待进入状态", "Arg1 = \"技能\"", [](DramaCommands& test) { test.Click("BaseSkillBtn"); }},
    {"演示关通关剧情", "Arg1 = 166"},
    {"主线关卡截图", ""},
    {"显示画质选择窗口", "", [](DramaCommands& test) { test.Tap("高清"); }},

    {"显示对话框", "Arg1 = \"2001\", Arg2 = \"巡夜人\", Arg3 = 1", &DramaCommands::TapTwice},
    {"显示类似主界对话框", "Arg1 = 1, Arg2 = 1", &DramaCommands::TapTwice},
    {"显示倒计时消失小精灵对话框", "Arg1 = 1, Arg4 = 1"},
    {"显示对白", "Arg1 = 2, Arg2 = 2"},
    {"冒泡消息", "Arg1 = \"actor\", Arg2 = 1"},
    {"隐藏冒泡消息", "Arg1 = \"actor\""},
    {"显示怪物介绍界面", "Arg1 = 12010, Arg2 = \"actor\", Arg3 = 0.2"},

    {"角色播放动作", "Arg1 = \"actor\", Arg2 = \"attack1\""},
    {"角色移动", "Arg1 = \"actor\", Arg2 = \"run\", Arg3 = { 2200, 0, 2200 }, Arg5 = \"attack1\""},
    {"显示/隐藏角色", "Arg1 = \"actor\", Arg2 = true"},
    {"区域刷怪", "Arg1 = 1"},
    {"创建Npc", "Arg1 = 1011, Arg2 = 2000, Arg3 = 2000, Arg4 = 90, Arg5 = \"guest\""},
    {"创建怪物", "Arg1 = 2, Arg2 = 2300, Arg3 = 2300, Arg4 = 90"},
    {"删除Npc", "Arg1 = 1011"},
    {"删除怪物", "Arg1 = 2"},
    {"设置位置", "Arg1 = 2100, Arg2 = 2100, Arg3 = 90"},
    {"转向", "Arg1 = 200"},
    {"创建表情", "Arg1 = \"全透明\""},
    {"删除表情", ""},
    {"设置OP", "Arg1 = 35010, Arg2 = 20"},
    {"减少技能CD", "Arg1 = 1005, Arg2 = 2"},

    {"播放Flash", "Arg1 = \"f\", Arg2 = 10002"},
    {"停止播放Flash", "Arg1 = \"f\""},
    {"播放特效", "Arg1 = \"e\", Arg2 = 10120, Arg4 = { 2048, 0, 2048 }"},
    {"停止特效", "Arg1 = \"e\""},
    {"显示图片", "Arg2 = \"全透明\""},
    {"删除图片", "Arg1 = \"p\""},
    {"屏幕渐变黑", "Arg1 = 0.2, Arg2 = 0.1"},
    {"播放视频", "Arg1 = \"film\""},

    {"播放音效", "Arg1 = 71001, Arg2 = \"s\""},
    {"停止音效", "Arg1 = \"s\""},
    {"播放背景音乐", "Arg1 = 2001"},
    {"停止背景音乐", ""},

    {"开始使用剧情镜头", ""},
    {"停止使用剧情镜头", ""},
    {"允许动作镜头", ""},
    {"取消动作镜头", ""},
    {"镜头切换到1", "Arg6 = \"actor\""},
    {"镜头切换到2", "Arg1 = { 1, 200, 3 }, Arg3 = \"actor\""},
    {"镜头切换到3", "Arg1 = { 1, 200, 3 }, Arg2 = 90"},
    {"镜头切换到4", "Arg5 = \"actor\", Arg6 = \"center\""},
    {"镜头切换到5", "Arg1 = { 1, 200, 3 }"},
    {"相机变换到", "Arg1 = { 9, 200, 9 }, Arg5 = 5"},
    {"镜头直线运动", "Arg1 = { 2000, 300, 2000 }, Arg2 = 500, Arg3 = { 20, 5 }"},
    {"镜头旋转运动", "Arg1 = { 90, 20 }, Arg3 = \"actor\""},
    {"镜头水平旋转运动", "Arg1 = { -90, -20 }, Arg5 = \"actor\""},
    {"镜头视角转动", "Arg1 = { 90, 0 }"},
    {"游戏镜头旋转", "Arg1 = 20, Arg2 = 10"},

    {"暂停AI", ""},
    {"恢复AI", ""},
    {"开启自动锁怪", "Arg1 = false"},
    {"显示UI界面", ""},
    {"隐藏UI界面", ""},
    {"允许/禁止点击", "Arg1 = false"},
    {"小地图移动", "Arg1 = \"actor\""},
    {"小地图移动2", "Arg1 = { 1, 1 }"},

    {"仅单按键有效", "Arg1 = \"普攻\", Arg2 = 10002, Arg5 = 1, Arg9 = true",
     [](DramaCommands& test) { test.Click("BaseSkillBtn"); }},
    {"仅UI单按键有效", "Arg2 = { 600, 300 }, Arg3 = { 700, 400 }, Arg6 = 1",
     &DramaCommands::TapCentre},
    {"仅允许滑动屏幕", "",
     [](DramaCommands& test) {
       test.Down({700, 300});
       test.Drag({1000, 300});
       test.Up({1000, 300});
     }},
    {"取消单按键有效", ""},
    {"G锁按钮", "Arg1 = \"技能1\", Arg2 = true, Arg4 = 10002"},
    {"设置小主城气泡", "Arg1 = 1011"},
};

TEST_F(DramaCommands, EachLetsTheCutSceneGoOn) {
  std::set<std::string> all, tried;
  for (const auto& [name, api] : ALLSETTING("DRAMA_CFG")["API"]) all.insert(name.ToText());

  Play();
  simulation().CreateMonsterById({.Id = 2, .place = {2300, 2048}, .Alias = "actor"});
  for (const Case& command : kCases) {
    tried.insert(command.name);
    Run(command, false);
    Run(command, true);
  }
  EXPECT_EQ(tried, all);
}

TEST_F(DramaCommands, AnActorWalksToItsPlaceAndASkipPutsItThere) {
  Play();
  const Ref<clsSceneObj> actor =
      FindObj(simulation().CreateMonsterById({.Id = 2, .place = {2300, 2048}, .Alias = "actor"}));
  Start(
      "one",
      R"({ Name = "角色移动", Arg1 = "actor", Arg2 = "run", Arg3 = { 2300, 0, 2298 }, Arg4 = 100, IsBlock = true })");
  Frames(2);
  EXPECT_TRUE(drama().IsPlaying());
  Frames();
  EXPECT_FALSE(drama().IsPlaying());
  EXPECT_EQ(actor->GetPosition().z, 2298);

  Start(
      "one",
      R"({ Name = "角色移动", Arg1 = "actor", Arg2 = "run", Arg3 = { 2300, 0, 2048 }, Arg4 = 1, IsBlock = true })");
  Skip();
  EXPECT_EQ(actor->GetPosition().z, 2048);
  EXPECT_EQ(actor->GetState(), ActState::Idle);
}

TEST_F(DramaCommands, WhoIsHiddenComesBackIfTheCutSceneFails) {
  Play();
  Start("one", R"({ Name = "显示/隐藏角色", Arg1 = "zhujue" }, { Name = "删除Npc" })");
  EXPECT_FALSE(drama().IsPlaying());
  EXPECT_TRUE(Hero().GetEntity()->IsVisible());
}

TEST_F(DramaCommands, NoSlipStrandsAnybody) {
  Play();
  const char* const slips[] = {
      R"({ Name = "设置位置", Arg1 = 1e9, Arg2 = -5, Arg3 = 0 })",
      R"({ Name = "角色移动", Arg1 = "zhujue", Arg2 = "run", Arg3 = { 10, 0, 10 }, IsBlock = true })",
      R"({ Name = "角色移动", Arg1 = "zhujue", Arg2 = "run", Arg3 = { 2000, 0, 2000 }, Arg4 = 0, IsBlock = true })",
      R"({ Name = "时间缩放", Arg1 = 1e9 }, { Name = "延迟", Arg1 = 3, IsBlock = true })",
      R"({ Name = "时间缩放", Arg1 = 0 }, { Name = "延迟", Arg1 = 3, IsBlock = true })",
      R"({ Name = "显示怪物介绍界面", Arg1 = 12010, Arg2 = "nobody", Arg3 = 0.1, IsBlock = true })",
      R"({ Name = "G锁按钮", Arg1 = "普攻", Arg2 = true, Arg3 = "no such picture" })",
  };
  for (const char* const slip : slips) {
    SCOPED_TRACE(slip);
    log.clear();
    Start("one", slip);
    EXPECT_TRUE(FramesUntil([] { return !drama().IsPlaying(); }, 200));
    EXPECT_THAT(log, Not(Contains(HasSubstr("播放失败"))));
    const Vec3 place = Hero().GetPosition();
    EXPECT_FALSE(host().world.Blocked(place.x, place.z));
    EXPECT_EQ(host().time.GetTimeScale(), 1);
  }
}

TEST_F(DramaCommands, AWaveDoesNotWaitForAMonsterThatACutSceneTakesAway) {
  Play(102);
  ASSERT_TRUE(FramesUntil([] { return !ObjsOf(ObjKind::Monster).empty(); }));
  Hero().SetPosition({1792, 0, 1900});  // where he has to be for the last wave
  const auto areGone = [&] {
    const std::vector<clsSceneObj*> monsters = ObjsOf(ObjKind::Monster);
    if (monsters.empty()) return stage::InstMgr().run.end.IsWon() == true;
    const std::string id = monsters.front()->GetByName("Id").ToText();
    Start("one", "{ Name = '删除怪物', Arg1 = " + id + " }");
    return false;
  };
  EXPECT_TRUE(FramesUntil(areGone, 30 * 60));
}

TEST_F(DramaCommands, AnActorIsWhereItWasLastSent) {
  Play();
  const Ref<clsSceneObj> actor =
      FindObj(simulation().CreateMonsterById({.Id = 2, .place = {2300, 2048}, .Alias = "actor"}));
  const std::string first =
      R"({ Name = "角色移动", Arg1 = "actor", Arg2 = "run", Arg3 = { 2300, 0, 2548 }, Arg4 = 10 },)";
  const std::string second =
      R"({ Name = "延迟", Arg1 = 5, IsBlock = true },
         { Name = "角色移动", Arg1 = "actor", Arg2 = "run", Arg3 = { 2300, 0, 1948 }, Arg4 = 10, IsBlock = true })";
  for (const bool isSkipped : {false, true}) {
    Start("one", first + second);
    Frames(3);
    if (isSkipped) Skip();
    Seconds(1);
    EXPECT_FALSE(drama().IsPlaying());
    EXPECT_EQ(actor->GetPosition().z, 1948);
  }
}

TEST_F(DramaCommands, ATapShowsTheWholeLineAndTheNextClosesIt) {
  Play();
  Start(
      "one",
      R"({ Name = "显示对话框", Arg3 = 1, Arg8 = 2, IsBlock = true }, { Name = "显示类似主界对话框", Arg2 = 2, IsBlock = true })");
  Frames(3);
  TapCentre();
  EXPECT_TRUE(Shows("站住"));
  TapCentre();  // too early
  EXPECT_TRUE(Shows("站住"));
  Seconds(2);
  TapCentre();
  EXPECT_FALSE(Shows("站住"));
  EXPECT_TRUE(Shows("先去把路打通"));
  Seconds(0.3);  // or it would be for the line before
  TapTwice();
  EXPECT_THAT(ended, ElementsAre("one"));
}

TEST_F(DramaCommands, WhatIsHeardWithALineEndsWithIt) {
  Play();
  const int before = audio().GetPlayingSoundCount();
  Start("one", R"({ Name = "显示对话框", Arg3 = 1309, IsBlock = true })");
  Frames(2);
  EXPECT_EQ(audio().GetPlayingSoundCount(), before + 1);
  TapTwice();
  Frames(2);
  EXPECT_EQ(audio().GetPlayingSoundCount(), before);
}

TEST_F(DramaCommands, WhoWalksByKeyHasLearntTheStick) {
  Play();
  Start("one", R"({ Name = "允许/禁止点击", Arg1 = true }, { Name = "显示UI界面" },
                  { Name = "仅单按键有效", Arg1 = "摇杆", IsBlock = true })");
  Frames(2);
  EXPECT_TRUE(drama().IsPlaying());
  client.host.Inject(input::KeyInput{'W', true});
  Frames(2);
  EXPECT_FALSE(drama().IsPlaying());
}

TEST_F(DramaCommands, AButtonIsGreyWhileItIsLockedAndFreedWhoeverLockedIt) {
  Play();
  const Ref<Button> button = Hud().Find<Button>("FirstSkillBtn");
  const auto isGrey = [] {
    return Hud().Find("FirstSkillIcon")->Children().front()->As<Sprite>()->IsDrawnGrey();
  };
  EXPECT_FALSE(isGrey());
  Start("one", R"({ Name = "G锁按钮", Arg1 = "技能1", Arg2 = true })");
  EXPECT_TRUE(isGrey());
  button->SetEnabled(false);
  Start("one", R"({ Name = "G锁按钮", Arg1 = "技能1", Arg2 = false })");
  EXPECT_TRUE(button->IsEnabled());
  EXPECT_FALSE(isGrey());
}

TEST_F(DramaCommands, ALessonLeavesOnlyOneButtonAndEndsWithoutATrace) {
  Play();
  const std::string before = Controls();
  const std::string lesson = R"({ Name = "允许/禁止点击", Arg1 = true }, { Name = "显示UI界面" },
      { Name = "仅单按键有效", Arg1 = "普攻", IsBlock = true }, { Name = "恢复AI" })";
  Start("one", lesson);
  Click("FirstSkillBtn");
  for (const bool isDown : {true, false}) Key(Const::VK_J, isDown);
  EXPECT_EQ(SkillCast(), 0);
  Click("BaseSkillBtn");
  EXPECT_NE(SkillCast(), 0);
  Frames(2);
  EXPECT_THAT(ended, ElementsAre("one"));
  Seconds(2);

  Start("two", lesson);
  Skip();
  EXPECT_FALSE(drama().IsPlaying());
  Seconds(0.6);  // taps beside the skip count again
  EXPECT_EQ(Controls(), before);
  Click("FirstSkillBtn");
  EXPECT_NE(SkillCast(), 0);
}

TEST_F(DramaCommands, TheLessonOfTheStickHearsTheKeys) {
  Play();
  Start("one", R"({ Name = "允许/禁止点击", Arg1 = true },
      { Name = "仅单按键有效", Arg1 = "摇杆", IsBlock = true })");
  Frames(3);
  EXPECT_TRUE(drama().IsPlaying());
  Key(Const::VK_W, true);
  Frames(2);
  EXPECT_THAT(ended, ElementsAre("one"));
}

}  // namespace

#include "app/dev/devTools.h"

#include "app/dev/heapSummary.h"

#include "base/combatConst.h"
#include "base/const.h"
#include "base/envConst.h"
#include "combat/battle/stage/leave.h"
#include "combat/skill/skillInfo.h"
#include "record/item/bag.h"
#include "sim/stageFixture.h"

namespace {

class DevToolsTest : public StageTest {
 protected:
  DevToolsTest() { SkipPrologue(); }

  void Press(int key, int times = 1) {
    for (int i = 0; i < times; ++i) {
      client.host.Inject(input::KeyInput{key, true});
      Frames();
      client.host.Inject(input::KeyInput{key, false});
      Frames();
    }
  }
  bool Logged(std::string_view part) const {
    return std::ranges::any_of(
        log, [&](const std::string& line) { return line.find(part) != line.npos; });
  }
};

TEST_F(DevToolsTest, EachKeyIsSoundInEachSceneAndTheLinkComesBack) {
  LogIn();
  const std::pair<const char*, std::function<void()>> scenes[] = {
      {"MainScene", [] {}},
      {"MiniScene", [] { for_caller().Send("s_enter_mini_city", {2}); }},
      {"MainScene", [] { for_caller().Send("s_leave_mini_city"); }},
      {"CombatScene", [&] { EnterStage(101); }}};
  for (const auto& [kind, enter] : scenes) {
    SCOPED_TRACE(kind);
    enter();
    const auto isThere = [&, kind = kind] {
      return sceneMgr().IsCurScene(kind) && !loading().IsLoading() && networkMgr().IsConnected();
    };
    ASSERT_TRUE(FramesUntil(isThere));
    for (int key = Const::VK_F1; key < Const::VK_F12; ++key) {
      Press(key, 2);
      Seconds(1);
      EXPECT_THAT(errors, IsEmpty()) << "F" << 1 + key - Const::VK_F1;
    }
    attempts = 0;
    Press(Const::VK_F12);
    if (CurBattle())
      stage::Leave(stage::LeaveFrom::Exit);  // which goes on without a link until then
    EXPECT_TRUE(FramesUntil(
        [&] { return attempts == 1 && networkMgr().IsConnected() && !loading().IsLoading(); }));
  }
}

TEST_F(DevToolsTest, AChangedSkillActsAfterTheReloadKey) {
  EnterStage();
  const auto clipOfAttack = [&] {
    Press('H');
    const Name clip = global().Hero->GetEntity()->GetClip();
    Seconds(3);
    return clip;
  };
  const std::string kit = "script/setting/skill_info/kit35010.cfg",
                    row = "[1001] = basicAttack(1001, \"";
  std::string text = *client.host.files.Read(kit);
  EXPECT_EQ(clipOfAttack(), "hvx_atk01");
  text.replace(text.find(row) + row.size(), 9, "hvx_atk03");
  client.host.files.Write(kit, text);
  EXPECT_EQ(clipOfAttack(), "hvx_atk01");
  Press(Const::VK_F5);
  EXPECT_TRUE(Shows("表格已重新读取"));
  EXPECT_EQ(clipOfAttack(), "hvx_atk03");

  // A mistake is told at once, wherever it is.
  client.host.files.Write(kit,
                          text.replace(text.find(row), row.size(), "[1001] = basicAtack(1001, \""));
  Press(Const::VK_F5);
  const auto line = 1 + std::ranges::count(text.substr(0, text.find("basicAtack")), '\n');
  EXPECT_TRUE(Shows("kit35010.cfg:" + std::to_string(line) + ": unknown word \"basicAtack\""));
}

TEST_F(DevToolsTest, ThePanelFollowsEverySecondPressOfItsKeysAndEachVisit) {
  clsCombatScene& battle = EnterStage();
  const auto isOpen = [&] { return Shows("显示伤害统计"); };
  Press(Const::VK_F4);  // counts here, but does nothing by itself
  EXPECT_FALSE(isOpen());
  Press(Const::VK_F8);
  EXPECT_TRUE(isOpen());
  Tap("暂停");
  EXPECT_TRUE(battle.IsPause());
  const int frame = battle.GetTotalFrame();
  Tap("下一帧");
  EXPECT_EQ(battle.GetTotalFrame(), frame + 1);
  Press(Const::VK_F8, 2);
  EXPECT_FALSE(isOpen() || battle.IsPause());

  Press(Const::VK_F8, 2);
  Tap("暂停");
  EnterStage();
  EXPECT_FALSE(isOpen() || battle.IsPause());
  Press(Const::VK_F8, 2);
  EXPECT_TRUE(isOpen());
}

TEST_F(DevToolsTest, ThePanelPutsTypedSkillsOnTheButtons) {
  EnterStage();
  clsCombatDebugger panel(*Cur3DScene());
  panel.OnCreate();
  panel.JoinIn(Cur3DScene()->GetUiParent());
  panel.OnShow();
  Edit& ids = panel.Comp<Edit>("SkillEdit");
  EXPECT_EQ(ids.GetText(), "1001,1005,1006,1007,1008,1009");
  ids.SetText("3005, x,99,2001,,2901,7");
  Tap("更新血技");
  panel.OnShow();
  EXPECT_EQ(ids.GetText(), "2001,1005,3005,1007,1008,1009");
  EXPECT_EQ(global().Hero->GetByName("SkillGrooveVar")[1]["SkillId"], 2901);
  Press('H');
  EXPECT_EQ(global().Hero->GetEntity()->GetClip(), SkillInfo::kTable.At(2001).ActionQueue.front());
  panel.OnDestroy();
}

TEST_F(DevToolsTest, WhatIsOpenInTheCityLeavesTheNextFightAlone) {
  LogIn();
  for (const int key : {Const::VK_F1, Const::VK_F3}) {
    Press(key);
    ASSERT_TRUE(uiMgr().GetCurUi());
    const clsCombatScene& battle = EnterStage();
    Seconds(1);
    EXPECT_FALSE(uiMgr().GetCurUi());
    EXPECT_TRUE(battle.GetUiLayer("UI")->IsVisible());
    const Vec3 start = BoundHero()->GetPosition();
    client.host.Inject(input::KeyInput{'W', true});
    Seconds(1);
    client.host.Inject(input::KeyInput{'W', false});
    EXPECT_NE(BoundHero()->GetPosition(), start);
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  }
}

TEST_F(DevToolsTest, CommandsActInTheClientOrAtTheServer) {
  LogIn();
  Press(Const::VK_F1);
  Tap("技能无冷却");
  EXPECT_TRUE(DEBUG_FLAG().NOSKILLCD);
  Tap("暂停/恢复攻击判定");
  EXPECT_TRUE(DEBUG_FLAG().PAUSEATK);
  Tap("显示/隐藏Fps信息");  // it begins shown, and the command does not know
  EXPECT_TRUE(client.host.app.IsFpsShown());
  Tap("显示/隐藏Fps信息");
  EXPECT_FALSE(client.host.app.IsFpsShown());
  const double potions = bag().GetItemAmountByItemId(45001);
  Tap("获得体力药水10个");
  Seconds(1);
  EXPECT_EQ(bag().GetItemAmountByItemId(45001), potions + 10);
  Press(Const::VK_F1);
  EXPECT_FALSE(uiMgr().IsUiShow("GmView"));

  const clsUserData& hero = *UserMgr().Hero();
  const double money = hero.GetMoney();
  for (const char* const command :
       {"$level 20", "$item 1001,500", "$item 1001,-500", "$item 7", "$item 45001,1000000",
        "$level 9999", "$level 3", "$quit", "", "$item x,\"y", "$story 99"}) {
    for_caller().Send("s_wizcmd", {command});
  }
  Seconds(1);
  EXPECT_EQ(hero.GetLevel(), 20);
  EXPECT_EQ(hero.GetMoney(), money + 500);
  EXPECT_EQ(bag().GetItemAmountByItemId(45001), potions + 10);

  for_caller().Send("s_wizcmd", {"$story 1"});
  EXPECT_TRUE(FramesUntil([] { return sceneMgr().IsCurScene("MiniScene") && BoundHero(); }));
  for_caller().Send("s_leave_mini_city");
  EXPECT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene(); }));
}

TEST_F(DevToolsTest, TheHeapIsSummedUpByPlace) {
  EXPECT_EQ(SummariseHeap("a.cpp(3) : {7} normal block at 0x10, 64 bytes long.\n"
                          "{8} normal block at 0x20, subtype 0, 100 bytes long.\n"
                          "a.cpp(3) : {9} normal block at 0x30, 37 bytes long.\n"
                          "a : {1} : {2} client block at 0x40, 8 bytes long.\n"
                          " Data: <bytes> 00 01, 5 bytes long\n"),
            "a.cpp(3) : 101 bytes , 2 times\n0x20 : 100 bytes , 1 times\n"
            "a : {1} : 8 bytes , 1 times\ntotal:209 bytes\n");
  LogIn();
  Press(Const::VK_F7);
  const std::string summary = *client.host.files.Read("memout.txt");
  EXPECT_THAT(summary, HasSubstr("\nLabel : "));
  EXPECT_THAT(summary, Not(HasSubstr(" : 0 bytes")));
}

TEST_F(DevToolsTest, TheProfilerNamesTimersAndMessages) {
  LogIn();
  Press(Const::VK_F1);
  Tap("Start profiler");
  for_caller().Send("s_get_scene_line_info", {10001});
  Seconds(1);
  Tap("Stop profiler");
  Tap("Dump profiler");
  const std::string report = *client.host.files.Read("profile.txt");
  EXPECT_THAT(report, AllOf(HasSubstr("c_get_scene_line_info"), HasSubstr("clsBase3DScene::")));
}

TEST_F(DevToolsTest, PlayersHaveNoneOfIt) {
  LogIn();
  EnvConst().PACKAGE_TYPE = "RELEASE";
  const double potions = bag().GetItemAmountByItemId(45001);
  for_caller().Send("s_wizcmd", {"$item 45001,10"});
  for (int key = Const::VK_F1; key <= Const::VK_F12; ++key) Press(key, 2);
  Seconds(1);
  EXPECT_FALSE(uiMgr().GetCurUi() || Shows("显示伤害统计"));
  EXPECT_TRUE(networkMgr().IsConnected());
  EXPECT_EQ(bag().GetItemAmountByItemId(45001), potions);
}

}  // namespace

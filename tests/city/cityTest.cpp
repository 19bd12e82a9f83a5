#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "city/cityHud.h"
#include "city/mainScene.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "feature/quest/taskMgr.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "record/honorRow.h"
#include "screen/view/popupMgr.h"
#include "sim/practiceFixture.h"

namespace {

class CityTest : public PracticeTest {
 protected:
  static clsMainScene& City() { return dynamic_cast<clsMainScene&>(*sceneMgr().GetCurScene()); }
  void Tell(Name message, const Args& fields) {
    serverMessages().Handle(message, fields);
    Seconds(0.5);
  }
  // By a quest.
  void AskForName() {
    const Table step{{"Type", "角色改名"}, {"Id", 0}, {"CompCount", 0}};
    Tell("c_task_info_update", {1, Table{{"Id", 10004},
                                         {"Type", int{TASK_TYPE_MAIN}},
                                         {"Status", int{TASK_STATUS_HAS}},
                                         {"LoopTimes", 0},
                                         {"Cond", Table::List({step})}}});
  }
};

TEST_F(CityTest, TheScreenFollowsThePlayer) {
  LogIn();
  EXPECT_TRUE(Shows("旅人") && Shows("Lv.18") && Shows("12.8万") && Shows("96/120"));
  UserMgr().Hero()->SetMoney(99'999);
  UserMgr().Hero()->SetStrength(121);
  EXPECT_TRUE(Shows("99999"));
  EXPECT_FALSE(Shows("121/120"));  // the surplus has a colour of its own
  EXPECT_TRUE(Shows("/120"));
}

TEST_F(CityTest, SignalAndBatteryAreDrawnInSteps) {
  const std::pair<double, int> signals[] = {{150, 3}, {150.5, 2}, {300, 2}, {301, 1}};
  for (const auto& [ping, bars] : signals) EXPECT_EQ(clsCityHud::SignalBars(ping), bars);
  const std::pair<double, int> levels[] = {{0, 1}, {19, 1}, {20, 2}, {99, 5}, {100, 5}};
  for (const auto& [percent, parts] : levels) {
    EXPECT_EQ(clsCityHud::BatterySprites(percent), parts) << percent;
  }
}

TEST_F(CityTest, AFeatureIsAnnouncedAndThenItsButtonShows) {
  LogIn("newcomer");
  const clsCityHud& hud = *City().Hud();
  EXPECT_FALSE(hud.Comp("Btn3").IsVisible());
  Tell("c_funcopen_info", {25, 1});
  EXPECT_TRUE(Shows("新功能开放") && Shows("玩法"));
  EXPECT_FALSE(hud.Comp("Btn3").IsVisible());
  Tap("知道了");
  Seconds(0.5);
  EXPECT_TRUE(hud.Comp("Btn3").IsVisible());
}

TEST_F(CityTest, AWayThatLeadsNowhereIsNotShown) {
  LogIn();
  const clsCityHud& hud = *City().Hud();
  EXPECT_TRUE(hud.Comp("MailBtn18").IsVisible());
  EXPECT_FALSE(hud.Comp("StrongBtn").IsVisible());
}

TEST_F(CityTest, EveryButtonInSightLeadsSomewhere) {
  LogIn();
  for (const int page : {1, 2}) {
    cityService().ShowMenuPage(page);
    std::vector<Vec2> places;
    WalkShown(City().Hud()->GetUiParent(), [&](Node& node) {
      const Vec2 middle = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
      if (node.As<Button>() && middle.x < 1280) places.push_back(middle);
    });
    EXPECT_GT(places.size(), 15u);
    for (const Vec2& place : places) {
      cityService().ShowMenuPage(page);
      Tap(place);
      Seconds(0.5);
      uiMgr().CloseAllUi();
      Seconds(0.2);
    }
  }
  EXPECT_THAT(log, Not(Contains(HasSubstr("no class for the view"))));
}

TEST_F(CityTest, TheWaysToActivitiesShowWhileTheseRun) {
  LogIn();
  const clsCityHud& hud = *City().Hud();
  const double now = TimeMgr().GetTime();
  const auto tell = [&](std::initializer_list<int> sorts, double ends) {
    Table windows;
    for (const int sort : sorts) {
      windows.Push(
          Table{{"Sort", sort}, {"ID", 1}, {"BeginTime", now - 60}, {"EndTime", now + ends}});
    }
    Tell("c_activity_control_list", {windows});
  };
  const auto shown = [&] {
    Lines names;
    for (const char* const name : {"SevenBtn", "FestivalNode", "MergeServerBtn"}) {
      if (hud.Comp(name).IsVisible()) names.push_back(name);
    }
    return names;
  };
  tell({9, 18, 20}, 60);
  EXPECT_THAT(shown(), ElementsAre("SevenBtn", "FestivalNode", "MergeServerBtn"));
  tell({20}, 60);
  EXPECT_THAT(shown(), ElementsAre("MergeServerBtn"));
  EXPECT_EQ(hud.Comp("welfareBtn").GetPosition().x, -96);
  EXPECT_EQ(hud.Comp("MergeServerBtn").GetPosition().x, -181);
  tell({9, 18, 20}, -1);
  EXPECT_THAT(shown(), IsEmpty());
}

TEST_F(CityTest, EveryTitleCanBeWorn) {
  LogIn();
  for (const HonorRow& title : HonorRow::kTable) {
    UserMgr().Hero()->SetUsedHonorId(title.id);
    Frames(2);
    EXPECT_EQ(Shows(title.name), title.ShowType == HonorRow::kText) << title.id;
  }
}

TEST_F(CityTest, TheWorldIsTheSameAfterABrokenLink) {
  UseCable();
  LogIn();
  const auto people = [this] {
    Lines names = Present();
    std::ranges::sort(names);
    return names;
  };
  const Lines before = people();
  City().SetCamera({}, {}, 1.5);
  client.host.link.Close();
  ASSERT_TRUE(Until([&] { return attempts == 2 && people() == before; }));
  EXPECT_NEAR(City().GetCameraRadian(), 1.5, 0.01);
}

TEST_F(CityTest, ANameOfSixCharactersIsTakenAsItIsTyped) {
  LogIn();
  AskForName();
  ASSERT_TRUE(Shows("请为自己起名"));
  const auto enter = [&](const std::string& name) {
    Ref<Edit> field;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (const Ref<Edit> edit = node.As<Edit>()) field = edit;
    });
    field->SetText(name);
    Tap("确定");
    Seconds(0.5);
  };
  for (const char* const refused : {"", "一二三四五六七"}) {
    enter(refused);
    EXPECT_TRUE(Shows("请为自己起名")) << refused;
  }
  enter("#r[t9]");
  EXPECT_FALSE(Shows("请为自己起名"));
  EXPECT_EQ(UserMgr().GetHeroName(), "#r[t9]");
  EXPECT_TRUE(Shows("＃r［t9]"));
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(CityTest, WhatOpensByItselfComesInTurnThoughTheHeroLeavesForStages) {
  LogIn();
  const auto visitStage = [this] {
    for_caller().Send("s_start_chapterstage"_n, {100, 0});
    ASSERT_TRUE(Until([] { return CurBattle() && !loading().IsLoading(); }));
    Seconds(1);
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(1);
  };
  const auto shown = [this] {
    Lines frames;
    for (const char* const text : {"知道了", "获得物品", "请为自己起名"}) {
      if (Shows(text)) frames.push_back(text);
    }
    return frames;
  };
  global().LoginPush = true;  // those of this login are through
  Tell("c_login_push", {0});
  Tell("c_vip_info", {1, Table::List({"0"})});
  CONST()["OTHER_CONST"_n].AsTable().Set("FIRST_CHARGE_PUSHED_STAGE"_n, Table::List({101}));
  EventMgr().DispatchEvent("STAGE_PASS_FIRST"_n, {101});
  UserMgr().Hero()->SetTotalLoginDays(7);
  Tell("c_total_login_get_reward", {7});  // with a promotion
  AskForName();
  EXPECT_THAT(shown(), ElementsAre("知道了"));
  visitStage();
  EXPECT_THAT(shown(), ElementsAre("获得物品"));
  visitStage();
  EXPECT_THAT(shown(), IsEmpty());
  EXPECT_TRUE(popupMgr().ExsitPopup());  // the promotion
  visitStage();
  EXPECT_THAT(shown(), ElementsAre("请为自己起名"));
}

TEST_F(CityTest, WhatOneShowingHasMadeGoesWithIt) {
  LogIn();
  const auto count = [&] {
    Seconds(1);
    int nodes = 0;
    WalkShown(client.host.gui.GetRoot(), [&](Node&) { ++nodes; });
    return Line("", {nodes, UserMgr().CountSubscriptions(), EventMgr().CountSubscriptions(),
                     UserMgr().Hero()->CountSubscriptions()});
  };
  const auto showAgain = [&] { City().OnHide(), City().OnShow({10001, 500, 500, 0}); };
  showAgain();
  const std::string before = count();
  for (int i = 0; i < 20; ++i) showAgain();
  EXPECT_EQ(count(), before);
}

}  // namespace

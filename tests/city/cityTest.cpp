#include "base/eventMgr.h"
#include "city/cityHud.h"
#include "city/mainScene.h"
#include "feature/quest/taskMgr.h"
#include "host/gui/label.h"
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
  const Table step{{"Type", "角色改名"}, {"Id", 0}, {"CompCount", 0}};
  Tell("c_task_info_update", {1, Table{{"Id", 10004},
                                       {"Type", int{TASK_TYPE_MAIN}},
                                       {"Status", int{TASK_STATUS_HAS}},
                                       {"LoopTimes", 0},
                                       {"Cond", Table::List({step})}}});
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

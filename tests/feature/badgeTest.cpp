#include "feature/badge.h"

#include <set>

#include "base/eventMgr.h"
#include "city/cityHud.h"
#include "city/mainScene.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "sim/practiceFixture.h"

namespace {

// A dot on the button for recruiting, which nothing else lights here.
class BadgeTest : public PracticeTest {
 protected:
  BadgeTest() {
    LogIn();
    RedDotMgr().Answer(100, [this] { return ++asked, draws; });
    Seconds(4);  // all of them have been asked once
  }

  Node& On(Name button) {
    return dynamic_cast<clsMainScene&>(*sceneMgr().GetCurScene()).Hud()->Comp(button);
  }
  std::size_t Badges(Name button) { return On(button).ChildNodes().size() - 1; }  // beside its name

  int draws = 0, asked = 0;
};

TEST_F(BadgeTest, ABadgeComesAndGoesWithItsReason) {
  Seconds(1);
  const std::size_t before = Badges("LotteryBtn");
  for (const int reason : {1, 0, 5, 0}) {
    draws = reason;
    Seconds(1);
    EXPECT_EQ(Badges("LotteryBtn"), before + (reason ? 1 : 0));
  }
}

TEST_F(BadgeTest, TheGuildsButtonTellsOfWishesAndSpying) {
  const Node& button = uiMgr().GetUiViewObj("main/mainMenuFactory")->Comp("Btn5");
  const std::size_t before = button.ChildNodes().size();
  const auto tell = [&](Name message, const Args& fields) {
    serverMessages().Handle(message, fields);
    Seconds(1);
    return button.ChildNodes().size() - before;
  };
  const Node& away = On("SecondPage");
  EXPECT_TRUE(away.IsVisible() && away.ChildNodes().empty());
  EXPECT_EQ(tell("c_guild_wish_window_list", {3, 0, 0, Table()}), 1u);
  EXPECT_EQ(away.ChildNodes().size(), 1u);  // its page is away
  Tap(Vec2{1240, 662});
  EXPECT_FALSE(away.IsVisible());
  EXPECT_EQ(tell("c_guild_wish_window_list", {0, 0, 0, Table()}), 0u);
  EXPECT_EQ(tell("c_return_guildpvp_front_message_info", {0, 1}), 1u);
  EXPECT_EQ(tell("c_return_guildpvp_front_message_info", {0, 2}), 0u);
}

TEST_F(BadgeTest, WhoFoldsTheActivitiesAwaySeesThatOneCalls) {
  const Node& fold = On("ActivityFold");
  std::size_t calling = 0;
  for (const auto& [check, row] : setting().GetReadable("setting/reddot_cfg")["CheckCfg"_n]) {
    RedDotMgr().Answer(check.Int(), [&] { return calling; });
  }
  for (calling = 0; calling < 2; ++calling) {
    EventMgr().DispatchEvent("TIME_POINT_CHANGE"_n);
    Seconds(4);
    EXPECT_EQ(fold.ChildNodes().size(), calling);
  }
  EXPECT_FALSE(fold.IsVisible());
  Tap(Vec2{1240, 100});
  EXPECT_TRUE(fold.IsVisible());
}

// He would look for its button.
TEST(DotTest, AGuildInvitesWhoHasNoGuildsYet) {
  Player player;
  const Client::Scope scope(player.client);
  player.SkipPrologue();
  player.TapEnter("newcomer");
  player.Seconds(8);
  serverMessages().Handle("c_guild_new_recruit", {1});
  player.Seconds(2);
  const clsMainScene& city = dynamic_cast<clsMainScene&>(*sceneMgr().GetCurScene());
  EXPECT_TRUE(city.Hud()->Comp("SecondPage").ChildNodes().empty());
}

// The button for the ways to play has a badge for any of them; the list tells which.
TEST_F(BadgeTest, TheWayToPlayThatCallsIsMarked) {
  ShowMethodView();
  Seconds(0.5);
  Lines marked;
  for (const auto& row : dynamic_cast<clsCompBaseUI&>(*GetObjMethodView()).Rows("List")) {
    if (row->Comp("Mark").IsVisible()) marked.push_back(row->Comp<Label>("NameLab").GetText());
  }
  EXPECT_THAT(marked, testing::IsSupersetOf({"竞技场", "符文圣地", "关卡", "文明之战", "成就"}));
  EXPECT_THAT(marked, Not(Contains("组队")));
}

// The next window shows where it is that something waits.
TEST(DotTest, ADotLeadsToAPlaceThatIsMarked) {
  const struct {
    Name view;
    std::vector<int> checks;
  } places[] = {
      {"MercenarynewView", {1, 2, 4, 15, 17, 19, 31, 33}},
      {"SkillMainView", {21, 22}},
      {"WeaponnewView", {11, 12, 311}},
      {"ArmorView", {306, 307, 308, 313}},
      {"GodBodyView", {318, 319, 320}},
      {"ItemView", {303}},
      {"StageView", {50, 51}},
      {"HomeTownView", {220, 221, 224}},
      {"AchievementView", {24, 25, 26, 27}},
      {"MailView", {71}},
  };
  std::set<std::string> called;
  for (const char* const account : {"guest", "veteran"}) {
    Player player;
    const Client::Scope scope(player.client);
    player.TapEnter(account);
    player.Seconds(8);
    const Name dot = resMgr().CreateSprite("通用_红点")->GetTexture();
    for (const auto& [view, checks] : places) {
      if (std::ranges::none_of(checks, [](int id) { return RedDotMgr().ResultOf(id); })) continue;
      called.insert(view.Str());
      uiMgr().Show(view);
      player.Seconds(0.5);
      ASSERT_EQ(uiMgr().GetCurUiName(), view);
      int marks = 0;
      Player::WalkShown(uiMgr().GetCurUi()->GetUiParent(), [&](Node& node) {
        const auto* const sprite = dynamic_cast<const Sprite*>(&node);
        marks += sprite && sprite->GetTexture() == dot;
      });
      EXPECT_GT(marks, 0) << account << " " << view.Str();
      uiMgr().CloseAllUi();
      player.Seconds(0.5);
    }
  }
  EXPECT_EQ(called.size(), std::size(places));
}

// What the button for the ways to play counts, one of them stands for.
TEST_F(BadgeTest, EveryReasonToPlayMarksItsWay) {
  std::set<int> marked;
  for (const auto& [id, way] : setting().Get("setting/method_cfg"_n)) {
    for (const auto& [place, badge] : way["Badges"_n]) marked.insert(badge.Int());
  }
  const Value& button =
      setting().Get("setting/reddot_cfg"_n)["UICfg"_n]["main/mainSceneUi"_n]["Btn3"_n];
  for (const auto& [place, check] : button["CheckIds"_n]) {
    EXPECT_TRUE(marked.contains(check.Int())) << check.Int();
  }
}

TEST_F(BadgeTest, ANumberFollowsItsCountUpTo99) {
  EXPECT_TRUE(Until([&] { return Badges("MailBtn18") == 1 && Shows("4"); }, 1));
  for (const auto& [count, text] : {std::pair(99, "99"), {100, "+"}, {3, "3"}}) {
    serverMessages().Handle("c_new_mail_list", {count});
    Seconds(1);
    EXPECT_TRUE(Shows(text));
    EXPECT_EQ(Badges("MailBtn18"), 1u);
  }
  EXPECT_FALSE(Shows("+"));
}

TEST_F(BadgeTest, OneCheckAFrameAndOnlyThoseThatAreOld) {
  int calls = 0, mail = 0;
  for (const int id : {41, 42, 221, 314, 321, 110})
    RedDotMgr().Answer(id, [&] { return ++calls, 0; });
  RedDotMgr().Answer(71, [&] { return ++mail, 1; });
  for (int frame = 0; frame < 120; ++frame) {
    const int before = calls + asked + mail;
    Frames();
    EXPECT_LE(calls + asked + mail, before + 1);
  }
  EXPECT_GE(calls, 10);
  EXPECT_EQ(mail, 0);  // it waits for its event
  EventMgr().DispatchEvent("MAIL_NEW_UPDATE");
  Seconds(1);
  EXPECT_EQ(mail, 1);
}

TEST_F(BadgeTest, TheWidgetsOfOneFriendHaveTheirOwn) {
  RedDotMgr().AnswerOne(202, [](const Args& friendUid) { return friendUid[0] == 7; });
  Node &first = On("fightingRankBtn"), &second = On("SettingBtn");
  const auto count = [&] { return first.ChildNodes().size() + second.ChildNodes().size() - 2; };
  EXPECT_TRUE(RedDotMgr().InsHandle("friends", {&first, &second}, 202, {7}));
  EXPECT_TRUE(RedDotMgr().InsHandle("friends", {&first, &second}, 202, {7}));
  EXPECT_EQ(count(), 2u);
  RedDotMgr().RemoveInsIcon("friends", &first);
  EXPECT_EQ(count(), 1u);
  EXPECT_FALSE(RedDotMgr().InsHandle("friends", {&second}, 202, {8}));
  EXPECT_EQ(count(), 0u);
}

TEST_F(BadgeTest, NothingWaitsInAClosedFeature) {
  constexpr int kArena = 16, kDuels = 42;
  int arena = 0;
  RedDotMgr().Answer(kDuels, [&] { return ++arena; });
  RedDotMgr().AnswerOne(kDuels, [](const Args&) { return true; });
  for (const int status : {0, 1}) {
    serverMessages().Handle("c_funcopen_list",
                            {Table::List({Table{{"id", kArena}, {"status", status}}})});
    EventMgr().DispatchEvent("ATHLETICS_UPDATE");
    Seconds(1);
    EXPECT_EQ(arena > 0, status == 1);
    EXPECT_EQ(RedDotMgr().InsHandle("duels", {&On("ShopBtn")}, kDuels, {}), status == 1);
  }
}

}  // namespace

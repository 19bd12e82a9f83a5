/*
 * Leads two players through an evening together: they become friends, chat, visit, win a stage for
 * two, found a guild and look at the ranking. The steps form one long test, and later ones need
 * what earlier ones made, such as the friendship or the guild. Each tap is followed by frames for
 * both clients, so that what one does can reach the other before the next tap.
 */
#include "sim/sharedStageFixture.h"

namespace {

// Two players who share an evening by nothing but taps and typing.
class EveningOfFriendsTest : public SharedStageTest {
 protected:
  static constexpr Vec2 kClose{1180, 56}, kPlay{1118, 500}, kNextPage{1240, 662}, kMenu{1170, 276};
  static constexpr double kToIcon = 38;  // from the text below it

  void Press(Player& player, const std::string& text, double above = 0) {
    // The same button is tapped by both in turn, so a failure needs the account to tell whose tap
    // it was.
    SCOPED_TRACE(player.client.Get<LoginData>().Account);
    player.Tap(text, above);
    Both(20);
  }
  void Press(Player& player, Vec2 at) {
    player.Tap(at);
    Both(20);
  }
  void CloseWindows(Player& player) {
    // Asked through On, since uiMgr() would otherwise answer for the first player. Five tries at
    // most keep a window that won't close from hanging the test.
    const auto isOpen = [] { return !uiMgr().GetCurUiName().Empty(); };
    for (int i = 0; i < 5 && On(player, isOpen); ++i) Press(player, kClose);
  }
  void Type(Player& player, Vec2 at, const std::string& text) {
    player.Tap(at);
    // The tap before it puts the cursor into the field; the text then arrives as one input,
    // without single keys.
    player.client.host.Inject(input::TextInput{text});
    Both(1);
  }
};

TEST_F(EveningOfFriendsTest, TheyMeetFightFoundAGuildAndAreRanked) {
  Player& anna = *this;
  Player& ben = mate;
  LogInBoth("35001", "veteran");
  const std::string annaName = "试用35001", benName = "老兵";

  // One finds the other by name.
  for (Player* const player : {&anna, &ben}) {
    Press(*player, kNextPage);
    Press(*player, "好友", kToIcon);
  }
  Press(anna, "添加");
  Type(anna, {350, 626}, benName);
  Press(anna, "查找");
  Press(anna, "申请");
  Press(ben, "申请");
  Press(ben, "接受");
  for (Player* const player : {&anna, &ben}) Press(*player, "好友");
  Press(anna, benName);
  Type(anna, {935, 626}, "一起打第二关？");
  Press(anna, "发送");
  Press(ben, annaName);
  EXPECT_TRUE(ben.Shows("一起打第二关？"));
  // Contains looks for a whole text equal to 1, as a badge would show, so a 1 within a longer text
  // does no harm.
  EXPECT_THAT(ben.Texts(), Not(Contains("1")));  // nothing is unread

  // He has a page, and she likes it.
  Press(ben, kClose);
  Press(ben, kMenu);
  Press(ben, "角色", kToIcon);
  Press(anna, "主页");
  Press(anna, "点赞");
  // Both screens must show the like, the one who gave it and the one who got it.
  EXPECT_TRUE(anna.Shows("人气 1   第1名") && ben.Shows("人气 1   第1名"));

  // She looks in on his home, and he hears of it.
  Press(anna, "拜访家园");
  EXPECT_TRUE(anna.Shows(benName + "的家园"));
  Press(anna, "查看");
  Press(anna, Vec2{640, 690});
  EXPECT_TRUE(anna.Shows("今天这里一切安好"));

  // A room, and the fight for two.
  for (Player* const player : {&anna, &ben}) {
    CloseWindows(*player);
    Press(*player, kPlay);
    Press(*player, "组队");
  }
  Press(anna, "创建队伍");
  Press(ben, "刷新");
  Press(ben, "加入");
  Press(ben, "准备");
  Press(anna, "出击");
  Press(ben, "同意");
  ASSERT_TRUE(BothUntil([&] { return IsIn() && On(ben, IsIn); }));
  ExpectWinForBoth();
  const auto isBack = [] { return sceneMgr().IsMainScene() && !loading().IsLoading(); };
  ASSERT_TRUE(BothUntil([&] {
    for (Player* const player : {&anna, &ben}) {
      // Only who is still in the stage taps; a tap at this spot after the return would hit the
      // main scene instead.
      if (!On(*player, isBack)) player->Tap(Vec2{640, 690});
    }
    return isBack() && On(ben, isBack);
  }));
  Both(60);
  CloseWindows(ben);
  EXPECT_TRUE(ben.Shows(annaName + "拜访了你的家园"));

  // A guild for both.
  for (Player* const player : {&anna, &ben}) {
    CloseWindows(*player);
    Press(*player, kNextPage);
    Press(*player, "公会", kToIcon);
  }
  Type(anna, {1000, 425}, "夜行");
  Press(anna, "创建");
  Type(ben, {900, 220}, "夜行");
  Press(ben, "查找");
  Press(ben, "申请");
  // This opens the list of those who have applied, where his request waits to be accepted.
  Press(anna, "申请");
  Press(anna, "接受");
  EXPECT_TRUE(anna.Shows("人数：2"));

  for (Player* const player : {&anna, &ben}) {
    CloseWindows(*player);
    Press(*player, "排行", kToIcon);
    EXPECT_THAT(player->Texts(), testing::IsSupersetOf({annaName, benName}));
    // Each of the two rows carries the guild's name, so it must appear twice.
    EXPECT_EQ(std::ranges::count(player->Texts(), "夜行"), 2);
  }
}

}  // namespace

// A new account on the first days of its server. Each login is a new start of the program.

#include "feature/activity/sevenDay.h"
#include "feature/activity/welfare.h"
#include "feature/badge.h"
#include "feature/mail.h"
#include "record/item/bag.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"

namespace {

constexpr int kMorning = 1'800'000'000, kDay = 86400;  // the 15th of a month

class Newcomer : public Player {
 public:
  Newcomer(const std::string& data, int day) : Player({}, {1280, 720}, data) {
    // An earlier start may have written it.
    std::string table = *client.host.files.Read("script/setting/practice.cfg");
    const auto change = [&](std::string_view from, std::string_view to) {
      const std::size_t at = table.find(from);
      if (at != table.npos) Write("practice", table.replace(at, from.size(), to));
    };
    change("FinishDrama = 0", "FinishDrama = 4, Guided = true, AllOpen = true, PushesSeen = true");
    change("Level = 1, Exp = 0", "Level = 40, Exp = 0");
    const Tuned quick(PracticeServer::Cfg(), "PasswordRounds"_n, 1);
    client.host.time.SetWall(kMorning + (day - 1) * kDay);
    TapEnter("newcomer");
    Seconds(6);
  }
  ~Newcomer() { EXPECT_THAT(errors, IsEmpty()); }

  void Open(Name view, const char* page = "") {
    uiMgr().CloseAllUi();
    uiMgr().Show(view, {page});
    Seconds(0.5);
  }
  // Presses the first such button and closes all that shows what was won.
  void Take(const std::string& button) {
    std::optional<Vec2> first;  // the others may be below the edge
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (first || node.Kind() != NodeKind::Label || node.As<Label>()->GetText() != button) return;
      first = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
    });
    ASSERT_TRUE(first) << button;
    Tap(*first);
    Seconds(1);
    EXPECT_TRUE(Shows("获得物品"));
    for (int i = 0; i < 5 && Shows("获得物品"); ++i) {
      Tap("获得物品");
      Seconds(0.5);
    }
  }
  int Count(std::string_view text) const {
    return static_cast<int>(std::ranges::count(Texts(), text));
  }

  Client::Scope scope{client};
};

TEST(FirstWeekTest, EachDayBringsItsOwnAndWhatWasTakenStays) {
  constexpr int kFirstFriend = 53005, kSecondFriend = 53008, kEvent = 123, kLastDay = 7;
  const TestFolder folder;
  const std::string data = folder / "data/";
  int taken = 0;
  for (int day = 1; day <= kLastDay; ++day) {
    SCOPED_TRACE(day);
    {
      Newcomer player(data, day);
      EXPECT_EQ(RedDotMgr().ResultOf(kEvent), 1);
      player.Open("SevenActivityView");
      for (int tab = 1; tab <= kLastDay; ++tab) {
        EXPECT_EQ(player.Count("第" + std::to_string(tab) + "天"), tab <= day) << tab;
      }
      EXPECT_EQ(player.Count("已领取"), taken);
      player.Take("领取");
      EXPECT_EQ(player.Count("已领取"), ++taken);

      player.Open("WelfareView");
      const double first = bag().GetItemAmountByItemId(kFirstFriend);
      const double second = bag().GetItemAmountByItemId(kSecondFriend);
      player.Take("签到");
      EXPECT_EQ(bag().GetItemAmountByItemId(kFirstFriend) - first, day == 2 ? 40 : 0);
      EXPECT_EQ(bag().GetItemAmountByItemId(kSecondFriend) - second, day == 7 ? 40 : 0);
    }
    if (day != 2) continue;
    Newcomer again(data, day);
    again.Open("WelfareView");
    EXPECT_EQ(again.Count("签到"), 0);
    EXPECT_TRUE(again.Shows("本月累计签到2天"));
    again.Open("SevenActivityView");
    EXPECT_EQ(again.Count("已领取"), taken);
  }

  for (const bool isFirst : {true, false}) {
    Newcomer player(data, kLastDay + 1);
    EXPECT_EQ(sevenDay().GetSevenCurDay(), 0);
    player.Open("MailView");
    EXPECT_EQ(player.Shows("开服盛宴奖励"), isFirst);
    if (!isFirst) continue;
    player.Tap("全部领取");
    player.Seconds(1);
    player.Tap("获得物品");
    player.Seconds(0.5);
    player.Tap("清空已读");
    player.Seconds(1);
    EXPECT_FALSE(player.Shows("开服盛宴奖励"));
  }
}

}  // namespace

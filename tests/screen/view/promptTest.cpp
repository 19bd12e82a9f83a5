/*
 * Checks the messages that are laid over the screen: toasts, reports, combat lines, marquees and
 * alerts. The fixture puts a prompt manager of its own on the root, and See() walks its node tree
 * to collect the texts in view with their height and alpha. Most tests add messages, advance the
 * clock and compare what See() or Texts() returns, since how long and where a message stands is
 * what counts.
 */
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/viewFixture.h"

namespace {

class PromptTest : public ViewsTest {
 protected:
  PromptTest() {
    prompt.OnCreate();
    prompt.SetPosition(640, 360);
    prompt.JoinIn(root);
  }
  ~PromptTest() override { prompt.OnDestroy(); }

  struct Seen {
    std::string text;
    double y;  // from the middle of the screen
    double alpha;
  };
  // The texts that the player sees, from the top down.
  std::vector<Seen> See() {
    std::vector<Seen> seen;
    Collect(*prompt.GetUiParent(), 255, seen);
    std::ranges::sort(seen, {}, &Seen::y);
    return seen;
  }
  std::vector<std::string> Texts() {
    std::vector<std::string> texts;
    for (const Seen& seen : See()) texts.push_back(seen.text);
    return texts;
  }

  clsComp2DPromptMgr prompt;

 private:
  static void Collect(const Node& node, double alpha, std::vector<Seen>& seen) {
    if (!node.IsVisible()) return;
    // Alpha is multiplied on the way down, so a label under a fully faded parent counts as unseen.
    alpha *= node.GetAlpha() / 255;
    const auto* const label = dynamic_cast<const Label*>(&node);
    if (label && !label->GetText().empty() && alpha > 0) {
      const Size size = label->GetSize();
      const Vec2 middle = label->ConvertToWorldSpace(size.w / 2, size.h / 2);
      // Heights are measured from the middle of the screen, so anything above it is negative.
      seen.push_back({label->GetText(), middle.y - 360, alpha});
    }
    for (const Node* child : node.ChildNodes()) Collect(*child, alpha, seen);
  }
};

TEST_F(PromptTest, ToastsStackUpAndTheNewestThreeStay) {
  prompt.AddPrompt("0");
  Seconds(0.3);
  EXPECT_NEAR(See()[0].y, 0, 0.1);
  for (int i = 1; i < 8; ++i) prompt.AddPrompt(std::to_string(i));
  EXPECT_EQ(See().size(), 7u);
  Seconds(0.7);
  const std::vector<Seen> seen = See();
  ASSERT_EQ(seen.size(), 3u);
  EXPECT_EQ(seen[2].text, "7");
  // The middle of the newest toast lies half its height above 0. At -20 the height is 40, and the
  // two older ones belong at -60 and -100.
  const double height = -2 * seen[2].y;  // its lower edge lies on the middle
  EXPECT_NEAR(seen[1].y, -1.5 * height, 0.1);
  EXPECT_NEAR(seen[0].y, -2.5 * height, 0.1);
  Seconds(3);
  EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(PromptTest, WhatIsToldAgainOverAFightStandsThereOnce) {
  constexpr bool kIsBare = true;
  prompt.AddPrompt("能量已满!", kIsBare);
  for (int i = 0; i < 4; ++i) {
    prompt.AddPrompt("能量不足", kIsBare);
    Seconds(1);
  }
  // The full message has run out in these four seconds. The repeated one was renewed each second
  // and still stands just once.
  EXPECT_THAT(Texts(), ElementsAre("能量不足"));
  prompt.AddPrompt("能量已满!", kIsBare);
  EXPECT_THAT(Texts(), ElementsAre("能量不足", "能量已满!"));
  Seconds(3.1);
  EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(PromptTest, LongToastIsHigherAndItsNeighboursMakeRoom) {
  prompt.AddPrompt("第一条");
  prompt.AddPrompt("这一条提示长到一行放不下，所以它要占两行，框也更高。");
  prompt.AddPrompt("第三条");
  Seconds(0.4);
  const std::vector<Seen> seen = See();
  // lines is half the height of the long toast. If the newest lies at -20, oneLine is 40 and the
  // long one begins at -40. With its middle at -75, lines is 35, and the first toast belongs at
  // -60 - 70 = -130.
  const double oneLine = -2 * seen[2].y, lines = seen[2].y - oneLine / 2 - seen[1].y;
  EXPECT_GT(2 * lines, oneLine + 20);
  EXPECT_NEAR(seen[0].y, -1.5 * oneLine - 2 * lines, 0.1);
}

TEST_F(PromptTest, NewReportReplacesTheOneBefore) {
  prompt.AddReportMsg("one", 10);
  Seconds(9);
  EXPECT_THAT(Texts(), ElementsAre("one"));
  prompt.AddReportMsg("two", 1);
  Seconds(1);
  EXPECT_THAT(Texts(), ElementsAre("two"));
  Seconds(1);
  // The report that was replaced must not come back either.
  EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(PromptTest, PartnerKeepsTheIconUntilAnotherOneComes) {
  const auto icons = [this] { return client.host.sweep.Living().size(); };
  prompt.AddTeamReportMsg("one", "通用_数字底");
  Frames();
  const std::size_t before = icons();
  prompt.AddTeamReportMsg("two");
  prompt.AddTeamReportMsg("three", "通用_数字底");
  Frames();
  // The second message brings no icon and the third replaces the first one's. An icon that was not
  // let go would raise the count.
  EXPECT_EQ(icons(), before);
}

TEST_F(PromptTest, CombatLinesClimbAndThreeAreTheMost) {
  for (const char* line : {"1", "2", "3", "4"}) prompt.AddCombatInfoBar(line);
  Seconds(0.4);
  const std::vector<Seen> seen = See();
  ASSERT_EQ(seen.size(), 3u);
  EXPECT_EQ(seen[2].text, "4");
  // The newest line is the lowest. The oldest of the three stands two steps above it, 44 in all.
  EXPECT_NEAR(seen[2].y, -163, 0.1);
  EXPECT_NEAR(seen[0].y, -163 - 44, 0.1);
}

TEST_F(PromptTest, CombatLineThatIsToldAgainOnlyStaysLonger) {
  prompt.AddCombatInfoBar("charging");
  prompt.AddCombatInfoBar("charging");
  prompt.AddCombatInfoBar("coming");
  Seconds(3);
  // Told again at 3 seconds, "charging" outlasts "coming", which has gone by 5. A repeat must not
  // add a second line.
  prompt.AddCombatInfoBar("charging");
  Seconds(2);
  EXPECT_THAT(Texts(), ElementsAre("charging"));
  Seconds(2);
  prompt.AddCombatInfoBar("charging");
  Seconds(1);
  EXPECT_THAT(Texts(), ElementsAre("charging"));
}

TEST_F(PromptTest, MarqueesRunInTurnEachAsOftenAsAsked) {
  prompt.AddMarqueeMsg("one", 2);
  prompt.AddMarqueeMsg("two");
  std::vector<std::string> runs;
  double last = 0;
  // 30 seconds at 30 frames each, long enough for all three passes.
  for (int i = 0; i < 30 * 30; ++i) {
    Frames();
    Ref<Label> text;
    for (const Seen& seen : See()) {
      // Only a change of text is noted, so the two passes of "one" make a single entry.
      if (runs.empty() || runs.back() != seen.text) runs.push_back(seen.text);
    }
    last = See().empty() ? last : i;
  }
  EXPECT_THAT(runs, ElementsAre("#l4one", "#l4two"));
  // 673 * 3 / 400 is about 5.05 seconds. Two passes of "one" and one of "two" end after about
  // 15.1.
  const double pass = (640 + 33) * 3 / 400.0;  // seconds, for three letters of half width
  EXPECT_NEAR(last / 30, 3 * pass, 0.5);
}

TEST_F(PromptTest, AlertAnswersWithItsButtons) {
  std::string calls;
  const AlertOptions both{.CallBack = [&] { calls += "1"; },
                          .CallBackFunc2 = [&] { calls += "2"; }};
  const auto tap = [&](double x, AlertOptions options) {
    prompt.AddAlertMsg("sure?", std::move(options));
    Tap(x, 460);
    // Tells whether the tap has closed the alert.
    return See().empty();
  };
  // With two callbacks there are two buttons, at 550 and 730. With one or none there is a single
  // button at 640, which closes the alert in either case.
  EXPECT_TRUE(tap(550, both));
  EXPECT_TRUE(tap(730, both));
  EXPECT_TRUE(tap(640, {.CallBack = both.CallBack}));
  EXPECT_TRUE(tap(640, {}));
  EXPECT_FALSE(tap(640, {.CallBack = both.CallBack, .NoBtn = true}));
  // Without a button a tap changes nothing, so the alert has to be taken away by call.
  prompt.DelAlertMsg();
  EXPECT_THAT(Texts(), IsEmpty());
  EXPECT_EQ(calls, "121");
}

TEST_F(PromptTest, AlertsWaitInARow) {
  std::string answers;
  const auto ask = [&](const std::string& who, bool isFirst = false) {
    return prompt.AddAlertMsg(
        who, {.CallBack = [&answers, who] { answers += who; }, .GoesFirst = isFirst});
  };
  const auto seen = [&] { return Texts().size() > 1 ? Texts()[1] : ""; };  // below the title
  ask("a");
  const int taken = ask("b");
  ask("c");
  EXPECT_EQ(seen(), "a");
  // It steps in front of the open alert, which returns once this one is answered.
  ask("!", true);
  EXPECT_EQ(seen(), "!");
  // The number that AddAlertMsg() returned takes "b" out of the row while it still waits, so three
  // taps answer "!", "a" and "c".
  prompt.DelAlertMsg(taken);
  for (int i = 0; i < 3; ++i) Tap(640, 460);
  EXPECT_EQ(answers, "!ac");
  EXPECT_THAT(Texts(), IsEmpty());
}

TEST_F(PromptTest, AFloodOfToastsLeavesTheNewest) {
  for (int i = 1; i <= 4000; ++i) prompt.AddPrompt(std::to_string(i));
  Seconds(1);
  EXPECT_THAT(Texts(), ElementsAre("3998", "3999", "4000"));
}

}  // namespace

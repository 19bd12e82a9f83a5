#include "app/replay.h"

#include <gmock/gmock.h>

#include <fstream>

#include "core/error.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/host.h"
#include "support/testFolder.h"

using testing::HasSubstr;

namespace {

class ReplayTest : public testing::Test {
 protected:
  Replay Read(const std::string& text) {
    std::ofstream(folder / "steps.txt") << text;
    return Replay::Read(folder / "steps.txt");
  }

  TestFolder folder;
};

TEST_F(ReplayTest, TellsWhichLineIsWrong) {
  for (const std::string line :
       {"jump", "tap 5", "tap 5 five", "tap 5 5 5 5", "key", "key Home2", "wait", "wait soon",
        "shot", "lift one", "until scene 5", "until scene=none", "type", "send", "send s_a {1,"}) {
    try {
      Read("# begins well\n\nwait 1\n" + line + "\n");
      ADD_FAILURE() << line;
    } catch (const AssertError& error) {
      EXPECT_THAT(error.what(), HasSubstr("steps.txt:4: not understood: " + line));
    }
  }
  EXPECT_THROW(Replay::Read(folder / "none.txt"), AssertError);
}

TEST_F(ReplayTest, PlaysStepByStepInTheDesignSpace) {
  // The design space lies in the middle of this device, 160 pixels from its sides.
  Host host({.writable = folder / "data", .device = {1600, 720}, .quiet = true});
  const Hold<Button> button = host.gui.CreateButton("a.png", "b.png");
  button->SetSize(10, 10);
  button->SetPosition(160 + 740, 200);
  host.gui.SetRoot(button);

  std::vector<std::string> seen;
  button->On(UiEvent::OnLButtonUp, [&] { seen.push_back("click"); });
  Replay replay = Read("tap 740 200\nwait 0.5\nkey F2\nshot a b.png\nwait 0.5\n");
  while (!replay.Done() && host.time.NowMs() < 2000) {
    if (const auto picture = replay.Play(host, {})) seen.push_back(*picture);
    host.Step(Host::kFrameMs);
    if (host.keys.IsKeyDown(113)) seen.push_back("F2 down");
  }
  EXPECT_THAT(seen, testing::ElementsAre("click", "F2 down", "a b.png"));
  EXPECT_NEAR(static_cast<double>(host.time.NowMs()), 1000, 300);
}

TEST_F(ReplayTest, FingersAndKeysStayDownUntilTheyAreLifted) {
  Host host({.writable = folder / "data", .quiet = true});
  const Hold<Node> pad = host.gui.CreatePanel();
  pad->SetSize(2000, 2000);
  pad->Enable({UiEvent::OnLButtonDown, UiEvent::OnMouseMove, UiEvent::OnLButtonUp});
  host.gui.SetRoot(pad);
  std::string seen;
  for (const auto& [event, verb] :
       {std::pair(UiEvent::OnLButtonDown, "press"), std::pair(UiEvent::OnMouseMove, "move"),
        std::pair(UiEvent::OnLButtonUp, "lift")}) {
    pad->On(event, [&, verb = verb](const Touch& touch) {
      seen += text::Format("%s %d at %d, ", {verb, touch.id, touch.x});
    });
  }
  Replay replay = Read("down W\npress 10 5\npress 20 5 1\nmove 30 5\nlift 1\nlift\ndown A\nup W\n");
  while (!replay.Done()) {
    replay.Play(host, {});
    host.Step(Host::kFrameMs);
  }
  EXPECT_EQ(seen, "press 0 at 10, press 1 at 20, move 0 at 30, lift 1 at 20, lift 0 at 30, ");
  EXPECT_TRUE(host.keys.IsKeyDown('A') && !host.keys.IsKeyDown('W'));
}

TEST_F(ReplayTest, WaitsForAFieldOfTheStateOrGivesUp) {
  Host host({.writable = folder / "data", .quiet = true});
  const auto state = [&] { return host.time.NowMs() < 300 ? "stage=none hp=10" : "stage=7 hp=10"; };
  Replay replay = Read("until stage=7 60\nuntil hp=1 1\nshot never.png\n");
  while (!replay.Done()) {
    EXPECT_FALSE(replay.Play(host, state));
    host.Step(Host::kFrameMs);
  }
  EXPECT_EQ(replay.Missed(), "hp=1");
  EXPECT_NEAR(static_cast<double>(host.time.NowMs()), 1300, 100);
}

}  // namespace

#include "app/replay.h"

#include <gmock/gmock.h>

#include <fstream>

#include "core/error.h"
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
  for (const std::string line : {"jump", "tap 5", "tap 5 five", "tap 5 5 5", "key", "key Home2",
                                 "wait", "wait soon", "shot"}) {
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
  Replay replay = Read("tap 740 200\nwait 0.5\nkey F2\nshot a.png\nwait 0.5\n");
  while (!replay.Done() && host.time.NowMs() < 2000) {
    if (const auto picture = replay.Play(host)) seen.push_back(*picture);
    host.Step(Host::kFrameMs);
    if (host.keys.IsKeyDown(113)) seen.push_back("F2 down");
  }
  EXPECT_THAT(seen, testing::ElementsAre("click", "F2 down", "a.png"));
  EXPECT_NEAR(static_cast<double>(host.time.NowMs()), 1000, 300);
}

}  // namespace

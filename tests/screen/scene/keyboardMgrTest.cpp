/*
 * Feeds raw key events into the simulated host and checks which handlers answer. The handlers
 * append words to one string, and Heard returns and empties it, so a check sees what came since
 * the last one.
 */
#include "screen/scene/sceneFixture.h"

namespace {

class KeyboardTest : public ScenesTest {
 protected:
  void Key(int code, bool isDown) {
    client.host.Inject(input::KeyInput{code, isDown});
    Frames();
  }
  void Press(int code) {
    Key(code, true);
    Key(code, false);
  }
  Closure<void()> Says(const std::string& word) {
    return [this, word] { heard += word + " "; };
  }
  std::string Heard() { return std::exchange(heard, ""); }

  std::string heard;
};

TEST_F(KeyboardTest, OnlyTheFirstHandlerOfAKeyRuns) {
  Show("MainScene", 1);
  win32().RegisterKeyDown("one", 'K', Says("one"));
  win32().RegisterKeyDown("two", 'K', Says("two"));
  // The key counts as released before its up handler runs, hence "up" and not "held".
  win32().RegisterKeyUp("two", 'K', [this] { heard += win32().IsKeyDown('K') ? "held " : "up "; });
  Key('K', true);
  Key('K', true);  // it repeats
  Key('K', false);
  EXPECT_EQ(Heard(), "one up ");
  win32().UnregisterKeyDown("one", 'K');
  // Taking away a handler that is gone already does no harm to the other one.
  win32().UnregisterKeyDown("one", 'K');
  Press('K');
  EXPECT_EQ(Heard(), "two up ");
}

TEST_F(KeyboardTest, HandlersEndWithTheSceneUnlessTheyCrossIt) {
  win32().RegisterKeyDown("tool", 'T', Says("tool"), true);
  Press('T');
  EXPECT_EQ(Heard(), "");  // no scene yet
  for (const Name kind : {"MainScene", "CombatScene", "MiniScene", "MiniScene"}) {
    Show(kind, 2);
    // Pressed before anything is registered for S, so a handler left by the scene before would be
    // heard.
    Press('S');
    EXPECT_EQ(Heard(), "");
    win32().RegisterKeyDown("scene", 'S', Says("scene"));
    win32().RegisterKeyUp("scene", 'S', Says("up"));
    Press('T');
    Press('S');
    EXPECT_EQ(Heard(), "tool scene up ");
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(KeyboardTest, WhatWentDownWhileNobodyObeyedCanBeTakenUp) {
  Show("MainScene", 1);
  bool obeys = false;
  win32().RegisterKeyDown("hero", 'H', [&] { heard += obeys ? "strikes " : "waits "; });
  Key('H', true);
  obeys = true;
  // Runs the down handler again for a key still held; after the release the same call does
  // nothing.
  win32().TakeUp('H');
  Key('H', false);
  win32().TakeUp('H');
  EXPECT_EQ(Heard(), "waits strikes ");
}

TEST_F(KeyboardTest, AKeyStaysHeldFromSceneToScene) {
  Show("CombatScene", 2);
  Key('W', true);
  Show("MiniScene", 1);
  EXPECT_TRUE(win32().IsKeyDown('W'));
  Key('W', false);
  EXPECT_FALSE(win32().IsKeyDown('W'));
}

}  // namespace

#include "app/desktop/window.h"

#include <gmock/gmock.h>

#include <SDL.h>
#include <SDL_mixer.h>

#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "host/host.h"
#include "support/testFolder.h"

using testing::ElementsAre;

namespace {

// A window on a display and a sound device that do not exist, and a player.
class WindowTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
  }

  void Do(SDL_Event event) {
    SDL_PushEvent(&event);
    Frame();
  }
  void Frame() {
    window.Feed(host);
    host.Step(16);
    window.Show(host);
  }
  void Press(SDL_Keycode key, bool down = true) {
    SDL_Event event{.type = down ? Uint32(SDL_KEYDOWN) : Uint32(SDL_KEYUP)};
    event.key.keysym.sym = key;
    Do(event);
  }
  void Click(Uint8 button, bool down, int x, int y) {
    SDL_Event event{.type = down ? Uint32(SDL_MOUSEBUTTONDOWN) : Uint32(SDL_MOUSEBUTTONUP)};
    event.button.button = button;
    event.button.x = x;
    event.button.y = y;
    Do(event);
  }
  void Change(SDL_WindowEventID change) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = static_cast<Uint8>(change);
    Do(event);
  }

  static SDL_Window* Shown() {  // newer versions of SDL go on counting
    for (Uint32 id = 1;; ++id) {
      if (SDL_Window* const window = SDL_GetWindowFromID(id)) return window;
    }
  }

  TestFolder folder;
  Host host{{.writable = folder / "data", .quiet = true}};
  desktop::Window window{"test", host.app.DeviceSize()};
};

TEST_F(WindowTest, BringsWhatThePlayerDoes) {
  std::vector<std::string> seen;
  const Hold<Node> node = host.gui.CreatePanel();
  node->SetSize(2000, 2000);
  host.gui.SetRoot(node);
  const std::pair<UiEvent, const char*> events[] = {{UiEvent::OnLButtonDown, "down"},
                                                    {UiEvent::OnMouseMove, "move"},
                                                    {UiEvent::OnLButtonUp, "up"},
                                                    {UiEvent::OnRButtonDown, "right down"},
                                                    {UiEvent::OnRButtonUp, "right up"}};
  for (const auto& [event, name] : events) {
    node->Enable({event});
    node->On(event, [&seen, name = name](const Touch& touch) {
      seen.push_back(name + (" " + std::to_string(touch.id)) + " " +
                     std::to_string(static_cast<int>(touch.x)));
    });
  }
  Click(SDL_BUTTON_LEFT, true, 10, 20);
  SDL_Event move{.type = SDL_MOUSEMOTION};
  move.motion.x = 15;
  Do(move);  // without a button nothing moves
  move.motion.state = SDL_BUTTON_LMASK;
  Do(move);
  SDL_Event finger{.type = SDL_FINGERDOWN};
  finger.tfinger.x = 0.5;
  Click(SDL_BUTTON_LEFT, false, 15, 20);
  Do(finger);
  Click(SDL_BUTTON_RIGHT, true, 30, 20);
  Click(SDL_BUTTON_RIGHT, false, 30, 20);
  EXPECT_THAT(seen, ElementsAre("down 0 10", "move 0 15", "up 0 15", "down 0 640",
                                "right down -1 30", "right up -1 30"));
}

TEST_F(WindowTest, ShapesThatTouchHaveNoSeamInAWindowOfAnotherSize) {
  SDL_Window* const shown = Shown();
  SDL_Renderer* const renderer = SDL_GetRenderer(shown);
  const Hold<Node> root = host.gui.CreatePanel();
  host.gui.SetRoot(root);
  for (int column = 0; column < 80; ++column) {
    const Hold<Sprite> part = host.gui.CreateSprite("white.png");
    part->SetSize(16, 720);
    part->SetPosition(column * 16 + 8, 360);
    root->AddChild(part);
  }
  for (const int width : {1280, 1433, 1600}) {
    SDL_SetWindowSize(shown, width, width * 9 / 16);
    Frame();
    std::vector<Uint32> line(width);
    const SDL_Rect middle{0, 300, width, 1};
    ASSERT_EQ(
        SDL_RenderReadPixels(renderer, &middle, SDL_PIXELFORMAT_ARGB8888, line.data(), width * 4),
        0);
    EXPECT_EQ(std::ranges::count(line, Uint32{0xFF000000}), 0) << width;
  }
}

TEST_F(WindowTest, ThePictureLiesBetweenBlackBarsInAWindowOfAnotherShape) {
  SDL_Window* const shown = Shown();
  const Hold<Node> root = host.gui.CreatePanel();
  host.gui.SetRoot(root);
  const Hold<Sprite> yellow = host.gui.CreateSprite("white.png");
  yellow->SetColor(0xFFE433);
  yellow->SetSize(1280, 720);
  yellow->SetPosition(640, 360);
  root->AddChild(yellow);
  SDL_SetWindowSize(shown, 1600, 720);
  for (int frame = 0; frame < 3; ++frame) Frame();
  SDL_Renderer* const renderer = SDL_GetRenderer(shown);
  SDL_RenderSetLogicalSize(renderer, 0, 0);  // what is read counts from the window's edge
  Uint32 bar = 1;
  const SDL_Rect place{5, 300, 1, 1};
  ASSERT_EQ(SDL_RenderReadPixels(renderer, &place, SDL_PIXELFORMAT_ARGB8888, &bar, 4), 0);
  EXPECT_EQ(bar, 0xFF000000);
}

TEST_F(WindowTest, KeysHaveTheirWindowsCodes) {
  const std::pair<SDL_Keycode, int> keys[] = {
      {SDLK_a, 65},  {SDLK_7, 55},       {SDLK_F12, 123},   {SDLK_RETURN, 13},
      {SDLK_UP, 38}, {SDLK_EQUALS, 187}, {SDLK_MINUS, 189}, {SDLK_DELETE, 46}};
  for (const auto& [key, code] : keys) {
    Press(key);
    EXPECT_TRUE(host.keys.IsKeyDown(code)) << code;
    Press(key, false);
    EXPECT_FALSE(host.keys.IsKeyDown(code)) << code;
  }
  Press(SDLK_w);
  Change(SDL_WINDOWEVENT_FOCUS_LOST);
  EXPECT_FALSE(host.keys.IsKeyDown('W'));
}

TEST_F(WindowTest, LivesAndEndsWithItsClient) {
  std::vector<std::string> seen;
  host.app.hooks.EnterBackground = [&] { seen.push_back("background"); };
  host.app.hooks.EnterForeground = [&] { seen.push_back("foreground"); };
  Change(SDL_WINDOWEVENT_RESTORED);  // from its full size
  Change(SDL_WINDOWEVENT_MINIMIZED);
  Change(SDL_WINDOWEVENT_RESTORED);
  EXPECT_THAT(seen, ElementsAre("background", "foreground"));
  EXPECT_EQ(host.app.GetEnding(), App::Ending::None);
  Do({.type = SDL_QUIT});
  EXPECT_EQ(host.app.GetEnding(), App::Ending::Quit);
}

TEST_F(WindowTest, DrawsNothingWhileItIsMinimisedAndComesBackAsThingsAre) {
  const Hold<Sprite> sprite = host.gui.CreateSprite("white.png");
  sprite->SetSize(1280, 720);
  sprite->SetPosition(640, 360);
  host.gui.SetRoot(sprite);
  const auto shown = [] {
    Uint32 color = 0;
    const SDL_Rect middle{640, 300, 1, 1};
    SDL_RenderReadPixels(SDL_GetRenderer(Shown()), &middle, SDL_PIXELFORMAT_ARGB8888, &color, 4);
    return color;
  };
  Frame();
  const Uint32 before = shown();
  Change(SDL_WINDOWEVENT_MINIMIZED);
  sprite->SetColor(0xFFE433);
  Frame();
  EXPECT_EQ(shown(), before);
  Change(SDL_WINDOWEVENT_RESTORED);
  EXPECT_NE(shown(), before);
}

TEST_F(WindowTest, PlaysSoundsThatHaveAFile) {
  // One second of silence, 8000 bytes.
  const std::string header(
      "RIFF\x64\x1f\0\0WAVEfmt "
      "\x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x08\0data\x40\x1f\0\0",
      44);
  host.files.Write("sounds/ui/click.wav", header + std::string(8000, '\x80'));
  const auto mute = host.audio.Play("ui", "ui/none");
  Change(SDL_WINDOWEVENT_MINIMIZED);  // it is heard all the same
  EXPECT_TRUE(mute);
  EXPECT_EQ(Mix_Playing(-1), 0);
  const auto id = host.audio.Play("ui", "ui/click");
  Frame();
  EXPECT_EQ(Mix_Playing(-1), 1);
  host.audio.Stop(*id);
  Frame();
  for (int i = 0; i < 100 && Mix_Playing(-1); ++i) SDL_Delay(10);  // it fades
  EXPECT_EQ(Mix_Playing(-1), 0);
}

TEST_F(WindowTest, SavesItsMergedTexture) {
  host.dev.savesAtlas = true;
  Frame();
  EXPECT_TRUE(host.files.Exists("merge.png"));
}

}  // namespace

#include <malloc.h>

#include <random>

#include "base/eventMgr.h"
#include "combat/battle/stage/leave.h"
#include "core/pool.h"
#include "host/gui/buttons.h"
#include "sim/stageFixture.h"

namespace {

// Somebody who presses whatever there is over a poor link, and now and then wants to play on. With
// --gtest_random_seed=N he plays another game.
class RandomPlayTest : public StageTest, public testing::WithParamInterface<const char*> {
 protected:
  RandomPlayTest() {
    SkipPrologue();
    LogIn(GetParam());
    // What the windows read when they first open is kept.
    for (const Name view : kAllViews) {
      if (view != "LoginEnterView"_n && uiMgr().IsOffered(view)) uiMgr().Show(view), Seconds(0.2);
    }
    uiMgr().CloseAllUi();
  }

  void PressSomething() {
    const Vec2 place = OneIn(4) ? SomePlace() : SomeButton(), end = OneIn(5) ? SomePlace() : place;
    const int finger = Below(2);
    client.host.Inject(input::TouchDown{finger, place.x, place.y});
    if (end != place) {
      Frames(1 + Below(10));
      client.host.Inject(input::TouchMove{finger, end.x, end.y});
      Frames();
    }
    client.host.Inject(input::TouchUp{finger, end.x, end.y});
    client.host.Inject(input::KeyInput{kKeys[Below(std::size(kKeys))], OneIn(2)});
    if (OneIn(20)) client.host.Inject(input::TextInput{"#r" + std::to_string(Below(200))});
    Frames(Below(30));
    if (OneIn(60) && IsInCity()) uiMgr().Show(kWays[Below(std::size(kWays))]);
    if (OneIn(150)) client.host.dev.CloseSocket();
    if (OneIn(500)) client.host.time.SetWall(client.host.time.Wall() + kDay);
    if (uiMgr().IsUiShow("LoginEnterView")) TapEnter(GetParam());
    if (CurBattle() && OneIn(300)) simulation().FinishStage();
  }

  // Back to the empty screen of the city, as a player gets there.
  void TidyUp() {
    for (const int key : kKeys) client.host.Inject(input::KeyInput{key, false});
    Seconds(3);  // it may be on its way into a stage
    const bool isBack = FramesUntil(
        [&] {
          if (loading().IsLoading()) return false;
          if (uiMgr().IsUiShow("LoginEnterView")) TapEnter(GetParam());
          if (CurBattle() && stage::InstMgr().run.end.IsWon()) {
            if (!PressWayOut()) Tap(Vec2{640, 690});
          } else if (CurBattle() && networkMgr().IsConnected()) {
            stage::Leave(stage::LeaveFrom::Exit);
            PressWayOut();  // a win that is due waits for what pauses the fight
          } else if (!IsInCity()) {
            PressWayOut();
          }
          return IsInCity();
        },
        60 * 30);
    ASSERT_TRUE(isBack) << Screen();
    Seconds(3);
    CloseWhatIsOpen();
  }

  void ExpectToPlayOn() {
    const auto place = [] { return AsSceneObj(&*global().Hero)->GetPosition(); };
    const Vec3 start = place();
    bool walks = false;
    for (const int key : {'W', 'S'}) {  // one way may be barred
      client.host.Inject(input::KeyInput{key, true});
      Seconds(1);
      client.host.Inject(input::KeyInput{key, false});
      walks = walks || place() != start;
    }
    EXPECT_TRUE(walks) << Screen();
    CloseWhatIsOpen();  // it may have walked into the portal

    constexpr double kToIcon = 38;  // from the text below it
    if (const auto bag = PlaceOf("背包"); bag && bag->x > 1280) Tap(Vec2{1240, 662});
    Seconds(0.5);
    Tap("背包", kToIcon);
    Seconds(1);
    EXPECT_TRUE(uiMgr().IsUiShow("ItemView")) << Screen();
    CloseWhatIsOpen();

    EnterStage(101);
    Seconds(3);
    stage::Leave(stage::LeaveFrom::Exit);
    EXPECT_TRUE(FramesUntil([this] { return IsInCity(); })) << Screen();
    CloseWhatIsOpen();                                // where it has come from
    for_caller().Send("s_change_scene_line"_n, {1});  // each has its own people
    Seconds(10);                                      // what fades is gone
  }

  std::map<std::string, int> Holdings() {
    log = Lines();  // the fixture's own growth
    std::map<std::string, int> all = host().dev.CountObjects();
    all["timers"] = static_cast<int>(host().time.TimerCount());
    all["subscriptions"] = UserMgr().CountSubscriptions() + EventMgr().CountSubscriptions() +
                           UserMgr().Hero()->CountSubscriptions();
    // The sanitizers' heap is not counted.
    const auto heap = mallinfo2();
    all["kB"] = static_cast<int>((heap.uordblks + heap.hblkhd - pool::SpareBytes()) / 1024);
    return all;
  }

 private:
  static constexpr int kEscape = 0x1B, kEnter = 0x0D, kBackspace = 8;
  static constexpr int kKeys[] = {'W', 'A', 'S', 'D',     'H',    'J',       'K',
                                  'L', 'U', 'Y', kEscape, kEnter, kBackspace};
  static constexpr int kDay = 24 * 60 * 60;
  static constexpr const char* kAllViews[] = {
#define VIEW(Key, ...) #Key,
#include "screen/view/viewTable.inc"
#undef VIEW
  };

  // What leads into most stages.
  static constexpr const char* kWays[] = {"FigureWillView",     "TrialView",         "NestView",
                                          "FBExpeditionView",   "FBSecretView",      "TeamListView",
                                          "GuildAdventureView", "LotterytenMainView"};

  int Below(std::size_t end) { return static_cast<int>(m_Random() % end); }
  bool OneIn(int count) { return Below(count) == 0; }
  Vec2 SomePlace() { return {1.0 * Below(1280), 1.0 * Below(720)}; }
  static Vec2 Middle(Node& node) {
    return node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
  }
  Vec2 SomeButton() {
    std::vector<Vec2> places;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (node.As<Button>()) places.push_back(Middle(node));
    });
    return places.empty() ? SomePlace() : places[Below(places.size())];
  }
  std::optional<Vec2> PlaceOf(std::string_view text) {
    std::optional<Vec2> place;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (const Ref<Label> label = node.As<Label>(); label && label->GetText() == text) {
        place = Middle(node);
      }
    });
    return place;
  }

  // Presses the topmost button that closes or leaves something; false without one.
  bool PressWayOut() {
    constexpr std::string_view kTexts[] = {
        "确定", "知道了",   "确 认",    "拒绝",     "告辞",         "离开",     "继续战斗", "关闭",
        "继续", "接受任务", "完成任务", "点击继续", "点击屏幕继续", "离开队伍", "重 试",    "保存"};
    std::optional<Vec2> way;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      const Ref<Button> button = node.As<Button>();
      const Ref<Label> label = node.As<Label>();
      if ((button && button->GetTexture() == "res/common/close.png"_n) ||
          (label && std::ranges::count(kTexts, label->GetText()))) {
        way = Middle(node);
      }
    });
    if (way) Tap(*way);
    Seconds(1);
    return way.has_value();
  }
  // Also what opens where the hero is on its way to: a tap aside may hit somebody.
  void CloseWhatIsOpen() {
    for (int tries = 0, aside = 0; tries < 60 && aside <= 3; ++tries) {
      const bool isOnItsWay = BoundHero() && BoundHero()->IsWalking();
      if (PressWayOut() || isOnItsWay) {
        aside = 0;
      } else if (++aside <= 3) {
        Tap(Vec2{400.0 + tries % 7 * 70, 712});
      }
    }
  }

  static bool IsInCity() {
    return sceneMgr().IsMainScene() && !loading().IsLoading() && networkMgr().IsConnected();
  }
  std::string Screen() const {
    std::string all;
    for (const std::string& text : Texts()) all += text + '|';
    return all;
  }

  std::mt19937 m_Random{1U + GTEST_FLAG_GET(random_seed)};
};

TEST_P(RandomPlayTest, LeavesNothingStuckAndNothingBehind) {
  constexpr int kRounds = 2, kRoundMs = 10 * 60'000;
  std::map<std::string, int> first;
  for (int round = 0; round < kRounds; ++round) {
    const std::int64_t end = host().time.NowMs() + kRoundMs;
    while (host().time.NowMs() < end && errors.empty()) PressSomething();
    ASSERT_THAT(errors, IsEmpty());
    TidyUp();
    if (HasFatalFailure()) return;
    ExpectToPlayOn();
    const auto now = Holdings();
    if (round == 0) first = now;
    // What badges, features that have opened, tables that are first read now, bloom that is turned
    // on, another captain, the snowman of a festival and a fight may add: the numbers that rise in
    // it are used again.
    const std::map<std::string, int> late{{"Node", 40},   {"Sprite", 200}, {"Label", 15},
                                          {"Button", 5},  {"Effect", 20},  {"Flash", 4},
                                          {"timers", 4},  {"kB", 4096},    {"AnimNode::Socket", 20},
                                          {"Texture", 1}, {"Model", 1}};
    for (const auto& [kind, count] : now) {
      const auto more = late.find(kind);
      EXPECT_LE(count, first[kind] + (more == late.end() ? 0 : more->second)) << kind;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Accounts, RandomPlayTest, testing::Values("guest", "veteran", "newcomer"));

}  // namespace

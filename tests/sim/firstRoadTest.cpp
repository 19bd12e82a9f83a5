/*
 * Sends a new account through the start of the story by taps alone and checks that no interruption
 * changes what it ends up with. Pilgrim looks at the screen every half second and taps what it
 * asks for, until the last quest is done. The fixture first walks the road undisturbed and keeps
 * the result; the tests then cut the link at each new moment, restart the program, or cut at each
 * new request. Chance is taken out, so that the results can be compared exactly.
 */
#include <regex>
#include <set>

#include "combat/battle/stage/stageRecords.h"
#include "feature/quest/taskMgr.h"
#include "link/loginEnterView.h"
#include "record/item/itemData.h"
#include "screen/view/popupMgr.h"
#include "sim/stageFixture.h"
#include "support/tuned.h"

namespace {

using Cut = Cable::Faults::Cut;

// A new account on its way from the prologue through the story, five quests and two stages. It
// does what the screen asks for, by taps alone.
class Pilgrim : public Player {
 public:
  explicit Pilgrim(const std::string& data = {}) : Player({}, {1280, 720}, data) {
    UseCable();
    // With a fixed seed and no drops two roads end with the same holdings, which the comparisons
    // rely on.
    client.host.time.FixSeed(1);
    // What monsters drop is left to chance.
    const std::string stages = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
    Write("stage/stage_cfg", std::regex_replace(stages, std::regex("MonsterDrop = \\{.*?\\} \\}"),
                                                "MonsterDrop = {}"));
  }

  // To its end, or until the step says so.
  bool GoTheRoad(const std::function<bool()>& isEnough = {}) {
    // At half a second each, 3600 steps make thirty minutes of play.
    constexpr int kMostSteps = 3600;
    for (int step = 0; step < kMostSteps && !HasArrived(); ++step) {
      // False means that the step has stopped the road. Running out of steps fails the check below
      // and still returns true, so a loop that waits for the arrival ends as well.
      if (isEnough && isEnough()) return false;
      GoOn();
      Seconds(0.5);
    }
    EXPECT_TRUE(HasArrived()) << Moment();
    return true;
  }

  // What the player has and has done.
  static Lines Holdings() {
    const clsUserData* const hero = UserMgr().Hero();
    if (!hero) return {};
    Lines all{Line("hero", {hero->GetLevel(), hero->GetExp(), hero->GetMoney(), hero->GetGold(),
                            TaskMgr().GetCurMainTaskId(), TaskMgr().GetCurMainTaskStatus()})};
    for (const auto& [uid, stack] : hero->GetItemList()) {
      const Ref<clsItemData> item = stack.Object<clsItemData>();
      all.push_back(Line("item", {item->GetItemId(), item->GetAmount()}));
    }
    for (const auto& [id, stage] : StageRecords().stages) {
      all.push_back(Line("stage", {id, stage.Score}));
    }
    // Items are walked by uid, which may differ from run to run, so the lines leave the uid out
    // and are sorted.
    std::ranges::sort(all);
    return all;
  }

  // How far the player has come.
  static std::string Quest() {
    return Line(" quest", {TaskMgr().GetCurMainTaskId(), TaskMgr().GetCurMainTaskStatus()});
  }
  static std::string Moment() {
    // Health changes with every blow; left in, it would make nearly each step of a fight a new
    // moment.
    return std::regex_replace(StateLine(), std::regex("hp=\\S+"), "") + Quest() +
           (loading().IsLoading() ? " loading" : "") + (popupMgr().ExsitPopup() ? " pop-up" : "");
  }

  Client::Scope scope{client};
  const Tuned quick{PracticeServer::Cfg(), "PasswordRounds"_n, 1};
  const Tuned unasked{PracticeServer::Cfg(), "AsksFans"_n, false};

 private:
  static bool HasArrived() {
    constexpr int kLastQuest = 10004;
    return TaskMgr().IsDoneTask(kLastQuest) && sceneMgr().IsMainScene() && !loading().IsLoading();
  }
  void GoOn() {
    // The order counts: nothing is tapped while loading, then an answer on the screen goes before
    // the login, the windows and the scene, since a pop-up may cover them.
    if (loading().IsLoading()) return;
    global().AutoFlag = true;
    if (const auto answer = Answer()) return Tap(*answer);
    if (uiMgr().IsUiShow("LoginEnterView")) return TapEnter("pilgrim");
    if (uiMgr().IsUiShow("QinShiRecView")) return uiMgr().CloseAllUi();
    if (sceneMgr().IsMainScene()) return Tap(Vec2{150, 160});  // the panel of quests
    Tap(StoryIcon().value_or(Vec2{640, 690}));
  }
  std::optional<Vec2> Answer() const {
    constexpr std::string_view kAnswers[] = {"跳过",     "确定",     "继续",        "点击继续",
                                             "接受任务", "完成任务", "开始挑战",    "出战",
                                             "知道了",   "告辞",     "点击屏幕继续"};
    std::optional<Vec2> topmost;
    // The text has to match entirely. A later match replaces an earlier one, so the label that the
    // walk reaches last is tapped, in its middle.
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      const Ref<Label> label = node.As<Label>();
      if (!label || !std::ranges::count(kAnswers, label->GetText())) return;
      topmost = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
    });
    return topmost;
  }
};

class FirstRoadTest : public testing::Test {
 protected:
  // The link is cut again and again, by the pilgrim's faults or in a step.
  void ExpectTheSameEnd(Pilgrim& pilgrim, const std::function<bool()>& onStep = {}) {
    pilgrim.GoTheRoad(onStep);
    // Makes sure that the link was really lost many times; a road with few cuts would prove
    // little.
    EXPECT_GT(pilgrim.attempts, 20);
    EXPECT_EQ(Pilgrim::Holdings(), m_Good);
    // After so many new links the player must be present once, not once for each link.
    EXPECT_EQ(std::ranges::count(pilgrim.Present(), UserMgr().Hero()->GetName()), 1);
    // The server says the same.
    pilgrim.faults = {};
    // Logging in anew makes the client fetch its data again, so the second comparison shows what
    // the server has kept.
    ReturnToLogin();
    pilgrim.TapEnter("pilgrim");
    pilgrim.Seconds(5);
    EXPECT_EQ(Pilgrim::Holdings(), m_Good);
    EXPECT_THAT(pilgrim.errors, IsEmpty());
  }

  const Lines& Good() const { return m_Good; }

 private:
  // Made with the fixture, before the test has a pilgrim of its own. The holdings are read while
  // undisturbed still lives, as they come from its client.
  const Lines m_Good = [] {
    Pilgrim undisturbed;
    undisturbed.GoTheRoad();
    return Pilgrim::Holdings();
  }();
};

TEST_F(FirstRoadTest, ACutAtEachMomentLosesAndDoublesNothing) {
  Pilgrim pilgrim;
  std::set<std::string> seen;
  ExpectTheSameEnd(pilgrim, [&] {
    // insert reports true only for a moment not seen before, so each is cut once and the road can
    // go on after it.
    if (seen.insert(Pilgrim::Moment()).second) pilgrim.client.host.dev.CloseSocket();
    return false;
  });
}

TEST_F(FirstRoadTest, AProgramThatEndsAtAnyMomentLosesAndDoublesNothing) {
  // The folder outlasts each pilgrim, so the next one starts from the data that the last one left.
  const TestFolder folder;
  std::set<std::string> seen;
  for (bool hasArrived = false; !hasArrived;) {
    Pilgrim pilgrim(folder / "data");
    // Here a new moment stops the road, and the pilgrim ends with the round. Moments already seen
    // let it pass, so each round gets further until one arrives.
    hasArrived = pilgrim.GoTheRoad([&] { return seen.insert(Pilgrim::Moment()).second; });
    EXPECT_THAT(pilgrim.errors, IsEmpty());
    if (hasArrived) EXPECT_EQ(Pilgrim::Holdings(), Good());
  }
  EXPECT_GT(seen.size(), 20u);
}

TEST_F(FirstRoadTest, ACutAtEachRequestLosesAndDoublesNothing) {
  for (const Cut cut : {Cut::BeforeServer, Cut::BehindServer}) {
    SCOPED_TRACE(cut == Cut::BeforeServer ? "before the server" : "behind the server");
    Pilgrim pilgrim;
    // The key joins request and quest, so a request is cut again at a later quest but gets through
    // when repeated at the same one. The set lives in the lambda, which is why it is mutable.
    pilgrim.faults.cuts = [cut, seen = std::set<std::string>()](Name request) mutable {
      return seen.insert(request.Str() + Pilgrim::Quest()).second ? cut : Cut::None;
    };
    ExpectTheSameEnd(pilgrim);
  }
}

}  // namespace

#include "combat/battle/stage/leave.h"
#include "core/text.h"
#include "sim/stageFixture.h"

namespace {

// A way into a fight, as its window goes it.
struct FightWay {
  const char* label;
  Name request;
  std::vector<Value> fields;
  std::vector<std::pair<Name, std::vector<Value>>> before = {};  // what has to be done first, once
  const char* account = "veteran";
};
void PrintTo(const FightWay& way, std::ostream* out) { *out << way.label; }

class WayIntoFightTest : public StageTest, public testing::WithParamInterface<FightWay> {
 protected:
  static bool IsFighting() {
    return sceneMgr().IsCombatScene() && !loading().IsLoading() && global().Hero &&
           networkMgr().IsConnected();
  }
  static bool IsAway() { return sceneMgr().IsCombatScene() || loading().IsLoading(); }
  void Prepare() {
    LogIn(GetParam().account);
    Seconds(1);
    for (const auto& [request, fields] : GetParam().before) {
      for_caller().Send(request, Args(fields));
      Seconds(1);
    }
  }
  bool IsSettled() {
    return FramesUntil([] { return IsFighting() || (!IsAway() && networkMgr().IsConnected()); });
  }
  void GoOut() {
    networkMgr().SendPto(GetParam().request, {"c_enter_place"}, {}, GetParam().fields);
  }
  void GoBack() {
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(FramesUntil([this] {
      if (Shows("点击屏幕继续")) Tap("点击屏幕继续");  // the result of some
      return !IsAway();
    }));
    Seconds(1);
  }
  // What the server keeps of the account.
  static Lines Kept() {
    const Account& me = *practiceServer().Find(UserMgr().HEROUID);
    RowWriter out;
    me.Write(out);
    Lines lines{Line("hero", {me.Get("Money"_n), me.Get("Gold"_n), me.Get("Strength"_n)})};
    for (const std::string& line : text::split(out.text, "\n")) {
      if (line.starts_with("[")) lines.push_back(line);
    }
    std::ranges::sort(lines);
    return lines;
  }
  // But when it was last there.
  static Lines ChangesSince(const Lines& before) {
    Lines changes;
    std::ranges::set_symmetric_difference(before, Kept(), std::back_inserter(changes));
    std::erase_if(changes,
                  [](const std::string& line) { return line.starts_with("[\"Circle\"]"); });
    return changes;
  }
};

TEST_P(WayIntoFightTest, ACutAnywhereTakesNothingAndHoldsNobody) {
  Prepare();
  std::vector<Name> messages;  // the first of each name: before it is behind the last one
  faults.tamper = [&](Name message, std::string&) {
    if (std::ranges::count(messages, message) == 0) messages.push_back(message);
    return false;
  };
  GoOut();
  ASSERT_TRUE(FramesUntil(IsFighting));
  faults = {};
  GoBack();
  const Lines before = Kept();
  for (const Name message : messages) {
    SCOPED_TRACE("behind " + message.Str());
    CutAt(message, false, [this] { GoOut(); });
    ASSERT_TRUE(IsSettled());
    if (!IsFighting()) {
      EXPECT_THAT(ChangesSince(before), IsEmpty());
      GoOut();
      ASSERT_TRUE(FramesUntil(IsFighting));
    }
    GoBack();
    EXPECT_THAT(ChangesSince(before), IsEmpty());
  }
}

// The loading screen goes before the hero has come, and then the link breaks.
TEST_P(WayIntoFightTest, ALinkThatLagsLeavesNobodyWithoutAHero) {
  Prepare();
  faults.tamper = [lags = false](Name message, std::string& frame) mutable {
    if (lags) frame.clear();
    lags = lags || message == "c_enter_place";
    return false;
  };
  GoOut();
  Seconds(3);
  client.host.dev.CloseSocket();
  faults = {};
  EXPECT_TRUE(IsSettled());
}

const FightWay kFightWays[] = {
    {"stage", "s_start_chapterstage", {105, 0}},
    {"war", "s_start_expedition_stage", {1, 1}, {{"s_expedition_stage_open", {1}}}},
    {"unattended", "s_start_onhookstage", {1}, {}, "level25"},
    {"shared", "s_start_chapterstage", {110, 0}},
    {"guildBoss", "s_guild_boss_fight", {}, {}, "guest"},
};
INSTANTIATE_TEST_SUITE_P(All, WayIntoFightTest, testing::ValuesIn(kFightWays),
                         [](const auto& way) { return std::string(way.param.label); });

}  // namespace

#include "base/debugPrint.h"
#include "drama/dramaFixture.h"

namespace {

// The cut-scenes of the package, played in a plain fight.
class DramaContent : public DramaTest {
 protected:
  static std::vector<std::string> All() {
    std::vector<std::string> names = setting().TablesIn("setting/dramas");
    std::erase(names, "drama_cfg");
    return names;
  }
  // Taps whatever asks for it, and uses the buttons of a lesson. After so many steps it is enough.
  void Watch(const std::string& name, std::size_t steps, const std::function<void()>& enough) {
    ended.clear();
    log.clear();
    const auto begun = [this] {
      return std::ranges::count_if(
          log, [](const std::string& line) { return line.find("当前指令") != line.npos; });
    };
    Start(name);
    for (int frame = 0; frame < 1500 && drama().IsPlaying(); ++frame) {
      if (std::cmp_greater_equal(begun(), steps)) {
        enough();
        continue;
      }
      Tap(Vec2{640, 360});
      for (const Name button : {"BaseSkillBtn", "BlinkBtn"}) Click(button);
      if (name == "gun_lesson") Click("GunBtn");
      Tap(Vec2{160, 570});                                  // the joystick
      CurBattle()->DispatchEvent("DRAMA_EVENT", {"dark"});  // of an actor who isn't here
    }
    EXPECT_THAT(ended, ElementsAre(name));
    EXPECT_THAT(log, Not(Contains(HasSubstr("播放失败"))));
  }
};

TEST_F(DramaContent, EachLeavesNoTraceHoweverItEnds) {
  const std::pair<const char*, std::function<void()>> kWays[] = {
      {"skipped", [this] { Skip(); }},
      {"stopped", [] { drama().EndDrama(); }},
      {"left with its scene", [] { drama().CleanUp(); }}};
  XDEBUG_TAGS()["drama"] = true;
  Play().RefreshModelShow(0, {{"weapon", 5001}, {"gun", 5002}});
  WaitForModel(Hero());
  Frames();
  const std::string before = Controls();
  for (const std::string& name : All()) {
    const std::size_t all = GetDramaInfo(name)->records.size();
    for (const auto& [way, enough] : kWays) {
      for (std::size_t steps = 0; steps <= all + 1; ++steps) {
        SCOPED_TRACE(name + " " + way + " after " + std::to_string(steps));
        Watch(name, steps, enough);
        Seconds(0.6);  // taps beside the skip count again
        if (name == "gun_lesson") {
          Seconds(2.5);  // a press of its button is remembered for a while
          Hero().weapons.PutGunAway();
          Seconds(0.3);
        }
        EXPECT_EQ(Controls(), before);
      }
    }
  }
}

TEST_F(DramaContent, TheTableCheckNamesEachMistake) {
  Film("bad", R"(
    { Name = "飞" },
    { Name = "延迟", Arg1 = "long" },
    { Name = "显示对话框", Arg3 = 9999 },
    { Name = "播放特效", Arg1 = "e", Arg2 = 424242 },
    { Name = "创建Npc", Arg1 = 424242, Arg2 = 1, Arg3 = 1, Arg4 = 0 },
    { Name = "设置位置", Arg1 = 1 },
    { Name = "暂停游戏", IsBlock = "yes" },
    { Name = "角色播放动作", Arg1 = "ghost", Arg2 = "run" })");
  const Lines mistakes = setting().CheckTables();
  ASSERT_EQ(mistakes.size(), 8u) << testing::PrintToString(mistakes);
  for (int line = 2; line <= 9; ++line) {
    const std::string place = "script/setting/dramas/bad.cfg:" + std::to_string(line) + ":";
    EXPECT_THAT(mistakes, Contains(testing::StartsWith(place)));
  }
}

}  // namespace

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
  // Taps whatever asks for it. After so many steps of the file the player has had enough.
  void Watch(const std::string& name, std::size_t steps) {
    SCOPED_TRACE(name + ", skipped after " + std::to_string(steps));
    ended.clear();
    const auto begun = [this] {
      return std::ranges::count_if(
          log, [](const std::string& line) { return line.find("当前指令") != line.npos; });
    };
    log.clear();
    Start(name);
    for (int frame = 0; frame < 3000 && drama().IsPlaying(); ++frame) {
      std::cmp_greater_equal(begun(), steps) ? Skip() : Tap(Vec2{640, 360});
    }
    EXPECT_THAT(ended, ElementsAre(name));
    EXPECT_THAT(log, Not(Contains(HasSubstr("播放失败"))));
    Frames(3);
  }
};

TEST_F(DramaContent, EachEndsByTapsAndBySkipsAndLeavesNoTrace) {
  XDEBUG_TAGS()["drama"] = true;
  Play();
  const std::string before = Controls();
  for (const std::string& name : All()) {
    const std::size_t steps = GetDramaInfo(name)->records.size();
    for (std::size_t after = 0; after <= steps + 1; ++after) {
      Watch(name, after > steps ? 1000 : after);
      EXPECT_EQ(Controls(), before) << name << " " << after;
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
    { Name = "暂停游戏", IsBlock = "yes" })");
  const Lines mistakes = setting().CheckTables();
  ASSERT_EQ(mistakes.size(), 8u) << testing::PrintToString(mistakes);
  for (int line = 2; line <= 8; ++line) {
    const std::string place = "script/setting/dramas/bad.cfg:" + std::to_string(line) + ":";
    EXPECT_THAT(mistakes, Contains(testing::StartsWith(place)));
  }
}

}  // namespace

#include "combat/battle/stageFrames.h"
#include "link/loginEnterView.h"
#include "record/storyRow.h"
#include "screen/scene/services.h"
#include "sim/stageFixture.h"
#include "world/overhead/titleNpcComp.h"

namespace {

// The towns of the story, as an account at the practice server comes to them.
class StoryTest : public StageTest {
 protected:
  // From its first chapter on.
  StoryTest() {
    global().AutoFlag = true;
    std::string roles = *client.host.files.Read("script/setting/shared/roles.cfg");
    for (const std::string_view seen : {"SeenChapters = 1, ", ", SeenChapters = chapter"}) {
      roles.erase(roles.find(seen), seen.size());
    }
    Write("shared/roles", roles);
  }

  // By the panel that a quest opens at an NPC.
  void ChooseChapter() {
    if (!UserMgr().Hero()) LogIn();
    Seconds(3);
    ObjsOf(ObjKind::Npc)[0]->GetCompObj<clsTitleNpcComp>()->ExtraHandle();
    Tap(Vec2{640, 502});  // 前往, in the middle of the screen
  }
  void GoToChapter() {
    ChooseChapter();
    Tap("出战");
    ASSERT_TRUE(FramesUntil([] { return IsIn("MiniScene"); }));
    Seconds(0.4);
  }
  static bool IsIn(std::string_view kind) {
    return sceneMgr().IsCurScene(kind) && !loading().IsLoading() && BoundHero();
  }
  static std::string Cursor() {
    const auto place = UserMgr().GetCurDramaId();
    return place ? std::to_string(place->DramaId) : "none";
  }
  void TapOn() {
    if (drama().IsPlaying()) return Tap(Vec2{1200, 50});
    if (Shows("点击屏幕继续")) return Tap(Vec2{640, 650});
    if (IsIn("MiniScene") && StoryIcon()) Tap(*StoryIcon());
  }
  std::ptrdiff_t Reports() const {
    return std::ranges::count_if(
        log, [](const std::string& line) { return line.starts_with("[s_finish_drama]"); });
  }
};

TEST_F(StoryTest, TapsLeadThroughEveryChapterAlsoWithReconnects) {
  LogIn("level60");
  int chapters = 0;
  for (const StoryGroup& group : StoryGroup::kTable) {
    SCOPED_TRACE(group.title);
    const double before = UserMgr().Hero()->GetMoney();
    EXPECT_EQ(Cursor(), group.Dramas.front().Key().ToText());
    GoToChapter();
    std::string cut;
    for (int frame = 0; frame < 9000 && !IsIn("MainScene"); frame += 10) {
      TapOn();
      Frames(9);
      if (!IsIn("MiniScene") || drama().IsPlaying() || !StoryIcon() || cut == Cursor()) continue;
      cut = Cursor();
      EXPECT_TRUE(Shows("离开"));  // whoever came by himself can come again
      client.host.dev.CloseSocket();
      Seconds(2);
      ASSERT_TRUE(IsIn("MiniScene"));
      EXPECT_EQ(Cursor(), cut);
      EXPECT_EQ(BoundHero()->GetHp(), BoundHero()->GetByName("MaxHp").Number());
    }
    ASSERT_TRUE(IsIn("MainScene"));
    EXPECT_GT(UserMgr().Hero()->GetMoney(), before);
    EXPECT_EQ(Reports(), 3 * ++chapters);
    if (group.ChapterId != 2) continue;
    EXPECT_TRUE(FramesUntil([this] { return Shows("可以扫荡的关卡"); }));
    Seconds(1);
    Tap(Vec2{640, 650});
  }
  EXPECT_EQ(Cursor(), "none");
  EXPECT_GT(attempts, 2);
  EXPECT_FALSE(npcQuests().NewArmingReadyPanel());
}

TEST_F(StoryTest, WhoIsTooWeakForAChapterIsWarned) {
  LogIn();
  UserMgr().Hero()->SetFighting(100);
  const auto choose = [this](const char* button) {
    ChooseChapter();
    ASSERT_TRUE(Shows("战斗力不足"));
    Tap(button);
    Seconds(0.5);
  };
  choose("前往培养");
  EXPECT_TRUE(uiMgr().IsUiShow("MercenarynewView") && !Shows("战斗力不足"));
  uiMgr().CloseAllUi();
  choose("继续前往");
  EXPECT_TRUE(Shows("出 阵"));
}

TEST_F(StoryTest, NoKeyLeadsAwayFromWhoAsksToBeTapped) {
  GoToChapter();
  ASSERT_TRUE(FramesUntil([this] {
    const bool asks = StoryIcon() && !drama().IsPlaying();
    if (!asks) TapOn();
    return asks;
  }));
  const Vec3 place = BoundHero()->GetPosition();
  client.host.Inject(input::KeyInput{'W', true});
  Seconds(0.5);
  EXPECT_EQ(BoundHero()->GetPosition(), place);
}

// From the town into a fight the world may stay.
TEST_F(StoryTest, ALogoutOnTheWayIntoAFightLeavesNoWorld) {
  GoToChapter();
  for_caller().Send("s_start_chapterstage"_n, {101, 0});
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsCombatScene(); }));
  ASSERT_TRUE(host().world.Current());
  for_maker().Call("c_close_connection"_n, {"已注销"});
  EXPECT_FALSE(host().world.Current());
}

TEST_F(StoryTest, WhoLosesAFightIsLedOnToItsCompanions) {
  GoToChapter();
  for_caller().Send("s_start_chapterstage"_n, {101, 0});
  ASSERT_TRUE(FramesUntil([] { return CurBattle() && !loading().IsLoading(); }));
  CurBattle()->frames().ShowPassFail();
  Seconds(2);
  Tap(Vec2{484, 446});  // 培养伙伴
  ASSERT_TRUE(FramesUntil([] { return IsIn("MiniScene"); }));
  EXPECT_TRUE(Shows("伙 伴"));
  UserMgr().Hero()->SetFighting(12345);  // as they grow
  uiMgr().CloseAllUi();
  EXPECT_TRUE(Shows("当前战力 12345"));
}

TEST_F(StoryTest, ACutSceneThatIsCutOffCountsAsNotSeen) {
  const std::pair<const char*, std::function<void()>> kWays[] = {
      {"link", [this] { client.host.dev.CloseSocket(); }},
      {"scene", [] { for_caller().Send("s_leave_mini_city"); }},
      {"logout", [] { ReturnToLogin(); }}};
  for (const auto& [way, cut] : kWays) {
    for (int step = 0; step < 4; ++step) {
      SCOPED_TRACE(way + std::to_string(step));
      GoToChapter();
      Tap(Vec2{640, 650});  // the chapter's title
      ASSERT_TRUE(drama().IsPlaying());
      for (int line = 0; line < step; ++line) {
        Seconds(1.5);
        Tap(Vec2{640, 650});
      }
      ASSERT_TRUE(drama().IsPlaying());
      cut();
      Seconds(4);
      EXPECT_FALSE(drama().IsPlaying());
      EXPECT_EQ(Reports(), 0);
      if (way == std::string("logout")) TapEnter("guest");
      ASSERT_TRUE(FramesUntil([] { return IsIn("MiniScene") || IsIn("MainScene"); }));
      EXPECT_EQ(Cursor(), "10101");
      if (IsIn("MiniScene")) for_caller().Send("s_leave_mini_city");
      ASSERT_TRUE(FramesUntil([] { return IsIn("MainScene"); }));
    }
  }
}

TEST_F(StoryTest, TheTableCheckNamesWhatNeverPlays) {
  const std::pair<std::string, std::string> kRows[] = {
      {"AutoPlay = true, NpcId = 1010", ""},
      {"NpcId = 1010", "a tap on its person does nothing"},
      {"NpcId = 1010, ClickEvet = do OverDrama() end", ""},
      {"NpcId = 1013", ""},
      {"NpcId = 1013", "nothing begins it"},
      {"NpcId = 1013, ClickEvet = do EnterStageDrama(201) end", "nobody stands there"},
      {"DramaName = { \"lost\" }, AutoPlay = true", "it has no file"},
      {"NextId = 1, AutoPlay = true", "NextId of 8"}};
  std::string ids, rows, expected;
  std::vector<testing::Matcher<std::string>> mistakes;
  const int count = std::size(kRows);
  for (int id = 1; id <= count; ++id) {
    const auto& [fields, mistake] = kRows[id - 1];
    ids += std::to_string(id) + ",";
    rows += "[" + std::to_string(id) + "] = { SrcId = 200, DramaName = { \"caravan_late\" }, " +
            (id < count ? "NextId = " + std::to_string(id + 1) + "," : "") + "} + {" + fields +
            "},\n";
    if (!mistake.empty()) mistakes.push_back(HasSubstr(mistake));
  }
  Write("stage/stage_drama_cfg", "DramaGroup = { { GId = 1, ChapterId = 2, Dramas = {" + ids +
                                     "} } }, BaseDramaCfg = {" + rows + "}");
  auto told = setting().CheckTables();
  std::erase_if(told, [](const std::string& mistake) {  // of the quests and accounts that need it
    return mistake.find("the story ") != mistake.npos ||
           mistake.find("SeenChapters") != mistake.npos;
  });
  EXPECT_THAT(told, testing::UnorderedElementsAreArray(mistakes));
}

}  // namespace

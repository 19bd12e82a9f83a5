#include "base/const.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "core/text.h"
#include "drama/actors.h"
#include "drama/dramaFile.h"
#include "drama/editor/dramaData.h"
#include "drama/editor/dramaScene.h"
#include "host/gui/label.h"
#include "link/loginEnterView.h"
#include "screen/widget/fontStyle.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"

namespace {

std::string FileOf(const std::string& name) {
  return host().files.Read(clsDramaDataMgr::PathOf(name)).value_or("none");
}

class DramaDataTest : public PracticeTest {
 protected:
  std::string Commands() {
    std::string names;
    for (const clsCmdData& cmd : data.GetCurDrama()->CmdList) names += cmd.Name;
    return names;
  }
  void NewDrama(const std::string& name, const std::string& commands) {
    EXPECT_EQ(data.AddDrama(name), "");
    for (const char command : commands) data.AddCmd({command});
  }

  clsDramaDataMgr data;
};

TEST_F(DramaDataTest, EachFileSurvivesLoadAndSave) {
  EXPECT_THAT(data.LoadDrama(), IsEmpty());
  ASSERT_GT(data.GetAllDramaData().size(), 5u);
  for (const auto& [name, drama] : data.GetAllDramaData()) {
    const auto read = [&name = name] {
      return table::serialize(table::load(clsDramaDataMgr::PathOf(name)).AsTable());
    };
    const std::string before = read();
    data.ChooseDrama(name);
    EXPECT_EQ(data.SaveDrama(), "");
    EXPECT_THAT(FileOf(name), testing::StartsWith("return {\n[1] = {\n    [\""));
    EXPECT_EQ(read(), before) << name;
  }
}

TEST_F(DramaDataTest, NoFileIsLostToAnother) {
  const std::string rules = "make wait = { Name = '延迟' } return { wait }";
  Write("dramas/own", rules);
  Write("dramas/list", "return { 5 }");
  EXPECT_THAT(data.LoadDrama(), ElementsAre("list", "own"));
  for (const char* name : {"own", "drama_cfg", "", "../own", "a/b", "a\\b", ".own"}) {
    EXPECT_NE(data.AddDrama(name), "") << name;
  }
  NewDrama("mine", "a");
  for (const char* name : {"own", "beacon_lit"}) EXPECT_NE(data.RenameDrama(name), "") << name;
  EXPECT_EQ(data.CurDramaName, "mine");
  Write("dramas/mine", rules);  // by somebody else
  EXPECT_NE(data.SaveDrama(), "");
  EXPECT_EQ(FileOf("own") + FileOf("mine"), rules + rules);

  // What is not saved stays when the folder is read again, also under a new name.
  EXPECT_EQ(data.RenameDrama("yours"), "");
  data.LoadDrama();
  EXPECT_EQ(Commands(), "a");
  EXPECT_EQ(data.SaveDrama(), "");
  EXPECT_EQ(data.DelDrama(), "");
  EXPECT_EQ(FileOf("yours"), "none");
  EXPECT_NE(data.SaveDrama(), "");  // there is none

  // The package keeps its own.
  data.ChooseDrama("beacon_lit");
  const std::string packaged = Commands();
  data.AddCmd("a");
  EXPECT_EQ(data.SaveDrama(), "");
  EXPECT_NE(data.DelDrama(), "");
  EXPECT_EQ(Commands(), packaged);
}

TEST_F(DramaDataTest, CommandsAreMovedCopiedAndDeletedAsSelected) {
  NewDrama("one", "abcde");
  data.SelectCmd(1, false);
  data.SelectCmd(2, true);
  data.SelectCmd(5, true);
  data.SelectCmd(5, true);  // leaves them again
  EXPECT_THAT(data.CurSelectCmdIndexs, ElementsAre(1, 2));
  EXPECT_EQ(data.CurCmdIndex, 2);
  data.MoveCmd(1);  // not two
  EXPECT_EQ(Commands(), "abcde");

  data.SelectCmd(4, false);
  data.MoveCmd(1);
  data.MoveCmd(1);  // it is the last
  EXPECT_EQ(Commands(), "abced");
  data.SelectCmd(2, true);
  data.CopyCmds();
  data.DelCmds();
  data.DelCmds();  // nothing is selected any more
  EXPECT_EQ(Commands(), "ace");
  NewDrama("two", "x");
  data.PasteCmds();
  data.PasteCmds();
  EXPECT_EQ(Commands(), "xbdbd");
}

class DramaSceneTest : public PracticeTest {
 protected:
  void Key(int code, bool isDown) { client.host.Inject(input::KeyInput{code, isDown}); }
  void Press(int code) {
    Key(code, true);
    Frames();
    Key(code, false);
    Frames();
  }
  void Open() {
    if (!UserMgr().Hero()) LogIn();
    Press(Const::VK_F3);
    ASSERT_TRUE(uiMgr().IsUiShow("DramaScene"));
    Frames();
  }
  void Create(const std::string& name) {
    Tap("新建剧情");
    Type("名字", 0, name);
    Tap("确定");
  }
  // Into a box behind this title, where the cursor stays.
  void Type(std::string_view title, int box, const std::string& text) {
    std::optional<Vec2> at;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      const Ref<Label> label = node.As<Label>();
      if (label && label->GetText() == title) at = node.ConvertToWorldSpace(0, 0);
    });
    ASSERT_TRUE(at) << title;
    Tap(Vec2{at->x + 60 + 130 * box, at->y});
    for (int i = 0; i < 20; ++i) Press(8);
    client.host.Inject(input::TextInput{text});
  }
  // Adds a command to the cut-scene, to be edited.
  void Add(const std::string& command) {
    Tap(Vec2{1150, 28});
    Tap(command);
    Tap("增加指令");
    Tap(Vec2{180, 108});
  }
};

TEST_F(DramaSceneTest, TheCameraFliesWhileTheHeroStands) {
  Open();
  const auto hold = [this](int key) {
    Key(key, true);
    Frames(10);
    Key(key, false);
    Frames(2);
  };
  const Vec3 eye = host().camera.Eye(), hero = BoundHero()->GetPosition();
  hold(Const::VK_W);
  EXPECT_NEAR(math::distance3(host().camera.Eye(), eye), 500, 0.01);
  EXPECT_EQ(host().camera.Eye().y, eye.y);
  EXPECT_EQ(BoundHero()->GetPosition(), hero);

  const double distance = math::distance3(host().camera.Eye(), host().camera.Target());
  client.host.Inject(input::RightButton{true, 640, 400});
  client.host.Inject(input::TouchMove{input::kRightButton, 740, 380});
  client.host.Inject(input::RightButton{false, 740, 380});
  client.host.Inject(input::Wheel{640, 400, 1});
  Frames();
  EXPECT_NEAR(math::distance3(host().camera.Eye(), host().camera.Target()), distance - 30, 0.01);

  // Also after a cut-scene has had the camera.
  Write("dramas/own", "return { { Name = '延迟', Arg1 = 5, IsBlock = true } }");
  drama().PlayDrama("own");
  Seconds(0.5);
  hold(Const::VK_W);
  EXPECT_FALSE(host().camera.GetFollow());
  EXPECT_EQ(BoundHero()->GetPosition(), hero);

  Press(Const::VK_ESC);
  EXPECT_EQ(host().camera.GetFollow(), BoundHero()->GetEntity());
  hold(Const::VK_W);
  EXPECT_NE(BoundHero()->GetPosition(), hero);
}

TEST_F(DramaSceneTest, TheCameraFliesInAFightToo) {
  LogIn();
  for_caller().Send("s_start_chapterstage"_n, {101, 0});
  Seconds(3);
  ASSERT_TRUE(sceneMgr().IsCurScene("CombatScene"));
  Open();
  const Vec3 eye = host().camera.Eye();
  Key(Const::VK_W, true);
  Frames(10);
  EXPECT_NEAR(math::distance3(host().camera.Eye(), eye), 500, 0.01);
}

TEST_F(DramaSceneTest, ArgumentsAreStoredAsTheirTypesSay) {
  Open();
  Create("own");
  Add("显示对话框");
  Type("头像资源", 0, "7");
  Type("对话Id", 0, "12abc");
  Type("坐标", 1, "5");
  Type("延迟点击时间", 0, "1.5");
  Key(Const::VK_CONTROL, true);
  Press(Const::VK_S);
  Key(Const::VK_CONTROL, false);
  const Value record = table::load(clsDramaDataMgr::PathOf("own"))[1];
  EXPECT_EQ(Line("record", {record}),
            "record {[\"Arg1\"] = \"7\",[\"Arg5\"] = {[1] = 0,[2] = 5,},[\"Arg8\"] = 1.5,"
            "[\"Name\"] = \"显示对话框\",}");
}

TEST_F(DramaSceneTest, ACutSceneThatIsTriedOutHasTheScreenAndTellsWhatIsWrong) {
  Write("dramas/own", "return { { Name = '延迟', Arg1 = 99999, IsBlock = true } }");
  Open();
  EXPECT_TRUE(Shows("【剧情列表】"));
  drama().PlayDrama("own");
  Frames(2);
  EXPECT_FALSE(Shows("【剧情列表】"));
  Tap("停止预览");  // ends it alone, as Escape does
  Frames();
  EXPECT_TRUE(Shows("【剧情列表】"));
  Write("dramas/own", "return { { Name = '创建Npc', Arg1 = 1011 } }");
  drama().PlayDrama("own");
  Frames();
  EXPECT_TRUE(Shows("播放失败：[创建Npc] 创建NPC参数不齐全"));
}

TEST_F(DramaSceneTest, NobodyIsTappedDuringACutScene) {
  Write("dramas/own", "return { { Name = '延迟', Arg1 = 30, IsBlock = true } }");
  LogIn();
  constexpr int kHealer = 1019;
  const auto goesAfterATap = [&] {
    const Vec3 at = math::WorldToScreen(FindActor("npc", kHealer)->GetPosition() + Vec3{0, 90, 0});
    const Vec3 start = BoundHero()->GetPosition();
    Tap(Vec2{at.x, at.y});
    Seconds(0.5);
    return BoundHero()->GetPosition() != start;
  };
  drama().PlayDrama("own");
  EXPECT_FALSE(goesAfterATap());
  Seconds(1);
  EXPECT_TRUE(goesAfterATap());
}

TEST_F(DramaSceneTest, WhatIsTypedIsNoCommand) {
  Open();
  Create("own");
  Add("显示对话框");
  Key(Const::VK_CONTROL, true);
  Press(Const::VK_C);
  Key(Const::VK_CONTROL, false);
  Type("对话Id", 0, "1");
  Key(Const::VK_CONTROL, true);
  Press(Const::VK_V);
  Key(Const::VK_CONTROL, false);
  Press(Const::VK_DELETE);
  Tap("头像资源");
  const auto shown = [this] { return std::ranges::count(Texts(), "显示对话框"); };
  EXPECT_EQ(shown(), 3);  // to be added, in the list, its own panel
  EXPECT_TRUE(Shows(text::utf8sub(PlainText(ChatDialogue::kTable.At(1).text), 1, 10)));
  Key(Const::VK_CONTROL, true);
  Press(Const::VK_V);
  Key(Const::VK_CONTROL, false);
  EXPECT_EQ(shown(), 4) << "the cursor has left, so it is one";
}

TEST_F(DramaSceneTest, ClosingTheWindowAsksForUnsavedWork) {
  Open();
  Create("own");
  uiMgr().CloseAllUi();
  const auto close = [this] {
    client.host.Inject(input::CloseRequest{});
    Frames(2);
  };
  close();
  EXPECT_EQ(client.host.app.GetEnding(), App::Ending::None);
  Tap("取消");
  close();
  Tap("确定");
  EXPECT_EQ(client.host.app.GetEnding(), App::Ending::Quit);
}

TEST_F(DramaSceneTest, AtTheLoginViewUnsavedWorkIsKept) {
  Open();
  Create("own");
  ReturnToLogin();
  Frames(2);
  client.host.Inject(input::CloseRequest{});
  Frames(2);
  EXPECT_EQ(client.host.app.GetEnding(), App::Ending::Quit);
  EXPECT_TRUE(client.host.files.Exists(clsDramaDataMgr::PathOf("own")));
}

TEST_F(DramaSceneTest, UnsavedWorkIsNotLostWithoutAQuestion) {
  Open();
  Create("own");
  Press(Const::VK_ESC);
  Tap("取消");
  EXPECT_TRUE(uiMgr().IsUiShow("DramaScene"));
  uiMgr().CloseAllUi();  // as a change of scenes does
  Open();
  EXPECT_TRUE(Shows("own"));
  Press(Const::VK_ESC);
  Tap("确定");
  EXPECT_FALSE(uiMgr().IsUiShow("DramaScene"));
  Open();
  Tap(Vec2{230, 88});
  EXPECT_FALSE(Shows("own"));
}

}  // namespace

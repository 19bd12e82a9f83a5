/*
 * Checks how a layout table under panel/ becomes a tree of widgets that a view finds by name. A
 * test writes the tables first, since OnCreate reads them, then compares the built nodes with what
 * the table says. Other tests cover the table check, which finds mistakes without opening a view,
 * and the ways in which widgets leave the screen or follow a model.
 */
#include "screen/widget/compBaseUI.h"

#include "host/gui/list.h"
#include "screen/render/audio.h"
#include "screen/screenFixture.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/followNode.h"
#include "support/errorOf.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A small view in the usual shape: the layout is built first, then its widgets are looked up by
// name, as there are none to find before that. The first parameter becomes the text of the label.
class clsSignView : public clsCompBaseUI {
  GAME_CLASS(clsSignView, clsCompBaseUI)

 public:
  void OnCreate(const Args& params) override {
    clsCompBaseUI::OnCreate("sign/signView", true);
    GetCompsByName<Label>("DayLab")->SetText(params[0].ToText());
    GetCompsByName("SignBtn")->On(UiEvent::OnLButtonUp, [this] { ++signs; });
  }
  int signs = 0;
};

class LayoutTest : public ScreenTest {
 protected:
  LayoutTest() {
    client.Add<UserVolumes>();
    client.Add<clsAudioMgr>();
    client.Add<UiMgr>();
  }
};

TEST_F(LayoutTest, AScreenIsALayoutAndAFewLines) {
  Write("panel/sign/signView", R"(Children = {
    { Name = "SignBtn", DirName = "通用按钮", CompName = "通用新_按钮2",
      Attr = { X = 640, Y = 500, Text = "签到", FontStyle = "m12" } },
    { Name = "DayLab", DirName = "富文本", CompName = "默认", Attr = { X = 640, Y = 300 } },
  })");
  const Hold<Button> below = resMgr().CreateButton("全透明按钮");
  int tapsBelow = 0;
  below->On(UiEvent::OnLButtonUp, [&] { ++tapsBelow; });
  below->SetPosition(100, 100);
  // Added before the view, so that it lies beneath it.
  root->AddChild(below);

  auto view = std::make_unique<clsSignView>();
  view->OnCreate({7});
  view->JoinIn(root);
  EXPECT_EQ(view->GetCompsByName<Label>("DayLab")->GetText(), "7");
  EXPECT_EQ(view->GetCompsByName<Button>("SignBtn")->Caption()->GetText(), "签到");
  Tap(640, 500);
  // This tap misses the view's own button but lands on the one below. As long as the view is up,
  // it must not get through.
  Tap(100, 100);
  EXPECT_EQ(view->signs, 1);
  EXPECT_EQ(tapsBelow, 0);

  Destroy(view);
  Frames(10);  // or it would be the second half of a double tap
  Tap(100, 100);
  EXPECT_EQ(tapsBelow, 1);
}

TEST_F(LayoutTest, AttributesApplyInTheirOrder) {
  // The rows named "a" are plain ones. "fixed" differs by NoSize, which is tested against the Size
  // in the layout below.
  Write("res_cfg", R"(
    ImageResConfig = { a = { Image = "a.png" } },
    ButtonResConfig = { a = { NormalImage = "a.png" }, fixed = { NormalImage = "a.png", NoSize = 1 } },
    CheckButtonConfig = { a = { NormalImage = "a.png" } },
    ProgressResConfig = { a = { Image = "a.png", Size = { 90, 9 } } })");
  Write("effect_info", R"([5] = { EffectType = 1, Path = "f", Name = "shine" })");
  // The attributes are deliberately at odds: Scale beside ScaleX, FontColor beside FontStyle, Size
  // on a button with NoSize, and two widgets named "Twice" at different depths.
  Write("panel/all", R"(Children = {
    { Name = "Box", DirName = "空容器", CompName = "no matter",
      Attr = { X = 5, Y = 6, Size = { 30, 40 }, AnchorPoint = { 0, 1 }, Opacity = 128, Rotate = 90,
               ScaleX = 3 },
      Children = {
        { Name = "Picture", DirName = "图片", CompName = "a", Attr = { Scale = 2, ScaleX = 3 } },
        { Name = "Twice", DirName = "图片", CompName = "a", Attr = {} },
      } },
    { Name = "Twice", DirName = "富文本", CompName = "默认", Attr = {
        Text = "Lv.%d", LineAlign = 6, FontSize = 20, FontColor = 1, FontColorBg = 2,
        FontDrawType = 2, FontStyle = "m1" } },
    { Name = "Fixed", DirName = "通用按钮", CompName = "fixed", Attr = { Size = { 10, 10 } } },
    { Name = "Check", DirName = "选择按钮", CompName = "a", Attr = { Size = { 10, 10 } } },
    { Name = "Bar", DirName = "进度条", CompName = "a", Attr = { Direction = 1 } },
    { Name = "Rows", DirName = "List控件", Attr = { Direction = 1 } },
    { Name = "Name", DirName = "输入Edit", CompName = "简菱", Attr = {} },
    { Name = "Shine", DirName = "Flash特效", CompName = 5, Attr = {} },
  })");
  clsCompBaseUI view;
  view.OnCreate("all");

  const Ref<Node> box = view.GetCompsByName("Box");
  EXPECT_EQ(box->GetParent(), view.GetCompsByName("RootPanel"));
  EXPECT_EQ(box->GetPosition(), (Vec2{5, 6}));
  EXPECT_EQ(box->GetSize(), (Size{30, 40}));
  EXPECT_EQ(box->GetAnchorPoint(), (Vec2{0, 1}));
  EXPECT_EQ(box->GetAlpha(), 128);
  EXPECT_EQ(box->GetRotation(), 90);
  EXPECT_EQ(box->GetScaleX(), 3);
  // ScaleX alone leaves the other axis at 1.
  EXPECT_EQ(box->GetScaleY(), 1);
  // Scale = 2 wins over ScaleX = 3 though it is written first, so the order of applying is fixed
  // and not that of the table.
  EXPECT_EQ(view.GetCompsByName("Picture")->GetScaleX(), 2);
  EXPECT_EQ(view.GetCompsByName("Picture")->GetParent(), box);

  // Of two widgets with one name the later is found, and its configuration likewise. The picture
  // of that name inside Box would not pass as a Label.
  const Ref<Label> later = view.GetCompsByName<Label>("Twice");
  EXPECT_EQ(later->GetFontSize(), 20);
  // The colour is not the 1 of FontColor, which the FontStyle beside it overrides.
  EXPECT_EQ(later->GetColor(), 0xFFFFFF);
  // The configuration keeps the text as written, so a view can still fill in the %d.
  EXPECT_EQ(view.GetCompsCfgByName("Twice")["Text"].Text(), "Lv.%d");
  // NoSize keeps the button at 64 by 64 in spite of its Size of 10 by 10; the check button takes
  // the same Size.
  EXPECT_EQ(view.GetCompsByName("Fixed")->GetSize(), (Size{64, 64}));
  EXPECT_EQ(view.GetCompsByName("Check")->GetSize(), (Size{10, 10}));
  EXPECT_EQ(view.GetCompsByName<ProgressBar>("Bar")->GetDirection(), 1);
  EXPECT_EQ(view.GetCompsByName<List>("Rows")->GetDirection(), 1);
  // For an edit field CompName selects the font; for the effect below it is the row number in
  // effect_info.
  EXPECT_EQ(view.GetCompsByName<Edit>("Name")->GetFont(), ResMgr::FONT_JianLing);
  EXPECT_TRUE(view.GetCompsByName<Flash>("Shine")->IsPlaying());
  // Asking for the wrong type gives null, just as a missing name does.
  EXPECT_FALSE(view.GetCompsByName<Label>("Shine"));
  EXPECT_FALSE(view.GetCompsByName("Missing"));
}

TEST_F(LayoutTest, WhatCannotBeBuilt) {}

TEST_F(LayoutTest, TheTableCheckFindsMistakesOfLayoutsThatNobodyOpens) {
  Write("panel/shop/odd", R"(Children = { { Name = "Box", DirName = "空容器", Children = {
    { Name = "Lid", DirName = "空容器", Attr = { X = 1,
      Sise = 1 } },
    { Name = "Key", DirName = "容器" },
  } } })");
  // The check covers other tables as well, so further messages are allowed beside these two.
  EXPECT_THAT(setting().CheckTables(),
              testing::IsSupersetOf({HasSubstr("odd.cfg:3: Lid has the unknown attribute Sise"),
                                     HasSubstr("odd.cfg:4: Key is of the unknown kind 容器")}));
  // A layout with such mistakes is not built in part: opening it fails as if it did not exist.
  EXPECT_EQ(ErrorOf([] { clsCompBaseUI().OnCreate("shop/odd"); }), "no layout shop/odd");
}

TEST_F(LayoutTest, AWidgetThatIsFreedWithoutItsEndLeavesTheScreen) {
  auto view = std::make_unique<clsComp2D>();
  view->OnCreate();
  view->JoinIn(root);
  // Freed while still joined to the root, without Destroy: the destructor has to take its node
  // out.
  view.reset();
  EXPECT_TRUE(root->ChildNodes().empty());
}

TEST_F(LayoutTest, AWidgetFollowsAPointAboveANode) {
  Hold<Model> model = host().models.CreateModel("a.model");
  // The camera looks straight at the point 200 above the model, so that point falls on the middle
  // of the screen, (640, 360).
  host().camera.LookAt({0, 200, -500}, {0, 200, 0});
  const Hold<Node> plate = resMgr().CreatePanel();
  root->AddChild(plate);
  plate->RunAction(action::FollowNode(model, {0, 200, 0}, 100));
  Frames();
  EXPECT_EQ(plate->GetPosition(), (Vec2{640, 360}));
  // Drops the model while the plate still follows it. The action must notice, hide the plate and
  // end.
  model = nullptr;
  Frames(2);
  EXPECT_FALSE(plate->IsVisible() || plate->HasActions());
}

}  // namespace

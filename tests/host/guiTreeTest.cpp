/*
 * Builds small trees of GUI nodes under the fixture's root and checks world positions, lifetime,
 * parents and drawing order. A Ref watches a node without keeping it alive, a Hold keeps it, and
 * nodes that nothing owns go when Frame runs. Calls through a Ref to nothing must be harmless. The
 * last test writes picture files to learn where the size of a sprite comes from.
 */
#include <fstream>

#include "guiFixture.h"
#include "host/gui/drawList.h"

using testing::ElementsAre;

namespace {

TEST_F(GuiTest, ChildrenCountFromTheAnchorPointOfTheirParent) {
  // Fitted to a device of 2720 x 1440: twice the design, with 80 pixels left on both sides.
  root->SetScale(2);
  root->SetPosition(80, 0);
  // The panel's anchor lands at 80 + 2 * 640 = 1360 and 2 * 360 = 720. Its corner is 100 device
  // pixels further left and up, so the anchor starts inside the panel.
  const auto panel = Place(gui.CreatePanel(), root, 640, 360);
  const auto child = Place(gui.CreatePanel(), panel, 10, 0);
  child->SetSize(20, 20);

  EXPECT_EQ(child->ConvertToWorldSpace(10, 10), (Vec2{80 + 1300, 720}));
  EXPECT_EQ(panel->ConvertToWorldSpace(0, 0), (Vec2{80 + 1180, 620}));
  // The child is 20 wide, 40 on the device, and centred on 1380. Its left edge is at 1360, between
  // these two points.
  EXPECT_TRUE(child->IsPositionInside(1361, 701));
  EXPECT_FALSE(child->IsPositionInside(1359, 701));

  panel->SetAnchorPoint(0, 0);  // the panel moves, what hangs on its anchor point does not
  EXPECT_EQ(panel->ConvertToWorldSpace(0, 0), (Vec2{80 + 1280, 720}));
  EXPECT_EQ(child->ConvertToWorldSpace(10, 10), (Vec2{80 + 1300, 720}));
}

TEST_F(GuiTest, RotationIsClockwise) {
  // The bar in the left margin: hangs by the middle of its lower edge and leans to the right.
  const auto bar = gui.CreatePanel();
  // The anchor is (360, 160) in the bar, so the corner lies (-360, -160) from it. A clockwise
  // quarter turn with y downwards makes that (160, -360), and adding the position (-160, 360)
  // gives (0, 0).
  bar->SetAnchorPoint(0.5, 1);
  bar->SetSize(720, 160);
  bar->SetRotation(90);
  bar->SetPosition(-160, 360);
  root->AddChild(bar);
  const Vec2 corner = bar->ConvertToWorldSpace(0, 0);
  EXPECT_NEAR(corner.x, 0, 1e-9);
  EXPECT_NEAR(corner.y, 0, 1e-9);
  EXPECT_TRUE(bar->IsPositionInside(-1, 719));
  EXPECT_FALSE(bar->IsPositionInside(1, 360));
}

TEST_F(GuiTest, WhatIsNeitherHeldNorInTheTreeGoesAtTheEndOfTheFrame) {
  Ref<Node> view, label, kept;
  Hold<Node> holder;
  {
    const auto made = gui.CreatePanel();
    view = made;
    root->AddChild(made);
    label = gui.CreateLabel();
    made->AddChild(label);
    holder = gui.CreatePanel();
    kept = holder;
    made->AddChild(holder);
  }
  Frame();
  EXPECT_TRUE(view.Alive() && label.Alive());

  // Twice, since removing a node that has no parent must do no harm.
  view->RemoveFromParent();
  view->RemoveFromParent();
  EXPECT_TRUE(label.Alive());  // a callback may still be using it
  Frame();
  // label goes together with its parent. holder saves its own node, which is left without a
  // parent.
  EXPECT_FALSE(view.Alive() || label.Alive());
  EXPECT_TRUE(kept.Alive());
  EXPECT_FALSE(kept->GetParent());

  gui.SetRoot(nullptr);
  root = nullptr;
  holder = nullptr;
  Frame();
  EXPECT_TRUE(sweep.Living().empty());
}

TEST_F(GuiTest, CallsOnDeadNodesDoNothing) {
  const Ref<Label> label;
  label->SetText("text");
  label->SetSize(100, 20);
  label->SetVisible(true);
  label->SetScale(2);
  EXPECT_EQ(label->GetText(), "");
  EXPECT_EQ(label->TextSize(), Size());
  EXPECT_EQ(label->GetSize(), Size());
  EXPECT_EQ(label->GetScale() + label->GetAlpha() + label->GetColor(), 0);
  EXPECT_FALSE(label->IsVisible());
  EXPECT_FALSE(label->GetParent());

  const Ref<List> list;
  const auto child = gui.CreatePanel();
  list->AddChild(child);
  list->AddItem(child);
  list->SlideOut();
  list->SetDirection(1);
  EXPECT_FALSE(child->GetParent());
  EXPECT_FALSE(list->Container());
  EXPECT_EQ(list->MaxScroll(), 0);

  bool called = false;
  const Ref<Button> button;
  button->RunAction(action::Call([&] { called = true; }));
  button->Caption()->SetText("text");
  Frame();
  EXPECT_FALSE(called || button->HasActions() || button->IsEnabled());
  EXPECT_EQ(Ref<ProgressBar>()->GetMaxValue(), 0);
  EXPECT_FALSE(Ref<Node>()->As<Label>());
  Ref<Flash>()->Play("clip", true);
  EXPECT_FALSE(Ref<Flash>()->IsPlaying());
  Ref<Edit>()->SetFocus();
  EXPECT_FALSE(Ref<Edit>()->HasFocus());
}

TEST_F(GuiTest, NodesMoveBetweenParentsButNeverIntoThemselves) {
  const auto a = Place(gui.CreatePanel(), root, 0, 0), b = Place(gui.CreatePanel(), root, 0, 0);
  a->AddChild(b);
  EXPECT_THAT(root->Children(), ElementsAre(a));
  // a already holds b, so this would close a ring. The refusal must also leave a under root.
  EXPECT_THROW(b->AddChild(a), AssertError);
  EXPECT_EQ(a->GetParent(), root);

  // true puts b in front of the children already there, and Bind2Top then moves it to the end.
  root->AddChild(b, true);
  EXPECT_THAT(root->Children(), ElementsAre(b, a));
  b->Bind2Top();
  EXPECT_THAT(root->Children(), ElementsAre(a, b));
}

TEST_F(GuiTest, DrawListHasEverythingVisibleInOrder) {
  const auto list = Place(gui.CreateList(), root, 100, 100);
  const auto row = gui.CreateLabel();
  list->AddItem(row);
  const auto hidden = Place(gui.CreatePanel(), root, 0, 0);
  Place(gui.CreatePanel(), hidden, 0, 0);
  hidden->SetVisible(false);
  const auto faded = Place(gui.CreatePanel(), root, 0, 0);
  const auto child = Place(gui.CreatePanel(), faded, 30, 0);
  faded->SetAlpha(127.5);
  faded->SetScale(2);
  // The focus node is drawn once more after the tree, so row turns up twice below.
  gui.SetFocusNode(row);

  DrawList drawn;
  gui.Draw(drawn);
  std::vector<const Node*> nodes;
  for (const auto& item : drawn.items) {
    if (item.node->Kind() != NodeKind::Panel || item.node == child.Get())
      nodes.push_back(item.node);
  }
  EXPECT_THAT(nodes, ElementsAre(list.Get(), row.Get(), child.Get(), row.Get()));

  // The item before the repeated row is child. It inherits 127.5 / 255 = 0.5 from faded, and 30 *
  // 2 = 60 is where its anchor point lands, from which toDevice counts.
  const auto last = drawn.items.end()[-2];
  EXPECT_EQ(last.alpha, 0.5);
  EXPECT_EQ(last.toDevice({0, 0}), (Vec2{60, 0}));
  EXPECT_EQ(last.clip, DrawList::kNoClip);
  // The one clip comes from list, and the repeated row is drawn free of it.
  ASSERT_EQ(drawn.clips.size(), 1u);
  EXPECT_EQ(drawn.clips[0].stencil, list.Get());
  EXPECT_EQ(drawn.items.back().clip, DrawList::kNoClip);
}

TEST_F(GuiTest, PicturesHaveASizeWithoutTheirFiles) {
  using namespace std::string_literals;
  const auto write = [&](const std::string& path, const std::string& text) {
    ASSERT_TRUE(files.Write(path, text));
  };
  write("script/setting/host/pictures.json",
        R"({"listed.png": [300, 20], "mask.png": [1280, 720, "clear"], "odd.png": "?"})");
  // The s suffix keeps the zero bytes, at which a plain literal would end the string.
  write("a.png", "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\2\0\0\0\3"s);
  write("a.jpg", "\xff\xd8\xff\xe0\0\4ab\xff\xc2\0\x0b\x08\0\x10\1\0"s);
  write("cut.jpg", "\xff\xd8\xff\xe0\0\0"s);

  // 64 x 64 is the answer when the listing has no usable size, the file is missing or its header
  // is cut short.
  const struct {
    const char* path;
    Size size;
  } cases[] = {{"listed.png", {300, 20}}, {"mask.png", {1280, 720}}, {"odd.png", {64, 64}},
               {"none.png", {64, 64}},    {"a.png", {258, 3}},       {"a.jpg", {256, 16}},
               {"cut.jpg", {64, 64}}};
  for (const auto& c : cases) EXPECT_EQ(gui.CreateSprite(c.path)->GetSize(), c.size) << c.path;
  EXPECT_TRUE(gui.pictures.IsClear("mask.png"));
  EXPECT_FALSE(gui.pictures.IsClear("listed.png"));

  // A new texture changes the natural size, but not the size the sprite already has.
  const auto sprite = gui.CreateSprite("listed.png");
  sprite->SetTexture("a.png");
  EXPECT_EQ(sprite->GetSize(), (Size{300, 20}));
  EXPECT_EQ(sprite->NaturalSize(), (Size{258, 3}));
}

}  // namespace

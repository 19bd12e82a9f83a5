#include "guiFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;
using enum UiEvent;

namespace {

TEST_F(GuiTest, TheFirstNodeThatSwallowsThePressOwnsTheTouch) {
  Watcher("back", 100, 100, {OnLButtonDown});
  Watcher("middle", 100, 100, {OnLButtonDown});
  Watcher("front", 100, 100);
  Watcher("aside", 300, 100);

  Down(100, 100);
  EXPECT_THAT(Met(), ElementsAre("front down", "middle down"));
  Move(300, 100);  // wherever the finger is
  EXPECT_THAT(Met(), ElementsAre("front move", "middle move"));
  Up(300, 100);
  EXPECT_THAT(Met(), ElementsAre("front up", "middle up"));
}

TEST_F(GuiTest, EveryNodeOnTheRouteGetsOneUp) {
  const auto owner = Watcher("owner", 100, 100, {OnLButtonDown, OnLButtonUp});
  const auto gone = Watcher("gone", 100, 100);
  const auto judge = Watcher("judge", 100, 100, {OnLButtonUp});
  Down(100, 100);
  gone->RemoveFromParent();
  owner->SetVisible(false);
  Met();
  Move(105, 100);
  EXPECT_THAT(Met(), ElementsAre("judge move"));  // hidden nodes get no moves, but their up
  Up(105, 100);
  EXPECT_THAT(Met(), ElementsAre("judge up", "owner up cancelled"));
  Up(105, 100);
  EXPECT_THAT(Met(), IsEmpty());
}

TEST_F(GuiTest, WithoutAnOwnerTheNodesUnderTheFingerAreAskedToo) {
  Watcher("left", 100, 100);
  Watcher("right", 300, 100);
  const auto front = Watcher("front", 300, 100);
  Down(100, 100);
  Met();
  Move(300, 100);
  EXPECT_THAT(Met(), ElementsAre("front move", "right move", "left move"));
  front->On(OnLButtonUp, [] { return true; });
  Up(300, 100);
  EXPECT_THAT(Met(), ElementsAre("left up cancelled"));
}

// Its second half is for the button that the first has met, as it was then.
TEST_F(GuiTest, ADoubleTapMeetsNoButtonThatHasComeSince) {
  const auto make = [this](const std::string& name) {
    const Hold<Button> button = Place(gui.CreateButton({}, {}), root, 100, 100);
    button->Caption()->SetText(name);
    return button;
  };
  const Hold<Button> wear = make("wear 1");
  wear->On(OnLButtonUp, Note("wear"));
  Tap(100, 100);
  Frame();
  wear->Caption()->SetText("wear 2");
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("wear", "wear"));

  Down(100, 100);
  wear->Caption()->SetText("take off");
  Up(100, 100);
  EXPECT_THAT(Met(), IsEmpty());
  Tap(100, 100);
  EXPECT_THAT(Met(), IsEmpty());
  const Hold<Button> next = make("take off");
  next->On(OnLButtonUp, Note("next"));
  for (int i = 0; i < 5; ++i) Tap(100, 100), Frame();
  EXPECT_THAT(Met(), IsEmpty());
  Frame(100);
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("next"));
}

TEST_F(GuiTest, ANodeInFrontThatOnlyWantsTheUpGetsIt) {
  Watcher("shade", 100, 100, {OnLButtonDown});
  const auto icon = Place(gui.CreatePanel(), root, 100, 100);
  icon->Enable({OnLButtonUp});
  icon->On(OnLButtonUp, Note("icon"));
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("shade down", "icon", "shade up cancelled"));
}

TEST_F(GuiTest, TouchesHaveTheirOwnOwners) {
  const auto stick = Watcher("stick", 100, 100, {OnLButtonDown});
  Watcher("button", 300, 100, {OnLButtonDown});
  Vec2 way;
  stick->On(OnMouseMove, [&](const Touch& t) { way = {t.x - t.prevX, t.y - t.prevY}; });
  Down(100, 100, 0);
  Down(300, 100, 7);
  Move(102, 101, 0);
  Move(105, 101, 0);
  EXPECT_EQ(way, (Vec2{3, 0}));
  Up(300, 100, 7);
  Up(105, 101, 0);
  EXPECT_THAT(Met(), ElementsAre("stick down", "button down", "button up", "stick up"));
}

TEST_F(GuiTest, AFailingHandlerPassesTheTouchOn) {
  Watcher("back", 100, 100, {OnLButtonDown});
  const auto front = Watcher("front", 100, 100);
  front->On(OnLButtonDown, [] { Fail("broken"); });
  Down(100, 100);
  EXPECT_THAT(Met(), ElementsAre("back down"));
  EXPECT_EQ(app.ErrorCount(), 1);
}

TEST_F(GuiTest, HandlersMayLeaveOutTouchAndAnswer) {
  Watcher("back", 100, 100);
  const auto front = Place(gui.CreatePanel(), root, 100, 100);
  front->Enable({OnLButtonDown});
  Node* const owner = root.Get();
  const auto isSwallowed = [&] {
    Tap(100, 100);
    return Met().empty();
  };
  front->On(OnLButtonDown, IfAlive(owner, [] {}));
  EXPECT_TRUE(isSwallowed());
  front->On(OnLButtonDown, IfAlive(owner, [](const Touch& touch) { return touch.x > 100; }));
  EXPECT_FALSE(isSwallowed());
  front->On(OnLButtonDown, IfAlive(owner, [] { return true; }));
  EXPECT_TRUE(isSwallowed());
  front->On(OnLButtonDown, nullptr);
  EXPECT_FALSE(isSwallowed() || front->Handler(OnLButtonDown));
}

TEST_F(GuiTest, ABlockerMayHideItselfAndLetTheTapThrough) {
  const auto button = Place(gui.CreateButton("", ""), root, 100, 100);
  button->On(OnLButtonUp, Note("click"));
  const auto blocker = Place(gui.CreatePanel(), root, 100, 100);
  blocker->Enable({OnLButtonDown, OnLButtonUp, OnMouseMove});
  blocker->On(OnLButtonDown, [&] {
    blocker->SetVisible(false);
    return false;
  });
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("click"));
}

TEST_F(GuiTest, ButtonsClickWhereTheFingerCameDownAndIsLifted) {
  const auto button = Place(gui.CreateButton("up.png", "down.png"), root, 100, 100);
  button->On(OnClickSound, Note("sound"));
  button->On(OnLButtonUp, Note("click"));
  const auto behind = Watcher("behind", 100, 100);
  behind->Bind2Top();
  button->Bind2Top();

  Down(100, 100);
  EXPECT_EQ(button->ShownTexture(), "down.png");
  Move(300, 100);
  EXPECT_EQ(button->ShownTexture(), "up.png");
  Up(300, 100);
  EXPECT_THAT(Met(), IsEmpty());

  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("sound", "click"));

  Down(300, 100);  // began elsewhere
  Up(100, 100);
  EXPECT_THAT(Met(), ElementsAre("behind up"));

  button->SetEnabled(false);
  Tap(100, 100);
  EXPECT_THAT(Met(), IsEmpty());  // still swallowed
  EXPECT_TRUE(button->IsDrawnGrey());
  button->SetEnabled(true);

  button->On(OnLButtonDown, [] { return false; });
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("behind down", "sound", "click", "behind up cancelled"));
}

TEST_F(GuiTest, HeldButtonsAlwaysHearOfTheRelease) {
  const auto button = Place(gui.CreateButton("", ""), root, 100, 100);
  button->SetReleaseAnywhere(true);
  Watch(button, "skill", {OnLButtonDown});
  Down(100, 100);
  button->SetEnabled(false);
  Up(900, 500);
  EXPECT_THAT(Met(), ElementsAre("skill down", "skill up"));

  button->SetEnabled(true);
  Watcher("front", 100, 100, {OnLButtonUp});
  Tap(100, 100);
  EXPECT_THAT(Met(), ElementsAre("front down", "skill down", "front up", "skill up cancelled"));
}

TEST_F(GuiTest, AButtonThatLeavesWhileItIsPressedComesBackFresh) {
  const auto button = Place(gui.CreateButton("up.png", "down.png"), root, 100, 100);
  button->On(OnLButtonUp, Note("click"));
  Down(100, 100);
  button->RemoveFromParent();
  Up(100, 100);
  root->AddChild(button);
  EXPECT_EQ(button->ShownTexture(), "up.png");
  Down(300, 100);
  Up(100, 100);
  EXPECT_THAT(Met(), IsEmpty());
}

TEST_F(GuiTest, CheckButtonsFlipBeforeTheirHandler) {
  const auto check = Place(gui.CreateCheckButton("off.png", "on.png"), root, 100, 100);
  check->On(OnLButtonUp, [&] { met.push_back(check->IsChecked() ? "on" : "off"); });
  Tap(100, 100);
  Tap(100, 100);
  check->SetCheck(true);
  EXPECT_THAT(Met(), ElementsAre("on", "off"));
  EXPECT_EQ(check->ShownTexture(), "on.png");
}

TEST_F(GuiTest, ChildrenOfAWindowAreTouchedOnlyInside) {
  const auto clip = Place(gui.CreateClipNode(), root, 100, 100);
  const auto stencil = gui.CreateSprite("");
  stencil->SetSize(40, 40);
  clip->SetStencil(stencil);
  const auto child = Place(gui.CreatePanel(), clip, 0, 0);
  Watch(child, "child");
  Down(130, 100);
  Up(130, 100);
  EXPECT_THAT(Met(), IsEmpty());
  Down(110, 100);
  EXPECT_THAT(Met(), ElementsAre("child down"));
}

TEST_F(GuiTest, WheelAndRightButtonGoFrontToBack) {
  const auto back = Place(gui.CreatePanel(), root, 100, 100);
  const auto front = Place(gui.CreatePanel(), root, 100, 100);
  double turned = 0;
  back->Enable({OnMouseWheel, OnRButtonDown, OnRButtonUp, OnMouseMove});
  front->Enable({OnMouseWheel});
  front->On(OnMouseWheel, [](const Touch& touch) { return touch.notches > 0; });
  back->On(OnMouseWheel, [&](const Touch& touch) { turned += touch.notches; });
  back->On(OnRButtonDown, Note("right down"));
  back->On(OnMouseMove, Note("drag"));
  back->On(OnRButtonUp, Note("right up"));
  gui.Dispatch(input::Wheel{100, 100, 1});
  gui.Dispatch(input::Wheel{100, 100, -2});
  EXPECT_EQ(turned, -2);
  gui.Dispatch(input::RightButton{true, 100, 100});
  Move(400, 100, input::kRightButton);
  gui.Dispatch(input::RightButton{false, 400, 100});
  EXPECT_THAT(Met(), ElementsAre("right down", "drag", "right up"));
}

TEST_F(GuiTest, KeysGoToTheFocusedEditElseToTheRoot) {
  const auto edit = Place(gui.CreateEdit(), root, 100, 100);
  edit->On(OnChanged, [&] { met.push_back(edit->GetText()); });
  edit->On(OnFocusLost, Note("done"));
  root->Enable({OnKeyDown});
  root->On(OnKeyDown, [&](const Touch& touch) { met.push_back(std::to_string(touch.key)); });

  gui.Dispatch(input::KeyInput{65, true});
  Tap(100, 100);
  gui.Dispatch(input::TextInput{"名#r\n"});
  gui.Dispatch(input::TextInput{"字"});
  gui.Dispatch(input::KeyInput{8, true});
  gui.Dispatch(input::KeyInput{13, true});
  gui.Dispatch(input::KeyInput{66, true});
  EXPECT_THAT(Met(), ElementsAre("65", "名#r", "名#r字", "名#r", "done", "66"));

  edit->SetFocus();
  Tap(600, 600);
  EXPECT_THAT(Met(), ElementsAre("done"));
}

TEST_F(GuiTest, AComboBoxOffersItsEntriesAboveEverythingElse) {
  const auto box = Place(gui.CreateComboBox("", "", ""), root, 100, 100);
  box->SetSize(100, 20);
  for (const char* item : {"a", "b", "c"}) box->AddItem(item);
  box->On(OnChanged, [&] { met.push_back(box->GetText()); });
  Watcher("row", 100, 165, {OnLButtonDown});
  Tap(100, 100);
  EXPECT_TRUE(box->IsOpen());
  Tap(100, 140);  // rows of 20 from 110 on
  EXPECT_FALSE(box->IsOpen());
  EXPECT_THAT(Met(), ElementsAre("b"));

  Tap(100, 100);
  Tap(600, 600);
  EXPECT_FALSE(box->IsOpen());
  EXPECT_EQ(box->GetText(), "b");

  box->SetPosition(100, 700);
  Tap(100, 700);
  Tap(100, 715);  // the list ends with the screen
  EXPECT_THAT(Met(), ElementsAre("c"));
  Frame();

  const std::size_t before = root->ChildNodes().size();
  {
    const auto closing = gui.CreateComboBox("", "", "");
    closing->AddItem("a");
    Place(closing, root, 300, 100)->SetSize(100, 20);
    Tap(300, 100);
    EXPECT_TRUE(closing->IsOpen());
    closing->RemoveFromParent();
  }
  Frame();
  EXPECT_EQ(root->ChildNodes().size(), before);  // the list goes with its box
}

class GuiListTest : public GuiTest {
 protected:
  // Ten rows of 40 in a window of 100 x 100 around (100, 100).
  GuiListTest() {
    Place(list, root, 100, 100);
    for (int i = 0; i < 10; ++i) {
      const auto row = gui.CreatePanel();
      row->SetSize(100, 40);
      row->On(OnShown, Note("row " + std::to_string(i)));
      list->AddItem(row);
    }
  }

  Hold<List> list = gui.CreateList();
};

TEST_F(GuiListTest, RowsFollowEachOther) {
  const auto rows = list->Items();
  EXPECT_EQ(rows[2]->ConvertToWorldSpace(0, 0), (Vec2{50, 130}));
  EXPECT_EQ(list->MaxScroll(), 300);
  rows[0]->SetSize(100, 60);
  list->RemoveItem(rows[1]);
  EXPECT_EQ(rows[2]->ConvertToWorldSpace(0, 0), (Vec2{50, 110}));

  list->Container()->SetPosition(0, -50);
  EXPECT_EQ(rows[2]->ConvertToWorldSpace(0, 0), (Vec2{50, 60}));
  list->SetDirection(1);
  list->Container()->SetPosition(0, 0);
  EXPECT_EQ(rows[2]->ConvertToWorldSpace(0, 0), (Vec2{150, 50}));
  EXPECT_EQ(list->MaxScroll(), 800);
}

TEST_F(GuiListTest, ARowIsShownOnce) {
  list->Items()[1]->On(OnShown, [&] {  // grows as it is looked at
    met.push_back("grow");
    list->AddItem(Place(gui.CreatePanel(), root, 0, 0));
  });
  Frame();
  EXPECT_THAT(Met(), ElementsAre("row 0", "grow", "row 2"));
  EXPECT_EQ(list->Items().size(), 11u);
  list->Container()->SetPosition(0, -300);
  Frame();
  EXPECT_THAT(Met(), ElementsAre("row 7", "row 8", "row 9"));
  list->Container()->SetPosition(0, 0);
  Frame();
  EXPECT_THAT(Met(), IsEmpty());
}

TEST_F(GuiListTest, ADragAlongTheListScrollsItAndCancelsItsRows) {
  Watch(Place(gui.CreatePanel(), list->Items()[0], 50, 20), "passing");
  const auto button = Place(gui.CreateButton("", ""), list->Items()[0], 50, 20);
  Watch(button, "button", {OnLButtonDown});
  button->SetReleaseAnywhere(true);
  Down(100, 70);
  Move(140, 79);  // across, or too little
  EXPECT_EQ(list->Container()->GetPosition(), Vec2());
  Met();
  Move(100, 45);
  EXPECT_THAT(Met(), ElementsAre("button up cancelled"));
  EXPECT_EQ(list->Container()->GetPosition(), (Vec2{0, -25}));
  Move(100, -900);
  EXPECT_EQ(list->Container()->GetPosition(), (Vec2{0, -300}));
  Up(100, -900);
  EXPECT_THAT(Met(), IsEmpty());

  list->Container()->SetPosition(0, 0);
  Watcher("dimmer", 100, 100, {OnMouseMove});
  Down(100, 70);
  Move(100, 0);  // somebody in front keeps the moves for himself
  EXPECT_EQ(list->Container()->GetPosition(), Vec2());
}

TEST_F(GuiListTest, SlidesOutAndStartsAnewWhenEmptied) {
  list->SlideOut();
  EXPECT_TRUE(list->IsAnimating());
  Frame(100);
  Frame(300);
  EXPECT_FALSE(list->IsAnimating());
  EXPECT_LE(list->Items().back()->ConvertToWorldSpace(0, 40).y, 50);
  list->RemoveAllItems();
  EXPECT_EQ(list->Container()->GetPosition(), Vec2());
}

}  // namespace

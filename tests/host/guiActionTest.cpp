#include "guiFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;
using namespace action;

namespace {

TEST_F(GuiTest, StepsChangeTheirValueEvenly) {
  const auto node = Place(gui.CreatePanel(), root, 100, 0);
  const auto bar = Place(gui.CreateProgressBar(""), root, 0, 0);
  bar->SetMaxValue(10);
  node->RunAction(Together({MoveTo(0.1, 200, 50), ScaleTo(0.2, 2, 3), FadeTo(0.1, 0)}));
  node->RunAction(RotateTo(0.1, 90));
  bar->RunAction(ProgressTo(0.1, 8));
  Frame(50);
  EXPECT_EQ(node->GetPosition(), (Vec2{150, 25}));
  EXPECT_EQ(node->GetScaleY(), 1.5);
  EXPECT_EQ(node->GetAlpha(), 127.5);
  EXPECT_EQ(node->GetRotation(), 45);
  EXPECT_EQ(bar->GetValue(), 4);
  Frame(60);
  EXPECT_EQ(node->GetPosition(), (Vec2{200, 50}));
  EXPECT_TRUE(node->HasActions());
  Frame(90);
  EXPECT_EQ(node->GetScaleY(), 3);
  EXPECT_FALSE(node->HasActions());
}

TEST_F(GuiTest, LeftOverTimeGoesIntoTheNextStep) {
  const auto node = Place(gui.CreatePanel(), root, 0, 0);
  node->RunAction(
      Sequence({Call(Note("begin")), Delay(0.05), Call(Note("after 50")), Call(nullptr),
                Together({Delay(0.01), Delay(0.02)}), MoveTo(0.1, 100, 0), Call(Note("end"))}));
  EXPECT_THAT(Met(), IsEmpty());  // never inside the call that starts it
  Frame(100);
  EXPECT_THAT(Met(), ElementsAre("begin", "after 50"));
  EXPECT_EQ(node->GetPosition().x, 30);
  node->SetVisible(false);
  Frame(70);
  EXPECT_THAT(Met(), ElementsAre("end"));
}

TEST_F(GuiTest, RepeatedStepsGoOnWithoutGaps) {
  const auto node = Place(gui.CreatePanel(), root, 0, 0);
  node->RunAction(Sequence({MoveTo(0.03, 0, 30), MoveTo(0.03, 0, 0), Call(Note("round"))}), true);
  node->RunAction(Call(Note("pass")), true);
  Frame(100);
  EXPECT_THAT(Met(), ElementsAre("round", "pass"));
  EXPECT_EQ(node->GetPosition().y, 20);
  Frame(100);
  EXPECT_THAT(Met(), ElementsAre("round", "round", "pass"));
  EXPECT_EQ(node->GetPosition().y, 20);
}

TEST_F(GuiTest, ActionsEndWithTheirNodeAndWhenStopped) {
  auto node = Place(gui.CreatePanel(), root, 0, 0);
  node->RunAction(Sequence({Call([&] {
                              node->StopActions();
                              node->RunAction(Call(Note("next")));
                            }),
                            Call(Note("stopped"))}));
  Frame();
  EXPECT_THAT(Met(), IsEmpty());
  Frame();
  EXPECT_THAT(Met(), ElementsAre("next"));

  const auto child = Place(gui.CreatePanel(), node, 0, 0);
  child->RunAction(Call([] { Fail("broken"); }));
  child->RunAction(Call(Note("alive")));
  Ref<Node>(child)->RunAction(Sequence({Delay(0.1), Call(Note("late"))}));
  Frame();
  EXPECT_EQ(app.ErrorCount(), 1);
  EXPECT_THAT(Met(), ElementsAre("alive"));
}

TEST_F(GuiTest, ARemovedViewRunsNoMoreCalls) {
  {
    const auto view = Place(gui.CreatePanel(), root, 0, 0);
    Place(gui.CreatePanel(), view, 0, 0)->RunAction(Call(Note("late")));
  }
  root->RemoveAllChild();  // earlier in the same frame
  Frame();
  EXPECT_THAT(Met(), IsEmpty());
}

TEST_F(GuiTest, FollowersGoToTheScreenPlaceOfTheirTarget) {
  root->SetScale(2);
  const auto layer = Place(gui.CreatePanel(), root, 40, 0);
  const auto bar = Place(gui.CreatePanel(), layer, 0, 0);
  std::optional<Action::Place> place = Action::Place{{100, 50}, 4000};
  bar->SetVisible(false);
  bar->RunAction(Follow([&] { return place; }, 1000, 3000, 5000, 0.5));

  Frame();
  EXPECT_TRUE(bar->IsVisible());
  EXPECT_EQ(bar->GetPosition(), (Vec2{60, 50}));
  const struct { double depth, scale; } cases[] = {{100, 1}, {3000, 1}, {4000, 0.75}, {9000, 0.5}};
  for (const auto& c : cases) {
    place->depth = c.depth;
    Frame();
    EXPECT_EQ(bar->GetScale(), c.scale) << c.depth;
  }
  place->depth = -1;
  Frame();
  EXPECT_FALSE(bar->IsVisible());
  place->depth = 1;
  Frame();
  EXPECT_TRUE(bar->IsVisible());
  place.reset();
  Frame();
  EXPECT_FALSE(bar->IsVisible() || bar->HasActions());
}

TEST_F(GuiTest, FlashesTellOfTheEndOfEveryPass) {
  ASSERT_TRUE(files.Write("script/setting/host/flash.json", R"({"a.mxml": {"fx": 50}})"));
  const auto flash = Place(gui.CreateFlash("a.mxml"), root, 0, 0);
  int left = 3;
  flash->On(UiEvent::OnEnd, [&] {
    met.push_back("end");
    if (--left == 0) flash->Stop();
  });
  flash->Play("fx", true);
  Frame(60);
  Frame(100);
  Frame(100);
  EXPECT_THAT(Met(), ElementsAre("end", "end", "end"));

  left = 9;
  flash->Play("unlisted", false);
  Frame(999);
  EXPECT_THAT(Met(), IsEmpty());
  Frame(1);
  Frame(2000);
  EXPECT_THAT(Met(), ElementsAre("end"));
}

}  // namespace

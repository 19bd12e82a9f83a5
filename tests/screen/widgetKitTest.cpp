#include "screen/screenFixture.h"
#include "screen/widget/circleProgress.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/comp2DImageText.h"
#include "screen/widget/comp2DProgress.h"
#include "screen/widget/compChatItem.h"
#include "screen/widget/customButton.h"

using testing::ElementsAre;

namespace {

class WidgetKitTest : public ScreenTest {
 protected:
  std::vector<double> PlacesIn(const clsComp2D& widget) {
    std::vector<double> places;
    for (const Ref<Node>& child : widget.GetUiParent()->Children()) {
      places.push_back(child->GetPosition().x);
    }
    return places;
  }
  std::function<void()> Note(const std::string& line) {
    return [this, line] { met.push_back(line); };
  }
  std::vector<std::string> met;
};

TEST_F(WidgetKitTest, ACustomButtonTellsTheClickFromTheRelease) {
  const auto button = CreateButton("通用新_按钮2");
  const Hold<Label> text = resMgr().CreateLabel();
  button->AddChild(text);
  button->SetPosition(640, 360);
  button->SetButtonDownEvent(Note("down"));
  button->SetButtonUpEvent(Note("up"));
  button->SetButtonUpValidEvent(Note("click"));
  button->JoinIn(root);

  Down(700, 360);
  EXPECT_EQ(text->GetPosition().y, 2);
  Up(700, 360);
  Down(700, 360);
  Up(800, 360);
  EXPECT_EQ(text->GetPosition().y, 0);
  EXPECT_THAT(met, ElementsAre("down", "up", "click", "down", "up"));
}

TEST_F(WidgetKitTest, ImageTextsLieAsTheyAreAligned) {
  Write("res_cfg", R"(ImageResConfig = { ["n/1"] = { Image = "1" }, ["n/2"] = { Image = "2" } })");
  client.host.files.Write("script/setting/host/pictures.json", R"({"1": [10, 9], "2": [14, 9]})");
  client.host.gui.pictures.Forget();
  const std::pair<int, std::vector<double>> cases[] = {{4, {6, 20}}, {5, {-6, 8}}, {6, {-18, -4}}};
  for (const auto& [align, places] : cases) {
    clsComp2DImageText number;
    number.OnCreate("n", align, 2);
    number.SetValue(12);
    EXPECT_EQ(PlacesIn(number), places) << align;
    number.SetValue(Table::List({"n/2"}));
    EXPECT_EQ(PlacesIn(number).size(), 1u);
  }
}

TEST_F(WidgetKitTest, ANumberRollsToItsValueAndThenReports) {
  clsComp2DChangeNumber number;
  number.OnCreate("主界面_时间", 4, 0, Note("done"));
  number.ChangeNum(0, 100);
  EXPECT_EQ(PlacesIn(number).size(), 1u);  // 3
  Frames(29);
  EXPECT_EQ(PlacesIn(number).size(), 3u);
  EXPECT_THAT(met, testing::IsEmpty());
  Frames(1);
  EXPECT_THAT(met, ElementsAre("done"));

  number.ChangeNum({}, 5, 0);
  EXPECT_EQ(PlacesIn(number).size(), 1u);
  Frames(3);
  EXPECT_THAT(met, ElementsAre("done", "done"));
}

TEST_F(WidgetKitTest, BubblesFitTheirText) {
  const struct {
    const char* text;
    Size size;
  } cases[] = {{"好", {64, 64}},
               {"1234567890", {136, 64}},
               {"一二三四五六七八九十一二三四五六七八九十一二三四五六七八九", {300, 96}}};
  for (const auto& [text, size] : cases) {
    clsCompChatItem bubble;
    bubble.OnCreate(Table{{"Msg", text}});
    EXPECT_EQ(bubble.GetSize(), size) << text;
    EXPECT_EQ(bubble.GetCompsByName("ImageBoard")->GetSize(), size);
    clsCompChatItem bottom;
    bottom.OnCreate(Table{{"Msg", text}, {"Bottom", true}});
    EXPECT_EQ(bottom.GetCompsByName("ImageBoard")->GetSize().w, 184);  // that of its layout
    EXPECT_EQ(bottom.GetCompsByName("LabMsg")->GetPosition().y, size.w < 300 ? 5 : -7);
  }
}

TEST_F(WidgetKitTest, ASectorCoversItsShareOfTheCircle) {
  const struct {
    CIRCLE_DIR direction;
    Vec2 first;  // inside from the beginning
    Vec2 last;
  } cases[] = {{CIRCLE_DIR::TOP_LEFT, {-10, -40}, {10, -40}},
               {CIRCLE_DIR::TOP_RIGHT, {10, -40}, {-10, -40}},
               {CIRCLE_DIR::BOTTOM_LEFT, {10, 40}, {-10, 40}},
               {CIRCLE_DIR::BOTTOM_RIGHT, {-10, 40}, {10, 40}}};
  for (const auto& [direction, first, last] : cases) {
    clsCircleProgress circle;
    circle.OnCreate("通用_压暗", 50, direction);
    const auto covers = [&](Vec2 p) {
      const auto stencil = circle.GetUiParent()->As<ClipNode>()->GetStencil()->As<DrawNode>();
      return std::ranges::any_of(stencil->Triangles(), [p](const DrawNode::Triangle& triangle) {
        const auto side = [&](int i) {
          const Vec2 a = triangle.corners[i], b = triangle.corners[(i + 1) % 3];
          return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > 0;
        };
        return side(0) == side(1) && side(1) == side(2);
      });
    };
    circle.SetValue(10);
    EXPECT_FALSE(covers(first));  // no maximum yet
    circle.SetMaxValue(20);
    circle.SetValue(2);
    EXPECT_EQ(circle.GetPercent(), 10);
    EXPECT_TRUE(covers(first));
    EXPECT_FALSE(covers(last));
    circle.SetValue(99);
    EXPECT_EQ(circle.GetPercent(), 100);
    for (double angle = 0.01; angle < 6.28; angle += 0.1) {
      EXPECT_TRUE(covers({49.9 * std::sin(angle), 49.9 * std::cos(angle)})) << angle;
    }
  }
}

class ProgressTest : public WidgetKitTest {
 protected:
  ProgressTest() {
    bar.OnCreate(
        "加载_进度条",
        [this](int percent, int left, double value) {
          steps.push_back({percent, left, value});
        },
        Note("full"));
    bar.SetMaxValue(100);
    bar.JoinIn(root);
  }
  struct Step {
    int percent;
    int laps;
    double value;
    friend bool operator==(const Step&, const Step&) = default;
  };
  clsComp2DProgress bar;
  std::vector<Step> steps;
};

TEST_F(ProgressTest, AFallPassesTheFullMark) {
  bar.SetValue(80);
  bar.UpdateProgress(20, 0.1);  // 40 in 3 frames
  Frames(3);
  ASSERT_EQ(steps.size(), 4u);
  EXPECT_NEAR(steps[0].value, 93.33, 0.01);
  EXPECT_NEAR(steps[1].value, 6.67, 0.01);
  EXPECT_EQ(steps[2], (Step{100, 0, 20}));
  EXPECT_EQ(steps[3], (Step{133, 0, 20}));
  EXPECT_THAT(met, ElementsAre("full"));
}

TEST_F(ProgressTest, LapsAreCountedDown) {
  bar.SetValue(20);
  bar.UpdateProgress(20, 1, 2);
  Frames(30);
  std::vector<int> laps;
  for (const Step& step : steps) laps.push_back(step.laps);
  EXPECT_TRUE(std::ranges::is_sorted(laps, std::greater()));
  EXPECT_EQ(laps.front(), 2);
  EXPECT_EQ(laps.back(), 0);
  EXPECT_EQ(bar.GetValue(), 20);
}

TEST_F(ProgressTest, ABarThatFillsUpDoesNotEmptyAtItsEnd) {
  for (double from = 0.1; from < 100; from += 3.3) {
    steps.clear();
    bar.SetValue(from);
    bar.UpdateProgress(100, 0.2);
    Frames(7);
    EXPECT_TRUE(std::ranges::is_sorted(steps, {}, &Step::value)) << from;
  }
}

TEST_F(ProgressTest, WithoutDurationTheTargetShowsAtOnce) {
  bar.UpdateProgress(500, 0, 3);
  EXPECT_THAT(steps, ElementsAre(Step{100, 0, 100}));
  Frames(3);
  EXPECT_THAT(met, ElementsAre("full"));
}

TEST_F(ProgressTest, TheEffectBarBlinksUntilItIsStopped) {
  const Ref<Node> effect = bar.GetUiParent()->Children()[0];
  const Ref<Node> main = bar.GetUiParent()->Children()[1];
  bar.SetValue(30);
  bar.ShowEffect(30);
  EXPECT_FALSE(effect->IsVisible());
  bar.ShowEffect(100);
  EXPECT_TRUE(effect->IsVisible());
  EXPECT_FALSE(main->IsVisible());
  Seconds(1);
  EXPECT_NEAR(effect->GetAlpha(), 50, 5);
  Seconds(1);
  EXPECT_NEAR(effect->GetAlpha(), 180, 5);
  bar.StopEffect();
  EXPECT_FALSE(effect->HasActions());
  EXPECT_TRUE(main->IsVisible());
}

TEST_F(ProgressTest, ABarWhoseNodeIsGoneStops) {
  root->RemoveAllChild();
  bar.UpdateProgress(50);
  Frames(3);
  EXPECT_FALSE(bar.HasTimer("UpdateProgress"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(WidgetKitTest, PresetMovementsEndWhereTheyShould) {
  using namespace Comp2DActionDataMgr;
  const Hold<Node> node = resMgr().CreatePanel();
  root->AddChild(node);

  GeneralMoveSpeedToPanel(node, {0, 0}, {0, -10}, {0, 0}, 1, Note("cycle"), true);
  Seconds(0.3);
  EXPECT_NEAR(node->GetPosition().y, -10, 0.5);
  Seconds(1.6);
  EXPECT_THAT(met, ElementsAre("cycle", "cycle", "cycle"));
  node->StopActions();

  GeneralMoveToAndAphaFrame(node, {0, 0}, {90, 0}, {80, 0});
  EXPECT_EQ(node->GetAlpha(), 0);
  Seconds(0.5);
  EXPECT_EQ(node->GetPosition(), (Vec2{80, 0}));
  EXPECT_EQ(node->GetAlpha(), 255);

  GeneralCheckBtnAction(node, false);
  GeneralScaleYFrame({}, Note("never"));
  node->RunAction(GeneralGradientDisappear({}, Note("faded")));  // as a part
  Seconds(0.6);
  EXPECT_EQ(node->GetPosition().x, -11);
  EXPECT_EQ(node->GetAlpha(), 0);
  EXPECT_EQ(met.back(), "faded");
}

}  // namespace

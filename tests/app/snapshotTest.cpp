#include "app/desktop/snapshot.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include <functional>
#include <map>
#include <set>

#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/list.h"
#include "host/gui/sprites.h"
#include "host/host.h"
#include "support/testFolder.h"

namespace {

constexpr std::uint32_t kBlack = 0;
constexpr std::uint32_t kRed = 0xFF0000;

// Pictures of a small device whose root counts from its top-left corner.
class SnapshotTest : public testing::Test {
 protected:
  static constexpr Size kDevice{320, 180};

  SnapshotTest() {
    root = host.gui.CreatePanel();
    root->SetAnchorPoint(0, 0);
    host.gui.SetRoot(root);
  }

  template <class T>
  Hold<T> Put(const Hold<T>& node, const Rect& place, const Ref<Node>& parent) {
    node->SetAnchorPoint(0, 0);
    node->SetPosition(place.x, place.y);
    node->SetSize(place.w, place.h);
    parent->AddChild(node);
    return node;
  }
  template <class T>
  Hold<T> Put(const Hold<T>& node, const Rect& place) {
    return Put(node, place, root);
  }
  Hold<DrawNode> PutRed(const Rect& place, const Ref<Node>& parent) {
    const Hold<DrawNode> node = Put(host.gui.CreateDrawNode(), place, parent);
    node->FillRect({0, 0, place.w, place.h}, kRed);
    return node;
  }

  std::uint32_t ColorAt(int x, int y) {
    snapshot.Take(host);
    return snapshot.ColorAt(x, y);
  }
  std::set<std::uint32_t> ColorsIn(const Rect& place) {
    snapshot.Take(host);
    std::set<std::uint32_t> colors;
    for (int y = 0; y < place.h; ++y) {
      for (int x = 0; x < place.w; ++x) {
        colors.insert(
            snapshot.ColorAt(static_cast<int>(place.x) + x, static_cast<int>(place.y) + y));
      }
    }
    return colors;
  }

  TestFolder folder;
  Host host{{.writable = folder / "data", .device = kDevice, .quiet = true}};
  Hold<Node> root;
  desktop::Snapshot snapshot{kDevice};
};

TEST_F(SnapshotTest, TextsStandInTheirMeasuredCells) {
  const Hold<Label> label = Put(host.gui.CreateLabel(0, 40), {100, 50, 200, 48});
  label->SetText("#cff0000国#n i");
  EXPECT_THAT(ColorsIn({100, 50, 40, 48}), testing::Contains(kRed));
  EXPECT_THAT(ColorsIn({140, 50, 20, 48}), testing::ElementsAre(kBlack));  // the blank
  EXPECT_THAT(ColorsIn({160, 50, 20, 48}), testing::Contains(0xFFFFFF));
  EXPECT_THAT(ColorsIn({180, 50, 100, 48}), testing::ElementsAre(kBlack));
  label->SetAlpha(0);
  EXPECT_THAT(ColorsIn({100, 50, 100, 48}), testing::ElementsAre(kBlack));
}

TEST_F(SnapshotTest, MissingPicturesHaveTheColourOfTheirPath) {
  host.files.Write("script/setting/host/pictures.json", R"({"shade.png": [80, 80, "clear"]})");
  Put(host.gui.CreateSprite("a.png"), {0, 0, 80, 80});
  Put(host.gui.CreateSprite("a.png"), {100, 0, 80, 80});
  Put(host.gui.CreateSprite("b.png"), {200, 0, 80, 80});
  Put(host.gui.CreateSprite("shade.png"), {0, 90, 80, 80});
  const std::uint32_t color = ColorAt(20, 20);
  EXPECT_NE(color, kBlack);
  EXPECT_EQ(ColorAt(120, 20), color);
  EXPECT_NE(ColorAt(220, 20), color);
  EXPECT_EQ(ColorAt(20, 110), kBlack);
  EXPECT_GT(ColorsIn({20, 64, 40, 14}).size(), ColorsIn({20, 1, 40, 10}).size()) << "no name";
}

TEST_F(SnapshotTest, ClipsCutWhatLiesOutside) {
  const Hold<List> list = Put(host.gui.CreateList(), {0, 0, 50, 50});
  const Hold<Node> row = host.gui.CreatePanel();
  row->SetSize(50, 50);
  list->AddItem(row);
  PutRed({0, 0, 100, 100}, row);
  EXPECT_EQ(ColorAt(48, 48), kRed);
  EXPECT_EQ(ColorAt(52, 10), kBlack);
  EXPECT_EQ(ColorAt(10, 52), kBlack);

  const Hold<DrawNode> stencil = host.gui.CreateDrawNode();
  stencil->FillTriangle({0, 0}, {100, 0}, {0, 100}, 0);
  const Hold<ClipNode> clip = Put(host.gui.CreateClipNode(), {200, 0, 0, 0});
  clip->SetStencil(stencil);
  PutRed({0, 0, 100, 100}, clip);
  EXPECT_EQ(ColorAt(240, 40), kRed);
  EXPECT_EQ(ColorAt(270, 70), kBlack);
}

TEST_F(SnapshotTest, PicturesOfThePackageAreDrawnInTheirPlaceAndTint) {
  PutRed({0, 0, 320, 180}, root);
  snapshot.Take(host);
  ASSERT_TRUE(snapshot.Save(folder / "data/red.png"));
  root->RemoveAllChild();

  const Hold<ProgressBar> bar = Put(host.gui.CreateProgressBar("red.png"), {0, 0, 100, 20});
  bar->SetValue(0.5);
  EXPECT_EQ(ColorAt(45, 10), kRed);
  EXPECT_EQ(ColorAt(55, 10), kBlack);
  const Hold<Sprite> sprite = Put(host.gui.CreateSprite("red.png", true), {100, 100, 40, 20});
  sprite->SetRotation(90);
  EXPECT_EQ(ColorAt(90, 130), kRed);
  EXPECT_EQ(ColorAt(130, 110), kBlack);
  sprite->SetColor(0x00FFFF);
  EXPECT_EQ(ColorAt(90, 130), kBlack);
  const Hold<Button> button = Put(host.gui.CreateButton("red.png", ""), {200, 100, 40, 20});
  button->SetEnabled(false);
  const std::uint32_t grey = ColorAt(220, 110);
  EXPECT_EQ(grey >> 16, grey & 0xFF);
}

TEST_F(SnapshotTest, APictureThatAnUpdateHasChangedShowsAsItIs) {
  const auto save = [this] {
    snapshot.Take(host);
    ASSERT_TRUE(snapshot.Save(folder / "data/changed.png"));
    root->RemoveAllChild();
    Put(host.gui.CreateSprite("changed.png"), {0, 0, 80, 80});
  };
  PutRed({0, 0, 320, 180}, root);
  save();
  EXPECT_EQ(ColorAt(40, 40), kRed);
  host.render.ClearUiCache();
  EXPECT_EQ(ColorAt(40, 40), kRed);
  root->RemoveAllChild();
  save();
  host.render.ClearUiCache();
  EXPECT_EQ(ColorAt(40, 40), kBlack);
}

TEST_F(SnapshotTest, ATinyPartOfAPictureHasItsColour) {
  PutRed({0, 0, 320, 90}, root);
  snapshot.Take(host);
  ASSERT_TRUE(snapshot.Save(folder / "data/half.png"));
  root->RemoveAllChild();
  const Hold<List> list = Put(host.gui.CreateList(), {0, 0, 50, 50});
  const Hold<Node> row = host.gui.CreatePanel();
  row->SetSize(50, 50);
  list->AddItem(row);
  Put(host.gui.CreateSprite("half.png"), {0, 0, 320, 180 * 100}, row);
  EXPECT_THAT(ColorsIn({0, 0, 50, 50}), testing::ElementsAre(kRed));
}

TEST_F(SnapshotTest, ModelsStandInTheWorldUntilItIsSwitchedOff) {
  host.world.CreateWorld("maps/field");
  host.camera.LookAt({2000, 100, 1500}, {2000, 100, 2000});
  const std::uint32_t background = ColorAt(160, 90);
  const Hold<Model> model = host.models.CreateModel("model/wolf");
  model->SetPosition({2000, 0, 2000});
  model->Info("tpose")
      ->AddVolume(VolumeShape::Sphere)
      ->AddKey({.kind = VolumeKind::Defence, .position = {0, 100, 0}, .radius = 50});
  host.world.Add(model);
  EXPECT_NE(ColorAt(160, 90), background);
  model->SetVisible(false);
  EXPECT_EQ(ColorAt(160, 90), background);
  host.render.FindStage("main"_n)->active = false;
  EXPECT_EQ(ColorAt(160, 90), kBlack);
}

TEST_F(SnapshotTest, EachScreenEffectChangesTheWorldAndNothingElseAndGoesWithoutATrace) {
  host.files.Write("script/setting/host/looks.json",
                   R"({"models": [{"like": "hero", "form": "doll", "color": "FFE080"}],
                       "effects": [{"like": "burst", "form": "burst"}]})");
  host.files.Write("script/setting/host/bodies.json",
                   R"({"bodies": {"man": [{"on": "chest", "ball": [0, 0, 0, 40, 60, 40]}]}})");
  host.world.CreateWorld("maps/field");
  host.camera.LookAt({2000, 300, 1600}, {2000, 60, 2000});
  const Hold<Model> hero = host.models.CreateModel("character/hero");
  hero->SetPosition({2000, 0, 2000});
  hero->hints.castsShadow = true;
  host.world.Add(hero);
  const Hold<Effect> burst = host.models.CreateEffect("effect.are", "burst");
  burst->SetPosition({1950, 60, 1950});
  host.world.Add(burst);
  burst->Play();
  PutRed({0, 0, 40, 40}, root);

  const auto picture = [this] {
    snapshot.Take(host);
    std::vector<std::uint32_t> colors;
    for (int y = 0; y < kDevice.h; ++y) {
      for (int x = 0; x < kDevice.w; ++x) colors.push_back(snapshot.ColorAt(x, y));
    }
    return colors;
  };
  const auto switches = [this](Name stage) {
    return [this, stage](bool on) { host.render.FindStage(stage)->active = on; };
  };
  std::map<std::string, std::function<void(bool)>> effects{
      {"the sun's shadows", [this](bool on) { host.render.shadow.customLight = on; }}};
  for (const char* const stage :
       {"bloom_merge", "distort", "camera_speedup", "screen_gray", "camera_depthblur_1"}) {
    host.render.AddStage(stage, Render::Stage::Kind::Post, 1);
    effects[stage] = switches(stage);
  }
  host.render.FindStage("shadow"_n)->active = true;
  const std::vector<std::uint32_t> plain = picture();
  for (const auto& [name, turn] : effects) {
    SCOPED_TRACE(name);
    turn(true);
    EXPECT_NE(picture(), plain);
    EXPECT_EQ(snapshot.ColorAt(20, 20), kRed);
    turn(false);
    EXPECT_EQ(picture(), plain);
  }
}

TEST_F(SnapshotTest, WhatFillsTheDesignAreaFillsAWiderDevice) {
  constexpr Size kWide{400, 180};
  Host wide({.writable = folder / "wide", .device = kWide, .quiet = true});
  desktop::Snapshot picture(kWide);
  const Hold<Sprite> sprite = wide.gui.CreateSprite("board.png");
  sprite->SetPosition(200, 90);
  wide.gui.SetRoot(sprite);
  for (const double width : {320, 300}) {
    sprite->SetSize(width, 180);
    picture.Take(wide);
    EXPECT_EQ(picture.ColorAt(10, 90) == kBlack, width < 320) << width;
  }
}

TEST_F(SnapshotTest, OfAHugeWidgetOnlyWhatShowsTakesMemory) {
  const auto peakMegabytes = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
  };
  Put(host.gui.CreateSprite("board.png", true), {0, 0, 300, 1e7});
  Put(host.gui.CreateSprite("veil.png", false), {0, 0, 100, 1e7})->SetAlpha(100);
  const long before = peakMegabytes();
  EXPECT_NE(ColorAt(200, 100), kBlack);
  EXPECT_LT(peakMegabytes() - before, 200);
}

}  // namespace

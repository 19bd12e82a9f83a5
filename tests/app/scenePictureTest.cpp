#include <gmock/gmock.h>

#include <map>
#include <numbers>

#include "app/desktop/snapshot.h"
#include "core/math.h"
#include "host/gui/sprites.h"
#include "host/host.h"
#include "support/testFolder.h"

namespace {

// One figure of the package, seen from the side.
class ScenePictureTest : public testing::Test {
 protected:
  static constexpr Size kDevice{160, 90};

  ScenePictureTest() {
    host.world.CreateWorld("maps/field");
    host.camera.LookAt({2600, 350, 2000}, {2000, 80, 2000});
    hero->SetPosition({2000, 0, 2000});
    hero->SetAutoUpdate(false);
    host.world.Add(hero);
  }

  std::size_t PictureAt(Name clip, double ms) {
    hero->Play(clip);
    hero->Advance(ms);
    snapshot.Take(host);
    std::size_t hash = 0;
    for (int y = 0; y < kDevice.h; ++y) {
      for (int x = 0; x < kDevice.w; ++x) hash = hash * 31 + snapshot.ColorAt(x, y);
    }
    return hash;
  }
  void AddKey(Name clip, VolumeKind kind) {
    hero->Info(clip)
        ->AddVolume(VolumeShape::Sphere)
        ->AddKey({.ms = 200, .kind = kind, .position = {0, 100, -120}, .radius = 80});
  }

  TestFolder folder;
  Host host{{.package = SOURCE_DIR "/package",
             .writable = folder / "data",
             .device = kDevice,
             .quiet = true}};
  Hold<Model> hero = host.models.CreateModel("character/hero");
  desktop::Snapshot snapshot{kDevice};
};

TEST_F(ScenePictureTest, WhatAFigureDoesCanBeToldFromItsPicture) {
  AddKey("swing", VolumeKind::Attack);
  AddKey("shot", VolumeKind::Missile);
  AddKey("warned", VolumeKind::Warning);
  std::map<std::size_t, std::string> seen;
  for (const char* clip : {"idle", "run", "sw_jump_up", "rush01", "swing", "shot", "spell",
                           "warned", "hurt", "fall_up", "lie", "stun", "parry"}) {
    const auto [other, isNew] = seen.emplace(PictureAt(clip, 250), clip);
    EXPECT_TRUE(isNew) << clip << " looks like " << other->second;
  }
  EXPECT_EQ(PictureAt("die", 900), PictureAt("lie", 100));
}

TEST_F(ScenePictureTest, AHurtFigureAndAGhostAreTinted) {
  const std::size_t plain = PictureAt("lie", 100);
  hero->SetValue("xcolor"_n, {0.5, 0, 0, 0});
  EXPECT_EQ(PictureAt("lie", 100), plain);
  for (const Name macro : {"M_FEATURE4"_n, "M_FEATURE2"_n}) {
    hero->SetMacro(macro, true);
    EXPECT_NE(PictureAt("lie", 100), plain);
    hero->SetMacro(macro, false);
  }
}

TEST_F(ScenePictureTest, AWeaponIsInHandOnlyWhileSomebodyFights) {
  const std::size_t peaceful = PictureAt("idle", 100);
  const Hold<Model> foe = host.models.CreateModel("monster/wolf");
  foe->SetPosition({9000, 0, 9000});  // out of the picture
  host.world.Add(foe);
  EXPECT_EQ(PictureAt("idle", 100), peaceful);
  foe->SetMacro("M_OPPONENT", true);
  EXPECT_NE(PictureAt("idle", 100), peaceful);
}

TEST_F(ScenePictureTest, WhatHasBrokenOffABossIsGone) {
  hero->SetVisible(false);
  const Hold<Model> boss = host.models.CreateModel("boss/12010");
  boss->SetPosition({2000, 0, 2000});
  host.world.Add(boss);
  const std::size_t whole = PictureAt("idle", 0);
  boss->Element("right_fist")->visible = false;
  EXPECT_NE(PictureAt("idle", 0), whole);
}

TEST_F(ScenePictureTest, AFigureShowsWhicheverStageDrawsIt) {
  host.render.FindStage("main"_n)->nodes &= ~Render::Actor;
  const std::size_t without = PictureAt("lie", 100);
  Render::Stage& own = host.render.AddStage("own", Render::Stage::Kind::Node, 17);
  own.nodes = Render::Actor;
  EXPECT_EQ(PictureAt("lie", 100), without);
  own.active = true;
  EXPECT_NE(PictureAt("lie", 100), without);
}

TEST_F(ScenePictureTest, OnlyWhatGivesLightGlows) {
  Render::Stage& glow = host.render.AddStage("bloom_merge", Render::Stage::Kind::Post, 33);
  const auto isSomethingGlowing = [&] {
    glow.active = false;
    const std::size_t without = PictureAt("idle", 100);
    glow.active = true;
    return PictureAt("idle", 100) != without;
  };
  EXPECT_FALSE(isSomethingGlowing());  // though the hero has white shoulders
  const Hold<Effect> fire = host.models.CreateEffect("effect/object", "fire_lamp");
  fire->SetPosition({2200, 60, 2000});
  fire->SetScale(4);  // the device is small
  fire->Play(true);
  host.world.Add(fire);
  EXPECT_TRUE(isSomethingGlowing());
}

TEST_F(ScenePictureTest, TheDoorBeforeAStageClosesOverTheWholeDeviceAndOpensOnce) {
  const auto pixels = [this] {
    PictureAt("idle", 0);
    std::vector<std::uint32_t> colors;
    for (int y = 0; y < kDevice.h; ++y) {
      for (int x = 0; x < kDevice.w; ++x) colors.push_back(snapshot.ColorAt(x, y));
    }
    return colors;
  };
  const std::vector<std::uint32_t> before = pixels();
  const Hold<Flash> door = host.gui.CreateFlash("res/flash/loading/cabin_door");
  door->SetPosition(kDevice.w / 2, kDevice.h / 2);
  host.gui.SetRoot(door);
  door->Play("close", false);
  host.gui.Update(999);
  const std::vector<std::uint32_t> after = pixels();
  for (std::size_t i = 0; i < before.size(); ++i) EXPECT_NE(after[i], before[i]) << i;

  door->Play("open", true);
  host.gui.Update(1000);
  const std::vector<std::uint32_t> open = pixels();
  EXPECT_NE(open, after);
  host.gui.Update(100);
  EXPECT_EQ(pixels(), open) << "it closes again while the stage is late";
}

TEST_F(ScenePictureTest, HousesHideFiguresButNotTheOneLookedAt) {
  host.world.CreateWorld("maps/town");
  host.world.Add(hero);
  const Vec3 eye{1440, 220, 120}, behindTheHouse{1440, 0, 700};
  const auto isSeenFrom = [&](const Vec3& target) {
    host.camera.LookAt(eye, target);
    hero->SetPosition(behindTheHouse);
    const std::size_t with = PictureAt("idle", 0);
    hero->SetPosition({300, 0, 300});  // out of the picture
    return with != PictureAt("idle", 0);
  };
  EXPECT_TRUE(isSeenFrom(behindTheHouse));
  EXPECT_FALSE(isSeenFrom({1440, 150, 300}));  // before it
}

TEST_F(ScenePictureTest, WhoStandsBehindAWallShowsDownToHisFeet) {
  host.world.CreateWorld("maps/arena");
  host.world.Add(hero);
  const auto lowestRow = [&](const Vec3& place) {
    host.camera.LookAt(place + Vec3{0, 650, 650}, place + Vec3{0, 80, 0});
    hero->SetPosition(place);
    std::vector<int> colors[2];
    for (std::vector<int>& taken : colors) {
      hero->SetVisible(&taken == colors);
      PictureAt("idle", 0);
      for (int y = 0; y < kDevice.h; ++y) taken.push_back(snapshot.ColorAt(kDevice.w / 2, y));
    }
    int y = kDevice.h - 1;
    while (y > 0 && colors[0][y] == colors[1][y]) --y;
    return y;
  };
  const Vec3 inTheOpen{1408, 0, 1400};
  Vec3 atTheWall = inTheOpen;
  const auto isFree = [&](double z) {
    return host.world.Grid().IsFree(WalkGrid::CellAt({atTheWall.x, z}));
  };
  while (isFree(atTheWall.z + WalkGrid::kCellSize)) atTheWall.z += WalkGrid::kCellSize;
  EXPECT_NEAR(lowestRow(atTheWall), lowestRow(inTheOpen), 1);
}

TEST_F(ScenePictureTest, BelowAWallThatFadesLiesGround) {
  host.world.CreateWorld("maps/voidWatch");  // in a black sea
  host.world.Add(hero);
  hero->SetVisible(false);
  Vec3 atTheWall{1792, 0, 2000};
  while (host.world.Grid().IsFree(WalkGrid::CellAt({atTheWall.x, atTheWall.z}))) ++atTheWall.z;
  atTheWall.z -= 40;
  host.camera.LookAt(atTheWall + Vec3{0, 420, 560}, atTheWall + Vec3{0, 80, 0});
  PictureAt("idle", 0);
  const int atItsFoot = snapshot.ColorAt(kDevice.w / 2, 2 * kDevice.h / 3) >> 16;
  EXPECT_GT(atItsFoot, 0x20);
}

TEST_F(ScenePictureTest, WhoWalksAlongAWallShowsWhole) {
  host.world.CreateWorld("maps/town");
  host.world.Add(hero);
  const double wall = 2 * WalkGrid::kCellSize, middle = kDevice.w / 2;
  host.camera.LookAt({wall, 300, 2350}, {wall, 80, 2000});
  const auto widthOnEachSide = [&] {
    std::vector<int> colors[2];
    for (std::vector<int>& taken : colors) {
      hero->SetVisible(&taken == colors);
      PictureAt("idle", 0);
      for (int x = 0; x < kDevice.w; ++x) taken.push_back(snapshot.ColorAt(x, kDevice.h / 2));
    }
    std::pair<int, int> width;
    for (int x = 0; x < kDevice.w; ++x) {
      if (colors[0][x] != colors[1][x]) ++(x < middle ? width.first : width.second);
    }
    return width;
  };
  hero->SetPosition({wall, 0, 2000});
  const auto [left, right] = widthOnEachSide();
  EXPECT_GT(std::min(left, right), 0.6 * std::max(left, right)) << left << " and " << right;
}

TEST_F(ScenePictureTest, WhomAnArrowLeadsAwayFromTheCameraDoesNotHideIt) {
  host.camera.SetInfo(720, 560, 0);
  host.camera.SetFollow(hero);
  const auto show = [&](Vec3 way) {
    const Hold<Effect> arrow = host.models.CreateEffect("effect/guide_arrow.are", "guide_arrow");
    arrow->Play(true);
    arrow->SetPosition(hero->GetPosition() + way * 200);
    arrow->SetRotation({0, math::Point2Rotation({}, way) + std::numbers::pi, 0});
    host.world.Add(arrow);
    const std::size_t with = PictureAt("idle", 0);
    host.world.Remove(arrow);
    return with;
  };
  const std::size_t without = PictureAt("idle", 0);
  for (const Vec3& way : {Vec3{1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 0, -1}}) {
    EXPECT_NE(show(way), without) << way.x << ", " << way.z;
  }
}

TEST_F(ScenePictureTest, NobodySpoilsAShot) {
  const Hold<Model> other = host.models.CreateModel("monster/bandit");
  host.world.Add(other);
  constexpr double kWide = 700, kPortrait = 450;
  const struct {
    const char* where;
    double length;
    Vec2 place;  // from the one whom it shows, towards the camera and aside
    bool isSeen;
    bool isNamed = false;  // by the cut-scene
  } cases[] = {{"before him", kWide, {400, 0}, true},
               {"close to the camera", kWide, {550, 0}, false},
               {"before him in a portrait", kPortrait, {200, 0}, false},
               {"a little before where a portrait looks", kPortrait, {105, 0}, true},
               {"beside him", kPortrait, {0, 200}, true},
               {"cut by the edge", kPortrait, {0, 400}, false},
               {"just before whom a cut names", kWide, {50, 30}, false, true}};
  for (const auto& [where, length, place, isSeen, isNamed] : cases) {
    host.camera.Cut(isNamed ? hero : nullptr);
    host.camera.LookAt({2000 + length, 110, 2000}, {2000, 110, 2000});
    other->SetPosition({2000 + place.x, 0, 2000 + place.y});
    other->SetVisible(false);
    const std::size_t without = PictureAt("idle", 0);
    other->SetVisible(true);
    EXPECT_EQ(PictureAt("idle", 0) != without, isSeen) << where;
  }

  host.camera.LookAt({2120, 170, 2000}, {2000, 170, 2000});  // his face alone
  const std::size_t face = PictureAt("idle", 0);
  hero->SetVisible(false);
  EXPECT_NE(PictureAt("idle", 0), face);
}

TEST_F(ScenePictureTest, WhoWalksThroughAShotStaysInItUntilTheNextCut) {
  const Hold<Model> other = host.models.CreateModel("monster/bandit");
  const Hold<Effect> ring = host.models.CreateEffect("effect/hero_ring.are", "hero_ring");
  ring->Play(true);
  host.camera.LookAt({2700, 110, 2000}, {2000, 110, 2000});
  const std::size_t without = PictureAt("idle", 0);
  host.camera.Cut(hero);
  host.world.Add(other);
  host.world.Add(ring);
  other->SetPosition({2000, 0, 2200});
  const std::size_t beside = PictureAt("idle", 0);
  for (const Hold<SceneNode>& node : {Hold<SceneNode>(other), Hold<SceneNode>(ring)}) {
    node->SetPosition({2200, 0, 2000});
  }
  const std::size_t before = PictureAt("idle", 0);
  EXPECT_NE(before, beside);
  EXPECT_NE(before, without);
  host.camera.Cut(hero);
  EXPECT_EQ(PictureAt("idle", 0), without) << "his ring is not left behind";
}

TEST_F(ScenePictureTest, WhoWalksPastTheLensOfAShotShowsOnceHeHasLeftIt) {
  const Hold<Model> other = host.models.CreateModel("monster/bandit");
  host.world.Add(other);
  host.camera.LookAt({2700, 110, 2000}, {2000, 110, 2000});
  host.camera.Cut(hero);
  const auto isSeenAt = [&](const Vec3& place) {
    host.Step(500);  // time to fade
    other->SetPosition(place);
    other->SetVisible(true);
    const std::size_t with = PictureAt("idle", 0);
    other->SetVisible(false);
    return PictureAt("idle", 0) != with;
  };
  const Vec3 behindTheCamera{2900, 0, 2000}, atTheLens{2600, 0, 2000}, besideHim{2000, 0, 2200};
  EXPECT_FALSE(isSeenAt(behindTheCamera));
  EXPECT_FALSE(isSeenAt(atTheLens));
  EXPECT_TRUE(isSeenAt(besideHim));
  EXPECT_FALSE(isSeenAt(atTheLens)) << "on his way back";
}

TEST_F(ScenePictureTest, WhatAPlaceHidesOfItsWorldDoesNotShow) {
  host.world.CreateWorld("maps/beacon");
  host.world.Add(hero);
  host.camera.LookAt({1792, 420, 850}, {1792, 200, 1500});
  const std::size_t whole = PictureAt("idle", 0);
  host.world.shown.groups = ~(1u << 1);
  EXPECT_NE(PictureAt("idle", 0), whole) << "the beacon burns";
  host.world.shown = {};
  EXPECT_EQ(PictureAt("idle", 0), whole);
  host.world.shown.terrainChunks = 0x0FFF;
  EXPECT_NE(PictureAt("idle", 0), whole) << "the far ground is there";
}

}  // namespace

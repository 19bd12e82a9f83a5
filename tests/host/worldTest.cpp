/*
 * Tests the host's world on a grid of cells 64 units wide: ground height, blocks, path finding,
 * rays, touches on models and the pushing apart of bodies. The tests share the scene fixture's
 * host, whose world starts as a map that no table lists; a test that needs another map writes
 * worlds.json first and then calls CreateWorld. The path tests draw blocks into the grid and count
 * in cells, where cell i has its centre at (i + 0.5) * 64.
 */
#include "host/sceneFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using WorldTest = SceneTest;

// No path and a path without nodes both come out empty, so a test that must tell them apart asks
// FindPath itself.
std::vector<std::pair<double, double>> Nodes(const std::optional<Path>& path) {
  std::vector<std::pair<double, double>> nodes;
  for (std::size_t i = 0; path && i < path->Count(); ++i) {
    nodes.emplace_back(path->Node(i).x, path->Node(i).y);
  }
  return nodes;
}

TEST_F(WorldTest, AnUnlistedMapIsFlatAndFencedIn) {
  EXPECT_TRUE(host.world.HasGrid());
  EXPECT_EQ(host.world.LandHeight(500, 500), 0);
  EXPECT_FALSE(host.world.Blocked(64, 64));
  // x = 63 is still in cell 0 and 255 * 64 starts cell 255. Both belong to the fence, while cell
  // (1, 1) just inside it is open.
  EXPECT_EQ(host.world.GetBlock(63, 64), 3);
  EXPECT_EQ(host.world.GetBlock(255 * 64, 64), 3);
  EXPECT_TRUE(host.world.Blocked(-1, 64));
  // Coordinates too large for a cell number, or not numbers at all, must count as blocked too.
  EXPECT_TRUE(host.world.Blocked(1e300, std::nan("")));
}

TEST_F(WorldTest, WithoutAWorldThereIsNeitherGroundNorBlock) {
  const Hold<Model> model = Fighter({100, 0, 100});
  const Ref<SceneNode> world = host.world.Current();
  host.world.ReleaseWorld();
  EXPECT_FALSE(host.world.Current());
  EXPECT_FALSE(host.world.HasGrid());
  EXPECT_FALSE(host.world.Blocked(0, 0));
  EXPECT_EQ(host.world.LandHeight(0, 0), std::nullopt);
  EXPECT_EQ(host.world.FindPath(0, 0, 100, 0)->Count(), 2u);
  EXPECT_FALSE(host.world.FullTest({0, 100, 0}, {0, -100, 0}));
  EXPECT_FALSE(model->GetParent());
  // The world's node has to be gone only after a frame. The model outlives it because the test
  // holds it.
  host.Advance(33);
  EXPECT_FALSE(world.Alive());
  EXPECT_EQ(model->GetPosition().x, 100);
}

TEST_F(WorldTest, AListedMapHasItsSizeHeightsAndBlocks) {
  // A rect names its first and last cell, both included: [2, 2, 3, 4] raises cell (3, 4) but not
  // (4, 2). It may run past the last column, which is 9 here, and an entry may be just the name of
  // another map.
  WriteTable("worlds.json", R"({
    "maps/hill": {"cells": [10, 8], "height": 5, "areas": [
      {"rect": [2, 2, 3, 4], "block": 3, "height": 40}, {"rect": [5, 0, 99, 0], "block": 1}]},
    "maps/broken": {"cells": "many"}, "maps/hillAtNight": "maps/hill"})");
  host.world.CreateWorld("maps/hill");
  EXPECT_EQ(host.world.LandHeight(1 * 64, 2 * 64), 5);
  EXPECT_EQ(host.world.LandHeight(3.5 * 64, 4.5 * 64), 40);
  EXPECT_EQ(host.world.GetBlock(2 * 64, 2 * 64), 3);
  EXPECT_EQ(host.world.GetBlock(4 * 64, 2 * 64), 0);
  EXPECT_EQ(host.world.GetBlock(9 * 64, 0), 1);
  EXPECT_TRUE(host.world.Blocked(1 * 64, 8 * 64));

  host.world.CreateWorld("maps/hillAtNight");
  EXPECT_EQ(host.world.LandHeight(3.5 * 64, 4.5 * 64), 40);
  host.world.CreateWorld("maps/broken");  // as if it were not listed
  // Cell (200, 200) would lie outside the hill's 10 by 8 cells, so its being free shows that the
  // default map is back.
  EXPECT_FALSE(host.world.Blocked(200 * 64, 200 * 64));
}

TEST_F(WorldTest, OnlyLowBlocksChange) {
  host.world.SetBlock(130, 130, 2);
  EXPECT_EQ(host.world.GetBlock(128, 191), 2);
  host.world.SetBlock(130, 130, 0);
  EXPECT_FALSE(host.world.Blocked(130, 130));
  // A cell of block 3 keeps it, whereas 2 could be set and cleared above.
  host.world.SetBlock(0, 0, 0);
  EXPECT_EQ(host.world.GetBlock(0, 0), 3);
}

class PathTest : public WorldTest {
 protected:
  // A picture of the cells from (1, 1) on, a line for each z.
  void Draw(std::initializer_list<std::string> lines) {
    double z = 1;
    for (const std::string& line : lines) {
      for (std::size_t x = 0; x < line.size(); ++x) {
        // '#' writes block 1 and '.' writes 0, so a second picture also clears what the first one
        // drew beneath it. Cells outside the picture keep their blocks.
        host.world.SetBlock(Cell(double(x) + 1), Cell(z), line[x] == '#');
      }
      ++z;
    }
  }
  static double Cell(double i) { return (i + 0.5) * 64; }
  std::vector<std::pair<double, double>> Find(double x, double z, double x2, double z2,
                                              bool straightOnly = false) {
    return Nodes(host.world.FindPath(Cell(x), Cell(z), Cell(x2), Cell(z2), straightOnly));
  }
};

TEST_F(PathTest, GoesStraightWhereTheLineIsFree) {
  EXPECT_THAT(Nodes(host.world.FindPath(100, 100, 5000, 3000)),
              ElementsAre(std::pair(100, 100), std::pair(5000, 3000)));
}

TEST_F(PathTest, TurnsOnlyWhereItMust) {
  Draw({"...#...",  //
        "...#...",  //
        "...#...",  //
        "......."});
  // The fence in row 0 closes the way above the wall. Below it the path turns in cells 3 and 5,
  // since a line from (1, 1) right to (4, 4) would cut the corner of the blocked cell (4, 3).
  EXPECT_THAT(Find(1, 1, 7, 1),
              ElementsAre(std::pair(Cell(1), Cell(1)), std::pair(Cell(3), Cell(4)),
                          std::pair(Cell(5), Cell(4)), std::pair(Cell(7), Cell(1))));
  EXPECT_THAT(Find(1, 1, 7, 1, true), IsEmpty());
}

TEST_F(PathTest, NeverCrossesABlockedCorner) {
  Draw({".#.",  //
        "#..",  //
        "..."});
  // Cell (2, 2) is free, but it touches the start only at the corner between the blocks (2, 1) and
  // (1, 2), so the diagonal step is refused.
  EXPECT_THAT(Find(1, 1, 3, 3), IsEmpty());  // shut in
  Draw({"..#",                               //
        "#..",                               //
        "..."});
  // Round the corner of the cell (1, 2), not over it.
  EXPECT_THAT(Find(1, 1, 1, 3),
              ElementsAre(std::pair(Cell(1), Cell(1)), std::pair(Cell(2), Cell(1)),
                          std::pair(Cell(2), Cell(3)), std::pair(Cell(1), Cell(3))));
}

TEST_F(PathTest, ABlockedTargetHasNoPathABlockedStartTheNearestWayOut) {
  Draw({".#...."});
  EXPECT_FALSE(host.world.FindPath(Cell(1), Cell(1), 2 * 64, Cell(1)));  // just in the block
  Draw({"##....",                                                        //
        "##...."});
  EXPECT_THAT(Find(5, 1, 1, 1), IsEmpty());
  EXPECT_THAT(Find(5, 1, -3, 1), IsEmpty());
  // The start stays the first node although it is blocked. Cell (3, 1) is the nearest free one,
  // and from there the line to the target is clear.
  EXPECT_THAT(Find(2, 1, 6, 2),
              ElementsAre(std::pair(Cell(2), Cell(1)), std::pair(Cell(3), Cell(1)),
                          std::pair(Cell(6), Cell(2))));
}

TEST_F(WorldTest, RaysMeetGroundAndWalls) {
  WriteTable("worlds.json", R"({"maps/hill": {"cells": [20, 20], "areas": [
      {"rect": [5, 0, 6, 19], "height": 40}, {"rect": [10, 0, 10, 19], "block": 3},
      {"rect": [2, 0, 2, 19], "block": 2}]}})");
  host.world.CreateWorld("maps/hill");
  struct Case {
    const char* what;
    Vec3 a, b;
    bool full;
    std::optional<Vec3> point, normal;
  };
  const Vec3 up{0, 1, 0};
  // The step spans x 320 to 448 and the wall x 640 to 704. Block 3 stops only the full test, and
  // block 2, at x 128 to 192, not even that. The first ray falls from 50 to -50 over 100 units, so
  // it meets the ground halfway, at x = 150. The last one falls as fast as it advances: from
  // height 500 it lands 500 further on, at x = 600.
  const Case cases[] = {
      {"down on the ground", {100, 50, 100}, {200, -50, 100}, false, Vec3{150, 0, 100}, up},
      {"along the ground", {100, 0, 100}, {300, 0, 100}, true, {}, {}},
      {"side of the step",
       {100, 20, 100},
       {500, 20, 100},
       false,
       Vec3{320, 20, 100},
       Vec3{-1, 0, 0}},
      {"top of the step", {340, 60, 100}, {380, 20, 100}, false, Vec3{360, 40, 100}, up},
      {"surface passes walls", {500, 50, 100}, {900, 50, 100}, false, {}, {}},
      {"full does not", {900, 50, 100}, {500, 50, 100}, true, Vec3{704, 50, 100}, Vec3{1, 0, 0}},
      {"over the wall", {500, 1001, 100}, {900, 1001, 100}, true, {}, {}},
      {"in from outside", {-100, 500, 100}, {-100, -500, 100}, true, Vec3{-100, 0, 100}, up},
      {"very far", {100, 500, 100}, {1e8, -1e8, 100}, false, Vec3{600, 0, 100}, up},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    const auto hit = c.full ? host.world.FullTest(c.a, c.b) : host.world.SurfaceTest(c.a, c.b);
    ASSERT_EQ(hit.has_value(), c.point.has_value());
    if (!hit) continue;
    EXPECT_LT(math::distance3(hit->point, *c.point), 0.01);
    EXPECT_EQ(hit->normal, *c.normal);
  }
}

TEST_F(WorldTest, PicksVisibleModelsUnderATouch) {
  const Hold<Model> near = Fighter({1000, 0, 1000});
  const Hold<Model> far = Fighter({1000, 0, 1500});
  for (const auto& model : {near, far}) model->SetPickBox({{0, 100, 0}, {50, 100, 50}});
  // Seen along z the two models stand one behind the other, so one touch finds both, the nearer
  // first.
  host.camera.LookAt({1000, 100, 0}, {1000, 100, 100});
  EXPECT_THAT(host.world.Pick(640, 360), ElementsAre(near, far));
  EXPECT_THAT(host.world.Pick(300, 360), IsEmpty());
  near->SetVisible(false);
  far->SetPickBox({{0, 100, 0}, {}});
  EXPECT_THAT(host.world.Pick(640, 360), IsEmpty());
}

class ForceFieldTest : public WorldTest {
 protected:
  const Hold<ForceField> field = host.world.CreateForceField();
  const Hold<Model> hero = Fighter({1000, 0, 1000});
  const Hold<Model> other = Fighter({1100, 0, 1000});
};

TEST_F(ForceFieldTest, PushesAStepOutOfOtherBodies) {
  field->AddCharacter(hero);
  field->AddCharacter(other);
  // Steps of the hero, 64 wide, towards the other body at x = 1100. No result means that the step
  // can stay as it is; otherwise only x is moved and the target's height of 7 remains.
  const auto resolve = [&](double x, bool bodies = true, bool noFix = false) {
    return field->Resolve(hero, {1000, 0, 1000}, {x, 7, 1000}, 64, bodies, noFix);
  };
  EXPECT_FALSE(resolve(1060));
  EXPECT_THAT(*resolve(1090), IsAt(1068, 7, 1000));  // half of 64 from the other's centre
  EXPECT_THAT(*resolve(1110), IsAt(1132, 7, 1000));
  // Right on the centre neither side is nearer, and the step goes back to the side the hero came
  // from.
  EXPECT_THAT(*resolve(1100), IsAt(1068, 7, 1000));
  EXPECT_FALSE(resolve(1090, false));

  AddVolume(other, "tpose", {.kind = VolumeKind::Block, .radius = 150, .collides = true});
  // Now the volume's edge counts, 1100 - 150 = 950, even though that lies behind the hero's start.
  EXPECT_THAT(*resolve(1060), IsAt(950, 7, 1000));
  EXPECT_FALSE(resolve(1060, true, true));  // the hero stands in it already
  field->RemoveCharacter(other);
  EXPECT_FALSE(resolve(1090));
}

TEST_F(PathTest, AStraightMoveStopsShortOfTheFirstBlock) {
  Draw({"...#.."});  // from x = 256 to 320
  // Without a radius the move ends one unit before the block, at 255 or 321. With one it keeps
  // that distance, 256 - 50 = 206, though 230 itself is free. A start that is too close already,
  // 240, or inside the block, 300, is not left.
  const struct {
    double from, to, radius, stop;
  } cases[] = {{100, 200, 0, 200},  {100, 400, 0, 255},  {400, 100, 0, 321}, {100, 256, 0, 255},
               {100, 230, 50, 206}, {240, 400, 50, 240}, {300, 400, 0, 300}};
  for (const auto& [from, to, radius, stop] : cases) {
    const Vec3 end = host.world.CheckScenePath({from, 0, 100}, {to, 7, 100}, radius);
    EXPECT_NEAR(math::distance3(end, {stop, 7, 100}), 0, 1e-6) << from << " to " << to;
  }
}

TEST_F(WorldTest, RegionsAreOutOfDateOnlyWhenACellOpensOrCloses) {
  host.world.SetBlock(130, 130, 1);
  // Read after the first SetBlock, because that one closes a cell. Going from 1 to 2 or from 0 to
  // 0 leaves every cell as passable as it was.
  const unsigned version = host.world.Grid().Version();
  host.world.SetBlock(130, 130, 2);
  host.world.SetBlock(200, 200, 0);
  EXPECT_EQ(host.world.Grid().Version(), version);
  host.world.SetBlock(130, 130, 0);
  EXPECT_NE(host.world.Grid().Version(), version);
}

}  // namespace

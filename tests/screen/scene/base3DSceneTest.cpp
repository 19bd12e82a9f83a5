/*
 * Runs whole 3D scenes on a simulated host and checks what they leave behind in the world, the
 * camera, the music, the messages and the errors. A typical test writes its tables, shows a scene
 * by kind and id, puts fighters on its map and binds one of them as the hero. Frames then pass in
 * one of two ways: a direct call of OnUpdate steps the scene alone, while Frames and Seconds let
 * the whole client run. Ref goes null when its object ends, which many checks use to see that
 * something is gone.
 */
#include <numbers>

#include "screen/scene/baseTouchMgr.h"
#include "screen/scene/sceneFixture.h"

using testing::Contains;
using testing::UnorderedElementsAre;

namespace {

constexpr double kPi = std::numbers::pi;

// Of a player.
struct Record : clsCoreObj {
  GAME_CLASS(Record, clsCoreObj)
  SAVE_VAR(int, Uid)
  SAVE_VAR(int, Job)
  SAVE_VAR(double, X)
  SAVE_VAR(double, Y)
};

class Base3DSceneTest : public ScenesTest {
 protected:
  // A hub with a hero, and map files of the server.
  struct Hub : clsUserHub {
    Ref<clsCoreObj> GetHeroUserData() const override { return &hero; }
    std::string GetSceneNameBySceneId(const Value&) const override { return mapFile; }
    // Mutable because the const getter above hands out a reference through which the hero can be
    // changed.
    mutable Record hero;
    std::string mapFile;
  };

  // Reads through the global host, while the world member below is reached through the client;
  // both have to be the same world for the tests of walk blocks to work.
  static int Block(double x, double z) { return host().world.GetBlock(x, z); }

  World& world = client.host.world;
};

// With job 2, stage 1203 takes its map from row 9021203 (9000000 + 2 * 10000 + 1203), while its
// name and id still come from row 1203. The job row of 1204 has another SceneType than its plain
// row, and there the plain map stays.
TEST_F(Base3DSceneTest, StagesMayHaveARowForTheHerosJob) {
  Write("map_res_cfg", R"(
    [1203] = { SceneId = 1203, Name = "plain", SceneType = "关卡场景", MapFile = "maps/plain" },
    [9021203] = { SceneId = 9, Name = "special", SceneType = "关卡场景", MapFile = "maps/special" },
    [1204] = { SceneId = 1204, Name = "plain", SceneType = "关卡场景", MapFile = "maps/plain" },
    [9021204] = { SceneId = 9, Name = "special", SceneType = "城镇场景", MapFile = "maps/special" })");
  Hub& hub = client.Add<Hub>();
  client.Provide<clsUserHub>(hub);
  hub.hero.SetJob(2);
  const TestScene& scene = Show("CombatScene", 1203);
  EXPECT_EQ(global().MAP_FILE_NAME, "maps/special");
  EXPECT_EQ(scene.GetSceneCfg()["Name"].Text(), "plain");
  EXPECT_EQ(scene.GetId(), 1203);
  Show("CombatScene", 1204);
  EXPECT_EQ(global().MAP_FILE_NAME, "maps/plain");
  // A map file named by the hub wins over both rows.
  hub.mapFile = "maps/festival";
  Show("CombatScene", 1204);
  EXPECT_EQ(global().MAP_FILE_NAME, "maps/festival");
}

// The world survives a switch when IS_SHOW_LOADING is set and both rows name the same map file.
// Another file, or the flag being off, brings a new world, even for the very same scene id.
TEST_F(Base3DSceneTest, WorldStaysInASeamlessSwitchOnTheSameMap) {
  Write("map_res_cfg", R"([1] = { MapFile = "maps/a", TerrainIds = { 1 } },
                          [2] = { MapFile = "maps/a" },
                          [3] = { MapFile = "maps/b" })");
  Show("MiniScene", 1);
  Ref<SceneNode> before = world.Current();
  global().IS_SHOW_LOADING = true;
  Show("CombatScene", 2);
  EXPECT_EQ(world.Current(), before);
  // Row 1 has chosen single chunks and row 2 names none, so all 16 bits must be set again although
  // the world was not rebuilt.
  EXPECT_EQ(world.shown.terrainChunks, 0xFFFFu);  // not what the row before has chosen
  Show("CombatScene", 3);
  EXPECT_NE(world.Current(), before);
  before = world.Current();
  global().IS_SHOW_LOADING = false;
  Show("CombatScene", 3);
  EXPECT_NE(world.Current(), before);
}

// Chunk ids are bit positions from 0 to 15: 0 and 15 give 0x8001, while 16 and -1 fall outside and
// are dropped. Hidden groups are taken out of 32 set bits: 1 and 31 are cleared, which gives
// 0x7FFFFFFD, and neither 0 nor 32 changes anything.
TEST_F(Base3DSceneTest, RowChoosesWhatIsDrawnAndHeard) {
  Write("map_res_cfg", R"([1] = { MapFile = "maps/a", TerrainIds = { 0, 15, 16, -1 },
                                  HideGroupIdList = { 0, 1, 31, 32 }, Bgm = { 5 } },
                          [2] = { MapFile = "maps/a" })");
  Write("audio_cfg", R"(Content = { [5] = { Id = 5, Path = { "sounds/a.bank", "music" } } })");
  Show("CombatScene", 1);
  EXPECT_EQ(world.shown.terrainChunks, 0x8001u);
  EXPECT_EQ(world.shown.groups, 0x7FFFFFFDu);
  EXPECT_TRUE(client.host.audio.MusicPaused());
  Seconds(3.1);
  EXPECT_FALSE(client.host.audio.MusicPaused());
  // Paused from outside, the music runs again within 3 seconds, so the scene must look at it
  // repeatedly and not just once after showing.
  client.host.audio.PauseMusic(true);
  Seconds(3);
  EXPECT_FALSE(client.host.audio.MusicPaused());
  // Row 2 has no Bgm, so the music of the scene before must not play on.
  Show("CombatScene", 2);
  Seconds(4);
  EXPECT_TRUE(client.host.audio.MusicPaused());
}

// Id 99 has no row, which leaves the scene without a world and without a touch manager. Going back
// to the city must still work, as hiding such a scene may not rely on either of them.
TEST_F(Base3DSceneTest, SceneWithoutARowShowsNothing) {
  Show("MainScene", 1);
  EXPECT_TRUE(global().ViewerShared_Prompt);
  const TestScene& scene = Show("CombatScene", 99);
  EXPECT_FALSE(world.Current());
  EXPECT_FALSE(scene.GetTouchMgr());
  EXPECT_FALSE(global().ViewerShared_Prompt);
  Show("MainScene", 1);
  EXPECT_THAT(errors, IsEmpty());
}

// The scene remembers what a cell held before its first change and puts that back on hiding. Cell
// (1000, 1000) goes from 2 to 0 and is changed twice more, yet ends as 2 and not as a value from
// in between.
TEST_F(Base3DSceneTest, ChangedWalkBlocksComeBackWhenTheSceneHides) {
  global().IS_SHOW_LOADING = true;  // the world stays
  TestScene& scene = Show("CombatScene", 1);
  world.SetBlock(1000, 1000, 2);
  scene.SetSceneBlock(1000, 1000, 1128, 1064, 0, 1);
  EXPECT_EQ(Block(1000, 1000), 0);
  EXPECT_EQ(Block(1128, 1064), 1);
  // This point lies 64 beyond the right edge of the rectangle and must stay untouched.
  EXPECT_EQ(Block(1192, 1000), 0);
  scene.SetSceneBlock(1000, 1000, 1000, 1000, 1, 0);
  // The outermost cells are walls; the rectangle of a bad message ends there, too.
  scene.SetSceneBlock(-1e18, -1e18, 1e18, 1e18, 2, 0);
  EXPECT_EQ(Block(0, 0), 3);
  EXPECT_EQ(Block(70, 5000), 2);
  scene.SetSceneBlock(70, 5000, 70, 5000, 3, 0);  // a wall, but only for this stage
  // Called directly and not through a switch, so that the world is still there to be read.
  scene.OnHide();
  EXPECT_EQ(Block(1000, 1000), 2);
  EXPECT_EQ(Block(1128, 1064), 0);
  EXPECT_EQ(Block(70, 5000), 0);
}

// In its first update fighter 1 removes fighter 2, then itself, and adds fighter 4, all while the
// scene walks over the map. Fighter 2 must not be updated after its removal, and 3 and 4 are left
// at the end.
TEST_F(Base3DSceneTest, FightersMayComeAndGoWhileTheyAreUpdated) {
  TestScene& scene = Show("CombatScene", 1);
  TestFighter& first = AddFighter(scene, 1);
  TestFighter& second = AddFighter(scene, 2);
  const Ref<TestFighter> weak = &second;
  AddFighter(scene, 3);
  first.onUpdate = [&] {
    // Keeps the changes to the first frame; a later call would remove and add again.
    if (scene.GetTotalFrame() > 1) return;
    scene.DelSceneObjByUid(2);
    scene.DelSceneObjByUid(1);
    AddFighter(scene, 4);
  };
  scene.OnUpdate();
  EXPECT_EQ(second.updates, 0);
  EXPECT_FALSE(weak);
  scene.OnUpdate();
  EXPECT_EQ(first.updates, 1);
  EXPECT_EQ(scene.GetFighterMap().Count(), 2u);
  // At least 1, because a fighter added in the middle of a frame may get its first update in that
  // frame or in the next.
  EXPECT_GE(static_cast<TestFighter&>(*scene.GetSceneObjByUid(4)).updates, 1);
}

// In slow motion a fighter outside the free list gets one update in three frames, and in the two
// frames between just its bar is refreshed. Bullets keep the pace of the fighter they belong to,
// hence 3 and 1 for them as well.
TEST_F(Base3DSceneTest, SlowMotionSparesSome) {
  TestScene& scene = Show("CombatScene", 1);
  const TestFighter& free = AddFighter(scene, 1);
  const TestFighter& slow = AddFighter(scene, 2);
  struct Bullet : clsBaseBullet {
    void OnUpdate() override { ++*updates; }
    int* updates = nullptr;
  };
  int updates[2] = {};
  for (const int uid : {1, 2}) {
    auto bullet = std::make_unique<Bullet>();
    bullet->SetUid(uid);
    bullet->SetFighter(scene.GetSceneObjByUid(uid));
    bullet->updates = &updates[uid - 1];
    scene.GetBulletMap().Add(std::move(bullet));
  }
  scene.m_ChangeUpdateFlag = true;
  scene.m_UpdateFreeUids = {1};
  scene.m_AllFreeFlag = true;
  for (int frame = 0; frame < 3; ++frame) scene.OnUpdate();
  EXPECT_EQ(free.updates, 3);
  EXPECT_EQ(slow.updates, 1);
  EXPECT_EQ(slow.barUpdates, 2);
  EXPECT_THAT(updates, ElementsAre(3, 1));
}

// What is collected during a frame goes out in OnUpdate. The hits 7, 8 and 9 travel as one list in
// a single message, while s_hit_fly becomes one message per uid, with the fields of its entry. The
// order between the names is left open.
TEST_F(Base3DSceneTest, ReportsOfAFrameLeaveTogether) {
  TestScene& scene = Show("CombatScene", 1);
  Listen(
      {{"s_sub_hp", Table::List({Table::List({"list", "number", 0})})},
       {"s_hit_fly", Table::List({Table::List({"a", "number"}), Table::List({"b", "number"})})}});
  const auto report = [&] {
    NameMap<Table>& batch = scene.GetSendPtoList();
    for (const int hit : {7, 8, 9}) batch["s_sub_hp"].Push(hit);
    for (const int uid : {21, 22}) batch["s_hit_fly"].Set(uid, Table::List({uid, 1}));
    scene.OnUpdate();
  };
  report();
  EXPECT_THAT(sent, UnorderedElementsAre("s_sub_hp 3 entries", "s_hit_fly 21 1", "s_hit_fly 22 1"));
  sent.clear();
  // An update with nothing collected; had the batch been kept, it would be sent again here and
  // show up in the check below.
  scene.OnUpdate();
  global().IsLocalMode = true;
  report();
  EXPECT_THAT(sent, IsEmpty());
  // In local mode the batch is not sent and stays. Three entries, not six, also show that the
  // first batch was emptied after it had left.
  EXPECT_EQ(scene.GetSendPtoList()["s_sub_hp"].Count(), 3u);
}

// Counts the cache clears that happen while a scene is updated. The camp needs 5400 frames for
// one, and its count goes on when the same scene is shown again: 5399 frames give none, and a
// single further one gives the first.
TEST_F(Base3DSceneTest, CachesAreClearedInTheRhythmOfTheScene) {
  Write("map_res_cfg", R"([1] = { MapFile = "maps/a" }, [166] = { MapFile = "maps/a" })");
  const auto clears = [&](Name kind, int id, int frames) {
    TestScene& scene = Show(kind, id);
    // Read after Show, so that clears made by the switch itself are not counted.
    const int before = client.host.render.cacheClears;
    for (int frame = 0; frame < frames; ++frame) scene.OnUpdate();
    return client.host.render.cacheClears - before;
  };
  EXPECT_EQ(clears("MainScene", 1, 9000), 1);
  EXPECT_EQ(clears("CampScene", 1, 5399), 0);
  EXPECT_EQ(clears("CampScene", 1, 1), 1);
  EXPECT_EQ(clears("CombatScene", 166, 5400), 0);
}

// Both flags name what is spared and not what is removed: NoHero keeps the bound hero, NoLocalObj
// keeps objects that exist on the client alone. The monster goes in all three cases.
TEST_F(Base3DSceneTest, CleaningUpMayKeepSomeFighters) {
  TestScene& scene = Show("MainScene", 1);
  const auto keeps = [&](bool NoHero, bool NoLocalObj) {
    AddFighter(scene, "hero");
    scene.BindSceneObj("hero");
    AddFighter(scene, "trigger").isOnlyClient = true;
    AddFighter(scene, "monster");
    scene.CleanUpFigherMap(NoHero, NoLocalObj);
    std::vector<std::string> kept;
    scene.GetFighterMap().Walk([&](const auto& f) { kept.push_back(f.GetUid().ToText()); });
    return kept;
  };
  EXPECT_THAT(keeps(true, false), ElementsAre("hero"));
  EXPECT_TRUE(global().Hero);
  EXPECT_THAT(keeps(false, true), ElementsAre("trigger"));
  // Once the hero is cleaned up, the global reference to it must be empty, too.
  EXPECT_FALSE(global().Hero);
  EXPECT_THAT(keeps(false, false), IsEmpty());
}

// Monster 50 stands in the stage list and twice on the map, but is listed once. From its row
// follow shape 60, the second number of its attachment, and the effects 7 and 8. Monster 51 has no
// row and is listed all the same, while NPC 1010 is left out.
TEST_F(Base3DSceneTest, PreloadListNamesEachThingOnce) {
  using Type = PreLoadResEntry::Type;
  Write("monster_cfg",
        R"(ConstInfo = { 怪物表 = {
          [50] = { PreLoadEffect = { 7, 8 }, AttachList = { { 1, 60 } } } } })");
  Write("stage/stage_cfg", R"(BaseStageCfg = { [1] = { PreloadMonsterList = { 50, 51 },
                                                       PreloadNPCList = { 1010, 5 } } })");
  Write("maps/1", R"(MonsterInfo = { { Id = 50 }, { Id = 50 } }, NpcInfo = { { Id = 5 } })");
  std::vector<PreLoadResEntry> list = *Show("CombatScene", 1).GetPreLoadRes();
  const std::vector<PreLoadResEntry> expected = {{Type::Monster, 50}, {Type::Monster, 51},
                                                 {Type::ShapeId, 60}, {Type::Effect, 7},
                                                 {Type::Effect, 8},   {Type::Npc, 5}};
  // After the 6 entries of this stage come 14 that do not depend on it; scene 99, which has no
  // data, gets exactly those 14.
  EXPECT_EQ(list.size(), expected.size() + 8 + 6);
  // Cuts off the common entries, which are checked by their number but not by their content. The
  // list is a copy, so the scene keeps its own.
  list.resize(expected.size());
  EXPECT_EQ(list, expected);
  EXPECT_EQ(Show("CombatScene", 99).GetPreLoadRes()->size(), 8u + 6u);
}

// A city player is built from a record by the factory, which has to be provided before the record
// is added. Adding the same record twice must leave one player. The record's Y becomes z in the
// world, and a record without a weapon yields the type expected below.
TEST_F(Base3DSceneTest, PlayersOfTheCityComeFromTheirRecords) {
  struct Factory : SceneObjFactory {
    std::unique_ptr<clsBaseSceneObj> NewPlayer() override {
      return std::make_unique<TestFighter>();
    }
  };
  client.Provide<SceneObjFactory>(client.Add<Factory>());
  TestScene& scene = Show("MainScene", 1);
  Record record;
  record.SetUid(77);
  record.SetX(500);
  record.SetY(600);
  scene.AddSceneObj(&record);
  scene.AddSceneObj(&record);
  ASSERT_EQ(scene.GetFighterMap().Count(), 1u);
  const Ref<clsBaseSceneObj> player = scene.GetSceneObjByUid(77);
  EXPECT_EQ(player->GetWeaponType(), "近战");
  EXPECT_EQ(player->GetEntity()->GetPosition(), (Vec3{500, 0, 600}));
}

// These files are found by scene id, as maps/1 and maps/1_item, although the row of scene 1 names
// maps/one. Trigger 9002 gives the best point, with AreaY as z. Effect 10050 is placed with its
// angle of 90 degrees turned into radians, and the entry with id 4 places nothing.
TEST_F(Base3DSceneTest, MapFilesPlaceEffectsAndTheBestPoint) {
  Write("maps/1",
        R"(TriggerInfo = { { TriggerId = 1 }, { TriggerId = 9002, AreaX = 5, AreaY = 6 } })");
  Write("maps/1_item",
        R"(EffectInfo = { { Id = 10050, X = 1, Y = 2, Z = 3, Angle = 90 }, { Id = 4 } })");
  TestScene& scene = Show("MainScene", 1);
  EXPECT_EQ(scene.GetPerfectPoint()->z, 6);
  ASSERT_EQ(world.Current()->Children().size(), 1u);
  EXPECT_EQ(world.Current()->Children()[0]->GetPosition(), (Vec3{1, 2, 3}));
  EXPECT_NEAR(world.Current()->Children()[0]->GetRotation().y, kPi / 2, 1e-9);
  scene.CleanUpWorldItems();
  EXPECT_THAT(world.Current()->Children(), IsEmpty());
}

TEST_F(Base3DSceneTest, ThreeQuickTapsOpenTheDeveloperView) {
  global().NeedGMView = true;
  uiMgr().Offer<clsComp2D>("GmView");
  Show("MainScene", 1);
  // Taps are ignored for a moment after a scene is shown, so the test has to wait before the first
  // one.
  Seconds(0.4);
  Tap(800, 300);
  Tap(800, 300);
  // The pause breaks the series: the tap after it is the third in all, but it must not open the
  // view.
  Seconds(1.1);
  Tap(800, 300);
  EXPECT_TRUE(uiMgr().GetCurUiName().Empty());
  Tap(800, 300);
  // A tap elsewhere in between does not stop the view from opening.
  Tap(600, 300);
  Tap(800, 300);
  EXPECT_EQ(uiMgr().GetCurUiName(), "GmView");
}

// ---- The camera

TEST_F(Base3DSceneTest, CameraIsPlacedForTheHero) {
  TestScene& city = Show("MainScene", 1);
  AddFighter(city, 1);
  // Left by the scene manager for the next hero: binding takes this angle over for the camera.
  sceneMgr().TmpCameraRadian = 1;
  city.BindSceneObj(1);
  EXPECT_EQ(city.GetCameraDistance(), 550);
  EXPECT_EQ(city.GetCameraRadian(), 1);
  EXPECT_EQ(client.host.camera.GetFollow(), global().Hero->GetEntity());

  TestScene& battle = Show("CombatScene", 1);
  TestFighter& hero = AddFighter(battle, 1);
  battle.BindSceneObj(1);
  EXPECT_EQ(battle.GetCameraHeight(), 650);
  // The arguments are distance, height and angle, and an empty one keeps its present value.
  // Heights are held between 100 and 1000, so 5000 becomes 1000 and 50 becomes 100.
  battle.SetCamera({}, 5000, {});
  EXPECT_EQ(battle.GetCameraHeight(), 1000);
  battle.SetCamera({}, 50, {});
  EXPECT_EQ(battle.GetCameraHeight(), 100);
  // The offset is distance times sine in x and distance times cosine in z, so a quarter turn moves
  // all 800 into x. The cosine is not exactly zero in floating point, hence the tolerance.
  battle.SetCamera(800, {}, kPi / 2);
  EXPECT_NEAR(battle.GetCameraSrcArgOffset().x, 800, 1e-9);
  EXPECT_NEAR(battle.GetCameraSrcArgOffset().z, 0, 1e-9);
  EXPECT_EQ(hero.rotationY, 0);
  // From here on the hero turns along with the camera; before this call its rotation stayed 0.
  hero.SetFollowCamera(true);
  battle.SetCamera({}, {}, 2);
  EXPECT_EQ(hero.rotationY, 2);
}

TEST_F(Base3DSceneTest, CameraTurnsTowardsTheHerosFacing) {
  TestScene& scene = Show("CombatScene", 1);
  TestFighter& hero = AddFighter(scene, 1);
  scene.BindSceneObj(1);
  scene.StartUpdate(false);
  // Puts the camera back to angle 0, turns the hero, starts one kind of turn and returns the angle
  // reached after the given frames. The hero is turned before the start, as the turn goes by its
  // facing.
  const auto turned = [&](double facing, int frames, const std::function<void()>& start) {
    scene.SetCamera({}, {}, 0);
    hero.rotationY = facing;
    start();
    Frames(frames);
    return scene.GetCameraRadian();
  };
  const auto reset = [&] { scene.ResetHeroCamera(); };
  // A difference of 0.4 is too small to be followed. For -1 the camera goes 0.1 a frame and stands
  // at -0.9 after nine.
  EXPECT_NEAR(turned(0.4, 20, reset), 0, 1e-9);
  EXPECT_NEAR(turned(-1, 9, reset), -0.9, 1e-9);
  // Three more frames would reach -1.2 if the turn did not stop at the goal; it ends at -1 and
  // takes its timer away.
  Frames(3);
  EXPECT_NEAR(scene.GetCameraRadian(), -1, 1e-9);
  EXPECT_FALSE(scene.HasTimer("ResetHeroCamera"));
  const auto ahead = [&] {
    scene.LookAhead();
    scene.LookAhead();  // is on its way already
  };
  EXPECT_NEAR(turned(1, 12, ahead), 1, 1e-9);
  scene.m_IsCameraFixed = true;
  EXPECT_NEAR(turned(1, 12, ahead), 0, 1e-9);
  scene.m_IsCameraFixed = false;

  // Ten frames hold three steps of 0.05 here. In the next two cases one frame holds no step at 15
  // and two steps at 60, which gives 0 and 0.1.
  EXPECT_NEAR(turned(1, 10, [&] { scene.AdjustHeroCamera(0.05, false, {}, 4); }), 0.15, 1e-9);
  EXPECT_NEAR(turned(1, 1, [&] { scene.AdjustHeroCamera(0.05, false, 15); }), 0, 1e-9);
  EXPECT_NEAR(turned(1, 1, [&] { scene.AdjustHeroCamera(0.05, false, 60); }), 0.1, 1e-9);
  // An eased step shrinks with the angle that is left: 0.1 times 1 radian over pi.
  EXPECT_NEAR(turned(1, 1, [&] { scene.AdjustHeroCamera(0.1, true, {}, 0, kPi); }), 0.1 / kPi,
              1e-9);
  EXPECT_NEAR(turned(2, 1, [&] { scene.AdjustHeroCamera(0.05); }), 0, 1e-9);
}

// The same slide turns the camera by 0.45 in both kinds of scene, but changes the height just in
// the city; in battle it stays at the 650 set on binding. With m_IsCameraFixed a second slide has
// no effect.
TEST_F(Base3DSceneTest, SlidesTurnTheCameraAndRaiseItInTheCity) {
  for (const auto& [kind, height] : {std::pair("MainScene", 350), std::pair("CombatScene", 650)}) {
    TestScene& scene = Show(kind, 1);
    AddFighter(scene, 1);
    scene.BindSceneObj(1);
    Seconds(0.4);
    Down(900, 100);
    Move(1000, 150);
    Up(1000, 150);
    EXPECT_NEAR(scene.GetCameraRadian(), kPi + 0.45, 1e-9) << kind;
    EXPECT_EQ(scene.GetCameraHeight(), height) << kind;
    scene.m_IsCameraFixed = true;
    Down(900, 100);
    Move(1000, 150);
    Up(1000, 150);
    EXPECT_NEAR(scene.GetCameraRadian(), kPi + 0.45, 1e-9) << kind;
  }
}

// The pairs hold distance and height. In battle, leaving the free camera takes the distance 600 of
// the 2D pair, and going back glides to 300 / 600 = 0.5 of it and to height 200. The city ignores
// both and stays at 550.
TEST_F(Base3DSceneTest, PlayerChoosesTheFreeCameraInBattle) {
  for (const auto& [kind, distance] :
       {std::pair("MainScene", 550), std::pair("CombatScene", 600)}) {
    TestScene& scene = Show(kind, 1);
    TestFighter& hero = AddFighter(scene, 1);
    scene.BindSceneObj(1);
    scene.m_Camera2DArgs = {600, 400};
    scene.m_Camera3DArgs = {300, 200};
    scene.SetCameraFree(false);
    EXPECT_EQ(scene.GetCameraDistance(), distance) << kind;
    scene.SetCameraFree(true);
    // The repeated call must not start a second glide; otherwise the text would hold the pair
    // twice.
    scene.SetCameraFree(true);
    const bool isBattle = scene.GetKind().isBattle;
    EXPECT_EQ(hero.glides, isBattle ? "distance 0.5 height 200 " : "") << kind;
  }
}

// The reference stays good after the second Show, because a scene shown again is kept. The stage's
// own camera must be gone by then, so binding a hero gives 750 again and not 300.
TEST_F(Base3DSceneTest, StageCameraEndsWithTheStage) {
  TestScene& scene = Show("CombatScene", 1);
  scene.m_StageCamera = true;
  scene.m_Camera3DArgs = {300, 200};
  AddFighter(scene, 1);
  scene.BindSceneObj(1);
  EXPECT_EQ(scene.GetCameraDistance(), 300);
  Show("CombatScene", 2);
  AddFighter(scene, 1);
  scene.BindSceneObj(1);
  EXPECT_EQ(scene.GetCameraDistance(), 750);
}

// ---- The ghost view

struct Part : clsCoreObj {
  GAME_CLASS(Part, clsCoreObj)
  SAVE_VAR(bool, NeedGhostView)
  SAVE_VAR(bool, IsBroken)
  SAVE_VAR(Name, NormalModel)
  SAVE_VAR(Name, DeadModel)
  SAVE_VAR(int, WeakFlag)
  SAVE_VAR(double, Hp)
  SAVE_VAR(double, PartHp)
};

struct Boss : TestFighter {
  GAME_CLASS(Boss, TestFighter)
  SAVE_VAR(Table, PartDataList)
};

// Follows one boss part through the ghost view: switched on, coloured, weak, broken, and switched
// off. OnChangeGhostView toggles, so its second call ends the view and must take colours and macro
// away again.
TEST_F(Base3DSceneTest, GhostViewColoursThePartsOfABoss) {
  TestScene& scene = Show("CombatScene", 1);
  TestFighter& hero = AddFighter(scene, 1);
  scene.BindSceneObj(1);
  Part part;
  part.SetNeedGhostView(true);
  part.SetNormalModel("arm");
  part.SetDeadModel("stump");
  part.SetHp(60);
  part.SetPartHp(100);
  auto boss = std::make_unique<Boss>();
  boss->SetUid(2);
  boss->isBoss = true;
  boss->SetPartDataList({{7, &part}});
  // Taken before the boss moves into the map, since the pointer is empty afterwards.
  const Ref<Model> model = boss->model;
  scene.GetFighterMap().Add(std::move(boss));
  const auto color = [&](Name element, Name value) {
    return model->Element(element)->GetValue(value);
  };

  // In this state the hero may not enter the view; the change of state below is what lets the next
  // call through.
  hero.state = "技能";
  scene.EnableGhostView();
  EXPECT_FALSE(scene.IsInGhostView());
  hero.state = "移动";
  scene.OnChangeGhostView();
  EXPECT_TRUE(model->HasMacro("M_FEATURE2"));
  scene.OnUpdate();
  EXPECT_EQ(color("arm", "xcolor"), (Look::Numbers{0, 0.2, 0, 1}));
  // The boss refers to the part itself, so a change made here is seen by the scene in its next
  // update.
  part.SetWeakFlag(1);
  scene.OnUpdate();
  EXPECT_EQ(color("arm", "xcolor"), (Look::Numbers{0, 0.6, 0, 1}));
  for (int frame = 0; frame < 4; ++frame) scene.OnUpdate();
  EXPECT_NEAR(color("arm", "tcolor")[0], 200.0 / 255, 1e-9);
  part.SetIsBroken(true);
  scene.OnUpdate();
  // The broken part is shown by its other model, which must carry no colour.
  EXPECT_EQ(color("stump", "xcolor"), Look::Numbers());

  part.SetIsBroken(false);
  scene.OnChangeGhostView();
  EXPECT_EQ(color("arm", "xcolor"), Look::Numbers());
  EXPECT_FALSE(model->HasMacro("M_FEATURE2"));
}

// A failing fighter and a failing bullet are noted as errors while the second fighter still gets
// its update. A failure in OnDestroy must not hold up the switch either: the city is reached and
// the remaining objects are freed.
TEST_F(Base3DSceneTest, AFaultInOneFighterStopsNobodyElse) {
  struct Bullet : clsBaseBullet {
    void OnUpdate() override { Fail("bullet"); }
  };
  struct Stubborn : TestFighter {
    void OnDestroy() override { Fail("end"); }
  };
  TestScene& scene = Show("CombatScene", 1);
  scene.GetFighterMap().Add(std::make_unique<Stubborn>());
  AddFighter(scene, 1).onUpdate = [] { Fail("fighter"); };
  const Ref<TestFighter> next = &AddFighter(scene, 2);
  const Ref<clsBaseBullet> bullet = &scene.GetBulletMap().Add(std::make_unique<Bullet>());
  scene.OnUpdate();
  EXPECT_EQ(next->updates, 1);

  Show("MainScene", 1);
  EXPECT_FALSE(next || bullet);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_THAT(errors, ElementsAre("fighter", "bullet", "end"));
}

// The first subscriber fails before the second is told. The second must still get the offset, and
// SetCamera must go on to hand the same value to the host's camera.
TEST_F(Base3DSceneTest, AFaultInOneSubscriberStopsNeitherTheOthersNorTheCaller) {
  TestScene& scene = Show("CombatScene", 1);
  Vec3 told;
  scene.AddEvent("first", {"CameraSrcArgOffset"}, [](const Raised&) { Fail("subscriber"); });
  scene.AddEvent("second", {"CameraSrcArgOffset"},
                 [&](const Raised& event) { told = Vec3::From(event[0]); });
  scene.SetCamera(800, 300, 0);
  EXPECT_EQ(told, (Vec3{0, 300, 800}));
  EXPECT_EQ(client.host.camera.GetInfo(), told);
  EXPECT_THAT(errors, ElementsAre("subscriber"));
}

}  // namespace

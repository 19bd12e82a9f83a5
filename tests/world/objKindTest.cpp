#include "world/kind/clsDropObj.h"
#include "world/kind/clsItemObj.h"
#include "world/kind/clsTriggerObj.h"
#include "world/kind/clsWeaponObj.h"
#include "world/worldFixture.h"

namespace {

using testing::SizeIs;
using testing::UnorderedElementsAre;

class ObjKindTest : public WorldTest {
 protected:
  // Where the effects of that name stand in the world.
  static std::vector<Vec3> Showing(Name clip) {
    std::vector<Vec3> places;
    for (SceneNode* const node : host().world.Current()->Children()) {
      const auto* const effect = dynamic_cast<Effect*>(node);
      if (effect && effect->GetClip() == clip) places.push_back(effect->GetPosition());
    }
    return places;
  }
};

// ---- Triggers

class TriggerTest : public ObjKindTest {
 protected:
  static constexpr int kUid = 20, kGate = 1, kShrine = 4, kDoor = 9901;

  clsTriggerObj& Announce(int Id, double Width = 0, double Height = 0, double Face = 0,
                          const Table& Args = {}) {
    Say("c_nobj_del", {kUid, 0});
    Say("c_create_trigger", {kUid, Id, kStart.x, kStart.z + 256, Face, Width, Height, Args});
    return dynamic_cast<clsTriggerObj&>(*FindObj(kUid));
  }
};

TEST_F(TriggerTest, AGateSpreadsItsLightOverItsWidthAndLeavesNoneBehind) {
  EnterField();
  const std::tuple<int, int, int, std::vector<double>> cases[] = {
      {800, 0, 0, {0, 512, -512}},
      {1024, 100, 0, {256, 768, -256, -768}},
      {800, 0, 90, {0}},
      {0, 0, 0, {0}},
  };
  for (const auto& [Width, Height, Face, offsets] : cases) {
    Announce(kGate, Width, Height, Face);
    Say("c_trigger_state", {kUid, 1});
    std::vector<double> found;
    for (const Vec3& place : Showing("barrier")) found.push_back(place.x - kStart.x);
    EXPECT_EQ(found, offsets);
    EXPECT_THAT(Showing("barrier_rise"), IsEmpty()) << "the first state has no change to show";
  }
}

TEST_F(TriggerTest, ChangesThatComeAtOnceArePlayedOneAfterTheOther) {
  EnterField();
  const clsTriggerObj& gate = Announce(kGate, 800);
  for (const int State : {1, 2, 1, 2}) Say("c_trigger_state", {kUid, State});
  for (const int uid : {kHero, 99}) Say("c_trigger_state", {uid, 2});
  EXPECT_THAT(Showing("barrier_fade"), SizeIs(3));
  for (const Name change : {"barrier_rise"_n, "barrier_fade"_n}) {
    EXPECT_TRUE(FramesUntil([&] { return Showing(change).size() == 3; }));
    Frames(5);
  }
  Seconds(5);
  EXPECT_EQ(gate.GetTriggerState(), 2);
  EXPECT_THAT(Showing("barrier"), IsEmpty());
}

TEST_F(TriggerTest, ADoorPlaysItsAnimationsEvenIfItIsSwitchedWhileItLoads) {
  Write("trigger_cfg/test", R"(TriggerCfg = { [9901] = {
    ShapeId = 40000, ShapeColor = { 1, 0, 0 }, BornAnim = "rise",
    StandAnim = { "shut", "open" }, TriggerAnim = { "opening", "nil" } } })");
  EnterField();
  const clsTriggerObj& door = Announce(kDoor);
  for (const int State : {1, 2}) Say("c_trigger_state", {kUid, State});
  for (const Name clip : {"rise"_n, "shut"_n, "opening"_n, "open"_n}) {
    EXPECT_TRUE(FramesUntil([&] { return door.GetActionComp().GetCurAction() == clip; }));
  }
  EXPECT_THAT(door.GetEntity()->GetValue("color"), ElementsAre(1, 0, 0, 1));
}

TEST_F(TriggerTest, AGateFlashesWhereTheHeroRunsIntoItButNotTooOften) {
  EnterField();
  Announce(kGate, 224, 32);
  const auto bump = [&](double dx) {
    Scene().DispatchEvent("ObjBlock", {Table{{"X", kStart.x + dx}, {"Z", kStart.z + 200}}});
    Seconds(0.3);
    return Showing("barrier_flash").size();
  };
  EXPECT_EQ(bump(300), 0u);
  EXPECT_EQ(bump(270), 1u);
  EXPECT_EQ(bump(0), 1u);
  EXPECT_EQ(bump(0), 2u);
  Say("c_nobj_del", {kUid, 0});
  EXPECT_FALSE(Scene().HasSubscriber("ObjBlock"));
}

TEST_F(TriggerTest, AShrineShowsTheNameOfItsBuffUntilItIsSpentAndAnUnknownTriggerIsReported) {
  Write("buff", R"(BuffInfo = { [77] = { ShowName = "神速" } })");
  EnterField();
  Announce(kShrine, 0, 0, 0, Table::List({"77"}));
  Frames();
  EXPECT_TRUE(Shows("神速"));
  Say("c_trigger_state", {kUid, 2});
  Frames();
  EXPECT_FALSE(Shows("神速"));
  Announce(kShrine, 0, 0, 0, Table::List({"x"}));
  Frames();
  EXPECT_FALSE(Shows("神速"));
  Say("c_create_trigger", {21, 4711, 100, 100, 0, 0, 0, Table()});
  EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("找不到触发器:4711")));
}

// ---- Pickups and orbs

class PickupTest : public ObjKindTest {
 protected:
  static std::vector<clsItemObj*> Pickups() {
    std::vector<clsItemObj*> pickups;
    Scene().GetOtherObjMap().Walk(
        [&](clsBaseSceneObj& one) { pickups.push_back(&dynamic_cast<clsItemObj&>(one)); });
    return pickups;
  }
  static Table Amounts(int count) {
    Table list;
    while (count-- > 0) list.Push(1);
    return list;
  }
  void Drop(const Value& Uid) {
    const auto item = [](int id) { return Table{{"ItemId", id}}; };
    Say("c_create_item_ver", {Uid, Table::List({item(1009), item(5), item(3001)}),
                              Table::List({50}), Table::List({70})});
  }
};

TEST_F(PickupTest, PickupsSpringFromAFighterInBattleLieAWhileAndFlyToTheHero) {
  const Vec3 spot = kStart + Vec3{600, 0, 0};
  EnterTown();
  Drop(Spawn(1002, spot).GetUid());
  EXPECT_THAT(Pickups(), IsEmpty());
  EnterField();
  Drop(99);
  Drop(Spawn(5001, spot).GetUid());
  EXPECT_THAT(Pickups(), IsEmpty()) << "it has no centre";

  Drop(Spawn(1002, spot).GetUid());
  Seconds(0.9);
  Lines made;
  for (const clsItemObj* one : Pickups()) {
    made.push_back(Line("", {one->GetItemId(), one->GetShapeId(), one->GetMoney(), one->GetExp()}));
    EXPECT_LT(GroundDistance(one->GetPosition(), spot), 20);
  }
  EXPECT_THAT(made, ElementsAre(" 1009 40008 0 0", " 3001 40000 0 0", " 1001 40004 50 0",
                                " 1009 40008 0 70"));
  EXPECT_TRUE(FramesUntil([] { return Pickups().empty(); }, 60));
}

TEST_F(PickupTest, EveryNinePickupsTakeAllNineWaysAndAFloodIsCutShort) {
  EnterField();
  Say("c_create_item_ver", {Spawn(1002, kStart).GetUid(), Table(), Amounts(5), Amounts(50'000)});
  const std::vector<clsItemObj*> pickups = Pickups();
  ASSERT_EQ(pickups.size(), 200u);
  for (const int first : {0, 9}) {
    std::vector<double> eighths;
    for (int i = 0; i < 9; ++i) {
      eighths.push_back(std::round(pickups[first + i]->GetRotationY() / Const::PI * 4));
    }
    EXPECT_THAT(eighths, UnorderedElementsAre(-4, -3, -2, -1, 0, 1, 2, 3, 4));
  }
}

TEST_F(PickupTest, AnOrbLandsOnItsSpotAndGoesWhenItsTimeIsUpEvenWithoutItsOwner) {
  EnterField();
  for (const double way : {0, 400, 1000}) {
    clsSceneObj& owner = Spawn(1002, kStart);
    const Vec3 spot = kStart + Vec3{way, 0, 0};
    DropOrb(owner, {.TargetPos = spot, .MaxTime = 3});
    Remove(owner);
    Seconds(2);
    EXPECT_THAT(Showing("soul_orb"), ElementsAre(IsAt(spot)));
    Seconds(2.5);
    EXPECT_THAT(Showing("soul_orb"), IsEmpty());
    EXPECT_EQ(Scene().GetOtherObjMap().Count(), 0u);
  }
}

TEST_F(PickupTest, AnOwnerCallsInOnlyItsOwnOrbs) {
  clsSceneObj& hero = EnterField();
  clsSceneObj& owner = Spawn(1002, kStart);
  Hear(UserMgr(), {"AddYangHun", "DelYangHun"});
  for (clsSceneObj* const one : {&owner, &hero, &owner}) DropOrb(*one, {kStart + Vec3{900, 0, 0}});
  Frames(3);
  EXPECT_EQ(CallInOrbs(owner), 2);
  Seconds(1);
  EXPECT_THAT(Showing("soul_orb"), SizeIs(1));
  EXPECT_THAT(Heard(), SizeIs(5));
}

TEST_F(ObjKindTest, AWeaponByItselfHasItsModelAndItsSockets) {
  for (const bool NoPool : {false, true}) {
    clsWeaponObj weapon;
    weapon.OnCreate(Table{{"ShapeId", 1002}, {"NoPool", NoPool}});
    EXPECT_TRUE(FramesUntil([&] { return weapon.GetEntity()->Child("center").Alive(); }));
    EXPECT_TRUE(weapon.GetEntity()->HasMacro("M_FEATURE1"));
    weapon.DoDead();
    EXPECT_FALSE(weapon.GetEntity());
  }
}

}  // namespace

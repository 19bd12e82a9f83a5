#include "base/callout.h"
#include "screen/render/poolMgr.h"
#include "world/objectFixture.h"

namespace {

class SceneObjTest : public ObjectTest {
 protected:
  SceneObjTest() { EnterField(); }

  static constexpr Vec3 kCell{1056, 0, 1056};  // the centre of one
};

template <CompType type>
struct StepComp : Comp<type> {
  StepComp(clsSceneObj& owner, std::function<void()> call) : Comp<type>(owner), step(call) {}
  void OnUpdate() override { step(); }
  std::function<void()> step;
};

TEST_F(SceneObjTest, ComponentsRunByPriorityAndMayComeAndGoMeanwhile) {
  clsSceneObj& object = Spawn(kBody, kCell);
  std::string ran;
  object.AddCompObj<StepComp<CompType::AtkComp>>(object, [&] { ran += "atk "; }).m_UpFrame = 2;
  object.AddCompObj<StepComp<CompType::SkillComp>>(object, [&] { ran += "skill "; });
  object.OnUpdate();
  object.OnUpdate();
  EXPECT_EQ(std::exchange(ran, {}), "skill atk skill ") << "in the order of coming, until sorted";

  object.AddCompObj<StepComp<CompType::NameComp>>(object, [&] {
    ran += "name ";
    object.comps.DelCompObj(CompType::SkillComp);
    object.comps.DelCompObj(CompType::NameComp);
  });
  object.comps.UpdateCompPri();
  object.OnUpdate();
  object.OnUpdate();
  EXPECT_EQ(ran, "name atk ");
  EXPECT_THROW(object.AddCompObj<StepComp<CompType::AtkComp>>(object, [] {}), AssertError);
}

TEST_F(SceneObjTest, DestroyedAtAnyMomentItLeavesNothingBehind) {
  const auto census = [] {
    return std::pair(host().world.Current()->Children().size(), callout().AllTimer().size());
  };
  Seconds(4);
  const auto before = census();
  using Ending = std::function<void(clsSceneObj&)>;
  const std::pair<const char*, Ending> endings[] = {
      {"at once", [](clsSceneObj& object) { Remove(object); }},
      {"in a timer",
       [](clsSceneObj& object) { object.CreateTimer("end", 0.1, true, [&] { Remove(object); }); }},
      {"in a component",
       [](clsSceneObj& object) {
         object.AddCompObj<StepComp<CompType::NameComp>>(object, [&] { Remove(object); });
         object.comps.UpdateCompPri();
       }},
      {"in an effect's end",
       [](clsSceneObj& object) {
         object.PlayEffect(kSpark, {.Callback = [&] { Remove(object); }});
       }},
      {"at the end of its animation",
       [](clsSceneObj& object) {
         object.progress.SetAnimEndCallback([&](bool) { Remove(object); });
         object.GetActionComp().PlayAnimation("wave");
       }},
  };
  for (const bool isLoaded : {false, true}) {
    for (const auto& [when, end] : endings) {
      poolMgr().ClearCharacter();
      const Ref<clsSceneObj> object =
          &Spawn(kGiant, kCell, {{"bNotAsync", isLoaded}, {"Attach", ToTable({{"hand", kGlow}})}});
      object->PlayEffect(kRope, {.Target = BoundHero(), .PlayTime = 60});
      object->PlayEffect(kFuse, {.Callback = [] { ADD_FAILURE() << "called after its object"; }});
      object->windUp.OnSkillSpell(60'000, "slow", true);
      end(*object);
      Seconds(3);
      Say("c_receive_ping_time", {0, 0});  // the link is alive
      EXPECT_FALSE(object) << when;
      EXPECT_EQ(census(), before) << when;
    }
  }
}

TEST_F(SceneObjTest, AStepIntoAWallSlidesAlongIt) {
  using Cells = std::vector<std::pair<int, int>>;
  const struct {
    const char* what;
    Cells walls;
    double degrees;
    Vec2 slide;
  } cases[] = {
      {"nearly along a wall: the whole step", {{0, 1}, {1, 1}}, 48, {40, 0}},
      {"steeply into it: a share", {{0, 1}}, -27, {-12, 0}},
      {"straight into it", {{0, 1}}, 2, {}},
      {"a wall along z", {{1, 0}, {1, -1}}, 138, {0, -40}},
      {"a slanting wall", {{1, 0}, {0, 1}, {1, 1}}, 80, {5, -5}},
      {"the other slant", {{1, 0}, {0, -1}, {1, -1}}, 100, {5, 5}},
      {"a corner", {{-1, 0}, {0, 1}, {-1, 1}, {1, 1}}, 260, {0, -5}},
      {"the opposite corner", {{1, 0}, {0, -1}, {1, -1}, {1, 1}}, 190, {-5, 0}},
      {"walled in", {{1, 0}, {-1, 0}, {0, 1}, {1, 1}, {-1, 1}}, 80, {}},
  };
  clsSceneObj& object = Spawn(kBody, kCell, {{"CurSpeed", 40}});
  for (const auto& [what, walls, degrees, slide] : cases) {
    for (const auto& [dx, dz] : walls) Wall(kCell, dx, dz);
    const Vec3 step = StepTowards(math::Radians(degrees)) * 50;
    EXPECT_THAT(object.FixPosition(kCell + step), IsAt(kCell + Vec3{slide.x, 0, slide.y})) << what;
    for (const auto& [dx, dz] : walls) Wall(kCell, dx, dz, false);
  }

  Wall(kCell, 2, 0);
  const Vec3 beyond = kCell + Vec3{300, 0, 0};
  EXPECT_EQ(object.FixPosition(beyond), beyond);
  EXPECT_EQ(object.FixPosition(beyond, {.CheckPath = true}), kCell);
}

TEST_F(SceneObjTest, TheHerosPlaceReachesItsRecordAndOnRequestTheServer) {
  clsSceneObj& hero = *BoundHero();
  Sent();
  hero.SetRotationY(Const::PI);
  hero.SetPosition({500, 999, 600});
  EXPECT_EQ(hero.GetEntity()->GetPosition(), (Vec3{500, 0, 600}));
  EXPECT_EQ(UserMgr().Hero()->GetY(), 600);
  EXPECT_EQ(host().audio.Listener(), hero.GetPosition());
  hero.SetPosition({501, 80, 600}, false, true);
  EXPECT_TRUE(hero.IsInAir());
  EXPECT_THAT(Sent(), ElementsAre("s_sync_pos 7 501000 600000 0 2"));
}

TEST_F(SceneObjTest, ATurnTakesAsManyFramesAsItsSpeedNeeds) {
  clsSceneObj& object = Spawn(kBody, kCell, {{"RotateSpeed", 40}});
  int done = 0;
  EXPECT_FALSE(object.turning.RotateTo(Const::PI_2, true, [&] { ++done; }));
  for (const double degrees : {-40, -80, -90, -90}) {
    object.turning.OnRotateUpdate();
    EXPECT_NEAR(object.GetRotationY(), math::Radians(degrees), 1e-9);
  }
  EXPECT_EQ(done, 1);

  object.turning.RotateTo(-Const::PI_2, true);
  EXPECT_TRUE(object.turning.FaceTo(Spawn(kBody, kCell + Vec3{100, 0, 10})));
  EXPECT_FALSE(object.turning.IsRotating()) << "the newer order counts";
}

TEST_F(SceneObjTest, ABurrowedObjectKeepsItsDepthWhereverItGoes) {
  clsSceneObj& mole = Spawn(kBody, kCell);
  mole.burrow.StartDunLand("dig", -300);
  EXPECT_TRUE(mole.burrow.IsDunLanding());
  ASSERT_TRUE(FramesUntil([&] { return mole.burrow.IsDunLandState(); }));
  mole.SetPosition({900, 0, 900});
  EXPECT_EQ(mole.GetPosition().y, -300);
  mole.burrow.RefreshVerticalOffset(-150);
  EXPECT_EQ(mole.GetPosition().y, -150);
  mole.burrow.StopDunLand();
  EXPECT_EQ(mole.GetPosition().y, 0);

  mole.burrow.StartDunLand("dig", -300);
  mole.burrow.StopDunLand();
  Seconds(2);
  EXPECT_FALSE(mole.burrow.IsDunLandState()) << "stopped on its way down";
}

TEST_F(SceneObjTest, TheNearestLivingEnemyIsLockedAndKeptWhileNear) {
  clsSceneObj& object = Spawn<NotingObj>(kBody, kCell, {{"Camp", BoundHero()->GetCamp()}});
  EXPECT_FALSE(object.targets.ExsitEnemy());
  const clsSceneObj& far = Spawn(kBody, kCell + Vec3{600, 0, 0}, {{"Camp", 9}});
  Spawn(kBody, kCell + Vec3{50, 0, 0}, {{"Camp", 9}}).SetHp(0);
  EXPECT_TRUE(object.targets.LockNearestEnemy());
  const clsSceneObj& near = Spawn(kBody, kCell + Vec3{200, 0, 0}, {{"Camp", 9}});
  EXPECT_FALSE(object.targets.LockNearestEnemy());
  EXPECT_EQ(object.targets.GetTargetEnemy(), &far);
  EXPECT_TRUE(object.targets.LockNearestEnemy(500));
  Remove(near);
  EXPECT_FALSE(object.targets.GetTargetEnemy());
}

TEST_F(SceneObjTest, ADodgeLeadsToTheNearestFreeEdgeOfAWarning) {
  clsSceneObj& enemy = Spawn(kBody, kCell, {{"Camp", 9}});
  const Vec3 inside = kCell + Vec3{100, 0, 0};
  clsSceneObj& object = Spawn<NotingObj>(kBody, inside, {{"Camp", 1}});
  EXPECT_FALSE(object.targets.NeedRush());
  const auto warn = [&](Name clip, VolumeShape shape) {
    enemy.GetEntity()->Info(clip)->AddVolume(shape)->AddKey(
        {.kind = VolumeKind::Warning, .radius = 400, .size = {800, 100, 700}});
    enemy.GetActionComp().PlayAnimation(clip);
    return object.targets.IsInWarningArea();
  };
  const Ref<Volume> box = warn("box", VolumeShape::Box), ball = warn("ball", VolumeShape::Sphere);
  ASSERT_TRUE(box && ball);
  EXPECT_THAT(object.targets.GetDodgePoint(*box), IsAt(kCell + Vec3{400, 0, 0}));
  EXPECT_THAT(object.targets.GetDodgePoint(*ball), IsAt(kCell + Vec3{400, 0, 0}));
  Wall(kCell, 4, 0);
  EXPECT_THAT(object.targets.GetDodgePoint(*box), IsAt(inside + Vec3{0, 0, 350}));
  EXPECT_THAT(object.targets.GetDodgePoint(*ball), IsAt(kCell - Vec3{400, 0, 0}));
  Wall(kCell, -3, 0);
  EXPECT_EQ(object.targets.GetDodgePoint(*ball), inside);

  EXPECT_FALSE(object.targets.NeedRush(0));
  EXPECT_TRUE(object.targets.NeedRush(100, 0.1));
  EXPECT_FALSE(object.targets.NeedRush()) << "one at a time";
  EXPECT_TRUE(FramesUntil([&] { return object.motion.Direction.has_value(); }, 5));
}

TEST_F(SceneObjTest, ADodgeGoesTowardsTheEdgeOfTheWarning) {
  clsSceneObj& enemy = Spawn(kBody, kCell, {{"Camp", 9}});
  clsSceneObj& object = Spawn<NotingObj>(kBody, kCell + Vec3{100, 0, 0}, {{"Camp", 1}});
  enemy.GetEntity()
      ->Info("ball")
      ->AddVolume(VolumeShape::Sphere)
      ->AddKey({.kind = VolumeKind::Warning, .radius = 400});
  enemy.GetActionComp().PlayAnimation("ball");
  ASSERT_TRUE(object.targets.NeedRush());
  Frames(2);
  EXPECT_NEAR(object.motion.Direction.value_or(0), Const::PI_2, 1e-6);
}

TEST_F(SceneObjTest, AFreeSpotIsSoughtTowardsTheOwner) {
  const clsSceneObj& pet = Spawn(kBody, kCell, {{"Owner", kHero}});
  const Vec3 wanted{kStart.x - 500, 30, kStart.z + 10};
  Wall(wanted, 0, 0);
  EXPECT_EQ(pet.targets.GetSuitableDefaultPos(wanted), (Vec3{1632, 0, 1312}));
}

}  // namespace

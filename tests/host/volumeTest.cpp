/*
 * Checks which volumes of models, effects and scenery meet, and where. The fixture sets a hero and
 * a monster 180 apart, each with a defence sphere of radius 50 at height 100, and gives the hero a
 * timed attack box through AddStrike. Attack volumes come from the clip at its current time, so a
 * test first plays the clip and moves it on, then asks AttackTest, SegmentTest, WarningTest or
 * EffectTest. Positions are read at the moment of the question, so a model can be moved between
 * two tests without a frame.
 */
#include <numbers>

#include "host/sceneFixture.h"
#include "world/model/hitData.h"

namespace {

using State = AttackResult::State;
using SharedHit = std::shared_ptr<const HitData>;

class VolumeTest : public SceneTest {
 protected:
  // Attack with a box in front, in force from 99 to 198 ms, whose record is `data`.
  void AddStrike(const Ref<Model>& model, const SharedHit& data, double from = 99,
                 double to = 198) {
    // The size is the full length of the edges: with the hero at z = 1000 the box reaches from 850
    // to 950. The second key has no attack kind, and so it ends the strike at `to`.
    AddVolume(model, "atk01",
              {.ms = from,
               .kind = VolumeKind::Attack,
               .position = {0, 100, -100},
               .size = {100, 100, 100},
               .data = data},
              VolumeShape::Box)
        ->AddKey({.ms = to, .data = data});
  }
  State Test(const Models::Skip& skip = nullptr) {
    return host.models.AttackTest(hero, monster, skip).state;
  }
  void PlayTo(double ms) {
    hero->Play("atk01");
    hero->Advance(ms);
  }

  const Hold<Model> hero = Fighter({1000, 0, 1000});
  const Hold<Model> monster = Fighter({1000, 0, 820});  // the hero's front is -z
  const SharedHit data = std::make_shared<HitData>();
};

TEST_F(VolumeTest, AnAttackStrikesWhileItsKeyIsInForce) {
  AddStrike(hero, data);
  // NoAttack means that no attack volume is in force, as before the clip plays; Missed means that
  // there was one and it struck nothing.
  EXPECT_EQ(Test(), State::NoAttack);
  PlayTo(98);
  EXPECT_EQ(Test(), State::NoAttack);
  hero->Advance(1);
  const AttackResult result = host.models.AttackTest(hero, monster);
  ASSERT_EQ(result.state, State::Met);
  EXPECT_EQ(result.hit.attack->Data(), data.get());  // the very record
  EXPECT_THAT(result.hit.attack->WorldPosition(), IsAt(1000, 100, 900));
  EXPECT_EQ(result.hit.struck->GetKind(), VolumeKind::Defence);
  // The point lies on the struck sphere, on the side of the attack: 820 + 50 = 870.
  EXPECT_THAT(result.hit.point, IsAt(1000, 100, 870));
  // Now at 198 ms: the end of a key's span no longer belongs to it.
  hero->Advance(99);
  EXPECT_EQ(Test(), State::NoAttack);
}

TEST_F(VolumeTest, WhatMovesWithinAFrameIsTestedWhereItIsNow) {
  AddStrike(hero, data);
  PlayTo(99);
  EXPECT_EQ(Test(), State::Met);
  // The sphere now ends at 830, short of the box at 850.
  monster->SetPosition({1000, 0, 780});
  EXPECT_EQ(Test(), State::Missed);
  // After half a turn the box lies on the other side, from 1050 to 1150, and the sphere at 1180
  // reaches back to 1130.
  hero->SetRotation({0, std::numbers::pi, 0});
  monster->SetPosition({1000, 0, 1180});
  EXPECT_EQ(Test(), State::Met);
  monster->SetPosition({1000, -100, 1250});
  EXPECT_EQ(Test(), State::Missed);
  monster->SetScale(2.1);  // its sphere now lies 210 above its feet, with a radius of 105
  EXPECT_EQ(Test(), State::Met);
}

TEST_F(VolumeTest, PassesOverRefusedRecordsAndThoseWithoutData) {
  const SharedHit second = std::make_shared<HitData>();
  // A strike without data is passed over, so the second one added is found first.
  AddStrike(hero, {});
  AddStrike(hero, data);
  AddStrike(hero, second);
  PlayTo(99);
  EXPECT_EQ(host.models.AttackTest(hero, monster).hit.attack->Data(), data.get());
  const auto dealt = [&](const HitData& record) { return &record == data.get(); };
  EXPECT_EQ(host.models.AttackTest(hero, monster, dealt).hit.attack->Data(), second.get());
  // With all records refused the attack is still in force, so the result is Missed and not
  // NoAttack.
  EXPECT_EQ(Test([](const HitData&) { return true; }), State::Missed);
}

TEST_F(VolumeTest, TheClipThatPlaysNamesTheBodyThatIsStruck) {
  AddVolume(monster, "tpose", {.kind = VolumeKind::Defence, .radius = 30, .partId = 7});
  AddStrike(hero, data);
  PlayTo(99);
  // While this clip plays, the body is taken from the volumes of "Aoe", which has none, instead of
  // "tpose". Parts are still found: the ray from above meets the part of radius 30 at height 30.
  monster->Info("Aoe")->SetDefenceName("Aoe");
  monster->Play("Aoe", true);
  EXPECT_EQ(Test(), State::Missed);
  const Vec3 above{1000, 500, 820};
  const Vec3 below{1000, -500, 820};
  EXPECT_FALSE(host.models.SegmentTest(above, below, monster));
  const auto hit = host.models.SegmentTest(above, below, monster, true);  // only the part
  ASSERT_TRUE(hit);
  EXPECT_THAT(hit->point, IsAt(1000, 30, 820));
  EXPECT_EQ(hit->struck->PartId(), 7);

  // A clip that names no body of its own brings "tpose" back.
  monster->Play("idle");
  EXPECT_EQ(Test(), State::Met);
}

TEST_F(VolumeTest, ASegmentMeetsTheNearestVolume) {
  AddVolume(monster, "tpose",
            {.kind = VolumeKind::Defence, .position = {0, 300, 0}, .size = {40, 40, 40}},
            VolumeShape::Box);
  // The origin stands for no hit, as none of these segments could meet a volume there.
  const auto test = [&](const Vec3& a, const Vec3& b) {
    const auto hit = host.models.SegmentTest(a, b, monster);
    return hit ? hit->point : Vec3();
  };
  // The hit nearest to the start counts: from below the sphere at 100 - 50, from above the top of
  // the box at 300 + 20.
  EXPECT_THAT(test({1000, 0, 820}, {1000, 1000, 820}), IsAt(1000, 50, 820));
  EXPECT_THAT(test({1000, 1000, 820}, {1000, 0, 820}), IsAt(1000, 320, 820));
  EXPECT_THAT(test({0, 300, 839}, {2000, 300, 839}), IsAt(980, 300, 839));
  // The box ends at z = 840, so 839 enters its side at x = 980 and 841 passes by. The last segment
  // stops at 400, above the box.
  EXPECT_EQ(test({0, 300, 841}, {2000, 300, 841}), Vec3());
  EXPECT_EQ(test({1000, 1000, 820}, {1000, 400, 820}), Vec3());
}

TEST_F(VolumeTest, BoxesAndSpheresTouch) {
  const Transform turned = Transform::Of({0, 0, 0}, {0, std::numbers::pi / 4, 0}, 1);
  const auto box = [](const Transform& place, double x) {
    Transform moved = place;
    moved.origin = {x, 0, 0};
    // Solid takes half the edge, unlike the size of a key: two such boxes touch until they are 20
    // apart.
    return Solid::Box(moved, {10, 10, 10});
  };
  const double corner = 10 * std::numbers::sqrt2;
  struct Case {
    const char* what;
    Solid a, b;
    bool touch;
  };
  const Case cases[] = {
      {"spheres", Solid::Sphere({}, 10), Solid::Sphere({19.9, 0, 0}, 10), true},
      {"spheres apart", Solid::Sphere({}, 10), Solid::Sphere({20.1, 0, 0}, 10), false},
      {"box side and sphere", box({}, 0), Solid::Sphere({19.9, 9, 9}, 10), true},
      {"box corner and sphere", box({}, 0), Solid::Sphere({17.5, 17.5, 0}, 10), false},
      {"boxes", box({}, 0), box({}, 19.9), true},
      {"boxes apart", box({}, 0), box({}, 20.1), false},
      {"corner to side", box({}, 0), box(turned, 9.9 + corner), true},
      {"corner to side, apart", box({}, 0), box(turned, 10.1 + corner), false},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(DoTouch(c.a, c.b), c.touch) << c.what;
    // The answer must not depend on the order of the two solids.
    EXPECT_EQ(DoTouch(c.b, c.a), c.touch) << c.what;
  }
}

TEST_F(VolumeTest, AMissileKeyHandsOverItsVolumeForGood) {
  AddVolume(hero, "atk01",
            {.ms = 132, .kind = VolumeKind::Missile, .position = {0, 150, -100}, .data = data},
            VolumeShape::Sphere, "scene root")
      ->AddKey({.ms = 198});
  Ref<Volume> volume;
  Vec3 muzzle;
  hero->SetEvent("__missile__", [&](const Args& args) {
    volume = args[0].Object<Volume>();
    muzzle = volume->WorldPosition();
  });
  // The clip runs far past the key's end at 198, yet the volume handed over keeps its data and
  // goes on following the hero.
  PlayTo(500);
  EXPECT_THAT(muzzle, IsAt(1000, 150, 900));
  hero->SetPosition({0, 0, 0});
  EXPECT_EQ(volume->Data(), data.get());
  EXPECT_THAT(volume->WorldPosition(), IsAt(0, 150, -100));
}

TEST_F(VolumeTest, ItsPlaceFollowsBoneAndModel) {
  monster->AddSocket("bloodpoint", "", {0, 420, 0});
  monster->AddSocket("weapon", "bip001 prop1", {0, 10, 0});
  AddVolume(monster, "tpose", {.kind = VolumeKind::Defence, .position = {0, 1, 0}, .radius = 5},
            VolumeShape::Sphere, "bip001 head");
  AddVolume(monster, "tpose", {.kind = VolumeKind::Defence, .radius = 5}, VolumeShape::Sphere,
            "weapon");
  monster->SetPosition({});
  monster->SetRotation({0, 1, 0});
  const VolumeSet& body = monster->BodyVolumes();
  ASSERT_EQ(body.entries.size(), 3u);
  const Ref<Volume> head = body.entries[1].volume;
  // The body scale of 2 raises the head bone to 360, and the volume's own offset of 1 is added
  // unscaled.
  EXPECT_THAT(head->WorldPosition(), IsAt(0, 361, 0));
  EXPECT_DOUBLE_EQ(head->Yaw(), 1);
  // A point kept in the volume's own space must come out 100 further along x once the model has
  // moved by that much.
  const Vec3 offset = head->ToLocal({10, 361, 0});
  monster->SetPosition({100, 0, 0});
  EXPECT_THAT(head->ToWorld(offset), IsAt(110, 361, 0));
  // A volume's bone may also be the name of a socket: the bone at (-70, 190, -30) plus the
  // socket's offset of 10.
  EXPECT_THAT(monster->ToLocal(body.entries[2].volume->WorldPosition()), IsAt(-70, 200, -30));
}

TEST_F(VolumeTest, RemovedVolumesComeBackWhenRestored) {
  const auto isDefence = [](const Volume& volume) {
    return volume.GetKind() == VolumeKind::Defence;
  };
  monster->RemoveVolumes("tpose", isDefence);
  EXPECT_TRUE(monster->BodyVolumes().entries.empty());
  // Both fighters come from the same model path, so removal must touch this one instance and not
  // what they share.
  EXPECT_FALSE(hero->BodyVolumes().entries.empty());
  monster->RestoreVolumes();
  EXPECT_FALSE(monster->BodyVolumes().entries.empty());
}

TEST_F(VolumeTest, WarningsCoverTheGround) {
  AddVolume(hero, "atk01", {.kind = VolumeKind::Warning, .position = {0, 70, -20}, .radius = 200});
  AddVolume(hero, "atk01",
            {.kind = VolumeKind::Warning, .position = {0, 0, -500}, .size = {100, 10, 400}},
            VolumeShape::Box);
  PlayTo(1);
  // The warning sphere is taken at its full radius, whatever its height: centred at z = 980 it
  // reaches 1180. Cut at the ground, 70 below its centre, it would end near 1167 and miss 1179.
  EXPECT_EQ(host.models.WarningTest(hero, 1000, 1179)->Radius(), 200);
  EXPECT_FALSE(host.models.WarningTest(hero, 1000, 1181));
  // The box covers x from 950 to 1050 and z from 300 to 700, so 1049 is just inside and 1051 just
  // outside.
  EXPECT_EQ(host.models.WarningTest(hero, 1049, 301)->GetShape(), VolumeShape::Box);
  EXPECT_FALSE(host.models.WarningTest(hero, 1051, 301));
  hero->SetRotation({0, 1, 0});
  const Vec3 turned = hero->ToWorld({49, 0, -699});
  EXPECT_TRUE(host.models.WarningTest(hero, turned.x, turned.z));
}

TEST_F(VolumeTest, EffectsStrikeModelsAndScenery) {
  const Hold<Effect> bullet = host.models.CreateEffect("effect/gun", "bullet");
  host.world.Add(bullet);
  bullet->Play(true);
  bullet->SetPosition({1000, 100, 760});
  // Without an attack volume an effect strikes nothing, even this close to the monster.
  EXPECT_FALSE(host.models.EffectTest(bullet, monster));
  // Unlike a model's strike, an effect's volume counts without a record. It reaches z = 775, past
  // the near side of the monster's sphere at 820 - 50 = 770, which is also the point of the hit.
  AddVolume(bullet, "bullet", {.kind = VolumeKind::Attack, .radius = 15});  // without data
  const auto hit = host.models.EffectTest(bullet, monster);
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->attack, host.models.AttackVolume(bullet));
  EXPECT_THAT(hit->point, IsAt(1000, 100, 770));
  EXPECT_FALSE(host.models.EffectTest(bullet, hero));

  EXPECT_FALSE(host.models.EffectSceneTest(bullet));
  // The scenery begins at the ground: at a height of 100 the bullet was free, at -5 it has struck.
  bullet->SetPosition({1000, -5, 760});
  EXPECT_TRUE(host.models.EffectSceneTest(bullet));
  bullet->SetPosition({32, 100, 760});  // in the fence round the map
  EXPECT_TRUE(host.models.EffectSceneTest(bullet));
}

}  // namespace

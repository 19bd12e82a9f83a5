/*
 * Follows missiles from the shot to their end: how they move, strike, bring forth others and clean
 * up after themselves. A test writes its rows, begins a plain battle, fires by Fire, by the hero's
 * shooting or by a skill, and steps frames until a known moment. Positions are mostly compared
 * relative to the hero. By default a missile goes 30 a frame, at 30 frames a second, and the
 * expected places and frame numbers are worked out from that.
 */
#include "combat/missile/missileFixture.h"
#include "core/math.h"

namespace {

using missileMotion::TurnedTowards;

// The third argument is the largest turn: of 20 degrees asked for, 6 are made, whatever the length
// of the target vector. A target 5 degrees off or straight behind is taken at once even at rate 0,
// and an empty vector leaves the direction alone.
TEST(MissileMotionTest, HomingTurnsByItsRateButSnapsOntoATargetInLine) {
  const auto aside = [](double degrees) { return StepTowards(math::Radians(degrees)); };
  EXPECT_THAT(TurnedTowards(aside(0), aside(20), 0), LiesAt(aside(0)));
  EXPECT_THAT(TurnedTowards(aside(0), aside(20) * 500, math::Radians(6)), LiesAt(aside(6)));
  EXPECT_THAT(TurnedTowards(aside(0), aside(5), 0), LiesAt(aside(5)));
  EXPECT_THAT(TurnedTowards(aside(0), aside(180), 0), LiesAt(aside(180)));
  EXPECT_THAT(TurnedTowards(aside(30), {}, 1), LiesAt(aside(30)));
}

TEST_F(MissileTest, EachMotionGoesItsWay) {
  // A delay of 100 ms eats three frames, so the fourth shows the first 30. The speed-up to 150
  // percent makes 45 a frame, 90 in two. The slowdown adds 300 to the speed of 300 and loses it
  // over 1000 ms: after one frame the speed is 600 - 10 = 590. With a duration of 0 it adds
  // nothing.
  const struct {
    std::string fields;
    int frames;
    Vec3 from_hero;
  } cases[] = {
      {"", 3, {0, 100, 90}},
      {"InitDelay = 100", 4, {0, 100, 30}},
      {"InitDir = { 90, 0, 0 }, InitPos = { 0, 10, 100 }", 1, {130, 110, 0}},
      {"MoveType = 1, MoveParams = { 300, 10, 3 }", 2, {0, 100 + 8.5 + 8.4, 20}},
      {"MoveType = 2, MoveParams = { 90, 100 }", 30, {-100, 100, 0}},
      {"MoveType = 4, InitPos = { 0, 50, 100 }", 5, {0, 150, 100}},
      {"SpecialFuncIds = { 901 }", 2, {0, 100, 90}},
      {"MoveParams = { 300 }, SpecialFuncIds = { 902 }", 1, {0, 100, 590 / 30.0}},
      {"MoveParams = { 300 }, SpecialFuncIds = { 903 }", 1, {0, 100, 10}},
  };
  Lines rows;
  for (const auto& one : cases) rows.push_back(one.fields);
  WriteMissiles(rows,
                {R"(special("弹道速度加快", { "150" }))", R"(special("减速运动", { 300, 1000 }))",
                 R"(special("减速运动", { 300, 0 }))"});
  BeginPlain();
  for (int id = kMissile; const auto& one : cases) {
    const Ref<clsMissile> missile = Fire(Ahead(id++));
    Frames(one.frames);
    EXPECT_THAT(FromHero(*missile), LiesAt(one.from_hero)) << one.fields;
    // The visible effect has to keep up with the computed flight in every kind of motion.
    EXPECT_THAT(missile->body.GetEffect()->GetPosition(), LiesAt(missile->flight.GetPosition()));
  }
}

TEST_F(MissileTest, CirclingAndFollowingMissilesGoAlongWithTheirShooter) {
  WriteMissiles(
      {"MoveType = 3, MoveParams = { 360, 200 }", "MoveType = 4, InitPos = { 0, 0, 100 }"});
  BeginPlain();
  const Ref<clsMissile> circling = Fire(), following = Fire(Ahead(kMissile + 1));
  // Five and ten frames at 360 degrees a second make half a circle, which ends 200 behind the
  // centre. The hero's move carries the circle along, but his turn doesn't rotate it, while the
  // following missile swings round with him from ahead to the side.
  Frames(5);
  Hero().SetPosition(Hero().GetPosition() + Vec3{500, 0, 0});
  Hero().SetRotationY(-Const::PI_2);
  Frames(10);
  EXPECT_THAT(circling->flight.GetPosition() - Hero().sockets.GetCenterPoint(),
              LiesAt(Vec3{0, 0, -200}));
  EXPECT_THAT(FromHero(*following), LiesAt(Vec3{100, 100, 0}));
  EXPECT_EQ(circling->flight.Target, &Hero());
}

TEST_F(MissileTest, ASkillFiresAMissileThatStrikesAndEnds) {
  WriteMissiles({"BoomEffectID = 72002, MuzzleEffectID = 72001"}, {},
                {R"(AttackSkillEffect = do 发射子弹(990001, 50, 0, 100) end,
                    HitSkillEffect = do 减生命() end, SkillEndEffect = do 扣除生命(7) end)"});
  BeginPlain();
  clsMonster &near = SpawnDummy({0, 500}), &far = SpawnDummy({0, 800});
  // Taken with the dummies already in place, so that only what the shot adds can make a
  // difference.
  const std::size_t nodes = NodesInWorld();

  SkillInfo::kTable.At(kSkill).RunOn(SkillPhase::Attack, Hero());
  ASSERT_EQ(Flying().size(), 1u);
  EXPECT_THAT(FromHero(*Flying()[0]), LiesAt(Vec3{0, 100, 50}));
  ASSERT_TRUE(FlyOut());
  EXPECT_GT(Lost(near), 500);
  EXPECT_EQ(Lost(far), 0);
  EXPECT_EQ(Lost(Hero()), 7) << "the end phase has run once";
  // Muzzle and burst effects may outlast the missile, so this waits for them instead of comparing
  // at once.
  EXPECT_TRUE(FramesUntil([&] { return NodesInWorld() == nodes; }));
}

TEST_F(MissileTest, TheHitterOfAnEndPhaseIsThePlaceOfTheMissileAndNotItsShooter) {
  WriteMissiles({"LifeTime = 1000", "MoveParams = { 0 }"}, {},
                {R"(SkillEndEffect = do
                      加buff(Hitter, 907)
                      创建子弹(990002, 990002, 0, false, 0, 范围内目标个数(2, 400, 0) + 获取子弹编号(),
                               nil, 获取位置(Hitter))
                    end)",
                 ""});
  BeginPlain();
  SpawnDummy({300, 900});
  Fire();
  // A life of 1000 ms is 30 frames or 900 ahead. The second missile is made there by the end phase
  // and has speed 0, so it can still be found at that place.
  Frames(33);
  ASSERT_EQ(Flying().size(), 1u);
  EXPECT_THAT(FromHero(*Flying()[0]), LiesAt(Vec3{0, 0, 900}));
  // The serial is the number of targets within 400 plus the missile's own number. The dummy stands
  // 300 from the end point and is counted.
  EXPECT_EQ(Flying()[0]->info.MissileSerialNum, 1);
  EXPECT_FALSE(Hero().HasBuff(907));
}

TEST_F(MissileTest, WithoutASkillAMissileDealsThePlainHitOfItsRow) {
  WriteMissiles({"HitType = \"浮空\", Speed = { 30, 5 }"});
  BeginPlain();
  // The bystander stands between shooter and hero, right in the line of fire, and must stay
  // unhurt.
  clsMonster &shooter = SpawnDummy({0, -300}), &bystander = SpawnDummy({0, -150});
  Fire({.Id = kMissile, .StartPos = shooter.GetPosition() + kChest}, shooter);
  ASSERT_TRUE(FlyOut());
  EXPECT_GT(Lost(Hero()), 0);
  EXPECT_EQ(Hero().GetState(), ActState::FlyUp);
  EXPECT_EQ(Lost(bystander), 0);
}

TEST_F(MissileTest, SubMissilesComeOnceWhenTheirConditionHolds) {
  const struct {
    int condition, parameter;
    int frame;  // in which the second one appears
    double ahead;
  } cases[] = {
      {1, 500, 15, 420}, {2, 300, 11, 300}, {3, 0, 21, 600}, {4, 0, 1, 0}, {5, 9999, 21, 0}};
  // This row is the child. It stands still, so its place tells where it was made, and its long
  // life keeps it there for the check.
  Lines rows{"MoveParams = { 0 }, LifeTime = 1000"};
  for (const auto& one : cases) {
    rows.push_back("LifeTime = 666, SubMissiles = { 990001 }, SubMissilesCondition = { " +
                   std::to_string(one.condition) + " }, SubMissilesParam = { " +
                   std::to_string(one.parameter) + " }");
  }
  WriteMissiles(rows);
  BeginPlain();
  const auto children = [] {
    std::vector<clsMissile*> all = Flying();
    std::erase_if(all, [](const clsMissile* missile) { return missile->row.id != kMissile; });
    return all;
  };
  for (int id = kMissile + 1; const auto& one : cases) {
    SCOPED_TRACE(one.condition);
    Fire(Ahead(id++));
    Frames(one.frame - 1);
    EXPECT_THAT(children(), IsEmpty());
    // Enough frames for a second child to show up if the condition fired more than once.
    Frames(4);
    ASSERT_EQ(children().size(), 1u);
    EXPECT_NEAR(FromHero(*children()[0]).z, one.ahead, 0.01);
    ASSERT_TRUE(FlyOut());
  }
}

TEST_F(MissileTest, WhatComesOfAMissileForOneFighterStrikesNobodyElse) {
  WriteMissiles(
      {"LifeTime = 300, FlyingType = 1, SubMissiles = { 990002 }, "
       "SubMissilesCondition = { 3 }, SubMissilesParam = { 0 }",
       "LifeTime = 600"});
  BeginPlain();
  const clsMonster& bystander = SpawnDummy({0, 400});
  clsMonster& target = SpawnDummy({0, 900});
  Shot shot = Ahead();
  shot.Target = &target;
  Fire(shot);
  Frames(2);
  // The first missile lives 300 ms and ends at about 270, short of the bystander at 400. Its child
  // then flies right past him, and it must still be bound to the target that is gone.
  CurBattle()->GetFighterMap().Destroy(target);
  ASSERT_TRUE(FlyOut());
  EXPECT_EQ(Lost(bystander), 0);
}

TEST_F(MissileTest, ATurretWaitsForATargetAndIsUsedUpByItsShot) {
  WriteMissiles(
      {"MoveParams = { 0 }, SubMissiles = { 990002 }, SubMissilesCondition = { 6 }, "
       "SubMissilesParam = { 40 }",
       ""});
  BeginPlain();
  const Ref<clsMissile> turret = Fire();
  Frames(5);
  EXPECT_EQ(Flying().size(), 1u);
  clsMonster& enemy = SpawnDummy({0, 400});
  Frames(2);
  // The shot takes the turret's place, so one missile remains in flight and it is the new one.
  EXPECT_FALSE(turret);
  ASSERT_EQ(Flying().size(), 1u);
  EXPECT_EQ(Flying()[0]->flight.Target, &enemy);
  EXPECT_GT(Hero().OldBulletCDTime, 30);

  // What cannot strike is passed over.
  ASSERT_TRUE(FlyOut());
  // All six stand nearer than the enemy at 400; the outermost are about 390 away. They would be
  // chosen first if they could be struck.
  for (int i = 0; i < 6; ++i) Give(SpawnDummy({100.0 * i - 250, 300}), {{"IgnoreHatred", true}});
  // Clears the wait left by the first turret's shot, which would otherwise still be running.
  Hero().OldBulletCDTime = 0;
  Fire();
  Frames(2);
  ASSERT_EQ(Flying().size(), 1u);
  EXPECT_EQ(Flying()[0]->flight.Target, &enemy);
}

TEST_F(MissileTest, WhoeverGoesAtAnyPointOfAFlightLeavesNothingBehind) {
  WriteMissiles({"InitDelay = 60, MoveAudioId = 10001, MuzzleEffectID = 72001, Single = true, "
                 "SpecialFuncIds = { 901, 902, 903 }, SubMissiles = { 990002 }, "
                 "SubMissilesCondition = { 3 }",
                 "LifeTime = 100"},
                {R"(special("制导", { 0, 20 }))", R"(special("连击", { 100, 0.3 }))",
                 R"(special("弹射弹", { 2 }))"});
  BeginPlain();
  Frames(40);
  const std::size_t nodes = NodesInWorld();
  // Shooter and Target must stay first and in this order, as they serve as indices into uids.
  enum Who { Shooter, Target, Missile, Bullet };
  for (const Who who : {Shooter, Target, Missile, Bullet}) {
    for (const int frames : {0, 1, 3, 7, 9, 12}) {
      clsMonster &shooter = SpawnDummy({600, 0}), &target = SpawnDummy({600, 300});
      // Kept by value, since the fighters may be gone by the time they are looked up again.
      const Value uids[] = {shooter.GetUid(), target.GetUid()};
      shooter.SetWeaponType(WEAPON_TYPE::RANGE);
      const Ref<clsMissile> missile = Fire({.Id = kMissile,
                                            .StartPos = shooter.GetPosition() + kChest,
                                            .SkillId = kSkill,
                                            .AiTarget = &target,
                                            .TargetType = TargetType::OtherOfCamp},
                                           shooter);
      Frames(frames);
      if (who <= Target) CurBattle()->GetFighterMap().DestroyByUid(uids[who]);
      // The missile may already have ended by itself at this frame, so the Ref is tested first.
      if (who == Missile && missile) missile->OnDestroy();
      if (who == Bullet) CurBattle()->GetBulletMap().DestroyAll();
      ASSERT_TRUE(FlyOut()) << who << " after " << frames;
      for (const Value& uid : uids) CurBattle()->GetFighterMap().DestroyByUid(uid);
      ASSERT_TRUE(FramesUntil([&] { return NodesInWorld() == nodes; }))
          << who << " after " << frames;
    }
  }
}

TEST_F(MissileTest, AShotThatCannotBeMadeLeavesNothingAndOneOfAnUnknownSkillFliesWithoutIt) {
  WriteMissiles({"MuzzleEffectID = 5, Single = true", ""});
  BeginPlain();
  EXPECT_THROW(Fire(Ahead(77)), AssertError);
  EXPECT_THROW(Fire(Ahead()), AssertError);
  // The same unknown row that makes Fire throw is refused quietly here, and no bullet or missile
  // stays behind.
  Hero().shooting.OnCreateMissile(Ahead(77));
  EXPECT_EQ(CurBattle()->GetBulletMap().Count(), 0u);
  EXPECT_THAT(Hero().shooting.m_Missiles, IsEmpty());

  SpawnDummy({0, 200});
  Hero().shooting.OnCreateMissile(
      {.Id = kMissile + 1, .StartPos = Ahead().StartPos, .SkillId = 77});
  // The unknown skill id is replaced by 0 and the missile flies all the same.
  EXPECT_EQ(Flying().at(0)->info.SkillId, 0);
  EXPECT_TRUE(FlyOut());
}

TEST_F(MissileTest, TheServersMissileKeepsItsUidsComesOnceAndHarmsNobody) {
  WriteMissiles({""});
  BeginPlain();
  clsMonster& dummy = SpawnDummy({0, 300});
  const Shot told{
      .Id = kMissile, .StartPos = {0, 100, -50}, .SkillId = kSkill, .BUid = 17, .MUid = 18};
  Hero().shooting.OnServerMissile(told);
  // Telling the same uids again must not make a second missile.
  Hero().shooting.OnServerMissile(told);
  ASSERT_EQ(Flying().size(), 1u);
  EXPECT_TRUE(CurBattle()->GetBulletMap().Find(17));
  EXPECT_EQ(Flying()[0]->GetUid(), 18u);
  EXPECT_THAT(FromHero(*Flying()[0]), LiesAt(Vec3{0, 100, 50}));
  // Twelve frames are far less than its life of 2000 ms, so it is the dummy that ended it, without
  // losing health.
  Frames(12);
  EXPECT_THAT(Flying(), IsEmpty());
  EXPECT_EQ(Lost(dummy), 0);
}

}  // namespace

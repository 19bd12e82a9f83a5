/*
 * Checks how the fields of a missile's row and its special behaviours change whom it strikes, what
 * its hits carry, how it meets the ground and what follows it. Each test first writes its tables,
 * where missile rows count up from kMissile and specials from 901, and then, in all but the table
 * check, begins a plain battle and fires. Results are read from the health the dummies lost, from
 * the hits noted by a skill or from the missile itself.
 */
#include "combat/missile/missileFixture.h"

namespace {

// NoteHit is booked as a template argument and can hold no state, so it reaches the test's vector
// through this pointer. It must be set before the first missile strikes, as NoteHit doesn't check
// it.
std::vector<HitInfo>* notedHits = nullptr;
void NoteHit(SkillContext& context) { notedHits->push_back(context.Hit); }

class MissileBehaviourTest : public MissileTest {
 protected:
  // Each entry of specials is the text that goes between the brackets of special(...); fields is
  // the rest of the missile's row.
  struct Case {
    Lines specials;
    std::string fields;
  };

  // Case i is the missile kMissile + i.
  template <class Cases>
  void WriteCases(const Cases& cases,
                  const Lines& skills = {"HitSkillEffect = do 扣除生命(1) end"}) {
    Lines missiles, specials;
    for (const auto& one : cases) {
      std::string ids;
      for (const std::string& special : one.missile.specials) {
        // Specials are numbered on across all cases, and the id is taken before the push. If the
        // first case with specials has two, it gets 901 and 902, and the next one starts at 903.
        ids += std::to_string(901 + specials.size()) + ",";
        specials.push_back("special(" + special + ")");
      }
      missiles.push_back("SpecialFuncIds = {" + ids + "}," + one.missile.fields);
    }
    WriteMissiles(missiles, specials, skills);
  }
  static std::string Tell(const Case& one) {
    return testing::PrintToString(one.specials) + one.fields;
  }
};

TEST_F(MissileBehaviourTest, WhomAMissileStrikesDependsOnItsRowAndItsBehaviours) {
  // Two side by side in its way, a third behind them, a fourth off to the side.
  const struct {
    Case missile;
    // The default skill of WriteCases takes 1 health per hit, so the health lost is the number of
    // hits. The multiple hit at speed 150 for 3000 ms strikes the front pair three times each, but
    // covers just 450 and never gets to the third dummy at 640.
    std::vector<int> strikes;
    // Called once the four dummies stand and before the shot is fired, so it may change either.
    // Cases without one fire the plain shot.
    std::function<void(Shot&, std::span<clsMonster*>)> prepare = {};
  } cases[] = {
      {{{}, ""}, {1, 0, 0, 0}},
      {{{}, "CollisionType = \"射线碰撞\", BulletEffectID = drop"}, {1, 0, 0, 0}},
      {{{}, "BulletEffectID = drop"}, {0, 0, 0, 0}},
      {{{}, "ThroughType = 1"}, {1, 1, 1, 0}},
      {{{}, "ThroughType = 1, BoundingLifetime = 14"}, {1, 1, 0, 0}},
      {{{}, "ThroughType = 1, FlyingType = 2"}, {1, 0, 0, 0}},
      {{{},
        "BoundingType = 2, BoundingSize = { 20, 20, 900 }, BoundingRot = { 0, 90, 0 }, ThroughType "
        "= 1"},
       {1, 1, 1, 1}},
      {{{}, "TargetType = 2"}, {0, 0, 0, 0}},
      {{{}, ""}, {1, 1, 1, 0}, [](Shot& shot, auto) { shot.IsNotBoom = true; }},
      {{{}, ""},
       {1, 1, 0, 0},
       [](Shot& shot, auto all) {
         shot.IsNotBoom = true;
         // The flight ends 100 short of the third dummy, which the same shot without a TargetPos
         // does strike.
         shot.TargetPos = {all[2]->GetPosition().x, all[2]->GetPosition().z - 100};
       }},
      {{{}, "FlyingType = 1"}, {0, 0, 1, 0}, [](Shot& shot, auto all) { shot.Target = all[2]; }},
      {{{R"("屠戮")"}, ""}, {1, 1, 0, 0}},
      {{{R"("失去攻击判定")"}, ""}, {0, 0, 0, 0}},
      {{{R"("延迟命中", { 500 })"}, ""}, {0, 0, 1, 0}},
      {{{R"("多段命中", { 100, 3 })", R"("屠戮")"},
        "MoveParams = { 150 }, LifeTime = 3000, ThroughType = 1"},
       {3, 3, 0, 0}},
      {{{R"("范围扩大", { 2000, 72012 })"}, "ThroughType = 1"}, {1, 1, 1, 1}},
      {{{R"("范围扩大", { 2000 })"}, ""}, {0, 0, 0, 0}},
      {{{R"("生存时间增长", { 5 })"}, ""}, {0, 0, 0, 0}},
      {{{R"("连锁弹", { 2 })"}, ""}, {1, 1, 1, 0}},
      {{{R"("弹射弹", { 3 })"}, ""}, {2, 2, 0, 0}},
      {{{R"("弹射弹", { 3, 10 })"}, ""}, {1, 0, 0, 0}},
      {{{R"("近距离弹", { 100, 100 })"}, "ThroughType = 1, InitPos = { 0, 0, -100 }"},
       {1, 0, 0, 0}},
      {{{R"("自动朝向敌人")"}, ""},
       {0, 0, 0, 1},
       [](Shot& shot, auto all) { shot.AiTarget = all[3]; }},
      {{{R"("自动朝向敌人", { 360 })"}, ""},
       {0, 0, 0, 1},
       [](Shot&, auto all) {
         // This shot names no target, so the behaviour must find one itself; with the three ahead
         // left out, only the fourth, off to the side, remains.
         for (clsMonster* const ahead : all.first(3)) ahead->SetIgnoreHatred(true);
       }},
      {{{R"("制导", { 0, 20 })"}, ""},
       {0, 0, 0, 1},
       [](Shot& shot, auto all) { shot.AiTarget = all[3]; }},
      {{{R"("怪物位置出生")"}, "InitPos = { 0, 100, 0 }"},
       {0, 0, 0, 1},
       [](Shot& shot, auto all) { shot.AiTarget = all[3]; }},
      {{{R"("规避闪避目标")"}, ""},
       {0, 1, 0, 0},
       [](Shot&, auto all) { all[0]->immunity.m_RushNoHurt = true; }},
      {{{R"("允许打中同阵营")"}, ""},
       {1, 0, 0, 0},
       [](Shot&, auto all) { all[0]->SetCamp(Hero().GetCamp()); }},
      {{{}, ""}, {0, 1, 0, 0}, [](Shot&, auto all) { all[0]->SetCamp(Hero().GetCamp()); }},
      {{{R"("制导标记")", R"("诱饵弹")", R"("退缩弹")", R"("部位破坏弹")"}, ""}, {1, 0, 0, 0}},
  };
  WriteCases(cases);
  BeginPlain();
  for (int id = kMissile; const auto& one : cases) {
    std::vector<clsMonster*> all;
    for (const Vec2 at : {Vec2{-20, 300}, {20, 300}, {0, 640}, {420, 300}})
      all.push_back(&SpawnDummy(at));
    Shot shot = Ahead(id++);
    if (one.prepare) one.prepare(shot, all);
    Fire(shot);
    EXPECT_TRUE(FlyOut());
    std::vector<int> strikes;
    for (clsMonster* const dummy : all) {
      strikes.push_back(Lost(*dummy));
      // Each case needs four unhurt dummies, so these go as soon as their loss is read.
      CurBattle()->GetFighterMap().DestroyByUid(dummy->GetUid());
    }
    // The id has already moved on, so the number printed counts from 1.
    EXPECT_EQ(strikes, one.strikes) << "case " << id - kMissile << ": " << Tell(one.missile);
  }
}

TEST_F(MissileBehaviourTest, BehavioursShapeTheHitsOfAMissile) {
  const struct {
    Case missile;
    // Picks one number out of a hit. Where two fields matter they are packed into one: 11 and 12
    // become 11 * 100 + 12 = 1112.
    double (*of)(const HitInfo&);
    // Holds one entry per hit, in the order of the hits. Three hits of one missile give 100, 80,
    // 60; with the softer decay of 5 the second is still 95.
    std::vector<double> expected;
  } cases[] = {
#define OF(what) [](const HitInfo& hit) -> double { return what; }
      {{{}, "AtkDir = \"右\""}, OF(*hit.AtkDir), {3}},
      {{{R"("击退", { 11, 12 })"}, ""}, OF(hit.SpeedY * 100 + hit.SpeedZ), {1112}},
      {{{R"("浮空击退", { 13, 14 })"}, ""}, OF(hit.AirSpeedY * 100 + hit.AirSpeedZ), {1314}},
      {{{R"("穿甲弹", { 30 })", R"("穿甲弹", { 10 })"}, ""}, OF(hit.ArmourPiercingRate), {30}},
      {{{R"("命中后回复OP", { 100, 4 })"}, ""}, OF(hit.OpResume.at(0).amount), {4}},
      {{{R"("减速运动", { 30, 1000 })"}, ""}, OF(hit.IsBreakHit), {1}},
      {{{R"("伤害加强", { 150 })"}, ""}, OF(hit.DamageRate), {150}},
      {{{R"("屠戮", { 20 })"}, ""}, OF(hit.DamageRate), {120}},
      {{{R"("充填弹", { 110, 100 })"}, ""}, OF(hit.DamageRate), {110}},
      {{{R"("远距离弹", { 130, 100 })"}, ""}, OF(hit.DamageRate), {130}},
      {{{R"("重力弹", { 105, 100 })"}, "InitDir = { 0, 3, 0 }"}, OF(hit.DamageRate), {105}},
      {{{R"("多段命中", { 1, 3 })"}, "ThroughType = 1"}, OF(hit.DamageRate), {100, 80, 60}},
      {{{R"("多段命中", { 1, 2 })", R"("缓和衰减", { 5 })"}, "ThroughType = 1"},
       OF(hit.DamageRate),
       {100, 95}},
      // The second missile inherits the bonus of the first.
      {{{R"("伤害加强", { 50 })", R"("发射子飞行道具", { 4, 1, 990001 })"}, ""},
       OF(hit.DamageRate),
       {50, 50}},
#undef OF
  };
  std::vector<HitInfo> hits;
  notedHits = &hits;
  WriteCases(cases, {"HitSkillEffect = do Note() end"});
  // The skill row above calls Note by this name for every hit, in place of the default that takes
  // health.
  Book<SkillContext>().Add<NoteHit>("Note");
  BeginPlain();
  SpawnDummy({0, 400});
  for (int id = kMissile; const auto& one : cases) {
    hits.clear();
    Fire(Ahead(id++));
    EXPECT_TRUE(FlyOut());
    std::vector<double> got;
    for (const HitInfo& hit : hits) got.push_back(one.of(hit));
    // Pointwise also compares the lengths, so a missing or an extra hit fails the case.
    EXPECT_THAT(got, testing::Pointwise(testing::DoubleNear(0.01), one.expected))
        << Tell(one.missile);
  }
}

TEST_F(MissileBehaviourTest, TheTerrainEndsPassesOrTurnsAMissile) {
  WriteMissiles({"", "ThroughType = 3", "SpecialFuncIds = { 901 }",
                 "SpecialFuncIds = { 902 }, ThroughType = 2"},
                {R"(special("跳弹", { 1, 25 }))", R"(special("连锁弹"))"});
  BeginPlain();
  std::vector<Ref<clsMissile>> fired;
  for (int id = kMissile; id < kMissile + 4; ++id) {
    Shot down = Ahead(id);
    // Thirty degrees down makes the drop half of the way flown: ten frames of 30 are 300, which
    // gives the 150 below.
    down.RadianY = -Const::PI / 6;
    fired.push_back(Fire(down));
  }
  Frames(10);  // 150 down, from a height of 100
  // The Ref turns false when its missile has ended, here on the ground.
  EXPECT_FALSE(fired[0]);
  EXPECT_NEAR(FromHero(*fired[1]).y, -50, 0.1);
  // The ricochet mirrors the path at the ground, so -50 becomes 50. Its parameter 25 is added to
  // 100 for the jump bonus of 125.
  EXPECT_NEAR(FromHero(*fired[2]).y, 50, 0.1);
  EXPECT_EQ(fired[2]->bonus.jump, 125);
  EXPECT_FALSE(fired[3]) << "a chain has nobody to go on from";
}

// Special 902 has priority 1 and wins with 110. Without it 901, of priority 2, gives 120, and
// without both the one that states no priority gives 130, so that one ranks last.
TEST_F(MissileBehaviourTest, OfOneNameOnlyTheLowestPriorityRunsUnlessItIsSwitchedOff) {
  WriteMissiles(
      {"SpecialFuncIds = { 901, 902, 903 }"},
      {R"(special("伤害加强", { 120 }) + { Priority = 2 })",
       R"(special("伤害加强", { 110 }) + { Priority = 1 })", R"(special("伤害加强", { 130 }))"});
  BeginPlain();
  const auto bonusWithout = [&](std::vector<int> ids) {
    Shot shot = Ahead();
    // Maps a missile id to the specials switched off for it; the tables themselves stay as they
    // are.
    shot.UnActiveSpecialInfo =
        std::make_shared<UnActiveSpecials>(UnActiveSpecials{{kMissile, ids}});
    const Ref<clsMissile> missile = Fire(shot);
    Frames();
    return missile->bonus.plain;
  };
  EXPECT_EQ(bonusWithout({}), 110);
  EXPECT_EQ(bonusWithout({902}), 120);
  EXPECT_EQ(bonusWithout({901, 902}), 130);
}

TEST_F(MissileBehaviourTest, BehavioursOfTheCreationHidePlaceAndLengthen) {
  WriteMissiles({"SpecialFuncIds = { 901 }", "SpecialFuncIds = { 902 }", "SpecialFuncIds = { 903 }",
                 "SpecialFuncIds = { 904 }, InitDir = { 90, 0, 0 }"},
                {R"(special("不可见"))", R"(special("仅主角可见"))",
                 R"(special("生存时间增长", { 1, 150, 200 }))",
                 R"(special("自身位置范围随机出生", { 300 }))"});
  BeginPlain();
  clsMonster& other = SpawnDummy({900, 0});
  const auto shows = [&](int Id, clsBaseFighter& shooter) {
    const Ref<clsMissile> missile = Fire({.Id = Id, .StartPos = {500, 100, 500}}, shooter);
    Frames();
    return missile->body.GetEffect()->IsVisible();
  };
  EXPECT_FALSE(shows(kMissile, Hero()));
  EXPECT_TRUE(shows(kMissile + 1, Hero()));
  EXPECT_FALSE(shows(kMissile + 1, other));
  // Once the hero owns the other fighter, its missiles count as his and are shown.
  other.SetOwner(Hero().GetObjUid());
  EXPECT_TRUE(shows(kMissile + 1, other));

  // The row's life is 2000. Serial 1 gets 150 percent, serial 2 gets 200, and serial 5, beyond the
  // end of the list, keeps the last value.
  for (const auto& [serial, life] : {std::pair{0, 2000}, {1, 3000}, {2, 4000}, {5, 4000}}) {
    EXPECT_EQ(Fire({.Id = kMissile + 2, .MissileSerialNum = serial})->GetCurTotalLife(), life);
  }

  const Ref<clsMissile> placed = Fire({.Id = kMissile + 3, .RadianX = 1});
  // The place is random, so just its distance from the hero is bounded. The direction is exact:
  // InitDir turns it to the side, and the shot's own RadianX of 1 has no effect.
  EXPECT_THAT(FromHero(*placed), LiesAt(Vec3(), 300));
  EXPECT_THAT(placed->flight.GetDir(), LiesAt(Vec3{1, 0, 0}));
}

// Special 903 would keep the first missile from striking. A plain missile ends at its first
// strike, so both dummies losing 1 means that each missile struck and 903 was held back.
TEST_F(MissileBehaviourTest, HomingFindsATargetAndHoldsBackTheBehavioursAfterIt) {
  WriteMissiles({"SpecialFuncIds = { 903, 901 }", "SpecialFuncIds = { 902 }"},
                {R"(special("制导", { 0, 20, 60 }))",
                 R"(special("制导范围内随机目标", { 500, 0, 30 }))", R"(special("失去攻击判定"))"});
  BeginPlain();
  clsMonster &behind = SpawnDummy({0, -400}), &aside = SpawnDummy({500, 600});
  Fire();
  Fire({.Id = kMissile + 1, .StartPos = Ahead().StartPos, .RadianX = 2, .SkillId = kSkill});
  ASSERT_TRUE(FlyOut());
  EXPECT_EQ(Lost(aside), 1);
  EXPECT_EQ(Lost(behind), 1);
}

TEST_F(MissileBehaviourTest, ABurstLeavesItsBuffOnTheFighterThatWasStruck) {
  constexpr int kStun = 10033;
  WriteMissiles({"SpecialFuncIds = { 901 }"}, {R"(special("给目标附加BUFF", { 10033 }))"});
  BeginPlain();
  // Both stand in the line of fire; the missile ends on the nearer one, so the other must stay
  // without the buff.
  clsMonster &struck = SpawnDummy({0, 300}), &spared = SpawnDummy({0, 600});
  Fire();
  ASSERT_TRUE(FlyOut());
  EXPECT_TRUE(struck.HasBuff(kStun));
  EXPECT_FALSE(spared.HasBuff(kStun));
}

// Each special refers to one id that no table has, at a different position of its parameters.
// There is one message for each, and none for 72012, which exists.
TEST_F(MissileBehaviourTest, TheTableCheckFollowsTheIdsAmongTheParameters) {
  WriteMissiles({}, {R"(special("发射子飞行道具", { 3, 0, 880001 }))",
                     R"(special("给目标附加BUFF", { 880002 }))",
                     R"(special("范围扩大", { 150, 72012, 880003 }))"});
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre(HasSubstr("880001"), HasSubstr("880002"), HasSubstr("880003")));
}

TEST_F(MissileBehaviourTest, AFollowUpComesOnceAndOnlyFromAGun) {
  WriteMissiles({"LifeTime = 100, SpecialFuncIds = { 901 }"}, {R"(special("连击", { 100, 0.3 }))"});
  BeginPlain();
  for (const Name weapon : {WEAPON_TYPE::MELEE, WEAPON_TYPE::RANGE}) {
    Hero().SetWeaponType(weapon);
    Fire();
    Frames(7);
    EXPECT_THAT(Flying(), IsEmpty());
    // The missile has ended after its 100 ms, but its bullet lives on while the follow-up of 0.3
    // seconds is due, even for a melee weapon that will get none.
    EXPECT_EQ(CurBattle()->GetBulletMap().Count(), 1u);
    Frames(3);
    EXPECT_EQ(Flying().size(), weapon == WEAPON_TYPE::RANGE ? 1u : 0u);
    // The follow-up has the same special, yet nothing comes after it and the bullet goes too.
    Frames(6);
    EXPECT_EQ(CurBattle()->GetBulletMap().Count(), 0u);
  }
}

TEST_F(MissileBehaviourTest, AFollowUpWaitsWhileTheBattleRests) {
  WriteMissiles({"LifeTime = 100, SpecialFuncIds = { 901 }"}, {R"(special("连击", { 100, 0.3 }))"});
  BeginPlain();
  Hero().SetWeaponType(WEAPON_TYPE::RANGE);
  Fire();
  CurBattle()->loop.Pause(true);
  // Without the pause the missile and its follow-up would both be over after 16 frames, so one
  // still in flight after 20 shows that time stood still.
  Frames(20);
  EXPECT_EQ(Flying().size(), 1u);
  CurBattle()->loop.Pause(false);
}

}  // namespace

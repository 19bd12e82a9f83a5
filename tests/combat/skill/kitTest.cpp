#include "combat/buff/buffMgr.h"
#include "combat/camp.h"
#include "combat/skill/skillFixture.h"

using KitTest = SkillTest;

TEST_F(KitTest, FourPressesStrikeFourTimesAndGiveEnergy) {
  clsPlayer& hero = BeginPlain();
  Give(hero, {{"OpTimeRe", 0}});
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"NotHitBack", true}});
  for (const int step : {1001, 1002, 1003, 1004}) {
    const double before = dummy.GetHp();
    dummy.SetPosition(hero.GetPosition() + Vec3{0, 0, 200});
    hero.SetRotationY(Const::PI);
    ASSERT_EQ(Press(BaseSkill), Result::Cast);
    EXPECT_EQ(CastLast(), step);
    EXPECT_EQ(Press(BaseSkill), Result::NotNow);
    AwaitRecovery();
    EXPECT_LT(dummy.GetHp(), before) << step;
  }
  EXPECT_EQ(hero.GetOp(), 12);
  AwaitEnd();
  Press(BaseSkill);
  EXPECT_EQ(CastLast(), 1001);
}

TEST_F(KitTest, EachSkillDoesItsWorkAndCoolsDown) {
  clsPlayer& hero = BeginPlain();
  EXPECT_EQ(Press(FinalSkill), Result::NotNow);
  Frames(2);
  EXPECT_TRUE(Shows("能量不足"));

  Give(hero, {{"Op", 60}, {"OpTimeRe", 0}, {"Hp", 1000}});
  for (const SkillSlot slot : {FirstSkill, SecondSkill, FinalSkill}) {
    const clsMonster& dummy = SpawnDummy({0, 250});
    hero.SetRotationY(Const::PI);
    ASSERT_EQ(Press(slot), Result::Cast);
    AwaitEnd();
    EXPECT_LT(dummy.GetHp(), 100000) << CastLast();
    EXPECT_TRUE(CoolDowns().IsInCoolDown(CastLast()));
  }
  EXPECT_EQ(hero.GetOp(), 0);  // the last one takes all

  ASSERT_EQ(Press(ThirdSkill), Result::Cast);
  EXPECT_GE(hero.GetHp(), 16000);
}

TEST_F(KitTest, AChainOfStrikesBeginsAgainOnlyAfterItsCooldown) {
  clsPlayer& hero = BeginPlain();
  for (const auto& [character, slot, first] : {std::tuple{35012, ThirdSkill, 1207},
                                               {35001, FirstSkill, 2005},
                                               {35023, FirstSkill, 9505}}) {
    hero.SetUseMid(character);
    int chains = 0;
    for (int frame = 0; frame < 15 * Const::FPS; ++frame) {
      chains += Press(slot) == Result::Cast && CastLast() == first;
      Frames();
    }
    EXPECT_EQ(chains, 2) << character;
  }
}

TEST_F(KitTest, ASecondShotMayWaitThreeSeconds) {
  clsPlayer& hero = BeginPlain();
  hero.SetUseMid(35011);
  const auto shoots = [&] { return Press(ThirdSkill) == Result::Cast ? CastLast() : 0; };
  EXPECT_EQ(shoots(), 1108);
  AwaitEnd();
  ASSERT_EQ(Press(FirstSkill), Result::Cast);
  AwaitEnd();
  EXPECT_EQ(shoots(), 1109);
  AwaitEnd();
  EXPECT_EQ(shoots(), 0);
  Frames(12 * Const::FPS);
  EXPECT_EQ(shoots(), 1108);
  Frames(4 * Const::FPS);
  EXPECT_EQ(shoots(), 0);
}

TEST_F(KitTest, WhomAFinalSkillKillsBurstsOnTheSpot) {
  clsPlayer& hero = BeginPlain();
  Give(hero, {{"Op", 60}});
  clsMonster& dummy = SpawnDummy({0, 250});
  dummy.SetHp(1);
  hero.SetRotationY(Const::PI);
  ASSERT_EQ(Press(FinalSkill), Result::Cast);
  for (int frame = 0; frame < Const::FPS && !dummy.IsDead(); ++frame) Frames();
  EXPECT_TRUE(dummy.IsDead());
  EXPECT_FALSE(dummy.IsVisible());
}

TEST_F(KitTest, AComboFollowsWhomItsBlowsPush) {
  for (const int character : {35004, 35006, 35007}) {
    clsPlayer& hero = BeginPlain();
    hero.SetUseMid(character);
    const clsMonster& dummy = SpawnDummy({0, 200});
    hero.SetRotationY(Const::PI);
    for (int blow = 1; blow <= 3; ++blow) {
      const double before = dummy.GetHp();
      ASSERT_EQ(Press(BaseSkill), Result::Cast);
      AwaitRecovery();
      EXPECT_LT(dummy.GetHp(), before) << character << " blow " << blow;
    }
  }
}

TEST_F(KitTest, ADodgeCutsAnAttackAndFollowsTheJoystick) {
  clsPlayer& hero = BeginPlain();
  const Vec3 start = hero.GetPosition();
  Press(BaseSkill);
  hero.SetMoveCmd(Const::PI_2);
  ASSERT_EQ(Press(Blink), Result::Cast);
  hero.SetMoveCmd({});
  Frames(3);
  EXPECT_TRUE(hero.immunity.m_RushNoHurt);
  AwaitEnd();
  EXPECT_NEAR(hero.GetPosition().x - start.x, 500, 30);
}

TEST_F(KitTest, WhoeverHasSavedEnergyStrikesHarderWithIt) {
  clsPlayer& hero = BeginPlain();
  std::vector<double> losses;
  for (const double energy : {50, 100}) {
    clsMonster& dummy = SpawnDummy({0, 250});
    hero.SetRotationY(Const::PI);
    Give(hero, {{"Op", energy}, {"OpTimeRe", 0}});
    CoolDowns().RemoveCoolDown(1008);
    ASSERT_EQ(Press(FinalSkill), Result::Cast);
    ASSERT_TRUE(FramesUntil([&] { return dummy.GetHp() < 100000; }));
    losses.push_back(100000 - dummy.GetHp());
    EXPECT_EQ(dummy.GetState() == ActState::Stun, energy == 100);
    AwaitEnd();
    dummy.DoDead();
  }
  EXPECT_NEAR(losses[1] / losses[0], 9.0 / 4, 0.1);
}

TEST_F(KitTest, AKillReadiesASkill) {
  clsPlayer& hero = BeginPlain();
  const Camps& camps = campMgr().CAMP;
  for (const auto& [hp, camp] :
       {std::pair(100000, camps.MONSTER), {1, camps.MONSTER_D}, {1, camps.MONSTER}}) {
    hero.SetUseMid(35023);
    CoolDowns().RemoveCoolDown(9507);
    const Ref<clsMonster> dummy = &SpawnDummy({0, 300});  // it may be gone in the end
    dummy->SetHp(hp);
    dummy->SetCamp(camp);
    hero.SetRotationY(Const::PI);
    ASSERT_EQ(Press(ThirdSkill), Result::Cast);
    Frames(7 * Const::FPS);
    EXPECT_EQ(!dummy || dummy->GetHp() <= 0, hp == 1);
    EXPECT_EQ(CoolDowns().IsInCoolDown(9507), hp > 1 || camp != camps.MONSTER)
        << "a crate is no kill";
    if (hp > 1) dummy->DoDead();
  }

  // The weakest dies, whatever else is near, and all charges are back.
  hero.SetUseMid(35006);
  Give(hero, {{"Op", 60}});
  clsMonster& strong = SpawnDummy({100, 250});
  clsMonster& weak = SpawnDummy({-100, 250});
  clsMonster& barrel = SpawnDummy({0, 250});
  barrel.SetCamp(campMgr().CAMP.MONSTER_D);
  barrel.SetHp(1);
  weak.SetHp(2);
  const auto spend = [&](int charges) {  // of three, as a legendary piece gives one more
    while (charges-- > 0) {
      CoolDowns().SkillCoolDown(6005, {CoolDownType::CHARGE_CD, 10, 3}, "FirstSkillBtn");
    }
  };
  hero.GetBuffMgr().AddBuff(906, {});
  spend(3);
  ASSERT_TRUE(CoolDowns().IsInCoolDown(6005));
  hero.SetRotationY(Const::PI);
  ASSERT_EQ(Press(FinalSkill), Result::Cast);
  AwaitEnd();
  EXPECT_EQ(strong.GetHp(), 100000);
  EXPECT_EQ(weak.GetHp(), 0);
  EXPECT_EQ(barrel.GetHp(), 1);
  spend(2);
  EXPECT_FALSE(CoolDowns().IsInCoolDown(6005));
}

TEST_F(KitTest, PlainBlowsGatherForceForOneThatHits) {
  clsPlayer& hero = BeginPlain();
  hero.SetId(35007);
  hero.SetUseMid(35007);
  const auto force = [&] {
    return Run("设置伤害倍率(获取buff值(Attacker, 73012))", hero, hero).BoxFactor;
  };
  clsMonster& dummy = SpawnDummy({0, 150});
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  for (int blow = 1; blow <= 5; ++blow) {
    hero.SetRotationY(Const::PI);
    ASSERT_EQ(Press(BaseSkill), Result::Cast);
    AwaitRecovery();
    EXPECT_EQ(force(), 10 * blow);
  }
  dummy.DoDead();
  for (const int left : {50, 0}) {
    ASSERT_EQ(Press(SecondSkill), Result::Cast);
    AwaitEnd();
    EXPECT_EQ(force(), left);
    CoolDowns().RemoveCoolDown(9007);
    SpawnDummy();
  }
}

TEST_F(KitTest, AWheelTurnsOnWhileItStrikesAndEndsWithItsSecondStep) {
  clsPlayer& hero = BeginPlain();
  hero.SetUseMid(35016);
  const auto turns = [&] {
    int most = 0;
    while (hero.GetState() == ActState::Skill && CastLast() == 1307) {
      most = std::max(most, hero.GetActionComp().GetLoopUpdateFrame());
      Frames();
    }
    return most;
  };
  ASSERT_EQ(Press(SecondSkill), Result::Cast);
  EXPECT_LE(turns(), 2);  // the second has not begun
  AwaitEnd();
  CoolDowns().RemoveCoolDown(1307);
  Give(SpawnDummy({0, 150}), {{"NotHitBack", true}});
  ASSERT_EQ(Press(SecondSkill), Result::Cast);
  Frames(5);
  hero.casting.m_NextSkill = SecondSkill;
  EXPECT_GE(turns(), 4);
  EXPECT_EQ(CastLast(), 1308);
}

TEST_F(KitTest, WhelpsGiveTheirLivesForTheDragon) {
  constexpr int kWhelp = 76001, kDragon = 76002;
  clsPlayer& hero = BeginPlain();
  hero.SetUseMid(35021);
  Give(hero, {{"Op", 60}, {"Hp", 10000}});
  const auto near = [](int id) {
    int count = 0;
    roster().ForNear(Hero().GetPosition(), 2000, [&](const clsBaseFighter& other) {
      count += other.GetId() == id && !other.IsDead();
    });
    return count;
  };
  ASSERT_EQ(Press(FirstSkill), Result::Cast);
  AwaitEnd();
  ASSERT_EQ(near(kWhelp), 2);

  // Her roar draws whoever fights them.
  clsMonster& foe = SpawnDummy({0, 300});
  clsHatredMgr& threat = foe.GetAiMgr()->threat;
  roster().ForNear(hero.GetPosition(), 2000, [&](clsBaseFighter& other) {
    if (other.GetId() == kWhelp) threat.AddHatredValue(other, 1000);
  });
  ASSERT_EQ(threat.GetTarget()->GetId(), kWhelp);
  ASSERT_EQ(Press(SecondSkill), Result::Cast);
  AwaitEnd();
  EXPECT_EQ(threat.GetTarget(), &hero);

  ASSERT_EQ(Press(FinalSkill), Result::Cast);
  EXPECT_GE(hero.GetHp(), 10000 + 2 * 8000);
  AwaitEnd();
  Frames(30);
  EXPECT_EQ(near(kWhelp), 0);
  EXPECT_EQ(near(kDragon), 1);
}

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
  EXPECT_EQ(hero.GetOp(), 10);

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

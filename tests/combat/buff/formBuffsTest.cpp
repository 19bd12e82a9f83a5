/*
 * Puts single buffs on a hero or a dummy and checks how shape, incoming blows, shields and
 * movement change while they last. Where an effect should end, the test also removes the buff or
 * waits it out.
 */
#include "combat/buff/buffFixture.h"

namespace {

// The package's buffs that change how a fighter looks and answers.
using FormBuffsTest = BuffTest;

TEST_F(FormBuffsTest, TheSecondFormChangesOnlyTheShapeThatHasOne) {
  clsPlayer& hero = BeginPlain();
  const int own = hero.GetShapeId();
  Add(hero, 1480);
  EXPECT_EQ(hero.GetShapeId(), own);
  Del(hero, 1480);

  hero.ResetModelShow(1022);
  WaitForModel(hero);
  Add(hero, 1480);
  EXPECT_EQ(hero.GetShapeId(), 1023);
  WaitForModel(hero);
  Del(hero, 1480);
  // Ending the form leads back to the hero's own shape, not to the 1022 set above.
  EXPECT_EQ(hero.GetShapeId(), own);
}

TEST_F(FormBuffsTest, AParriedBlowIsAnswered) {
  clsPlayer& hero = BeginPlain();
  clsMonster& foe = SpawnDummy();
  Add(hero, 1521);
  Run("减生命()", foe, hero);
  EXPECT_THAT(Numbers(), ElementsAre(HasSubstr("parry")));
  // The answer isn't immediate, so it gets up to 60 frames to land.
  EXPECT_TRUE(FramesUntil([&] { return foe.GetHp() < foe.GetMaxHp(); }, 60));
}

TEST_F(FormBuffsTest, ASkinOfStoneTakesTheFirstBlow) {
  clsPlayer& hero = BeginPlain();
  clsMonster& statue = SpawnDummy();
  Add(statue, 79133);
  Run("减生命()", hero, statue);
  EXPECT_EQ(statue.GetHp(), statue.GetMaxHp());
  EXPECT_THAT(Numbers(), ElementsAre("immune"));
  Run("减生命()", hero, statue);
  EXPECT_LT(statue.GetHp(), statue.GetMaxHp());
}

TEST_F(FormBuffsTest, WhoShinesLikeGoldLosesAsMuchByALightBlowAsByAHeavyOne) {
  clsPlayer& hero = BeginPlain();
  clsMonster& guard = SpawnDummy();
  Add(guard, 79134);
  Add(guard, 1060);
  const auto lostBy = [&](const std::string& blow) {
    const double before = guard.GetHp();
    Run(blow, hero, guard);
    return before - guard.GetHp();
  };
  for (const char* const blow : {"减生命(-90)", "减生命(900)"}) {
    // With 1060 on, either blow costs 4% of full health; without it, the light one does less than
    // a tenth of the heavy one.
    EXPECT_EQ(lostBy(blow), guard.GetMaxHp() / 25);
  }
  Del(guard, 1060);
  EXPECT_LT(lostBy("减生命(-90)"), lostBy("减生命(900)") / 10);
}

TEST_F(FormBuffsTest, AShieldComesWithOneStepOfOneSkill) {
  BeginPlain();
  clsMonster& monster = SpawnDummy();
  Add(monster, 70002, {.Param1 = "Skill"_n, .Param2 = 282, .Param3 = 1});
  // Wrong skill, wrong step, then the right pair. The check before each call shows that the calls
  // so far gave no shield.
  for (const auto& [skill, step] : {std::pair{281, 1}, {282, 2}, {282, 1}}) {
    EXPECT_FALSE(monster.HasBuff(10001));
    monster.GetBuffDataMgr().OnProcessSkill(skill, step);
  }
  EXPECT_EQ(Held(monster), "70002 10001");
}

TEST_F(FormBuffsTest, TheRootHoldsOnceThoughBothSidesSetIt) {
  clsPlayer& hero = BeginPlain();
  Add(hero, 2016, {.Life = 1});
  EXPECT_TRUE(hero.limit.IsOn("LimitMove"));
  Seconds(1.1);
  // A limit set twice but lifted once would still be on here.
  EXPECT_FALSE(hero.limit.IsOn("LimitMove"));
}

}  // namespace

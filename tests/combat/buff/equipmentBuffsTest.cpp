/*
 * Puts trigger buffs on a fighter and checks which further buffs, levels and attribute bonuses
 * come of them as blows land, time passes, the stage type is applied or the wearer dies. The
 * helpers lean on Hero(), so a test calls BeginPlain or BeginDuel before it uses them.
 * Expectations read Held, the list of buff ids on a fighter, or LevelOf, where 0 stands for a buff
 * that is absent.
 */
#include "combat/buff/buffFixture.h"
#include "combat/skill/combatMgr.h"
#include "core/text.h"

namespace {

// The package's triggers, with the bonuses and marks that they give.
class EquipmentBuffsTest : public BuffTest {
 protected:
  // The wearer is its own caster, and the level travels in Param2, from where it reaches the
  // bonus.
  static void Wear(clsBaseFighter& wearer, int trigger, int level = 1) {
    Add(wearer, trigger,
        {.CasterFid = wearer.GetObjUid(), .Param1 = "GalaxySkill"_n, .Param2 = level});
  }
  static int LevelOf(int BuffId) {
    const clsBuffObj* const buff = Hero().GetBuffMgr().GetBuffById(BuffId);
    return buff ? buff->GetLevel() : 0;
  }
  // So often that whatever has a chance comes about.
  static void LandManyHits(clsBaseFighter& target) {
    // A fresh HitInfo for each pass keeps the outcome of one hit out of the next.
    for (int i = 0; i < 300; ++i) {
      HitInfo hit;
      Hero().passives.DoSkillOnLocalAttack(target, SkillInfo::kTable.At(1001), hit);
    }
  }
  static void TakeManyHits(clsBaseFighter& attacker) {
    for (int i = 0; i < 30; ++i) Run("减生命()", attacker, Hero());
  }
  void BeginDuel() {
    Write("stage/stage_cfg", R"(ChapterStageCfg = {}, BaseStageCfg = {
      [100] = { Name = "own", SrcIds = { 100 }, StageType = 10, TimeLimit = 90 } })");
    Begin();
  }
};

TEST_F(EquipmentBuffsTest, ATriggerHandsItsLevelToTheBonus) {
  BeginPlain();
  // The bonus needn't rise with each level: 2 and 3 both give 25.
  for (const auto& [level, percent] : {std::pair{1, 20}, {2, 25}, {3, 25}, {16, 60}}) {
    Wear(Hero(), 81002, level);
    EXPECT_EQ(Hero().GetByName("FlyHitComboDelta"), percent) << level;
    // Takes off the bonus but not the trigger, so that the next round has to bring 802 anew at its
    // own level.
    Del(Hero(), 802);
  }

  clsMonster& monster = SpawnDummy();
  Wear(monster, 81002);
  Wear(monster, 81005);
  EXPECT_EQ(Held(monster), "81002 81005 805") << "the first is only for players";
}

TEST_F(EquipmentBuffsTest, ARevivalBringsBackWhatWaitsForIt) {
  clsPlayer& hero = BeginPlain();
  for (const int trigger : {70006, 70019, 80001, 80002, 80025, 81003}) Wear(hero, trigger, 7);
  EXPECT_EQ(Held(hero), "70006 1083 70019 1082 80001 901 80002 80025 925 81003 803");
  hero.GetBuffMgr().OnStageType();
  // 1083 and 1082 have moved to the end: they were put on again, while the other bonuses kept
  // their places.
  EXPECT_EQ(Held(hero), "70006 70019 80001 901 80002 80025 925 81003 803 1083 1082");

  hero.DoDead();
  // Death takes 70019 along with the bonuses, which is why 1082 is missing after the revival.
  EXPECT_EQ(Held(hero), "70006 80001 80002 80025 81003");
  hero.RebornPlayer(false);
  EXPECT_EQ(Held(hero), "70006 80001 80002 80025 81003 1083 901 925 803");
  EXPECT_EQ(LevelOf(803), 7);
}

TEST_F(EquipmentBuffsTest, TheShieldComesAfterSevenSecondsWithoutHarm) {
  BeginPlain();
  // The blow comes before the trigger, and the waits then add up to 6.7 and 7.3 seconds, one on
  // each side of seven.
  Run("减生命()", SpawnDummy(), Hero());
  Wear(Hero(), 81006, 16);
  Seconds(6.7);
  EXPECT_EQ(LevelOf(10113), 0);
  Seconds(0.6);
  // The shield has a level of its own: a trigger of level 16 gives level 9.
  EXPECT_EQ(LevelOf(10113), 9);
  EXPECT_EQ(Hero().GetByName("AllDamageAddDelta"), 28);
}

TEST_F(EquipmentBuffsTest, StandingStillHealsEveryTwoSeconds) {
  Give(BeginPlain(), {{"MaxHp", 999}, {"Hp", 100}});
  Seconds(5);
  Wear(Hero(), 81009, 10);
  Seconds(1.9);
  // Each heal brings 70, about 7% of 999, so health goes 100, 170, 240. The first heal falls
  // within 1.9 seconds of wearing, the second within 2.5.
  EXPECT_EQ(Hero().GetHp(), 170);
  Seconds(0.6);
  EXPECT_EQ(Hero().GetHp(), 240);
  EXPECT_EQ(Held(Hero()), "81009 809 10115x2");
  EXPECT_EQ(LevelOf(10115), 4);
}

TEST_F(EquipmentBuffsTest, AnEvadedBlowRaisesTheDamage) {
  BeginPlain();
  clsMonster& foe = SpawnDummy();
  Wear(Hero(), 81011, 8);
  Seconds(1);
  EXPECT_EQ(LevelOf(10116), 0);

  Hero().immunity.m_RushNoHurt = true;
  Run("减生命()", foe, Hero());
  Seconds(0.2);
  EXPECT_EQ(LevelOf(10116), 5);
}

TEST_F(EquipmentBuffsTest, BlowsRaiseTheBulwarkOnceInSixteenSeconds) {
  BeginPlain();
  clsMonster& foe = SpawnDummy();
  Wear(Hero(), 81021, 16);
  TakeManyHits(Hero());
  EXPECT_EQ(LevelOf(821), 0) << "its own don't count";

  TakeManyHits(foe);
  // Must stop the test on failure, because the next line dereferences the buff.
  ASSERT_EQ(LevelOf(821), 16);
  EXPECT_NEAR(Hero().GetBuffMgr().GetBuffById(821)->args.AbsorbValue, 46000, 1000);
  EXPECT_EQ(Hero().GetByName("AllDamageAddDelta"), 35);
  EXPECT_TRUE(Hero().GetNoHitAct());

  // At 15 seconds thirty more blows raise nothing; at 16.5 the pause is over and they do.
  Seconds(15);
  TakeManyHits(foe);
  EXPECT_FALSE(Hero().HasBuff(821) || Hero().GetNoHitAct());
  Seconds(1.5);
  TakeManyHits(foe);
  EXPECT_TRUE(Hero().HasBuff(821));
}

TEST_F(EquipmentBuffsTest, SetsThatShareASkillEachGiveTheirOwnBuff) {
  BeginPlain();
  clsMonster& foe = SpawnDummy();
  for (const int trigger : {70003, 70004, 70008, 70010, 70013, 70014, 81103}) Wear(Hero(), trigger);
  LandManyHits(foe);
  for (const int given : {1084, 1085, 1070, 1072, 1076, 1077, 10160}) {
    EXPECT_TRUE(Hero().HasBuff(given)) << given;
  }
  EXPECT_EQ(Held(foe), "");
}

TEST_F(EquipmentBuffsTest, ASkillThatHitsSetOffGrowsWithItsTrigger) {
  BeginPlain();
  clsMonster& foe = SpawnDummy();
  const auto damageAt = [&](int level) {
    // The trigger isn't taken off between the two calls, so level 16 is worn over level 1.
    Wear(Hero(), 81014, level);
    Seconds(8.1);
    // Damage is counted from the health at this moment, so what the first call took doesn't add to
    // the second.
    const double before = foe.GetHp();
    LandManyHits(foe);
    return before - foe.GetHp();
  };
  const double first = damageAt(1);
  EXPECT_GT(first, 0);
  EXPECT_GT(damageAt(16), 2 * first);
  EXPECT_EQ(Held(foe), "10114") << "it slows";
}

TEST_F(EquipmentBuffsTest, TheDefendingGodBodyGivesOnlyTheHeroAButton) {
  BeginPlain();
  Wear(SpawnDummy(), 81101);
  EXPECT_THAT(Hero().casting.m_ExSkillData, IsEmpty());
  Wear(Hero(), 81101);
  ASSERT_EQ(Hero().casting.m_ExSkillData.size(), 1u);
  EXPECT_EQ(Hero().casting.m_ExSkillData[0].SkillId, 10728);

  clsMonster& foe = SpawnDummy();
  // Each call deals a real blow and compares health around it, so it shows protection only at that
  // instant.
  const auto isHurt = [&] {
    const double before = Hero().GetHp();
    Run("减生命()", foe, Hero());
    return Hero().GetHp() < before;
  };
  EXPECT_TRUE(isHurt());
  CombatMgr::CastExtraSkill(Hero(), 10728);
  Frames(2);
  EXPECT_FALSE(isHurt());
  Seconds(3);
  EXPECT_TRUE(isHurt());
}

TEST_F(EquipmentBuffsTest, TheMarkHastensEnergyWhicheverComesFirst) {
  clsPlayer& hero = BeginPlain();
  Add(hero, 10028);
  Add(hero, 904);
  EXPECT_EQ(Held(hero), "904 10108");

  Del(hero, 10108);
  // Now 904 is there first, and 10028 arrives by way of 10111, within the 1.1 seconds.
  Add(hero, 10111);
  Seconds(1.1);
  EXPECT_EQ(Held(hero), "904 10108");
}

TEST_F(EquipmentBuffsTest, ADuelKnowsLegendsButNoGalaxies) {
  BeginDuel();
  for (const int trigger : {80025, 81002, 81005}) Wear(Hero(), trigger);
  EXPECT_TRUE(Hero().HasBuff(925));
  EXPECT_FALSE(Hero().HasBuff(802) || Hero().HasBuff(805));
}

TEST_F(EquipmentBuffsTest, InADuelACompanionsHealthFollowsItsOwnersLevel) {
  LogIn();
  const int level = UserMgr().Hero()->GetLevel();
  // The hero's own level stands as a text key and the next one as a number. At level 30 that is
  // ["30"] = 2003 and [31] = 2004, so 2003 is the section to expect.
  Write("arena_cfg", text::Format(R"(ConstInfo = { 竞技场常量 = {
    BuffSection = { [0] = 2006, ["%d"] = 2003, [%d] = 2004 } } })",
                                  {level, level + 1}));
  setting().UpdateAllSetting();
  BeginDuel();
  const auto companions = ObjsOf(ObjKind::Mercenary);
  // Companions of other owners may be on the stage too, so the hero's is picked by its owner's id.
  const auto own = std::ranges::find(companions, Hero().GetObjUid(), [](clsSceneObj* object) {
    return AsFighter(object)->GetOwner();
  });
  ASSERT_NE(own, companions.end());
  const clsBaseFighter& companion = *AsFighter(*own);
  EXPECT_EQ(Held(companion), "1020 2003");
  EXPECT_EQ(companion.GetHp(), companion.GetMaxHp());
}

}  // namespace

/*
 * Checks to the digit what a hit takes from or gives to a fighter's health. Some tests call the
 * arithmetic directly; the others hand a line of effect functions to Run, which plays them as a
 * hit phase, and then read the returned record or the health that is left. Skill and damage rows
 * are written before BeginPlain starts the fight and sets the hero's attack of 1000, from which
 * many of the expected values follow. Health, levels and immunities carry over from strike to
 * strike within a test.
 */
#include "combat/hit/damage.h"

#include "combat/hit/elementDamage.h"
#include "combat/hit/hitFixture.h"
#include "combat/skill/funcs/damageFuncs.h"

// The percentages compound as bonuses: 1.2 * 1.3 = 1.56, hence 56 and not 50. A zero leaves the
// product alone, and an empty list gives no bonus.
TEST(DamageMath, PercentsOfAListMultiply) {
  EXPECT_EQ(CombinePercents(std::vector{20.0, 30.0}), 56);
  EXPECT_EQ(CombinePercents(std::vector{0.0, 50.0}), 50);
  EXPECT_EQ(CombinePercents({}), 0);
}

// A gap below zero takes the nearest step at or above it, so -20 gets the percent of -10 and -9
// that of -5. A gap above zero takes the nearest step at or below it, so 9 gets that of 5. The
// step at 0 counts for an exact tie alone, which is why -4 and 3 get nothing, and so does 12, past
// the last step.
TEST(DamageMath, LevelsSuppressInSteps) {
  const std::vector differences{-10, -5, 0, 5, 10};
  const LevelSuppression steps(differences, std::vector<double>{1, 2, 3, 4, 100});
  const std::pair<int, double> cases[] = {{-20, 1}, {-10, 1}, {-9, 2}, {-5, 2}, {-4, 0}, {-1, 0},
                                          {0, 3},   {3, 0},   {5, 4},  {9, 4},  {12, 0}};
  for (const auto& [gap, percent] : cases) EXPECT_EQ(steps.PercentAt(gap), percent) << gap;
  EXPECT_EQ(LevelSuppression(differences, std::vector<double>{1, 2}).PercentAt(-10), 0);
  EXPECT_EQ(LevelSuppression::Apply(101, -50), 51);
  EXPECT_EQ(LevelSuppression::Apply(1, -500), 1);
}

using DamageTest = HitTest;

TEST_F(DamageTest, TheFormulaComesOutToTheDigit) {
  struct Case {
    double damage;
    int type;
    Table attacker, target;
    // The first argument is a percentage more, the second one less, the third an added chance and
    // the fifth an added factor of a critical hit. So "{ 20, 30 }, 50" gives 1000 * 1.56 * 0.5 =
    // 780, and "25" joins the two attribute bonuses: 1 + 0.25 + 0.5 + 0.25 = 2.
    const char* arguments = "";
  };
  const Table armour{{"DefRate", 0.5}, {"MagDefRate", 0.25}, {"AllDamageReduce", 0.75}};
  // Defence comes off first, then AllDamageReduce, then the result is rounded: 600 * 0.75 * 0.25 =
  // 112.5 gives 113. Type 3 compares the attacks before defence, so a tie gives 125 though magic
  // would do more. PscPene is subtracted from the defence, down to zero at most, and
  // CritFactorResist cannot bring the factor below 1.2. Type 5 drops the fraction: 10 percent of
  // 999 is 99.
  const Case cases[] = {
      {1000, 1},
      {600, 2},
      {125, 1, {}, armour},
      {113, 2, {}, armour},
      {125, 3, {{"MagAtk", 1000}}, armour},  // physical on a tie
      {375, 3, {{"MagAtk", 2000}}, armour},
      {500, 101, {}, armour},
      {250, 201, {}, armour},
      {1000, 301, {}, armour},
      {125, 401, {}, armour},
      {1, 6},
      {188, 1, {{"PscPene", 0.25}}, armour},
      {250, 1, {{"PscPene", 0.9}}, armour},
      {40, 4, {{"AllDamageAdd", 1}}, {{"DefRate", 0.5}}},
      {99, 5, {}, {{"MaxHp", 999}}},
      {1500, 1, {{"CritRate", 1}}},
      {600, 2, {{"CritRate", 1}}},
      {1200, 1, {{"CritRate", 1}}, {{"CritFactorResist", 0.75}}},
      {2000, 1, {}, {}, "0, 0, 100, 0, 50"},
      {2000, 1, {{"AllDamageAdd", 0.25}, {"MonsterDamage", 0.5}}, {}, "25"},
      {780, 1, {}, {}, "{ 20, 30 }, 50"},
      {1, 1, {}, {}, "0, 100"},
      {0, 1, {}, {{"DodgeRate", 1}}},
  };
  BeginPlain();
  for (int number = 0; const Case& each : cases) {
    clsMonster &attacker = SpawnDummy(), &target = SpawnDummy();
    Give(attacker, {{"Atk", 1000}, {"MagAtk", 600}, {"CritRate", 0}, {"MagCritRate", 0}});
    Give(attacker, each.attacker);
    Give(target, each.target);
    HitInfo hit;
    hit.HitDamageType = each.type;
    hit.BaseAttackDamage = 80;
    hit.TargetHpPecDamage = 10;
    hit = Run(std::string("减生命(") + each.arguments + ")", attacker, target, hit);
    EXPECT_EQ(hit.Damage, each.damage) << "case " << ++number;
    // Damage that lands is at least 1, so a zero here means a dodge, which also leaves the time of
    // the last damage unset.
    EXPECT_EQ(hit.IsMiss, each.damage == 0);
    EXPECT_EQ(target.health.m_LastDamagedTime == 0, hit.IsMiss);
  }
}

TEST_F(DamageTest, RowsLevelsAndPassiveSkillsChangeIt) {
  Write("damage_cfg/test", "Content = { [990] = { DamageType = 2, BoxFactor = 150 } }");
  WriteSkills({"UpgradeSkillId = 1001", "HitSkillEffect = do return 50 end",
               "HitSkillEffect = do if Attacker.MaxHp == 5000 then return -50 end end"});
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  Give(target, {{"MaxHp", 5000}, {"Hp", 5000}});
  const auto strike = [&] {
    return Run("减生命()", hero, target, Key({.DamageId = 990}), SkillInfo::kTable.At(kSkill));
  };
  hero.CombatSkillInfo.clear();
  EXPECT_EQ(strike().Damage, 900);
  hero.CombatSkillInfo[1001] = 3;
  EXPECT_EQ(strike().Damage, 910);

  // Both entries name the same skill, but just the one whose first flag is set counts, so the 50
  // percent is added once.
  hero.passives.SkillOnDoDamage = {{SkillInfo::kTable.Find(kSkill + 1), true, false, 1},
                                   {SkillInfo::kTable.Find(kSkill + 1), false, false, 1}};
  // A passive runs with its owner as Attacker, so the test for 5000 holds for the target: 910 *
  // 1.5 * 0.5 = 682.5, rounded to 683. OriginDamage stays as it was before the passives.
  target.passives.SkillOnTakeDamage = {{SkillInfo::kTable.Find(kSkill + 2), true, true, 1}};
  const HitInfo hit = strike();
  EXPECT_EQ(hit.Damage, 683);
  EXPECT_EQ(hit.OriginDamage, 910);
}

TEST_F(DamageTest, OnlyMonstersAreSuppressedAndOnlyAgainstPlayers) {
  clsPlayer& hero = BeginPlain();
  clsMonster &monster = SpawnDummy(), &other = SpawnDummy();
  monster.SetMissionLv(hero.GetMLevel() + 12);
  Give(monster, {{"Atk", 1000}});
  EXPECT_EQ(Run("减生命()", monster, hero).Damage, 1200);
  EXPECT_EQ(Run("减生命()", monster, other).Damage, 1000);
  EXPECT_EQ(Run("减生命()", hero, monster).Damage, 1000);
}

TEST_F(DamageTest, TheLaunchingHitHasNoBonusForTheAir) {
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  Give(hero, {{"FlyHitCombo", 0.5}});
  // The launch runs before the damage, yet the bonus is not given within the same phase. A frame
  // later the target counts as airborne: 1000 * 1.5.
  EXPECT_EQ(Run("浮空(30, 0, 30, 0); 减生命()", hero, target).Damage, 1000);
  Frames();
  EXPECT_EQ(Run("减生命()", hero, target).Damage, 1500);
}

TEST_F(DamageTest, TheInvulnerableAndThoseWhoDodgeTakeNothing) {
  WriteSkills({"", "IsIgnoreRushNoHurt = true"});
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  const auto loss = [&](const char* effect, const SkillInfo& skill) {
    const double before = target.GetHp();
    Run(effect, hero, target, {}, skill);
    return before - target.GetHp();
  };
  target.immunity.m_RushNoHurt = true;
  EXPECT_EQ(loss("减生命(); 扣除生命(5)", SkillInfo::kTable.At(kSkill)), 0);
  EXPECT_EQ(target.health.m_LastRushEvadeTime, host().time.NowMs());
  EXPECT_EQ(loss("减生命(); 扣除生命(5)", SkillInfo::kTable.At(kSkill + 1)), 1005);
  EXPECT_EQ(loss("扣除生命(10.2)", SkillInfo::None()), 11);
  // This goes last because it is not lifted again here. Unlike the rush dodge, it also stops the
  // skill that ignores such dodges.
  target.immunity.OnNoHurt();
  EXPECT_EQ(loss("减生命(); 扣除生命(5)", SkillInfo::kTable.At(kSkill + 1)), 0);
}

TEST_F(DamageTest, ASummonStrikesWithItsSummonersStrength) {
  clsPlayer& hero = BeginPlain();
  clsMonster &summon = SpawnDummy(), &target = SpawnDummy();
  EXPECT_EQ(Run("召唤者减生命()", summon, target).Damage, 0);
  EXPECT_EQ(Run("召唤者减生命()", hero, target).Damage, 0);
  summon.SetOwner(hero.GetObjUid());
  const HitInfo hit = Run("召唤者减生命()", summon, target);
  EXPECT_EQ(hit.Damage, 1000);
  EXPECT_EQ(hit.AttackerId, hero.GetObjUid());
}

TEST_F(DamageTest, TheOldestShieldTakesItFirstAndOnlyOnce) {
  clsPlayer& hero = BeginPlain();
  clsMonster& monster = SpawnDummy();
  Give(monster, {{"Atk", 120}});
  monster.SetMissionLv(hero.GetMLevel());
  Lines told;
  UserMgr().AddEvent("test", {"ShellBuffVal"},
                     [&](const Raised& event) { told.push_back(Line("", event.values)); });
  hero.shields.AddDamageAbsorb(1, 100);
  hero.shields.AddDamageAbsorb(2, 999);
  hero.shields.AddDamageAbsorb(3, 50);
  hero.shields.RemoveDamageAbsorb(2);

  // Shield 1 takes 100 of the first 120 and shield 3 the other 20, which leaves it 30. The second
  // blow uses those up and 90 come through; the third meets no shield. The floating numbers still
  // show the full 120.
  EXPECT_EQ(Run("减生命()", monster, hero).Damage, 0);
  EXPECT_EQ(Run("减生命()", monster, hero).Damage, 90);
  EXPECT_EQ(Run("减生命()", monster, hero).Damage, 120);
  EXPECT_THAT(told, ElementsAre(" 1 0", " 3 30", " 3 0"));
  EXPECT_THAT(Numbers(), ElementsAre("120", "120", "120"));
  EXPECT_EQ(hero.GetHp(), 100000 - 210);
}

TEST_F(DamageTest, HealsGoByTheHealersAttack) {
  clsPlayer& hero = BeginPlain();
  clsMonster& hurt = SpawnDummy();
  const auto gain = [&](const char* effect) {
    hurt.SetHp(1);
    Run(effect, hero, hurt);
    return hurt.GetHp() - 1;
  };
  EXPECT_EQ(gain("加生命(Hitter)"), 1000);
  EXPECT_EQ(gain("加生命(Hitter, 422, 50, 10.5, 1)"), 540 + 11 + 1000);
  // A negative percentage cannot turn the heal into a loss: the part from the attack stops at zero
  // and the flat 7 remains.
  EXPECT_EQ(gain("加生命(Hitter, 0, -300, 7)"), 7);
  EXPECT_EQ(gain("增加生命(1e9)"), 99999);
  Give(hero, {{"TreatEff", 0.5}});
  Give(hurt, {{"CurativeEff", 1}});
  EXPECT_EQ(gain("加生命(Hitter)"), 3000);
  EXPECT_FALSE(Run("加生命(Attacker)", hero, hurt).IsRecover);

  hero.strikes.m_IsDamageChangeHeal = true;
  // The healing bonuses set above would make this 3000, so they do not apply to damage that is
  // turned into healing.
  EXPECT_EQ(gain("减生命()"), 1000);
  hurt.SetHp(0);
  Run("增加生命(5)", hero, hurt);
  EXPECT_EQ(hurt.GetHp(), 0);
}

TEST_F(DamageTest, StolenLifeIsPaidOutTwiceASecond) {
  WriteSkills({"SkillType = 2, SuckBloodParam = { 20 }", "SuckBloodParam = { 500 }"});
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  const auto strike = [&](int id) { Run("减生命(0)", hero, target, {}, SkillInfo::kTable.At(id)); };
  hero.SetHp(1);
  strike(kSkill);
  strike(kSkill);
  Frames();
  EXPECT_EQ(hero.GetHp(), 1 + 132);

  // These two strikes wait for the next payout: ten frames are too few to reach it, twenty are
  // enough. What they stole is pooled and cut to the hero's attack of 1000.
  strike(kSkill + 1);
  strike(kSkill + 1);
  Frames(10);
  EXPECT_EQ(hero.GetHp(), 1 + 132);
  Frames(10);
  EXPECT_EQ(hero.GetHp(), 1 + 132 + 1000);  // no more than its attack

  hero.SetHp(1);
  hero.strikes.m_TargetListNum = 3;
  strike(kSkill);
  Frames(20);
  EXPECT_EQ(hero.GetHp(), 1 + 42);  // less from each of a crowd

  EXPECT_TRUE(target.battleState.IsInBattle());
  Seconds(7);
  EXPECT_FALSE(target.battleState.IsInBattle());
}

TEST_F(DamageTest, DamageByElementsIsAtLeastOne) {
  BeginPlain();
  clsMonster &attacker = SpawnDummy(), &target = SpawnDummy();
  Give(attacker, {{"MeleeAtk", 1000}});
  Give(target, {{"MeleeDefRate", 0.5}});
  HitInfo hit;
  hit.SkillHurtFactor = 2;
  hit.SkillBaseDamage = 400;
  hit.ArmourPiercingRate = 50;
  // 1000 * 2 + 400 = 2400 before defence. The piercing rate takes its share of the defence instead
  // of being subtracted from it: 0.5 * 0.5 leaves 0.25, so 1800.
  EXPECT_EQ(CalculateDamage(attacker, target, hit), 1800);
  EXPECT_EQ(hit.OriDamage, 2400);
  EXPECT_EQ(hit.EleEff, 100);
  hit.noDamage = true;
  EXPECT_EQ(CalculateDamage(attacker, target, hit), 1);
}

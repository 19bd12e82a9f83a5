#include "combat/buff/buffFixture.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/skillInfo.h"

namespace {

// The package's buffs that work together in the fights against later bosses.
class BossBuffsTest : public BuffTest {
 protected:
  BossBuffsTest() { BeginPlain(); }

  static void Fell(clsBaseFighter& fighter) { Run("扣除生命(1000000)", Hero(), fighter); }
  static void Strike(clsBaseFighter& attacker, clsBaseFighter& target, int SkillId) {
    HitInfo hit = SkillFuncs::CreateHitInfo(attacker, target, 1);
    SkillContext strike{attacker, target, SkillInfo::kTable.At(SkillId), hit};
    DealStrike(strike, StruckBy::Missile);
  }
  static bool IsHurt(const clsBaseFighter& fighter) { return fighter.GetHp() < fighter.GetMaxHp(); }
  static void Put(clsBaseFighter& fighter, const clsBaseFighter& beside, double x) {
    fighter.SetPosition(beside.GetPosition() + Vec3{x, 0, 0});
  }
  bool Falls(const Ref<clsBaseFighter>& fighter, int withinFrames = 5) {
    return FramesUntil([&] { return !fighter || fighter->GetState() == ActState::Dead; },
                       withinFrames);
  }
};

TEST_F(BossBuffsTest, ARuneRewardsItsOwnMarkAndPunishesTheOthers) {
  for (int kind = 0; kind < 4; ++kind) {
    SCOPED_TRACE(kind);
    const int mark = 1346 + kind, otherMark = 1346 + (kind + 1) % 4;
    clsMonster& rune = SpawnDummy({600, 0});
    Add(rune, 1350 + kind);
    Add(Hero(), otherMark);
    const double before = Hero().GetHp();

    Put(rune, Hero(), 180);
    Seconds(0.3);
    const double punished = Hero().GetHp();
    EXPECT_LT(punished, before);
    Add(Hero(), mark);
    Seconds(0.5);
    EXPECT_EQ(Hero().GetHp(), punished) << "who stays inside is tried once";
    EXPECT_FALSE(Hero().HasBuff(1354) || Falls(&rune));

    Put(rune, Hero(), 600);
    Seconds(0.3);
    Put(rune, Hero(), 180);
    EXPECT_TRUE(Falls(&rune, 10));
    EXPECT_EQ(Held(Hero()), std::to_string(otherMark) + " 1354 1229");
    Hero().GetBuffMgr().ClearAll();
  }
}

TEST_F(BossBuffsTest, ARuneDiesWhenItRunsOutButNotWhenItsBuffIsTaken) {
  clsMonster &runsOut = SpawnDummy({600, 0}), &taken = SpawnDummy({-600, 0});
  Add(runsOut, 1350);
  Add(taken, 1350);
  Seconds(7.5);
  Del(taken, 1350);
  EXPECT_FALSE(Falls(&runsOut));
  EXPECT_TRUE(Falls(&runsOut, 30));
  EXPECT_FALSE(Falls(&taken));
}

TEST_F(BossBuffsTest, TheFallOfItsKeeperLetsTheBossBeHurt) {
  clsMonster &boss = SpawnDummy({0, 400}, 10436), &keeper = SpawnDummy({400, 0});
  ASSERT_TRUE(boss.HasBuff(1359));
  Add(keeper, 1357);
  Run("减生命()", Hero(), boss);
  EXPECT_FALSE(IsHurt(boss));

  Fell(keeper);
  ASSERT_TRUE(FramesUntil([&] { return boss.HasBuff(1358); }));
  Run("减生命()", Hero(), boss);
  EXPECT_TRUE(IsHurt(boss));
}

TEST_F(BossBuffsTest, TheGoldenBladeTakesItsMastersShieldAlong) {
  clsMonster &master = SpawnDummy({0, 400}, 10110), &gold = SpawnDummy({400, 0}, 10113),
             &red = SpawnDummy({-400, 0}, 10112);
  Add(master, 1321);
  for (clsMonster* const blade : {&gold, &red}) Add(*blade, 75003);
  Fell(red);
  Seconds(1);
  EXPECT_EQ(Held(master), "1321");
  Fell(gold);
  Seconds(1);
  EXPECT_EQ(Held(master), "1333");
}

TEST_F(BossBuffsTest, ABladeThatHasStoodForLongBurstsHarderUnlessItHasJustBeenStruck) {
  constexpr int kBurst = 10977, kCharge = 1324;
  clsMonster& red = SpawnDummy({0, 400}, 10112);
  const auto burst = [&] {
    Hero().SetHp(Hero().GetMaxHp());
    Strike(red, Hero(), kBurst);
    return Hero().GetMaxHp() - Hero().GetHp();
  };
  const double fresh = burst();
  for (int pulse = 0; pulse < 10; ++pulse) Add(red, kCharge);
  const double charged = burst();
  EXPECT_NEAR(charged, 2 * fresh, fresh / 5);
  Run("减生命(-99)", Hero(), red);
  EXPECT_LT(burst(), fresh / 2);
  Seconds(3.1);
  for (int pulse = 0; pulse < 10; ++pulse) Add(red, kCharge);
  EXPECT_NEAR(burst(), charged, fresh / 5);
}

TEST_F(BossBuffsTest, OnlyAShotSeesThroughTheGiantInTheGate) {
  clsMonster& giant = SpawnDummy({0, 400}, 79191);
  Strike(Hero(), giant, 1001);
  EXPECT_FALSE(giant.HasBuff(10096));
  Strike(Hero(), giant, 2900);
  EXPECT_TRUE(giant.HasBuff(10096));
}

TEST_F(BossBuffsTest, ASwitchBreaksItsTwoStatuesAndAMonsterStepsOut) {
  clsMonster &first = SpawnDummy({500, 0}, 26435), &second = SpawnDummy({-500, 0}, 26436);
  clsMonster& ofAnotherSwitch = SpawnDummy({0, 500}, 26437);
  const Vec3 place = first.GetPosition();
  Add(first, 1366);

  Add(SpawnDummy({0, -500}), 1361);
  EXPECT_TRUE(Falls(&first) && Falls(&second));
  const clsBaseFighter* freed = nullptr;
  ASSERT_TRUE(FramesUntil([&] {
    freed = roster().FindIf([](const clsBaseFighter& it) { return it.GetId() == 22846; });
    return freed != nullptr;
  }));
  EXPECT_LT(GroundDistance(freed->GetPosition(), place), 50);
  EXPECT_FALSE(Falls(&ofAnotherSwitch));
}

TEST_F(BossBuffsTest, EachFollowerThatFallsMakesTheBossStronger) {
  clsMonster& boss = SpawnDummy({0, 400}, 23926);
  for (const int fallen : {1, 2}) {
    clsMonster& follower = SpawnDummy({400, 0});
    Add(follower, 1390);
    Fell(follower);
    EXPECT_TRUE(FramesUntil([&] { return boss.GetByName("AllAtkAdd") == 20 * fallen; }));
  }
  EXPECT_THAT(Texts(), testing::Contains("首领被激怒了！"));
}

TEST_F(BossBuffsTest, TheBossRagesWhileItIsFedAndThenChangesItsPhase) {
  clsMonster &boss = SpawnDummy({0, 400}, 27822), &keeper = SpawnDummy({400, 0});
  Add(keeper, 1497);
  Seconds(5);
  EXPECT_EQ(Held(boss), "1495");
  EXPECT_EQ(boss.GetByName("AllAtkAdd"), 20);

  Del(keeper, 1497);
  Seconds(1.5);
  EXPECT_EQ(Held(boss), "1495 1496");
  Seconds(2);
  EXPECT_EQ(Held(boss), "1496");
  EXPECT_EQ(boss.GetByName("AllAtkAdd"), 0);
}

TEST_F(BossBuffsTest, AChainHurtsItsFarEndUntilTheTwoPart) {
  clsMonster &near = SpawnDummy({-700, 600}), &far = SpawnDummy({0, 600});
  for (const auto& [chain, farEnd, length] : {std::tuple{1416, 1417, 1000}, {1491, 1492, 1400}}) {
    SCOPED_TRACE(chain);
    Put(far, near, length);
    Add(near, chain, {.CasterFid = Hero().GetObjUid(), .ExtraArgs = Table{{1, 100}}});
    const double before = far.GetHp();
    Seconds(2.2);
    EXPECT_TRUE(near.HasBuff(chain) && far.HasBuff(farEnd));
    EXPECT_LT(far.GetHp(), before);
    if (chain == 1491) {
      EXPECT_EQ(before - far.GetHp(), 60);
    }

    Put(far, near, length + 1);
    Seconds(1);
    EXPECT_EQ(Held(near) + Held(far), "");
  }
}

TEST_F(BossBuffsTest, EachBombHasItsOwnVictims) {
  struct Case {
    int buff;
    bool hurtsCarrier, hurtsFriend, hurtsFoe;
  };
  clsMonster &carrier = SpawnDummy({0, 200}), &itsFriend = SpawnDummy({200, 200});
  for (const Case& bomb : {Case{1360, false, true, false},
                           {1402, false, false, true},
                           {1403, false, true, false},
                           {1409, false, true, false},
                           {1461, true, true, false}}) {
    SCOPED_TRACE(bomb.buff);
    roster().ForEach([](clsBaseFighter& fighter) { fighter.SetHp(fighter.GetMaxHp()); });
    Add(carrier, bomb.buff, By(Hero()));
    Del(carrier, bomb.buff);
    EXPECT_EQ(IsHurt(carrier), bomb.hurtsCarrier);
    EXPECT_EQ(IsHurt(itsFriend), bomb.hurtsFriend);
    EXPECT_EQ(IsHurt(Hero()), bomb.hurtsFoe);
    EXPECT_EQ(Held(itsFriend), "");
  }
}

TEST_F(BossBuffsTest, APullDragsItsOwnerToTheCasterAndLetsGo) {
  clsMonster& caster = SpawnDummy({0, 1500});
  const auto gap = [&] { return GroundDistance(Hero().GetPosition(), caster.GetPosition()); };
  Add(Hero(), 1355, By(caster));
  Seconds(1);
  Del(Hero(), 1355);
  const double left = gap();
  EXPECT_LT(left, 1200);
  Seconds(0.5);
  EXPECT_EQ(gap(), left);
}

}  // namespace

#include "combat/buff/buffFixture.h"

namespace {

// The package's buffs that work together.
class MechanismsTest : public BuffTest {
 protected:
  static constexpr int kGauge = 10121;

  MechanismsTest() { BeginPlain(); }

  static double Changed(clsBaseFighter& fighter, Name attribute = "AllDamageAddDelta") {
    return fighter.GetByName(attribute).Number();
  }
  static double Lost(const clsBaseFighter& fighter) { return fighter.GetMaxHp() - fighter.GetHp(); }
  static bool IsDying(const clsBaseFighter& fighter) {
    return fighter.GetState() == ActState::Dead;
  }
  static int CountOf(int MonsterId) {
    int count = 0;
    roster().ForEach([&](const clsBaseFighter& fighter) { count += fighter.GetId() == MonsterId; });
    return count;
  }
  static void Put(clsBaseFighter& fighter, const clsBaseFighter& beside, double x) {
    fighter.SetPosition(beside.GetPosition() + Vec3{x, 0, 0});
  }

  static void SetGauge(int value) { Add(Hero(), kGauge, {.Param4 = value, .Param5 = 100}); }
  static Value Gauge() { return Hero().GetBuffMgr().GetBuffById(kGauge)->args.Param4; }
};

TEST_F(MechanismsTest, EnergyCountsTheBloodMarks) {
  clsPlayer& hero = Hero();
  Give(hero, {{"Op", 0}});
  Run("魔血(25000)", hero, hero);
  EXPECT_EQ(Held(hero), "10014 10024 10015");
  EXPECT_EQ(hero.GetOp(), 2);
  EXPECT_EQ(Changed(hero, "AtkSpeedDelta"), 20);

  Del(hero, 10014);
  Run("魔血(5000)", hero, hero);
  EXPECT_EQ(Held(hero), "10024 10015 10014");
  Del(hero, 10015);
  EXPECT_TRUE(hero.HasBuff(10024));
  Del(hero, 10014);
  EXPECT_EQ(Held(hero), "");
}

TEST_F(MechanismsTest, TheBloodFormEndsAtThirtyPercentAndTakesItsFollowersAlong) {
  clsPlayer& hero = Hero();
  hero.SetHp(35000);
  for (const int id : {10026, 10158, 1307}) Add(hero, id);
  Seconds(2.2);
  EXPECT_EQ(Held(hero), "10026 10158 1307");
  EXPECT_TRUE(hero.GetNoHitAct());
  Seconds(1.6);
  EXPECT_EQ(Held(hero), "");
  EXPECT_EQ(hero.GetHp(), 29000);
  EXPECT_FALSE(hero.GetNoHitAct());
}

TEST_F(MechanismsTest, CorrosionGoesThroughItsStagesAndKills) {
  const std::pair<int, const char*> stages[] = {{49, "10121"},       {50, "10121 10134"},
                                                {74, "10121 10134"}, {75, "10121 10135"},
                                                {99, "10121 10135"}, {0, "10121"}};
  for (const auto& [value, held] : stages) {
    SetGauge(value);
    Seconds(0.6);
    EXPECT_EQ(Held(Hero()), held) << value;
  }

  SetGauge(99);
  Add(Hero(), 10123);
  Seconds(1.7);
  EXPECT_EQ(Held(Hero()), "10123 10136");
  EXPECT_EQ(Changed(Hero()), 120);
  Del(Hero(), 10123);
  EXPECT_TRUE(FramesUntil([] { return IsDying(Hero()); }));
  EXPECT_EQ(CountOf(10809), 1);
}

TEST_F(MechanismsTest, AGaugeThatABossHasGivenFillsLikeAnyOther) {
  Add(Hero(), kGauge, By(SpawnDummy()));
  Add(Hero(), 10132);
  Add(Hero(), 10132);
  EXPECT_EQ(Held(Hero()), "10132 10121");
  EXPECT_EQ(Gauge(), 40);
}

TEST_F(MechanismsTest, ThornsLetAnAttackerThatIsGoneBe) {
  Add(Hero(), 1142, By(Hero()));
  HitInfo hit;
  OnProcessHit(nullptr, Hero(), hit);
  EXPECT_EQ(Lost(Hero()), 0);
}

TEST_F(MechanismsTest, AnOrbJudgesTheMarksOfWhoeverTouchesIt) {
  struct Case {
    int orb;
    std::vector<int> marks;
    int gauge, gaugeAfter;
    const char* held;
    bool isSpent = true;
  };
  const Case cases[] = {
      {10127, {10123, 10124}, 70, 20, "10124 10131 10121"},
      {10128, {10124}, 30, 0, "10131 10121"},
      {10129, {10123, 10126}, 90, 100, "10132 10121"},
      {10130, {}, 40, 40, "10121", false},
      {10133, {10125}, 40, 15, "10125 10121"},
      {10133, {}, 100, 100, "10121"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.orb);
    Hero().GetBuffMgr().ClearAll();
    clsMonster& orb = SpawnDummy();
    SetGauge(each.gauge);
    for (const int mark : each.marks) Add(Hero(), mark);
    Add(orb, each.orb);
    EXPECT_EQ(Held(Hero()), each.held);
    EXPECT_EQ(Gauge(), each.gaugeAfter);
    EXPECT_EQ(IsDying(orb), each.isSpent);
    Del(orb, each.orb);
  }
}

TEST_F(MechanismsTest, AChainDrainsBothEndsUntilItSnaps) {
  clsMonster &head = SpawnDummy({-900, 500}), &farEnd = SpawnDummy({0, 500});
  Add(head, 10067, {.ExtraArgs = Table::List({1000})});
  Seconds(1.1);
  EXPECT_EQ(Held(farEnd), "10068");
  EXPECT_EQ(Lost(head), 600);
  EXPECT_EQ(Lost(farEnd), 600);

  Put(farEnd, head, 1400);
  Seconds(1);
  EXPECT_EQ(Held(head), "10067");
  Put(farEnd, head, 1401);
  Seconds(1);
  EXPECT_EQ(Held(head) + Held(farEnd), "");
}

TEST_F(MechanismsTest, GatheringMarksBurstWhenTheyMeet) {
  clsMonster &red = SpawnDummy({-500, 300}), &blue = SpawnDummy({500, 300});
  Add(red, 10069);
  Seconds(1.1);
  EXPECT_EQ(Held(blue), "10070");
  EXPECT_EQ(Lost(red), 0);

  Put(blue, red, 499);
  Seconds(1);
  EXPECT_EQ(Held(red) + Held(blue), "");
  EXPECT_GT(Lost(red), 0);
  EXPECT_GT(Lost(blue), 0);
  EXPECT_EQ(Lost(Hero()), 0);
}

TEST_F(MechanismsTest, ABeamFeedsItsBoss) {
  clsMonster &boss = SpawnDummy({0, 1500}, 10700), &lamp = SpawnDummy({-300, 0});
  SpawnDummy({300, 0});
  Add(lamp, 1344);
  Seconds(4);
  EXPECT_EQ(Changed(boss, "AllAtkAdd"), 100);
  EXPECT_GT(Lost(lamp), 0);
  Del(lamp, 1344);
  Seconds(3.1);
  EXPECT_EQ(Held(boss), "");
}

TEST_F(MechanismsTest, TheDeathOfATwinEnragesTheOther) {
  clsMonster &elder = SpawnDummy({-300, 300}, 22732), &younger = SpawnDummy({300, 300}, 22838);
  ASSERT_TRUE(FramesUntil([&] { return elder.HasBuff(1221) && younger.HasBuff(1221); }));

  Run("扣除生命(1000000)", Hero(), younger);
  ASSERT_TRUE(FramesUntil([&] { return elder.HasBuff(1242) && !elder.HasBuff(1221); }));
  Seconds(20.1);
  EXPECT_EQ(Changed(elder, "AtkSpeedDelta"), 400);
}

TEST_F(MechanismsTest, TheFacelessLordIsWeakWhileItsShieldHolds) {
  clsMonster& lord = SpawnDummy();
  Add(lord, 1275);
  Add(lord, 1276, {.AbsorbValue = 100});
  Seconds(1.1);
  EXPECT_EQ(Held(lord), "1275 1276 1277");
  EXPECT_EQ(Changed(lord, "AllDamageReduceDelta"), -150);
  Run("减生命()", Hero(), lord);
  EXPECT_EQ(Held(lord), "");
}

TEST_F(MechanismsTest, ABrokenBossRestsAndThenHasItsArmourAgain) {
  clsMonster& boss = Spawn(kBrute, {0, 1500});
  for (const int id : {1321, 1333}) Add(boss, id);
  EXPECT_EQ(Held(boss), "1333");
  EXPECT_TRUE(boss.GetAiMgr()->IsHeld());
  Seconds(5.1);
  EXPECT_FALSE(boss.GetAiMgr()->IsHeld());
  EXPECT_TRUE(boss.GetNoHitAct());

  for (const int id : {1102, 1103}) Add(boss, id);
  EXPECT_EQ(boss.GetState(), ActState::Transition);
  Seconds(3.1);
  EXPECT_FALSE(boss.GetNoHitAct());
  Seconds(7);
  EXPECT_TRUE(boss.GetNoHitAct());
}

TEST_F(MechanismsTest, RealmMonstersChangeWithTheirHealth) {
  clsMonster& monster = SpawnDummy();
  for (const int id : {1024, 1025}) Add(monster, id);
  const std::pair<int, double> bonusByHp[] = {{70000, 0}, {69999, -30}, {49999, 10}, {70500, 10}};
  for (const auto& [hp, bonus] : bonusByHp) {
    monster.SetHp(hp);
    Seconds(0.6);
    EXPECT_EQ(Changed(monster), bonus) << hp;
  }
  Del(monster, 1025);
  EXPECT_EQ(Held(monster), "1036 1023");
}

TEST_F(MechanismsTest, EachStackCountsUpToTheMost) {
  for (int i = 0; i < 11; ++i) Add(Hero(), 1075);
  EXPECT_EQ(Held(Hero()), "1075x10");
  EXPECT_EQ(Changed(Hero()), 20);
  Del(Hero(), 1075);
  EXPECT_EQ(Changed(Hero()), 0);

  Hero().SetHp(Hero().GetMaxHp() / 2);
  for (int i = 0; i < 3; ++i) Add(Hero(), 10060);
  EXPECT_EQ(Hero().GetHp(), Hero().GetMaxHp() * 0.65);
}

TEST_F(MechanismsTest, HooksReadWhatTheAdderGives) {
  Add(Hero(), 10061, {.TalentValue = Table::List({1, 2, 3})});
  EXPECT_EQ(Changed(Hero(), "AtkSpeedDelta"), 3);
  Add(Hero(), 1223, {.TalentValue = 5});
  EXPECT_EQ(Changed(Hero()), 7);
  Add(Hero(), 10079, {.TalentValue = 50, .ExtraArgs = Table::List({1000})});
  Seconds(1.1);
  EXPECT_EQ(Lost(Hero()), 600 + 400);
  Add(Hero(), 1015);
  EXPECT_EQ(Lost(Hero()), 0);
}

TEST_F(MechanismsTest, AMonsterHealsHardensAndArmsItsFriend) {
  clsMonster &caster = SpawnDummy({0, 500}), &ally = SpawnDummy();
  ally.SetHp(50000);
  for (const int id : {1127, 1128, 1142}) {
    Add(caster, id, {.CasterFid = caster.GetObjUid(), .ObjList = {ally.GetObjUid()}});
  }
  Seconds(1.1);
  EXPECT_EQ(ally.GetHp(), 52000);
  EXPECT_EQ(Changed(ally, "AllDamageReduceDelta"), 30);
  HitInfo hit;
  OnProcessHit(&Hero(), ally, hit);
  EXPECT_GT(Lost(Hero()), 0);
}

}  // namespace

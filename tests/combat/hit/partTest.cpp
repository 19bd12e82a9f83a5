/*
 * Checks monsters whose body is divided into parts, and the armour that must be worn down before a
 * boss faints. A blow on a part is reduced by the part's own defence; the part loses the whole
 * result and the body a share of it. A part without health left breaks, costs the body an extra
 * sum and takes its children with it. The armour tests use a boss with ready-made data and watch
 * its faint value fall from 100.
 */
#include "combat/hit/hitFixture.h"

// A monster with the package's shoulder plate, whose child is a weak horn.
class PartTest : public HitTest {
 protected:
  static constexpr int kPlate = 1, kHorn = 2;

  clsMonster& SpawnBoss() {
    clsMonster& boss = SpawnDummy();
    // The list has to be there before OnCreate, which builds the parts from it.
    Give(boss, {{"PartList", Table::List({kPlate, kHorn})}});
    boss.parts.OnCreate(boss);
    return boss;
  }
  // By the part's own defences.
  static HitInfo Strike(clsBaseFighter& attacker, clsMonster& boss, int PartId) {
    HitInfo hit;
    boss.parts.GetPartById(PartId)->SubHp(attacker, hit);
    return hit;
  }
};

TEST_F(PartTest, APartSharesItsDamageAndBreaksWithItsChildren) {
  clsPlayer& hero = BeginPlain();
  clsMonster& boss = SpawnBoss();
  clsPartData &plate = *boss.parts.GetPartById(kPlate), &horn = *boss.parts.GetPartById(kHorn);
  horn.OverrideVar("Children", Table::List({kPlate}));  // a ring ends
  const Ref<Model> model = boss.GetEntity();
  EXPECT_FALSE(model->Element("pauldron_broken")->visible);

  Strike(hero, boss, kPlate);  // 500 after its defence, of 300
  // The body pays half of the 500, then 5000 for the broken plate and 2000 for the horn that
  // breaks with it. The ring made above must not charge either of them twice.
  EXPECT_EQ(boss.GetHp(), 100000 - 250 - 5000 - 2000);
  EXPECT_TRUE(plate.GetIsBroken() && horn.GetIsBroken());
  EXPECT_EQ(boss.GetState(), ActState::PartBreak);
  EXPECT_TRUE(model->Element("pauldron_broken")->visible);
  EXPECT_FALSE(model->Element("horn")->visible);

  EXPECT_EQ(Strike(hero, boss, kPlate).Damage, 1000);
  // The second value is for a broken part, whose defence no longer counts: 1000 * 200 percent =
  // 2000.
  plate.OverrideVar("ConvertHpRate", Table::List({50, 200}));
  EXPECT_EQ(Strike(hero, boss, kPlate).Damage, 2000);
  EXPECT_TRUE(FramesUntil([&] { return boss.IsIdle(); }));
}

TEST_F(PartTest, ABreakThatIsCutShortEndsItsFaintButNotThatOfAnother) {
  clsPlayer& hero = BeginPlain();
  for (const bool isStunned : {false, true}) {
    clsMonster& boss = SpawnBoss();
    Strike(hero, boss, kPlate);
    Frames(2);
    EXPECT_TRUE(boss.limit.IsOn("Faint"));
    // A second holder of the same status. Leaving the break gives up the break's own hold, so the
    // faint lasts just where this one remains.
    if (isStunned) boss.AddStatus("Faint");
    boss.CallState(ActState::Idle, true);
    EXPECT_EQ(boss.limit.IsOn("Faint"), isStunned);
  }
}

// The plate has a defence of 0.5, of which its body takes half; the horn is weak.
TEST_F(PartTest, ABlowCountsByItsPartAndItsElement) {
  BeginPlain();
  clsMonster& boss = SpawnBoss();
  Give(boss, {{"RestraintAttr", Table::List({"雷", "冰"})}});
  clsPartData &plate = *boss.parts.GetPartById(kPlate), &horn = *boss.parts.GetPartById(kHorn);
  // Enough health that no blow breaks a part, which would change the sums of the later cases.
  for (clsPartData* const part : {&plate, &horn}) part->OverrideVar("PartHp", 100000);
  struct Case {
    const char* what;
    int part;
    double ofBody, ofPart;
    const char* element = "无";
    const char* shot = "";
    const char* weapon = "近战";
  };
  // A feared element multiplies by 1.2 and the weak horn by 1.5, so both together do 1000 * 1.5 *
  // 1.2 = 1800 to the horn and half of that to the body. The element of a shot goes before that of
  // its attacker: ice counts although the hero has fire. The plate's RangeDefRate is set to 0
  // below, so a ranged weapon does the full 1000 to it.
  const Case cases[] = {
      {"body", 0, 1000, 0},
      {"feared", 0, 1200, 0, "雷"},
      {"not feared", 0, 1000, 0, "火"},
      {"a shot's own", 0, 1200, 0, "火", "冰"},
      {"plate", kPlate, 250, 500},
      {"plate, shot", kPlate, 500, 1000, "无", "", "远程"},
      {"weak", kHorn, 750, 1500},
      {"weak and feared", kHorn, 900, 1800, "雷"},
  };
  plate.OverrideVar("RangeDefRate", 0);
  for (const Case& each : cases) {
    Give(Hero(), {{"AttackAttr", each.element}});
    Hero().SetWeaponType(each.weapon);
    for (clsPartData* const part : {&plate, &horn}) part->SetHp(50000);
    boss.SetHp(100000);
    HitInfo hit;
    hit.PartId = each.part;
    hit.AttackAttr = each.shot;
    hit = Run("减生命()", Hero(), boss, hit);
    EXPECT_EQ(boss.GetHp(), 100000 - each.ofBody) << each.what;
    if (each.part) {
      EXPECT_EQ(boss.parts.GetPartById(each.part)->GetHp(), 50000 - each.ofPart) << each.what;
    }
    EXPECT_EQ(hit.IsWeakPoint, each.part == kHorn) << each.what;
    EXPECT_EQ(hit.EleEff, CONST()["ATK_ELEMENT"][hit.AttackAttr.Empty() ? each.element : each.shot])
        << each.what;
  }
}

TEST_F(PartTest, AHitOnAPartCostsTheBodyItsShareAndThePartAll) {
  WriteSkills({"HitSkillEffect = do 减生命(50); 硬直(5) end"});
  clsPlayer& hero = BeginPlain();
  Give(hero, {{"Atk", 40}, {"MagAtk", 0}});
  clsMonster& boss = SpawnBoss();
  // With the other volumes gone, the swing can touch nothing but the horn.
  boss.GetEntity()->RemoveVolumes("tpose", [](const Volume&) { return true; });
  AddBall(boss, "tpose", {.kind = VolumeKind::Defence, .radius = 80, .partId = kHorn});
  const auto swing = [&] {
    Swing(hero, {{}});
    Frames(3);
  };
  swing();
  // 40 with 50 percent more is 60, and 90 on the weak horn, of which the body pays 45.
  EXPECT_EQ(boss.GetHp(), 100000 - 45);
  EXPECT_EQ(boss.parts.GetPartById(kHorn)->GetHp(), 110);
  EXPECT_TRUE(boss.IsIdle());
  swing();
  swing();
  EXPECT_TRUE(boss.parts.GetPartById(kHorn)->GetIsBroken());
  // The horn had only 20 left for the third blow, yet the body pays its full 45 again, and 2000
  // for the break.
  EXPECT_EQ(boss.GetHp(), 100000 - 3 * 45 - 2000);
}

TEST_F(PartTest, OthersThanPlayersStrikeWithTheirMeleeAttack) {
  BeginPlain();
  clsMonster &boss = SpawnBoss(), &attacker = SpawnDummy();
  Give(attacker, {{"MeleeAtk", 200}});
  Give(boss, {{"IsMachine", true}});
  const HitInfo hit = Strike(attacker, boss, kPlate);
  EXPECT_EQ(hit.OriDamage, 200);
  // 200 is halved by the plate's defence and halved again as the body's share.
  EXPECT_EQ(hit.Damage, 50);
  EXPECT_EQ(hit.EleEff, 101);
}

using ArmourTest = HitTest;

TEST_F(ArmourTest, EachDodgeInTimeTakesAThirdOfIt) {
  constexpr int kColossus = 12010;
  clsPlayer& hero = BeginPlain();
  clsMonster& boss = SpawnDummy({0, 300}, kColossus);
  // A dodge takes 34, so the third one brings 32 down to zero and not below. The two blows of one
  // run count as a single dodge, and the pause after them lets the next one count anew.
  for (const double left : {66, 32, 0}) {
    hero.immunity.m_RushNoHurt = true;
    Run("减生命(); 减生命()", boss, hero);
    EXPECT_NEAR(boss.GetFaintVal(), left, 0.01);
    Seconds(0.6);
  }
  EXPECT_EQ(boss.GetState(), ActState::Faint);
  EXPECT_EQ(hero.GetHp(), hero.GetMaxHp());
}

TEST_F(ArmourTest, PlayersBreakItAndTheBossIsOpenUntilItIsFullAgain) {
  constexpr int kColossus = 12010, kRockets = 1200109;
  clsPlayer& hero = BeginPlain();
  clsMonster &boss = SpawnDummy({0, 300}, kColossus), &ally = SpawnDummy();
  const auto strike = [&](clsBaseFighter& attacker, double damage) {
    HitInfo hit;
    hit.Attacker = &attacker;
    hit.AttackerId = attacker.GetObjUid();
    hit.Damage = damage;
    boss.health.SubHp(hit);
    return boss.GetFaintVal();
  };
  // 300 damage takes one point of armour, so 15000 takes 50. The same blow from another monster
  // takes none.
  EXPECT_EQ(strike(hero, 15000), 50);
  EXPECT_EQ(strike(ally, 15000), 50);
  EXPECT_TRUE(boss.IsIdle());
  EXPECT_EQ(strike(hero, 15000), 0);
  EXPECT_EQ(boss.GetState(), ActState::Faint);
  EXPECT_TRUE(CurBattle()->IsPause()) << "all is slow for a moment";

  // Losing a part during the faint must not cut it short.
  boss.parts.GetPartById(kRockets)->DoDead({});
  EXPECT_EQ(strike(hero, 3000), 0);
  Seconds(3);
  EXPECT_EQ(boss.GetState(), ActState::Faint);
  EXPECT_TRUE(FramesUntil([&] { return boss.IsIdle(); }));
  EXPECT_EQ(strike(hero, 3000), 0);
  EXPECT_FALSE(boss.GetNoHitAct()) << "it can be staggered";

  for (int round = 0; round < 2; ++round) {
    // Full health is what brings the armour back after a faint. The second round shows that this
    // can be repeated.
    boss.SetHp(boss.GetMaxHp());
    EXPECT_TRUE(FramesUntil([&] { return boss.GetNoHitAct(); }));
    Seconds(1);  // its armour comes back a little later than its firm stand
    EXPECT_EQ(strike(hero, 3000), 90);
    EXPECT_EQ(strike(hero, 30000), 0);
    EXPECT_TRUE(FramesUntil([&] { return !boss.GetNoHitAct(); }));
  }
}

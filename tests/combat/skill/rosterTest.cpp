#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/hud/hudFixture.h"
#include "combat/skill/skillInfo.h"
#include "record/sheetRows.h"

namespace {

// The characters of the package, played by the keys of their buttons.
class CharacterTest : public HudTest {
 protected:
  enum Button { kAttack = 'H', kFirst = 'J', kSecond = 'K', kThird = 'L', kFinal = 'Y' };

  clsPlayer& PlayAs(int character) {
    LogIn(std::to_string(character));
    Give(Play(), {{"Op", 100}});
    return Hero();
  }
  void Hold(Button button, double seconds = 0) {
    Key(button, true);
    Seconds(seconds);
    Key(button, false);
  }
  // What the target loses within some seconds of a press.
  double Dealt(const clsBaseFighter& target, Button button, double held = 0, double seconds = 2.5) {
    const double before = target.GetHp();
    Hold(button, held);
    Seconds(seconds);
    return before - target.GetHp();
  }
  static constexpr std::pair<SkillSlot, Button> kButtons[] = {{SkillSlot::BaseSkill, kAttack},
                                                              {SkillSlot::FirstSkill, kFirst},
                                                              {SkillSlot::SecondSkill, kSecond},
                                                              {SkillSlot::ThirdSkill, kThird},
                                                              {SkillSlot::FinalSkill, kFinal}};
  static int Rig() { return Hero().GetShapeId(); }
};

TEST_F(CharacterTest, EachHasARigOfItsOwnAndAWorkingSkillWithTipsOnEveryButton) {
  const Vec3 middle = PlayAs(35002).GetPosition();
  EXPECT_EQ(Rig(), 1003);
  clsMonster& dummy = SpawnDummy();
  std::set<int> rigs;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    const int character = row.id;
    SCOPED_TRACE(character);
    for_maker().Call("c_change_shape_id"_n, {character});
    WaitForModel(Hero());
    EXPECT_TRUE(rigs.insert(Rig()).second);
    for (const auto& [slot, button] : kButtons) {
      const SkillInfo& skill = *Hud().FindHeroSkill(slot);
      EXPECT_FALSE(skill.name.empty() || skill.Desc.empty() || skill.SkillBtnIcon.Empty());
      Hero().SetOp(100);
      Hero().SetPosition(middle);
      dummy.SetPosition(Hero().PointAhead(280));
      dummy.SetHp(dummy.GetMaxHp());
      Key(button, true);
      EXPECT_EQ(SkillCast(), skill.SkillId);
      Key(button, false);
      Seconds(2.5);
      const bool isSupport = skill.TargetCampType != 1;
      EXPECT_TRUE(isSupport || dummy.GetHp() < dummy.GetMaxHp()) << skill.SkillId;
    }
  }
}

// As after a combo, whose blows step after their target.
TEST_F(CharacterTest, EachSkillStrikesWhoStandsCloseAndCannotBeMoved) {
  const Vec3 middle = PlayAs(35002).GetPosition();
  clsMonster& boss = SpawnDummy();
  Give(boss, {{"NotHitBack", true}, {"NotHitFly", true}, {"NotCatch", true}});
  Give(Hero(), {{"MagAtk", Hero().GetAtk()}});
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    for_maker().Call("c_change_shape_id"_n, {character.id});
    WaitForModel(Hero());
    for (const auto& [slot, button] : kButtons) {
      Hero().SetOp(100);
      Hero().SetPosition(middle);
      boss.SetPosition(Hero().PointAhead(70));
      boss.SetHp(boss.GetMaxHp());
      const double dealt = Dealt(boss, button);
      const SkillInfo& skill = *SkillSlotRow::Of(character.id)[slot];
      EXPECT_TRUE(!skill.StrikesFoes() || dealt > 0.6 * Hero().GetAtk()) << skill.SkillId;
    }
  }
}

TEST_F(CharacterTest, ALittleAttackSpeedBringsMoreBlows) {
  const Vec3 middle = PlayAs(35002).GetPosition();
  const auto blowsOfAMinute = [&](int percent) {
    Give(Hero(), {{"AtkSpeedDelta", percent}});
    Hero().SetPosition(middle);
    Seconds(2);
    const int before = Hero().casting.m_CastNumber;
    Hold(kAttack, 60);
    return Hero().casting.m_CastNumber - before;
  };
  for (const int character : {35001, 35010, 35016}) {
    for_maker().Call("c_change_shape_id"_n, {character});
    WaitForModel(Hero());
    const int plain = blowsOfAMinute(0);
    EXPECT_GT(blowsOfAMinute(2), plain) << character;
    EXPECT_GT(blowsOfAMinute(10), 1.06 * plain) << character;
  }
}

TEST_F(CharacterTest, TheSwordswomanSpendsHerMomentumOnOneThrust) {
  PlayAs(35010);
  clsMonster& dummy = SpawnDummy({0, 260});
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}, {"DefaultNoHitAct", true}});
  const double plain = Dealt(dummy, kFirst, 0, 6.5);
  Dealt(dummy, kSecond);
  EXPECT_EQ(Hero().GetBuffMgr().GetBuffMergeCountById(10002), 3);
  dummy.SetPosition(Hero().PointAhead(260));
  EXPECT_GT(Dealt(dummy, kFirst), 1.4 * plain);
  EXPECT_FALSE(Hero().HasBuff(10002));
}

TEST_F(CharacterTest, TheChargeGrowsWhileItsButtonIsHeld) {
  PlayAs(35001);
  clsMonster& dummy = SpawnDummy();
  double before = 0;
  for (const double held : {0.1, 0.7, 1.25, 3.0}) {
    dummy.SetPosition(Hero().PointAhead(200));
    const double dealt = Dealt(dummy, kSecond, held, 10);
    if (held < 3) {
      EXPECT_GT(dealt, 1.4 * before) << held;
    } else {
      EXPECT_NEAR(dealt, before, 0.2 * before) << "at the full it strikes by itself, and once";
    }
    before = dealt;
  }

  const auto bracket = [] {
    for (int step = 0; const Ref<Node>& flash : Hud().Find("BracketNode")->Children()) {
      ++step;
      if (flash->IsVisible()) return step;
    }
    return 0;
  };
  Key(kSecond, true);
  EXPECT_EQ(bracket(), 1);
  Seconds(0.7);
  EXPECT_EQ(bracket(), 2);
  Key(kSecond, false);
  EXPECT_EQ(bracket(), 0);

  Seconds(10);
  Key(kSecond, true);
  Seconds(4);
  EXPECT_EQ(bracket(), 0) << "the button is still held, but the skill is over";
}

TEST_F(CharacterTest, TheGunnerHitsFromAfarWithEveryButton) {
  const Vec3 start = PlayAs(35002).GetPosition();
  clsMonster& dummy = SpawnDummy();
  for (const auto& [button, distance] : {std::pair{kAttack, 1200.0},
                                         {kFirst, 900.0},
                                         {kSecond, 1800.0},
                                         {kThird, 600.0},
                                         {kFinal, 1500.0}}) {
    Hero().SetPosition(start);
    dummy.SetPosition(start + Vec3{0, 0, distance});
    EXPECT_GT(Dealt(dummy, button, 0, 3.5), 0) << static_cast<char>(button);
  }
}

TEST_F(CharacterTest, TheAimedShotIsHarderFromAfarBehindOthersAndAfterTheBackflip) {
  PlayAs(35002);
  clsMonster &near = SpawnDummy({0, 300}), &far = SpawnDummy({0, 900});
  const double nearLoss = Dealt(near, kSecond);
  EXPECT_NEAR((far.GetMaxHp() - far.GetHp()) / nearLoss, 1.3 / 1.1 * 1.25, 0.02);

  Seconds(10);
  far.SetPosition(Hero().GetPosition() + Vec3{0, 0, -2000});
  Dealt(near, kThird, 0, 1);
  EXPECT_GT(Dealt(near, kSecond), 1.5 * nearLoss);
}

TEST_F(CharacterTest, ScarsOfHerShardsShatterAtOnce) {
  PlayAs(35003);
  clsMonster& dummy = SpawnDummy({0, 280});
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  const double unscarred = Dealt(dummy, kThird, 0, 16);
  Dealt(dummy, kAttack);
  EXPECT_NEAR(Dealt(dummy, kThird), unscarred * 1.25, 2);
  EXPECT_FALSE(dummy.HasBuff(10039));
}

TEST_F(CharacterTest, TheIceBladesComeHomeThroughTheEnemyAndFeedAShield) {
  PlayAs(35003);
  clsMonster& dummy = SpawnDummy({0, 280});
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  const double withoutBlades = Dealt(dummy, kThird, 0, 15);
  Dealt(dummy, kFirst);
  EXPECT_THAT(ObjsOf(ObjKind::Monster), testing::SizeIs(4));
  EXPECT_GT(Dealt(dummy, kThird), 2 * withoutBlades);
  EXPECT_THAT(ObjsOf(ObjKind::Monster), testing::SizeIs(1));
  EXPECT_TRUE(Hero().HasBuff(10066));
}

TEST_F(CharacterTest, AsAFollowerSheThrowsEachShardOfHerCombo) {
  std::string table = *client.host.files.Read("script/setting/practice.cfg");
  const std::string_view friendly = "tries(35010, 35005)";
  Write("practice", table.replace(table.find(friendly), friendly.size(), "tries(35010, 35003)"));
  LogIn("35010");
  PlayOwnStage("TimeLimit = 300");
  DEBUG_FLAG().PAUSEAI = false;
  const clsMonster& dummy = SpawnDummy({0, 600});
  int strikes = 0;
  for (int frame = 0; frame < 20 * Const::FPS; ++frame) {
    const double before = dummy.GetHp();
    Frames();
    strikes += dummy.GetHp() < before;
  }
  EXPECT_GT(strikes, 25);  // seven in each three seconds, between her skills
}

TEST_F(CharacterTest, TheShieldDrinksTheSparksOfHerBlowsAndBurstsAtItsEnd) {
  clsPlayer& hero = PlayAs(35008);
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"NotHitBack", true}});
  Dealt(dummy, kSecond);
  Dealt(dummy, kFirst);
  EXPECT_EQ(hero.GetBuffMgr().GetBuffById(10034)->args.AbsorbValue, hero.GetMaxHp() * 0.23);
  const double before = dummy.GetHp();
  Seconds(5);
  EXPECT_LT(dummy.GetHp(), before);
}

TEST_F(CharacterTest, TheShieldIsThickerTheMoreFoesStandAround) {
  clsPlayer& hero = PlayAs(35008);
  for (const double x : {-200.0, 0.0, 200.0}) SpawnDummy({x, 300});
  Hold(kFirst, 0.5);
  EXPECT_NEAR(hero.GetBuffMgr().GetBuffById(10034)->args.AbsorbValue, hero.GetMaxHp() * 0.24, 1);
}

TEST_F(CharacterTest, TenCrystalsRecastTheSwordAndAreSpentWithIt) {
  clsPlayer& hero = PlayAs(35011);
  const auto crystals = [&] { return hero.GetBuffMgr().GetBuffMergeCountById(1223); };
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  const double plain = Dealt(dummy, kAttack);
  for (int blow = 2; blow <= 10; ++blow) Dealt(dummy, kAttack);
  EXPECT_EQ(crystals(), 10);
  EXPECT_GT(Dealt(dummy, kAttack), 1.1 * plain);
  EXPECT_TRUE(hero.HasBuff(1222)) << "sword and gun glow";
  Hold(kFinal);
  EXPECT_TRUE(hero.HasBuff(1225));
  EXPECT_FALSE(hero.HasBuff(1222));
  Seconds(11);
  EXPECT_EQ(crystals(), 0);
  Seconds(1);
  EXPECT_EQ(hero.GetAtkSpeed(), 1) << "their haste goes with them";
}

TEST_F(CharacterTest, TheLongerTheSeriesTheHarderTheBurningSwordStrikes) {
  PlayAs(35016);
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"NotHitBack", true}});
  const double plain = Dealt(dummy, kAttack);
  for (int hit = 0; hit < 60; ++hit) CombatDataOf(&Hero())->UpdataCombat();
  EXPECT_NEAR(Dealt(dummy, kAttack), 1.4 * plain, 1);
  for (const int step : {1305, 1306}) {
    Hold(kFirst);
    EXPECT_EQ(SkillCast(), step);
    Seconds(0.5);
  }
}

TEST_F(CharacterTest, TheBloodArrayNourishesWhoCompletesASkillInIt) {
  clsPlayer& hero = PlayAs(35016);
  Give(SpawnDummy(), {{"NotHitBack", true}, {"NotHitFly", true}});
  Hold(kFinal);
  Seconds(2.5);
  hero.SetHp(hero.GetMaxHp() / 2);
  const double before = hero.GetHp(), damage = hero.GetAllDamageAdd();
  Hold(kFirst);
  Seconds(0.5);
  EXPECT_EQ(hero.GetHp(), before) << "the first step alone brings nothing";
  Hold(kFirst);
  Seconds(1);
  EXPECT_NEAR(hero.GetHp(), before + hero.GetMaxHp() * 0.05, 1);
  EXPECT_NEAR(hero.GetAllDamageAdd(), damage + 0.05, 1e-9);
}

TEST_F(CharacterTest, StardustFallsAsStarsAndAFriendGetsABlessing) {
  PlayAs(35019);
  clsMonster& dummy = SpawnDummy({0, 450});
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  const double withoutDust = Dealt(dummy, kFirst, 0, 16);
  for (int blow = 0; blow < 4; ++blow) Dealt(dummy, kAttack, 0, 0.9);
  EXPECT_GT(Dealt(dummy, kFirst), 1.4 * withoutDust);

  clsMonster& pal = SpawnDummy({0, -300});
  pal.SetCamp(Hero().GetCamp());
  Dealt(dummy, kThird);
  EXPECT_TRUE(std::ranges::any_of(std::array{1007, 1008, 1009, 1010},
                                  [&](int blessing) { return pal.HasBuff(blessing); }));
}

TEST_F(CharacterTest, TheFistsLiftAnEnemyAndCarryOneAlong) {
  const Vec3 start = PlayAs(35007).GetPosition();
  const clsMonster& lifted = SpawnDummy({0, 200});
  Hold(kFirst);
  EXPECT_TRUE(FramesUntil([&] { return lifted.GetPosition().y > 140; }, 15));
  Seconds(2);

  clsMonster& carried = SpawnDummy({0, 200});
  Hero().SetPosition(start);
  carried.SetPosition(Hero().PointAhead(200));
  Hold(kThird);
  EXPECT_TRUE(FramesUntil([&] { return carried.GetState() == ActState::Caught; }, 10));
  Seconds(1.5);
  EXPECT_GT(GroundDistance(carried.GetPosition(), start), 600);
  EXPECT_GT(GroundDistance(Hero().GetPosition(), start), 400);
}

TEST_F(CharacterTest, AnotherBladeThanTheLastOneDeepensTheDamage) {
  const clsPlayer& hero = PlayAs(35006);
  const clsMonster& dummy = SpawnDummy();
  for (const auto& [blade, deepened, isHasty] :
       {std::tuple{kAttack, 1, true}, {kAttack, 1, false}, {kThird, 2, true}, {kSecond, 3, true}}) {
    Dealt(dummy, blade);
    EXPECT_EQ(hero.GetBuffMgr().GetBuffMergeCountById(1052), deepened);
    EXPECT_EQ(hero.HasBuff(1054), isHasty);
  }
  EXPECT_THAT(ObjsOf(ObjKind::Monster), testing::SizeIs(2)) << "her image";
  Dealt(dummy, kFinal);
  EXPECT_NEAR(hero.GetAllDamageAdd(), 3 * 0.05 + 0.2, 1e-6);
}

TEST_F(CharacterTest, FireBurnsWhomTheSpearStrikesAndThunderLeapsOn) {
  PlayAs(35009);
  clsMonster &near = SpawnDummy({0, 240}), &far = SpawnDummy({600, 500});
  Give(near, {{"NotHitBack", true}});
  Dealt(near, kAttack);
  EXPECT_FALSE(near.HasBuff(10079));
  Hero().AddOwnBuff(10077);
  Dealt(near, kAttack);
  EXPECT_TRUE(near.HasBuff(10079));

  EXPECT_EQ(far.GetHp(), far.GetMaxHp());
  Hero().AddOwnBuff(10078);
  EXPECT_GT(Dealt(far, kAttack), 0);
}

TEST_F(CharacterTest, BloodPaysForMarksAndTheRingSpendsThemAll) {
  clsPlayer& hero = PlayAs(35004);
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"NotHitBack", true}, {"NotHitFly", true}});
  const double unmarked = Dealt(dummy, kSecond, 0, 11);
  for (int cast = 0; cast < 2; ++cast) Dealt(dummy, kFirst, 0, 10);
  EXPECT_EQ(hero.GetHp(), hero.GetMaxHp() * 0.9);
  EXPECT_TRUE(hero.HasBuff(10016)) << "one for each cast, and one for the blood";
  EXPECT_GT(Dealt(dummy, kSecond), 1.8 * unmarked);
  EXPECT_FALSE(hero.HasBuff(10014));
  EXPECT_GT(hero.GetHp(), hero.GetMaxHp() * 0.95);
}

TEST_F(CharacterTest, TheHealersChainJumpsThroughHerFriendsAndSparesFoes) {
  PlayAs(35005).SetHp(1000);
  clsMonster &near = SpawnDummy({0, 800}), &far = SpawnDummy({0, 1600}), &foe = SpawnDummy();
  for (clsMonster* const one : {&near, &far, &foe}) one->SetHp(1000);
  near.SetCamp(Hero().GetCamp());
  far.SetCamp(Hero().GetCamp());
  Dealt(foe, kFirst);
  EXPECT_GT(near.GetHp(), 1000);
  EXPECT_GT(far.GetHp(), 1000);
  EXPECT_EQ(foe.GetHp(), 1000);
}

TEST_F(CharacterTest, HerOrbMendsAFriendOnItsWayToAFoe) {
  PlayAs(35005);
  clsMonster &friendly = SpawnDummy({0, 300}), &foe = SpawnDummy({0, 700});
  friendly.SetCamp(Hero().GetCamp());
  friendly.SetHp(1000);
  EXPECT_GT(Dealt(foe, kAttack), 0);
  EXPECT_GE(friendly.GetHp(), 2000);
}

TEST_F(CharacterTest, TheSummonersDragonsFightForHerAndThenLeave) {
  const double health = PlayAs(35021).GetHp();
  DEBUG_FLAG().PAUSEAI = false;
  const clsMonster& dummy = SpawnDummy({0, 800});
  EXPECT_GT(Dealt(dummy, kFirst, 0, 6), 0);
  EXPECT_THAT(ObjsOf(ObjKind::Monster), testing::SizeIs(3));
  Seconds(16);
  EXPECT_THAT(ObjsOf(ObjKind::Monster), testing::SizeIs(1));
  Dealt(dummy, kFinal);
  EXPECT_GT(Dealt(dummy, kThird, 0, 6), 0) << "the great one, while she only changes her wings";
  EXPECT_EQ(Hero().GetHp(), health);
}

TEST_F(CharacterTest, TheParryTurnsABlowAndAnswersIt) {
  clsPlayer& hero = PlayAs(35023);
  clsMonster& foe = SpawnDummy();
  const auto blow = [&] {
    const double before = hero.GetHp();
    Run("减生命(900)", foe, hero);
    return before - hero.GetHp();
  };
  const double open = blow();
  EXPECT_EQ(Dealt(foe, kSecond, 0, 4.5), 0) << "without a blow there is no answer";

  Hold(kSecond, 0.2);
  EXPECT_LT(blow(), open / 5);
  Seconds(0.5);
  EXPECT_LT(foe.GetHp(), foe.GetMaxHp());
  EXPECT_EQ(foe.GetState(), ActState::Stun);
  EXPECT_TRUE(hero.HasBuff(1524));
}

TEST_F(CharacterTest, HerShadowFightsBesideTheParrierWithHerStrengthAndThenLeaves) {
  PlayAs(35023);
  DEBUG_FLAG().PAUSEAI = false;
  clsMonster& foe = SpawnDummy({0, 700});
  Give(foe, {{"NotHitBack", true}});
  Dealt(foe, kFinal, 0, 3);
  ASSERT_THAT(ObjsOf(ObjKind::Shadow), testing::SizeIs(1));
  Hero().SetPosition(Hero().PointAhead(-900));
  double before = foe.GetHp();
  Seconds(6);
  const double dealt = before - foe.GetHp();
  EXPECT_GT(dealt, 1.5 * Hero().GetAtk());
  Give(Hero(), {{"Atk", 3 * Hero().GetAtk()}});
  before = foe.GetHp();
  Seconds(6);
  EXPECT_GT(before - foe.GetHp(), 2 * dealt);
  Seconds(3);
  EXPECT_THAT(ObjsOf(ObjKind::Shadow), testing::IsEmpty());
}

TEST_F(CharacterTest, TheFinalSkillOfWhoTransformsAndOfTheSummonerIsSeenForItsTime) {
  const auto isStar = [] {
    const MeshElement* const form = Hero().GetEntity()->FindElement("form001");
    return form && form->visible && !Hero().GetEntity()->FindElement("fashion001")->visible;
  };
  PlayAs(35019);
  const clsMonster& foe = SpawnDummy({0, 300});
  EXPECT_GT(Dealt(foe, kFinal), 4 * Hero().GetMagAtk()) << "the blow goes on";
  EXPECT_TRUE(isStar());
  Seconds(30);
  EXPECT_FALSE(isStar());

  for_maker().Call("c_change_shape_id"_n, {35021});
  WaitForModel(Hero());
  const auto isSpiritSeen = [] {
    const std::span<const AttachData> worn = Hero().attachments.GetItems();
    const auto spirit = std::ranges::find(worn, 30205, &AttachData::shapeid);
    return spirit != worn.end() && spirit->obj->IsVisible();
  };
  Hero().SetOp(100);
  Hold(kFinal);
  Seconds(5);
  EXPECT_TRUE(isSpiritSeen());
  Seconds(8);
  EXPECT_FALSE(isSpiritSeen());
}

TEST_F(CharacterTest, EachLegendaryMarkStrengthensWhoBearsIt) {
  clsPlayer& hero = PlayAs(35006);
  Give(hero, {{"CritRate", 0}});
  clsMonster& foe = SpawnDummy();
  const auto blow = [&] {
    foe.SetHp(foe.GetMaxHp());
    Run("减生命(0)", hero, foe);
    return foe.GetMaxHp() - foe.GetHp();
  };
  constexpr int kFirstMark = 901, kLastMark = 930, kThirdCharge = 906;
  const std::set<int> kOfSkills{904, kThirdCharge, 913, 918, 925, 926};
  const double plain = blow();
  for (int mark = kFirstMark; mark <= kLastMark; ++mark) {
    hero.GetBuffMgr().AddBuff(mark, {});
    EXPECT_NEAR(blow() / plain, kOfSkills.contains(mark) ? 1 : 1.1, 0.02) << mark;
    hero.GetBuffMgr().DelBuffById("Test"_n, mark);
  }

  const auto ambushes = [this] {
    int casts = 0;
    for (int press = 0; press < 4; ++press) {
      Hold(kFirst);
      casts += Hero().GetState() == ActState::Skill;
      Seconds(1.5);
    }
    Seconds(30);
    return casts;
  };
  EXPECT_EQ(ambushes(), 2);
  hero.GetBuffMgr().AddBuff(kThirdCharge, {});
  EXPECT_EQ(ambushes(), 3);
}

TEST_F(CharacterTest, WhoLiesFallenSeesGreyUntilHeStandsAgain) {
  clsPlayer& hero = PlayAs(35010);
  const auto isGrey = [this] {
    Seconds(0.1);
    const Render::Stage* const stage = host().render.FindStage("screen_gray"_n);
    return stage && stage->active;
  };
  EXPECT_FALSE(isGrey());
  hero.DoDead();
  EXPECT_TRUE(isGrey());
  hero.RebornPlayer(false);
  EXPECT_FALSE(isGrey());
}

TEST_F(CharacterTest, TheHeroOfThePrologueBlinksToItsTargetAndDashesThreeTimes) {
  PlayAs(35012);
  const clsMonster& dummy = SpawnDummy({0, 800});
  Seconds(0.5);  // it is marked
  EXPECT_GT(Dealt(dummy, kSecond), 0);
  EXPECT_GT(Hero().GetPosition().z, 2048 + 500);
  for (const int step : {1207, 1208, 1209}) {
    Hold(kThird);
    EXPECT_EQ(SkillCast(), step);
    Seconds(0.45);
  }
}

TEST_F(CharacterTest, TheAbyssSeizesTheThreeNearestAndRepeatsTheLastSkill) {
  PlayAs(35022);
  const clsMonster& nearest = SpawnDummy({0, 300});
  const clsMonster &left = SpawnDummy({400, 200}), &right = SpawnDummy({-400, 200});
  const clsMonster& farthest = SpawnDummy({0, 700});
  const double withoutEcho = Dealt(nearest, kSecond, 0, 16);
  for (const clsMonster* const seized : {&nearest, &left, &right}) {
    EXPECT_LT(seized->GetHp(), seized->GetMaxHp());
    EXPECT_LT(GroundDistance(seized->GetPosition(), Hero().GetPosition()), 250);
  }
  EXPECT_EQ(farthest.GetHp(), farthest.GetMaxHp());
  Dealt(nearest, kFirst);
  EXPECT_GT(Dealt(nearest, kSecond), 2 * withoutEcho);
}

TEST_F(CharacterTest, TheAbyssTakesTheAuraOfAnElite) {
  constexpr int kAura = 10045;
  PlayAs(35022);
  clsMonster& elite = SpawnDummy({0, 300});
  elite.GetBuffMgr().AddBuff(kAura, {.CasterFid = elite.GetObjUid()});
  Dealt(elite, kSecond);
  EXPECT_FALSE(elite.HasBuff(kAura));
  EXPECT_TRUE(Hero().HasBuff(kAura));
  Seconds(8);
  EXPECT_FALSE(Hero().HasBuff(kAura));
}

TEST_F(CharacterTest, TheSecondFormHasItsOwnRigAndSkillsForAWhile) {
  PlayAs(35022);
  Hold(kFinal);
  for (const auto& [wait, rig, attack] : {std::tuple{3, 1023, 1421}, {20, 1022, 1401}}) {
    Seconds(wait);
    EXPECT_EQ(Rig(), rig);
    Hold(kAttack);
    EXPECT_EQ(SkillCast(), attack);
    EXPECT_EQ(Hud().FindToldSkill(SkillSlot::BaseSkill)->name, SkillInfo::kTable.At(attack).name);
  }
}

TEST_F(CharacterTest, TheWindOfHisSecondClawReachesFartherThanTheFirst) {
  PlayAs(35022);
  Hold(kFinal);
  Seconds(3);
  const clsMonster& far = SpawnDummy({0, 700});
  Key(kAttack, true);
  ASSERT_TRUE(FramesUntil([] { return SkillCast() == 1422; }));
  EXPECT_EQ(far.GetHp(), far.GetMaxHp());
  Key(kAttack, false);
  Seconds(1);
  EXPECT_LT(far.GetHp(), far.GetMaxHp());
}

}  // namespace

#include "base/combatConst.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/player.h"
#include "combat/services.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillInfo.h"
#include "sim/sharedStageFixture.h"
#include "world/kind/clsDropObj.h"

namespace {

// The mate plays a character, and does not run the monsters: its hits are worked out elsewhere.
class SharedKitTest : public SharedStageTest {
 protected:
  void MatePlays(int character, int beside = 35010) {
    LogInBoth(beside == character ? "guest" : std::to_string(beside), std::to_string(character));
    EnterRing();
  }
  void EnterRing() {
    Enter(*this, mate);
    m_Theirs = On(mate, [] { return HeroFighter()->GetObjUid(); });
    DEBUG_FLAG().PAUSEAI = true;
  }
  clsBaseFighter& Theirs() const { return *FindFighter(m_Theirs); }  // as the current client has it

  void PlaceThem() {
    On(mate, [&] {
      Theirs().SetPosition({1536, 0, 500});
      Theirs().SetRotationY(Const::PI);
    });
  }
  // The own client runs it, unless another one is given.
  clsBaseFighter& CallDummy(double distance, int Id = 4, Player* runner = nullptr) {
    constexpr int kLevel = 200;
    const Vec3 place = On(mate, [&] { return Theirs().PointAhead(distance); });
    On(runner ? *runner : *this, [&] {
      for_caller().Send("s_client_create_monster",
                        {UserMgr().HEROUID, Id, place.x * 1000, place.z * 1000, 1, kLevel, 0, 0});
    });
    Both(45);
    return *AsFighter(ObjsOf(ObjKind::Monster).back());
  }
  // Gives the skill.
  const SkillInfo& Press(SkillSlot slot, double seconds = 2.5) {
    const SkillInfo* const skill = On(mate, [&] {
      Theirs().SetOp(100);
      Theirs().GetCompObj<clsCoolDownComp>()->ClearAllCD();
      EXPECT_EQ(CombatMgr::CastSkill(Theirs(), slot), CombatMgr::CastResult::Cast);
      return Theirs().casting.m_CurSkillInfo;
    });
    Wait(seconds);
    return *skill;
  }
  void Wait(double seconds) { Both(static_cast<int>(seconds * 30)); }

  ObjUid m_Theirs = 0;
};

class EachSharedKitTest : public SharedKitTest, public testing::WithParamInterface<int> {};

TEST_P(EachSharedKitTest, EveryButtonStrikesAndBothAgreeAtTheEnd) {
  using enum SkillSlot;
  MatePlays(GetParam(), GetParam() % 2 == 0 ? 35005 : 35021);
  for (const SkillSlot slot : {BaseSkill, FirstSkill, SecondSkill, ThirdSkill, FinalSkill}) {
    PlaceThem();
    const clsBaseFighter& dummy = CallDummy(280);
    const SkillInfo& skill = Press(slot);
    EXPECT_TRUE(skill.TargetCampType != 1 || dummy.GetHp() < dummy.GetMaxHp()) << skill.SkillId;
    for_caller().Send("s_nobj_die", {dummy.GetUid()});
  }
  DEBUG_FLAG().PAUSEAI = false;
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
  }
  ASSERT_TRUE(BothUntil([&] { return IsDecided() && On(mate, IsDecided); }, 300 * 30))
      << testing::PrintToString(Standing());
  BothUntil([&] { return Standing() == On(mate, Standing); }, 30);  // a heal may be under way
  EXPECT_EQ(Standing(), On(mate, Standing));
}

// Alone a player runs his foes himself.
TEST_P(EachSharedKitTest, EveryButtonStrikesAsHardAsAlone) {
  using enum SkillSlot;
  mate.faults.delay = 0;  // alone no buff comes late
  std::vector<double> alone;
  for (Player* const runner : {&mate, static_cast<Player*>(this)}) {
    alone.empty() ? MatePlays(GetParam()) : EnterRing();
    OnBoth([this] {
      DEBUG_FLAG().PAUSEAI = true;
      for (const Name rate : {"CritRate"_n, "MagCritRate"_n}) Theirs().OverrideVar(rate, 0);
    });
    std::vector<double> lost;
    for (const SkillSlot slot : {BaseSkill, FirstSkill, SecondSkill, ThirdSkill, FinalSkill}) {
      PlaceThem();
      const clsBaseFighter& dummy = CallDummy(280, 4, runner);
      OnBoth([] { host().time.FixSeed(7); });
      Press(slot, 5);
      lost.push_back(dummy.GetMaxHp() - dummy.GetHp());
      On(*runner, [uid = dummy.GetUid()] { for_caller().Send("s_nobj_die", {uid}); });
    }
    if (alone.empty()) alone = lost;
    for (std::size_t i = 0; i < lost.size(); ++i) EXPECT_NEAR(lost[i], alone[i], alone[i] * 0.05);
    OnBoth([] { stage::Leave(stage::LeaveFrom::Stars); });
    ASSERT_TRUE(AreBoth([] { return sceneMgr().IsMainScene() && HeroFighter(); }));
  }
}

INSTANTIATE_TEST_SUITE_P(Characters, EachSharedKitTest,
                         testing::Values(35001, 35002, 35003, 35004, 35005, 35006, 35007, 35008,
                                         35009, 35010, 35011, 35012, 35016, 35019, 35021, 35022,
                                         35023),
                         testing::PrintToStringParamName());

TEST_F(SharedKitTest, WhatAHitBringsTheAttackerReachesItAndAGuardHasTheValuesOfItsSkill) {
  MatePlays(35010);
  CallDummy(200);
  Press(SkillSlot::SecondSkill);
  EXPECT_TRUE(On(mate, [&] { return Theirs().HasBuff(10002); }));
  Press(SkillSlot::ThirdSkill, 1);
  EXPECT_EQ(On(mate, [&] { return Theirs().GetByName("AllDamageReduce").Number(); }), 0.4);
}

TEST_F(SharedKitTest, TheHealersSongReachesWhoIsNearAndHerSanctuaryHealsUntilItEnds) {
  MatePlays(35005);
  clsBaseFighter& hero = *HeroFighter();
  const double plain = hero.GetAtk();
  Press(SkillSlot::ThirdSkill, 1);
  EXPECT_GT(hero.GetAtk(), plain);
  const Vec3 near = hero.GetPosition();
  hero.SetPosition(near + Vec3{-600, 0, 700}, true, true);
  Wait(1);
  EXPECT_EQ(hero.GetAtk(), plain);

  hero.SetPosition(near, true, true);
  Lose(hero.GetUid(), hero.GetMaxHp() * 0.9);
  Press(SkillSlot::FinalSkill, 11);
  EXPECT_GT(hero.GetHp(), hero.GetMaxHp() / 2);
  EXPECT_FALSE(Theirs().HasBuff(10092));
  ExpectAgreement();
}

TEST_F(SharedKitTest, TheAuraOfAnEliteGoesOverToWhoSeizesIt) {
  constexpr int kDrummer = 21, kAura = 10045;
  MatePlays(35022);
  const clsBaseFighter& elite = CallDummy(300, kDrummer);
  ASSERT_TRUE(elite.HasBuff(kAura));
  Press(SkillSlot::SecondSkill);
  EXPECT_FALSE(elite.HasBuff(kAura));
  EXPECT_TRUE(Theirs().HasBuff(kAura));
  EXPECT_TRUE(On(mate, [&] { return Theirs().HasBuff(kAura); }));
}

TEST_F(SharedKitTest, AMissileMarksAFoeOfAnotherClient) {
  MatePlays(35003);
  const clsBaseFighter& dummy = CallDummy(300);
  Wait(2);  // it lands
  Press(SkillSlot::BaseSkill);
  EXPECT_TRUE(dummy.HasBuff(10039));
}

TEST_F(SharedKitTest, AnOrbMendsAFriendOfAnotherClient) {
  MatePlays(35005);
  clsBaseFighter& hero = *HeroFighter();
  hero.SetPosition(On(mate, [&] { return Theirs().PointAhead(250); }), true, true);
  Lose(hero.GetUid(), hero.GetMaxHp() * 0.5);
  Wait(1);
  const double before = hero.GetHp();
  Press(SkillSlot::BaseSkill);
  EXPECT_GE(hero.GetHp(), before + hero.GetMaxHp() / 100);
  ExpectAgreement();
}

TEST_F(SharedKitTest, AllSeeTheHealersLightJump) {
  MatePlays(35005);
  const auto isLit = [] { return ShowsAtItsCentre(*HeroFighter(), "heal_glow"_n); };
  EXPECT_FALSE(isLit());
  Press(SkillSlot::FirstSkill, 0);
  EXPECT_TRUE(BothUntil(isLit, 60));
}

TEST_F(SharedKitTest, ATauntHoldsAMonsterThatAnotherClientRuns) {
  MatePlays(35008);
  clsHatredMgr& threat = CallDummy(150).GetAiMgr()->threat;
  threat.AddHatredValue(*HeroFighter(), 1000);
  EXPECT_EQ(threat.GetTarget(), HeroFighter());
  Press(SkillSlot::SecondSkill, 1.5);
  threat.AddHatredValue(*HeroFighter(), 1e6);
  EXPECT_EQ(threat.GetTarget(), &Theirs());
  Wait(6);
  threat.AddHatredValue(*HeroFighter(), 1);
  EXPECT_EQ(threat.GetTarget(), HeroFighter());
}

// The one who gives a buff does not run its owner.
TEST_F(SharedKitTest, TheBuffsOfABossBurstAndSummonForBoth) {
  constexpr int kBurst = 1269, kLeavesAnother = 1261;
  MatePlays(35010);
  const ObjUid boss = CallDummy(300).GetObjUid();
  const int before = Monsters();
  for (const int buff : {kBurst, kLeavesAnother, kLeavesAnother}) {
    On(mate, [&] { FindFighter(boss)->GetBuffMgr().AddBuff(buff, {.CasterFid = m_Theirs}); });
    Wait(1);
  }
  EXPECT_LT(Theirs().GetHp(), Theirs().GetMaxHp());
  EXPECT_LT(HeroFighter()->GetHp(), HeroFighter()->GetMaxHp());
  EXPECT_EQ(Standing(), On(mate, Standing));
  EXPECT_EQ(Monsters(), before);

  On(mate,
     [&] { FindFighter(boss)->GetBuffMgr().DelBuffById(BuffReason::kAsked, kLeavesAnother); });
  Wait(1);
  EXPECT_EQ(Monsters(), before + 1);
  EXPECT_EQ(On(mate, Monsters), before + 1);
}

TEST_F(SharedKitTest, ALinkJoinsTwoUntilTheyRunApart) {
  constexpr int kChain = 10067, kFarEnd = 10068;
  MatePlays(35010);
  On(mate, [&] { Theirs().AddOwnBuff(kChain); });
  Wait(0.5);
  const auto drawnTo = [&] {
    const clsBuffData* const chain = Theirs().GetBuffDataMgr().GetAllBuffData().ById(kChain);
    return chain && chain->EffectList.size() == 1 ? chain->EffectList.front() : 0;
  };
  const ObjUid partner = drawnTo();
  ASSERT_TRUE(FindFighter(partner));
  EXPECT_EQ(On(mate, drawnTo), partner);
  EXPECT_TRUE(FindFighter(partner)->HasBuff(kFarEnd));
  On(mate, [&] { Theirs().SetPosition({1536, 0, 2600}, true, true); });
  Wait(1.5);
  EXPECT_FALSE(Theirs().HasBuff(kChain) || FindFighter(partner)->HasBuff(kFarEnd));
}

TEST_F(SharedKitTest, ASetBonusHasItsLevelForBoth) {
  constexpr int kJuggling = 802, kUnhurt = 805, kBulwark = 821, kLevel = 16;
  MatePlays(35010);
  const auto worth = [&] {
    clsBaseFighter& it = Theirs();
    return std::pair(it.GetByName("FlyHitComboDelta"_n).Number(),
                     it.GetByName("AllDamageAddDelta"_n).Number());
  };
  const auto [juggling, damage] = worth();
  for (const int bonus : {kJuggling, kUnhurt, kBulwark}) {
    On(mate,
       [&] { Theirs().GetBuffMgr().AddBuff(bonus, {.CasterFid = m_Theirs, .Level = kLevel}); });
  }
  Wait(0.5);
  EXPECT_EQ(worth(), std::pair(juggling + 60, damage + 35));
  EXPECT_EQ(On(mate, worth), worth());
  On(mate, [&] { Lose(m_Theirs, 1); });
  Wait(8);
  EXPECT_EQ(Theirs().GetBuffMgr().GetBuffById(10112)->GetLevel(), 9);
}

TEST_F(SharedKitTest, ACriticalHitWakesWhatWaitsForIt) {
  constexpr int kRuneSet = 70012, kKeener = 1075, kForgedSword = 81211, kIntent = 833;
  MatePlays(35010);
  On(mate, [&] {
    Theirs().AddOwnBuff(kRuneSet);
    Theirs().GetBuffMgr().AddBuff(kForgedSword, {.Param3 = "0.2"});
  });
  const clsBaseFighter& foe = CallDummy(200);
  for (const bool isCrit : {false, true}) {
    const Table blow{
        {"SubUid", foe.GetUid()}, {"AttackerUid", m_Theirs}, {"SubValue", 1}, {"IsCrit", +isCrit}};
    for_caller().Send("s_sub_hp", {Table::List({blow})});
    Wait(0.5);
    EXPECT_EQ(Theirs().HasBuff(kKeener), isCrit);
    EXPECT_EQ(Theirs().HasBuff(kIntent), isCrit);
  }
}

TEST_F(SharedKitTest, WhatSoulStonesAddIsKnownWhereverHisFoesAreRun) {
  constexpr int kStrengthensFinalSkill = 48221;
  LogInBoth("guest", "level60");
  EnterRing();
  const auto added = [this] {
    return godBodyService().GetPassiveValue(m_Theirs, kStrengthensFinalSkill);
  };
  EXPECT_GT(added(), 0);
  EXPECT_EQ(added(), On(mate, added));
}

TEST_F(SharedKitTest, WhoLeapsBackGoesOnFacingHisFoe) {
  MatePlays(35003);
  CallDummy(200);
  Press(SkillSlot::SecondSkill, 1);
  const auto yaw = [&] { return Theirs().GetRotationY(); };
  EXPECT_GT(std::cos(yaw() - On(mate, yaw)), 0.99);
}

TEST_F(SharedKitTest, AShieldTakesItsShareOfABlowAndBurstsWhenItIsUsedUp) {
  MatePlays(35008);
  Press(SkillSlot::FirstSkill);
  const clsBaseFighter& foe = CallDummy(200);
  const double foeHad = foe.GetHp(), whole = Theirs().GetMaxHp();
  for (const double left : {1.0, 0.9}) {
    const Table blow{
        {"SubUid", m_Theirs}, {"AttackerUid", foe.GetUid()}, {"SubValue", whole * 0.14}};
    for_caller().Send("s_sub_hp", {Table::List({blow})});
    Wait(0.5);
    EXPECT_NEAR(Theirs().GetHp(), whole * left, 2);
    EXPECT_EQ(Theirs().HasBuff(10034), left == 1);
  }
  EXPECT_EQ(foe.GetHp(), foeHad - 1);

  Press(SkillSlot::FirstSkill);
  const double struck = foe.GetHp();
  Wait(6);
  EXPECT_LT(foe.GetHp(), struck - whole * 0.05) << "what is left of it at its end strikes, too";
}

TEST_F(SharedKitTest, ABossWhoseArmourIsGoneLiesDownOnBothScreens) {
  MatePlays(35008);
  const clsBaseFighter& boss = CallDummy(300, 12010);
  const auto strike = [&](const Value& attacker) {
    const Table blow{{"SubUid", boss.GetUid()},
                     {"AttackerUid", attacker},
                     {"SubValue", std::ceil(boss.GetMaxHp() * 0.3)}};
    for_caller().Send("s_sub_hp", {Table::List({blow})});
    Wait(0.5);
    const ActState there = On(mate, [&] { return FindFighter(boss.GetObjUid())->GetState(); });
    EXPECT_EQ(there, boss.GetState());
    return there;
  };
  EXPECT_EQ(strike(boss.GetUid()), ActState::Idle);
  EXPECT_EQ(strike(m_Theirs), ActState::Faint);
  Wait(6);
  EXPECT_TRUE(boss.IsIdle());
}

TEST_F(SharedKitTest, DragonsLeaveInTimeAndAWingBeatsOnce) {
  MatePlays(35021);
  Press(SkillSlot::FirstSkill);
  EXPECT_EQ(Monsters(), 2);
  Press(SkillSlot::ThirdSkill, 7);
  EXPECT_EQ(Theirs().GetBuffMgr().GetBuffMergeCountById(1502), 3);
  Wait(12);
  EXPECT_EQ(Monsters() + On(mate, Monsters), 0);
}

TEST_F(SharedKitTest, AFireThatIsLeftBehindBurnsWhoStepsIntoIt) {
  MatePlays(35009);
  Press(SkillSlot::FirstSkill, 0.4);
  const auto fires = [] { return ObjsOf(ObjKind::Trigger).size(); };
  EXPECT_EQ(fires(), 1u);
  EXPECT_EQ(On(mate, fires), 1u);
  const Vec3 fire = ObjsOf(ObjKind::Trigger).front()->GetPosition();
  clsBaseFighter& dummy = CallDummy(900);
  EXPECT_EQ(dummy.GetHp(), dummy.GetMaxHp());
  dummy.SetPosition(fire, true, true);
  Wait(1);
  const double left = dummy.GetHp();
  EXPECT_LT(left, dummy.GetMaxHp());
  EXPECT_EQ(fires() + On(mate, fires), 0u);
  Wait(1);
  EXPECT_LT(dummy.GetHp(), left);  // who has been in it goes on burning
}

TEST_F(SharedKitTest, TheSecondFormComesWithItsSkillsAndGoesWithThem) {
  MatePlays(35022);
  Press(SkillSlot::FinalSkill, 3);
  EXPECT_EQ(Theirs().GetShapeId(), 1023);
  EXPECT_EQ(Press(SkillSlot::BaseSkill, 20).SkillId, 1421);
  EXPECT_EQ(Theirs().GetShapeId(), 1022);
  EXPECT_EQ(Press(SkillSlot::BaseSkill).SkillId, 1401);
}

TEST_F(SharedKitTest, TheDamageThatASwordStoresIsKnownWhereItIsRepaid) {
  MatePlays(35023);
  CallDummy(200);
  Press(SkillSlot::FirstSkill);
  EXPECT_GT(CombatDataOf(&Theirs())->GetConfineHurt(), 0);
}

// Nobody else strikes. What a blow brings its striker comes about at his client, though the other
// one works it out.
class AloneTest : public SharedKitTest {
 protected:
  void MatePlaysAlone(int character) {
    MatePlays(character);
    On(mate, [] { DEBUG_FLAG().PAUSEAI = true; });
  }
  int CountStrikes(SkillSlot slot, double distance) {
    const clsBaseFighter& foe = CallDummy(distance);
    double left = foe.GetHp();
    int strikes = 0;
    Press(slot, 0);
    for (int frame = 0; frame < 120; ++frame) {
      Both(1);
      if (foe.GetHp() < std::exchange(left, foe.GetHp())) ++strikes;
    }
    return strikes;
  }
};

TEST_F(AloneTest, AKillHalvesAWait) {
  constexpr int kReward = 9507;
  MatePlaysAlone(35023);
  for (const bool kills : {false, true}) {
    const clsBaseFighter& foe = CallDummy(200);
    for (const double left : {1e6, 10.0}) {  // a client can't tell of more at once
      if (kills) Lose(foe.GetUid(), foe.GetHp() - left);
      Wait(0.2);
    }
    Press(SkillSlot::ThirdSkill, 8);
    const bool waits =
        On(mate, [&] { return Theirs().GetCompObj<clsCoolDownComp>()->IsInCoolDown(kReward); });
    EXPECT_EQ(waits, !kills);
    if (!kills) for_caller().Send("s_nobj_die", {foe.GetUid()});
  }
}

TEST_F(AloneTest, AWheelStrikesInEachOfItsTurns) {
  MatePlaysAlone(35016);
  EXPECT_EQ(CountStrikes(SkillSlot::SecondSkill, 150), 4);
}

TEST_F(AloneTest, AllSweepsOfTheLargeFormMeetWhoIsNear) {
  MatePlaysAlone(35008);
  EXPECT_EQ(CountStrikes(SkillSlot::FinalSkill, 200), 4);
}

TEST_F(AloneTest, ASparkLiesWhereItCanBeCalledIn) {
  MatePlaysAlone(35008);
  CallDummy(150);
  Press(SkillSlot::SecondSkill);
  EXPECT_EQ(CallInOrbs(Theirs()), 0);
  EXPECT_EQ(On(mate, [&] { return CallInOrbs(Theirs()); }), 1);
}

TEST_F(AloneTest, DragonsObeyNobodyButTheirSummoner) {
  constexpr int kWhelp = 76001, kPointingBlow = 9404;
  MatePlaysAlone(35021);
  const clsBaseFighter& mine = CallDummy(-300, kWhelp);
  Press(SkillSlot::FirstSkill);
  const ObjUid prey = CallDummy(250).GetObjUid();
  On(mate, [&] { CombatMgr::CastExtraSkill(Theirs(), kPointingBlow); });
  Wait(1.5);
  const auto hunters = [&] {
    return std::ranges::count_if(ObjsOf(ObjKind::Monster), [&](clsSceneObj* object) {
      return AsFighter(object)->GetAiMgr()->targets.LockTargetUid == prey;
    });
  };
  EXPECT_EQ(On(mate, hunters), 2);

  Press(SkillSlot::FinalSkill, 2);  // they give their lives for a larger one
  EXPECT_TRUE(mine.IsAlive());
  EXPECT_EQ(Monsters(), 3);
  ExpectAgreement();
}

// The one who is held is run by another client than who holds it.
class HeldTest : public SharedKitTest {
 protected:
  void ExpectHeld(SkillSlot slot, double from) {
    const ObjUid dummy = CallDummy(from).GetObjUid();
    const auto place = [dummy] { return FindFighter(dummy)->GetPosition(); };
    const Vec3 before = place();
    Press(slot, 4);
    EXPECT_GT(GroundDistance(before, place()), 250);
    constexpr double kStep = 60;  // of a dash, by which one client may be ahead
    EXPECT_LT(GroundDistance(place(), On(mate, place)), 1.5 * kStep);
  }
};
TEST_F(HeldTest, ADashCarriesItAlong) {
  MatePlays(35007);
  ExpectHeld(SkillSlot::ThirdSkill, 300);
}
TEST_F(HeldTest, AGripPullsItOnBothScreens) {
  MatePlays(35022);
  ExpectHeld(SkillSlot::SecondSkill, 500);
}

TEST_F(SharedKitTest, ABlinkIsSeenAndStrikesWhereItEnds) {
  MatePlays(35012);
  const clsBaseFighter& dummy = CallDummy(800);
  Press(SkillSlot::SecondSkill);
  EXPECT_LT(dummy.GetHp(), dummy.GetMaxHp());
  EXPECT_LT(GroundDistance(Theirs().GetPosition(), dummy.GetPosition()), 400);
}

}  // namespace

/*
 * Follows a strike from the attack volume of an animation to the reaction of its target and the
 * number that floats up. Swing plays a clip with attack keys, so that target search, filter and
 * hit effects run as in a fight; other tests use Run or DealPlainHit to start at the effects.
 * Small functions added to the rule book let skill rows record what a phase sees, or remove
 * targets and fighters in the middle of it. The Knock tests check the underlying sums without a
 * fight.
 */
#include "combat/hit/dealing.h"
#include "combat/hit/hitFixture.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/hit/knock.h"
#include "combat/hit/numberStyle.h"

namespace {

// The book takes plain functions as template arguments, which cannot capture anything, so they
// reach the notes of the running test through this pointer. The fixture sets it before a skill can
// run.
Lines* g_Notes = nullptr;

// Tells what a phase sees.
void NoteStrike(SkillContext& context, Name phase) {
  const HitInfo& hit = context.Hit;
  // The stop is read from the attacker and the rest from the hit, so a note also tells whether the
  // attacker was already halted.
  g_Notes->push_back(phase.Str() + (hit.BloodEff ? " blood" : "") + (hit.SladeEff ? " flash" : "") +
                     (hit.Silent ? " silent" : "") +
                     (context.Attacker.GetHitStop() > 0 ? " stopped" : ""));
}

// Needs at least one target in the list.
void DropFirstTarget(SkillContext& context) {
  context.Hit.TargetList.erase(context.Hit.TargetList.begin());
}

void RemoveFighter(clsBaseFighter* fighter) { CurBattle()->DelSceneObjByUid(fighter->GetUid()); }

}  // namespace

class StrikeTest : public HitTest {
 protected:
  StrikeTest() {
    g_Notes = &notes;
    Book<SkillContext>().Add<NoteStrike>("note");
    Book<SkillContext>().Add<DropFirstTarget>("dropFirst");
    Book<SkillContext>().Add<RemoveFighter>("remove");
  }

  Lines notes;
};

TEST_F(StrikeTest, EachKeyStrikesEachFoeInReachOnceInAPlay) {
  WriteSkills({"TargetCampType = 1, HitSkillEffect = do 减生命() end"});
  clsPlayer& hero = BeginPlain();
  clsMonster &near = SpawnDummy(), &far = SpawnDummy({0, 900}), &ally = SpawnDummy({100, 0});
  ally.SetCamp(hero.GetCamp());
  EXPECT_FALSE(hero.GetActionComp().IsFightState());
  // Both keys reach 300, so the near foe is struck twice, once for each, although a ball stays in
  // force over several frames. The foe at 900 is out of reach, and the ally is spared for its
  // camp.
  Swing(hero, {{.AtkBoxIndex = 1}, {.AtkBoxIndex = 2}});
  Frames(8);
  EXPECT_TRUE(hero.GetActionComp().IsFightState());
  EXPECT_EQ(near.GetHp(), 98000);
  EXPECT_EQ(far.GetHp(), 100000);
  EXPECT_EQ(ally.GetHp(), 100000);
  EXPECT_EQ(hero.GetHp(), 100000);
  EXPECT_EQ(hero.strikes.m_CurAtkBoxIndex, 2);
  EXPECT_THAT(hero.strikes.CurAttackTargets, ElementsAre(near.GetObjUid()));
  EXPECT_TRUE(near.hits.IsHitState());

  // A new play forgets whom the last one struck, so the same foe can be hit again.
  Swing(hero, {{}});
  Frames(3);
  EXPECT_EQ(near.GetHp(), 97000);
}

TEST_F(StrikeTest, TheFilterComesFirstAndTheFirstHitsHaveTheEffects) {
  WriteSkills({R"(TargetFilter = do note("filter"); dropFirst() end,
                  HitSkillEffect = do note("hit"); 减生命() end)"});
  BeginPlain();
  clsMonster& attacker = SpawnDummy({0, 1000});
  clsMonster& dropped = SpawnDummy({0, 1100});
  for (const double x : {-100, 100, 150}) SpawnDummy({x, 1000});
  Swing(attacker, {{.SelfHitStop = 100}});
  Frames(12);
  // The filter runs once, before the hit stop begins. Of the three targets it leaves, the first
  // has blood and flash, the second just the flash and the third neither; the last two are silent.
  // The dropped target uses up none of these places.
  EXPECT_THAT(notes, ElementsAre("filter", "hit blood flash stopped", "hit flash silent stopped",
                                 "hit silent stopped"));
  EXPECT_EQ(dropped.GetHp(), 100000);
}

TEST_F(StrikeTest, AttackerAndTargetMayGoInTheMiddleOfAHit) {
  // What follows the removal in a phase must cope with a fighter that is gone. Two foes are in
  // reach, so in the second row the attacker also vanishes while a target is still waiting for its
  // turn.
  WriteSkills(
      {"HitSkillEffect = do remove(Hitter); 减生命(); 浮空(20, 5, 20, 5); 抓取(9, 9, 3, 3) end",
       "HitSkillEffect = do remove(Attacker); 减生命(); 硬直(5) end"});
  BeginPlain();
  for (const int skill : {kSkill, kSkill + 1}) {
    clsMonster& attacker = SpawnDummy({0, 1000});
    SpawnDummy({0, 1100});
    SpawnDummy({0, 900});
    Swing(attacker, {{}}, skill);
    Frames(40);
  }
  EXPECT_THAT(Numbers(), IsEmpty());
}

TEST_F(StrikeTest, ABreakerTakesHalfOfAMechanismAndNothingElse) {
  WriteSkills({"HitSkillEffect = do 减生命() end"});
  clsPlayer& hero = BeginPlain();
  clsMonster &lever = SpawnDummy(), &monster = SpawnDummy({100, 0});
  Give(lever, {{"ActionTemplet", "机关"}, {"MaxHp", 101}, {"Hp", 101}});
  Swing(hero, {{.DamageId = 999}});
  Frames(3);
  // Damage row 999 goes by the target's health and not by the attack: half of 101 is rounded up to
  // 51, which leaves 50.
  EXPECT_EQ(lever.GetHp(), 50);
  EXPECT_EQ(monster.GetHp(), 100000);
}

TEST_F(StrikeTest, ALossIsToldBeforeItIsTakenAndKillsOnce) {
  clsPlayer& hero = BeginPlain();
  clsMonster& victim = SpawnDummy();
  victim.SetHp(40);
  victim.AddEvent("test", {"OBJ_HP_CHANGE", "Hp"}, [&](const Raised& event) {
    notes.push_back(Line(event.name, {victim.GetHp(), victim.IsDead()}));
  });
  HitInfo hit = Key({.DamageTimes = {30, 30, 99}});
  hit.DeadType = DeathKind::Standing;
  hit = Run("扣除生命(101)", hero, victim, hit);
  // Keeps the notes up to the end of the loss and drops those of the death that follows.
  notes.resize(3);
  EXPECT_THAT(notes, ElementsAre("OBJ_HP_CHANGE 40 false", "Hp 10 false", "Hp 0 false"));
  // The last number is what remains of 101 after 30 and 30, not the 99 of the key. The health
  // stops at 0, while HpAfter goes on to 40 - 101 = -61.
  EXPECT_THAT(Numbers(), ElementsAre("30", "30", "41"));
  EXPECT_EQ(hit.HpAfter, -61);
  EXPECT_EQ(victim.GetState(), ActState::Dead);
}

TEST_F(StrikeTest, TheKillingHitChoosesTheDeath) {
  clsPlayer& hero = BeginPlain();
  const auto strikeDown = [&](clsMonster& victim, DeathKind kind) -> clsMonster& {
    victim.SetHp(1);
    HitInfo hit;
    hit.DeadType = kind;
    Run("减生命()", hero, victim, hit);
    EXPECT_TRUE(victim.IsDead());
    return victim;
  };
  const auto kill = [&](DeathKind kind, const Table& attributes = {}) -> clsMonster& {
    clsMonster& victim = SpawnDummy();
    Give(victim, attributes);
    return strikeDown(victim, kind);
  };
  EXPECT_FALSE(kill(DeathKind::Standing).IsVisible());
  // Both are spawned before either is struck, so that the two kills fall into the same frame.
  clsMonster &second = SpawnDummy(), &third = SpawnDummy();
  EXPECT_FALSE(strikeDown(second, DeathKind::Standing).IsVisible());
  EXPECT_TRUE(strikeDown(third, DeathKind::Standing).IsVisible());  // one bursts in each frame
  EXPECT_EQ(kill(DeathKind::Ordinary).GetState(), ActState::Dead);
  EXPECT_EQ(kill(DeathKind::Launched, {{"IsBossHpStrand", true}}).GetState(), ActState::Dead);
  // The default death throws the body into the air, even that of a monster with NotHitFly. The row
  // above shows that IsBossHpStrand does prevent a launch.
  EXPECT_EQ(kill(DeathKind::Unset, {{"NotHitFly", true}}).GetState(), ActState::FlyUp);
  EXPECT_TRUE(FramesUntil([] { return ObjsOf(ObjKind::Monster).empty(); }));
}

TEST(Knock, AStaggerWaitsOrHurries) {
  // An animation of 600 ms has to play at double speed to fit into 300. 1200 would need a speed of
  // 4 but is held at 3, and a time of zero gives that same limit.
  EXPECT_EQ(knock::FitStiff(600, 0, 300, 0).speed, 2);
  EXPECT_EQ(knock::FitStiff(1200, 0, 300, 0).speed, 3);
  EXPECT_EQ(knock::FitStiff(100, 100, 0, 0).speed, 3);
  EXPECT_EQ(knock::FitStiff(200, 100, 500, 60).stiff, 460);
}

TEST(Knock, WhatComesDownOnSomebodyThrowsHimAwayFromItsAttacker) {
  HitInfo hit;
  hit.AtkRound = true;
  hit.AtkBoxPos = Vec3{100, 0, 100};
  const Vec3 attacker{100, 0, 900};
  // A round blow throws away from its own centre, here along x, which is a quarter turn. In the
  // second check the target is right above the centre and has no such direction, so it flies away
  // from the attacker, towards lower z.
  EXPECT_NEAR(knock::Direction(hit, attacker, 1, {200, 0, 100}), Const::PI / 2, 1e-6);
  EXPECT_NEAR(knock::Direction(hit, attacker, 1, {100, 50, 100}), Const::PI, 1e-6);
}

TEST_F(StrikeTest, ALaunchComesDownWhereItWasWorkedOut) {
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  const Vec3 start = target.GetPosition();
  // The first two numbers are for a target on the ground and the last two for one in the air. This
  // target stands, so its upward speed is 0 and it is not launched.
  EXPECT_FALSE(Run("浮空(0, 10, 30, 10)", hero, target).IsFly);
  Run("浮空(30, 10, 0, 0); 硬直(5)", hero, target, Key({.SufferHitStop = 100}));
  ASSERT_EQ(target.GetState(), ActState::FlyUp);
  EXPECT_EQ(target.GetHitStop(), 4);
  // A copy, since the fighter's own record changes during the flight and is gone at its end.
  const FlyUpInfo flight = *target.reactions.m_FlyUpInfo;
  EXPECT_EQ(flight.MoveFrame, knock::FlightFrames(0, 30));
  EXPECT_NEAR(flight.FinalPos.z, start.z + 10 * flight.MoveFrame, 0.01);

  ASSERT_TRUE(FramesUntil([&] { return target.reactions.m_FlyUpInfo->IsBounce; }));
  // A step is 10 long, so the bounce may be noticed up to one step away from the place.
  EXPECT_NEAR(target.GetPosition().z, flight.FinalPos.z, 10.01);  // but for its last step
  EXPECT_TRUE(FramesUntil([&] { return target.IsIdle(); }));
  EXPECT_FALSE(target.reactions.m_FlyUpInfo);
}

TEST_F(StrikeTest, AStaggerPushesBackAndKeepsTheLaunchedUp) {
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  const double start = target.GetPosition().z;
  Run("硬直(4); 硬直(4)", hero, target);
  ASSERT_TRUE(target.reactions.m_HitProcInfo);
  EXPECT_TRUE(target.looks.IsOn(MaterialLook::OnHurt));
  ASSERT_TRUE(FramesUntil([&] { return target.IsIdle(); }));
  // Two staggers in one hit push no further than one: 4 a frame for the time of a single stagger.
  EXPECT_NEAR(target.GetPosition().z, start + 4 * knock::Frames(target.hits.GetStaggerTime(2)),
              0.1);
  EXPECT_FALSE(target.looks.IsOn(MaterialLook::OnHurt));

  Run("浮空(30, 0, 0, 0)", hero, target);
  Frames(3);
  Run("硬直(4, 12, 0)", hero, target);
  // In the air the second argument becomes the new upward speed, which keeps the target from
  // falling.
  EXPECT_EQ(target.reactions.m_FlyUpInfo.value().SpeedY, 12);

  clsMonster& firm = SpawnDummy();
  firm.immunity.OnNoHitAct();
  Run("硬直(4); 浮空(30, 0, 30, 0)", hero, firm);
  EXPECT_TRUE(firm.IsIdle());
}

TEST_F(StrikeTest, AGrabHoldsBeforeTheAttackerAndLetsGo) {
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy({200, 400});
  Run("抓取(80, 120, 4, 10, true)", hero, target);
  const Ref<Effect> effect = target.reactions.m_CatchInfo.value().CenterEffect;
  Frames(7);
  EXPECT_LT(math::distance3(target.GetPosition(), hero.GetPosition() + Vec3{0, 80, 120}), 0.01);
  EXPECT_TRUE(effect);
  ASSERT_TRUE(FramesUntil([&] { return target.GetState() != ActState::Caught; }));
  Frames();
  // The reference turns false once its effect is gone, a frame after the release.
  EXPECT_FALSE(effect);
  EXPECT_TRUE(target.GetEntity()->IsAutoUpdate());
}

TEST_F(StrikeTest, APlainHitKnocksBackByItsKey) {
  clsPlayer& hero = BeginPlain();
  clsMonster& monster = SpawnDummy();
  const auto stateAfter = [&](const HitData& key) {
    // Waits until the reaction before has ended, so that the state returned belongs to this key.
    // The immunities set further down stay on, which is why the cases without them come first.
    EXPECT_TRUE(FramesUntil([&] { return hero.IsIdle(); }));
    HitInfo hit(key);
    hit.Attacker = &monster;
    DealPlainHit(hero, hit);
    EXPECT_GT(hit.Damage, 0);
    return hero.GetState();
  };
  EXPECT_EQ(stateAfter({.SpeedZ = 10}), ActState::Hit);
  EXPECT_EQ(stateAfter({.SpeedY = 20}), ActState::FlyUp);
  EXPECT_EQ(stateAfter({.NoHitAct = 2}), ActState::Idle);
  hero.immunity.SetMinNoHitAct(true);
  EXPECT_EQ(stateAfter({}), ActState::Idle);
  hero.SetDefaultNoHitAct(true);
  // A key that ignores the parry gets through the firm stand that has just stopped a plain one.
  EXPECT_EQ(stateAfter({.IsIgnoreParry = true}), ActState::GuardBreak);
  EXPECT_TRUE(CurBattle()->IsPause());  // slow motion
}

TEST_F(StrikeTest, AGuardHoldsUntilABlowBreaksIt) {
  clsPlayer& hero = BeginPlain();
  clsMonster& guard = SpawnDummy();
  guard.immunity.SetMinNoHitAct(true);
  for (const char* const knock : {"硬直(5)", "浮空(20, 5, 20, 5)"}) {
    Run(knock, hero, guard);
    EXPECT_EQ(guard.GetState(), ActState::Idle);
  }
  Run("硬直(5)", hero, guard, Key({.IsIgnoreParry = true}));
  EXPECT_EQ(guard.GetState(), ActState::Hit);
  // The two blows that were held have left no number of their own.
  EXPECT_THAT(Numbers(), ElementsAre("break"));
}

TEST_F(StrikeTest, TheStyleOfANumberTellsWhoHitWhom) {
  clsPlayer& hero = BeginPlain();
  clsMonster &foe = SpawnDummy(), &ally = SpawnDummy();
  ally.SetCamp(hero.GetCamp());
  struct Case {
    clsBaseFighter *attacker, *target;
    bool HitInfo::*flag;
    Name style;
  };
  // The style depends on both sides: the hero has his own set, a fighter of his camp has the
  // partner set, and giving and taking differ. A heal without an attacker, whose id is then 0,
  // uses the hero's own style.
  const Case cases[] = {{&hero, &foe, &HitInfo::Silent, "普攻"},
                        {&foe, &hero, &HitInfo::Silent, "普攻受击"},
                        {&ally, &foe, &HitInfo::Silent, "伙伴队友-普攻"},
                        {&foe, &ally, &HitInfo::Silent, "伙伴队友-普攻受击"},
                        {&hero, &foe, &HitInfo::IsCrit, "暴击"},
                        {&foe, &hero, &HitInfo::IsCrit, "被暴击"},
                        {&ally, &foe, &HitInfo::IsCrit, "伙伴队友-暴击"},
                        {&foe, &ally, &HitInfo::IsCrit, "伙伴队友-被暴击"},
                        {&foe, &hero, &HitInfo::IsMiss, "角色闪避"},
                        {&ally, &foe, &HitInfo::IsMiss, "伙伴队友-闪避"},
                        {&ally, &hero, &HitInfo::IsRecover, "伙伴队友-加血"},
                        {nullptr, &hero, &HitInfo::IsRecover, "加血"},
                        {&hero, &foe, &HitInfo::IsWeakPoint, "弱点攻击"}};
  for (const auto& [attacker, target, flag, style] : cases) {
    HitInfo hit;
    hit.AttackerId = attacker ? attacker->GetObjUid() : 0;
    hit.*flag = true;
    EXPECT_EQ(target->GetCompObj<clsHitInfoComp>()->CheckFontType(hit), style);
    EXPECT_TRUE(NumberStyle::kTable.Find(style)) << style.Str();
  }
}

TEST_F(StrikeTest, NumbersOfABurstTakeTurnsAndPlacesAndAreUsedAgain) {
  clsPlayer& hero = BeginPlain();
  clsMonster& target = SpawnDummy();
  // The last loss is taken too, but its second argument keeps it from showing a number.
  Run("扣除生命(7); 扣除生命(80); 减生命(0, 0, 100); 扣除生命(5, true)", hero, target);
  ASSERT_THAT(Numbers(), ElementsAre("7", "80", "crit1500"));
  const std::vector<Ref<Node>> panels = NumberPanels();
  EXPECT_EQ(panels[0]->GetAlpha(), 255);
  // The second number is already placed but still unseen, as it waits for its turn.
  EXPECT_EQ(panels[1]->GetAlpha(), 0);
  const Vec2 start = panels[0]->GetPosition();
  EXPECT_GT(math::distance2(panels[1]->GetPosition(), start), 30);
  EXPECT_GT(math::distance2(panels[2]->GetPosition(), panels[1]->GetPosition()), 30);
  Frames(10);
  EXPECT_LT(panels[0]->GetPosition().y, start.y);
  EXPECT_EQ(panels[2]->GetAlpha(), 255);

  Seconds(1);
  EXPECT_THAT(Numbers(), IsEmpty());
  hero.OnPickUp(1001, 25);
  EXPECT_THAT(Numbers(), ElementsAre("money25"));
  // The panels held since the burst allow this check: the new number has to appear in one of them
  // and not in a fresh node.
  EXPECT_THAT(panels, Contains(NumberPanels().at(0)));
  EXPECT_EQ(hero.GetHp(), 100000);
}

/*
 * Checks which hits this client tells the server about and which it merely shows. Strikes go
 * through DealStrike or straight to the effect functions, and Reports then runs a frame and
 * returns the messages about hits. Changes of health wait for the server, so a reported hit leaves
 * the local health as it was. The last test goes the other way and plays reactions the server has
 * ordered, which must not be reported back.
 */
#include "base/rule/ruleBook.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/monster.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/skillInfo.h"
#include "world/worldFixture.h"

// The hero and a monster, uid 100, that another client runs.
class OnlineHitTest : public WorldTest {
 protected:
  OnlineHitTest() {
    Write("skill_info/test", R"(SkillData = {
      [990001] = { HitSkillEffect = do 扣除生命(11) end },
      [990002] = { HitSkillEffect = do 扣除生命(12) end, IsLockTarget = true },
    })");
    hero = AsFighter(&EnterField());
    monster = &Spawn<clsMonster>(20013, kStart + Vec3{0, 0, 150}, {{"Id", 1}});
    hero->SetRotationY(Const::PI);
    // Throws away what entering the field has sent, so that a test starts with an empty list.
    Reports();
  }

  // The frame must run first, because losses and staggers are gathered and sent with it. Messages
  // about other matters are dropped.
  Lines Reports() {
    Frames();
    Lines sent = Sent();
    std::erase_if(sent, [](const std::string& line) {
      const Lines ofHits{"s_sub_", "s_add_", "s_hit_", "s_catch_"};
      return std::ranges::none_of(ofHits,
                                  [&](const auto& start) { return line.starts_with(start); });
    });
    return sent;
  }
  static void Strike(clsBaseFighter& attacker, clsBaseFighter& target, int SkillId, StruckBy by) {
    HitInfo hit;
    hit.Attacker = &attacker;
    SkillContext strike{attacker, target, SkillInfo::kTable.At(SkillId), hit};
    DealStrike(strike, by);
  }

  clsBaseFighter *hero, *monster;
};

TEST_F(OnlineHitTest, AStunAsksForItsOwnTimeAndWaitsForTheServer) {
  for (clsBaseFighter* const target : {hero, monster}) {
    HitInfo hit;
    SkillContext context{*hero, *target, SkillInfo::None(), hit};
    Book<SkillContext>().Call("眩晕", context, {1.5});
    // The 1.5 seconds go out as 1500 ms without a frame in between, and neither target is stunned
    // until the server answers.
    EXPECT_THAT(Sent(), ElementsAre(testing::ContainsRegex("s_add_buff .* 10033 .*1500.*1500")));
    EXPECT_NE(target->GetState(), ActState::Stun);
  }
}

TEST_F(OnlineHitTest, TheClientOfTheTargetReportsAHitAndOthersOnlyShowIt) {
  const double heroHp = hero->GetHp(), monsterHp = monster->GetHp();
  Strike(*hero, *monster, 990001, StruckBy::Volume);
  EXPECT_EQ(monster->GetState(), ActState::Stagger);
  Strike(*hero, *monster, 990002, StruckBy::Missile);
  EXPECT_THAT(Reports(), IsEmpty());

  Strike(*monster, *hero, 990001, StruckBy::Volume);
  // The monster belongs to another client, but a volume strike of a skill with IsLockTarget is
  // reported by the attacker. The same skill as a missile was not. Both losses of the frame share
  // one message.
  Strike(*hero, *monster, 990002, StruckBy::Volume);
  EXPECT_THAT(Reports(),
              ElementsAre(testing::ContainsRegex("s_sub_hp.*SubValue.*11.*SubValue.*12")));
  EXPECT_EQ(hero->GetHp(), heroHp);
  EXPECT_EQ(monster->GetHp(), monsterHp);
}

TEST_F(OnlineHitTest, HealsEnergyAndGrabsLeaveAtOnceAndTheLastStaggerCounts) {
  HitInfo hit;
  SkillContext context{*hero, *monster, SkillInfo::None(), hit};
  hero->SetOp(hero->GetMaxOp() - 1);
  // Energy is capped locally at once, while the message carries the uncapped amount times ten: 2.5
  // goes out as 25.
  hero->health.AddOp(2.5);
  EXPECT_EQ(hero->GetOp(), hero->GetMaxOp());
  hero->health.SubOp(1000);
  EXPECT_EQ(hero->GetOp(), 0);
  hero->health.AddOp(1, true);
  SkillFuncs::GiveHp(context, 4.2);
  SkillFuncs::Stagger(context, 9);
  hit.Stiff = 400;
  // Replaces the stagger before it, so one s_hit_back leaves, with the 400 of Stiff. Positions are
  // sent times 1000.
  SkillFuncs::Stagger(context, 0);
  EXPECT_THAT(Reports(), ElementsAre("s_add_op 7 25", "s_sub_op 7 10000", "s_add_hp 100 7 5 0",
                                     "s_hit_back 100 7 2048000 1430000 0 2 0 400"));
  SkillFuncs::Stagger(context, 9);
  SkillFuncs::Catch(context, 50, 0, 3, 4);  // or the others would see it break free
  EXPECT_THAT(Reports(), ElementsAre("s_catch_back 100 7 2048000 1430000 50000 3 4 0"));

  hit.IsNotSync = true;
  SkillFuncs::GiveHp(context, 1);
  SkillFuncs::TakeHp(context, 1);
  EXPECT_THAT(Reports(), IsEmpty());
}

TEST_F(OnlineHitTest, ReactionsThatTheServerOrdersArePlayedAndNotReported) {
  monster->hits.OnHitBack(*hero, {.end = {2048, 1500}, .frames = 5, .AnimIndex = 77});
  EXPECT_EQ(monster->reactions.m_HitProcInfo.value().HitReturnActionName, "hurt_re");
  ASSERT_TRUE(FramesUntil([&] { return monster->IsIdle(); }));
  EXPECT_NEAR(monster->GetPosition().z, 1500, 15);

  monster->hits.OnHitFly(*hero, {.landing = {2048, 1700}, .speedUp = 30, .frames = 20});
  Frames(5);
  EXPECT_TRUE(monster->IsInAir());
  // The grab ends the flight at once, with no frame in between.
  monster->hits.OnCatchBack(2048, 1400, 10, 2, 5);
  EXPECT_FALSE(monster->reactions.m_FlyUpInfo);
  EXPECT_TRUE(FramesUntil([&] { return monster->IsIdle(); }));
  EXPECT_THAT(Reports(), IsEmpty());

  monster->reactions.m_IsDead = true;
  monster->hits.OnHitFly(*hero, {.speedUp = 30});
  EXPECT_FALSE(monster->reactions.m_FlyUpInfo);
}

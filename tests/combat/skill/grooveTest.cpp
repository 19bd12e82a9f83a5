/*
 * Gives a hero two skill grooves over a small skill sheet and checks what follows: which states
 * and animations it has, where it turns, and what an attack deals, costs and gives back.
 * CheckSkillAction makes a skill current for a state; OnAttack, BeforeAttack and OnConsume then
 * work with that one, so it is called before them. The last test leaves the grooves aside and
 * reads levels from CombatSkillInfo and CombatGiftInfo.
 */
#include "combat/skill/consumeComp.h"
#include "combat/skill/skillComp.h"
#include "combat/skill/skillFixture.h"
#include "combat/skill/skillInterFace.h"
#include "core/math.h"

// A hero of the first job, with a groove that gives it skill 1 and one that holds skill 2.
class GrooveTest : public SkillTest {
 protected:
  GrooveTest() {
    Write("skill_cfg", R"(
      [1] = { PreSkill = -1, SubType = 1, Job = { "大剑" }, StateList = { "地面A1", "地面A2" },
              UsePoint = { [2] = { "Hp", 50 } } },
      [2] = { SubType = 2, Job = { "大剑" }, HurtScheme = 4, HurtFactor = 1.5,
              StateList = { "地面A1", "地面B", "地面A1" }, ActionList = { "one", "two", "three" },
              RecoverPoint = { { "Op", 9.5 } }, AutoAim = { 1, 2 } },
      [3] = { PreSkill = -1, SubType = 1, Job = { "镰刀" }, StateList = { "地面A3" } },
      [4] = { PreSkill = -1, SubType = 1, Job = { "大剑" }, NeedLevel = 999, StateList = { "地面A4" } },
      DamageCfg = { [3] = { [4] = 70 } },
      AimCfg = { { Range = 600, Angle = 60 }, { Range = 600 } },
      SkillInfo = { [7] = { Infos = { { FixedHurt = 5 }, { FixedHurt = 8, FixedDefense = 3 } } } },
      Skill2Gift = { [7] = { 1, 2, 3, 4 } },
      GiftInfo = { { Type = 1 }, { Type = 1 }, { Type = 7 }, { Type = 1 } },
      GiftEffect = { { Infos = { { Args = 1 }, { Args = 2 } } }, { Infos = { { Args = 10 } } },
                     { Infos = { { Args = "buff" } } }, { Infos = { { Args = 100 } } } })");
    BeginWith({});
    UserMgr().Hero()->SetJob(1);
    Hero().SetSkillGrooveVar(
        Table::List({Table{{"Level", 1}}, Table{{"Level", 2}, {"TmpLevel", 1.5}, {"SkillId", 2}}}));
  }

  static clsSkillComp& Grooves() { return *Hero().GetCompObj<clsSkillComp>(); }
  static clsConsumeComp& Resources() { return *Hero().GetCompObj<clsConsumeComp>(); }
};

TEST_F(GrooveTest, AnEquippedSkillTakesAStateFromAGivenOne) {
  EXPECT_EQ(Grooves().HasSkillState(ActState::GroundA2)->Id, 1);
  // Skill 3 is for another job and skill 4 needs level 999, so neither adds its state.
  EXPECT_FALSE(Hero().HasSkillState(ActState::GroundA3));
  EXPECT_FALSE(Hero().HasSkillState(ActState::GroundA4));

  // GroundA1 is first and third in the StateList of skill 2, which picks the first and third of
  // its ActionList.
  const std::span<const Name> animations = Hero().CheckSkillAction(ActState::GroundA1);
  EXPECT_EQ(std::vector(animations.begin(), animations.end()), (std::vector<Name>{"one", "three"}));
  HitInfo hit;
  Hero().OnAttack(hit);
  // Level 2 and TmpLevel 1.5 make 3.5, cut to 3. DamageCfg[3][4], level and then HurtScheme, is
  // 70, and 70 * 1.5 = 105.
  EXPECT_EQ(std::tuple(hit.SkillId, hit.SkillIdx, hit.SkillLevel), std::tuple(2, 1, 3));
  EXPECT_EQ(hit.SkillBaseDamage * hit.SkillHurtFactor, 105);
}

TEST_F(GrooveTest, ThoseOfTheRecordCountFromTheStartOfAStage) {
  UserMgr().Hero()->SetSkillGrooveVar(Hero().GetSkillGrooveVar().AsTable());
  EXPECT_TRUE(Begin().HasSkillState(ActState::GroundA2));
}

TEST_F(GrooveTest, ItAimsAtTheNearestEnemyWithinItsAngleUnlessThePlayerSteers) {
  const Vec3 behind = SpawnDummy({0, -200}).GetPosition();
  const Vec3 ahead = SpawnDummy({300, 300}).GetPosition();
  const auto turnFrom = [](ActState state, const Vec3& point) {
    Hero().SetRotationY(Const::PI);
    Hero().CheckSkillAction(state);
    return std::abs(math::RelativeAngle(Hero().GetPosition(), Hero().GetRotationY(), point));
  };
  // Without a locked enemy the choice is left to the aim. The enemy behind is nearer but outside
  // the 60 degrees of GroundA1, which takes the one at 45; the aim of GroundB has no angle and
  // takes the nearer.
  CurBattle()->SetLockEnemy(nullptr);
  EXPECT_NEAR(turnFrom(ActState::GroundA1, ahead), 0, 0.1);
  EXPECT_NEAR(turnFrom(ActState::GroundB, behind), 0, 0.1);
  // A move command of 0 is a direction and not the lack of one, so the hero does not turn and the
  // 45 degrees remain.
  Hero().SetMoveCmd(0);
  EXPECT_NEAR(turnFrom(ActState::GroundA1, ahead), 45, 0.1);
}

TEST_F(GrooveTest, OnlyTheFirstHitOfAnAttackGivesEnergyBack) {
  HitInfo hit;
  Hero().CheckSkillAction(ActState::GroundA1);
  // The 9.5 is rounded to 10 for each attack; adding first would give 19 after two. BeforeAttack
  // is what makes the next hit a first one again.
  for (const double energy : {10, 20}) {
    Hero().BeforeAttack();
    Hero().OnAttack(hit);
    Hero().OnAttack(hit);
    EXPECT_EQ(Hero().GetOp(), energy);
  }
}

TEST_F(GrooveTest, CostsNeverKillAndAMissileIsPaidInFullOrNotAtAll) {
  Give(Hero(), {{"Hp", 30}, {"Op", 8}});
  EXPECT_FALSE(Resources().CheckConsume(ActState::GroundA2).isEnough);
  Hero().CheckSkillAction(ActState::GroundA2);
  // Health pays what it can, 29 of the 50, and stops at 1.
  Resources().OnConsume();
  EXPECT_EQ(Hero().GetHp(), 1);

  // 10 * 0.75 = 7.5 is charged as 8, exactly what is there. With 1 health the second cost of 2
  // fails, and then the energy is not touched either.
  Give(Hero(), {{"OpBurnReduce", 0.25}});
  const ResourceAmount costs[] = {{"Op", 10}, {"Hp", 2}};
  EXPECT_FALSE(Resources().OnConsumeMissile(costs));
  EXPECT_EQ(Hero().GetOp(), 8);
  EXPECT_TRUE(Resources().OnConsumeMissile(std::span(costs).first(1)));
  EXPECT_EQ(Hero().GetOp(), 0);
}

TEST_F(GrooveTest, EnergyComesBackEveryFiveSecondsAndTellsWhenItIsFull) {
  Give(Hero(), {{"OpTimeRe", 5}, {"Op", 92}});
  // Waiting for the first gain lines the test up with the five seconds: nothing after 4.9 more,
  // and 97 + 5 held at 100 after 5.2.
  ASSERT_TRUE(FramesUntil([] { return Hero().GetOp() == 97; }));
  Seconds(4.9);
  EXPECT_EQ(Hero().GetOp(), 97);
  Seconds(0.3);
  EXPECT_EQ(Hero().GetOp(), 100);
  EXPECT_TRUE(Shows("能量已满"));
}

TEST_F(GrooveTest, OnlyTheLevelsThatAPlayerHasCount) {
  using namespace SkillInterFace;
  EXPECT_EQ(GetSkillHurt(Hero(), 7), 0);
  EXPECT_FALSE(GetArgs(Hero(), 7, GiftType::DamageAdd).has);

  Hero().CombatSkillInfo = {{7, 2}};
  // Gift 2 has level 0 and gift 99 is not in the sheet, so neither counts. Gifts 1 and 4 share a
  // type and add up: 2 at level 2 and 100 at level 1 give 102.
  Hero().CombatGiftInfo = {{1, 2}, {2, 0}, {3, 1}, {4, 1}, {99, 1}};
  EXPECT_EQ(GetSkillHurt(Hero(), 7), 8);
  EXPECT_EQ(Run("设置伤害倍率(获取固定防御(7))", Hero(), Hero()).BoxFactor, 3);
  EXPECT_EQ(GetArgs(Hero(), 7, GiftType::DamageAdd).value, 102);
  EXPECT_FALSE(GetArgs(Hero(), 7, GiftType::Crit).has);
  EXPECT_FALSE(GetArgsByGiftId(Hero(), 2).has);
  EXPECT_FALSE(GetArgsByGiftId(Hero(), 99).has);
  EXPECT_EQ(GetBuff(Hero(), 7), Value("buff"));
}

#include "combat/hit/dealing.h"
#include "combat/skill/skillFixture.h"

class PassiveSkillsTest : public SkillTest {
 protected:
  static void Strike(clsBaseFighter& target, int SkillId) {
    HitInfo hit;
    hit.Attacker = &Hero();
    hit.ValueCache = Table{{"Level", 9}};
    SkillContext strike{Hero(), target, SkillInfo::kTable.At(SkillId), hit};
    DealStrike(strike, StruckBy::Missile);
    EXPECT_EQ(hit.ValueCache["Level"], Value(9));
  }
};

TEST_F(PassiveSkillsTest, ATriggerTakesTheHitsThatItIsFor) {
  BeginWith(
      {"IsNormalSkill = true,", "", "SkillType = 3,",
       "AttackSkillEffect = do 发布事件('Step', lv(0, 1000000) + 读取变量('OnAttackId')) end,"});
  clsMonster& dummy = SpawnDummy();
  const std::pair<std::string, Lines> cases[] = {
      {"", {"990001", "990002"}},
      {", 2, 1", {"1990001"}},
      {", { Level = 2 }, 990002", {"1990002"}},
      {", nil, { 7, 990002 }", {"990002"}},
      {", nil, 0, 0", {}},
      {", nil, 0, 100, 2000", {"990001"}},
      {"); 击中敌人时触发(Attacker, 990004, nil, 0, 100, 0, 0", {}},
  };
  for (const auto& [arguments, fired] : cases) {
    Hero().passives.ResetPassiveSkill();
    Run("击中敌人时触发(Attacker, 990004" + arguments + ")", Hero(), Hero());
    for (const int SkillId : {990001, 990002, 990003}) Strike(dummy, SkillId);
    Strike(Hero(), 990001);
    EXPECT_EQ(Steps(), fired) << arguments;
  }
}

TEST_F(PassiveSkillsTest, ATriggerMayNameItsOwnRest) {
  BeginWith({"", "AttackSkillEffect = do 发布事件('Step', 'fired'); return 500 end,"});
  clsMonster& dummy = SpawnDummy();
  Run("击中敌人时触发(Attacker, 990002, nil, 0, 100, 2000)", Hero(), Hero());
  for (int i = 0; i < 4; ++i, Seconds(0.3)) Strike(dummy, kSkill);
  EXPECT_EQ(Steps().size(), 2u);
}

TEST_F(PassiveSkillsTest, ATimedSkillRunsItsCountOrUntilItIsRemoved) {
  BeginWith({"SkillEndEffect = do 设置变量('n', nil, 1); 发布事件('Step', 读取变量('n')) end,"});
  Run("自动触发技能(Attacker, 990001, 3, 1000, '技能结束效果', { n = 10 })", Hero(), Hero());
  Seconds(1.5);
  EXPECT_THAT(Steps(), ElementsAre("11", "12"));
  Seconds(3);
  EXPECT_THAT(Steps(), ElementsAre("13"));

  Run("自动触发技能(Attacker, 990001, 0, 1000, 'SkillEndEffect')", Hero(), Hero());
  Seconds(4.5);
  Run("自动触发技能(Attacker, 990001, -1)", Hero(), Hero());
  Seconds(3);
  EXPECT_THAT(Steps(), ElementsAre("1", "2", "3", "4", "5"));
}

TEST_F(PassiveSkillsTest, TheHerosTalentSkillRunsAsAStageBegins) {
  WriteSkills({"AttackSkillEffect = do 扣除生命(7) end"});
  Write("skill_slot", "SkillData = { [35010] = { PassiveSkill = 990001 } }");
  clsPlayer& hero = Begin();
  Frames(5);
  EXPECT_EQ(hero.GetHp(), hero.GetMaxHp() - 7);
}

TEST_F(PassiveSkillsTest, TalentsAreLoadedForAPlayerAndNotForAMonster) {
  BeginWith({"AttackSkillEffect = do 发布事件('Step', lv('low', 'high')) end,", "", "",
             R"(AttackSkillEffect = do
                  发布事件("Step", 获取命中来源())
                  AddSkillOnInitGift(990001, 2); DoSkillOnInitGift(); DoSkillOnInitGift()
                end,)"});
  clsMonster& dummy = SpawnDummy();
  dummy.SetUseMid(990);
  dummy.DispatchEvent("InitFighterGift");
  Hero().DispatchEvent("InitFighterGift", {"reborn"});
  EXPECT_THAT(Steps(), ElementsAre("reborn", "high"));
}

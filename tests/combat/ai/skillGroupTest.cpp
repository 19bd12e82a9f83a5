#include "combat/ai/aiFixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class SkillGroupTest : public AiTest {
 protected:
  // 901 to 903 need no target, 904 needs one and has none.
  clsMonster& SpawnWith(const std::string& group) {
    Define("", group, R"(make plain = { CD = 60000, ActionQue = { "atk01" } }
      [901] = plain, [902] = plain, [903] = plain, [904] = strike("atk01", 0),
      [905] = plain + startsCooling + { CD = 1000 }, [906] = plain + cdPlus(1000, 2000))");
    Begin();
    return SpawnDummy({0, 1500}, kOwn);
  }
  // Each chosen skill begins to cool; 0 is none.
  static std::vector<int> Choices(const clsMonster& monster, int count) {
    std::vector<int> ids;
    while (count-- > 0) {
      AiOf(monster).skills.Choose(false);
      clsMonsterSkill* const skill = AiOf(monster).skills.Choose(true);
      if (skill) skill->StartCooling();
      ids.push_back(skill ? skill->GetId() : 0);
    }
    return ids;
  }
};

TEST_F(SkillGroupTest, AListGivesTheFirstThatIsReady) {
  clsMonster& monster = SpawnWith("inOrder({ 904, 905, 902, 906 })");
  EXPECT_THAT(Choices(monster, 3), ElementsAre(902, 906, 0));
  EXPECT_THAT(AiOf(monster).skills.GetSkillById(906)->CD, testing::DoubleNear(61500, 500));
  Frames(31);
  EXPECT_THAT(Choices(monster, 1), ElementsAre(905));
}

TEST_F(SkillGroupTest, ARotationKnowsNoCooldownsAndPassesOverWhatHasNoTarget) {
  EXPECT_THAT(Choices(SpawnWith("rotation({ 901, 904, 903 })"), 4),
              ElementsAre(901, 903, 901, 903));
}

TEST_F(SkillGroupTest, ARandomChoiceTriesEach) {
  EXPECT_THAT(Choices(SpawnWith("atRandom({ 901, 902, 903, 904 })"), 4),
              testing::UnorderedElementsAre(901, 902, 903, 0));
}

TEST_F(SkillGroupTest, TheCommonEntryComesFirstAndANestedGroupHasTheLastWord) {
  clsMonster& monster = SpawnWith(R"(inOrder({ 901 }) + { Judgement = {
      { Cond = when 真() }, readyBelow(50, 902), { Cond = when 血量少于(50), SkillGroup = 901 },
      CommonSkill = { Cond = when 怒气达到(1), Skill = 903 } } }, [901] = {})");
  monster.SetHp(1);
  monster.SetOp(1);
  EXPECT_THAT(Choices(monster, 1), ElementsAre(903));
  monster.SetOp(0);
  EXPECT_THAT(Choices(monster, 2), ElementsAre(902, 0));
  monster.SetHp(monster.GetMaxHp());
  EXPECT_THAT(Choices(monster, 1), ElementsAre(901));
}

TEST_F(SkillGroupTest, AMissingSkillAndGroupsInACircleCostOnlyThemselves) {
  clsMonster& monster = SpawnWith(R"(inOrder({ 999, 901 })
      + { Judgement = { { Cond = when 血量少于(50), SkillGroup = 900 } } })");
  EXPECT_THAT(log, Contains(HasSubstr("没找到怪物技能:999")));
  monster.SetHp(1);
  EXPECT_THAT(Choices(monster, 1), ElementsAre(0));
  EXPECT_THAT(log, Contains(HasSubstr("怪物技能组嵌套不能超过20层")));
  monster.SetHp(monster.GetMaxHp());
  EXPECT_THAT(Choices(monster, 1), ElementsAre(901));
}

TEST_F(SkillGroupTest, ABrokenPartBringsTheWeakSkillOrNone) {
  Define("PartList = { 2 }", "rotation({ 901, 902 })", R"(
    [901] = { CD = 0, PartId = { 2 }, WeakSkill = 903 }, [902] = { CD = 0, PartId = { 2 } },
    [903] = { CD = 60000 })");
  Begin();
  clsMonster& boss = SpawnDummy({0, 1500}, kOwn);
  EXPECT_THAT(Choices(boss, 2), ElementsAre(901, 902));
  clsPartData& horn = *boss.parts.GetPartById(2);
  horn.OverrideVar("DeadHideModel", "horn");
  horn.SetIsBroken(true);
  EXPECT_THAT(Choices(boss, 2), ElementsAre(903, 903));
}

TEST_F(SkillGroupTest, ALostDrawCostsTheCooldown) {
  clsMonster& monster = SpawnWith("inOrder({ 901 })");
  EXPECT_TRUE(Ask(monster, "判断是否可成功使用技能(901) and 可使用指定技能(901)"));
  EXPECT_FALSE(Ask(monster, "判断是否可成功使用技能(901, 0)"));
  EXPECT_FALSE(Ask(monster, "可使用指定技能(901)"));
}

TEST_F(SkillGroupTest, AChainOfSkillsIsPlayedAsOneAndEndsAtARepeat) {
  Write("skill_info/own", R"(SkillData = {
    [901] = { ActionQueue = { "a" }, ComboSkillInfo = { start = 901, next = 902 } },
    [902] = { ActionQueue = { "b", "c" }, ComboSkillInfo = { start = 901, next = 901 } } })");
  Define("", "inOrder({ 901 })", R"([901] = casts(901, 0))");
  Begin();
  clsMonster& monster = Spawn(kOwn);
  ASSERT_TRUE(Reaches(monster, AiAttack::Phase::Using));
  const clsMonsterSkill& skill = *AiOf(monster).GetCurSkill();
  EXPECT_THAT(skill.GetActionQue(monster), ElementsAre("a"_n, "b"_n, "c"_n));
  EXPECT_TRUE(AiOf(monster).skills.ListsRealSkill(901));
  ASSERT_TRUE(Reaches(monster, AiAttack::Phase::Idle));
  EXPECT_EQ(skill.SkillIdx, 3);
}

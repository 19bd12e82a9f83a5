#include "combat/ai/aiFixture.h"
#include "combat/ai/aiPlaces.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "core/math.h"

class AiEntriesTest : public AiTest {
 protected:
  // Each has to hold.
  static void ExpectAll(const clsMonster& monster, std::initializer_list<const char*> questions) {
    for (const char* const question : questions) EXPECT_TRUE(Ask(monster, question)) << question;
  }
  void WalkToTheEnd(const clsMonster& monster) {
    ASSERT_TRUE(monster.IsWalking());
    ASSERT_TRUE(FramesUntil([&] { return !monster.IsWalking(); }));
  }
};

TEST_F(AiEntriesTest, AloneItAnswersWithNoneAndFarDistances) {
  Begin();
  clsMonster& monster = SpawnDummy({0, 1500});
  monster.SetOp(30);
  ExpectAll(monster, {"当前状态() == nil",
                      "获取进入战斗状态时长() == 0",
                      "与敌人距离() == 9999999999",
                      "离主人距离() == 9999999",
                      "目标失效()",
                      "not 与敌人距离范围(0, 99999)",
                      "not 主人血量少于(100) and 主人血量少于(101)",
                      "not 主人进入战斗()",
                      "not 目标是否倒地() and not 目标是否浮空()",
                      "not 是否被目标攻击()",
                      "not 是否在目标正面范围(180, 9999)",
                      "not 存在共享敌人()",
                      "not 正在冲刺()",
                      "not 是否有巡逻路点()",
                      "not 有玩家死亡()",
                      "not 同阵营进入战斗()",
                      "not 受击() and not 自身被攻击()",
                      "not 是否在预警盒内()",
                      "是否主动模式()",
                      "能使用技能() and 没有使用技能() and not 有可以使用的技能()",
                      "允许行为(\"AddFaintVal\")",
                      "not 跳到最高点使用技能()",
                      "not 闪避()",
                      "怒气达到(30) and 消耗怒气(50) and not 怒气达到(1) and 怒气达到(0)"});
}

TEST_F(AiEntriesTest, ItMeasuresItsTargetAndItsOwner) {
  Define("MinAtkDistance = 480");
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 500}, kOwn);
  monster.SetOwner(hero.GetObjUid());
  monster.SetHp(monster.GetMaxHp() * 0.4);
  hero.SetHp(hero.GetMaxHp() * 0.2);
  Frames(10);
  for (int hit = 0; hit < 3; ++hit) HeroCombatData()->UpdataCombat();
  ExpectAll(monster,
            {"与敌人距离() == 500", "离主人距离() == 500", "与敌人距离范围(nil, 500)",
             "与敌人距离范围(500)", "not 与敌人距离范围(0, 499)", "not 与敌人距离范围()",
             "是否到达最小攻击范围(20) and not 是否到达最小攻击范围()", "目标失效()",
             "血量少于(41) and not 血量少于(40)", "主人血量少于(21) and not 主人血量少于(20)",
             "主人连击数达到(3) and not 主人连击数达到(4)",
             "同阵营队友血量低于(50, 1) and not 同阵营队友血量低于(50, 2)",
             "是否在目标正面范围(180, 800) and not 是否在目标正面范围(180, 400)"});
  Put(monster, {150, -20});
  ExpectAll(monster, {"not 是否在目标正面范围(180, 800)", "not 目标失效()"});
}

TEST_F(AiEntriesTest, SearchesKeepToRangeAndView) {
  Define("GuardAngle = 90, GuardDistance = 1000, MissingDistance = 2000");
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 900}, kOwn);
  clsMonster& other = SpawnAlly({0, 600});
  ExpectAll(monster, {"存在敌人不少于(2) and not 存在敌人不少于(3)", "not 搜索最近敌人(299)",
                      "范围内发现敌人(15) and not 范围内发现敌人(14)"});
  EXPECT_EQ(Ask(monster, "搜索最近敌人(2000)"), Value(&other));

  Give(other, {{"IgnoreHatred", true}});
  monster.SetRotationY(math::Radians(44));
  EXPECT_EQ(Ask(monster, "视野内发现敌人()"), Value(&hero));
  EXPECT_FALSE(Ask(monster, "视野内发现敌人(89)"));
  monster.SetRotationY(math::Radians(46));
  ExpectAll(monster, {"not 视野内发现敌人()", "not 存在敌人不少于()"});
  Order(monster, "立即面向敌人(范围内发现敌人())");
  EXPECT_NEAR(math::RelativeRad(monster.GetRotationY(), 0), 0, 0.01);
}

TEST_F(AiEntriesTest, TheRivalOfADuelDiesAsAPlayer) {
  constexpr int kDuel = 109;
  Begin(kDuel);
  const clsMonster& companion = *AsMonster(AsFighter(ObjsOf(ObjKind::Mercenary).at(0)));
  EXPECT_FALSE(Ask(companion, "有玩家死亡()"));
  AsFighter(ObjsOf(ObjKind::ArenaPlayer).at(0))->SetHp(0);
  EXPECT_TRUE(Ask(companion, "有玩家死亡()"));
}

TEST_F(AiEntriesTest, WalksEndWhereTheyShould) {
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({600, 600});
  monster.turning.Cancel();
  monster.SetRotationY(0);
  Order(monster, "向前移动()");
  WalkToTheEnd(monster);
  EXPECT_LT(GroundDistance(monster.GetPosition(), monster.GetBornPos() + Vec3{0, 0, -1000}), 30);

  Order(monster, "绕敌人背后()");
  WalkToTheEnd(monster);
  EXPECT_NEAR(Apart(monster, hero), 300, 30);
  EXPECT_FALSE(Ask(monster, "是否在目标正面范围(220, 800)"));

  Order(monster, "随机移动(10)");
  WalkToTheEnd(monster);
  EXPECT_LT(GroundDistance(monster.GetPosition(), monster.GetBornPos()), 90 + 30);

  Order(monster, "向前移动()");
  Order(monster, "停止移动()");
  EXPECT_FALSE(Ask(monster, "正在移动()"));
}

TEST_F(AiEntriesTest, AChaserBacksOffWhenTooNearAndCirclesOrTauntsOtherwise) {
  Define("MinAtkDistance = 400, BackType = 1, BackCD = 60000", "{}");
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 300}, kOwn);
  Frames(10);
  Order(monster, "跟随目标(true, 500)");
  WalkToTheEnd(monster);
  EXPECT_NEAR(monster.GetPosition().z - hero.GetPosition().z, 400, 20);

  std::string done;
  for (int i = 0; i < 12; ++i) {
    Order(monster, "跟随目标(true, 500)");
    done += monster.GetState() == ActState::Taunt ? 't' : monster.IsWalking() ? 's' : '?';
    ASSERT_TRUE(FramesUntil([&] { return monster.GetState() == ActState::Idle; }));
    EXPECT_NEAR(Apart(monster, hero), 400, 20);
  }
  EXPECT_THAT(done, testing::MatchesRegex("s*(ts+)+t?"));
}

TEST_F(AiEntriesTest, AWarningReplacesTheOneBeforeAndGoesWithItsMonster) {
  Define("WarningEffect = 9998");
  Begin();
  clsMonster& monster = SpawnDummy({0, 1500}, kOwn);
  const auto count = [] { return host().world.Current()->Children().size(); };
  const std::size_t before = count();
  monster.PlayWarningEffect({100, 0, 100});
  monster.PlayWarningEffect({200, 0, 200});
  EXPECT_EQ(count(), before + 1);
  AiOf(monster).OnDestroy();
  EXPECT_EQ(count(), before);
}

TEST_F(AiEntriesTest, AJumpIsTheShortestThatBringsTheTargetWithinReach) {
  const Vec3 here = Begin().GetPosition();
  const AiSkillRow skill{.NeedDistance = AiRange{300, 500}, .JumpRange = {0, 400}};
  const auto jump = [&](double targetAhead) {
    const std::optional<Vec3> end =
        GetSuitableJumpPoint(here, here + Vec3{0, 0, targetAhead}, skill);
    return end ? std::round(end->z - here.z) : 0;
  };
  EXPECT_EQ(jump(100), -200);
  EXPECT_EQ(jump(400), 0);
  EXPECT_EQ(jump(800), 300);
  EXPECT_EQ(jump(1000), 0);
}

#include "combat/ai/monsterAi.h"
#include "combat/indicator/bossHpStrandComp.h"
#include "combat/indicator/indicatorFixture.h"

namespace {

using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

TEST(HpBarText, LargeNumbersAreShortened) {
  const std::pair<double, const char*> cases[] = {
      {0, "0"},         {872.5, "873"},    {10000, "10000"}, {10001, "10k"},    {123456, "123.46k"},
      {1e8, "100000k"}, {1e8 + 1, "100m"}, {2.5e8, "250m"},  {1e11 + 1, "100b"}};
  for (const auto& [Hp, text] : cases) EXPECT_EQ(HpText(Hp), text);
}

TEST(HpBarText, MarksGrowWithTheMaximum) {
  const struct {
    double MaxHp;
    std::size_t marks;
    double last;
  } cases[] = {{1000, 3, 0.75}, {5000, 3, 0.75}, {5001, 4, 0.8}, {11000, 9, 0.9}, {11001, 10, 1}};
  for (const auto& [MaxHp, marks, last] : cases) {
    EXPECT_EQ(HpTicks(MaxHp).size(), marks) << MaxHp;
    EXPECT_DOUBLE_EQ(HpTicks(MaxHp).back(), last) << MaxHp;
  }
}

TEST(HpBarText, CastTimesLoseTheirTenthsFromTenSecondsOn) {
  const std::pair<double, const char*> cases[] = {
      {12500, "12"}, {10000, "10"}, {9500, "9.5"}, {1000, "1.0"}, {0, "0.0"}};
  for (const auto& [ms, text] : cases) EXPECT_EQ(CastTimeText(ms), text);
}

TEST(BossBarLayers, ColoursCycleDownToARedLastBar) {
  enum { none = BossLayers::kNone, red, yellow, green, blue, purple };
  const std::pair<double, BossLayers> cases[] = {
      {1200, {12, yellow, 100, red}}, {1050, {11, red, 50, purple}}, {960, {10, purple, 60, blue}},
      {715, {8, green, 15, yellow}},  {100, {1, red, 100, none}},    {0, {0, none, 0, none}}};
  for (const auto& [percent, layers] : cases) EXPECT_EQ(BossLayers::Of(percent), layers) << percent;
}

using HpBarTest = IndicatorTest;

TEST_F(HpBarTest, AMonstersBarWaitsForItsFightAndStaysHiddenOverANewModel) {
  Begin();
  clsMonster& monster = SpawnDummy();
  monster.ResetModelShow(20011);
  Frames(3);
  EXPECT_THAT(Seen(PanelOf(monster)), IsEmpty());
  monster.StartEnterFighting();
  Frames();
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("back_small", "red 100", "red 100"));
}

TEST_F(HpBarTest, TheBarFallsAtOnceAndItsTrailFollowsBothWays) {
  Begin();
  clsMonster& monster = SpawnShown();
  monster.SetHp(700);
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("back_small", "red 100", "red 70"));
  Frames(15);
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("back_small", "red 80", "red 70"));
  Frames(15);
  monster.SetHp(950);
  Frames(3);
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("back_small", "red 74", "red 95"));
  Give(monster, {{"MaxHp", 1900}});
  Seconds(1);
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("back_small", "red 50", "red 50"));
}

TEST_F(HpBarTest, APlayersBarHasMarksAndTheNumberAndChangesSides) {
  Give(Begin(), {{"MaxHp", 5000}, {"Hp", 2500}});
  CreateHpComp(Hero(), false);
  CreateHpComp(Hero(), true);
  Seconds(2);
  EXPECT_THAT(Seen(PanelOf(Hero())),
              ElementsAre("back_player", "green 50", "green 50", "tick", "tick", "tick", "2500"));
}

TEST_F(HpBarTest, ACastFillsInItsTimeAndWaitsBehindTheCamera) {
  Begin();
  clsMonster& monster = SpawnShown({0, 150}, kDuellist);
  monster.windUp.OnSkillSpell(1000, "蓄力", false);
  Frames(15);
  EXPECT_THAT(Seen(PanelOf(monster)), IsSupersetOf({"蓄力", "0.5", "yellow 50"}));

  const Vec3 place = monster.GetPosition();
  monster.SetPosition(client.host.camera.Eye() - client.host.camera.Forward() * 900);
  Seconds(1);
  EXPECT_THAT(Seen(PanelOf(monster)), IsEmpty());
  monster.SetPosition(place);
  Frames(15);
  EXPECT_THAT(Seen(PanelOf(monster)), Contains("yellow 100"));
  Frames();
  EXPECT_THAT(Seen(PanelOf(monster)), Not(Contains("蓄力")));
}

TEST_F(HpBarTest, ALineStaysThreeSecondsOrUntilItIsStopped) {
  Begin();
  clsMonster& monster = SpawnShown();
  clsHpStrandComp& bar = *monster.GetCompObj<clsHpStrandComp>();
  bar.Chat("站住");
  Seconds(2);
  bar.Chat("别跑");
  Seconds(2);
  EXPECT_THAT(Seen(), testing::AllOf(Contains("别跑"), Not(Contains("站住"))));
  Seconds(1.1);
  EXPECT_THAT(Seen(), Not(Contains("别跑")));
  bar.Chat("且慢", true);
  Seconds(4);
  EXPECT_THAT(Seen(PanelOf(monster)), IsSupersetOf({"red 100", "且慢"}));
  // In a cut-scene only the line shows.
  CurBattle()->GetUiLayer("UI"_n)->SetVisible(false);
  Frames();
  EXPECT_THAT(Seen(PanelOf(monster)), ElementsAre("bubble_bottom", "且慢"));
}

class BossBarTest : public IndicatorTest {
 protected:
  clsMonster& SpawnBoss() {
    clsMonster& boss = Spawn(kBoss, {0, 400});
    boss.GetAiMgr()->Stop();
    Seconds(0.6);
    return boss;
  }
  static Lines BarOf(const clsMonster& boss) {
    return Seen(boss.GetCompObj<clsBossHpStrandComp>()->GetPanel());
  }
};

TEST_F(BossBarTest, AHitDrainsThroughTheColoursOfTheBarsThatItTakes) {
  Begin();
  clsMonster& boss = SpawnBoss();
  EXPECT_THAT(BarOf(boss), ElementsAre("boss_frame", "yellow 100", "green 100", "蛮族酋长 Lv1",
                                       "X3", "back_armour", "steel 100", "steel 0"));
  boss.SetHp(boss.GetMaxHp() / 2);
  Frames(5);
  EXPECT_THAT(BarOf(boss), IsSupersetOf({"red 100", "yellow 50", "boss_yellow 100", "boss_green 90",
                                         "boss_flash 50", "X2"}));
  Frames(55);
  EXPECT_THAT(BarOf(boss), Contains("boss_yellow 80"));
  Frames(16);
  EXPECT_THAT(BarOf(boss), ElementsAre("boss_frame", "red 100", "yellow 50", "蛮族酋长 Lv1", "X2",
                                       "back_armour", "steel 100", "steel 0"));
  boss.SetHp(boss.GetMaxHp());
  EXPECT_THAT(BarOf(boss), IsSupersetOf({"green 100", "X3"}));
}

TEST_F(BossBarTest, OneBossShowsAtATime) {
  Begin();
  clsMonster &first = SpawnBoss(), &second = SpawnBoss(), &third = SpawnBoss();
  EXPECT_THAT(Seen(), Contains("boss_frame").Times(1));
  HitInfo hit;
  hit.AttackerId = Hero().GetObjUid();
  hit.Damage = 1;
  third.health.SubHp(hit);
  EXPECT_THAT(BarOf(first), IsEmpty());
  Remove(first);
  EXPECT_THAT(BarOf(second), IsEmpty());
  Remove(third);
  EXPECT_THAT(BarOf(second), Contains("X3"));
}

TEST_F(BossBarTest, BrokenArmourRefillsOnceHoweverOftenItIsTold) {
  Begin();
  clsMonster& boss = SpawnBoss();
  boss.SetFaintVal(40);
  EXPECT_THAT(BarOf(boss), Contains("steel 40"));
  boss.SetFaintVal(0);
  Frames(45);
  boss.SetFaintVal(-5);
  EXPECT_EQ(BarOf(boss).back(), "steel 44");  // since the boss has fallen
  Frames(80);
  EXPECT_EQ(BarOf(boss).back(), "steel 0") << "it lies no more, and is still open";
  Frames(180);
  EXPECT_EQ(BarOf(boss).back(), "steel 100");
}

}  // namespace

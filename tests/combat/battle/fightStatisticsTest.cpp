#include <filesystem>

#include "combat/battle/statistics/combatDataComp.h"
#include "combat/hud/hudFixture.h"

namespace {

class FightStatisticsTest : public HudTest {
 protected:
  static void Strike(clsBaseFighter& attacker, clsBaseFighter& target, int damage) {
    HitInfo hit;
    hit.AttackerId = attacker.GetObjUid();
    hit.Damage = damage;
    hit.HitPoint = target.GetPosition();
    target.health.ObjSubHp(hit, false);
  }
  // The names of the pictures on the row of move tips, the oldest first.
  static std::string MoveIcons() {
    std::string icons;
    for (const Ref<Node>& child : Hud().Find("ZhaoShiImg")->Children()) {
      icons += std::filesystem::path(child->As<Sprite>()->GetTexture().Str()).stem();
    }
    return icons;
  }
};

TEST_F(FightStatisticsTest, HitsInARowAreCountedUntilThePauseBetweenThemIsTooLong) {
  Play();
  clsMonster& dummy = SpawnDummy();
  const clsCombatDataComp& sums = *HeroCombatData();
  for (int hit = 0; hit < 3; ++hit) {
    Strike(Hero(), dummy, 10);
    Seconds(1.8);
  }
  Seconds(1);
  EXPECT_EQ(sums.GetCombatNum(), 3);
  Strike(Hero(), dummy, 10);
  EXPECT_EQ(sums.GetCombatNum(), 1);
  EXPECT_EQ(sums.GetHighestCombo(), 3);
  EXPECT_EQ(ComboFontOf(29) + ComboFontOf(30), "combo1combo2");
}

TEST_F(FightStatisticsTest, AnotherPlayersCompanionLeavesItsSumsWhenItGoes) {
  constexpr ObjUid kOther = 77;
  PlayOwnStage("TimeLimit = 100");
  clsBaseFighter& companion = *AsFighter(ObjsOf(ObjKind::Mercenary).at(0));
  const int Id = companion.GetId();
  companion.SetOwner(kOther);
  CombatDataOf(&companion)->AddHurtSum(30);
  CombatDataOf(&companion)->AddHitNumSum(20);
  CombatDataOf(&companion)->AddCureSum(10);
  for_maker().Call("c_nobj_del", {companion.GetUid(), 1});
  const CombatSums& kept = stage::InstMgr().run.CombatStat[kOther].MercenaryData[Id];
  EXPECT_EQ(Line("", {kept.HurtSum, kept.HitNum, kept.CureNum}), Line("", {30, 20, 10}));
}

TEST_F(FightStatisticsTest, SumsGoToTheFighterTheStageAndTheMeter) {
  PlayOwnStage("TimeLimit = 100, ButtonType = 2");
  clsMonster& dummy = SpawnDummy();
  clsBaseFighter& companion = *AsFighter(ObjsOf(ObjKind::Mercenary).at(0));
  clsCombatDataComp& sums = *HeroCombatData();
  Strike(Hero(), dummy, 700);
  sums.ChangeConfineStatu(true);
  Strike(Hero(), dummy, 200);
  sums.ChangeConfineStatu(false);
  Strike(Hero(), dummy, 100);
  Strike(companion, dummy, 4321);
  Strike(dummy, Hero(), 55);
  Strike(Hero(), Hero(), 5);  // counts for nothing
  EXPECT_EQ(
      Line("", {sums.GetHurtSum(), sums.GetConfineHurt(), sums.GetHitNumSum(), sums.GetHitSum()}),
      " 1000 200 55 1");
  EXPECT_EQ(GetCurAllHurtSum(), 5321);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"1000", "4321", "55"}));

  Seconds(10);
  const std::string meter = TextOf("DpsLab1");
  EXPECT_NEAR(std::stoi(meter.substr(meter.size() - 3)), 560, 35) << meter;
  Click("DpsBtn");
  EXPECT_FALSE(Shows("4321"));

  Strike(companion, dummy, 999999);
  EXPECT_EQ(sums.GetMonsterKillById(kMelee), 1);
  EXPECT_EQ(sums.GetAllMonsterKill(), 1);
}

// Who comes back into a fight is told what he has dealt before, perhaps only after his next blow.
TEST_F(FightStatisticsTest, TheMeanIsNoBurstAfterAReturn) {
  PlayOwnStage("TimeLimit = 100");
  const auto mean = [this](bool isToldLate) {
    clsMonster& dummy = SpawnDummy();
    Seconds(9);
    stage::InstMgr().run.isBack = isToldLate;
    if (isToldLate) Strike(Hero(), dummy, 100);
    const Table dealt{{"Uid", UserMgr().HEROUID}, {"Damage", 9000}};
    for_maker().Call("c_stage_progress_Info", {-1, Table::List({dealt}), Table(), -1});
    if (!isToldLate) Strike(Hero(), dummy, 100);
    Seconds(1);
    const std::string meter = TextOf("DpsLab1");
    return std::stoi(meter.substr(meter.find("t1") + 2));
  };
  EXPECT_NEAR(mean(false), 910, 100);
  Play(900);
  EXPECT_NEAR(mean(true), 910, 100);
}

TEST_F(FightStatisticsTest, TheMeanIsShortenedAndRankedAmongOthers) {
  for (const auto& [mean, text] : {std::pair{99999.0, "99999"},
                                   {1234568, "123.5万"},
                                   {999999999, "100000.0万"},
                                   {1.5e9, "15.0亿"}}) {
    EXPECT_EQ(TransformDpsNum(mean), text);
  }
  Play();
  EXPECT_EQ(GetDpsPercent(5), "[m5]99%");
  for_maker().Call("c_stage_statistics_info", {kBareStage, 3000, 1000});
  for (const auto& [mean, text] :
       {std::pair{0, "0%"}, {500, "10.0%"}, {2000, "50.0%"}, {2995, "99.8%"}, {3000, "99.0%"}}) {
    EXPECT_EQ(GetDpsPercent(mean), std::string("[m5]") + text);
  }
}

TEST_F(FightStatisticsTest, TheDamageRecordListsTheSkillsOfThoseMarkedByTheirShare) {
  Play();
  DamageRecord& record = CurBattle()->damageRecord;
  const ObjUid hero = Hero().GetObjUid();
  record.UpdateDamageRecord(hero, 7, 999);
  record.EnableDamageRecord(false);
  for (const auto& [skill, damage] : {std::pair{7, 100}, {8, 200}, {8, 0}, {8, 100}}) {
    record.UpdateDamageRecord(hero, skill, damage);
  }
  log.clear();
  record.ShowDamageRecord();
  EXPECT_THAT(log,
              ElementsAre("-----副本伤害统计-------", HasSubstr("旅人"), "总计伤害:400, 秒伤:400",
                          " - 技能(8)伤害:300 (75.00%), 2 次, 平均 150 (100 ~ 200)",
                          " - 技能(7)伤害:100 (25.00%), 1 次, 平均 100 (100 ~ 100)"));
}

TEST_F(FightStatisticsTest, MoveTipsKeepTheLastSixCommandsAndFoldThoseOfAMove) {
  Play();
  MoveTips& tips = HeroCombatData()->moveTips;
  for (const Name Cmd : {"jump", "rush", "mv", "Parry", "A", "A", "B", "A"}) {
    tips.CheckSkillActionTips("idle", Cmd);
  }
  Seconds(3);
  EXPECT_EQ(MoveIcons(), "541121");
  tips.CheckSkillActionTips("hvx_atk04", "A");  // of A, A, A, A the last two fit
  Seconds(2);
  EXPECT_EQ(MoveIcons(), "41127");
}

}  // namespace

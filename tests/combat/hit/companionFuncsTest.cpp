#include "combat/skill/funcs/companionFuncs.h"

#include "combat/buff/buffMgr.h"
#include "combat/hit/hitFixture.h"

using CompanionFuncsTest = HitTest;

TEST_F(CompanionFuncsTest, PassivesGoByBuffsAndTalents) {
  Write("skill_cfg", R"(
    make worth(value) = { Infos = { { Args = value } } }
    GiftInfo = { [261] = { Type = 1 }, [263] = { Type = 1 }, [286] = { Type = 1 } },
    GiftEffect = { [261] = worth(15), [263] = worth(50), [286] = worth(10) })");
  std::string markers;
  for (const int id :
       {1368, 1369, 1370, 1372, 1425, 1426, 1488, 10026, 10029, 10109, 10160, 70005}) {
    markers += "[" + std::to_string(id) + R"(] = { Name = "marker" },)";
  }
  Write("buff", "BuffInfo = {" + markers + "}");
  clsPlayer& teamMate = Begin();
  teamMate.SetUseMid(35019);
  teamMate.CombatGiftInfo[263] = 1;

  struct Case {
    int id;
    std::vector<int> buffs;
    double dealt, added, taken, crit;
  };
  const Case cases[] = {
      {35010, {}, 1, 0, 1, 0},
      {35010, {1368}, 1.2, 15, 0.3, 25},
      {35010, {1369}, 1, 0, 0.1, 0},
      {35010, {10029, 1370, 10109, 10160, 70005}, 1.4, 80, 1, 25},
      {35010, {1372, 1488}, 1, 20, 0.9, 3},
      {35010, {1425, 10026}, 1, 0, 1, 0},
      {35021, {1425}, 0.5, 0, 0.5, 0},
      {35021, {1425, 1426}, 1.4, 0, 1.25, 0},
      {35004, {10026}, 1.2, 0, 1, 0},
  };
  auto player = std::make_unique<clsPlayer>();
  player->OnCreate(Table{{"Uid", 55}, {"Id", 35010}});
  player->CombatGiftInfo = {{261, 1}, {286, 1}};
  Give(*player, {{"MaxHp", 100}, {"Hp", 70}});
  for (const Case& each : cases) {
    SCOPED_TRACE(testing::PrintToString(each.buffs));
    player->SetId(each.id);
    player->GetBuffMgr().Clear();
    for (const int buff : each.buffs) player->GetBuffMgr().AddBuff(buff);
    HitInfo hit;
    SkillContext onItself{*player, *player, SkillInfo::None(), hit};
    EXPECT_DOUBLE_EQ(SkillFuncs::CompanionDamageFactor(onItself), each.dealt);
    EXPECT_EQ(hit.PassiveDamageAdd, each.added);
    EXPECT_DOUBLE_EQ(SkillFuncs::CompanionHurtFactor(onItself), each.taken);
    EXPECT_EQ(SkillFuncs::CompanionCrit(onItself).first, each.crit);
  }
  player->GetBuffMgr().Clear();
  player->GetBuffMgr().AddBuff(1488, {.CasterFid = 77});  // by one who has left
  HitInfo hit;
  SkillContext cursed{*player, *player, SkillInfo::None(), hit};
  EXPECT_DOUBLE_EQ(SkillFuncs::CompanionHurtFactor(cursed), 0.9);
  Destroy(player);

  clsMonster& monster = SpawnDummy();
  monster.SetHp(1);
  EXPECT_EQ(
      Run("扣除生命(天赋加值({ 263, 9 }) + 当前生命比例(Hitter), true)", teamMate, monster).Damage,
      51);
  EXPECT_EQ(Run("扣除生命(天赋加值(263))", monster, teamMate).Damage, 0);
}

#include "feature/worn/gearRows.h"

#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "combat/battle/stage/leave.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "core/text.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/skills.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/item/itemRow.h"
#include "record/mercenaryData.h"
#include "sim/stageFixture.h"

namespace {

class GearTest : public StageTest {
 protected:
  GearTest() { LogIn("veteran"); }
  static Ref<clsMercenaryData> Companion(int id) { return UserMgr().Hero()->FindMercenary(id); }
};

GeneContext::Piece Piece(int quality, int level) { return {quality, level}; }

TEST_F(GearTest, GalaxiesOpenByLevelOrVipLevelAndGrowWithTheirPieces) {
  const GalaxyRow& fifth = GalaxyRow::kTable.At(5);
  for (const auto& [level, vip, opens] : {std::tuple(29, 7, true), {30, 0, true}, {29, 6, false}}) {
    GeneContext context{level, vip, {}};
    EXPECT_EQ(fifth.Condition.Holds(context), opens) << level << " " << vip;
  }

  const GalaxyRow& first = GalaxyRow::kTable.At(1);
  const auto most = [&](std::array<GeneContext::Piece, 4> worn) {
    GeneContext context{60, 0, worn};
    int plus = 0;
    for (const GalaxyRow::Step& step : first.EnhanceCondition) {
      if (step.func.Holds(context)) plus = step.EnhanceLv;
    }
    return plus;
  };
  EXPECT_EQ(most({Piece(2, 6), Piece(2, 9), Piece(2, 9), Piece(2, 9)}), 5);
  EXPECT_EQ(most({Piece(2, 16), Piece(5, 16), Piece(5, 16), Piece(5, 16)}), 5);
  EXPECT_EQ(most({Piece(3, 16), Piece(5, 16), Piece(5, 16), Piece(5, 16)}), 10);
  EXPECT_EQ(most({Piece(4, 16), Piece(4, 16), Piece(5, 16), Piece(6, 16)}), 15);
  EXPECT_EQ(most({Piece(6, 16), Piece(6, 16), Piece(6, 16), {}}), 0);

  const std::vector<GeneSuite>& suites = GeneSuitesRow::kTable.At(2).suites;
  for (const auto& [level, step] : {std::pair(1, 1), {13, 5}, {14, 5}, {15, 6}, {16, 6}}) {
    EXPECT_EQ(suites[2].StepAt(level), step) << level;
  }
  EXPECT_EQ(suites[0].AttrList[0].second->At(40), suites[0].AttrList[0].second->At(16));
}

TEST_F(GearTest, AGodBodyGrowsWithEachPair) {
  for (const auto& [worn, tiers] : {std::pair(0, 0), {3, 1}, {5, 2}, {6, 3}}) {
    BodyContext context{60, worn};
    EXPECT_EQ(
        std::ranges::count_if(BodySuiteRow::kTable.At(1101).Attr,
                              [&](const auto& tier) { return tier.Condition.Holds(context); }),
        tiers);
  }
}

TEST_F(GearTest, TheForgeKnowsWhatItTakes) {
  const Value forge = ALLSETTING("FORGE_CFG"_n);
  for (const auto& [label, ids] : forge["职业配置表"_n]["子弹打造配置表"_n]) {
    for (const auto& [place, id] : ids) {
      const Value& recipe = forge[id];
      EXPECT_EQ(recipe["Label"_n], label);
      EXPECT_TRUE(ItemRow::Find(recipe["ItemId"_n]));
      for (const auto& [i, material] : recipe["Materials"_n]) {
        EXPECT_TRUE(ItemRow::Find(material["Id"_n])) << id.ToText();
      }
    }
  }
}

TEST_F(GearTest, WhatTheVeteranWearsMakesItsCompanionsStronger) {
  const Ref<clsMercenaryData> companion = Companion(35012);
  const double worn = companion->GetByName("MaxHp").Number();
  EXPECT_TRUE(companion->DelCounterGroup("圣物1"_n));
  EXPECT_LT(companion->GetByName("MaxHp").Number(), worn);
}

TEST_F(GearTest, WhateverCanBeGainedShowsInTheListOfAttributes) {
  constexpr int kFighter = 35012, kMage = 35003;
  const Value counters = ALLSETTING("MERCENARY_CFG"_n)["AttributeCounter"_n];
  for (const int id : {kFighter, kMage}) {
    clsMercenaryData& companion = *Companion(id);
    const auto listed = [&companion] {
      std::vector<double> values;
      for (const auto& [place, group] : CONST()["PLAYER_DETAIL"_n]) {
        for (const std::string& attribute : text::split(group.Text(), "|")) {
          // Sums of fractions don't come back to the last bit.
          values.push_back(std::round(companion.GetByName(attribute).Number() * 1e6));
        }
      }
      return values;
    };
    const std::vector<double> before = listed();
    for (const auto& [counter, row] : counters) {
      if (!counter.Text().starts_with("Add") || counter == kWorthOfEffect) continue;
      companion.AddCounterGroup("gained"_n, Table::List({Table::List({counter, 10})}));
      EXPECT_NE(listed(), before) << id << " " << counter.ToText();
      companion.DelCounterGroup("gained"_n);
      EXPECT_EQ(listed(), before) << id << " " << counter.ToText();
    }
  }
}

TEST_F(GearTest, TheHeroFightsWithTheStrengthOfTheCompanionWhoseFormItHas) {
  EnterStage(101);
  const clsUserData& record = *UserMgr().Hero();
  for (const Name attribute : {"Atk"_n, "MagAtk"_n, "Def"_n, "MaxHp"_n}) {
    EXPECT_EQ(HeroFighter()->GetByName(attribute),
              record.FindMercenary(record.GetUseMid())->GetByName(attribute))
        << attribute.Text();
  }
  EXPECT_EQ(HeroFighter()->GetHp(), HeroFighter()->GetMaxHp());
}

TEST_F(GearTest, ItsSuitesWorkInAStageAndEndWithIt) {
  std::vector<double> health;
  for (int visit = 0; visit < 2; ++visit) {
    EnterStage(101);
    const clsBaseFighter* const hero = FindFighter(ToObjUid(UserMgr().HEROUID));
    ASSERT_TRUE(hero);
    for (const int buff : {81002, 81003, 802}) EXPECT_TRUE(hero->HasBuff(buff)) << buff;
    EXPECT_EQ(hero->GetBuffMgr().GetBuffById(802)->GetLevel(), 6);  // that of the galaxy
    health.push_back(hero->GetMaxHp());
  }
  EXPECT_EQ(health[0], health[1]);
}

TEST_F(GearTest, ASuiteWorksForACaptainWhomItsGalaxyServes) {
  constexpr int kFighters = 81005, kMages = 81008;
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.2);
  };
  for (const int galaxy : {3, 4}) {
    for (int place = 1; place <= 4; ++place) {
      const int piece = 20003 + 100 * galaxy + 10 * place;  // a purple one
      ask("s_wizcmd", {"$item " + std::to_string(piece) + ",1"});
      ask("s_equip_use", {bag().GetItemDataById(piece)->GetUid()});
    }
  }
  for (const bool isMage : {false, true}) {
    if (isMage) ask("s_change_shape_id", {35003});
    EnterStage(101);
    EXPECT_EQ(HeroFighter()->HasBuff(kFighters), !isMage);
    EXPECT_EQ(HeroFighter()->HasBuff(kMages), isMage);
    stage::Leave(stage::LeaveFrom::Exit);
    Seconds(5);
  }
}

TEST_F(GearTest, OrangePiecesWakeTheLegendsOfTheCaptainInDuelsToo) {
  constexpr int kStage = 101, kDuel = 109;
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.2);
  };
  const std::vector<const LegendRow*> legends = LegendRow::Of(UserMgr().Hero()->GetUseMid().Int());
  ASSERT_GE(legends.size(), 3u);
  const auto awake = [&](int stage) {
    EnterStage(stage);
    const int count = std::ranges::count_if(legends, [](const LegendRow* legend) {
      return HeroFighter()->HasBuff(legend->Effect.Int());
    });
    stage::Leave(stage::LeaveFrom::Exit);
    Seconds(5);
    return count;
  };
  EXPECT_EQ(awake(kStage), 0);
  for (int place = 1; place <= 4; ++place) {
    const int piece = 20104 + 10 * place;
    ask("s_wizcmd", {"$item " + std::to_string(piece) + ",1"});
    ask("s_equip_use", {bag().GetItemDataById(piece)->GetUid()});
    if (place == 1) {
      EXPECT_EQ(awake(kStage), 1);
    }
  }
  EXPECT_EQ(awake(kStage), 2);
  EXPECT_EQ(awake(kDuel), 2);
}

TEST_F(GearTest, AttributesAreWorthTheirWeightOrTheirFormula) {
  clsMercenaryData& companion = *Companion(35012);
  const auto rated = [&](int kind, Name counter, double amount, bool IsInObj = true) {
    companion.OverrideVar("AttrPrint"_n, kind);
    return CalFightingByAtts(&companion, {{counter, amount}}, IsInObj);
  };
  for (const auto& [name, value] : {std::pair("Atk"_n, 2000),
                                    {"Crit"_n, 100},
                                    {"MagCrit"_n, 200},
                                    {"Def"_n, 1000},
                                    {"MagDef"_n, 500}}) {
    companion.OverrideVar(name, value);
  }
  EXPECT_DOUBLE_EQ(rated(1, "AddAllCrit"_n, 10), 48);
  EXPECT_DOUBLE_EQ(rated(2, "AddAtkPer"_n, 2), 200);
  EXPECT_DOUBLE_EQ(rated(1, "AddAllDamageAdd"_n, 1), 570);
  EXPECT_DOUBLE_EQ(rated(3, "AddCritFactor"_n, 1), 38.004);
  EXPECT_DOUBLE_EQ(rated(1, "AddAllDamageReduce"_n, 5), 0);
  EXPECT_DOUBLE_EQ(rated(4, "AddCritFactor"_n, 1), 0);
  EXPECT_DOUBLE_EQ(rated(1, "AddAllDamageAdd"_n, 1, false), 600);
  EXPECT_DOUBLE_EQ(rated(1, "AddCritFactorResist"_n, 1, false), 50);
  EXPECT_DOUBLE_EQ(rated(1, "AddAllDamageReduce"_n, 1, false), 510);
  EXPECT_DOUBLE_EQ(rated(1, "AddMaxHp"_n, 1000, false), 200);
  EXPECT_DOUBLE_EQ(rated(1, "Nothing"_n, 1000, false), 0);
  EXPECT_DOUBLE_EQ(CalFightingByAtts(nullptr, {{"AddMaxHp", 1000}}, true), 0);
  EXPECT_DOUBLE_EQ(CalFightingByAtts(nullptr, {{"AddHitRate", 1}}, false), 0);
}

TEST_F(GearTest, WeaponsRunesTalentsAndSkillsAreRatedByWhatTheyAdd) {
  clsMercenaryData& companion = *Companion(35012);
  companion.SetWeaponEnhanceLv(2);
  EXPECT_EQ(CalWeaponFighting(&companion), std::floor(3.5 * 8));

  Table slots;
  for (const int uid : {0, 71, 72, 99})
    slots.Push(Table{{"Index", slots.Count() + 1}, {"Uid", uid}});
  companion.SetRuneRabbetList(slots);
  bag().Put(Table{{"Uid", 71}, {"ItemId", 49120}, {"Amount", 1}});
  bag().Put(Table{{"Uid", 72}, {"ItemId", 49122}, {"Amount", 1}});
  EXPECT_EQ(CalAllRuneFightingByMercenary(&companion), 28 + 28 + 5 * 80);  // two of a suit

  const Table skill{{"Id", 1206}, {"Level", 3}};
  serverMessages().HandleLocal("c_skill"_n, {Table::List({skill})});
  EXPECT_EQ(CalSkillFighting(companion.GetId(), learnt().Skills()), 3 * 40);
  EXPECT_EQ(CalGiftAndStarFighting(&companion), 0);
  EXPECT_EQ(CalActivedTitleFighting({{"AddAtkPer", 5}}), "5%");
  EXPECT_EQ(CalActivedTitleFighting({{"AddAtk", 120}, {"AddAtkPer", 5}}), "120");
  EXPECT_EQ(CalActivedTitleFighting({}), "");
}

}  // namespace

// Where items say that they come from, held against what is given there.

#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "core/text.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "feature/battlefieldRow.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fashionRows.h"
#include "feature/growth/skillRows.h"
#include "feature/home/missionRows.h"
#include "feature/play/expeditionRows.h"
#include "feature/play/goldTasks.h"
#include "feature/quest/questRow.h"
#include "feature/shop/shopRows.h"
#include "feature/shop/tradingRows.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/weaponRows.h"
#include "sim/practiceFixture.h"

namespace {

bool Gives(int rule, int item) {
  const RewardRule* const row = rule ? RewardRule::kTable.Find(rule) : nullptr;
  return row && std::ranges::any_of(row->entries, [item](const RewardRule::Entry& entry) {
           return entry.GetItem().Int() == item;
         });
}

bool StageGives(int id, int item) {
  const StageRow* const stage = StageRow::kTable.Find(id);
  if (!stage) return false;
  for (const auto* const drops : {&stage->MonsterDrop, &stage->BossDrop, &stage->StagePassDrop}) {
    for (const StageDrop& drop : *drops) {
      if (Gives(drop.Rule.Int(), item)) return true;
    }
  }
  return Gives(stage->BossBox.id, item) || Gives(stage->FirstReward.id, item);
}

bool MallHas(int type, int item) {
  return std::ranges::any_of(Mall::kTable->types.at(type), [item](const auto& entry) {
    return entry.second.ItemId.Int() == item;
  });
}

bool Has(const Rewards& rewards, int item) {
  return std::ranges::any_of(rewards, [item](const Reward& one) { return one.item.Int() == item; });
}

template <StageType Type>
bool AnyStageGives(int item) {
  for (const StageRow& row : StageRow::kTable) {
    if (row.type != Type) continue;
    if (StageGives(row.id, item) || (item == ItemRow::kMoney && row.RewardMoney > 0)) return true;
  }
  return false;
}

// Whether any row of the table pays it.
template <class Row, class RewardsOfRow>
bool AnyPays(int item, const RewardsOfRow& rewardsOf) {
  for (const Row& row : Row::kTable) {
    if (Has(rewardsOf(row), item)) return true;
  }
  return false;
}

// The ways to play and the rest that pays, as sources name them.
const std::map<std::string, bool (*)(int item)> kPays{
    {"普通副本", AnyStageGives<STAGE_NORMAL_TYPE>},
    {"精英副本", AnyStageGives<STAGE_ELITE_TYPE>},
    {"日常试炼", AnyStageGives<STAGE_TRIAL_TYPE>},
    {"圣物遗迹主线", AnyStageGives<STAGE_STORY_EXPEND_TYPE>},
    {"符文圣地", AnyStageGives<STAGE_MONSTERNEST_TYPE>},
    {"石心之主", AnyStageGives<STAGE_BONUS_TYPE>},
    {"致命领地", AnyStageGives<STAGE_ONHOOK_TYPE>},
    {"悬赏任务",
     [](int item) {
       return AnyPays<GoldTaskRow>(item, [](const GoldTaskRow& row) { return row.GetRewards(); });
     }},
    {"时光秘境",
     [](int item) {
       return AnyPays<SecretKeyRow>(item, [](const SecretKeyRow& key) { return key.Reward; });
     }},
    {"文明商店", [](int item) { return WarGoodsRow::kTable.Find(item) != nullptr; }},
    {"交易行",
     [](int item) { return TradingRules::kTable->FirstPriceOf(ItemRow::kTable.At(item)) > 0; }},
    {"时装商店", [](int item) { return FashionClothRow::kTable.Find(item) != nullptr; }},
    {"圣物神赐",
     [](int item) {
       constexpr int kPurple = 4;  // the best that is drawn
       return GeneRow::kTable.At(item).Quality <= kPurple;
     }},
    {"神体分解",
     [](int item) {
       return AnyPays<BodyRow>(item, [](const BodyRow& piece) { return piece.Decompose; });
     }},
    {"家园",
     [](int item) {
       return item == ItemRow::kMoney ||
              AnyPays<MissionRow>(item, [](const MissionRow& mission) { return mission.Reward; });
     }},
    {"格斗场",
     [](int item) {
       const auto holdsIt = [item](const DuelBoxes::Box& box) { return Gives(box.rule, item); };
       return std::ranges::any_of(DuelBoxes::kTable->day, holdsIt) ||
              std::ranges::any_of(DuelBoxes::kTable->week, holdsIt);
     }},
    {"限时累充",
     [](int item) {
       // Which one runs changes, and only the next tier shows.
       const auto pays = [item](const PayTiers::Tier& tier) { return Has(tier.reward, item); };
       for (const PayTiers& activity : PayTiers::kSums) {
         if (!std::ranges::all_of(activity.tiers, pays)) return false;
       }
       return true;
     }},
    {"登录奖励",
     [](int item) {
       return AnyPays<LoginDayRow>(item, [](const LoginDayRow& day) { return day.Reward; });
     }},
    {"每日签到",
     [](int item) {
       return AnyPays<SignMonth>(item, [](const SignMonth& month) {
         Rewards all;
         for (const SignMonth::Day& day : month.days) all.push_back(day.reward);
         return all;
       });
     }},
    {"活跃奖励",
     [](int item) {
       const auto rewardsOf = [](const auto& row) { return row.GetRewards(); };
       return AnyPays<LivenessRow>(item, rewardsOf) || AnyPays<QuestRow>(item, rewardsOf);
     }},
};

// Nothing is said of the others.
std::optional<bool> IsTrue(const std::string& source, int item) {
  const auto way = kPays.find(source.substr(0, source.find('|')));
  if (way != kPays.end()) return way->second(item);
  constexpr std::string_view kStage = "关卡|";
  if (source.starts_with(kStage)) {
    return StageGives(text::ToNumber(source.substr(kStage.size())).Int(), item);
  }
  for (const auto& [page, type] : {std::pair("每日限购", Mall::kLimited),
                                   {"每日礼包", Mall::kPacks},
                                   {"全部商品", Mall::kAll}}) {
    if (source == page) return MallHas(type, item);
  }
  for (const ShopRow& shop : ShopRow::kTable) {
    if (source != shop.Name) continue;
    return std::ranges::any_of(shop.Offers, [item](const ShopRow::Offer& offer) {
      return offer.Goods.item.Int() == item;
    });
  }
  for (const ItemRow& box : ItemRow::kTable) {
    if (box.Box && source == box.name) return Gives(box.Box.Int(), item);
  }
  return {};
}

TEST_F(PracticeTest, EachItemComesFromWhereItSays) {
  int checked = 0;
  for (const ItemRow& item : ItemRow::kTable) {
    for (const std::string& source : item.Shed) {
      const std::optional<bool> isTrue = IsTrue(source, item.id);
      checked += isTrue.has_value();
      EXPECT_TRUE(isTrue.value_or(true)) << item.id << ' ' << item.name << " from " << source;
    }
  }
  EXPECT_GT(checked, 200);
}

// A tap on the price of a step tells where that comes from.
TEST_F(PracticeTest, WhatGrowthCostsHasASource) {
  GeneContext genes{.heroLevel = 60};
  BodyContext bodies{60};
  const std::vector<GrowthStep> steps{
      SkillStepAfter(SkillsOf(35010).front(), 2, 60),
      TalentStepAfter(TalentsOf(35010).front(), 1),
      WeaponStepAfter(1, 60),
      WeaponStepAfter(9, 60),
      WeaponStepAfter(39, 60),
      CompanionStarRow::After(35010, 1),
      GalaxyRow::kTable.At(1).After(1, genes),
      GeneRow::kTable.At(20111).After(1, 0, 60),
      BodyRow::kTable.At(48311).After(1),
      BodyRow::kTable.At(48311).ToSuffix(0, bodies),
      {.price = {{ItemRow::kDiamonds, 50}}},  // for a drawn relic
  };
  for (const GrowthStep& step : steps) {
    ASSERT_FALSE(step.price.empty());
    for (const Reward& part : step.price) EXPECT_FALSE(part.item->Shed.empty()) << part.item->name;
  }
}

}  // namespace

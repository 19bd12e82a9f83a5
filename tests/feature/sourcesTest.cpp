// Where items say that they come from, held against what is given there.

#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/shopRows.h"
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

// Of a stage, a box, a shop or a page of the mall; nothing is said of the others.
std::optional<bool> IsTrue(const std::string& source, int item) {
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
  EXPECT_GT(checked, 50);
}

}  // namespace

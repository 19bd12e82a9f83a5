#include <map>

#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "feature/goals.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/weaponWindow.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"

namespace {

using RunesHeld = std::map<int, double>;  // by kind, also those in weapons

RunesHeld HeldRunes() {
  RunesHeld held;
  for (const Ref<clsItemData>& rune : bag().GetItemByItemType({"符文"_n})) {
    held[rune->GetItemId()] += rune->GetAmount();
  }
  return held;
}

// Each tells by a tap where it is found. Those that the hero lacks are dim.
Closure<void(Node&)> DrawsRunes(const std::vector<int>& runes, const RunesHeld& held) {
  return [=](Node& place) {
    constexpr double kApart = 64, kScale = 0.85, kLacking = 90;
    double x = 0;
    for (const int rune : runes) {
      clsItemIcon icon(&place, Reward(rune, 1));
      icon.Root()->SetPosition(x, 0);
      icon.Root()->SetScale(kScale);
      icon.ShowIcon();
      icon.CraateShedFrame();
      if (!held.contains(rune)) icon.Root()->SetAlpha(kLacking);
      x += kApart;
    }
  };
}

std::vector<Goal> ListRunes() {
  const RunesHeld held = HeldRunes();
  std::vector<Goal> goals;
  for (const int rune : AllRunes()) {
    const auto found = held.find(rune);
    const double count = found == held.end() ? 0 : found->second;
    goals.push_back(
        {.text = ItemRow::kTable.At(rune).name,
         .note = text::Format("拥有%d   %s", {count, DescribeGains(GainsOfRune(rune, 0))}),
         .draw = DrawsRunes({rune}, held)});
  }
  return goals;
}

std::vector<Goal> ListRuneSuits() {
  const clsUserData* const hero = UserMgr().Hero();
  const Ref<clsMercenaryData> captain = hero ? hero->FindMercenary(hero->GetUseMid()) : nullptr;
  const std::vector<int> inWeapon = captain ? KindsOf(RunesIn(*captain)) : std::vector<int>();
  const RunesHeld held = HeldRunes();
  std::vector<Goal> goals;
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    std::vector<int> runes;
    for (const Id<ItemRow>& rune : suit.Runes) runes.push_back(rune.Int());
    const int worn = suit.CountIn(inWeapon);
    goals.push_back({.text = text::Format("%s   队长%d/%d", {suit.name, worn, runes.size()}),
                     .note = DescribeSuit(suit, worn),
                     .draw = DrawsRunes(runes, held)});
  }
  return goals;
}

}  // namespace

// Which runes there are, and what four of them wake together.
void AddRuneAtlas(Client&) {
  OfferGoals("CollectibleMainView"_n, "符文图鉴",
             {"c_item_list"_n, "c_item_new"_n, "c_item_del"_n, "c_rune_oper"_n}, [] {
               return std::vector<GoalPage>{{"符文", ListRunes}, {"套装", ListRuneSuits}};
             });
}

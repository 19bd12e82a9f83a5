/*
 * Reads the mystery shop's offers and its discount draw from one setting file, and turns a roll
 * into the share of the price that remains.
 */
#include "feature/shop/mysteryRows.h"

#include "base/row/rowReader.h"
#include "screen/render/effectRow.h"

namespace {

constexpr const char* kMysteryFile = "setting/mystery_shop_cfg";

}  // namespace

const RowTable<MysteryVersion> MysteryVersion::kTable(kMysteryFile, "MysteryShopUicfg");
const OneRow<MysteryDiscounts> MysteryDiscounts::kTable(kMysteryFile, "Discounts");

void MysteryVersion::Read(RowReader& in) {
  REQUIRED_FIELDS(in, MainSceneFlashId, Goods);
  in.CheckAs<Id<EffectRow>>({"MainSceneFlashId"});
}

// Also for who has drawn the best discount.
void MysteryVersion::Offer::Read(RowReader& in) {
  constexpr double kLeast = 0.5;
  REQUIRED_FIELDS(in, Item, Price);
  CheckPrice(in, {Item}, {ItemRow::kDiamonds, Price * kLeast});
}

void MysteryDiscounts::Read(RowReader& in) {
  in.Convert(in.Here(), chances);
  int sum = 0;
  for (const auto& [tenths, chance] : chances) sum += chance;
  if (sum != 100) in.Complain("the chances have to be 100 together");
}

// Takes each chance off the roll until nothing is left: with {5, 30} and {8, 70}, a roll of 30
// returns 5 and 31 returns 8. A roll above 100 gets the last entry.
int MysteryDiscounts::At(int luck) const {
  for (const auto& [tenths, chance] : chances) {
    if ((luck -= chance) <= 0) return tenths;
  }
  return chances.back().first;
}

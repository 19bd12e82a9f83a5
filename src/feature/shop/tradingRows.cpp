/*
 * Loads the market's rules and works out its prices. FirstPriceOf is the base: All, TheyPayFor and
 * the check in Read start from it, so an item that has 0 there is out of the market.
 */
#include "feature/shop/tradingRows.h"

#include <cmath>

#include "base/row/rowReader.h"
#include "core/text.h"

const OneRow<TradingRules> TradingRules::kTable("setting/trading_cfg");

// Nothing may lead from coins to what play does not sell for them.
void TradingRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Goods, Kinds, Dears);
  in.CheckLater([rules = *this]() -> std::string {
    for (const ItemRow* const item : rules.All()) {
      // The check uses the residents' asking price, 1.2 times the first: at a first price of 100,
      // an item worth 130 fails.
      const double price = rules.FirstPriceOf(*item) * kTheyAsk;
      if (!item->Counter.Empty() || item->Box || !item->Adds.Empty()) {
        return text::Format("%d is money, or turns into it", {item->id});
      }
      if (MostWorth({item->id, 1}) >= price) {
        return text::Format("%d is worth more than %d", {item->id, price});
      }
    }
    return "";
  });
}

void TradingRules::Dear::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Item, Price);
  CheckPrice(in, {Item}, {ItemRow::kMoney, Price});
}

double TradingRules::FeeFor(double price) {
  constexpr double kPart = 0.05;
  return std::ceil(price * kPart);
}

double TradingRules::FirstPriceOf(const ItemRow& item) const {
  const auto own = Goods.find(item.id);
  // An item's own price wins over that of its kind, even when it is 0, so a single item can be
  // barred.
  if (own != Goods.end()) return own->second;
  const std::map<int, double>* const kind = Kinds.Find(item.Sort);
  const auto price = kind ? kind->find(item.Quality) : std::map<int, double>::const_iterator();
  return kind && price != kind->end() ? price->second : 0;
}

double TradingRules::TheyPayFor(const ItemRow& item) const {
  // Whole coins, rounded down: a first price of 33 gives 26.
  return std::floor(FirstPriceOf(item) * kTheyPay);
}

std::vector<const ItemRow*> TradingRules::All() const {
  std::vector<const ItemRow*> all;
  for (const ItemRow& item : ItemRow::kTable) {
    if (FirstPriceOf(item) > 0) all.push_back(&item);
  }
  return all;
}

// Rounded inwards to whole coins: an average of 25 allows 13 to 50.
PriceRange::PriceRange(double average)
    : least(std::ceil(average / 2)), most(std::floor(average * 2)) {}

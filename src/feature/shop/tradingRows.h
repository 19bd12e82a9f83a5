#pragma once

#include <map>
#include <vector>

#include "record/item/reward.h"

// What the market takes, and for how much. All prices are in coins, for one piece.
struct TradingRules {
  static const OneRow<TradingRules> kTable;
  void Read(RowReader& in);

  static constexpr int kPlaces = 5;               // of a stall
  static constexpr double kLasts = 24 * 60 * 60;  // then it comes back
  static double FeeFor(double price);             // for putting it up, whether it sells or not

  double FirstPriceOf(const ItemRow& item) const;  // 0 = nobody may trade it
  std::vector<const ItemRow*> All() const;

  // The residents sell above the first price. In the evening they buy below it, a few at a time.
  static constexpr double kTheyAsk = 1.2, kTheyPay = 0.8;
  static constexpr int kTheyComeAt = 20, kTheyBuy = 5;
  double TheyPayFor(const ItemRow& item) const;
  struct Dear {
    void Read(RowReader& in);
    Reward Item;
    double Price = 0;  // of all of it
  };
  std::vector<Dear> Dears;

 private:
  std::map<int, double> Goods;
  NameMap<std::map<int, double>> Kinds;  // by the item's Sort, and its quality
};

// What a player may ask, by what others have paid.
struct PriceRange {
  explicit PriceRange(double average);
  bool Has(double price) const { return price >= least && price <= most; }
  double least, most;
};

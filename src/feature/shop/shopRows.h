#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

// What the mall sells: setting/store_cfg.
struct Mall {
  static const OneRow<Mall> kTable;
  void Read(RowReader& in);

  enum Type { kLimited = 1, kPacks, kAll };
  static constexpr int kMostAtOnce = 99;

  struct Goods {
    void Read(RowReader& in);

    int id = 0;
    Id<ItemRow> ItemId;
    int ItemCount = 1;  // that one purchase delivers
    Reward Price;
    std::optional<int> Limit;  // purchases a day
  };
  const Goods* Find(int id) const;

  std::map<int, std::map<int, Goods>> types;
  std::map<int, int> ID_TO_TYPE;
};

// What diamonds bring so many times a day: setting/shop_cfg.
struct ExchangeRow {
  static const RowTable<ExchangeRow> kTable;
  void Read(RowReader& in);

  static constexpr int kMoney = 0, kStamina = 1;

  Reward Price, Gives;
  int TimesAt(const Value& VipLevel) const;

 private:
  Name Times;  // a column of vip_cfg
};

// A shop for tokens: setting/shop_cfg.
struct ShopRow {
  static const RowTable<ShopRow> kTable;
  void Read(RowReader& in);

  static constexpr int kGrids = 6;  // that it shows of its offers, new ones each day

  struct Offer {
    void Read(RowReader& in);

    Reward Goods;
    double Price = 0;
  };

  int id = 0;
  std::string Name;
  Id<ItemRow> Currency;
  std::vector<Offer> Offers;

  // For new goods before the day is over, in diamonds. They are counted from 1.
  static Reward RefreshPrice(int time);
};

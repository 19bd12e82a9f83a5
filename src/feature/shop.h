#pragma once

#include <map>
#include <set>

#include "base/module.h"
#include "core/table.h"

// What the server has told of its shops.
class clsShopDataMgr : public Module {
 public:
  clsShopDataMgr();

  struct Shop {
    int ShopStatus = 0, RefreshCount = 1;
    double ResidueTime = 0, CloseTime = 0;  // until it has new goods; when it closes
    std::map<int, Table> goods;             // by grid
  };
  const Shop* GetShopByShopId(int ShopId) const;
  const Value& GetRechargeList() const { return m_RechargeList; }

  // The shop whose goods and discount change from day to day.
  struct Mystery {
    int ShopType = 0, ShopItemVersion = 0;
    double DisCount = 0, ReSetTime = 0;
    bool IsExtract = false;
    Table ItemList;
  };
  const Mystery& GetMystery() const { return told.mystery; }
  // Purchases that are left of limited goods; none if the store has no limit for them.
  Value GetStoreCount(int goods) const;

  void ClearData() override { told = {}; }

 private:
  void UpdateShops(const Table& shops, const Value& ResidueTime);
  void InstallStore();
  void InstallMystery();
  void InstallMarket();

  Value m_RechargeList;  // it outlives a logout

  struct Told {
    std::map<int, Shop> shops;
    std::map<int, int> storeCounts;  // by goods
    Mystery mystery;
    // The market.
    Table TradeData, PlayerTradeData;
    double TradeRefreshTime = 0;
    std::map<int, double> AveragePrice;  // by item
  } told;
};

clsShopDataMgr& ShopDataMgr();

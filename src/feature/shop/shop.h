#pragma once

#include <map>
#include <optional>

#include "base/module.h"
#include "core/table.h"
#include "feature/goals.h"
#include "feature/shop/shopRows.h"

// What the server has told of its shops.
class clsShopDataMgr : public Module {
 public:
  clsShopDataMgr();

  static constexpr int kSold = 1;  // the Status of goods
  struct Shop {
    int ShopStatus = 0, RefreshCount = 1;
    double ResidueTime = 0, CloseTime = 0;  // until it has new goods; when it closes
    std::map<int, Table> goods;             // by grid
  };
  const Shop* GetShopByShopId(int ShopId) const;
  const Value& GetRechargeList() const { return m_RechargeList; }

  // Purchases that are left of limited goods; none if the store has no limit for them.
  std::optional<int> GetStoreCount(int goods) const;

  int GetExchangesLeft(int type) const;  // of today
  void AskForStamina() const;            // whether the player buys some
  void OfferStamina() const;             // the hero's smallest potion, or else for diamonds
  Goal CoinsForSale() const;

  void ClearData() override { told = {}; }

 private:
  void OfferMall();
  void OfferShops();
  std::vector<Goal> GoodsOf(const ShopRow& row) const;
  std::vector<Goal> GoodsOf(Mall::Type type) const;
  void UpdateShops(const Table& shops, const Value& ResidueTime);
  void InstallStore();

  Value m_RechargeList;  // it outlives a logout

  struct Told {
    std::map<int, Shop> shops;
    std::map<int, int> storeCounts;  // by goods
    struct Exchanges {
      int count = 0, day = 0;
    };
    std::map<int, Exchanges> exchanges;  // by type
  } told;
};

clsShopDataMgr& ShopDataMgr();
void ShowBought(int item, double amount);  // if there is something

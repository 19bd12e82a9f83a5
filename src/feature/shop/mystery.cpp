#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "feature/shop/shop.h"

namespace {

// The shop whose goods and discount change from day to day.
class MysteryShop : public Module {
 public:
  MysteryShop();
  void ClearData() override { told = {}; }

 private:
  void TakeBought(int ItemKey, double Amount, int ItemId, int BuyNum) const;

  struct Told {
    int ShopType = 0, ShopItemVersion = 0;
    double DisCount = 0, ReSetTime = 0;
    bool IsExtract = false;
    Table ItemList;
  } told;
};

MysteryShop::MysteryShop() {
  KEEP(c_mystery_shop_current_discount, told.ShopType, told.DisCount, told.ShopItemVersion,
       told.IsExtract, told.ItemList, told.ReSetTime);
  for_maker().Install("c_mystery_shop_reset_discount",
                      [this](double DisCount, int /*IsExtract*/, double ReSetTime) {
                        told.DisCount = DisCount;
                        told.ReSetTime = ReSetTime;
                        told.IsExtract = false;
                      });
  for_maker().Install("c_mystery_shop_buy",
                      [this](int ItemKey, double Amount, int ItemId, int BuyNum) {
                        TakeBought(ItemKey, Amount, ItemId, BuyNum);
                      });
}

void MysteryShop::TakeBought(int ItemKey, double Amount, int ItemId, int BuyNum) const {
  ShowBought(ItemId, Amount);
  if (!told.ItemList[ItemKey]) return;
  told.ItemList[ItemKey].AsTable().Set("SoldNum"_n, BuyNum);
  for (const auto& [place, goods] : told.ItemList) {
    if (goods["SoldNum"_n] == 0) return;
  }
  EventMgr().DispatchEvent("MYSTERY_NEW"_n);  // all is sold
}

}  // namespace

void AddMystery(Client& client) { client.Add<MysteryShop>(); }

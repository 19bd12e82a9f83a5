/*
 * Keeps what the server tells of shops, store limits and exchanges, and answers for the windows
 * from it. The constructor installs the message handlers, which write to told; the getters read
 * told, so before a message has come they give a null shop, the full limit or the full number of
 * exchanges. Purchases go out as requests, and the counts change when the server's answer arrives.
 * The GoldLacking event ends in an offer to buy diamonds or in a toast.
 */
#include "feature/shop/shop.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "record/messageMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"

void ShowBought(int item, double amount) {
  if (item && amount > 0) AddRewardPopup({Reward(item, amount)});
}

namespace {

// Only the city has the window that sells them.
void OfferDiamonds() {
  // Outside the main scene the call stays empty, and the player gets a toast instead of a question
  // that leads nowhere.
  const ViewCall way = sceneMgr().IsMainScene() ? ViewOfSource("充值") : ViewCall();
  if (way.key.Empty()) return MessageMgr().ShowMessage("钻石不足", clsMessageMgr::kToast);
  MessageMgr().Ask("钻石不足#r去用练习钱包里的钱买一些？", [way] { uiMgr().Show(way); });
}

}  // namespace

clsShopDataMgr& ShopDataMgr() { return Client::Current().Get<clsShopDataMgr>(); }

void AddShop(Client& client) { client.Add<clsShopDataMgr>(); }

clsShopDataMgr::clsShopDataMgr() {
  UserHub().AddEvent("clsShopDataMgr", {"RechargeList"},
                     [this](const Raised& event) { m_RechargeList = event[0]; });
  UserHub().RegisterEvent("GoldLacking"_n);
  UserHub().AddEvent("clsShopDataMgr", {"GoldLacking"}, [](const Raised&) { OfferDiamonds(); });
  clsForMaker& on = for_maker();
  on.Install("c_shop_allinfo",
             [this](double next, const Table& shopinfo) { UpdateShops(shopinfo, next); });
  on.Install("c_shop_info", [this](const Table& shopinfo) { UpdateShops(shopinfo, {}); });
  on.Install("c_shop_item_info", [this](int shopId, int itemId, int gridId, int status) {
    const auto shop = told.shops.find(shopId);
    // The grid is looked for first, because the [] below would add an empty one.
    if (shop == told.shops.end() || !shop->second.goods.contains(gridId)) return;
    Table& goods = shop->second.goods[gridId];
    // The status belongs to the item that was bought; if the grid holds another by now, that one
    // keeps its own.
    if (goods["ItemId"_n] == itemId) goods.Set("Status"_n, status);
    ShowBought(itemId, goods["Amount"_n].Number(1));
  });
  on.Install("c_shop_money_strength", [this](int Type, int Count) {
    // The count replaces the old one and is stored with its game day, so that GetExchangesLeft can
    // disregard it on a later day.
    told.exchanges[Type] = {Count, TimeMgr().GameDay()};
    if (Type == ExchangeRow::kMoney) EventMgr().DispatchEvent("WELFARE_UPDATE"_n);
  });
  on.Install("c_shop_wmzz_buy", [](int ItemID, double Count) { ShowBought(ItemID, Count); });
  OfferShops();
  InstallStore();
}

void clsShopDataMgr::UpdateShops(const Table& shops, const Value& ResidueTime) {
  for (const auto& [place, info] : shops) {
    Shop& shop = told.shops[info["ShopId"_n].Int()];
    shop.ShopStatus = info["ShopStatus"_n].Int();
    shop.RefreshCount = info["Times"_n].Int();
    shop.CloseTime = info["CloseTime"_n].Number();
    // c_shop_info brings no time and passes an empty value, so the time from the last
    // c_shop_allinfo stays.
    if (ResidueTime) shop.ResidueTime = ResidueTime.Number();
    // Grids that the message no longer lists must vanish, not linger beside the new ones.
    shop.goods.clear();
    for (const auto& [i, goods] : info["List"_n])
      shop.goods[goods["Grid"_n].Int()] = goods.AsTable();
  }
}

const clsShopDataMgr::Shop* clsShopDataMgr::GetShopByShopId(int ShopId) const {
  const auto shop = told.shops.find(ShopId);
  return shop == told.shops.end() ? nullptr : &shop->second;
}

// ---- The store

std::optional<int> clsShopDataMgr::GetStoreCount(int goods) const {
  const Mall::Goods* const row = Mall::kTable->Find(goods);
  if (!row || !row->Limit) return {};
  const auto left = told.storeCounts.find(goods);
  return left == told.storeCounts.end() ? *row->Limit : left->second;
}

void clsShopDataMgr::InstallStore() {
  clsForMaker& on = for_maker();
  on.Install("c_store_get_info", [this](int Type, const Table& BuyHistoryList) {
    // Old counts of this type go first: goods that are missing from the new list then fall back to
    // their full limit. Counts of other types stay.
    std::erase_if(told.storeCounts, [&](const auto& entry) {
      const auto found = Mall::kTable->ID_TO_TYPE.find(entry.first);
      return found != Mall::kTable->ID_TO_TYPE.end() && found->second == Type;
    });
    for (const auto& [place, bought] : BuyHistoryList) {
      told.storeCounts[bought["Id"_n].Int()] = bought["Count"_n].Int();
    }
  });
  on.Install("c_store_buy", [this](int Id, int ItemId, int Count) {
    const Mall::Goods* const row = Mall::kTable->Find(Id);
    if (!row) return;
    // With 5 left and 2 bought, 3 remain. Goods without a limit get no entry.
    if (const auto left = GetStoreCount(Id)) told.storeCounts[Id] = std::max(*left - Count, 0);
    AddRewardPopup(UpdateNumByVip({Reward(ItemId, Count * row->ItemCount)}));
  });
  OfferMall();
}

// ---- Exchanges

int clsShopDataMgr::GetExchangesLeft(int type) const {
  const auto done = told.exchanges.find(type);
  // A count from another day does not matter: with 10 allowed and 3 used, 7 are left today and 10
  // tomorrow.
  const bool isOfToday = done != told.exchanges.end() && done->second.day == TimeMgr().GameDay();
  return ExchangeRow::kTable.At(type).TimesAt({}) - (isOfToday ? done->second.count : 0);
}

Goal clsShopDataMgr::CoinsForSale() const {
  const ExchangeRow& row = NeededRow<ExchangeRow, ExchangeRow::kMoney>();
  const int left = GetExchangesLeft(ExchangeRow::kMoney);
  const Closure<void()> buy = Claims("s_shop_money_strength", {ExchangeRow::kMoney});
  // At most one exchange per purchase, since the message carries no count; that is why the closure
  // ignores the one it is given.
  Goal goal = Sale(row.Gives, row.Price, std::min(left, 1), [buy](int) { buy(); });
  goal.note = text::Format("今日剩余%d次", {left});
  return goal;
}

void clsShopDataMgr::AskForStamina() const {
  constexpr int kNoTimesLeft = 1302;
  const int left = GetExchangesLeft(ExchangeRow::kStamina);
  if (left <= 0) return MessageMgr().AddMessageById(kNoTimesLeft);
  const ExchangeRow& row = NeededRow<ExchangeRow, ExchangeRow::kStamina>();
  // AsksFirst gives back a closure; the () at the end runs it at once.
  AsksFirst(row.Price, text::Format("买%d体力（今天还可以买%d次）", {row.Gives.Amount, left}),
            Claims("s_shop_money_strength", {ExchangeRow::kStamina}))();
}

void clsShopDataMgr::OfferStamina() const {
  if (!itemFrames().OfferToUse({45001, 45002, 45003}, 1)) AskForStamina();
}

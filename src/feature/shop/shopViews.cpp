// The windows of the mall and of the shops for tokens.

#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/accountValues.h"
#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/shop/shop.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"

namespace {

const Name kMallSeen = "MallSeen";  // the day on which its goods were last looked at

}  // namespace

void clsShopDataMgr::OfferMall() {
  OfferGoals(
      "MallView"_n, "商城", {"c_store_get_info", "c_store_buy"},
      [this] {
        std::vector<GoalPage> pages;
        for (const auto& [name, type] :
             {std::pair("每日限购", Mall::kLimited), std::pair("每日礼包", Mall::kPacks),
              std::pair("全部商品", Mall::kAll)}) {
          // type is copied because the list of pairs is gone by the time the page is asked for its
          // goods.
          pages.push_back({name, [this, type = type] { return GoodsOf(type); }});
        }
        return pages;
      },
      [] {
        for (const int type : {Mall::kLimited, Mall::kPacks}) {
          for_caller().Send("s_store_get_info"_n, {type});
        }
        // The day is stored before the event goes out, so that whoever answers it by asking for
        // the badge already finds the mall seen.
        SystemUtils().SetAccountValue(kMallSeen, TimeMgr().GameDay());
        EventMgr().DispatchEvent("MALL_SEEN"_n);
      });
  // The badge is lit while the stored day differs from the present game day, so it returns with a
  // new day.
  RedDotMgr().Answer(
      84, [] { return SystemUtils().GetAccountValue(kMallSeen) != TimeMgr().GameDay(); });
}

void clsShopDataMgr::OfferShops() {
  OfferGoals(
      "ShopView"_n, "商店", {"c_shop_allinfo", "c_shop_info", "c_shop_item_info"},
      [this] {
        std::vector<GoalPage> pages;
        for (const ShopRow& row : ShopRow::kTable) {
          // The rows belong to a static table, so the page may keep a reference to its row.
          pages.push_back({row.Name, [this, &row] { return GoodsOf(row); }});
        }
        return pages;
      },
      [] { for_caller().Send("s_shop_allinfo"_n); });
}

// New goods, and those that there are.
std::vector<Goal> clsShopDataMgr::GoodsOf(const ShopRow& row) const {
  std::vector<Goal> goals;
  const Shop* const shop = GetShopByShopId(row.id);
  // Until the server has told of the shop there is neither stock nor a refresh to offer.
  if (!shop) return goals;
  // Rounds up, so that 3601 seconds read as 2 hours and not as 1.
  const double hours = std::ceil(shop->ResidueTime / 3600);
  // With the count at its default of 1 the price is 20 diamonds; at 3 it is 60.
  const Reward price = ShopRow::RefreshPrice(shop->RefreshCount);
  const Closure<void()> refresh = Claims("s_shop_refresh", {row.id}, "c_shop_info");
  goals.push_back({.text = "换一批商品",
                   .state = Goal::kReady,
                   .claim = refresh,
                   .action = "刷新",
                   .price = price,
                   .pays = "换一批商品",
                   .note = text::Format("%d小时后自动更新", {hours})});
  for (const auto& [grid, goods] : shop->goods) {
    const int left = goods["Status"_n] == kSold ? 0 : 1;
    goals.push_back(
        Sale(Reward(goods), {goods["BuyMoneyType"_n].Int(), goods["Price"_n].Number()}, left,
             [this, shop = row.id, grid = grid, goods = goods](int) {
               // Others may have come in their place while the player was asked.
               const auto now = std::views::values(GetShopByShopId(shop)->goods);
               // The request names just the shop and the grid, so after a change it would buy
               // whatever lies there now. The goods seen when the list was made are therefore
               // looked for among the present ones.
               if (std::ranges::count(now, goods) == 0) {
                 return MessageMgr().ShowMessage("商店已换上新的商品", clsMessageMgr::kToast);
               }
               networkMgr().SendPto("s_shop_item_buy"_n, {"c_shop_item_info"_n}, {}, {shop, grid});
             }));
  }
  return goals;
}

std::vector<Goal> clsShopDataMgr::GoodsOf(Mall::Type type) const {
  std::vector<Goal> goals;
  for (const auto& [id, goods] : Mall::kTable->types.at(type)) {
    const std::optional<int> left = GetStoreCount(id);
    // As many can be bought at once as are left, or 99 if the goods have no limit.
    Goal& goal = goals.emplace_back(
        Sale({goods.ItemId.Int(), 1.0 * goods.ItemCount}, goods.Price,
             left.value_or(Mall::kMostAtOnce), [id = id](int count) {
               networkMgr().SendPto("s_store_buy"_n, {"c_store_buy"_n}, {}, {id, count});
             }));
    // A limit that is used up still has a value, 0, and so still gets its note.
    if (left) goal.note = text::Format("今日剩余%d次", {*left});
  }
  return goals;
}

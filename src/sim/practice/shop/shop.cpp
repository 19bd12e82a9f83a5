// What money buys: the goods of the mall; coins and stamina for diamonds; what the shops have for
// tokens.

#include <numeric>
#include <set>

#include "feature/shop/shop.h"
#include "sim/practice/clock.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kNoTimesLeft = 1302;  // of feedback_cfg

struct Purchases {
  LASTS(Purchases, day, goods, exchanges)
  int day = 0;
  std::map<int, int> goods, exchanges;
};

int GoodsLeft(Account& me, const Mall::Goods& goods) {
  return goods.Limit ? *goods.Limit - OfToday<Purchases>(me).goods[goods.id] : Mall::kMostAtOnce;
}

void s_store_get_info(Account& me, int Type) {
  Table list;
  for (const auto& [id, type] : Mall::kTable->ID_TO_TYPE) {
    const Mall::Goods& goods = *Mall::kTable->Find(id);
    if (type == Type && goods.Limit) list.Push(Table{{"Id", id}, {"Count", GoodsLeft(me, goods)}});
  }
  me.Send("c_store_get_info"_n, {Type, list});
}

void s_store_buy(Account& me, int Id, int Count) {
  const Mall::Goods* const goods = Mall::kTable->Find(Id);
  if (!goods || Count < 1 || Count > Mall::kMostAtOnce) return me.Refuse();
  if (Count > GoodsLeft(me, *goods)) return me.Refuse(kSoldOut);
  if (!me.Pay(goods->Price, Count)) return;
  const int item = goods->ItemId.Int();
  if (goods->Limit) OfToday<Purchases>(me).goods[Id] += Count;
  me.Give(item, goods->ItemCount * Count);
  CountForQuests(me, "商城购买"_deed, Id, Count);
  CountForQuests(me, "商品购买"_deed, item, Count);
  me.Send("c_store_buy"_n, {Id, item, Count});
}

void TellExchanges(Account& me, int Type) {
  me.Send("c_shop_money_strength"_n, {Type, OfToday<Purchases>(me).exchanges[Type]});
}

void TellAllExchanges(Account& me) {
  for (const int type : {ExchangeRow::kMoney, ExchangeRow::kStamina}) TellExchanges(me, type);
}

void s_shop_money_strength(Account& me, int Type) {
  const ExchangeRow* const row = ExchangeRow::kTable.Find(Type);
  if (!row) return me.Refuse();
  int& done = OfToday<Purchases>(me).exchanges[Type];
  if (done >= row->TimesAt(me.Get("VipLevel"_n))) return me.Refuse(kNoTimesLeft);
  if (!me.Pay(row->Price)) return;
  ++done;
  me.Give(row->Gives);
  CountForQuests(me, Type == ExchangeRow::kMoney ? "金币购买"_deed : "体力购买"_deed);
  TellExchanges(me, Type);
}

// ---- The shops for tokens

struct Shelves {
  LASTS(Shelves, day, shops)

  struct Shelf {
    LASTS(Shelf, refreshes, offers, sold)
    int refreshes = 0;
    std::vector<int> offers;  // by grid, from 1: their places in the shop's row
    std::set<int> sold;       // grids
  };
  int day = 0;
  std::map<int, Shelf> shops;
};

void Fill(Shelves::Shelf& shelf, const ShopRow& row) {
  std::vector<int> all(row.Offers.size());
  std::iota(all.begin(), all.end(), 0);
  for (int grid = 0; grid < ShopRow::kGrids; ++grid) {
    std::swap(all[grid], all[host().time.Random(grid, static_cast<int>(all.size()) - 1)]);
  }
  all.resize(ShopRow::kGrids);
  shelf.offers = all;
  shelf.sold.clear();
}

Shelves::Shelf& ShelfOf(Account& me, const ShopRow& row) {
  Shelves::Shelf& shelf = OfToday<Shelves>(me).shops[row.id];
  const auto isThere = [&](int place) {
    return place >= 0 && std::cmp_less(place, row.Offers.size());
  };
  // A later package may offer less.
  const bool isWhole =
      shelf.offers.size() == ShopRow::kGrids && std::ranges::all_of(shelf.offers, isThere);
  if (!isWhole) Fill(shelf, row);
  return shelf;
}

Table Describe(Account& me, const ShopRow& row) {
  const Shelves::Shelf& shelf = ShelfOf(me, row);
  Table goods;
  for (int grid = 1; grid <= ShopRow::kGrids; ++grid) {
    const ShopRow::Offer& offer = row.Offers[shelf.offers[grid - 1]];
    goods.Push(Table{{"ItemId", offer.Goods.item.Int()},
                     {"Status", shelf.sold.contains(grid) ? clsShopDataMgr::kSold : 0},
                     {"Grid", grid},
                     {"Amount", offer.Goods.Amount},
                     {"Price", offer.Price},
                     {"BuyMoneyType", row.Currency.Int()}});
  }
  return {{"ShopId", row.id}, {"ShopStatus", 1}, {"Times", shelf.refreshes + 1}, {"List", goods}};
}

void s_shop_allinfo(Account& me) {
  Table shops;
  for (const ShopRow& row : ShopRow::kTable) shops.Push(Describe(me, row));
  me.Send("c_shop_allinfo"_n, {BeginOfDay(1) - PracticeServer::Now(), shops});
}

// Whoever has missed the turn of the day still sees other goods. He is told, and chooses again.
bool KnowsGoods(Account& me) {
  if (me.State<Shelves>().day == PracticeServer::Today()) return true;
  s_shop_allinfo(me);
  return me.Refuse("商店已换上新的商品"), false;
}

void s_shop_item_buy(Account& me, int ShopId, int GridId) {
  const ShopRow* const row = ShopRow::kTable.Find(ShopId);
  if (!row || GridId < 1 || GridId > ShopRow::kGrids) return me.Refuse();
  if (!KnowsGoods(me)) return;
  Shelves::Shelf& shelf = ShelfOf(me, *row);
  if (shelf.sold.contains(GridId)) return me.Refuse(kSoldOut);
  const ShopRow::Offer& offer = row->Offers[shelf.offers[GridId - 1]];
  if (!me.Pay(row->Currency.Int(), offer.Price)) return;
  shelf.sold.insert(GridId);
  me.Give(offer.Goods);
  me.Send("c_shop_item_info"_n, {ShopId, offer.Goods.item.Int(), GridId, clsShopDataMgr::kSold});
}

void s_shop_refresh(Account& me, int ShopId) {
  const ShopRow* const row = ShopRow::kTable.Find(ShopId);
  if (!row) return me.Refuse();
  if (!KnowsGoods(me)) return;
  Shelves::Shelf& shelf = ShelfOf(me, *row);
  if (!me.Pay(ShopRow::RefreshPrice(shelf.refreshes + 1))) return;
  ++shelf.refreshes;
  Fill(shelf, *row);
  me.Send("c_shop_info"_n, {Table::List({Describe(me, *row)})});
}

}  // namespace

void AnswerShop(PracticeServer& server) {
  ANSWER(s_store_get_info);
  ANSWER(s_store_buy);
  ANSWER(s_shop_money_strength);
  ANSWER(s_shop_allinfo);
  ANSWER(s_shop_item_buy);
  ANSWER(s_shop_refresh);
  server.Tells(TellAllExchanges);
}

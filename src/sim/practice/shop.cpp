// What money buys: the goods of the mall; coins and stamina for diamonds.

#include "feature/shopRows.h"
#include "sim/practice/quests.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kSoldOut = 1301, kNoTimesLeft = 1302;  // two of feedback_cfg

struct Purchases {
  LASTS(Purchases, day, goods, exchanges)
  int day = 0;
  std::map<int, int> goods, exchanges;
};

int GoodsLeft(Caller& me, const Mall::Goods& goods) {
  return goods.Limit ? *goods.Limit - OfToday<Purchases>(me).goods[goods.id] : Mall::kMostAtOnce;
}

void s_store_get_info(Caller& me, int Type) {
  Table list;
  for (const auto& [id, type] : Mall::kTable->ID_TO_TYPE) {
    const Mall::Goods& goods = *Mall::kTable->Find(id);
    if (type == Type && goods.Limit) list.Push(Table{{"Id", id}, {"Count", GoodsLeft(me, goods)}});
  }
  me.Send("c_store_get_info"_n, {Type, list});
}

void s_store_buy(Caller& me, int Id, int Count) {
  const Mall::Goods* const goods = Mall::kTable->Find(Id);
  if (!goods || Count < 1 || Count > Mall::kMostAtOnce) return me.Refuse();
  if (Count > GoodsLeft(me, *goods)) return me.Refuse(kSoldOut);
  if (!me.Pay(goods->Price.item.Int(), goods->Price.Amount * Count)) return;
  const int item = goods->ItemId.Int();
  if (goods->Limit) OfToday<Purchases>(me).goods[Id] += Count;
  me.Give(item, goods->ItemCount * Count);
  CountForQuests(me, "商城购买", Id, Count);
  CountForQuests(me, "商品购买", item, Count);
  me.Send("c_store_buy"_n, {Id, item, Count});
}

void TellExchanges(Caller& me, int Type) {
  me.Send("c_shop_money_strength"_n, {Type, OfToday<Purchases>(me).exchanges[Type]});
}

void s_shop_money_strength(Caller& me, int Type) {
  const ExchangeRow* const row = ExchangeRow::kTable.Find(Type);
  if (!row) return me.Refuse();
  int& done = OfToday<Purchases>(me).exchanges[Type];
  if (done >= row->TimesAt(me.Get("VipLevel"_n))) return me.Refuse(kNoTimesLeft);
  if (!me.Pay(row->Price.item.Int(), row->Price.Amount)) return;
  ++done;
  me.Give(row->Gives.item.Int(), row->Gives.Amount);
  CountForQuests(me, Type == ExchangeRow::kMoney ? "金币购买" : "体力购买");
  TellExchanges(me, Type);
}

}  // namespace

void AnswerShop(PracticeServer& server) {
  ANSWER(s_store_get_info);
  ANSWER(s_store_buy);
  ANSWER(s_shop_money_strength);
  server.OnLogin([](Caller& me) {
    for (const int type : {ExchangeRow::kMoney, ExchangeRow::kStamina}) TellExchanges(me, type);
  });
}

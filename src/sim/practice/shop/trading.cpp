// The market: stalls from which players sell to each other, for coins. The residents offer some
// things each morning, and buy what is cheap each evening, so that nobody trades alone.

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/timeMgr.h"
#include "feature/shop/tradingRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/mail.h"
#include "sim/practice/unlock.h"

namespace {

struct TradeOffer {
  LASTS(TradeOffer, place, item, count, price, end)

  Rewards Goods() const { return {{item, count}}; }

  int place = 0, item = 0;
  double count = 0, price = 0;  // of one
  double end = 0;
};
using TradeOffers = std::vector<TradeOffer>;

struct Stall {
  LASTS(Stall, offers, evening, taken)
  TradeOffers offers;          // the last that was put up comes last
  int evening = 0, taken = 0;  // a game day, and what residents took on it
};

struct ResidentsOfToday {
  LASTS(ResidentsOfToday, day, isOpen, offers)
  int day = 0;
  bool isOpen = false;
  TradeOffers offers;
};

struct TradePrices {
  LASTS(TradePrices, last)
  std::map<int, std::vector<double>> last;  // that players have paid, by item
};

constexpr double kResidents = 0;  // in place of a seller's uid

double FirstPriceOf(int item) {
  const ItemRow* const row = ItemRow::Find(item);
  return row ? TradingRules::kTable->FirstPriceOf(*row) : 0;
}

double AverageOf(PracticeServer& server, int item) {
  const double first = FirstPriceOf(item);
  const std::vector<double>& last = server.State<TradePrices>().last[item];
  if (last.empty()) return first;
  const PriceRange usual(first);
  const double average = std::accumulate(last.begin(), last.end(), 0.0) / last.size();
  return std::round(std::clamp(average, usual.least, usual.most));
}

void NotePrice(PracticeServer& server, int item, double price) {
  constexpr std::size_t kCounted = 10;
  std::vector<double>& last = server.State<TradePrices>().last[item];
  last.push_back(price);
  if (last.size() > kCounted) last.erase(last.begin());
}

// ---- The residents

TradeOffers& OffersOfResidents(PracticeServer& server) {
  constexpr std::size_t kUsual = 9;
  constexpr int kMostOfOne = 5;
  ResidentsOfToday& today = OfToday<ResidentsOfToday>(server);
  if (std::exchange(today.isOpen, true)) return today.offers;
  const TradingRules& rules = *TradingRules::kTable;
  const auto offer = [&today](int item, double count, double price) {
    const int place = static_cast<int>(today.offers.size()) + 1;
    today.offers.push_back({.place = place, .item = item, .count = count, .price = price});
  };
  const auto random = [](std::size_t count) {
    return host().time.Random(0, static_cast<int>(count) - 1);
  };
  std::vector<const ItemRow*> goods = rules.All();
  while (!goods.empty() && today.offers.size() < kUsual) {
    const auto chosen = goods.begin() + random(goods.size());
    offer((*chosen)->id, 1 + random(kMostOfOne),
          std::ceil(rules.FirstPriceOf(**chosen) * TradingRules::kTheyAsk));
    goods.erase(chosen);
  }
  const auto& [item, price] = rules.Dears[random(rules.Dears.size())];
  offer(item.item.Int(), item.Amount, std::ceil(price / item.Amount));
  return today.offers;
}

double EveningAfter(double time) {
  std::tm evening = host().time.Local(static_cast<std::int64_t>(time));
  evening.tm_mday += evening.tm_hour >= TradingRules::kTheyComeAt;
  evening.tm_hour = TradingRules::kTheyComeAt;
  evening.tm_min = evening.tm_sec = 0;
  return static_cast<double>(host().time.FromLocal(evening));
}

bool IsTakenByResidents(Stall& stall, const TradeOffer& offer) {
  constexpr int kMostInAll = 3;
  const double evening = EveningAfter(offer.end - TradingRules::kLasts);
  const double most = TradingRules::kTable->TheyPayFor(ItemRow::kTable.At(offer.item));
  if (evening > PracticeServer::Now() || offer.count > TradingRules::kTheyBuy ||
      offer.price > most) {
    return false;
  }
  const int day = TimeMgr().GameDay(evening);
  if (std::exchange(stall.evening, day) != day) stall.taken = 0;
  return stall.taken < kMostInAll && ++stall.taken > 0;
}

// ---- Stalls

void PaySeller(Account& seller, const TradeOffer& offer, double count) {
  SendRewards(seller, "TRADE_SOLD"_n, ItemRow::kTable.At(offer.item).name,
              {{ItemRow::kMoney, offer.price * count}});
}

// What has been sold or is over leaves it. Its owner hears of that by mail.
Stall& StallOf(Account& seller) {
  Stall& stall = seller.State<Stall>();
  TradeOffers sold, over;
  std::erase_if(stall.offers, [&](TradeOffer& offer) {
    ComesWithin(offer.end, TradingRules::kLasts);
    if (!ItemRow::Find(offer.item)) return false;  // a later package may have it again
    const bool isSold = IsTakenByResidents(stall, offer);
    if (!isSold && offer.end > PracticeServer::Now()) return false;
    (isSold ? sold : over).push_back(offer);
    return true;
  });
  for (const TradeOffer& offer : sold) PaySeller(seller, offer, offer.count);
  for (const TradeOffer& offer : over) {
    SendRewards(seller, "TRADE_OVER"_n, ItemRow::kTable.At(offer.item).name, offer.Goods());
  }
  return stall;
}

void AddOffers(Table& list, const TradeOffers& offers, const Value& Uid) {
  for (const TradeOffer& offer : offers) {
    list.Push(Table{{"ItemId", offer.item},
                    {"Count", offer.count},
                    {"Price", offer.price},
                    {"Pos", offer.place},
                    {"Uid", Uid},
                    {"EndTime", offer.end}});
  }
}

void s_trade_put_away(Account& me) {
  Table list;
  AddOffers(list, StallOf(me).offers, me.Uid());
  me.Send("c_trade_put_away"_n, {list});
}

void s_get_trade_data(Account& me) {
  Table list;
  for (auto& [name, account] : me.server.Accounts()) {
    if (&account != &me) AddOffers(list, StallOf(account).offers, account.Uid());
  }
  AddOffers(list, OffersOfResidents(me.server), kResidents);
  me.Send("c_get_trade_data"_n, {list, BeginOfDay(1)});
}

// Whoever looks at the market sees what has changed there.
void TellMarket(PracticeServer& server) {
  for (auto& [name, account] : server.Accounts()) {
    if (account.IsOnline()) s_get_trade_data(account);
  }
}

TradeOffer* FindOffer(TradeOffers& offers, int place) {
  const auto found = std::ranges::find(offers, place, &TradeOffer::place);
  return found == offers.end() ? nullptr : &*found;
}

// ---- Selling

void s_get_item_average_price(Account& me, int ItemId) {
  if (!FirstPriceOf(ItemId)) return me.Refuse("这件物品不能交易");
  me.Send("c_get_item_average_price"_n, {ItemId, AverageOf(me.server, ItemId)});
}

bool MayAsk(Account& me, int item, int price) {
  if (IsClosed(me, "交易行")) return false;
  if (!FirstPriceOf(item)) return me.Refuse("这件物品不能交易"), false;
  if (!PriceRange(AverageOf(me.server, item)).Has(price)) {
    return me.Refuse("价格须在均价的一半到两倍之间"), false;
  }
  return true;
}

void s_put_away_item(Account& me, int ItemId, int Count, int Price) {
  if (!MayAsk(me, ItemId, Price)) return;
  TradeOffers& offers = StallOf(me).offers;
  int place = 1;
  while (FindOffer(offers, place)) ++place;
  if (place > TradingRules::kPlaces) return me.Refuse("摊位已经摆满");
  if (Count < 1) return me.Refuse();
  const double fee = TradingRules::FeeFor(1.0 * Price * Count);
  if (!me.Pay({{ItemId, 1.0 * Count}, {ItemRow::kMoney, fee}})) return;
  offers.push_back(
      {place, ItemId, 1.0 * Count, 1.0 * Price, PracticeServer::Now() + TradingRules::kLasts});
  s_trade_put_away(me);
  TellMarket(me.server);
  me.Send("c_put_away_item"_n, {ItemId, Count, Price, place});
}

void s_re_put_away_item(Account& me, int Pos, int Price) {
  TradeOffers& offers = StallOf(me).offers;
  const TradeOffer* const known = FindOffer(offers, Pos);
  if (!known) return s_trade_put_away(me), me.Refuse("这件商品已不在摊位上");
  TradeOffer offer = *known;
  if (!MayAsk(me, offer.item, Price)) return;
  if (!me.Pay(ItemRow::kMoney, TradingRules::FeeFor(Price * offer.count))) return;
  offer.price = Price;
  offer.end = PracticeServer::Now() + TradingRules::kLasts;
  std::erase_if(offers, [Pos](const TradeOffer& each) { return each.place == Pos; });
  offers.push_back(offer);
  s_trade_put_away(me);
  TellMarket(me.server);
  me.Send("c_re_put_away_item"_n, {offer.item, offer.count, Price, Pos});
}

void s_put_out_item(Account& me, int Pos) {
  TradeOffers& offers = StallOf(me).offers;
  const TradeOffer* const known = FindOffer(offers, Pos);
  if (!known) return s_trade_put_away(me), me.Refuse("这件商品已不在摊位上");
  const TradeOffer offer = *known;
  std::erase_if(offers, [Pos](const TradeOffer& each) { return each.place == Pos; });
  me.Give(offer.Goods());
  s_trade_put_away(me);
  TellMarket(me.server);
  me.Send("c_put_out_item"_n, {offer.item, offer.count, Pos});
}

// ---- Buying

// It names all that its client has seen, as the offer may have changed meanwhile.
void s_buy_trade_item(Account& me, double Uid, int Pos, int ItemId, int Count, int Price) {
  if (IsClosed(me, "交易行")) return;
  Account* const seller = Uid == kResidents ? nullptr : me.server.Find(Uid);
  if (seller == &me || (!seller && Uid != kResidents) || Count < 1) return me.Refuse();
  TradeOffers& offers = seller ? StallOf(*seller).offers : OffersOfResidents(me.server);
  TradeOffer* const offer = FindOffer(offers, Pos);
  if (!offer || offer->item != ItemId || offer->price != Price || offer->count < Count) {
    s_get_trade_data(me);
    return me.Refuse("这件商品已经变动，请再看一看");
  }
  if (!me.Pay(ItemRow::kMoney, 1.0 * Price * Count)) return;
  offer->count -= Count;
  const TradeOffer bought = *offer;
  std::erase_if(offers, [](const TradeOffer& each) { return each.count <= 0; });
  if (seller) {
    PaySeller(*seller, bought, Count);
    NotePrice(me.server, ItemId, Price);
    s_trade_put_away(*seller);
  }
  me.Give(ItemId, Count);
  TellMarket(me.server);
  me.Send("c_buy_trade_item"_n, {ItemId, Count, Price, 1});
}

}  // namespace

void AnswerTrading(PracticeServer& server) {
  ANSWER(s_trade_put_away);
  ANSWER(s_get_trade_data);
  ANSWER(s_get_item_average_price);
  ANSWER(s_put_away_item);
  ANSWER(s_re_put_away_item);
  ANSWER(s_put_out_item);
  ANSWER(s_buy_trade_item);
  server.Tells(s_trade_put_away);
}

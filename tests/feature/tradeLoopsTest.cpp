// Whoever buys, makes, breaks down and sells again, however often, never ends with more of any
// money than he began with.

#include <algorithm>
#include <map>

#include "feature/activity/dealRows.h"
#include "feature/growth/fashionRows.h"
#include "feature/guild/donationRow.h"
#include "feature/item/compoundRow.h"
#include "feature/play/expeditionRows.h"
#include "feature/shop/mysteryRows.h"
#include "feature/shop/shopRows.h"
#include "feature/shop/tradingRows.h"
#include "feature/worn/forgingRows.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/ornamentRows.h"
#include "sim/practiceFixture.h"

namespace {

constexpr double kCheapest = 0.5;  // what discounts leave of a price

struct Trade {
  Reward pays;
  Rewards gets;
};

// On average.
Rewards HeldByBox(const RewardRule& rule) {
  constexpr int kTries = 100;
  double all = 0;
  for (const RewardRule::Entry& entry : rule.entries) all += entry.Weight;
  Rewards held;
  for (const RewardRule::Entry& entry : rule.entries) {
    double count = 0;
    for (int i = 0; i < kTries; ++i) count += entry.Count() / kTries;
    held.emplace_back(entry.GetItem().Int(), count * (rule.OneOf ? entry.Weight / all : 1));
  }
  return held;
}

void AddTradesOf(std::vector<Trade>& trades, const ItemRow& item) {
  const TradingRules& market = *TradingRules::kTable;
  const Reward one{item.id, 1};
  if (item.SellPrice > 0) trades.push_back({one, {{ItemRow::kMoney, 1.0 * item.SellPrice}}});
  if (const double price = market.FirstPriceOf(item)) {
    trades.push_back({one, {{ItemRow::kMoney, market.TheyPayFor(item)}}});
    trades.push_back({{ItemRow::kMoney, price * TradingRules::kTheyAsk}, {one}});
  }
  for (const auto& [counter, amount] : item.Adds) {
    for (const ItemRow& currency : ItemRow::kTable) {
      if (currency.Counter == counter) trades.push_back({one, {{currency.id, 1.0 * amount}}});
    }
  }
  for (const Reward& choice : ChoicesIn(item)) trades.push_back({one, {choice}});
  if (item.Box) trades.push_back({one, HeldByBox(*item.Box)});
  if (const CompoundRow* const recipe = CompoundRow::kTable.Find(item.id)) {
    trades.push_back({recipe->Materials[0], {one}});
  }
  if (IsOrnament(item)) {
    trades.push_back({one, OrnamentRules::kTable->Melted.at(item.Quality)});
  }
}

std::vector<Trade> AllTrades() {
  std::vector<Trade> trades;
  for (const ItemRow& item : ItemRow::kTable) AddTradesOf(trades, item);
  for (const TradingRules::Dear& dear : TradingRules::kTable->Dears) {
    trades.push_back({{ItemRow::kMoney, dear.Price}, {dear.Item}});
  }
  for (const GeneRow& relic : GeneRow::kTable) {
    trades.push_back({{relic.id, 1}, {{kGeneTokens, 1.0 * relic.Coin[0]}}});
  }
  for (const BodyRow& body : BodyRow::kTable) trades.push_back({{body.id, 1}, body.Decompose});
  for (const auto& [id, recipe] : Forge::kTable->recipes) {
    trades.push_back({recipe.step.price[0], {{recipe.ItemId.Int(), 1}}});
  }
  for (const auto& [type, goods] : Mall::kTable->types) {
    for (const auto& [id, one] : goods) {
      trades.push_back({one.Price, {{one.ItemId.Int(), 1.0 * one.ItemCount}}});
    }
  }
  for (const ExchangeRow& row : ExchangeRow::kTable) trades.push_back({row.Price, {row.Gives}});
  for (const ShopRow& shop : ShopRow::kTable) {
    for (const ShopRow::Offer& offer : shop.Offers) {
      trades.push_back({{shop.Currency.Int(), offer.Price}, {offer.Goods}});
    }
  }
  for (const WarGoodsRow& row : WarGoodsRow::kTable) {
    trades.push_back({{ItemRow::kExpeditionMoney, row.Price}, {{row.id, 1}}});
  }
  for (const ExpeditionRow& level : ExpeditionRow::kTable) {
    trades.push_back({{ItemRow::kDiamonds, ExpeditionRow::kChestPrice}, level.Chest});
  }
  for (const FashionClothRow& cloth : FashionClothRow::kTable) {
    trades.push_back({{FashionClothRow::kTokens, cloth.Price * kCheapest}, {{cloth.id, 1}}});
  }
  for (const DonationRow& row : DonationRow::kTable) trades.push_back({row.Price, {row.Gives}});
  for (const MysteryVersion& version : MysteryVersion::kTable) {
    for (const MysteryVersion::Offer& offer : version.Goods) {
      trades.push_back({{ItemRow::kDiamonds, offer.Price * kCheapest}, {offer.Item}});
    }
  }
  for (const DealPage& page : DealPage::kTable) {
    constexpr int kEditions = 3;
    for (int number = 1; number <= kEditions; ++number) {
      for (const Deal& deal : page.In(number)) {
        if (deal.Cost.item) trades.push_back({deal.Cost, deal.Gives});
      }
    }
  }
  return trades;
}

// The most of this money that one of each item can become. A way round that brings a gain ends in
// one of more than 1.
double MostOfItself(const std::vector<Trade>& trades, int money, std::string& way) {
  constexpr int kSteps = 12;
  std::map<int, double> most{{money, 1}};
  std::map<int, const Trade*> by;
  for (int step = 0; step < kSteps && most[money] <= 1.0001; ++step) {
    for (const Trade& trade : trades) {
      double sum = 0;
      for (const Reward& part : trade.gets) sum += part.Amount * most[part.item.Int()];
      double& known = most[trade.pays.item.Int()];
      if (sum / trade.pays.Amount <= known) continue;
      known = sum / trade.pays.Amount;
      by[trade.pays.item.Int()] = &trade;
    }
  }
  int item = money;
  for (int step = 0; step < kSteps && by.contains(item); ++step) {
    const Trade& trade = *by[item];
    way += NamesOf({trade.pays}) + " -> " + NamesOf(trade.gets) + "; ";
    const auto worth = [&](const Reward& part) { return part.Amount * most[part.item.Int()]; };
    item = std::ranges::max_element(trade.gets, {}, worth)->item.Int();
  }
  return most[money];
}

TEST_F(PracticeTest, NobodyEarnsByBuyingAndSelling) {
  std::vector<Trade> trades = AllTrades();
  EXPECT_GT(trades.size(), 500U);
  for (const ItemRow& money : ItemRow::kTable) {
    if (money.Counter.Empty()) continue;
    std::string way;
    EXPECT_LE(MostOfItself(trades, money.id, way), 1.0001) << money.name << ": " << way;
  }

  constexpr int kScroll = 40013;  // for which the market has a buyer
  std::string way;
  trades.push_back({{ItemRow::kMoney, 1000}, {{kScroll, 1}}});
  EXPECT_GT(MostOfItself(trades, ItemRow::kMoney, way), 2);
}

}  // namespace

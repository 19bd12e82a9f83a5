/*
 * Runs the market between players: it lists the goods on offer, the player's own stall and what
 * the bag holds that can be traded. Server messages fill told, and the window's three pages are
 * built from it, the bag and TradingRules. Selling takes several steps: Sell settles the count,
 * AskPrice fetches the item's average price and then asks for a price, and the confirmed pair is
 * sent. Changing the price of something in the stall enters the same path at AskPrice.
 */
#include <algorithm>
#include <map>

#include "base/client.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/goals.h"
#include "feature/item/itemFrames.h"
#include "feature/shop/shop.h"
#include "feature/shop/tradingRows.h"
#include "link/networkMgr.h"
#include "link/vm.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"

namespace {

// The market, where players sell to each other.
class Trading : public Module {
 public:
  Trading();
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> Offers() const;
  std::vector<Goal> OwnStall() const;
  std::vector<Goal> Sellable() const;
  void AskPrice(int item, const std::string& title, const Closure<void(int)>& sell) const;
  void Sell(int item) const;

  struct Told {
    Table TradeData, PlayerTradeData;
    double TradeRefreshTime = 0;
    std::map<int, double> AveragePrice;  // by item
  } told;
};

Trading::Trading() {
  clsForMaker& on = for_maker();
  // AskPrice reads this price with at(), so it has to be stored before its OnOk runs.
  on.Install("c_get_item_average_price",
             [this](int ItemId, double Price) { told.AveragePrice[ItemId] = Price; });
  KEEP(c_get_trade_data, told.TradeData, told.TradeRefreshTime);
  KEEP(c_trade_put_away, told.PlayerTradeData);
  on.Install("c_buy_trade_item", [](int ItemId, double Count, double /*Price*/, int Flag) {
    if (Flag != 0) ShowBought(ItemId, Count);
  });
  const std::pair<const char*, const char*> moves[] = {{"c_put_away_item", "上架成功"},
                                                       {"c_put_out_item", "下架成功"},
                                                       {"c_re_put_away_item", "上架成功"}};
  for (const auto& [message, text] : moves) {
    on.Install(message, [text = text](const Args&) {
      MessageMgr().ShowMessage(text, clsMessageMgr::kToast);
    });
  }

  // The item messages are among those listed because the third page shows the bag, which also
  // changes without a trade.
  OfferGoals(
      "TradingMainView"_n, "交易行",
      {"c_get_trade_data", "c_trade_put_away", "c_item_new", "c_item_amount", "c_item_del"},
      [this]() -> std::vector<GoalPage> {
        const int taken = static_cast<int>(told.PlayerTradeData.Count());
        // The second hint is worked out from the rules: 20 - 12 gives 8 o'clock in the evening,
        // and 0.8 * 100 gives 80%.
        return {
            {.name = "购买",
             .list = [this] { return Offers(); },
             .hint = "居民的商品" + WaitUntil(told.TradeRefreshTime) + "后更换",
             .none = "今天的商品已经卖完"},
            {.name = "我的摊位",
             .list = [this] { return OwnStall(); },
             .hint = text::Format("每晚%d点，居民会买下单价不超过参考价%d%%、不多于%d件的商品",
                                  {TradingRules::kTheyComeAt - 12, TradingRules::kTheyPay * 100,
                                   +TradingRules::kTheyBuy}),
             .none = "摊位上还没有商品"},
            {.name = "上架",
             .list = [this] { return Sellable(); },
             .hint = text::Format("摊位已用%d/%d，上架收取5%%的费用，一天内没有售出就由邮件退回",
                                  {taken, +TradingRules::kPlaces}),
             .none = "背包里没有可以交易的物品"},
        };
      },
      [] {
        for_caller().Send("s_get_trade_data");
        for_caller().Send("s_trade_put_away");
      });
}

std::vector<Goal> Trading::Offers() const {
  std::vector<Goal> goals;
  for (const auto& [place, offer] : told.TradeData) {
    const int item = offer["ItemId"_n].Int(), most = offer["Count"_n].Int();
    if (!ItemRow::Find(item)) continue;
    // Holds a copy of the offer, since a new c_get_trade_data may replace the table while the
    // window is open. The price that the player saw goes along with the request.
    const auto buy = [offer](int count) {
      networkMgr().SendPto(
          "s_buy_trade_item"_n, {"c_buy_trade_item"_n}, {},
          {offer["Uid"_n], offer["Pos"_n], offer["ItemId"_n], count, offer["Price"_n]});
    };
    // Sold by the piece: Sale gets an amount of 1 so that the price is for one, and up to most of
    // them can be bought.
    Goal& goal = goals.emplace_back(
        Sale({item, 1}, {ItemRow::kMoney, offer["Price"_n].Number()}, most, buy));
    // The entry shows the whole stock; this has to follow Sale, which was given a single piece.
    goal.rewards[0].Amount = most;
    goal.note = offer["Uid"_n] == 0 ? "每件" : "每件   玩家出售";
  }
  return goals;
}

std::vector<Goal> Trading::OwnStall() const {
  std::vector<Goal> goals;
  for (const auto& [place, offer] : told.PlayerTradeData) {
    const int item = offer["ItemId"_n].Int();
    const ItemRow* const row = ItemRow::Find(item);
    if (!row) continue;
    const Value Pos = offer["Pos"_n];
    // The place in the stall, not the item, goes into the request; the item is there for AskPrice
    // alone.
    const auto change = [this, item, Pos] {
      AskPrice(item, "重新上架", [Pos](int price) {
        Claims("s_re_put_away_item", {Pos, price})();
      });
    };
    goals.push_back({.text = row->name,
                     .rewards = {{item, offer["Count"_n].Number()}},
                     .state = Goal::kReady,
                     .claim = Claims("s_put_out_item", {Pos}),
                     .action = "下架",
                     .isQuiet = true,
                     .note = text::Format("单价%s   剩余%s",
                                          {AmountOf({ItemRow::kMoney, offer["Price"_n].Number()}),
                                           WaitUntil(offer["EndTime"_n].Number())}),
                     .other = {"改价", change}});
  }
  return goals;
}

std::vector<Goal> Trading::Sellable() const {
  std::vector<Goal> goals;
  const TradingRules& rules = *TradingRules::kTable;
  for (const ItemRow* const item : rules.All()) {
    const double held = bag().GetItemAmountByItemId(item->id);
    if (held < 1) continue;
    goals.push_back({.text = item->name,
                     .rewards = {{item->id, held}},
                     .state = Goal::kReady,
                     .claim = [this, id = item->id] { Sell(id); },
                     .action = "出售",
                     .isQuiet = true,
                     .note = text::Format("参考价%s   居民出价%d",
                                          {AmountOf({ItemRow::kMoney, rules.FirstPriceOf(*item)}),
                                           rules.TheyPayFor(*item)})});
  }
  return goals;
}

// By what others have paid, which the server knows. At first it is a price at which it surely
// sells.
void Trading::AskPrice(int item, const std::string& title, const Closure<void(int)>& sell) const {
  // Runs when the average has come, after this call has returned; hence the copies of item, title
  // and sell.
  const auto choose = [=, this] {
    const double average = told.AveragePrice.at(item);
    // The price may lie between half and twice the average. With an average of 100 and a
    // residents' price of 80 the slider goes from 50 to 200 and starts at 80; with an average of
    // 30 it ends at 60 and starts there.
    const PriceRange range(average);
    itemFrames().ShowSlider(
        {.Text = title,
         .UseText1 = "单价",
         .UseText2 = "最高",
         .ItemId = item,
         .ItemNum = static_cast<int>(std::clamp(
             TradingRules::kTable->TheyPayFor(ItemRow::kTable.At(item)), range.least, range.most)),
         .ItemMinNum = static_cast<int>(range.least),
         .ItemMaxNum = static_cast<int>(range.most),
         .CodeOnConfirm = sell});
  };
  // The average is asked for each time, so that the range rests on the latest answer.
  networkMgr().SendPto("s_get_item_average_price"_n, {"c_get_item_average_price"_n},
                       {.OnOk = choose}, {item});
}

void Trading::Sell(int item) const {
  const int held = static_cast<int>(bag().GetItemAmountByItemId(item));
  // The second step: the price is asked once the count is known, and both are sent together.
  const auto put = [this, item](int count) {
    AskPrice(item, "出售价格", [item, count](int price) {
      Claims("s_put_away_item", {item, count, price})();
    });
  };
  // A single piece leaves nothing to choose, so the first slider is skipped.
  if (held == 1) return put(1);
  itemFrames().ShowSlider({.Text = "出售多少",
                           .UseText1 = "数量",
                           .UseText2 = "可售",
                           .ItemId = item,
                           .ItemMaxNum = held,
                           .CodeOnConfirm = put});
}

}  // namespace

void AddTrading(Client& client) { client.Add<Trading>(); }

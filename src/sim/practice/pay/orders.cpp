// What is bought for practice money. Clients only tell which order they have paid: the money, the
// price and what it brings are the server's.

#include "sim/practice/pay/orders.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <utility>

#include "base/setting.h"
#include "base/tableText.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/sevenDayRows.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/ledger.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

struct Wallet {
  LASTS(Wallet, yuan, filled, paid, orders)
  // Only roles of setting/practice begin with a VIP level, which somebody has paid for.
  explicit Wallet(const Account& me)
      : paid(me.Vip()["NeedGold"_n].Number() / PayGoods::kGoldPerYuan) {}

  struct Order {
    LASTS(Order, number, goods, yuan, gold, day, time)
    std::string number;
    int goods = 0;
    double yuan = 0, gold = 0;
    int day = 0;  // a game day
    double time = 0;
  };
  double yuan = PayWallet::kTable->First;
  // How much it has been filled with, by the game day: of today, of the last one before that, and
  // of those that a wrong clock has put into the future.
  std::map<int, double> filled{{PracticeServer::Today(), 0}};
  double paid;  // in yuan
  std::vector<Order> orders;
};

// What came before its day is no longer due.
Wallet& WalletOf(Account& me) {
  const PayWallet& rule = *PayWallet::kTable;
  Wallet& wallet = me.State<Wallet>();
  const int today = PracticeServer::Today();
  if (wallet.filled.contains(today)) return wallet;
  auto later = wallet.filled.upper_bound(today);
  const int last = later == wallet.filled.begin() ? today : std::prev(later)->first;
  double due = rule.Daily * (today - last), early = 0;
  for (; later != wallet.filled.end(); ++later) {
    const double part = std::min(due - early, later->second);
    later->second -= part;
    early += part;
  }
  due = std::clamp(rule.Most - wallet.yuan, 0.0, due - early);
  wallet.yuan += due;
  wallet.filled[today] = due + early;
  std::erase_if(wallet.filled, [last](const auto& day) { return day.first < last; });
  return wallet;
}

void TellWallet(Account& me) {
  constexpr std::size_t kTold = 20;
  const Wallet& wallet = WalletOf(me);
  Table past;
  std::set<std::string> bought;
  for (const Wallet::Order& order : wallet.orders | std::views::reverse) {
    bought.insert(std::to_string(order.goods));
    const PayGoods* const goods = PayGoods::kTable.Find(order.goods);
    if (!goods || past.Count() == kTold) continue;
    const std::string what = text::Format("%s（%d元）", {goods->name, goods->Yuan});
    past.Push(Table{{"key", what}, {"value", Value(order.time).ToText()}});
  }
  Table ids;
  for (const std::string& id : bought) ids.Push(id);
  const double gold = wallet.paid * PayGoods::kGoldPerYuan;
  me.Send("c_pay_wallet"_n, {wallet.yuan});
  me.Send("c_first_recharge"_n, {wallet.paid > 0 ? 1 : 0, 0});
  me.Send("c_vip_info"_n, {1, Table::List({Value(gold).ToText()})});
  me.Send("c_vip_info"_n, {3, ids});
  me.Send("c_logistics_info"_n, {past});
}

// The first purchase of diamonds brings twice as many. Others count as the same money would.
double GoldOf(const Wallet& wallet, const PayGoods& goods) {
  const bool isFirst = std::ranges::count(wallet.orders, goods.id, &Wallet::Order::goods) == 0;
  return goods.Gold ? goods.Gold * (isFirst ? 2 : 1) : goods.Yuan * PayGoods::kGoldPerYuan;
}

void TellGoods(Account& me) {
  Table list;
  for (const PayGoods& goods : PayGoods::kTable) {
    list.Push(
        Table{{"Id", goods.id}, {"Name", goods.name}, {"Yuan", goods.Yuan}, {"Gold", goods.Gold}});
  }
  me.Send("c_chunk"_n, {"RECHARGELIST = " + table::serialize(list)});
}

void RaiseVipLevel(Account& me, double gold) {
  const Value levels = ALLSETTING("VIP_CFG"_n)["VipInfo"_n];
  int level = me.role["VipLevel"_n].Int();
  while (levels[level + 1] && levels[level + 1]["NeedGold"_n].Number() <= gold) ++level;
  if (level > me.Get("VipLevel"_n)) me.Set("VipLevel"_n, level);
}

bool IsForSale(Account& me, const PayGoods& goods) {
  const ActivityRow* const activity = goods.Sort ? RunningActivity(me, goods.Sort) : nullptr;
  if (goods.Sort && !activity) return false;
  const bool isLate = goods.id == PayGoods::kSevenSigns &&
                      DealsOf(me, DealPage::kSevenSigns).size() < SevenEdition::kLeastSigns;
  if (isLate) return false;
  return !goods.Once || !TimesBought(me, goods.id, activity ? PaidSince(me, *activity) : 0);
}

void Deliver(Account& me, const PayGoods& goods, double gold) {
  if (goods.Gold) {
    const Rewards diamonds{{ItemRow::kDiamonds, gold}};
    me.Give(diamonds);
    ShowRewards(me, diamonds);
  }
  RaiseVipLevel(me, WalletOf(me).paid * PayGoods::kGoldPerYuan);
  me.server.Raise(me, Paid{goods});
  me.server.Raise(me, DeedDone{"充值"_deed, 1});
}

// One that is known already has been delivered.
void s_pay_done(Account& me, const std::string& OrderNumber, int Id) {
  Wallet& wallet = WalletOf(me);
  const PayGoods* const goods = PayGoods::kTable.Find(Id);
  bool isPaid = std::ranges::count(wallet.orders, OrderNumber, &Wallet::Order::number) > 0;
  if (!isPaid && goods && !OrderNumber.empty() && wallet.yuan >= goods->Yuan &&
      IsForSale(me, *goods)) {
    const double gold = GoldOf(wallet, *goods);
    isPaid = true;
    wallet.yuan -= goods->Yuan;
    wallet.paid += goods->Yuan;
    const int day = TimeMgr().GameDay(me.State<Ledger>().Begin());
    wallet.orders.push_back({OrderNumber, Id, goods->Yuan, gold, day, PracticeServer::Now()});
    Deliver(me, *goods, gold);
    TellWallet(me);
  }
  me.Send("c_pay_done"_n, {OrderNumber, isPaid ? 1 : 0});
}

// The operator's service for orders. No two may ever have one number: the second would count as
// delivered.
std::string MakeOrder(const std::string& /*url*/) {
  return R"({"orderId":")" + Secret::Invent() + R"("})";
}

}  // namespace

void AddYuan(Account& me, double yuan) {
  WalletOf(me).yuan += yuan;
  TellWallet(me);
  me.server.Raise(me, GoalsMoved{});  // more sums are within reach
}

double YuanPaid(Account& me) { return WalletOf(me).paid; }

int TimesBought(Account& me, int goods, int since) {
  return static_cast<int>(std::ranges::count_if(WalletOf(me).orders, [=](const auto& order) {
    return order.goods == goods && order.day >= since;
  }));
}

int TimesPaid(Account& me, double yuan) {
  return static_cast<int>(std::ranges::count(WalletOf(me).orders, yuan, &Wallet::Order::yuan));
}

int DaysPaidOn(Account& me) {
  std::set<int> days;
  for (const Wallet::Order& order : WalletOf(me).orders) days.insert(order.day);
  return static_cast<int>(days.size());
}

double GoldBought(Account& me, int since) {
  double gold = 0;
  for (const Wallet::Order& order : WalletOf(me).orders) {
    if (order.day >= since) gold += order.gold;
  }
  return gold;
}

double MostYuan(Account& me, int days) {
  return WalletOf(me).yuan + PayWallet::kTable->Daily * days;
}

// The dearest first purchases, and the rest of the money in whatever there is.
double MostGold(Account& me, int days) {
  double left = MostYuan(me, days), gold = left * PayGoods::kGoldPerYuan;
  std::vector<const PayGoods*> packs;
  for (const PayGoods& goods : PayGoods::kTable) {
    if (goods.Gold && !TimesBought(me, goods.id)) packs.push_back(&goods);
  }
  std::ranges::sort(packs, std::greater(), &PayGoods::Yuan);
  for (const PayGoods* const pack : packs) {
    if (pack->Yuan > left) continue;
    left -= pack->Yuan;
    gold += pack->Gold;
  }
  return gold;
}

void AnswerOrders(PracticeServer& server) {
  ANSWER(s_pay_done);
  server.OnLogin(TellGoods);
  server.Tells(TellWallet);
  host().http.Serve("practice", MakeOrder);
}

#include "feature/pay/orders.h"

#include <algorithm>
#include <cmath>

#include "base/accountValues.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/eventMgr.h"
#include "base/extension/sdk.h"
#include "base/extension/webApi.h"
#include "base/messages.h"
#include "base/userHub.h"
#include "core/text.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/pay/payRows.h"
#include "feature/shop/shop.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"

namespace {

constexpr const char* kVipMall = "VipMallView";
const Name kPaidOrder = "PaidOrder"_n;  // which the server has not confirmed: an account's value

Value GoodsOf(int id) {  // as the server has told them
  for (const auto& [place, goods] : ShopDataMgr().GetRechargeList()) {
    if (goods["Id"_n] == id) return goods;
  }
  return {};
}

void Toast(const std::string& text) { MessageMgr().ShowMessage(text, clsMessageMgr::kToast); }

}  // namespace

void AddOrders(Client& client) { client.Add<Orders>(); }

Orders& orders() { return Client::Current().Get<Orders>(); }

Orders::Orders() {
  clsForMaker& on = for_maker();
  KEEP(c_first_recharge, told.FirstRecharge, std::ignore);
  on.Install("c_vip_info", [this](int Kind, const std::vector<std::string>& List) {
    constexpr int kPaid = 1, kBought = 3;
    if (Kind == kPaid && !List.empty()) told.PayNum = text::ToNumber(List[0]).Number();
    if (Kind != kBought) return;
    for (const std::string& id : List) told.bought.insert(text::ToNumber(id).Int());
  });
  on.Install("c_pay_wallet", [this](double Yuan) { host().phone.wallet = told.Yuan = Yuan; });
  KEEP(c_logistics_info, told.orders);
  on.Install("c_pay_done", [](const std::string& OrderNumber, int IsPaid) {
    const Value order = SystemUtils().GetAccountValue(kPaidOrder);
    if (order[1] != OrderNumber) return;
    SystemUtils().SetAccountValue(kPaidOrder, {});
    if (!IsPaid) return Toast("支付未成功，没有扣除练习金");
    const Value goods = GoodsOf(order[2].Int());
    const bool isTold = goods["Gold"_n].Number() > 0 || order[2] == +PayGoods::kFund;
    if (!isTold) Toast(goods["Name"_n].ToText() + "购买成功");
  });

  // The wait for the phone ends half a second after its answer, and covers what is won until then.
  UserHub().RegisterEvent("recharge_status"_n);
  UserHub().AddEvent("Orders", {"recharge_status"}, [this](const Raised&) {
    constexpr double kWaitEnds = 0.7;
    if (told.paying.Empty()) return;
    SystemUtils().SetAccountValue(kPaidOrder, std::exchange(told.paying, {}));
    callout().Call(kWaitEnds, false, [this] { Report(); });
  });
  EventMgr().AddEvent("Orders", {"SCENE_SHOW"}, [this](const Raised&) {
    if (sceneMgr().IsMainScene()) Report();
  });

  OfferGoals("VipMallView"_n, "练习储值",
             Deals::News({"c_pay_wallet", "c_vip_info", "c_logistics_info"}),
             [this] { return Pages(); });
  RedDotMgr().Answer(300, [] {
    return std::ranges::any_of(deals().PagesOf("VipMallView"_n),
                               [](const GoalPage& page) { return HasReward(page.list()); });
  });
}

std::string Orders::WalletText(int Sort) const {
  return text::Format("练习钱包：%d元，不花真钱   %s", {told.Yuan, schedule().TimeLeft(Sort)});
}

// ---- The window

std::vector<GoalPage> Orders::Pages() const {
  std::vector<GoalPage> pages{{"练习储值", [this] { return Packs(); }}};
  std::ranges::copy(deals().PagesOf("VipMallView"_n), std::back_inserter(pages));
  pages.push_back({.name = "订单", .list = [this] { return Past(); }, .none = "还没有订单"});
  for (GoalPage& page : pages) page.hint = WalletText() + NextLevelText();
  return pages;
}

std::string Orders::NextLevelText() const {
  const int next = UserMgr().Hero()->GetVipLevel() + 1;
  const Value level = objdata::GetVipInfo(next);
  if (!level) return "";
  const double lacking = (level["NeedGold"_n].Number() - told.PayNum) / PayGoods::kGoldPerYuan;
  const std::string way =
      text::Format("再储值%d元升到VIP%d：", {std::ceil(std::max(lacking, 0.0)), next});
  const Value now = objdata::GetVipInfo(next - 1);
  const auto grows = [&](Name column) { return level[column].Number() > now[column].Number(); };
  if (!grows("BuyStrengthTimes"_n) && !grows("BuyMoneyTimes"_n)) return way + "可领取特权礼包";
  return way + text::Format("每天可买体力%d次，金币%d次",
                            {level["BuyStrengthTimes"_n], level["BuyMoneyTimes"_n]});
}

Goal Orders::Offer(int id) const {
  const Value goods = GoodsOf(id);
  return {.text = goods["Name"_n].ToText(),
          .state = Goal::kReady,
          .claim = [goods] { orders().Buy(goods); },
          .action = text::Format("%d元", {goods["Yuan"_n]}),
          .isQuiet = true};
}

bool Orders::CanPay(int id) const {
  const Value goods = GoodsOf(id);
  return goods && goods["Yuan"_n].Number() <= told.Yuan;
}

bool Orders::CanRiseTo(int vipLevel) const {
  const Value level = objdata::GetVipInfo(vipLevel);
  return level && level["NeedGold"_n].Number() <= told.PayNum + told.Yuan * PayGoods::kGoldPerYuan;
}

std::vector<Goal> Orders::Packs() const {
  std::vector<Goal> goals;
  for (const auto& [place, goods] : ShopDataMgr().GetRechargeList()) {
    const double diamonds = goods["Gold"_n].Number();
    if (diamonds <= 0) continue;
    const int id = goods["Id"_n].Int();
    const bool isFirst = !told.bought.contains(id);
    Goal& goal = goals.emplace_back(Offer(id));
    goal.rewards = {{ItemRow::kDiamonds, isFirst ? 2 * diamonds : diamonds}};
    if (isFirst) goal.note = "首次购买双倍";
  }
  return goals;
}

std::vector<Goal> Orders::Past() const {
  std::vector<Goal> goals;
  for (const auto& [place, order] : told.orders) {
    goals.push_back({.text = order["key"_n].ToText(),
                     .note = DayAndTime(text::ToNumber(order["value"_n].Text()).Number())});
  }
  return goals;
}

// ---- The way of a payment

void Orders::Buy(const Value& goods) {
  const double yuan = goods["Yuan"_n].Number();
  if (SystemUtils().GetAccountValue(kPaidOrder)) return Report();  // the last one comes first
  if (yuan > told.Yuan) return Toast("练习钱包里的钱不够，每天5点会再增加一些");
  MessageMgr().Ask(text::Format("用练习钱包里的%d元购买%s？", {yuan, goods["Name"_n]}),
                   [this, goods] { Order(goods); });
}

void Orders::Order(const Value& goods) {
  constexpr double kPatience = 5;
  UserHub().DispatchEvent("ShowRechargeWaitView");
  const auto fail = [](const Value&) {
    UserHub().DispatchEvent("CloseRechargeWaitView", {true});
    Toast("暂时无法下单，请稍后再试");
  };
  const auto pay = [this, goods, fail](const Value& reply) {
    const Value& number = reply["orderId"];
    told.paying = Table::List({number, goods["Id"_n]});
    const bool isAsked = extension_sdktools().Pay({.OrderNumber = number.ToText(),
                                                   .Cost = goods["Yuan"_n].Number(),
                                                   .Name = goods["Name"_n].ToText(),
                                                   .ItemId = goods["Id"_n].Int()});
    if (!isAsked) fail({});
  };
  vorn_extools::GMSReqPayOrder(pay, fail, kPatience, goods["Id"_n], goods["Yuan"_n], 1);
}

// The server takes each order once, so it is told until it has answered, also after a login.
void Orders::Report() {
  const Value order = SystemUtils().GetAccountValue(kPaidOrder);
  if (!order) return;
  networkMgr().SendPto("s_pay_done"_n, {"c_pay_done"_n}, {.MayRepeat = true}, {order[1], order[2]});
}

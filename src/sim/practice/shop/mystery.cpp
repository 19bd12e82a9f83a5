// The mystery shop: each of its goods once, for less if the customer has drawn a discount.

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/shop/mysteryRows.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// What each customer has drawn, by the turn of the shop.
struct MysteryDraws {
  LASTS(MysteryDraws, discounts)
  std::map<int, int> discounts;
};

int MysteryDiscountOf(Account& me, const ActivityRow& activity) {
  const std::map<int, int>& drawn = me.State<MysteryDraws>().discounts;
  const auto found = drawn.find(TurnNumber(me, activity));
  return found == drawn.end() ? 0 : found->second;
}

void TellMystery(Account& me) {
  constexpr int kUsual = 1;  // the type of shop whose discount the city shows
  const ActivityRow* const activity = RunningActivity(me, Schedule::kMystery);
  if (!activity) {
    return me.Send("c_mystery_shop_current_discount"_n, {kUsual, 0, 0, 0, Table(), 0});
  }
  const int discount = MysteryDiscountOf(me, *activity);
  Table goods;
  int id = 0;
  for (const MysteryVersion::Offer& offer : MysteryVersion::kTable.At(activity->ID).Goods) {
    goods.Push(Table{{"ItemId", offer.Item.item.Int()},
                     {"Amount", offer.Item.Amount},
                     {"Price", offer.Price},
                     {"SoldNum", TimesTaken(me, DealPage::kMystery, ++id)}});
  }
  me.Send("c_mystery_shop_current_discount"_n,
          {kUsual, discount ? discount : kFullPrice, activity->ID, discount ? 0 : 1, goods,
           WindowOf(me, *activity).end});
}

void s_mystery_shop_reset_discount(Account& me) {
  if (IsClosed(me, "神秘商店")) return;
  const ActivityRow* const activity = RunningActivity(me, Schedule::kMystery);
  if (!activity || MysteryDiscountOf(me, *activity)) return me.Refuse();
  const int drawn = MysteryDiscounts::kTable->At(host().time.Random(1, 100));
  me.State<MysteryDraws>().discounts[TurnNumber(me, *activity)] = drawn;
  me.Send("c_mystery_shop_reset_discount"_n, {drawn, 0, WindowOf(me, *activity).end});
}

void s_mystery_shop_buy(Account& me, int ItemKey) {
  if (IsClosed(me, "神秘商店")) return;
  const ActivityRow* const activity = RunningActivity(me, Schedule::kMystery);
  const int discount = activity ? MysteryDiscountOf(me, *activity) : 0;
  const std::optional<Rewards> bought =
      TakeDeal(me, DealPage::kMystery, ItemKey, 1, discount ? discount : kFullPrice);
  if (!bought) return;
  me.Send("c_mystery_shop_buy"_n, {ItemKey, bought->front().Amount, bought->front().item.Int(), 1});
}

}  // namespace

void AnswerMystery(PracticeServer& server) {
  ANSWER(s_mystery_shop_reset_discount);
  ANSWER(s_mystery_shop_buy);
  server.Tells(TellMystery);
}

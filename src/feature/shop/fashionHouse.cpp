/*
 * Sells cloth at discounts that the server sends, and offers it as a list of goals with the
 * cheapest first. The sales in told feed PriceOf, on which the list, the purchase and the red dot
 * all rely, so they agree on a price. A purchase is checked against the present price before it is
 * sent, and the server can still answer with a changed discount instead.
 */
#include "feature/shop/fashionHouse.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/fashionRows.h"
#include "feature/item/compoundRow.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"

namespace {

// The day has turned while he was asked how much he buys.
void TellNewPrices() { MessageMgr().ShowMessage("时装屋已换上新的折扣", clsMessageMgr::kToast); }

}  // namespace

FashionHouse& fashionHouse() { return Client::Current().Get<FashionHouse>(); }

void AddFashionHouse(Client& client) { client.Add<FashionHouse>(); }

FashionHouse::FashionHouse() {
  constexpr int kSomethingCheap = 325;
  for_maker().Install("c_fashion_house_info",
                      [this](const Table& Infolist) { told = {.sales = Infolist}; });
  for_maker().Install("c_fashion_house_discount", [](double /*Discount*/) { TellNewPrices(); });
  for_maker().Install("c_fashion_house_buy", [](int Flag, int PieceId, double Count) {
    // Only Flag 1 brings the popup with the cloth; other answers pass silently here.
    if (Flag == 1) AddRewardPopup(UpdateNumByVip({Reward(PieceId, Count)}));
  });
  OfferGoals(
      "FashionRoomView"_n, "时装屋", {"c_fashion_house_buy"_n, "c_fashion_house_info"_n},
      [this]() -> std::vector<GoalPage> {
        return {{"布料", [this] { return ClothOnSale(); }}};
      },
      [this] {
        // Set before the event, so that a listener who asks CheckFashionRedDot at once already
        // gets false.
        told.isSeen = true;
        EventMgr().DispatchEvent("FashionBuyRedDot"_n);
      });
  RedDotMgr().Answer(kSomethingCheap, [this] { return CheckFashionRedDot(); });
}

// The result is a factor: 0.8 means 80% of the price. What is not on sale, or has no discount
// given, costs 1, the full price.
double FashionHouse::GetSalesDiscount(int id) const {
  for (const auto& [place, sale] : told.sales) {
    if (sale["Id"_n] == id) return sale["Discount"_n].Number(1);
  }
  return 1;
}

double FashionHouse::PriceOf(int cloth) const {
  // The better of the cloth's own discount and the house's counts; they are not multiplied. With a
  // price of 100 and factors 0.8 and 0.7 it costs 70, not 56.
  return FashionClothRow::kTable.At(cloth).Price *
         std::min(GetSalesDiscount(cloth), GetSalesDiscount(FashionClothRow::kHouse));
}

namespace {

// What a cloth makes, and how much there is of what that takes.
std::string MadeOf(int cloth) {
  const Value fashion = ItemRow::kTable.At(cloth).FashionDress;
  return text::Format("%s %d/%d",
                      {ItemRow::kTable.At(fashion.Int()).name, bag().GetItemAmountByItemId(cloth),
                       CompoundRow::kTable.At(fashion).Materials.front().Amount});
}

}  // namespace

// What is the most cheaper comes first.
std::vector<Goal> FashionHouse::ClothOnSale() const {
  // A multimap, since several cloths may cost the same part; a map would drop all but one of them.
  std::multimap<double, Goal> goals;  // by the part that it costs
  for (const FashionClothRow& cloth : FashionClothRow::kTable) {
    const double price = PriceOf(cloth.id), part = price / cloth.Price;
    const auto buy = [this, id = cloth.id, price](int count) {
      // price is the one from when the list was made. If the sales have changed since, the player
      // is told so and nothing is bought.
      if (PriceOf(id) != price) return TellNewPrices();
      networkMgr().SendPto("s_fashion_house_buy"_n,
                           {"c_fashion_house_buy"_n, "c_fashion_house_discount"_n}, {},
                           {id, count});
    };
    Goal goal =
        Sale({cloth.id, 1}, {FashionClothRow::kTokens, price}, FashionClothRow::kMostAtOnce, buy);
    goal.note = MadeOf(cloth.id);
    // Tenths of the price, rounded: a part of 0.7 reads 7折, and 0.75 reads 8折.
    if (part < 1) goal.note += text::Format("　[m5]今日%s折#n", {std::round(part * 10)});
    goals.emplace(part, std::move(goal));
  }
  std::vector<Goal> sorted;
  for (auto& [part, goal] : goals) sorted.push_back(std::move(goal));
  return sorted;
}

// Until the player has looked at what the day brings.
bool FashionHouse::CheckFashionRedDot() const {
  if (told.isSeen) return false;
  const double held = bag().GetItemAmountByItemId(FashionClothRow::kTokens);
  for (const FashionClothRow& cloth : FashionClothRow::kTable) {
    const double price = PriceOf(cloth.id);
    // A cloth counts only if it is reduced and the tokens in the bag pay for at least one.
    if (price < cloth.Price && price <= held) return true;
  }
  return false;
}

// The windows of the mall and of the shops for tokens.

#include "core/text.h"
#include "feature/activity/goals.h"
#include "feature/shop.h"
#include "link/networkMgr.h"

void clsShopDataMgr::OfferMall() {
  OfferGoals(
      "MallView"_n, "商城", {"c_store_get_info", "c_store_buy"},
      [this] {
        std::vector<GoalPage> pages;
        for (const auto& [name, type] :
             {std::pair("每日限购", Mall::kLimited), std::pair("每日礼包", Mall::kPacks),
              std::pair("全部商品", Mall::kAll)}) {
          // A page lists its goods when asked, through a copy of type that does not depend on the
          // loop.
          pages.push_back({name, [this, type = type] { return GoodsOf(type); }});
        }
        return pages;
      },
      [] {
        // The answer, c_store_get_info, is among the messages named above and brings the counts
        // that GoodsOf reads.
        for (const int type : {Mall::kLimited, Mall::kPacks}) {
          for_caller().Send("s_store_get_info"_n, {type});
        }
      });
}

std::vector<Goal> clsShopDataMgr::GoodsOf(Mall::Type type) const {
  std::vector<Goal> goals;
  // at() throws for a type that the store table lacks, so each page needs its entry there.
  for (const auto& [id, goods] : Mall::kTable->types.at(type)) {
    const std::optional<int> left = GetStoreCount(id);
    // An empty left means no limit, which allows 99 at once; a left of 0 means that none remain
    // today.
    Goal& goal = goals.emplace_back(
        Sale({goods.ItemId.Int(), 1.0 * goods.ItemCount}, goods.Price,
             left.value_or(Mall::kMostAtOnce), [id = id](int count) {
               networkMgr().SendPto("s_store_buy"_n, {"c_store_buy"_n}, {}, {id, count});
             }));
    if (left) goal.note = text::Format("今日剩余%d次", {*left});
  }
  return goals;
}

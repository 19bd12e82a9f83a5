#include <map>

#include "base/client.h"
#include "base/messages.h"
#include "record/messageMgr.h"

namespace {

// The market, where players sell to each other.
class Trading : public Module {
 public:
  Trading();
  void ClearData() override { told = {}; }

 private:
  struct Told {
    Table TradeData, PlayerTradeData;
    double TradeRefreshTime = 0;
    std::map<int, double> AveragePrice;  // by item
  } told;
};

Trading::Trading() {
  clsForMaker& on = for_maker();
  on.Install("c_get_item_average_price",
             [this](int ItemId, double Price) { told.AveragePrice[ItemId] = Price; });
  KEEP(c_get_trade_data, told.TradeData, told.TradeRefreshTime);
  KEEP(c_trade_put_away, told.PlayerTradeData);
  const std::pair<const char*, const char*> moves[] = {{"c_put_away_item", "上架成功"},
                                                       {"c_put_out_item", "下架成功"},
                                                       {"c_re_put_away_item", "上架成功"}};
  for (const auto& [message, text] : moves) {
    on.Install(message, [text = text](const Args&) {
      MessageMgr().ShowMessage(text, clsMessageMgr::kToast);
    });
  }
}

}  // namespace

void AddTrading(Client& client) { client.Add<Trading>(); }

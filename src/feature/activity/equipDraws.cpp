// Draws of equipment. What they may bring lies out for a day, and can be bought outright.

#include "base/client.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/activity/drawButtons.h"
#include "feature/activity/lottery.h"
#include "feature/goals.h"
#include "feature/shop/shop.h"
#include "link/networkMgr.h"

namespace {

class EquipDraws : public Module {
 public:
  EquipDraws();
  void ClearData() override { m_Pool = {}; }

  void Fill(clsCompBaseUI& view) const;

 private:
  std::vector<Goal> Goods() const;

  Table m_Pool;  // by place; none is left of what has been bought
};

EquipDraws::EquipDraws() {
  clsForMaker& on = for_maker();
  KEEP(c_lottery_ten_equip_pool_data, m_Pool);
  on.Install("c_lottery_equip",
             [](int /*Times*/, const Table& List) { AddRewardPopup(PrizesOf(List)); });
  on.Install("c_lottery_equip_shop_buy", [this](int Id) {
    if (!m_Pool[Id]) return;
    ShowBought(m_Pool[Id]["ItemId"_n].Int(), 1);
    m_Pool[Id].AsTable().Set("Num"_n, 0);
  });
}

std::vector<Goal> EquipDraws::Goods() const {
  const Reward price{ItemRow::kDiamonds, kEquipRefreshPrice};
  const Closure<void()> refresh =
      Claims("s_lottery_equip_refresh", {}, "c_lottery_ten_equip_pool_data");
  std::vector<Goal> goals{{.text = "换一批圣物",
                           .state = Goal::kReady,
                           .claim = refresh,
                           .action = "刷新",
                           .price = price,
                           .pays = "换一批圣物",
                           .note = "每天自动更新"}};
  for (const auto& [place, piece] : m_Pool) {
    const Reward one{piece["ItemId"_n].Int(), 1};
    if (!one.item.Find()) continue;
    const Closure<void()> buy = Claims("s_lottery_equip_shop_buy", {place, one.item.Int()});
    goals.push_back(Sale(one, {ItemRow::kDiamonds, EquipGoods::AtPlace(place.Int()).Price},
                         piece["Num"_n].Int(), [buy](int) { buy(); }));
  }
  return goals;
}

void EquipDraws::Fill(clsCompBaseUI& view) const {
  view.SetText("Title"_n, "圣物抽取");
  view.Follow({"ChangeDayNum"_n, "c_reconnect_flag"_n},
              [] { for_caller().Send("s_lottery_ten_equip_pool_data"_n); });
  FollowGoals(
      view,
      {"c_lottery_ten_equip_pool_data", "c_lottery_equip_shop_buy", "c_lottery_ten_equip_data"},
      [this]() -> std::vector<GoalPage> {
        return {{.name = "今日圣物",
                 .list = [this] { return Goods(); },
                 .hint = text::Format("抽到其中一件。再抽%d次，必得紫色圣物",
                                      {lottery().GetLotterytenSignCount(DrawRow::EQUIP)})}};
      });
  const auto show = [&view] {
    ShowDrawButtons(view, {.verb = "抽取",
                           .times = DrawRow::kAtOnce,
                           .one = lottery().StepOf(DrawRow::EQUIP, 1),
                           .more = lottery().StepOf(DrawRow::EQUIP, DrawRow::kAtOnce),
                           .free = lottery().UntilFree(DrawRow::EQUIP),
                           .draw = [](int times) {
                             networkMgr().SendPto("s_lottery_equip"_n, {"c_lottery_equip"_n}, {},
                                                  {times});
                           }});
  };
  view.FollowByFrame({"c_lottery_ten_equip_data"_n, "c_hero_change_int"_n}, show);
}

}  // namespace

void AddEquipDraws(Client& client) { client.Add<EquipDraws>(); }

void ShowEquipDraws(clsCompBaseUI& view) { Client::Current().Get<EquipDraws>().Fill(view); }

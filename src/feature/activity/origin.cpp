// The time exploration: for a week one draws for its best prize, and each draw brings points on the
// way to it.

#include "base/client.h"
#include "base/messages.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/text.h"
#include "feature/activity/drawButtons.h"
#include "feature/activity/lottery.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/goals.h"
#include "link/networkMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

class Origin : public Module {
 public:
  Origin();
  void ClearData() override { told = {}; }

 private:
  const OriginRow* Edition() const;  // that runs, or none
  bool IsOpen() const;
  std::vector<Goal> Prizes() const;
  std::vector<Goal> Gifts() const;
  std::vector<Goal> Log() const;
  std::vector<GoalPage> Pages() const;
  void ShowDraws(const clsCompBaseUI& view) const;

  struct Told {
    bool hasPrices = false;
    double OnePrice = 0, FivePrice = 0;  // 0 = free
    double Integral = 0;
    GoalStates gifts;
    Table best;  // the last draws that brought somebody the best
  } told;
};

Origin::Origin() {
  clsForMaker& on = for_maker();
  on.Install("c_lottery_fashion_data", [this](const Table& Data) {
    const Value& first = Data[1];
    told.hasPrices = !Data.Empty();
    told.Integral = first["Integral"_n].Number();
    told.OnePrice = first["Times"_n].Number();
    told.FivePrice = first["FreeTimes"_n].Number();
  });
  KEEP(c_lottery_fashion_best_list, told.best);
  on.Install("c_lottery_fashion_exchange", [this](const Table& Gifts) {
    told.gifts.Clear();
    for (const auto& [place, gift] : Gifts) {
      if (gift["Count"_n].Int() > 0) told.gifts.Take(gift["Id"_n].Int());
    }
  });
  on.Install("c_lottery_fashion", [this](double Integral, const Table& List) {
    told.Integral = Integral;
    AddRewardPopup(PrizesOf(List), 30);
  });

  const std::vector<Name> news{"c_lottery_fashion_data", "c_lottery_fashion_best_list",
                               "c_lottery_fashion_exchange", "c_lottery_fashion",
                               "c_activity_control_list"};
  uiMgr().Offer("OriginView"_n, "lottery/goods",
                [this, news](clsCompBaseUI& view, const Args& params) {
                  view.SetText("Title"_n, "时空探索");
                  FollowGoals(
                      view, news, [this] { return Pages(); }, std::string(params[0].Text()));
                  std::vector<Name> all = news;
                  all.push_back("c_hero_change_int"_n);
                  view.FollowByFrame(all, [this, &view] { ShowDraws(view); });
                });
  OfferEntrance(
      "OriginNode"_n, {"c_lottery_fashion_data"_n, "c_lottery_fashion_exchange"_n},
      [this] { return IsOpen(); },
      [](const clsCompBaseUI& city, bool isShown) {
        constexpr int kOpens = 1791;
        Node& place = city.Comp("OriginFlashNode"_n);
        place.RemoveAllChild();
        if (isShown) AddPassingFlash(&place, kOpens);
      });
  RedDotMgr().Answer(89, [this] { return IsOpen() && (!told.OnePrice || HasReward(Gifts())); });
}

const OriginRow* Origin::Edition() const {
  const Schedule::Activity* const activity =
      schedule().GetActivityDataBySort(Schedule::kExploration);
  return activity && activity->IsRunning() ? OriginRow::kTable.Find(activity->ID) : nullptr;
}

bool Origin::IsOpen() const {
  return Edition() && told.hasPrices &&
         Client::Current().Get<FuncOpenService>().IsFuncOpen("时空探索");
}

// ---- The window

std::vector<GoalPage> Origin::Pages() const {
  const std::string points = text::Format("探索积分：%d", {told.Integral});
  std::vector<GoalPage> pages{
      {.name = "探索奖品",
       .list = [this] { return Prizes(); },
       .hint = points + "。每次探索得10分，积分保留到下一期。本期" +
               schedule().TimeLeft(Schedule::kExploration),
       .none = "下一期带来新的奖品"},
      {.name = "积分奖励",
       .list = [this] { return Gifts(); },
       .hint = points + "。领取最后一份奖励后，从余下的积分重新开始"},
      {.name = "大奖记录", .list = [this] { return Log(); }, .none = "还没有人得到大奖"}};
  if (IsOpen()) return pages;
  for (GoalPage& page : pages) page.hint = "本期已结束，探索积分保留到下一期";
  return pages;
}

std::vector<Goal> Origin::Prizes() const {
  std::vector<Goal> goals;
  const OriginRow* const edition = Edition();
  if (!edition) return goals;
  for (const OriginRow::Prize& prize : edition->Prizes) {
    const bool isKnown = prize.Text.empty();
    const Rewards gives = isKnown ? GetRewardListByBonusId(prize.Rule.Key()) : Rewards();
    goals.push_back({.text = isKnown ? NamesOf(gives) : prize.Text,
                     .rewards = gives,
                     .note = text::Format("概率%d%%", {prize.Chance})});
  }
  return goals;
}

std::vector<Goal> Origin::Gifts() const {
  std::vector<Goal> goals;
  const OriginRow* const edition = Edition();
  if (!edition) return goals;
  int id = 0;
  for (const OriginRow::Gift& gift : edition->Gifts) {
    const bool isTaken = told.gifts.Get(++id).state == Goal::kTaken;
    goals.push_back({.text = text::Format("探索积分达到%d", {gift.Points}),
                     .have = told.Integral,
                     .need = gift.Points,
                     .rewards = gift.Gives(),
                     .state = isTaken                        ? Goal::kTaken
                              : told.Integral >= gift.Points ? Goal::kReady
                                                             : Goal::kOpen,
                     .claim = Claims("s_lottery_fashion_exchange", {id})});
  }
  return goals;
}

std::vector<Goal> Origin::Log() const {
  std::vector<Goal> goals;
  for (const auto& [place, draw] : told.best) {
    const Rewards won{Reward(draw)};
    goals.push_back(
        {.text = PlainText(draw["Name"_n].ToText()), .rewards = won, .note = NamesOf(won)});
  }
  return goals;
}

void Origin::ShowDraws(const clsCompBaseUI& view) const {
  const auto step = [](double diamonds) {
    return diamonds > 0 ? GrowthStep{{{ItemRow::kDiamonds, diamonds}}} : GrowthStep();
  };
  for (const Name strip : {"OneStrip"_n, "MoreStrip"_n}) view.Show(strip, IsOpen());
  ShowDrawButtons(view, {.verb = "探索",
                         .times = OriginRow::kAtOnce,
                         .one = step(told.OnePrice),
                         .more = step(told.FivePrice),
                         .draw = [](int times) {
                           networkMgr().SendPto("s_lottery_fashion"_n, {"c_lottery_fashion"_n}, {},
                                                {times});
                         }});
}

}  // namespace

void AddOrigin(Client& client) { client.Add<Origin>(); }

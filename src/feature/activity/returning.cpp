#include "feature/activity/returning.h"

#include <algorithm>

#include "base/client.h"
#include "base/extension/share.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "host/gui/label.h"
#include "link/networkMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/compBaseUI.h"

Returning& returning() { return Client::Current().Get<Returning>(); }

void AddReturning(Client& client) { client.Add<Returning>(); }

Returning::Returning() {
  KEEP(c_act_palyer_return_base_msg, told.IsReturner, told.ReturnTime, told.InviteKey,
       told.ReturnGold);
  KEEP(c_act_palyer_return_points_msg, std::ignore, told.Points);
  KEEP(c_return_invite, told.HasEntered);

  OfferGoals("RecurrenceView"_n, "回归活动",
             Deals::News({"c_act_palyer_return_base_msg", "c_act_palyer_return_points_msg"}),
             [this] { return Pages(); });
  uiMgr().Offer("RecurrenceShareView"_n, "activity/invitation",
                [this](clsCompBaseUI& view, const Args&) { ShowInvitation(view); });
  RedDotMgr().Answer(331, [this] {
    return std::ranges::any_of(Pages(),
                               [](const GoalPage& page) { return HasReward(page.list()); });
  });

  const auto runs = [] { return schedule().IsCheckActivityStatusById(Schedule::kReturn); };
  const auto glitter = [](Name effect, int flash) {
    return [=](const clsCompBaseUI& city, bool isShown) {
      AdornEntrance(city, effect, isShown ? flash : 0);
    };
  };
  constexpr int kInviting = 1808, kReturning = 1809;
  OfferEntrance("RecurrenceInviteBtn"_n, {}, runs, glitter("RecurrenceInviteEffect"_n, kInviting));
  OfferEntrance(
      "RecurrenceActBtn"_n, {"c_act_palyer_return_base_msg"_n},
      [this, runs] { return runs() && GetIsReturner(); },
      glitter("RecurrenceActEffect"_n, kReturning));
}

std::vector<GoalPage> Returning::Pages() const {
  if (!GetIsReturner()) return {};
  std::vector<GoalPage> pages = deals().PagesOf("RecurrenceView"_n);
  pages.push_back({"感恩返赠", [this] { return std::vector{GoldBack()}; }});
  pages.push_back({"回归邀请码", [this] {
                     return std::vector{Goal{.text = "填写老友的邀请码，两人都有奖励",
                                             .state = told.HasEntered ? Goal::kTaken : Goal::kReady,
                                             .claim = [] { uiMgr().Show("RecurrenceShareView"_n); },
                                             .action = "填写",
                                             .done = "已填写",
                                             .isQuiet = true}};
                   }});
  const std::string hint = text::Format(
      "%s归来，回归积分：%d   %s",
      {DayAndTime(told.ReturnTime), told.Points, schedule().TimeLeft(Schedule::kReturn)});
  for (GoalPage& page : pages) page.hint = hint;
  return pages;
}

Goal Returning::GoldBack() const {
  Goal goal{.text = "返还储值钻石的两成", .note = "最多500钻石"};
  if (told.ReturnGold <= 0) return goal;
  goal.rewards = {{ItemRow::kDiamonds, told.ReturnGold}};
  goal.state = Goal::kReady;
  goal.claim = Claims("s_return_gold", {}, "c_act_palyer_return_base_msg"_n);
  return goal;
}

// Everybody sees his own code; who has come back enters one of somebody else.
void Returning::ShowInvitation(clsCompBaseUI& view) const {
  view.Show("ShareBtn"_n, vorn_extools::OffersShare());
  view.OnClick("ShareBtn"_n, [this] {
    vorn_extools::ShareWith("wx", "txt", "邀请老友",
                            "回来和我一起旅行吧，我的邀请码：" + told.InviteKey);
  });
  view.OnClick("EnterBtn"_n, [&view] {
    const std::string key = text::trim_typed(view.Comp<Edit>("KeyEdit"_n).GetText());
    networkMgr().SendPto("s_return_invite"_n, {"c_return_invite"_n}, {}, {key});
  });
  view.Follow({"c_act_palyer_return_base_msg"_n, "c_return_invite"_n}, [this, &view] {
    view.SetText("KeyLab"_n, told.InviteKey);
    view.Show("Entering"_n, GetIsReturner() && !told.HasEntered);
    view.SetText("HintLab"_n, !GetIsReturner() ? "离开一个月以上的老友归来时填写它，两人都有奖励"
                              : told.HasEntered ? "已填写老友的邀请码"
                                                : "填写老友的邀请码，两人都有奖励");
  });
}

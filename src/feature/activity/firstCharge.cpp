#include "base/client.h"
#include "base/setting.h"
#include "core/text.h"
#include "feature/activity/deals.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/pay/orders.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "world/overhead/widgets.h"

namespace {

double BubbleSeconds(Name key, double otherwise) {
  return CONST()["OTHER_CONST"_n][key].Number(otherwise);
}

// It comes and goes beside the button.
void ShowBubble(clsCompBaseUI& city, bool isShown) {
  constexpr int kAppears = 1763, kIdle = 1764, kVanishes = 1765;
  Node& bubble = city.Comp("FirstIcon"_n);
  bubble.RemoveAllChild();
  if (orders().GetFristRecharge()) return;
  const auto [flash, clip] =
      resMgr().CreateGuiFlash(isShown ? kAppears : kVanishes, [&bubble, isShown] {
        bubble.RemoveAllChild();
        if (isShown) overhead::AddLoopingFlash(&bubble, kIdle);
      });
  bubble.AddChild(flash);
  flash->Play(clip, false);
  const double wait = isShown ? BubbleSeconds("FIRST_CHARGE_BUBBLE_DISAPPEAR"_n, 1)
                              : BubbleSeconds("FIRST_CHARGE_BUBBLE_SHOW"_n, 100);
  city.CreateTimer("FirstIcon"_n, wait, false, [&city, isShown] { ShowBubble(city, !isShown); });
}

Goal FirstReward() {
  const std::vector<Goal> goals = deals().GoalsOf(DealPage::kFirstPay);
  return goals.empty() ? Goal() : goals[0];
}

// Whose pack the button leads to once the first reward is taken; 0 = there is no higher one.
int NextVipLevel() {
  const int next = UserMgr().Hero() ? UserMgr().Hero()->GetVipLevel() + 1 : 1;
  return objdata::GetVipInfo(next) ? next : 0;
}

void ShowFirstReward(clsCompBaseUI& view) {
  const Goal goal = FirstReward();
  view.Comp("Rewards"_n).RemoveAllChild();
  AddIcons(view.Comp("Rewards"_n), goal.rewards);
  view.SetText("WalletLab"_n, orders().WalletText());
  for (const Name button : {"PayBtn"_n, "KnowBtn"_n}) view.Show(button, goal.state == Goal::kOpen);
  view.Show("TakeBtn"_n, goal.state == Goal::kReady);
  view.Show("DoneLab"_n, goal.state == Goal::kTaken);
  view.OnClick("TakeBtn"_n, goal.claim);
}

void ShowButton(clsCompBaseUI& city, bool isShown) {
  constexpr int kGlitter = 1796;
  const bool isFirst = FirstReward().state != Goal::kTaken;
  city.Show("FirstIcon"_n, isShown);
  if (!city.HasTimer("FirstIcon"_n)) ShowBubble(city, true);
  AdornEntrance(city, "FirstFlashNode"_n, isShown && isFirst ? kGlitter : 0);
  AdornEntrance(city, "FirstStrNode"_n, 0, isFirst ? "主界面_首充豪礼"_n : Name());
  city.SetText("FirstBtnText"_n, isFirst ? "" : text::Format("VIP%d礼包", {NextVipLevel()}));
  city.OnClick("FirstBtn"_n, [isFirst] {
    if (isFirst) return ShowWelfaceFirstRewardFrame();
    uiMgr().Show("VipMallView"_n, {"特权礼包"});
  });
}

}  // namespace

// What the first payment brings, and then what the next VIP level does.
void AddFirstCharge(Client&) {
  uiMgr().Offer(
      "WelfaceFirstRewardFrame"_n, "activity/firstCharge", [](clsCompBaseUI& view, const Args&) {
        view.Follow({"c_deal_data"_n, "c_pay_wallet"_n}, [&view] { ShowFirstReward(view); });
      });
  RedDotMgr().Answer(305, [] { return FirstReward().state == Goal::kReady; });
  OfferEntrance(
      "FirstBtn"_n, {"c_first_recharge"_n, "c_vip_info"_n, "c_deal_data"_n},
      [] {
        return Client::Current().Get<FuncOpenService>().IsFuncOpen("福利") &&
               (FirstReward().state != Goal::kTaken || NextVipLevel());
      },
      ShowButton);
}

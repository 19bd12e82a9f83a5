#include "base/client.h"
#include "base/setting.h"
#include "feature/activity/welfare.h"
#include "feature/entrances.h"
#include "screen/view/uiMgr.h"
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
  if (welfare().GetFristRecharge()) return;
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

}  // namespace

// What the first payment brings.
void AddFirstCharge(Client&) {
  uiMgr().Offer("WelfaceFirstRewardFrame"_n, "activity/firstCharge",
                [](clsCompBaseUI&, const Args&) {});
  OfferEntrance(
      "FirstBtn"_n, {"c_first_recharge"_n}, [] { return !welfare().GetFristRecharge(); },
      [](clsCompBaseUI& city, bool isShown) {
        city.Show("FirstIcon"_n, isShown);
        if (!city.HasTimer("FirstIcon"_n)) ShowBubble(city, true);
      });
}

#include "feature/growth/stepView.h"

#include <algorithm>

#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/wornView.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "screen/widget/compBaseUI.h"

Closure<void()> Asks(Name request, std::vector<Value> fields) {
  return [request, fields] {
    networkMgr().SendPto(request, {Name("c_" + request.Str().substr(2))}, {}, fields);
  };
}

Closure<void()> OncePerDoubleTap(clsCompBaseUI& view, Closure<void()> act) {
  constexpr double kDoubleTap = 0.4;  // seconds
  return [&view, act = std::move(act)] {
    if (view.HasTimer("DoubleTap"_n)) return;
    view.CreateTimer("DoubleTap"_n, kDoubleTap, false, [] {});
    act();
  };
}

Closure<void()> AsksBeforeLoss(const Bag::Items& lost, const std::string& question,
                               Closure<void()> act, int quality) {
  std::string names;
  for (const Ref<clsItemData>& item : lost) {
    const int plus = PlusOf(*item);
    if (item->GetQuality() < quality && plus == 0 && item->GetExtraInfo().Empty()) continue;
    names += (names.empty() ? "" : "、") + item->GetItemCfg()->name +
             (plus ? "+" + std::to_string(plus) : "");
  }
  if (names.empty()) return act;
  return AsksFirst(question + names + "？", act);
}

void GiveBack(double Uid, const Rewards& List) {
  const Ref<clsItemData> item = bag().GetItemDataByUid(Uid);
  if (!item) return;
  Rewards back = List;
  back.emplace_back(item->GetItemId(), 1);
  AddRewardPopup(back, -1, RewardService::kRebirth);
}

bool CanRaise(const GrowthStep& step) {
  return step.barrier.empty() && std::ranges::all_of(step.price, [](const Reward& part) {
           return bag().GetItemAmountByItemId(part.item.Int()) >= part.Amount;
         });
}

void OfferStep(const clsCompBaseUI& view, Name button, const GrowthStep& step,
               Closure<void()> act) {
  view.Comp<Button>(button).SetDrawFlag(CanRaise(step) ? DrawFlag::Normal : DrawFlag::Grey);
  view.OnClick(button, [step, act = std::move(act)] {
    if (!step.barrier.empty()) {
      return MessageMgr().ShowMessage(step.barrier, clsMessageMgr::kToast);
    }
    for (const Reward& part : step.price) {
      if (itemFrames().LeadsToMore(part)) return;
    }
    act();
  });
}

void ShowStep(const clsCompBaseUI& page, const GrowthStep& step, Closure<void()> raise) {
  constexpr double kApart = 96, kScale = 0.75;
  Node& price = page.Comp("Price"_n);
  price.RemoveAllChild();
  double x = -kApart * (static_cast<double>(step.price.size()) - 1) / 2;
  for (const Reward& part : step.price) {
    clsItemIcon icon(&price, part);
    icon.Root()->SetPosition(x, 0);
    icon.Root()->SetScale(kScale);
    icon.ShowIcon1(part.Amount);
    icon.CraateShedFrame(part.Amount);
    x += kApart;
  }
  const Ref<Node> wreath = page.GetCompsByName("Wreath"_n);
  if (wreath) wreath->SetVisible(step.isDone);
  page.Show("RaiseBtn"_n, !step.isDone);
  page.SetText("BarrierLab"_n, step.barrier);
  OfferStep(page, "RaiseBtn"_n, step, std::move(raise));
}

#include "feature/worn/feedView.h"

#include <algorithm>

#include "feature/growth/stepView.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "screen/widget/comp2DProgress.h"
#include "screen/widget/compBaseUI.h"

void ShowFeeding(clsCompBaseUI& frame, const Feeding& feeding, std::set<double>& chosen,
                 const Closure<void()>& showAgain) {
  frame.FillTexts(Table{{"Name", feeding.name},
                        {"Gain", feeding.gain},
                        {"Exp", feeding.exp},
                        {"Needed", feeding.needed}});
  ProgressBar& bar = frame.Comp<ProgressBar>("ExpBar"_n);
  bar.SetMaxValue(feeding.needed);
  bar.SetValue(feeding.exp);

  std::erase_if(chosen, [](double uid) { return !bag().Find(uid); });
  Table records, uids;
  Bag::Items missed;
  double chosenExp = 0;
  for (const Feeding::Food& food : feeding.food) {
    const double uid = food.item->GetUid();
    records.Push(Table{{"Uid", uid}, {"Name", food.name}, {"Gain", food.gain}});
    if (!chosen.contains(uid)) continue;
    uids.Push(uid);
    chosenExp += food.exp;
    if (food.isMissed) missed.push_back(food.item);
  }
  ProgressBar& ahead = frame.Comp<ProgressBar>("AheadBar"_n);
  ahead.SetMaxValue(feeding.needed);
  ahead.SetValue(std::min(feeding.exp + chosenExp, feeding.needed));
  ahead.SetVisible(chosenExp > 0);
  BlinkAhead(ahead);
  frame.FillList("List"_n, "weapon/row", records, [&](clsCompBaseUI& row, const Value& record) {
    const double uid = record["Uid"_n].Number();
    const clsItemData& item = *bag().Find(uid);
    clsItemIcon(&row.Comp("Icon"_n), Reward(item.GetItemId(), item.GetAmount())).ShowIcon();
    row.Comp<CheckButton>("Btn"_n).SetCheck(chosen.contains(uid));
    row.OnClick("Btn"_n, [&chosen, uid, showAgain] {
      if (!chosen.erase(uid)) chosen.insert(uid);
      showAgain();
    });
  });
  GrowthStep step{.barrier = feeding.barrier};
  if (step.barrier.empty() && uids.Empty()) step.barrier = feeding.hint;
  ShowStep(frame, step,
           AsksBeforeLoss(missed, "确定消耗", Asks(feeding.request, {feeding.uid, uids})));
}

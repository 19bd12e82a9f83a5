#include "feature/activity/drawButtons.h"

#include "core/text.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"
#include "screen/widget/compBaseUI.h"

std::string PriceText(const GrowthStep& step) {
  std::string text;
  for (const Reward& part : step.price) {
    text += (text.empty() ? "" : "+") + AmountOf(part);
  }
  return text.empty() ? "免费" : text;
}

std::string DiscountText(double percent) {
  return percent < 100 ? text::Format("限时%s折", {percent / 10}) : "";
}

void ShowDrawButtons(const clsCompBaseUI& view, const DrawButtons& buttons) {
  view.FillTexts(Table{{"Verb", buttons.verb},
                       {"Times", buttons.times},
                       {"One", PriceText(buttons.one) + buttons.free},
                       {"More", PriceText(buttons.more)},
                       {"Diamonds", bag().GetItemAmountByItemId(ItemRow::kDiamonds)}});
  const auto press = [&](Name button, int times, const GrowthStep& step) {
    const Closure<void()> draw = [act = buttons.draw, times] { act(times); };
    const std::string question =
        text::Format("花%s%s%d次？", {PriceText(step), buttons.verb, times});
    view.OnClick(button, step.price.empty() ? draw : AsksFirst(question, draw));
  };
  press("OneBtn"_n, 1, buttons.one);
  press("MoreBtn"_n, buttons.times, buttons.more);
}

#include "city/menuBtn.h"

#include "combat/battle/frame/frames.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

void clsMenuBtn::OnCreate(Closure<void()> CallBack) {
  // By button. The two without a view are for later.
  constexpr const char* kViews[] = {"ShopView",          "VipMallView", "PlayerView", "PlantView",
                                    "TradingMainView",   "MailView",    "",           "",
                                    "PlayerShowInfoView"};
  constexpr int kColumns = 5;
  constexpr double kPitchX = 88, kPitchY = 96;
  clsCompBaseUI::OnCreate("main/menuBtnUI");
  for (const UiEvent event : {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp}) {
    Comp("Image1"_n).Enable({event});
    Comp("Image1"_n).On(event, [] {});  // nothing below gets a touch
  }
  OnClick("CloseBtn"_n, std::move(CallBack));
  const Vec2 first = Comp("Btn1"_n).GetPosition();
  int place = 0, number = 0;
  for (const Name view : kViews) {
    const Name button = Numbered("Btn", ++number);
    const bool isForLater = view.Empty();
    Show(button, isForLater || uiMgr().IsOffered(view));
    if (!Comp(button).IsVisible()) continue;
    Comp(button).SetPosition(first.x + place % kColumns * kPitchX,
                             first.y + place / kColumns * kPitchY);
    ++place;
    OnClick(button, [view] { uiMgr().Show(view); });
    if (!isForLater) continue;
    Comp<Button>(button).SetEnabled(false);
    Comp<Sprite>(Numbered("Icon", number)).SetDrawFlag(DrawFlag::Grey);
    SetFontStyle(&Comp<Label>(Numbered("wordIcon", number)), "t7"_n);
  }
}

#include "screen/view/alertMsg.h"

#include <utility>

#include "base/const.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"

void clsAlertMsg::OnCreate() {
  clsCompBaseUI::OnCreate("prompt/alert", true, true);
  SetPosition(-Const::SCREEN_W_2, -Const::SCREEN_H_2);  // prompts count from the middle
  SetVisible(false);
}

void clsAlertMsg::ShowMsg(const std::string& Msg, AlertOptions options) {
  Comp<Label>("LabMsg"_n).SetText(Msg);
  Comp("Background"_n).SetVisible(!options.HideBg);
  const bool isPair = bool(options.CallBackFunc2);
  SetButton("Btn1"_n, !options.NoBtn, isPair ? -90 : 0, options.BtnName1,
            std::move(options.CallBack));
  SetButton("Btn2"_n, isPair, 90, options.BtnName2, std::move(options.CallBackFunc2));
  Bind2Top();
  SetVisible(true);
}

void clsAlertMsg::SetButton(Name name, bool isShown, double x, const std::string& text,
                            Closure<void()> act) {
  Button& button = Comp<Button>(name);
  button.SetVisible(isShown);
  button.SetPosition(x, button.GetPosition().y);
  button.Caption()->SetText(text);
  button.On(UiEvent::OnLButtonUp, [this, act = std::move(act)] {
    SetVisible(false);
    if (act) act();
  });
}

/*
 * Makes the widgets of the editor in one look and puts up its notices and questions. The Create
 * functions share SetLook and SetUp, which give defaults that a caller can still change on the
 * widget returned. ShowNotice adds to its layer and lets each text remove itself, while ShowOption
 * empties its layer first and reports the answer after its box is gone.
 */
#include "drama/editor/kit.h"

#include "base/client.h"
#include "base/const.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr double FONT_SIZE = 15, ButtonW = 150, ButtonH = 18;
const Name kButton = "res/editor/btn1_normal.png", kButtonDown = "res/editor/btn1_down.png";
constexpr const char* kFrame = "res/editor/frame1.png";

// A template, so that labels, captions and edits can share it: it needs no more than these three
// setters.
template <class Text>
void SetLook(Text& label) {
  label.SetFont(ResMgr::FONT_DEFAULT);
  label.SetFontSize(FONT_SIZE);
  label.SetColor(0);
}

// Sets the size before the widget is handed out, so a later SetSize by the caller wins.
template <class Widget>
Widget SetUp(Widget button, UiEvent event, Closure<void()> Func) {
  button->SetSize(ButtonW, ButtonH);
  SetLook(*button->Caption());
  button->On(event, std::move(Func));
  return button;
}

}  // namespace

namespace dramaEdit {

Hold<Sprite> CreateFrame1() { return resMgr().CreateSpriteByPath(kFrame, true); }
Hold<Sprite> CreateFrame2() { return resMgr().CreateSpriteByPath(kButton, true); }

Hold<Label> CreateLabel1(const std::string& Txt) {
  const Hold<Label> label = host().gui.CreateLabel();
  SetLook(*label);
  label->SetText(Txt);
  return label;
}

void SetSpecificLabel1(Label& label) {
  label.SetColor(0xFF0000);
  label.SetSecondColor(0xFFFF00);
  label.SetDrawType(1);
}

Hold<Button> CreateButton1(const std::string& Txt, Closure<void()> Func) {
  const Hold<Button> button = SetUp(host().gui.CreateButton(kButton, kButtonDown, true),
                                    UiEvent::OnLButtonUp, std::move(Func));
  button->SetZoom(true);
  button->Caption()->SetText(Txt);
  return button;
}

// Does without SetUp, so it has no 150 x 18 size and no caption look.
Hold<CheckButton> CreateCheckBtn2(Closure<void()> Func) {
  const Hold<CheckButton> button =
      host().gui.CreateCheckButton("res/editor/chkbtn2_off.png", "res/editor/chkbtn2_on.png");
  button->On(UiEvent::OnLButtonUp, std::move(Func));
  return button;
}

Hold<CheckButton> CreateCheckBtn3(Closure<void()> Func) {
  return SetUp(host().gui.CreateCheckButton(kButton, kButtonDown, true), UiEvent::OnLButtonUp,
               std::move(Func));
}

Hold<Edit> CreateEdit1(Closure<void()> Func) {
  const Hold<Edit> edit = host().gui.CreateEdit();
  SetLook(*edit);
  edit->On(UiEvent::OnFocusLost, std::move(Func));
  // What is typed is done before Control+S saves it. Then that key is the editor's.
  edit->On(UiEvent::OnKeyDown, [typed = Ref<Edit>(edit)](const Touch& touch) {
    if (touch.key != Const::VK_S || !host().keys.IsKeyDown(Const::VK_CONTROL)) return;
    // Losing the focus runs Func, which stores the typed text. Only then is the key sent again,
    // now for the editor's own handler. The other way round, the save would miss the last edit.
    typed->SetFocus(false);
    host().Inject(input::KeyInput{touch.key, true});
  });
  return edit;
}

Hold<ComboBox> CreateComboBox1(Closure<void()> Func) {
  return SetUp(host().gui.CreateComboBox(kButton, kButtonDown, kFrame), UiEvent::OnChanged,
               std::move(Func));
}

void ShowNotice(Node& layer, const std::string& Txt) {
  const Hold<Label> notice = CreateLabel1(Txt);
  notice->SetFontSize(24);
  notice->SetColor(0x00FF00);
  notice->SetDrawType(1);
  notice->SetLineAlign(5);
  const double height = notice->TextSize().h;
  // Earlier notices move up by the height of the new one. With heights of 24, the first goes from
  // 24 to 48 above the middle when the second comes. The new one is added after this loop, or it
  // would be moved too.
  for (const Ref<Node>& earlier : layer.Children()) {
    earlier->SetPosition(Const::SCREEN_W_2, earlier->GetPosition().y - height);
  }
  notice->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2 - height);
  // Stands for 1.5, fades for 0.5 and then leaves the layer, so that it no longer takes part in
  // the shifting.
  notice->RunAction(
      action::Sequence({action::Delay(1.5), action::FadeTo(0.5, 0),
                        action::Call([gone = Ref<Label>(notice)] { gone->RemoveFromParent(); })}));
  layer.AddChild(notice);
}

void ShowOption(Node& layer, const std::string& Notice, Closure<void(bool)> Callback) {
  constexpr double kMargin = 5, kLeastWidth = 180, kButtonWidth = 68, kButtonHeight = 25;
  // An earlier question goes without its Callback being called, which counts as no answer at all.
  layer.RemoveAllChild();
  const Hold<Node> shade = resMgr().CreatePanel();
  // Large enough to cover the screen, and it takes the clicks of both mouse buttons while the
  // question stands.
  shade->SetSize(65535, 65535);
  shade->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  shade->Enable({UiEvent::OnLButtonDown, UiEvent::OnRButtonDown});
  for (const UiEvent event : {UiEvent::OnLButtonDown, UiEvent::OnRButtonDown}) {
    shade->On(event, [] { return true; });
  }
  layer.AddChild(shade);

  const Hold<Label> label = CreateLabel1(Notice);
  label->SetLineAlign(5);
  const Size text = label->TextSize();
  const Hold<Sprite> frame = CreateFrame1();
  // Three margins: above the text, between text and buttons, and below. A text of 100 x 20 gives a
  // frame of 180 x 60.
  frame->SetSize(std::max(kLeastWidth, text.w + 2 * kMargin), text.h + kButtonHeight + 3 * kMargin);
  shade->AddChild(frame);
  label->SetSize(text.w, text.h);
  // Positions count from the middle of the frame. For that text the label sits at -15 and the
  // buttons at 12.5, which leaves 5 at each gap.
  label->SetPosition(0, -(kButtonHeight + kMargin) / 2);
  frame->AddChild(label);
  for (const bool isOk : {true, false}) {
    const Hold<Button> button =
        CreateButton1(isOk ? "确定" : "取消", [gone = Ref<Node>(shade), isOk, Callback] {
          // The box goes first, so nothing of it is touched after Callback, which may close the
          // whole editor. News that only has to be confirmed comes without a Callback.
          gone->RemoveFromParent();
          if (Callback) Callback(isOk);
        });
    button->SetSize(kButtonWidth, kButtonHeight);
    button->SetPosition(isOk ? -50 : 50, (text.h + kMargin) / 2);
    frame->AddChild(button);
  }
}

}  // namespace dramaEdit

/*
 * Shows messages as a toast, as a bar that fades in and out, and as a text that scrolls through a
 * window. Their timing runs as actions on their own nodes. Toast and bar stop the running actions
 * of their board before they start new ones, so that two fades never work on it together.
 */
#include "screen/view/promptBars.h"

#include <utility>

#include "base/client.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

using namespace action;

// ---- clsInfoBar

void clsInfoBar::OnCreate(const std::string& Msg, bool NotNeedBg) {
  clsCompBaseUI::OnCreate("prompt/toast", false, true);
  m_Msg = Msg;
  m_Board = &Comp<Sprite>("Board"_n);
  Label& label = Comp<Label>("LabMsg"_n);
  MatchFontStyle(&label, Msg);

  constexpr double kMargin = 34, kOneLine = 30;
  const double height = label.TextSize().h;
  label.SetSize(label.GetSize().w, height);
  // Text higher than 30 counts as several lines and is aligned left. A height of 60 makes a board
  // of 94.
  if (height > kOneLine) label.SetLineAlign(static_cast<int>(TextAlign::Left));
  m_Board->SetSize(m_Board->GetSize().w, height + kMargin);
  if (NotNeedBg) m_Board->SetTexture(resMgr().CreateSprite("全透明"_n)->GetTexture());
}

void clsInfoBar::FadeOut(double wait, double seconds, Closure<void()> OnEnd) {
  m_Board->StopActions();
  m_Board->RunAction(Sequence({Delay(wait), FadeTo(seconds, 0), Call(std::move(OnEnd))}));
}

// ---- clsReportBar

void clsReportBar::ShowMsg(const std::string& Msg, double Time) {
  Comp<Label>("LabMsg"_n).SetText(Msg);
  // A new text starts from transparent. StayFor alone goes on from the present alpha, so a bar in
  // view gets more time without blinking.
  Comp("Board"_n).SetAlpha(0);
  StayFor(Time);
}

bool clsReportBar::Shows(const std::string& Msg) const {
  // The label keeps its text after the bar has faded, so the running action is what tells that it
  // still shows.
  return Comp("Board"_n).HasActions() && Comp<Label>("LabMsg"_n).GetText() == Msg;
}

void clsReportBar::StayFor(double Time) {
  Node& board = Comp("Board"_n);
  board.StopActions();
  board.RunAction(Sequence({FadeTo(0.3, 255), Delay(Time), FadeTo(0.2, 0)}));
}

void clsReportBar::SetIcon(Name Icon) {
  Node& place = Comp("Icon"_n);
  place.RemoveAllChild();
  place.AddChild(resMgr().CreateSprite(Icon));
}

void clsReportBar::FadeOut(Closure<void()> OnEnd) {
  Node& board = Comp("Board"_n);
  board.StopActions();
  board.RunAction(Sequence({FadeTo(0.2, 0), Call(std::move(OnEnd))}));
}

// ---- clsMarqueeBar

void clsMarqueeBar::OnCreate() {
  clsCompBaseUI::OnCreate("prompt/marquee", false, true);
  m_Label = &Comp<Label>("LabMsg"_n);

  const Hold<Sprite> stencil = resMgr().CreateSprite("方形遮罩"_n);
  const Size window = Comp("Board"_n).GetSize();
  stencil->SetSize(window.w, window.h);
  stencil->SetDrawFlag(DrawFlag::AlphaTest);
  const Hold<ClipNode> clip = host().gui.CreateClipNode();
  clip->SetStencil(stencil);
  Comp("Board"_n).AddChild(clip);
  // Under the clip node the label shows only within the board's size, and its position counts from
  // there.
  clip->AddChild(m_Label);
}

void clsMarqueeBar::Run(const std::string& Msg, int Times, Closure<void()> OnEnd) {
  m_Label->SetText("#l4" + Msg);
  SetVisible(true);
  Pass(Times, OnEnd);
}

void clsMarqueeBar::Pass(int Times, const Closure<void()>& OnEnd) {
  constexpr double kSpeed = 400.0 / 3;  // design pixels a second
  const double window = Comp("Board"_n).GetSize().w;
  // With a window and label of 600 and a text of 200, the label goes from 600 to -200. These 800
  // take 6 seconds, and the text has then just left at the other side.
  const double way = window + m_Label->TextSize().w;
  const double start = (window + m_Label->GetSize().w) / 2;  // the text begins at the right edge
  m_Label->SetPosition(start, 0);
  m_Label->RunAction(Sequence({MoveTo(way / kSpeed, start - way, 0), Call([=, this] {
                                 // Times includes the present pass: 3 makes three passes, and 0
                                 // still makes one.
                                 if (Times > 1) return Pass(Times - 1, OnEnd);
                                 // Hidden before OnEnd, which may call Run again and so make the
                                 // bar visible for the next text.
                                 SetVisible(false);
                                 OnEnd();
                               })}));
}

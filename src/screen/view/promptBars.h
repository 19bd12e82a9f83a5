#pragma once

#include <string>

#include "core/closure.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "screen/widget/compBaseUI.h"

// What the prompt manager shows its messages on.

// A toast, as high as its text.
class clsInfoBar : public clsCompBaseUI {
  GAME_CLASS(clsInfoBar, clsCompBaseUI)

 public:
  void OnCreate(const std::string& Msg, bool NotNeedBg);
  double GetHeight() const { return m_Board->GetSize().h; }
  const std::string& GetMsg() const { return m_Msg; }
  // In place of an earlier plan.
  void FadeOut(double wait, double seconds, Closure<void()> OnEnd);

 private:
  Ref<Sprite> m_Board;
  std::string m_Msg;
};

// A bar that appears with a text, stays for a while and fades. In between it is transparent.
class clsReportBar : public clsCompBaseUI {
  GAME_CLASS(clsReportBar, clsCompBaseUI)

 public:
  using clsCompBaseUI::OnCreate;
  void ShowMsg(const std::string& Msg, double Time);
  bool Shows(const std::string& Msg) const;
  void StayFor(double Time);
  void SetIcon(Name Icon);
  void FadeOut(Closure<void()> OnEnd);
};

// A text that scrolls by.
class clsMarqueeBar : public clsCompBaseUI {
  GAME_CLASS(clsMarqueeBar, clsCompBaseUI)

 public:
  void OnCreate();
  void Run(const std::string& Msg, int Times, Closure<void()> OnEnd);

 private:
  void Pass(int Times, const Closure<void()>& OnEnd);

  Ref<Label> m_Label;
};

#pragma once

#include <string>
#include <string_view>

#include "core/closure.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"

// What a pop-up tells and asks. Without a button it stays.
struct PopMsg {
  struct Button {
    std::string Title;  // empty = the usual text
    Closure<void()> Func;
  };

  std::string Msg;
  std::string Title;
  Button OkInfo;  // each button shows if it does something
  Button RetInfo;
};

// The picture behind the update: its progress, its texts, its questions. It becomes the GUI root
// and goes when another root takes its place.
class LaunchScreen {
 public:
  LaunchScreen();

  void SetVersion(std::string_view text) { m_Version->SetText(text); }
  void UpdateProgressLabel(std::string_view Msg) { m_Tips->SetText(Msg); }
  // From 0 to 1; -1 hides the bar.
  void UpdateProgress(double Percent);
  void ShowPopMsg(const PopMsg& msg);
  // For a channel whose SDK must be asked to log in. The bar goes.
  void ShowLogin(Closure<void()> login);

 private:
  void AddBorder(const Ref<Node>& layer);
  void AddProgress();
  void AddTexts();
  void AddPopMsg();

  Ref<Sprite> m_Background;
  Ref<Sprite> m_Bar;
  Ref<ProgressBar> m_Fill;
  Ref<Flash> m_Point;  // marks the end of the fill
  Ref<Label> m_Tips;
  Ref<Label> m_Version;

  Ref<Sprite> m_Pop;
  Ref<Label> m_PopTitle;
  Ref<Label> m_PopMsg;
  Ref<Button> m_Ok;
  Ref<Button> m_Ret;
};

// The first picture of all, for a moment.
void ShowLogo(Closure<void()> OnDone);

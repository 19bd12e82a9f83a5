#pragma once

#include <deque>

#include "base/module.h"
#include "core/closure.h"

// Frames that open by themselves show one after the other: rewards, level-ups, alerts. A step opens
// its frame and leads to exactly one EndPopupView(), when the frame closes, or at once if it has
// nothing to show. The queue rests while a scene loads, in battle and without a scene.
class PopupMgr : public Module {
 public:
  using Step = Closure<void()>;

  void AddPopup(Step step);
  void AddFirstPopup(Step step);  // before those that wait
  void EndPopupView();
  bool ExsitPopup() const { return m_IsShowing; }

  // Lets the next step run, soon, if it may.
  void PopupView();

  void ClearUpPopup();
  void ClearData() override { ClearUpPopup(); }

 private:
  void RunNext();

  std::deque<Step> m_Steps;
  bool m_IsShowing = false;
  int m_Timer = 0;  // of the next run
};

PopupMgr& popupMgr();

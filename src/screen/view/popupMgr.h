#pragma once

#include <deque>

#include "base/module.h"
#include "core/closure.h"
#include "core/handle.h"

class clsComp2D;

// Frames that open by themselves show one after the other: rewards, level-ups, alerts. The queue
// rests while a scene loads, in battle, during a cut-scene and without a scene.
class PopupMgr : public Module {
 public:
  using Step = Closure<void()>;

  // The turn ends with the frame that is opened, however that goes, or at once if there is none.
  using OpenFrame = Closure<Ref<clsComp2D>()>;
  void AddFrame(OpenFrame open);
  void AddFirstFrame(OpenFrame open);  // before those that wait

  // For what is no frame: the step leads to exactly one EndPopupView().
  void AddPopup(Step step);
  void AddFirstPopup(Step step);
  void EndPopupView();
  bool ExsitPopup() const { return m_IsShowing; }
  bool IsQuiet() const;  // none shows or waits, though it could show

  // Lets the next step run, soon, if it may.
  void PopupView();

  void ClearUpPopup();
  void ClearData() override { ClearUpPopup(); }

 private:
  static bool IsResting();
  void RunNext();
  void AwaitEnd(const Ref<clsComp2D>& frame);

  std::deque<Step> m_Steps;
  bool m_IsShowing = false;
  int m_Timer = 0;  // of the next run
  int m_Watch = 0;  // looks whether the frame is still there
};

PopupMgr& popupMgr();

#pragma once

#include "core/closure.h"
#include "screen/widget/compBaseUI.h"

// Covers the screen while a request waits for its reply. There is one for the whole run; it lies on
// whatever shows now (UiMgr::TakeBlockWait).
class clsBlockWait : public clsCompBaseUI {
  GAME_CLASS(clsBlockWait, clsCompBaseUI)

 public:
  void OnCreate();

  // Sends a request and waits. Once IsDone answers true, OnDone runs, exactly once.
  void StartWait(Closure<bool()> IsDone, Closure<void()> OnDone, Closure<void()> Send);
  void CheckRecieve();  // the answer of IsDone may have changed
  void StartTimeOut();  // begins to count anew, if a request waits
  void DisappearAni();  // hides, and forgets the request that waits

 private:
  struct Request {
    Closure<bool()> isDone;
    Closure<void()> onDone;
    Closure<void()> send;
  };

  void Show(Name part, bool on) { Comp(part).SetVisible(on); }

  Request m_Request;
  Hold<Node> m_Kept;  // outlives what it lies on
};

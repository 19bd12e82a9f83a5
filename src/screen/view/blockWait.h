#pragma once

#include <functional>

#include "host/gui/label.h"
#include "screen/widget/comp2D.h"

// Covers the screen while a request waits for its reply. There is one for the whole run; it lies on
// whatever shows now (UiMgr::TakeBlockWait).
class clsBlockWait : public clsComp2D {
  GAME_CLASS(clsBlockWait, clsComp2D)

 public:
  void OnCreate();

  // Sends a request and waits. Once IsDone answers true, OnDone runs, exactly once.
  void StartWait(std::function<bool()> IsDone, std::function<void()> OnDone,
                 std::function<void()> Send);
  void CheckRecieve();  // the answer of IsDone may have changed
  void StartTimeOut();  // begins to count anew; does nothing unless a request waits
  void DisappearAni();  // hides, and forgets the request that waits

 private:
  struct Request {
    std::function<bool()> isDone;
    std::function<void()> onDone;
    std::function<void()> send;
  };

  void OnTimeOut();
  void AskPlayer(bool on);

  Request m_Request;
  Ref<Node> m_Spinner;  // shows only when a reply takes long
  Ref<Node> m_Question;
};

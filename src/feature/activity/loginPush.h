#pragma once

#include <memory>

#include "base/module.h"
#include "screen/widget/compBaseUI.h"

struct LoginPushRow;

// The panels that show one after the other when a player has come to the city. They are a series of
// turns in the queue of pop-ups: each opens the next that fits, and asks for another turn. A view
// that one leads to is not part of its turn, for what is won there has turns of its own; the series
// goes on when the player has left it. When all have been looked at, UserHub() raises
// "evt_activity_show_end".
class LoginPush : public Module {
 public:
  LoginPush();
  void ClearData() override;

 private:
  void LoginPushHandle();  // the city shows
  void Queue();
  bool IsAway() const;
  void AwaitReturn();
  Ref<clsComp2D> ShowLoginPush();
  bool Fits(const LoginPushRow& row) const;
  Ref<clsComp2D> Show(const LoginPushRow& row);
  // `IsOnly`: it is not of the series.
  Ref<clsComp2D> ShowPushPanel(const LoginPushRow& row, bool IsOnly = false);
  void PassStagePushHandle(int StageId);

  std::unique_ptr<clsCompBaseUI> m_Panel;
  Name m_View;                       // that the last panel has led to
  int m_Watch = 0;                   // looks whether the player is still there
  std::size_t m_LoginPushIndex = 0;  // that is looked at next
  bool m_IsQueued = false;
  bool m_IsClosed = false;  // one was closed by its cross
  bool m_IsSeen = false;    // the server says so
};

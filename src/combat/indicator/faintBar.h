#pragma once

#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// The armour of a boss. It empties with the faint value, and fills again while the boss lies.
class clsFaintBar : public clsComp2D {
  GAME_CLASS(clsFaintBar, clsComp2D)

 public:
  void OnCreate(double MaxFaintVal);

  void OnFaintValChange(double FaintVal) { m_BarEnable->SetValue(FaintVal); }
  void Active(bool IsActive);  // ignored while it counts down
  // One that is under way goes on from where it is, and ends in so many seconds from now.
  void OnFaintCountDown(double seconds);
  bool IsCountingDown() const { return m_CountDown; }

 private:
  Ref<ProgressBar> m_BarEnable, m_BarDisable;
  Ref<Flash> m_BarFlash;
  Name m_BarFlashName;
  bool m_IsActive = true;
  bool m_CountDown = false;
};

#pragma once

#include "core/closure.h"
#include "screen/widget/compBaseUI.h"

struct FuncOpenRow;

// A promotion over the whole screen. It can be closed once it has faded in.
class clsPropagandaFrame : public clsCompBaseUI {
  GAME_CLASS(clsPropagandaFrame, clsCompBaseUI)

 public:
  void OnCreate(Name IconName, int FlashId1, const Closure<void()>& CallBack);

 private:
  bool m_OverPlay = false;
};

// The hero's new name: typed, or drawn from the parts of setting/random_name.
class clsResetNameFrame : public clsCompBaseUI {
  GAME_CLASS(clsResetNameFrame, clsCompBaseUI)

 public:
  void OnCreate();

 private:
  void CrateRole();
  void RollName();
};

// Tells once for each chapter that its stages can be swept from now on. A tap sends it off.
class clsSweepStageOpenFrame : public clsCompBaseUI {
  GAME_CLASS(clsSweepStageOpenFrame, clsCompBaseUI)

 public:
  void OnCreate(int ChapterId, Closure<void()> CallBack);
  static bool IsShown(int ChapterId);  // already, to this account

 private:
  void PlayFlash();

  Closure<void()> m_CallBack;
};

// A feature that is still closed, and when it opens. A tap closes it.
class clsFuncSoonOpenView : public clsCompBaseUI {
  GAME_CLASS(clsFuncSoonOpenView, clsCompBaseUI)

 public:
  void OnCreate(const FuncOpenRow& row, Closure<void()> CallBack);
};

// When stamina comes back. A tap closes it.
class clsStrengthTip : public clsCompBaseUI {
  GAME_CLASS(clsStrengthTip, clsCompBaseUI)

 public:
  void OnCreate(Vec2 place, Closure<void()> CallBack);
};

// Covers the screen while a payment is on its way.
class clsRechargeWaitView : public clsCompBaseUI {
  GAME_CLASS(clsRechargeWaitView, clsCompBaseUI)

 public:
  void OnCreate(Closure<void()> CallBack);
};

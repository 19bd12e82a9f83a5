#pragma once

#include <string_view>

#include "world/component/baseComp.h"

// What the bar over a head and the bar of a boss have in common.
class HpBar : public clsBaseComp {
 public:
  using clsBaseComp::clsBaseComp;

  virtual void SetVisible(bool /*on*/) {}
  virtual void ShowPrepareProgress(double /*ms*/, std::string_view /*SpellName*/,
                                   bool /*IsCanNotInterrupt*/) {}
  virtual void HidePrepareProgress() {}
  virtual void OnFaintCountDown(double /*ms*/) {}  // only shows it: the state keeps the time
};

#pragma once

#include <string_view>

#include "base/module.h"
#include "world/component/baseComp.h"

// What stands in the slots HpStrandComp and BossHpStrandComp derives from this:
//   class clsHpStrandComp : public Comp<CompType::HpStrandComp, clsSceneObj, HpBar>
class HpBar : public clsBaseComp {
 public:
  using clsBaseComp::clsBaseComp;

  virtual void SetVisible(bool /*on*/) {}
  virtual void ShowPrepareProgress(double /*ms*/, std::string_view /*SpellName*/,
                                   bool /*IsCanNotInterrupt*/) {}
  virtual void HidePrepareProgress() {}
  virtual void OnFaintCountDown(double /*ms*/) {}  // only shows it: the state keeps the time
};

// Gives an NPC the components that show over its head. By itself it gives none.
class OverheadService : public Module {
 public:
  virtual void AddNpcTitle(clsSceneObj& /*npc*/, bool /*isBare*/) {}  // bare: no name, no marks
  virtual void AddHpStrand(clsSceneObj& /*npc*/) {}
};

OverheadService& overhead();

#pragma once

#include <map>
#include <memory>

#include "base/keyedTimers.h"
#include "base/module.h"
#include "screen/widget/compBaseUI.h"

// The stages that the server has listed, with their stars, and the button that starts one. It opens
// on the stage whose id it is given, else on the first that is yet to be cleared.
class clsStageView : public clsCompBaseUI {
  GAME_CLASS(clsStageView, clsCompBaseUI)

 public:
  void OnCreate(const Args& params) override;
  void OnDestroy() override;

 private:
  void ListStages();
  void Choose(int StageId);
  void Start() const;

  std::map<int, std::unique_ptr<clsCompBaseUI>> m_Items;  // by stage id
  int m_StageId = 0;
};

// Opens that view when the hero walks into a portal of the main city.
class CityGate : public Module {
 public:
  CityGate();

 private:
  void Watch();

  KeyedTimers m_Timers;
  bool m_WasOutside = false;
};

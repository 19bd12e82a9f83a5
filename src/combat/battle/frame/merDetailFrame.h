#pragma once

#include <string>

#include "core/closure.h"
#include "host/gui/list.h"
#include "screen/widget/comp2D.h"

// The attributes of the character that the hero uses, a row for each group of PLAYER_DETAIL.
class clsMerDetailFrame : public clsComp2D {
  GAME_CLASS(clsMerDetailFrame, clsComp2D)

 public:
  void OnCreate(Closure<void()> CallBack);  // for a tap beside the list
  void RefreshPanel();

 private:
  void CreateDetailPanel(const std::string& NameStr, const std::string& ValueStr);

  Ref<List> m_List;
};

#pragma once
#include "screen/scene/sceneMgr.h"
#include "base/const.h"
class clsLoadingView : public clsLoading {
  GAME_CLASS(clsLoadingView, clsLoading)
 public:
  void OnCreate(const Args& params, bool) {
    clsLoading::OnCreate();
    m_Params.assign(params.begin(), params.end());
    CreateTimer("loading", Const::FPS_TIME, true, [this] {
      if (!m_Shown) { m_Shown = true; sceneMgr().GetCurScene()->OnShow(Args(m_Params)); return; }
      sceneMgr().GetCurScene()->HideLoading();
    });
  }
 private:
  std::vector<Value> m_Params;
  bool m_Shown = false;
};

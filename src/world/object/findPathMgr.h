#pragma once

#include "base/module.h"
#include "core/closure.h"
#include "core/vec.h"

class clsSceneObj;

// Walks somebody to a place and says when it is there, while the HUD shows its auto-move marker. A
// new request takes the place of the last one's callback.
class clsFindPathMgr : public Module {
 public:
  using Arrived = Closure<void()>;

  // Without a MoveObj the hero walks. CutPixel is near enough. OnCancel is called if the walk is
  // broken off or there is no way.
  void Move2TargetPos(clsSceneObj* MoveObj, const Vec3& TargetPos, Arrived CallBack,
                      double CutPixel, const Closure<void()>& OnCancel = {});
  // To where the target stands now.
  void Move2Target(clsSceneObj* MoveObj, const clsSceneObj* TargetObj, Arrived CallBack,
                   double CutPixel);

  void ClearData() override;

 private:
  void StartMove(clsSceneObj& mover, const Vec3& TargetPos, double CutPixel,
                 const Closure<void()>& OnCancel);
  void OnMoveFinish();
  void OnMoveCancel(const Closure<void()>& OnCancel = {});

  Arrived m_CallBack;
};

clsFindPathMgr& FindPathMgr();

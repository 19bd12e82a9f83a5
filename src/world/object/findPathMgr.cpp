/*
 * Sends an object to a place through its own MoveToPos and keeps the caller's callback until it
 * arrives. Every request goes through Move2TargetPos, which either finishes at once or starts a
 * walk whose closures lead back to OnMoveFinish or OnMoveCancel. Both of these hide the marker
 * that StartMove shows.
 */
#include "world/object/findPathMgr.h"

#include "base/client.h"
#include "screen/view/sceneUnitMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

clsFindPathMgr& FindPathMgr() { return Client::Current().Get<clsFindPathMgr>(); }

void clsFindPathMgr::Move2TargetPos(clsSceneObj* MoveObj, const Vec3& TargetPos, Arrived CallBack,
                                    double CutPixel, const Closure<void()>& OnCancel) {
  clsSceneObj* const mover = MoveObj ? MoveObj : BoundHero();
  if (!mover) return;
  // Stored before the distance test, as OnMoveFinish takes it from the member even when no walk is
  // needed.
  m_CallBack = std::move(CallBack);
  if (GroundDistance(mover->GetPosition(), TargetPos) <= CutPixel) {
    mover->CancelMoveTo();  // it may be on its way elsewhere
    return OnMoveFinish();
  }
  StartMove(*mover, TargetPos, CutPixel, OnCancel);
}

void clsFindPathMgr::Move2Target(clsSceneObj* MoveObj, const clsSceneObj* TargetObj,
                                 Arrived CallBack, double CutPixel) {
  if (TargetObj) Move2TargetPos(MoveObj, TargetObj->GetPosition(), std::move(CallBack), CutPixel);
}

void clsFindPathMgr::ClearData() {
  m_CallBack = nullptr;
  OnMoveCancel();
}

void clsFindPathMgr::StartMove(clsSceneObj& mover, const Vec3& TargetPos, double CutPixel,
                               const Closure<void()>& OnCancel) {
  // OnCancel is copied into both closures, since the reference may not outlive this call.
  mover.MoveToPos(TargetPos, {.CallBack = [this] { OnMoveFinish(); },
                              .CutPixel = CutPixel,
                              .CancelCallback = [=, this] { OnMoveCancel(OnCancel); },
                              .FailedCallback = [=, this] { OnMoveCancel(OnCancel); }});
  SceneUnitMgr().ShowAutoMoveUnit(mover.IsWalking());  // after the last walk has hidden it
}

void clsFindPathMgr::OnMoveFinish() {
  SceneUnitMgr().ShowAutoMoveUnit(false);  // first: the callback may set out again
  // Emptied before the call, so a request made inside the callback keeps the one it stores.
  if (const Arrived callback = std::exchange(m_CallBack, nullptr)) callback();
}

// Leaves m_CallBack alone: starting a walk can cancel the last one, when the new callback is
// already stored.
void clsFindPathMgr::OnMoveCancel(const Closure<void()>& OnCancel) {
  SceneUnitMgr().ShowAutoMoveUnit(false);
  if (OnCancel) OnCancel();
}

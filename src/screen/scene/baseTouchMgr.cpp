#include "screen/scene/baseTouchMgr.h"

#include "base/const.h"
#include "base/global.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/comp2DJoystick.h"

void clsBaseTouchMgr::OnCreate(clsBase3DScene& CurScene) {
  clsCoreObj::OnCreate(Value());
  m_CurScene = &CurScene;
}

void clsBaseTouchMgr::InitEvent() {
  const Ref<Node> layer = m_CurScene->GetUiLayer("TOUCH"_n);
  layer->Enable({UiEvent::OnLButtonDown, UiEvent::OnMouseMove, UiEvent::OnLButtonUp});
  layer->On(UiEvent::OnLButtonDown,
            IfAlive(this, [this](const Touch& touch) { return OnTouchDown(touch); }));
  layer->On(UiEvent::OnMouseMove,
            IfAlive(this, [this](const Touch& touch) { return OnTouchMove(touch); }));
  layer->On(UiEvent::OnLButtonUp,
            IfAlive(this, [this](const Touch& touch) { return OnTouchUp(touch); }));
}

void clsBaseTouchMgr::CancelCurTouch() {
  if (const Ref<clsComp2DJoystick> joystick = m_CurScene->GetJoystick()) joystick->Cancel();
}

std::optional<Vec2> clsBaseTouchMgr::GetSlideStart(const Touch& touch) const {
  if (!m_Slide || m_Slide->touch != touch.id) return {};
  return m_Slide->start;
}

bool clsBaseTouchMgr::OnTouchDown(const Touch& touch) {
  if (!m_Slide) m_Slide = {touch.id, {touch.x, touch.y}};
  return false;
}

bool clsBaseTouchMgr::OnTouchMove(const Touch& touch) {
  constexpr double kDragPixels = 50;
  if (!m_Slide || m_Slide->touch != touch.id) return false;
  const Vec2 now{touch.x, touch.y};
  if (math::distance2(now, m_Slide->start) > kDragPixels) m_Slide->isDrag = true;
  if (!m_Slide->isDrag) return false;
  const bool isRight = m_Slide->start.x >= Const().REAL_SCREEN_W_2;
  DispatchEvent(isRight ? "slide_r"_n : "slide_l"_n, {touch.prevX, touch.prevY, now.x, now.y});
  return true;
}

bool clsBaseTouchMgr::OnTouchUp(const Touch& touch) {
  if (!m_Slide || m_Slide->touch != touch.id) return false;
  m_Slide.reset();
  if (global().NeedGMView) m_CurScene->CheckShowGM(touch.x, touch.y);
  return true;
}

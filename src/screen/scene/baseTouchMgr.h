#pragma once

#include "host/gui/node.h"
#include "screen/scene/sceneObj.h"

class clsBase3DScene;

// The touch input of a 3-D scene, from its showing to its hiding. By itself it knows only drags
// over the scene, which turn the camera: it raises "slide_r" or "slide_l", after the half of the
// screen where the finger came down, with the previous and the present point as P1 and P2.
class clsBaseTouchMgr : public clsCoreObj {
  GAME_CLASS(clsBaseTouchMgr, clsCoreObj)
  GAME_EVENT(slide_r)
  GAME_EVENT(slide_l)

 public:
  using clsCoreObj::OnCreate;
  virtual void OnCreate(clsBase3DScene& CurScene);
  virtual void InitEvent();  // takes over the layer TOUCH
  virtual void BindHero(const Ref<clsBaseSceneObj>& /*HeroObj*/) {}
  virtual void OnUpdate() {}
  virtual void CancelCurTouch();
  virtual void AutoFightBtn() {}  // as if the player had tapped it

  // What the player holds now.
  virtual bool IsJoystickMove() const { return false; }
  virtual bool GetBaseSkillKeyDown() const { return false; }
  virtual bool GetAKeyDown() const { return false; }
  virtual bool GetBKeyDown() const { return false; }
  virtual bool GetParryKeyDown() const { return false; }

  virtual void EnableTouch(bool on) { m_EnableTouch = on; }
  bool IsEnableTouch() const { return m_EnableTouch; }

 protected:
  virtual bool OnTouchDown(const Touch& touch);
  virtual bool OnTouchMove(const Touch& touch);
  virtual bool OnTouchUp(const Touch& touch);

  bool IsSliding() const { return m_Slide.has_value(); }
  bool IsDragging() const { return m_Slide && m_Slide->isDrag; }
  std::optional<Vec2> GetSlideStart(const Touch& touch) const;  // none unless that finger slides

  Ref<clsBase3DScene> m_CurScene;

 private:
  // A finger on the scene. It drags once it has moved away from its start.
  struct Slide {
    int touch;
    Vec2 start;
    bool isDrag = false;
  };
  std::optional<Slide> m_Slide;
  bool m_EnableTouch = true;
};

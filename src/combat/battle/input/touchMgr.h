#pragma once

#include "base/client.h"
#include "screen/scene/base3DScene.h"
#include "world/object/moveTouchMgr.h"

// The player's input in any 3-D scene: the joystick, the keys W, A, S and D, Enter for the chat, V
// to look ahead, and taps on those who stand there.
class clsTouchMgr : public clsMoveTouchMgr {
  GAME_CLASS(clsTouchMgr, clsMoveTouchMgr)

 public:
  void InitEvent() override;
  void OnUpdate() override;
  void CancelCurTouch() override;

  void SetVisible(bool bVisible);  // the HUD and the joystick

  // The last slide went far enough to choose another target.
  bool IsSuccessChangeLockEnemy() const { return m_bSuccessChangeLockEnemy; }

 protected:
  // Nobody walks by key where the scene has hidden the stick.
  virtual bool AreKeysBarred() const;
  std::optional<double> GetJoystickDirection() const override;
  bool OnTouchDown(const Touch& touch) override;
  bool OnTouchUp(const Touch& touch) override;
  bool TakesInput() const { return IsEnableTouch() && m_CurScene->GetHero(); }
  // While the scene is shown, and nobody who came first has the key.
  void OnKey(int key, Closure<void(bool isDown)> act);

  bool m_bSuccessChangeLockEnemy = false;

 private:
  void ToggleChat();
  void Pick(Vec2 place);
};

// Gives every 3-D scene its touch manager.
class TouchMgrKinds : public Module {
 public:
  TouchMgrKinds();
};

#pragma once

#include <optional>

#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// The stick that moves the hero. A finger that comes down near it takes it; one that comes down
// farther off, or moves away, pulls the whole stick along until it is lifted.
class clsComp2DJoystick : public clsComp2D {
  GAME_CLASS(clsComp2DJoystick, clsComp2D)

 public:
  void OnCreate(const Ref<Node>& Parent = {});

  // How far the knob is from the centre, 0 to 90. The direction holds only while this is not 0.
  double GetDirRadius() const { return m_DirRadius; }
  double GetAngleSin() const { return m_Dir.x / m_DirRadius; }  // to the right
  double GetAngleCos() const { return m_Dir.y / m_DirRadius; }  // downwards

  void Cancel();  // the stick is let go
  static bool IsEnableTouch();

 private:
  bool OnPress(const Touch& touch);
  bool OnMove(const Touch& touch);
  bool OnRelease(const Touch& touch);

  void LetGo();
  Vec2 ToParent(const Touch& touch) const;
  void MoveKnob(Vec2 offset);
  void MoveBase(Vec2 way);

  Ref<Sprite> m_Knob;
  Ref<Sprite> m_Marker;  // of the direction
  std::optional<int> m_Touch;
  std::optional<int> m_Cancelled;  // its release is still to come
  std::optional<Vec2> m_Home;      // once the stick has been pulled away from it
  Vec2 m_Dir;
  double m_DirRadius = 0;
};

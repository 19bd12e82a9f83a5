#pragma once

#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// Where a radial progress begins, and how it grows: LEFT against the clock, RIGHT with it.
enum class CIRCLE_DIR { TOP_LEFT = 1, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT };

// A picture of which a sector shows, as large as the value is of the maximum: a cooldown over a
// button.
class clsCircleProgress : public clsComp2D {
  GAME_CLASS(clsCircleProgress, clsComp2D)

 public:
  void OnCreate(Name ResName, double Radius, CIRCLE_DIR Direction);

  void SetMaxValue(double Value) { m_MaxValue = Value; }
  double GetMaxValue() const { return m_MaxValue; }  // 0 until it is set
  void SetValue(double Val);                         // shows once there is a maximum
  double GetValue() const { return m_Value; }
  void SetPercent(double Percent);
  double GetPercent() const { return m_Percent; }

  void SetRadius(double Radius);
  void SetRenderFlag(DrawFlag Flag) { m_Picture->SetDrawFlag(Flag); }

 private:
  void ReDraw();

  Ref<DrawNode> m_Sector;
  Ref<Sprite> m_Picture;
  double m_MaxValue = 0;
  double m_Value = 0;
  double m_Percent = 0;
  double m_DrawRadius = 0;
  double m_StartAngle = 0;
  int m_Sense = 1;
};

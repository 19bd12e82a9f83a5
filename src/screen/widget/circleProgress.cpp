/*
 * Shows a picture through a clip whose stencil is a fan of triangles. OnCreate builds the nodes
 * and settles start angle and sense before SetRadius draws for the first time; after that each
 * change of radius or percent clears the fan and draws it anew.
 */
#include "screen/widget/circleProgress.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/client.h"
#include "base/const.h"
#include "screen/widget/resMgr.h"

void clsCircleProgress::OnCreate(Name ResName, double Radius, CIRCLE_DIR Direction) {
  const Hold<ClipNode> clip = host().gui.CreateClipNode();
  const Hold<DrawNode> sector = resMgr().CreateDraw();
  const Hold<Sprite> picture = resMgr().CreateSprite(ResName);
  clip->SetStencil(sector);
  clip->AddChild(picture);
  picture->SetDrawFlag(DrawFlag::Normal);
  clsComp2D::OnCreate(clip);
  m_Sector = sector;
  m_Picture = picture;

  const bool isTop = Direction == CIRCLE_DIR::TOP_LEFT || Direction == CIRCLE_DIR::TOP_RIGHT;
  const bool isRight = Direction == CIRCLE_DIR::TOP_RIGHT || Direction == CIRCLE_DIR::BOTTOM_RIGHT;
  // pointAt takes x from the sine and y from the cosine, with y downwards: -PI is the top, 0 the
  // bottom.
  m_StartAngle = isTop ? -Const::PI : 0;
  m_Sense = isRight ? -1 : 1;
  SetRadius(Radius);
}

void clsCircleProgress::SetRadius(double Radius) {
  // The middle of a quarter turn's chord lies at 1/sqrt(2) of the corner distance, so this factor
  // puts it exactly on the circle.
  m_DrawRadius = Radius * std::numbers::sqrt2;
  m_Picture->SetSize(2 * Radius, 2 * Radius);
  ReDraw();
}

void clsCircleProgress::SetValue(double Val) {
  m_Value = Val;
  // Without a maximum the value is only stored, which also avoids dividing by 0.
  if (m_MaxValue > 0) SetPercent(Val * 100 / m_MaxValue);
}

void clsCircleProgress::SetPercent(double Percent) {
  m_Percent = std::clamp(Percent, 0.0, 100.0);
  ReDraw();
}

// Triangles of at most a quarter turn: with corners this far out they cover the whole circle.
void clsCircleProgress::ReDraw() {
  m_Sector->Clear();
  const auto pointAt = [&](double percent) {
    const double angle = m_StartAngle + m_Sense * Const::PIPI * percent / 100;
    return Vec2{m_DrawRadius * std::sin(angle), m_DrawRadius * std::cos(angle)};
  };
  // 60 percent gives the pieces 0-25, 25-50 and 50-60; 0 percent gives none.
  for (double from = 0; from < m_Percent; from += 25) {
    Vec2 first = pointAt(std::min(from + 25, m_Percent)), second = pointAt(from);
    if (m_Sense < 0) std::swap(first, second);  // all are wound the same way
    m_Sector->FillTriangle({}, first, second, 0xFFFFFF);
  }
}

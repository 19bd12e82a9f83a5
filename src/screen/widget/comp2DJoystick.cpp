/*
 * Turns touches into a knob offset and a direction. OnPress takes a touch by its id, OnMove
 * follows only that one, and OnRelease or Cancel ends it through LetGo, which centres the knob and
 * brings the stick home. MoveKnob sets what the getters report; MoveBase pulls the whole stick and
 * remembers where it came from. Places are compared in the parent's coordinates, since the widget
 * itself moves.
 */
#include "screen/widget/comp2DJoystick.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr double kTravel = 90;  // of the knob
constexpr double kDeadZone = 5;
constexpr double kBaseHalf = 100;
constexpr double kTouchSize = 500;
constexpr double kPressTopCut = 102;            // the upper edge takes no presses
constexpr double kFollowFrom = kBaseHalf + 10;  // the stick follows a finger farther away
constexpr double kMarkerDistance = 80;

double Length(Vec2 v) { return std::hypot(v.x, v.y); }

}  // namespace

void clsComp2DJoystick::OnCreate(const Ref<Node>& Parent) {
  clsComp2D::OnCreate(Parent);
  const Ref<Node>& area = GetUiParent();
  area->SetSize(kTouchSize, kTouchSize);
  area->Enable({UiEvent::OnLButtonDown, UiEvent::OnMouseMove});
  const auto handle = [&](UiEvent event, bool (clsComp2DJoystick::*handler)(const Touch&)) {
    // The handler uses this, so it is tied to the widget's life.
    area->On(event, IfAlive(this, [this, handler](const Touch& touch) {
               return (this->*handler)(touch);
             }));
  };
  handle(UiEvent::OnLButtonDown, &clsComp2DJoystick::OnPress);
  handle(UiEvent::OnMouseMove, &clsComp2DJoystick::OnMove);
  handle(UiEvent::OnLButtonUp, &clsComp2DJoystick::OnRelease);

  const Hold<Sprite> base = resMgr().CreateSprite("战斗摇杆_背景");
  const Hold<Sprite> knob = resMgr().CreateSprite("战斗摇杆_点");
  const Hold<Sprite> marker = resMgr().CreateSprite("战斗摇杆_边");
  base->SetSize(2 * kBaseHalf, 2 * kBaseHalf);
  marker->SetVisible(false);
  for (const Hold<Sprite>& sprite : {base, knob, marker}) AddChild(sprite);
  m_Knob = knob;
  m_Marker = marker;
}

bool clsComp2DJoystick::IsEnableTouch() {
  const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
  return !scene || scene->IsEnableTouch();
}

void clsComp2DJoystick::Cancel() {
  // Without a held touch an earlier note stays, so cancelling twice does not lose it.
  if (m_Touch) m_Cancelled = m_Touch;
  LetGo();
}

void clsComp2DJoystick::LetGo() {
  m_Touch.reset();
  MoveKnob({});
  if (m_Home) SetPosition(m_Home->x, m_Home->y);
}

bool clsComp2DJoystick::OnPress(const Touch& touch) {
  if (!IsEnableTouch()) return false;
  const Vec2 place = ToParent(touch);
  // Measured from home, even if the stick is still pulled away by another touch.
  const Vec2 fromHome = place - m_Home.value_or(GetPosition());
  constexpr double kHalf = kTouchSize / 2;
  // Vertically this leaves -148 to 250 around home.
  const bool isNear =
      std::abs(fromHome.x) < kHalf && fromHome.y > kPressTopCut - kHalf && fromHome.y < kHalf;
  if (!isNear) return false;

  // Brings the stick home first, so that fromHome is also the offset from where it now stands.
  LetGo();
  m_Touch = touch.id;
  // The id belongs to a new press now, so its release is no longer one to pass over.
  if (m_Cancelled == touch.id) m_Cancelled.reset();
  // Within 100 the knob goes to the finger; farther off the base moves there and the knob stays
  // centred.
  if (Length(fromHome) <= kBaseHalf) {
    MoveKnob(fromHome);
  } else {
    MoveBase(fromHome);
  }
  return true;
}

bool clsComp2DJoystick::OnMove(const Touch& touch) {
  if (!IsEnableTouch() || m_Touch != touch.id) return false;
  const Vec2 offset = ToParent(touch) - GetPosition();
  const double distance = Length(offset);
  MoveKnob(offset);
  // A finger 150 away moves the base by 40, which leaves the finger 110 from it. The distance is
  // at least 110 here, so the division holds.
  if (distance >= kFollowFrom) MoveBase(offset * ((distance - kFollowFrom) / distance));
  return true;
}

bool clsComp2DJoystick::OnRelease(const Touch& touch) {
  if (m_Touch != touch.id) {
    // The end of a cancelled touch is expected and needs no log.
    if (std::exchange(m_Cancelled, {}) == touch.id) return false;
    std::string line = "the joystick does not hold the touch that ends";
    for (const std::string& call : CallStack().Names()) line += "\n  " + call;
    host().app.Log(line);
    return false;
  }
  // Also while touches are off: the hero must not run on.
  LetGo();
  return IsEnableTouch();
}

Vec2 clsComp2DJoystick::ToParent(const Touch& touch) const {
  return GetParent()->FromDevice({touch.x, touch.y});
}

void clsComp2DJoystick::MoveKnob(Vec2 offset) {
  const double distance = Length(offset);
  m_DirRadius = distance < kDeadZone ? 0 : std::min(distance, kTravel);
  // An offset of (120, 160) is 200 long and is cut to 90, giving (54, 72). In the dead zone the
  // radius is 0 and nothing is divided.
  m_Dir = m_DirRadius > 0 ? offset * (m_DirRadius / distance) : Vec2();
  m_Knob->SetPosition(m_Dir.x, m_Dir.y);

  const double angle = std::atan2(m_Dir.y, m_Dir.x);
  m_Marker->SetRotation(angle * 180 / Const::PI);
  m_Marker->SetPosition(kMarkerDistance * std::cos(angle), kMarkerDistance * std::sin(angle));
}

void clsComp2DJoystick::MoveBase(Vec2 way) {
  // Only the first pull sets it; later the position is already a pulled one.
  if (!m_Home) m_Home = GetPosition();
  const Vec2 place = GetPosition() + way;
  // Near the limits the base may stop short of the finger.
  SetPosition(std::clamp(place.x, 100.0, 1180.0), std::clamp(place.y, 100.0, 620.0));
}

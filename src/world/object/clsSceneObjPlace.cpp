// Where a scene object stands and looks, and the orders to walk.

#include <cmath>

#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "core/math.h"
#include "core/text.h"
#include "link/wire.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "world/component/moveComp.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

// Only works out where a step may end and leaves the object where it is. A hero is first pushed
// out of other bodies. A free goal is then taken if the way to it is free, and a blocked one is
// turned into a slide along the wall. The height of the result is that of the request in every
// case.
Vec3 clsSceneObj::FixPosition(const Vec3& to, StepCheck check) {
  constexpr double kUsualSpeed = 10;
  const Vec3 stay{m_Position.x, to.y, m_Position.z};
  Vec3 goal = to;
  if (check.CheckCollision && IsHero()) goal = PushedOut(to, check.NoCollisionFix);

  if (!host().world.Blocked(goal.x, goal.z)) {
    // A start with x or z at 0 or below is not checked, so such an object may go straight to any
    // free goal.
    const bool checksWay = check.CheckPath && stay.x > 0 && stay.z > 0;
    return checksWay && !IsWayFree(stay, goal) ? stay : goal;
  }
  // The speed limits how far the slide goes. An object that has none gets the usual 10 as its
  // limit.
  const std::optional<Vec3> slid =
      SlideAlongWall(stay, goal, GetCurSpeed() > 0 ? GetCurSpeed() : kUsualSpeed);
  // The event carries the blocked goal, not the place the hero slides to. It is built only if
  // somebody listens.
  if (slid && m_CurScene && IsHero() && m_CurScene->HasSubscriber("ObjBlock"_n)) {
    m_CurScene->DispatchEvent("ObjBlock"_n, {Table{{"X", goal.x}, {"Z", goal.z}}});
  }
  return slid.value_or(stay);
}

Vec3 clsSceneObj::PushedOut(const Vec3& to, bool NoCollisionFix) const {
  constexpr double kBodyWidth = 64;
  if (!m_CurScene) return to;
  const std::optional<Vec3> pushed = m_CurScene->GetForceField()->Resolve(
      GetEntity(), m_Position, to, kBodyWidth, GetBodyBlock(), NoCollisionFix);
  // Only x and z of the push count, so the field can't lift or sink the object. With no result the
  // request stands.
  return pushed ? Vec3{pushed->x, to.y, pushed->z} : to;
}

double clsSceneObj::UpdateLandY(double X, double Z) {
  // Where the world knows no height, the last known one stays in force.
  m_LandY = host().world.LandHeight(X, Z).value_or(m_LandY);
  return m_LandY;
}

// The height is settled first, then the model follows, then others are told. OnMoved runs even for
// an object outside the world, but the reports below it do not.
void clsSceneObj::SetPosition(const Vec3& position, bool OnGround, bool IsSync) {
  Vec3 next = position;
  // The land is asked only when x or z changes. A move straight up or down keeps the given height
  // even with OnGround.
  if (OnGround && (next.x != m_Position.x || next.z != m_Position.z)) {
    next.y = UpdateLandY(next.x, next.z);
  } else {
    WarnIfBuried(next);
  }
  // Added after the check for buried objects, so an object that is meant to be underground causes
  // no warning.
  next.y += burrow.GetVerticalOffset();
  m_Position = next;
  if (Model* const model = body.Get()) model->SetPosition(next);
  OnMoved();
  if (!IsInWorld()) return;
  ReportPosition(IsSync);
  // In this state the facing depends on where the object stands, so each move has to work it out
  // anew.
  if (motion.InFightFollowState) SetRotation(m_Rotation);
}

void clsSceneObj::WarnIfBuried(const Vec3& position) const {
  constexpr double kTooDeep = 100;
  // m_LandY may belong to another spot, so it serves only as a cheap first test. With m_LandY 300,
  // a y of 150 fails here, but if the land at that spot is at 180 the second test lets it pass.
  if (position.y >= m_LandY - kTooDeep) return;
  // A picked item flies to the hero, through what lies between.
  if (m_Kind == ObjKind::Trigger || m_Kind == ObjKind::Item) return;
  const std::optional<double> ground = host().world.LandHeight(position.x, position.z);
  if (!ground || position.y >= *ground - kTooDeep) return;
  if (host().app.GetPlatform() != Platform::Desktop) return;
  host().app.Log(text::Format(
      "below the ground: %s in %s at %d, %d, %d, ground at %d",
      {GetByName("Name"_n).ToText(), GetCurState(), position.x, position.y, position.z, *ground}));
}

void clsSceneObj::ReportPosition(bool IsSync) {
  const Vec2 now{m_Position.x, m_Position.z};
  // The record's Y is the world's z, as is the y of the Vec2 above.
  if (clsUserData* const record = IsHero() ? UserMgr().Hero() : nullptr) {
    record->SetX(now.x);
    record->SetY(now.y);
  }
  if (HasHeroUid()) {
    host().audio.SetListener(m_Position);
    host().render.heroPosition = m_Position;
  }
  if (!IsSync || global().IsLocalMode) return;
  for_caller().Send("s_sync_pos"_n,
                    {GetUid(), wire::Milli(now.x), wire::Milli(now.y), wire::Facing(m_Rotation.y),
                     m_CurScene ? m_CurScene->GetId().Int() : 0});
}

void clsSceneObj::SetRotation(Vec3 rotation) {
  const clsBase3DScene* const aimsIn = GetFollowCamera() && IsHero() ? GetCurScene() : nullptr;
  // While the camera leads the hero, only the camera's own direction is accepted and other turns
  // are dropped.
  if (aimsIn && rotation.y != aimsIn->GetCameraRadian()) return;
  if (!motion.InFightFollowState) {
    const bool isSameTilt = rotation.x == m_Rotation.x && rotation.z == m_Rotation.z;
    // Turns of up to 0.001 radians are skipped unless the tilt changes too.
    if (isSameTilt && std::abs(rotation.y - m_Rotation.y) <= 0.001) return;
  } else if (!motion.m_NotChangeFaceInMove) {
    // The requested direction gives way to the line towards the target. Without a target it is
    // kept.
    if (const clsSceneObj* const target = GetFollowTarget()) {
      rotation.y = math::Point2Rotation(m_Position, target->m_Position) + Const::PI;
    }
  }
  m_Rotation = rotation;
  if (Model* const model = body.Get()) model->SetRotation(rotation);
}

// ---- Walking

void clsSceneObj::MoveToPos(const Vec3& target, WalkOrder order) {
  auto* const move = GetCompObj<clsMoveComp>();
  if (!move || m_IsDestroyed) return;
  // A runner told to run again keeps its present speed. Every other order sets the speed afresh.
  if (!motion.m_IsRun || !order.IsRun) {
    motion.m_IsRun = order.IsRun;
    SetCurSpeed(GetMoveSpeed(order.IsRun));
  }
  move->MoveToPos(target, std::move(order));
}

void clsSceneObj::CancelMoveTo() {
  if (auto* const move = GetCompObj<clsMoveComp>()) move->CancelMoveTo();
}

bool clsSceneObj::IsMove() const {
  const auto* const move = GetCompObj<clsMoveComp>();
  return move && move->IsMove();
}

bool clsSceneObj::IsWalking() const {
  const auto* const move = GetCompObj<clsMoveComp>();
  return move && move->IsWalking();
}

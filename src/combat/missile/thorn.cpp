/*
 * Runs a grapple line from the throw to its end. Throw sets the start at the thrower's hand and
 * lets Aim fix, once, what the line will catch. From then on OnUpdate drives it frame by frame: a
 * wind-up, the flight of the tip, and after a catch either holding or pulling, as the thrower's
 * state says. A line that catches nothing flies out, comes back and puts its thrower into
 * ThornEnd. The steps share m_IntersectPoint, which is refreshed before they run, and the flags
 * m_bIntersect and m_bArrivedEnd.
 */
#include "combat/missile/thorn.h"

#include "base/client.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/fighter/sight.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missileMotion.h"
#include "combat/sync/syncCmdComp.h"
#include "core/math.h"
#include "world/component/moveComp.h"
#include "world/model/objEffects.h"
#include "world/object/ground.h"

namespace {

constexpr Vec3 kThornHand{0, 80, 0};  // from the thrower's feet

// Without a sight to aim by: from his hand at whom he strikes, else straight ahead.
Vec3 WayToEnemy(const clsBaseFighter& thrower) {
  const clsSceneObj* const enemy = thrower.targets.GetAimedEnemy();
  const Vec3 hand = thrower.GetPosition() + kThornHand;
  return math::normalize(
      (enemy ? enemy->sockets.GetCenterPoint() : thrower.PointAhead(1) + kThornHand) - hand);
}

struct ThornConst {
  static const OneRow<ThornConst> kTable;
  void Read(RowReader& in) {
    in.Field("荆棘发射距离"_n, range);
    in.Field("荆棘发射速度"_n, EmitSpeed);
    in.Field("荆棘飞行速度"_n, MoveSpeed);
    in.IgnoreRest();
  }

  double range = 0;
  double EmitSpeed = 0, MoveSpeed = 0;  // units a frame
};

const OneRow<ThornConst> ThornConst::kTable("setting/const_cfg", "Const");

}  // namespace

const RowTable<ThornRow> ThornRow::kTable("setting/thorns_cfg", "Content");

void ThornRow::Read(RowReader& in) { FIELDS(in, effect); }

// The start must be set before Aim, which measures the range from it.
void clsThorn::Throw(int ThornId, clsBaseFighter& thrower) {
  m_Config = ThornRow::kTable.Find(ThornId);
  if (!m_Config) Fail("没找到荆棘Id=" + std::to_string(ThornId) + "的配置信息");
  SetUid(shots().GenThornUid());
  SetFighter(&thrower);
  m_Thrower = &thrower;
  m_CurScene = BattleOf(thrower);
  m_Position = m_StartPos = thrower.GetPosition() + kThornHand;
  Aim();
}

// Looks for the terrain first and then for enemies on the way to it, so a fighter behind a wall is
// not caught.
void clsThorn::Aim() {
  constexpr double kFar = 1e8;
  const double range = ThornConst::kTable->range;
  const Sight sight(*m_Thrower);
  const bool aims = m_Thrower->IsRanged();
  const Vec3 eye = aims ? sight.from : m_StartPos;
  const Vec3 forward = aims ? sight.forward : WayToEnemy(*m_Thrower);
  // The ray goes far beyond the range because it starts at the eye, while the range counts from
  // the hand. The point is measured against the range afterwards.
  const std::optional<SceneHit> seen = host().world.FullTest(eye, eye + forward * kFar);
  m_bIntersect = seen && math::distance3(seen->point, m_StartPos) <= range;
  const Vec3 end = m_IntersectPoint = m_bIntersect ? seen->point : eye + forward * range;

  double nearest = kFar;
  roster().ForEach([&](clsBaseFighter& other) {
    if (!m_Thrower->IsEnemyOf(other, false)) return;  // it passes by one's own side
    const std::optional<Hit> hit = host().models.SegmentTest(eye, end, other.GetEntity());
    // Both sides are squares, taken from the hand and not from the eye, so the enemy nearest to
    // the hand wins.
    if (!hit || math::distance3Square(hit->point, m_StartPos) >= nearest) return;
    nearest = math::distance3Square(hit->point, m_StartPos);
    m_bIntersect = true;
    m_IntersectPoint = hit->point;
    m_IntersectBox = hit->struck;
    // Kept in the frame of the struck volume, so that GetIntersectPoint can follow the fighter as
    // he moves and turns.
    m_IntersectOffset = hit->struck->ToLocal(hit->point);
    m_Caught = &other;
  });
}

// A model that has gone back to the pool keeps its volumes, so the fighter is asked too.
Vec3 clsThorn::GetIntersectPoint() const {
  // If the fighter is gone, the point stays where OnUpdate last saw it.
  return m_Caught && m_IntersectBox ? m_IntersectBox->ToWorld(m_IntersectOffset) : m_IntersectPoint;
}

void clsThorn::UpdateStartPoint(const Vec3& start) {
  m_StartPos = start;
  // The tip is not moved here: the next update sends it on from where it is, and the new start is
  // where it would return to.
  m_bArrivedEnd = false;
}

void clsThorn::OnUpdate() {
  constexpr int kWindUpFrames = 15;
  // Counts before it compares, so calls 1 to 14 do nothing, and call 15 loads the effect and
  // already moves the tip.
  if (++m_CurFrame < kWindUpFrames) return;
  if (m_CurFrame == kWindUpFrames) Load();
  m_IntersectPoint = GetIntersectPoint();

  // Past this line the tip has arrived at something caught. A tip on its way out, or one that has
  // caught nothing, belongs to StepTip.
  if (!m_bArrivedEnd || !m_bIntersect) return StepTip();
  SetPosition(m_IntersectPoint);
  m_Thrower->GetState() == ActState::ThornPull ? Pull() : Hold();
}

void clsThorn::Load() {
  const auto [file, clip] = m_Config->effect;
  // A row without a file gives a line that works but is not seen; SetPosition allows for the
  // absent effect.
  if (file.Empty()) return;
  m_Effect = host().models.CreateEffect(Name("effect/" + file.Str()), clip);
  m_Thrower->GetEntity()->Attach(m_Effect);
  m_Effect->Play(true);
  SetPosition(m_StartPos);
}

void clsThorn::SetPosition(const Vec3& position) {
  m_Position = position;
  if (m_Effect) m_Effect->FirstUnit()->SetPosition(position);
}

// The last step lands exactly on the goal: from 100 away at speed 30 it leaves 70, 40, 10 and then
// arrives. The division is reached only when the way is longer than the step, so it is not by 0.
bool clsThorn::MoveTip(const Vec3& goal, double speed) {
  const double way = math::distance3(m_Position, goal);
  SetPosition(way <= speed ? goal : math::Lerp(m_Position, goal, speed / way));
  return way <= speed;
}

void clsThorn::StepTip() {
  const double speed = ThornConst::kTable->EmitSpeed;
  // OnUpdate sends an arrived tip here only if it has caught nothing, so this is the way back, at
  // double speed.
  if (m_bArrivedEnd) {
    if (MoveTip(m_StartPos, 2 * speed)) m_Thrower->CallState(ActState::ThornEnd, true);
    return;
  }
  m_bArrivedEnd = MoveTip(m_IntersectPoint, speed);
  if (!m_bArrivedEnd || !m_bIntersect) return;
  m_Thrower->SetThornState(THORN_STATE::EndEmit);
  TellCatch();
}

// The other players see a line reach out to him.
void clsThorn::TellCatch() const {
  constexpr int kSeenLine = 1191;
  clsSyncCmdComp* const sync = OutSyncOf(*m_Thrower);
  // Terrain leaves m_Caught empty, and then there is nobody to draw the line to.
  if (!sync || !m_Caught) return;
  sync->TellEffect(*m_Thrower, kSeenLine, {.SocketName = "center"_n, .Target = m_Caught});
}

// The line snaps when its thrower walks out of range.
void clsThorn::Hold() {
  const Vec3& feet = m_Thrower->GetPosition();
  m_Thrower->SetRotationY(math::Point2Rotation(m_IntersectPoint, feet));
  // Measured from the hand, as in Aim. The point moves with a caught fighter, so the line also
  // snaps when he is the one who walks away.
  if (math::distance3(feet + kThornHand, m_IntersectPoint) > ThornConst::kTable->range) {
    m_Thrower->CallState(ActState::ThornEnd, true);
  }
}

// To the point, before the body of whom it has caught, or up to a wall: behind that there may be no
// way back.
void clsThorn::Pull() {
  constexpr double kArm = 80;
  const double speed = ThornConst::kTable->MoveSpeed;
  const Vec3 from = m_Thrower->GetPosition();
  Vec3 goal = m_IntersectPoint;
  // The struck point may be high on the body; the thrower is drawn along at the height of the
  // other's feet.
  if (m_Caught) goal.y = m_Caught->GetPosition().y;
  const Vec3 step = missileMotion::UnitOr(goal - from, {}) * speed;
  const double before = m_Caught ? m_Caught->GetRadius() + kArm : 0;
  // With a speed of 20 and a radius of 40 he is there from 140 on: one step, plus the 120 that
  // keep him in front of the body.
  const bool isThere = math::distance3(from, goal) <= speed + before;
  const bool isBlocked = !IsWayFree(from, from + step * 2);  // a single step is within a cell
  auto& moves = *m_Thrower->GetCompObj<clsMoveComp>();
  // Must come before the state is set below: while it is not yet Moving, this is the first frame
  // of the pull, and the goal is told once instead of in each frame.
  if (m_Thrower->grapple.GetThornState() != THORN_STATE::Moving) moves.TellGoal(goal);
  if (!isThere && !isBlocked) m_Thrower->SetPosition(from + step, false);
  if (isThere && !m_Caught) m_Thrower->SetPosition(goal, false);
  // Replaces the goal told at the start by the place where he has really stopped, which differs
  // before a wall or a body.
  if (isThere || isBlocked) moves.TellGoal(m_Thrower->GetPosition());
  m_Thrower->SetThornState(isThere || isBlocked ? THORN_STATE::EndMove : THORN_STATE::Moving);
}

void clsThorn::Remove() { m_CurScene->GetThornMap().Destroy(*this); }

void clsThorn::OnDestroy() {
  if (m_Effect) m_Effect->Detach();
  clsBaseBullet::OnDestroy();
}

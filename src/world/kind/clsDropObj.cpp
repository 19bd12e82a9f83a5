/*
 * Flies an orb effect along bent legs, lets it lie and blink, and removes it when its time is up
 * or it has reached its owner. The current leg drives each update: while there is one, the orb
 * flies out or in, and without one it lies on the ground. The way out may pass through two check
 * points before the target. Calling the orb in replaces whatever leg it is on, so this works in
 * flight as well as on the ground.
 */
#include "world/kind/clsDropObj.h"

#include <algorithm>

#include "base/const.h"
#include "core/math.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "world/object/ground.h"

namespace {

// So far along the way, and `Height` beside it.
Vec3 CountPoint(const Vec3& StPos, const Vec3& EdPos, double Rate, double Height) {
  const Vec3 point = math::Lerp(StPos, EdPos, Rate);
  // Height is measured sideways, at a right angle to the way; a negative one lies on the other
  // side.
  return point + StepTowards(math::Point2Rotation(StPos, point) + Const::PI_2) * Height;
}

}  // namespace

void DropOrb(clsSceneObj& owner, const OrbDrop& drop) {
  clsBase3DScene* const scene = owner.GetCurScene();
  if (!scene) return;
  auto orb = std::make_unique<clsDropObj>(owner, drop);
  orb->OnCreate(Table{{"Owner", owner.GetUid()}, {"CurScene", scene}});
  scene->GetOtherObjMap().Add(std::move(orb));
}

int CallInOrbs(const clsSceneObj& owner) {
  int count = 0;
  if (!owner.GetCurScene()) return count;
  owner.GetCurScene()->GetOtherObjMap().Walk([&](clsBaseSceneObj& object) {
    auto* const orb = dynamic_cast<clsDropObj*>(&object);
    if (!orb || !orb->BelongsTo(owner)) return;
    orb->StartFlyIn();
    ++count;
  });
  return count;
}

// ---- Life

clsDropObj::clsDropObj(clsSceneObj& owner, const OrbDrop& drop)
    : clsSceneObj(ObjKind::Drop), m_Owner(&owner), m_Drop(drop) {}

void clsDropObj::OnCreate(const Value& Oci) {
  constexpr Vec3 kAboveOwner{0, 200, 0};
  clsSceneObj::OnCreate(Oci);
  m_OutGravity = host().time.Random(4, 9);
  m_InGravity = host().time.Random(9, 15);
  // Has to come before InitPath, which starts from the position of this effect.
  m_Orb = m_Owner->PlayEffect(m_Drop.EffectId,
                              {.IsLoop = true, .OtherPos = m_Owner->GetPosition() + kAboveOwner});
  InitPath();
  UserMgr().DispatchEvent("AddYangHun"_n, {m_Owner.Get()});
}

void clsDropObj::OnUpdate() {
  clsSceneObj::OnUpdate();
  if (!m_Leg) return Lie();
  m_IsFlyingIn ? FlyIn() : FlyOut();
}

void clsDropObj::OnDestroy() {
  // Keeps a second call from raising the event and detaching the effect again.
  if (IsDestroyed()) return;
  UserMgr().DispatchEvent("DelYangHun"_n, {m_Owner.Get()});
  m_Orb->Detach();
  clsSceneObj::OnDestroy();
}

void clsDropObj::Vanish() { GetCurScene()->GetOtherObjMap().Destroy(*this); }

// ---- Flight

void clsDropObj::InitPath() {
  constexpr double kNear = 500, kBend = -0.4;
  constexpr int kStraightPercent = 20;
  Time& dice = host().time;
  const Vec3 origin = m_Orb->GetPosition();
  const double distance = GroundDistance(origin, m_Drop.TargetPos);
  if (distance <= kNear || dice.Random(1, 100) < kStraightPercent) {
    return StartLeg(m_Drop.TargetPos, -m_OutGravity, m_Drop.Speed);
  }
  // Both check points lie 0.4 of the distance off the straight line, on the same side: 400 units
  // for a way of 1000.
  const auto beside = [&](int least, int most) {
    return CountPoint(origin, m_Drop.TargetPos, dice.Random(least, most) / 100.0, kBend * distance);
  };
  const Vec3 first = beside(10, 30);
  m_CheckPoints = {beside(40, 90), m_Drop.TargetPos};
  StartLeg(first, dice.Random(0, 1) == 0 ? m_OutGravity : -m_OutGravity, m_Drop.Speed);
}

void clsDropObj::StartLeg(const Vec3& to, double gravity, double speed) {
  const Vec3 from = m_Orb->GetPosition();
  // Rounded up to whole frames by StartLeg. A speed of 0 gives 0 frames, so the first step already
  // arrives.
  const double frames = speed > 0 ? GroundDistance(from, to) / (speed / Const::FPS) : 0;
  m_Leg = {from, to, gravity, static_cast<int>(std::ceil(frames))};
}

bool clsDropObj::StepLeg() {
  auto& [from, to, gravity, frames, frame] = *m_Leg;
  const bool isThere = ++frame >= frames;
  m_Orb->SetPosition(isThere ? to
                             : CountPoint(from, to, static_cast<double>(frame) / frames,
                                          gravity * frame * (frames - frame) / 2));
  return isThere;
}

void clsDropObj::FlyOut() {
  if (!StepLeg()) return;
  if (m_CheckPoints.empty()) return m_Leg.reset();
  // Each leg bends to the other side than the last, which makes the orb weave. The point is erased
  // only after StartLeg has copied it.
  StartLeg(m_CheckPoints.front(), -m_Leg->gravity, m_Drop.Speed);
  m_CheckPoints.erase(m_CheckPoints.begin());
}

void clsDropObj::Lie() {
  constexpr int kBlinkingFrames = 60, kBlinkFrames = 3;
  const int left = static_cast<int>(m_Drop.MaxTime * Const::FPS) - ++m_FramesLain;
  if (left <= 0) return Vanish();
  // Over the last 60 frames the orb changes every 3 frames: shown at 60 left, hidden at 57, shown
  // at 54.
  if (left <= kBlinkingFrames && left % kBlinkFrames == 0) {
    m_Orb->SetVisible(left / kBlinkFrames % 2 == 0);
  }
}

void clsDropObj::StartFlyIn() {
  constexpr double kHaste = 1.5;
  constexpr Vec3 kChest{0, 100, 0};
  if (!m_Owner) return;
  m_IsFlyingIn = true;
  m_InGravity *= kHaste;
  m_Orb->SetVisible(true);  // it may have been blinking
  // Aims at where the owner stands now; the leg does not follow if the owner moves on.
  StartLeg(m_Owner->GetPosition() + kChest, -m_InGravity, m_Drop.Speed * kHaste);
}

void clsDropObj::FlyIn() {
  constexpr int kAbsorbEffect = 1172;
  if (!StepLeg()) return;
  if (m_Owner) m_Owner->PlayEffect(kAbsorbEffect, {.SocketName = "center"_n});
  Vanish();
}

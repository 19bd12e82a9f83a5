// Being struck, knocked back, launched and grabbed.

#include <algorithm>

#include "base/global.h"
#include "core/math.h"
#include "core/text.h"
#include "record/userMgr.h"
#include "world/action/actionComp.h"
#include "world/action/flight.h"
#include "world/action/handlers.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr int kRisenBuff = 1135, kArenaBounceBuff = 1018;
constexpr int kBurstEffect = 1561;

// A way of no frames is over at once.
Vec3 PointOnWay(const Vec3& start, const Vec3& end, int frame, int frames) {
  return frames <= 0 ? end : math::Lerp(start, end, static_cast<double>(frame) / frames);
}

// Counted from 1. It stays in the queue.
void PlayQueued(clsActionComp& comp, std::size_t entry) {
  // With fewer entries than asked for, the current animation simply goes on.
  const std::span<const Name> queued = comp.queue.GetActionQue();
  if (entry <= queued.size()) comp.PlayAnimation(queued[entry - 1]);
}

// The slide sets x and z, the flight sets y, and each ends by itself. A body that lands early
// slides on along the ground; one whose slide is over keeps falling. Only when both have ended
// does the bounce begin.
void Fly(StateRun& run, FlyUpInfo& flight) {
  Vec3 place = run.owner.burrow.GetPlainPosition();
  flight.IsMove = flight.IsMove && flight.HasRunFrame < flight.MoveFrame;
  if (flight.IsMove) {
    const Vec3 slid =
        PointOnWay(flight.StartPos, flight.FinalPos, flight.HasRunFrame, flight.MoveFrame);
    place = {slid.x, place.y, slid.z};
  }
  // Taken at the place just slid to, so that on a slope the landing is tested against the ground
  // below the body now.
  const double ground = run.owner.UpdateLandY(place.x, place.z);
  if (flight.IsFly) {
    // The frame with count 1 uses the launch speed in full; the loss sets in after it.
    if (flight.HasRunFrame != 1) flight.SpeedY = NextFlightSpeed(flight.SpeedY);
    place.y += flight.SpeedY;
    flight.IsFly = place.y > ground;
  }
  if (!flight.IsFly) place.y = ground;
  ++flight.HasRunFrame;
  flight.IsBounce = !flight.IsFly && !flight.IsMove;
  run.owner.SetPosition(place, false);
  if (flight.IsBounce) run.comp.PlayAnimation(flight.BounceActionName);
}

// Gives whether it has run anything, which may have changed the state.
bool RunLaunchSkillOnce(clsSceneObj& owner, int SkillId, bool& hasRun) {
  // An id of 0 means no skill and leaves the flag alone. Otherwise the flag is set before the
  // skill runs, so it can't run twice.
  if (SkillId == 0 || std::exchange(hasRun, true)) return false;
  owner.RunOwnSkill(SkillId, ObjHooks::OwnPhase::AttackSkillEffect);
  return true;
}

void BurstBody(clsSceneObj& owner) {
  owner.GetEntity()->SetVisible(false);
  // The body is hidden even when there is no centre to play the effect at.
  if (!owner.sockets.GetCenterNode()) {
    return host().app.Log(
        text::Format("no centre to burst at: %s %s",
                     {owner.GetByName("Id"_n).ToText(), owner.GetByName("Name"_n).ToText()}));
  }
  owner.PlayEffect(kBurstEffect,
                   {.OtherPos = owner.sockets.GetCenterPoint(), .OtherRota = owner.GetRotation()});
}

void Bounce(StateRun& run) {
  clsSceneObj& owner = run.owner;
  Reactions& struck = owner.reactions;
  FlyUpInfo& flight = *struck.m_FlyUpInfo;
  // The skill may have changed the state and with it the record that `flight` refers to, so
  // nothing more is done in this frame. The arena buff and the end of the animation wait for later
  // frames.
  if (RunLaunchSkillOnce(owner, struck.m_IsBounceEffect, flight.IsCallBounceEffect)) return;
  if (struck.m_IsPVPBounceEffect && !std::exchange(flight.HasPVPBounceEffect, true)) {
    return owner.AddOwnBuff(kArenaBounceBuff);
  }
  if (!run.IsComplete()) return;

  if (struck.m_DeadType == DeadType::Launched) {
    // IsBounce stays set; RunFlyUp sees the next state first and ends this one in the following
    // frame.
    owner.m_NextState = ActState::Dead;
    struck.m_IsDead = true;
    if (global().IsLocalMode && struck.m_IsCanPlayBombEffect) BurstBody(owner);
    return;
  }
  flight.IsBounce = false;
  flight.IsRaise = true;
  run.comp.PlayAnimation(flight.RaiseActionName);
}

// The frame that runs the skill never ends the state, even with the animation complete.
bool GetUp(StateRun& run) {
  Reactions& struck = run.owner.reactions;
  return !RunLaunchSkillOnce(run.owner, struck.m_IsRaiseEffect,
                             struck.m_FlyUpInfo->IsCallRaiseEffect) &&
         run.IsComplete();
}

}  // namespace

// ---- Moved by the physics component

bool RunHit(StateRun& run) {
  clsSceneObj& owner = run.owner;
  owner.motion.JumpSeq = 0;
  if (run.frame == 1) owner.InterruptCurSkill();
  run.ClearGrapple();
  // Stiffness holds off every way out, the cancel by a command included.
  if (owner.GetStiff() > 0) return false;
  if (run.InRecovery() && run.comp.IsCmdCancelBackwave()) {
    owner.ClearSpeed();
    owner.ActionComplete();
    return true;
  }
  // The natural end needs the body at rest, the animation complete and nothing left in the queue.
  return !owner.GetSpeed() && run.IsComplete() && run.comp.queue.Size() == 0 && run.Finish();
}

bool RunHitReturn(StateRun& run) {
  run.owner.motion.JumpSeq = 0;
  return run.IsComplete() && run.Finish();
}

bool RunHitFly(StateRun& run) {
  clsSceneObj& owner = run.owner;
  owner.motion.JumpSeq = 0;
  if (run.frame == 1) {
    UserMgr().DispatchEvent("FlyEvent"_n, {owner.GetUid()});
    owner.InterruptCurSkill();
    if (!owner.GetSpeed()) owner.SetSpeed({});
  }

  // Three flags mark the phases: rising, falling, lying, getting up. At most one is set in a
  // frame, and setting it plays the second, third or fourth queued animation. As the entries stay
  // in the queue, they are picked by number.
  StateScratch& scratch = run.comp.scratch;
  bool &falls = scratch.m_Cond2, &lies = scratch.m_Cond3, &getsUp = scratch.m_Cond4;
  const std::optional<Velocity>& speed = owner.GetSpeed();
  if (!falls) {
    falls = !speed || speed->step.y <= 0;
    if (falls) PlayQueued(run.comp, 2);
  } else if (!lies) {
    lies = !speed && run.IsOnGround();
    if (lies) PlayQueued(run.comp, 3);
    // The speed has gone while the body is still above the ground. Without a new one it would
    // never count as lying, and the state would not end.
    if (!lies && !speed) owner.SetSpeed({});
  } else if (!getsUp) {
    getsUp = run.IsComplete();
    if (getsUp) PlayQueued(run.comp, 4);
  } else if (!speed && (run.IsComplete() || run.IsCutForCommand())) {
    if (owner.GetObjKind() == ObjKind::Player) owner.AddOwnBuff(kRisenBuff);
    return run.Finish();
  }
  return false;
}

// ---- Moved along the record that the blow has left

bool RunStagger(StateRun& run) {
  clsSceneObj& owner = run.owner;
  if (!owner.reactions.m_HitProcInfo) return true;
  // Neither the slide nor its count moves on during a hit stop, so the full way is still covered
  // afterwards.
  if (owner.GetHitStop() > 0) return false;

  HitProcInfo& slide = *owner.reactions.m_HitProcInfo;
  if (!slide.IsHitReturn) {
    slide.IsHitReturn = slide.HasRunFrame++ >= slide.MoveFrame;
    const Vec3 at = PointOnWay(slide.StartPos, slide.FinalPos, slide.HasRunFrame, slide.MoveFrame);
    // Height comes from the land at each point, not from the record, so the body follows the
    // ground.
    owner.SetPosition({at.x, owner.UpdateLandY(at.x, at.z), at.z}, false);
  }
  if (slide.IsPlayReturnAnim) return run.IsComplete();
  // The slide may be over before the stiffness is. The return animation waits for both, and from
  // then on its end alone ends the state.
  if (slide.IsHitReturn && owner.GetStiff() == 0) {
    slide.IsPlayReturnAnim = true;
    run.comp.PlayAnimation(slide.HitReturnActionName);
  }
  return false;
}

bool RunFlyUp(StateRun& run) {
  std::optional<FlyUpInfo>& flight = run.owner.reactions.m_FlyUpInfo;
  if (!flight) return true;
  if (run.owner.GetHitStop() > 0) return false;
  if (flight->IsFly || flight->IsMove) {
    Fly(run, *flight);
    return false;
  }
  // Has to come before the bounce test, since a body that dies in the bounce still has IsBounce
  // set.
  if (run.owner.m_NextState == ActState::Dead) return true;
  if (!flight->IsBounce) return GetUp(run);
  Bounce(run);
  return false;
}

bool RunCaught(StateRun& run) {
  clsSceneObj& owner = run.owner;
  if (!owner.reactions.m_CatchInfo) return true;
  CatchInfo& grab = *owner.reactions.m_CatchInfo;
  ++grab.HasRunFrame;
  if (grab.IsMove) {
    owner.SetPosition(PointOnWay(grab.StartPos, grab.EndPos, grab.HasRunFrame, grab.MoveFrame),
                      false);
    // The effects are placed after the body, because the socket points are read from where it is
    // now.
    grab.CenterEffect->SetPosition(owner.sockets.GetCenterPoint());
    grab.BloodEffect->SetPosition(owner.sockets.GetBloodPoint());
    grab.IsStop = grab.HasRunFrame >= grab.MoveFrame;
    grab.IsMove = !grab.IsStop;
  }
  // The count runs on after the move: with a MoveFrame of 10 and a StopFrame of 5, the body
  // arrives at 10 and is let go at 15.
  return grab.IsStop && grab.HasRunFrame - grab.MoveFrame >= grab.StopFrame;
}

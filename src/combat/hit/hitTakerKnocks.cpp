/*
 * Puts a struck fighter into one of three states, flying, staggering or held, whether this client
 * or the server has decided so. The Start and On methods end in Fly, Slide or Hang, which enter
 * the state through EnterKnock and then leave the movement in m_Owner.reactions. EnterKnock also
 * remembers a state that the server chose, and the callback given to it takes the stored data away
 * when the state ends. The server's calls are dropped for a dead fighter, while those of this
 * client are not checked here.
 */
#include "base/battleClock.h"
#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/knock.h"
#include "world/action/actionComp.h"

// Launch, stagger and grab, whoever has decided them. The action states play what is stored here.
// It is stored once the state is entered, as the end of a state of the same kind drops it.

void HitTaker::StartLaunch(const clsBaseFighter& Attacker, const Launch& launch) {
  Fly(Attacker, launch, DecidedBy::ThisClient);
  // Fly does not touch a running skill, so it is interrupted here; Slide does that by itself.
  m_Owner.InterruptCurSkill();
}

void HitTaker::StartStagger(const clsBaseFighter& Attacker, const Stagger& stagger, bool hasStiff) {
  Slide(Attacker, stagger, hasStiff, DecidedBy::ThisClient);
}

void HitTaker::StartGrab(const Grab& grab) { Hang(grab, DecidedBy::ThisClient); }

void HitTaker::OnHitFly(const clsBaseFighter& Attacker, const Launch& launch) {
  if (m_Owner.IsDead()) return;
  Fly(Attacker, launch, DecidedBy::Server);
  StartHurtTint();
}

void HitTaker::OnHitBack(const clsBaseFighter& Attacker, Stagger stagger) {
  if (m_Owner.IsDead()) return;
  // The index picks the clips in Slide, so one outside 1 to 3 becomes the middle: 0 or 7 plays as
  // 2.
  if (stagger.AnimIndex < knock::kLeft || stagger.AnimIndex > knock::kRight) {
    stagger.AnimIndex = knock::kMiddle;
  }
  StartHurtTint();
  Slide(Attacker, stagger, stagger.stiff > 0, DecidedBy::Server);
}

void HitTaker::OnCatchBack(double FinalX, double FinalZ, double MoveHeight, int MoveFrame,
                           int StopFrame, bool IsPlayEffect) {
  if (m_Owner.IsDead()) return;
  // The height is relative to where the fighter is now, whereas x and z are final.
  const Vec3 end{FinalX, m_Owner.GetPosition().y + MoveHeight, FinalZ};
  Hang({end, MoveFrame, StopFrame, IsPlayEffect}, DecidedBy::Server);
}

double HitTaker::GetStaggerTime(int AnimIndex) const {
  return GetClipTime(StateAnimAt(ActState::Stagger, AnimIndex));
}

// Holds only while the battle clock still shows the time that Fly has stored, so it needs no
// resetting.
bool HitTaker::IsLaunchedNow() const { return m_LaunchTime == battleClock().NowMs(); }

// Turns false by itself once the owner is in another state. A knock decided by this client clears
// the mark even if the state is the same.
bool HitTaker::IsKnockedByServer() const { return m_ServerKnock == m_Owner.GetState(); }

void HitTaker::Fly(const clsBaseFighter& Attacker, const Launch& launch, DecidedBy by) {
  TurnTo(Attacker);
  EnterKnock(ActState::FlyUp, StateAnimAt(ActState::FlyUp, 1), by,
             [this](bool, ActState) { m_Owner.reactions.m_FlyUpInfo.reset(); });
  const Vec3& start = m_Owner.GetPosition();
  // The landing point is flat: its y is the z of the world, and the height stays that of the
  // start.
  m_Owner.reactions.m_FlyUpInfo = {.StartPos = start,
                                   .FinalPos = {launch.landing.x, start.y, launch.landing.y},
                                   .SpeedY = launch.speedUp,
                                   .MoveFrame = launch.frames,
                                   .BounceActionName = StateAnimAt(ActState::FlyUp, 2),
                                   .RaiseActionName = StateAnimAt(ActState::FlyUp, 3)};
  m_LaunchTime = battleClock().NowMs();
  if (launch.onlyShakes) m_Owner.DoShakeBody();
  SetHitStop(launch.hitStop);
}

void HitTaker::Slide(const clsBaseFighter& Attacker, const Stagger& stagger, bool hasStiff,
                     DecidedBy by) {
  const Name hurt = StateAnimAt(ActState::Stagger, stagger.AnimIndex);
  // Clips 1 to 3 are the hurt ones and 4 to 6 their returns, so index 2 goes with 5.
  const Name back = StateAnimAt(ActState::Stagger, stagger.AnimIndex + knock::kRight);
  TurnTo(Attacker);
  EnterKnock(ActState::Stagger, hurt, by,
             [this](bool, ActState) { m_Owner.reactions.m_HitProcInfo.reset(); });
  const Vec3& start = m_Owner.GetPosition();
  m_Owner.reactions.m_HitProcInfo = {.StartPos = start,
                                     .FinalPos = {stagger.end.x, start.y, stagger.end.y},
                                     .MoveFrame = stagger.frames,
                                     .HitReturnActionName = back};
  m_Owner.InterruptCurSkill();
  SetHitStop(stagger.hitStop);
  if (!hasStiff) return;

  // The clips go in at their own lengths, and the speed that comes out is meant for both alike.
  const knock::Fit fit =
      knock::FitStiff(GetClipTime(hurt), GetClipTime(back), stagger.stiff, stagger.hitStop);
  SetStiff(fit.stiff);
  for (const Name animation : {hurt, back}) {
    m_Owner.GetEntity()->Info(animation)->AddSpeed(0, fit.speed);
  }
}

void HitTaker::Hang(const Grab& grab, DecidedBy by) {
  constexpr int kCenterEffect = 10087, kBloodEffect = 10515, kHeldFrame = 5;
  // The start is taken before the state changes, but stored after it. If the fighter was already
  // held, the old state's callback can let go of the old grab without touching this one.
  CatchInfo held{.StartPos = m_Owner.GetPosition(),
                 .EndPos = grab.end,
                 .MoveFrame = grab.MoveFrame,
                 .StopFrame = grab.StopFrame};
  if (grab.IsPlayEffect) {
    const ObjSockets& sockets = m_Owner.sockets;
    held.CenterEffect =
        m_Owner.PlayEffect(kCenterEffect, {.IsLoop = true, .OtherPos = sockets.GetCenterPoint()});
    held.BloodEffect =
        m_Owner.PlayEffect(kBloodEffect, {.IsLoop = true, .OtherPos = sockets.GetBloodPoint()});
  }
  EnterKnock(ActState::Caught, "hurt_left"_n, by, [this](bool, ActState next) {
    LetGo();
    // A launch or another grab goes on from the height reached.
    if (next != ActState::FlyUp && next != ActState::Caught) PutOnGround();  // or it stays up there
  });
  m_Owner.reactions.m_CatchInfo = held;
  // The entity must not update by itself while the pose is held at frame 5; LetGo turns this on
  // again.
  m_Owner.GetEntity()->SetAutoUpdate(false);
  m_Owner.body.PlayAnimationToTime(kHeldFrame * Const::FPS_UTIME);
}

void HitTaker::LetGo() {
  // Emptying the info first makes a second call do nothing, so both the end of the state and
  // OnDestroy may come here.
  const std::optional<CatchInfo> held = std::exchange(m_Owner.reactions.m_CatchInfo, {});
  if (!held) return;
  held->CenterEffect->Detach();
  held->BloodEffect->Detach();
  m_Owner.ClearSpeed();
  m_Owner.GetEntity()->SetAutoUpdate(true);
}

void HitTaker::PutOnGround() {
  const Vec3 here = m_Owner.GetPosition();
  m_Owner.SetPosition({here.x, m_Owner.UpdateLandY(here.x, here.z), here.z}, false);
}

void HitTaker::EnterKnock(ActState state, Name animation, DecidedBy by, StateCallback onEnd) {
  m_ServerKnock = by == DecidedBy::Server ? std::optional(state) : std::nullopt;
  clsActionComp& actions = m_Owner.GetActionComp();
  if (by == DecidedBy::Server) {
    actions.ServerCallState(state, animation, false, std::move(onEnd));
  } else {
    actions.CallStateWithAnim(state, animation, false, true, std::move(onEnd));
  }
}

void HitTaker::TurnTo(const clsBaseFighter& Attacker) {
  const double usual = m_Owner.GetRotateSpeed();
  // Lent for this one turn; if the usual speed were not put back, ordinary turns would keep this
  // one.
  m_Owner.SetRotateSpeed(Const::PIPI);
  m_Owner.turning.FaceTo(Attacker, true);
  m_Owner.SetRotateSpeed(usual);
}

double HitTaker::GetClipTime(Name animation) const {
  const Ref<ClipInfo> clip = m_Owner.GetEntity()->Info(animation);
  // A missing clip counts as 0 ms, so FitStiff reckons with the other one alone.
  return clip ? clip->GetOriTime() : 0;
}

// Skills, the attacks of combos and of monsters, and the charged blow.

#include <algorithm>

#include "base/const.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "world/action/actionComp.h"
#include "world/action/atkCamera.h"
#include "world/action/fixers.h"
#include "world/action/handlers.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

// At most once a state.
void CheckAtkCameraAdjust(StateRun& run) {
  // The run since the attack began counts only for a hero in close combat, in a scene whose camera
  // is free. An unset start means that the turn has been made or that no combo has begun.
  const clsSceneObj& hero = run.owner;
  std::optional<Vec3>& start = run.comp.scratch.m_AtkStartPos;
  clsBase3DScene* const scene = hero.GetCurScene();
  if (!start || !scene || !hero.IsHero() || hero.IsRanged() || scene->m_IsCameraFixed) return;
  const int steps =
      AtkCameraSteps(GroundDistance(*start, hero.GetPosition()),
                     math::RelativeRad(scene->GetCameraRadian(), hero.GetRotationY()));
  // The start is kept here, so a later frame, with more ground covered, can still bring the turn.
  if (steps == 0) return;
  scene->AdjustHeroCamera(AtkStepRad, false, {}, steps);
  start.reset();
}

void HaltAndFaceMove(StateRun& run) {
  if (run.owner.GetSpeed()) run.owner.SetSpeed({});
  run.FaceMove();
}

void BeginCombo(StateRun& run) {
  clsSceneObj& owner = run.owner;
  owner.OnComboStart();
  HaltAndFaceMove(run);
  if (owner.GetMoveCmd()) owner.SyncRotationY();
  if (run.state == ActState::GroundB) owner.ResetCh();
  // CheckAtkCameraAdjust measures the hero's run from this point, so it has to be set in the first
  // frame.
  run.comp.scratch.m_AtkStartPos = owner.GetPosition();
}

bool ChainsInRecovery(const StateRun& run) {
  return run.InRecovery() && !run.owner.IsRanged() && run.comp.queue.Size() > 0;
}

bool KeepsShooting(const StateRun& run) {
  return run.state == ActState::GroundA1 && run.owner.IsRanged() &&
         (run.Holds(&clsBaseTouchMgr::GetAKeyDown) || run.Holds(&clsBaseTouchMgr::GetBKeyDown));
}

// The next action is read before the queue is updated; with none queued the current shot repeats.
// AimedAction is asked anew for each shot, so the aim follows the camera while the button stays
// down.
void ShootAgain(clsActionComp& comp) {
  const Name action = comp.queue.GetNextAction().value_or(comp.GetCurAction());
  comp.UpdateActionQue();
  comp.PlayAnimation(AimedAction(action), true);
}

// An animation of the skill has ended. Gives whether that was all.
bool StepSkill(StateRun& run) {
  SkillQueue& skill = run.comp.skill;
  // Asked before Advance, which moves on from the entry in question. A skill whose last entry
  // loops doesn't end here.
  const bool hasLooped = skill.IsCurActionLoop();
  if (skill.NextRound()) {
    run.owner.progress.NextRound();
    return false;
  }
  const SkillQueue::Entry* const next = skill.Advance();
  if (next) run.comp.PlayAnimation(next->action, next->IsLoop);
  return !next && !hasLooped;
}

}  // namespace

// Only the sideways part of the way counts. From 50 to 200 the turn is 10 degrees, then it grows
// to 30 degrees at 500. A hero who has moved 700 at 30 degrees off the yaw is 350 to the side:
// share 0.5, 20 degrees, 0.349 / 0.04, rounded up to 9 steps.
int AtkCameraSteps(double moved, double rad) {
  constexpr double AtkRadDist[] = {50, 200, 500};
  constexpr double AtkMinRad = Const::PI / 18;
  const double lateral = std::abs(moved * std::sin(rad));
  if (std::abs(rad) < AtkStepRad || std::abs(rad) > Const::PI_2 + AtkStepRad) return 0;
  if (lateral < AtkRadDist[0]) return 0;
  const double share =
      std::clamp((lateral - AtkRadDist[1]) / (AtkRadDist[2] - AtkRadDist[1]), 0.0, 1.0);
  return static_cast<int>(std::ceil(AtkMinRad * (1 + 2 * share) / AtkStepRad));
}

bool RunSkill(StateRun& run) {
  if (run.InRecovery() && run.owner.HasAutoCmd()) run.owner.OnAutoActionComplete();
  const bool isOver = run.IsComplete() && StepSkill(run);
  Drift(run.owner);
  return isOver;
}

bool RunCombo(StateRun& run) {
  run.ClearGrapple();
  if (run.frame == 1) BeginCombo(run);
  if (run.owner.progress.InBackwave()) CheckAtkCameraAdjust(run);
  if (ChainsInRecovery(run)) {
    run.owner.ActionComplete();
    // ActionComplete may have led to another state, in which this combo's next animation must not
    // play.
    if (run.owner.GetState() == run.state) run.comp.PlayNextAction();
    return false;
  }
  if (run.IsCutForCommand() || run.IsCutForAutoCmd()) return true;

  if (KeepsShooting(run)) {
    // A new shot waits for the end of the last one, but a waiting command ends the state in any
    // frame.
    if (run.IsComplete()) ShootAgain(run.comp);
    return run.comp.HasNextCmd();
  }
  // Only melee plays on through the queue here; a gun stops after the shot under way.
  if (!run.IsComplete() || (!run.owner.IsRanged() && run.comp.PlayNextAction())) return false;
  CheckAtkCameraAdjust(run);
  return run.Finish();
}

bool RunAirFinisher(StateRun& run) {
  if (run.frame == 1) HaltAndFaceMove(run);
  if ((ChainsInRecovery(run) || run.IsComplete()) && run.comp.PlayNextAction()) return false;
  return run.IsCutForCommand() || (run.IsComplete() && run.Finish());
}

// Wind-up, hold, release. The hold plays only while the button is down.
bool RunShadow(StateRun& run) {
  if (run.frame == 1) {
    run.owner.OnShadowStart();
    run.FaceMove();
  }
  // Two entries left means the wind-up is playing, one the hold, none the release. Letting go in
  // the wind-up drops the hold once the wind-up is complete; letting go in the hold cuts it at
  // once. The count is taken before Pop, so the second test still sees the old phase.
  const std::size_t left = run.comp.queue.Size();
  const bool isLetGo = !run.Holds(&clsBaseTouchMgr::GetAKeyDown);
  if (isLetGo && left == 2) {
    run.owner.progress.CmdEnd();
    if (run.IsComplete()) run.comp.queue.Pop();
  }
  if (!run.IsComplete() && !(isLetGo && left == 1)) return run.IsCutForCommand();
  return !run.comp.PlayNextAction() && run.Finish();
}

// Standing and walking.

#include <algorithm>
#include <cmath>

#include "base/combatConst.h"
#include "base/const.h"
#include "base/formulas.h"
#include "base/setting.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "world/action/actionComp.h"
#include "world/action/fixers.h"
#include "world/action/handlers.h"
#include "world/object/clsSceneObj.h"

namespace {

void LoopIfOther(clsActionComp& comp, Name action) {
  if (action != comp.GetCurAction()) comp.PlayAnimation(action, true);
}

// With a speed it is the physics component that lets it fall.
void FallWhileIdle(clsSceneObj& owner) {
  double& speed = owner.motion.m_SpeedY;
  Vec3 place = owner.burrow.GetPlainPosition();
  if (owner.GetSpeed() || place.y <= owner.UpdateLandY(place.x, place.z)) {
    speed = 0;
    return;
  }
  speed -= formula::Gravity(speed);
  place.y = std::max(place.y + speed, owner.GetLandY());
  owner.SetPosition(place, false);
}

// The free camera swings behind a hero who walks across its view.
void TurnCameraAfter(const clsSceneObj& hero) {
  constexpr double kAutoMoveStep = 0.1, kUsualStep = 0.03;
  clsBase3DScene* const scene = hero.GetCurScene();
  if (!scene || !scene->m_IsCameraFree || scene->m_IsCameraFixed) return;
  const bool isAutoMove = scene->GetKind().isMainCity && SceneUnitMgr().IsInAutoMove();
  const double step = isAutoMove ? kAutoMoveStep : CONST()["MOVE_STEP_RAD"_n].Number(kUsualStep);
  const double rad =
      math::RelativeRad(hero.GetMoveCmd().value_or(hero.GetRotationY()), scene->GetCameraRadian());
  if (!isAutoMove && std::abs(rad) >= Const::PI - step) return;
  scene->AdjustHeroCamera(std::abs(std::sin(rad)) * step, true, {}, 1, Const::PI);
}

}  // namespace

void Drift(clsSceneObj& owner) {
  const std::optional<Vec2>& extra = owner.motion.m_ExtraSpeed;
  if (!extra) return;
  const Vec3 goal = owner.burrow.GetPlainPosition() + Vec3{extra->x, 0, extra->y};
  owner.SetPosition(owner.FixPosition(goal, {.CheckCollision = true}));
}

// It is done in every frame: the machine stays only for want of anything else.
bool RunIdle(StateRun& run) {
  clsSceneObj& owner = run.owner;
  if ((run.frame == 1 || owner.IsActionComplete()) && owner.IsRanged() && owner.IsHero() &&
      !run.comp.HasNextCmd()) {
    LoopIfOther(run.comp, AimedAction(run.comp.GetCurAction()));
  }
  FallWhileIdle(owner);
  Drift(owner);
  return true;
}

bool RunMove(StateRun& run) {
  clsSceneObj& owner = run.owner;
  const bool isRanged = run.comp.GetActionTemplet() == ACTION_TEMPLET::RANGE;
  if (isRanged || owner.motion.InFightFollowState) {
    const ActionRow* const row = run.comp.GetCurActionCfg(run.state);
    if (row && !owner.limit.FixStatusAction(run.state)) {
      LoopIfOther(run.comp, CheckRunDirection(owner, row->Actions));
    }
    if (isRanged) owner.CheckMoveShoot();
  }
  if (Model* const model = owner.body.Get()) {
    model->SetSpeedScale(std::clamp(owner.motion.__SpeedRate, 1.0, 1.5));
  }

  const bool goesOn = (owner.GetMoveCmd() && !owner.GetNextCmd()) || owner.IsMove();
  if (goesOn && !isRanged && owner.IsHero()) TurnCameraAfter(owner);
  return !goesOn && !owner.IsPlayingPreAction();
}

bool RunBrake(StateRun& run) {
  if (run.IsComplete()) run.comp.CheckPushNext();
  return run.comp.HasNextCmd();
}

bool RunReborn(StateRun& run) {
  if (run.frame == 1 && run.owner.IsHero() && host().camera.locked) {
    drama().SetFollowNode(run.owner.GetEntity());
  }
  return run.IsComplete() && run.Finish();
}

// From sword to gun and back. The weapon in the hand folds up in two parts, each a model of its
// own.

#include "base/combatConst.h"
#include "base/const.h"
#include "core/math.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"
#include "world/action/handlers.h"
#include "world/object/clsSceneObj.h"

namespace {

// Gives whether the transition model of that kind of weapon is in the hand.
bool PlayTransition(const clsSceneObj& owner, bool ofGun, Name clip) {
  const Ref<Model> model = owner.GetWeapons()[ofGun ? 3 : 1];
  if (!model || !model->GetParent()) return false;
  model->Play(clip);
  model->Advance(Const::FPS_UTIME);
  return true;
}

// One step. Gives whether there is more to turn.
bool TurnToCamera(clsSceneObj& owner) {
  constexpr double kStep = 0.3;
  if (!owner.GetCurScene()) return false;
  const double yaw = owner.GetRotationY();
  const double camera = owner.IsHero() ? owner.GetCurScene()->GetCameraRadian()
                                       : owner.motion.m_ThirdCameraRadian.value_or(yaw);
  const double turn = math::RelativeRad(yaw, camera);
  if (std::abs(turn) <= kStep) return false;
  owner.SetRotationY(yaw + std::copysign(kStep, turn));
  return true;
}

}  // namespace

bool RunWeaponSwitch(StateRun& run) {
  constexpr int kSwapFrame = 4;
  const int turnFrame = run.state == ActState::ChangeWeapon ? 3 : 14;
  clsSceneObj& owner = run.owner;
  const bool fromGun = owner.IsRanged();
  const Name target = fromGun ? WEAPON_TYPE::MELEE : WEAPON_TYPE::RANGE;
  bool &swaps = run.comp.scratch.m_Cond2, &turns = run.comp.scratch.m_Cond3;

  if (run.frame == 1) {
    owner.m_IsStartChangeWeapon = true;
    run.comp.ChangeActionTemplet(target);
    owner.ChangeWeaponModel(fromGun ? WEAPON_TYPE::RANGE : WEAPON_TYPE::MELEE, true);
    swaps = PlayTransition(owner, fromGun, fromGun ? "gun_to_sw01"_n : "sw_to_gun01"_n);
    turns = swaps && !fromGun;
  } else if (swaps && run.frame == kSwapFrame && owner.m_IsStartChangeWeapon) {
    owner.ChangeWeaponModel(target, true);
    owner.ChangeWeaponEffect(target);
    PlayTransition(owner, !fromGun, fromGun ? "gun_to_sw02"_n : "sw_to_gun02"_n);
  } else if (turns && run.frame >= turnFrame) {
    turns = TurnToCamera(owner);
  }

  if (!run.IsComplete()) return false;
  if (std::exchange(owner.m_IsStartChangeWeapon, false)) owner.SetWeaponType(target);
  return run.Finish();
}

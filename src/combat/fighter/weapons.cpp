#include "combat/fighter/weapons.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "world/action/actionComp.h"
#include "world/model/shapeModel.h"
#include "world/model/shapeRow.h"

namespace {

bool IsWeaponType(Name Type) { return Type == WEAPON_TYPE::MELEE || Type == WEAPON_TYPE::RANGE; }
Name HandOfWeapon(bool isGun) { return isGun ? "right_hand_gun"_n : "right_hand_sw"_n; }

std::optional<ActState> ChangeWeaponState(const clsBaseFighter& fighter) {
  const Name state = fighter.GetCurState();
  if (state == "移动"_n) return ActState::RunChangeWeapon;
  const bool stands = state == "待机"_n || state == "移动刹车"_n || state == "空中落地下蹲"_n;
  const bool shoots = fighter.IsRanged() && (state == "地面A1"_n || state == "地面B"_n);
  if (stands || shoots) return ActState::ChangeWeapon;
  return {};
}

}  // namespace

// ---- Taking over and giving back

bool Weapons::InitWeapon(const Hold<Model>& Child, Name Type, int TransShapeId) {
  if (!IsWeaponType(Type)) return false;
  Weapon& weapon = Of(Type == WEAPON_TYPE::RANGE);
  weapon.ClearModels();
  weapon.model = Child;
  if (Type == WEAPON_TYPE::RANGE && !m_Owner.IsRanged()) Child->Detach();  // until it is drawn
  if (TransShapeId != 0) {
    weapon.trans = TakeShapeModel(ShapeRow::kTable.At(TransShapeId), m_Owner.body.m_bNotAsync);
  }
  return true;
}

bool Weapons::InitWeaponEffect(const Hold<Effect>& Child, Name Type) {
  if (!Child || !IsWeaponType(Type)) return false;
  const bool isGun = Type == WEAPON_TYPE::RANGE;
  std::exchange(Of(isGun).RefineEffect, Child)->Detach();
  if (isGun == m_Owner.IsRanged()) ChangeWeaponEffect(Type);  // the body may have come late
  return true;
}

void Weapons::Weapon::ClearModels() {
  GiveBackModel(std::exchange(model, {}));
  GiveBackModel(std::exchange(trans, {}));
}

void Weapons::Weapon::PutAway() const {
  if (model) model->Detach();
  if (trans) trans->Detach();
}

void Weapons::ClearWeapon() {
  for (Weapon* const weapon : {&m_Sword, &m_Gun}) {
    weapon->ClearModels();
    if (weapon->RefineEffect) std::exchange(weapon->RefineEffect, {})->Detach();
  }
}

std::array<Ref<Model>, 4> Weapons::GetModels() const {
  return {m_Sword.model, m_Sword.trans, m_Gun.model, m_Gun.trans};
}

// ---- Switching

void Weapons::ChangeWeapon(Name Type, bool Force, bool NoSet) {
  if (m_Owner.GetWeaponType() == Type && !Force) return;
  if (!NoSet) m_Owner.SetWeaponType(Type);
  m_Owner.GetActionComp().ChangeActionTemplet(Type);
  ChangeWeaponModel(Type);
  ChangeWeaponEffect(Type);
}

void Weapons::ChangeWeaponModel(Name Type, bool IsTrans) {
  const bool isGun = Type == WEAPON_TYPE::RANGE;
  Of(!isGun).PutAway();
  const Weapon& weapon = Of(isGun);
  const Hold<Model>& shown = IsTrans ? weapon.trans : weapon.model;
  if (const Hold<Model>& hidden = IsTrans ? weapon.model : weapon.trans) hidden->Detach();
  if (shown && !shown->GetParent()) {
    m_Owner.GetEntity()->Attach(shown, HandOfWeapon(isGun));
    shown->hints.clippingDistance = m_Owner.GetModelClipping();
  }
  SetSpeedFor(isGun);
  m_Owner.SetAtkType(isGun ? ATK_TYPE::Gun : ATK_TYPE::Sharp);
}

void Weapons::ChangeWeaponEffect(Name Type) {
  const bool isGun = Type == WEAPON_TYPE::RANGE;
  const Ref<Model> body = m_Owner.GetEntity();
  if (!body->Child(HandOfWeapon(isGun))) return;
  if (const Hold<Effect>& glow = Of(isGun).RefineEffect; glow && !glow->GetParent()) {
    body->Attach(glow, HandOfWeapon(isGun));
    glow->Play(true);
  }
  if (const Hold<Effect>& other = Of(!isGun).RefineEffect) other->Detach();
}

void Weapons::ResetSpeed() { SetSpeedFor(m_Owner.IsRanged()); }

void Weapons::SetSpeedFor(bool isGun) {
  const double speed = isGun ? m_Owner.GetRangeWalkSpeed() : m_Owner.GetWalkSpeed();
  if (speed > 0) m_Owner.SetCurSpeed(speed);
}

bool Weapons::HasGun() const { return static_cast<bool>(m_Gun.model); }

void Weapons::PutGunAway() {
  const bool isSwitching = std::exchange(m_Owner.m_IsStartChangeWeapon, false);
  if (!isSwitching && !m_Owner.IsRanged()) return;
  ChangeWeapon(WEAPON_TYPE::MELEE, true);
  if (BattleOf(m_Owner)) LeadCamera(false);
}

bool Weapons::BeforeChangeWeapon() {
  const std::optional<ActState> state = ChangeWeaponState(m_Owner);
  if (!state) return false;
  const bool toGun = !m_Owner.IsRanged();
  m_Owner.SetFollowCamera(false);
  if (const std::optional<double> direction = m_Owner.GetMoveCmd()) {
    m_Owner.SetRotationY(*direction + Const::PI);
    m_Owner.SyncRotationY();
  }
  m_Owner.CallState(*state);
  if (m_Owner.GetState() != *state) return false;
  m_Owner.m_IsStartChangeWeapon = true;  // also for who is interrupted before its first frame
  if (BattleOf(m_Owner)) LeadCamera(toGun);
  return true;
}

// Close behind the hero's shoulder, and back to where the stage has it.
void Weapons::LeadCamera(bool toGun) {
  constexpr int kFrames = 4;
  constexpr double kLevel = 230;  // from above, the sight would lie on the ground before his feet
  clsCombatScene& battle = *BattleOf(m_Owner);
  m_Owner.cameraBlend.StopAllAniCamera();
  if (stage::Type() == STAGE_ARENA_TYPE || stage::Type() == STAGE_EXPLORE_FIGHT_TYPE) {
    constexpr int kAiming = 1141;
    toGun ? m_Owner.AddOwnBuff(kAiming)
          : m_Owner.GetBuffMgr().DelBuffById("ChangeWeapon"_n, kAiming);
  }
  if (!m_Owner.IsHero()) return;

  const Value& constants = CONST();
  const double distance =
      toGun ? constants["CAMERA_RANGE_DIST"_n].Number() : battle.m_CameraMeleeDistance;
  const double share = battle.IsInGhostView() ? constants["CAMERA_GHOST_DIST_PER"_n].Number() : 1;
  const double height = toGun ? std::min(constants["CAMERA_RANGE_HEIGHT"_n].Number(), kLevel)
                              : battle.m_CameraDefaultHeight;
  battle.cameraAni().CameraAniTo(distance * share, height, battle.GetCameraRadian(), kFrames,
                                 toGun ? Vec3{50, -50, 0} : Vec3(), true);
}

// ---- Looks

void Weapons::PlayWeaponeAnimation(Name AniName, bool IsLoop) {
  const Hold<Model>& held = m_Sword.model->GetParent() ? m_Sword.model : m_Gun.model;
  if (!held->GetParent()) return;
  held->Play(AniName, IsLoop);
  held->Advance(1);  // the first pose shows at once
}

void Weapons::OnHideWeapon(bool byAnimation) {
  for (const Weapon* const weapon : {&m_Sword, &m_Gun}) {
    if (weapon->model) weapon->model->SetVisible(!m_IsHideWeapon && !byAnimation);
  }
}

#include "combat/battle/lockOn.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "combat/battle/aiming.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/roster.h"
#include "combat/indicator/indicators.h"
#include "core/math.h"
#include "screen/scene/baseTouchMgr.h"

namespace {

constexpr int kLockGlideFrames = 10;

bool IsEnemyAlive(const clsBaseFighter* enemy) {
  return enemy && enemy->IsAlive() && enemy->IsInWorld() && enemy->GetEntity();
}

bool IsLockable(const clsSceneObj& judge, const clsBaseFighter& other) {
  return judge.IsEnemyOf(other, true) && !other.GetIgnoreHatred();
}

double LockDistance() { return CONST()["Const"_n]["主角锁怪距离"_n].Number(); }

// The height of the camera from which its line of sight, which passes over the hero, meets the
// middle of the target.
double HeightToAimAt(const clsSceneObj& hero, const clsSceneObj& target) {
  const Camera& camera = host().camera;
  const double over = camera.GetOffset().y + camera.GetParallelOffset().y;
  const Vec3 middle = target.sockets.GetCenterPoint() - hero.GetPosition();
  const double way = std::max(std::hypot(middle.x, middle.z), 100.0);
  const double behind = std::hypot(camera.GetInfo().x, camera.GetInfo().z);
  return camera.GetOffset().y + behind * (over - middle.y) / way;
}

bool IsOutOfFight(ActState state) {
  using enum ActState;
  static constexpr ActState kStates[] = {Idle,    Move, Brake,   Jump, JumpUp,    JumpDown,
                                         Landing, Rush, AirRush, Hit,  HitReturn, HitFly};
  return std::ranges::count(kStates, state) > 0;
}

}  // namespace

LockOn::LockOn(clsCombatScene& scene) : m_Scene(scene) {}

clsSceneObj* LockOn::Hero() const { return AsSceneObj(m_Scene.GetHero().Get()); }

void LockOn::Step() {
  constexpr int kChoiceFrames = 10;
  if (Hero()) gun.Follow(GetRemindEnemy(), IsShooting(*Hero()));
  if (++m_RemindCount >= kChoiceFrames && Hero()) ChooseAgain();
  OnLockEnemy();
}

void LockOn::OnHide() {
  SetFollowCamera(false);
  SetLockEnemy(nullptr);
  SetRemindEnemy(nullptr);
  m_IdealEnemy = m_OldEnemy = nullptr;
  m_TotEnemy.reset();
  m_RemindCount = m_OnLockDelay = 0;
  m_AutoLock = m_bUnlockEnemy = false;
  gun = {};
}

// ---- The targets

clsSceneObj* LockOn::GetLockEnemy() {
  if (!m_LockEnemy) return nullptr;
  clsSceneObj* const enemy = FindObj(m_LockEnemy);
  if (enemy && enemy->GetHp() > 0) return enemy;
  SetLockEnemy(nullptr);
  LockEnemyDead();
  return FindObj(m_LockEnemy);
}

void LockOn::SetLockEnemy(clsSceneObj* Enemy) {
  const ObjUid uid = Enemy ? Enemy->GetObjUid() : 0;
  if (uid == m_LockEnemy) return;
  SetRemindEnemy(nullptr);
  ShowLockComp(FindFighter(m_LockEnemy), false);
  if (!host().camera.locked) ShowLockComp(Enemy, true);
  m_LockEnemy = uid;
  if (Enemy) OnLockEnemy(true);
}

clsSceneObj* LockOn::GetRemindEnemy() {
  if (m_RemindEnemy && m_RemindEnemy->IsDead()) SetRemindEnemy(nullptr);
  return m_RemindEnemy.Get();
}

void LockOn::SetRemindEnemy(clsSceneObj* Enemy) {
  if (Enemy == m_RemindEnemy.Get()) return;
  ShowRemindComp(m_RemindEnemy.Get(), false);
  ShowRemindComp(Enemy, true);
  m_RemindEnemy = Enemy;
}

void LockOn::SetAutoLock(std::optional<bool> on) {
  if (on == m_AutoLock) return;
  m_AutoLock = !m_AutoLock;
  if (!m_AutoLock) return SetLockEnemy(nullptr);
  m_IdealEnemy = nullptr;
  UpdateLockEnemy();
}

void LockOn::UpdateLockEnemy() { SetLockEnemy(GetIdealEnemy()); }

void LockOn::OnFighterDead(clsSceneObj& /*fighter*/) {
  if (Hero() && m_AutoLock && !GetLockEnemy()) LockEnemyDead();
}

void LockOn::LockEnemyDead() {
  constexpr double kLevelHeight = 200;
  UpdateLockEnemy();
  if (m_LockEnemy) return;
  m_Scene.cameraAni().CameraAniTo(m_Scene.GetCameraDistance(), kLevelHeight,
                                  m_Scene.GetCameraRadian(), kLockGlideFrames, {}, true);
}

// ---- The choice

void LockOn::ChooseAgain() {
  m_RemindCount = 0;
  m_IdealEnemy = nullptr;
  if (m_AutoLock) {
    if (GetLockEnemy()) SetLockEnemy(nullptr);
    UpdateLockEnemy();
  } else if (clsBaseFighter* const enemy = GetIdealEnemy()) {
    SetRemindEnemy(enemy);
  }
}

clsBaseFighter* LockOn::GetIdealEnemy(const clsBaseFighter* Judge) {
  if (IsEnemyAlive(m_IdealEnemy.Get())) return m_IdealEnemy.Get();
  const clsSceneObj* const hero = Hero();
  if (!hero) return nullptr;
  if (clsBaseFighter* const best = ChooseEnemy(*hero, Judge ? *Judge : *hero)) m_OldEnemy = best;
  if (!IsEnemyAlive(m_OldEnemy.Get())) m_OldEnemy = nullptr;
  m_IdealEnemy = m_OldEnemy;
  return m_IdealEnemy.Get();
}

clsBaseFighter* LockOn::ChooseEnemy(const clsSceneObj& hero, const clsSceneObj& judge) {
  const double reach = hero.IsRanged() ? GunMark::kReach : LockDistance();
  const double widest = CONST()["Const"_n]["主角锁怪角度"_n].Number();
  clsBaseFighter* best = nullptr;
  double least = 0;
  m_TotEnemy = 0;
  roster().ForEach([&](clsBaseFighter& other) {
    if (!IsEnemyAlive(&other) || !IsLockable(judge, other) || other.IsTriggerObj()) return;
    ++*m_TotEnemy;
    const Vec3 &from = hero.GetPosition(), &to = other.GetPosition();
    const std::optional<double> yaw = aiming::YawTowards(from, to);
    if (!yaw || (&judge == &hero && math::Dist2D(from, to) > reach * reach)) return;
    const double gap = aiming::GapDegrees(hero.GetRotationY(), *yaw);
    if (gap > widest) return;
    const double cost = hero.IsRanged() ? gun.CostOf(hero, other, gap) : gap;
    if (best && cost >= least) return;
    best = &other;
    least = cost;
  });
  return best;
}

void LockOn::FindNextLockEnemy(bool Reverse) {
  const clsSceneObj* const hero = Hero();
  if (!hero) return;
  clsBaseFighter* next = nullptr;
  double nextTurn = 0;
  roster().ForNear(hero->GetPosition(), LockDistance(), [&](clsBaseFighter& other) {
    const std::optional<double> yaw = aiming::YawTowards(hero->GetPosition(), other.GetPosition());
    if (!yaw || !IsLockable(*hero, other) || other.GetNoHurt()) return;
    if (other.GetObjUid() == m_LockEnemy) return;
    const double turn = aiming::TurnRight(m_Scene.GetCameraRadian(), *yaw);
    if (next && (Reverse ? turn >= nextTurn : turn <= nextTurn)) return;
    next = &other;
    nextTurn = turn;
  });
  if (next) SetLockEnemy(next);
}

// ---- The camera

void LockOn::SetFollowCamera(bool bFollow) {
  const Ref<clsBaseSceneObj>& hero = m_Scene.GetHero();
  if (!hero) return;
  hero->SetFollowCamera(bFollow);
  if (bFollow) hero->SetRotationY(m_Scene.GetCameraRadian());
}

void LockOn::OnLockEnemy(bool RefreshMode) {
  const clsSceneObj* const hero = Hero();
  if (m_bUnlockEnemy || !hero) return;
  if (FollowGrapple()) return;
  clsSceneObj* target = GetLockEnemy();
  if (!target) target = GetRemindEnemy();
  if (!target || !TurnsCamera(*hero, *target)) return;
  if (!RefreshMode && !hero->IsRanged() && !HasRested(*hero)) return;
  if (!target->sockets.GetCenterNode()) {
    return host().app.Log("[combatScene]Can not find DstPos of LockEnemy!");
  }
  const double shift = hero->IsRanged() ? host().camera.GetParallelOffset().x : 0;
  const auto yaw = aiming::ShiftedYawTowards(hero->GetPosition(), target->GetPosition(), shift);
  if (!yaw) return;
  CameraAni& camera = m_Scene.cameraAni();
  const double height =
      hero->IsRanged() ? HeightToAimAt(*hero, *target) : m_Scene.GetCameraHeight();
  camera.CameraAniTo(camera.GetGoalDistance(), height, *yaw, kLockGlideFrames, {}, true);
}

bool LockOn::FollowGrapple() {
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero || hero->grapple.GetThornState() == THORN_STATE::None) return false;
  const std::optional<Vec3> point = hero->grapple.GetIntersectPoint();
  if (!point) return false;
  if (const std::optional<double> yaw = aiming::YawTowards(hero->GetPosition(), *point)) {
    m_Scene.cameraAni().CameraAniTo(m_Scene.GetCameraDistance(), m_Scene.GetCameraHeight(), *yaw,
                                    kLockGlideFrames);
  }
  return true;
}

bool LockOn::TurnsCamera(const clsSceneObj& hero, clsSceneObj& target) const {
  if (!target.GetEntity() || hero.IsInAniCamera() || hero.bindCamera.IsBound()) return false;
  if (hero.GetState() == ActState::ChangeWeapon) return false;
  if (hero.IsRanged() && gun.IsAimedByHand()) return false;
  if (IsShooting(hero)) return true;
  if (!m_Scene.m_IsCameraFree || m_TotEnemy.value_or(1) != 1) return false;
  if (!stage::InstMgr().GetCurStageCfg() || stage::Traits().locksCamera) return true;
  const clsMonster* const monster = AsMonster(AsFighter(&target));
  return monster && monster->GetLockCamera();
}

bool LockOn::HasRested(const clsSceneObj& hero) {
  constexpr int kRestFrames = 10;
  m_OnLockDelay = IsOutOfFight(hero.GetState()) ? std::min(m_OnLockDelay + 1, kRestFrames + 1) : 0;
  return m_OnLockDelay > kRestFrames;
}

bool LockOn::IsShooting(const clsSceneObj& hero) const {
  const Ref<clsBaseTouchMgr> touches = m_Scene.GetTouchMgr();
  return hero.IsRanged() && touches && touches->GetBaseSkillKeyDown();
}

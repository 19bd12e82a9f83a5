// The life of a scene object, its frame, and its face to the state machine.

#include "world/object/clsSceneObj.h"

#include "base/battleClock.h"
#include "base/combatConst.h"
#include "base/global.h"
#include "base/userHub.h"
#include "core/math.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"
#include "world/component/rotateDirComp.h"
#include "world/object/battleHooks.h"
#include "world/object/crowd.h"
#include "world/object/objWalk.h"
#include "world/overhead/overhead.h"

clsSceneObj* FindObj(ObjUid uid) { return AsSceneObj(FindSceneObj(uid).Get()); }

clsSceneObj* BoundHero() { return AsSceneObj(global().Hero.Get()); }

namespace {

clsSceneObj* FindByRow(ObjKind kind, int Id) {
  clsSceneObj* found = nullptr;
  if (!Cur3DScene()) return found;
  ForEachObj(*Cur3DScene(), [&](clsSceneObj& object) {
    // The !found test keeps the first match when later objects share the row.
    if (!found && object.GetObjKind() == kind && object.GetByName("Id"_n) == Id) found = &object;
  });
  return found;
}

}  // namespace

clsSceneObj* GetNpcById(int Id) { return FindByRow(ObjKind::Npc, Id); }

clsSceneObj* GetMonsterById(int Id) { return FindByRow(ObjKind::Monster, Id); }

clsSceneObj::clsSceneObj(ObjKind kind) : m_Kind(kind) {
  SetNoHurt__Slient(false);  // each missile asks, and an unset variable looks for a rule
  AddCompObj<clsActionComp>(*this);
}

clsSceneObj::~clsSceneObj() = default;

// ---- Life

void clsSceneObj::OnCreate(const Value& Oci) {
  clsBaseSceneObj::OnCreate(Oci);
  if (Oci["ShapeId"_n]) SetShapeId(Oci["ShapeId"_n].Int());  // other keys may have cleared it
  // Without a RotateSpeed the default is 360 degrees, stored as about 6.28 radians.
  SetRotateSpeed(math::Radians(GetByName("RotateSpeed"_n).Number(360)));
  if (!HasMaxHp()) SetHp(1);
  body.OnCreate(Oci);
  comps.UpdateCompPri();
  immunity.UpdateNoHitAct();
  RefreshModelShow(GetShapeId(), ToAttachList(GetAttach()));
}

void clsSceneObj::SetCurScene(const Value& scene) {
  m_CurScene = scene.Object<clsBase3DScene>().Get();
  // The cast gives null for a scene that isn't a battle, and for none at all, so callers of
  // GetBattle have to check.
  m_Battle = dynamic_cast<BattleHooks*>(m_CurScene);
}

void clsSceneObj::EnterWorld(double X, double Y) {
  Assert(!IsInWorld(), "the object is in the world already");
  m_3DWorld = host().world.Current();
  body.AddToWorld();
  // Y is the second ground coordinate here and becomes z; the height comes from UpdateLandY.
  // OnGround is false because that height is already in place.
  SetPosition({X, UpdateLandY(X, Y), Y}, false);
  m_BornPos = m_PrePosition = m_Position;
  comps.Tell(&clsBaseComp::OnEnterWorld);
}

// The parts and components are told while the object still has its world and scene; SetCurScene
// comes last and clears m_Battle too.
void clsSceneObj::LeaveWorld() {
  Assert(IsInWorld(), "the object is in no world");
  bindCamera.OnLeaveWorld();
  cameraEffects.Clear();
  comps.Tell(&clsBaseComp::OnLeaveWorld);
  body.RemoveFromWorld();
  m_3DWorld = nullptr;
  SetCurScene({});
}

void clsSceneObj::OnDestroy() {
  // The flag is set first, so a callback that destroys the object again returns here, and calls
  // such as CallState or CreateTimer made during the teardown are ignored.
  if (std::exchange(m_IsDestroyed, true)) return;
  effects.OnDestroy();
  ClearAllTimer();
  attachments.ClearAttach();
  sounds.RemoveAudioByAni();
  // An object that never entered a world skips this, as LeaveWorld asserts that it is in one.
  if (IsInWorld()) LeaveWorld();
  comps.OnDestroy();
  body.OnDestroy();
  LeaveCrowd(GetUid());
  clsBaseSceneObj::OnDestroy();
}

bool clsSceneObj::IsHero() const { return global().Hero == this; }

// The first test keeps an object without a uid from matching a HEROUID that is not set yet.
bool clsSceneObj::HasHeroUid() const { return GetUid() && GetUid() == UserHub().HEROUID; }

bool clsSceneObj::IsRunHere() const { return global().IsLocalMode || SyncCombatCheck(); }

int clsSceneObj::GetSceneFrame() const { return m_CurScene ? m_CurScene->GetTotalFrame() : 0; }

void clsSceneObj::CreateTimer(const Value& Key, double Seconds, bool Loop, Closure<void()> Func) {
  if (m_IsDestroyed) return;
  const double due = battleClock().Seconds() + Seconds;
  m_AllTimer.Create(Key, Seconds, Loop, [=, this, run = std::move(Func)] {
    constexpr double kEarly = 0.02;  // the host may call a little before the time
    // The host's timer may run on while the battle clock stands. If a 2 second timer fires with
    // only 1.5 seconds gone on that clock, left is 0.5 and the rest is waited for under the same
    // key. A loop isn't made up for: a round that falls into a hold is skipped.
    const double left = due - battleClock().Seconds();
    if (!Loop && left > kEarly) return CreateTimer(Key, left, false, run);
    if (!Loop || !battleClock().IsHeld()) run();
  });
}

// ---- The frame

void clsSceneObj::OnUpdate() {
  if (m_IsDestroyed) return;
  ++m_CurFrame;
  // Taken before the components run, since they may move the object in this frame.
  m_PrePosition = m_Position;
  comps.Update(m_CurFrame);
  // A running camera blend takes precedence; the bound camera steps only when none runs.
  if (cameraBlend.IsRunning()) {
    cameraBlend.Step();
  } else if (bindCamera.IsBound()) {
    bindCamera.Step();
  }
  effects.OnUpdate();
  cameraEffects.UpdateSceneCameraEffect();
  if (OldBulletCDTime > 0) --OldBulletCDTime;
}

void clsSceneObj::OnUpdateUI() {
  if (HpBar* const bar = GetHpBar(); bar && !m_IsDestroyed) bar->OnUpdate();
}

// ---- Components

clsActionComp& clsSceneObj::GetActionComp() const { return *GetCompObj<clsActionComp>(); }

HpBar* clsSceneObj::GetHpBar() const {
  return static_cast<HpBar*>(comps.Get(CompType::HpStrandComp));
}

HpBar* clsSceneObj::GetBossHpBar() const {
  return static_cast<HpBar*>(comps.Get(CompType::BossHpStrandComp));
}

// ---- Model and animation

void clsSceneObj::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how) {
  if (!m_IsDestroyed) body.RefreshModelShow(ShapeId, Attach, how);
}

void clsSceneObj::SetVisible(bool bShow) { GetEntity()->SetVisible(bShow); }

void clsSceneObj::ActionComplete() {
  // The flag tested here is set by progress.End before it calls out, so an end callback that
  // completes the action again comes straight back.
  if (IsActionComplete()) return;
  sounds.RemoveAudioByAni();
  if (IsHero()) renderMgr().EnableCameraSpeedup(false);
  progress.End(true);
  immunity.EndAnimation();
  progress.ResetRootMotion();
  cameraBlend.OnActionComplete();
  if (auto* const turn = GetCompObj<clsRotateDirComp>()) turn->DeAttach();
  OnTailShadow({});
  OnHideWeapon({});
  targets.ResumeLockEnemy();
  if (bindCamera.IsBound()) bindCamera.ResetBindCamera();
}

void clsSceneObj::ActionError() {
  progress.End(false);
  immunity.EndAnimation();
}

void clsSceneObj::HideOthers() {
  if (!IsHero() || !m_CurScene) return;
  ForEachObj(*m_CurScene, [this](clsSceneObj& other) {
    // Only others of the hero's own camp are hidden, and just these are remembered for ShowOthers.
    if (&other == this || other.GetCamp() != GetCamp()) return;
    other.SetVisible(false);
    if (HpBar* const bar = other.GetHpBar()) bar->SetVisible(false);
    m_HiddenOthers.push_back(&other);
  });
}

void clsSceneObj::ShowOthers() {
  // The list is emptied before anything is shown, and an object destroyed meanwhile is skipped.
  for (const Ref<clsSceneObj>& other : std::exchange(m_HiddenOthers, {})) {
    if (!other) continue;
    other->SetVisible(true);
    if (HpBar* const bar = other->GetHpBar()) bar->SetVisible(true);
  }
}

// ---- State

bool clsSceneObj::IsCanAddState(ActState State) const {
  // A state without an entry in the table has no limits and lets every state in.
  const StateSet* const allowed = StateLimitTable::kTable->StateLimit.Find(m_CurState);
  return !allowed || allowed->Has(State);
}

void clsSceneObj::CallState(ActState State, bool ForceReflesh, StateCallback CallBack) {
  if (!m_IsDestroyed) GetActionComp().CallState(State, ForceReflesh, std::move(CallBack));
}

void clsSceneObj::CallState(Name State, bool ForceReflesh) {
  const std::optional<ActState> state = FindState(State);
  if (!state) Fail("no action state " + State.Str());
  CallState(*state, ForceReflesh);
}

Name clsSceneObj::GetFightState() const {
  // Faint goes before flight, so a flyer that has fainted counts as Down.
  if (m_CurState == ActState::Faint || limit.IsOn("Faint"_n)) return STATE_TYPE::Down;
  return IsFlyer() ? STATE_TYPE::Flight : STATE_TYPE::Ground;
}

// ---- As the hero

void clsSceneObj::OnCameraSlide() {
  cameraBlend.DropTargetHeight();
  cameraBlend.SetTargetCamRadFlag(false);
}

void clsSceneObj::ChangeCameraDistance(double Percent, std::optional<int> frames) {
  cameraBlend.ChangeCameraDistance(Percent, frames);
}

void clsSceneObj::ChangeCameraHeight(double Height, std::optional<int> frames) {
  cameraBlend.ChangeCameraHeight(Height, frames);
}

void clsSceneObj::ChangeCameraFov(double StFov, double TgFov, std::optional<int> frames) {
  cameraBlend.ChangeCameraFov(StFov, TgFov, frames);
}

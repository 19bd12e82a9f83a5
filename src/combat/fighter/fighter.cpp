#include "combat/fighter/fighter.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "base/global.h"
#include "base/guarded.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/buff/buffRpc.h"
#include "combat/camp.h"
#include "combat/fighter/roster.h"
#include "combat/hit/atkComp.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/indicator/shake.h"
#include "combat/indicator/tailShadowComp.h"
#include "combat/services.h"
#include "combat/sync/syncCmdComp.h"
#include "link/wire.h"
#include "record/userData.h"
#include "screen/render/audio.h"
#include "screen/render/effectRow.h"
#include "world/component/forceMoveComp.h"
#include "world/component/moveComp.h"
#include "world/component/parryComp.h"
#include "world/component/physicalComp.h"
#include "world/object/ground.h"

clsBaseFighter::clsBaseFighter(ObjKind kind)
    : clsFighterAttrs(kind),
      m_BuffMgr(std::make_unique<clsBuffMgr>(*this)),
      m_BuffDataMgr(std::make_unique<clsBuffDataMgr>(*this)) {}
clsBaseFighter::~clsBaseFighter() = default;

void clsBaseFighter::OnCreate(const Value& Oci) {
  AddCompObj<clsMoveComp>(*this);
  AddCompObj<clsPhysicalComp>(*this);
  AddCompObj<clsForceMoveComp>(*this);
  AddCompObj<clsBaseAtkComp>(*this);
  AddCompObj<clsHitInfoComp>(*this);
  AddCompObj<clsTailShadowComp>(*this);
  AddCompObj<clsCameraShakeComp>(*this);
  if (CurBattle() && !global().IsLocalMode) AddCompObj<clsSyncCmdComp>(*this).SetNeedSyncIn(true);
  clsSceneObj::OnCreate(Oci);

  motion.IsClearJumpFlag = true;
  SetCurSpeed(GetWalkSpeed());
  SetThornState(THORN_STATE::None);
  SetAtkType(ATK_TYPE::Sharp);
  SetGuardRate(100);
  SetMissingRate(100);
  AddEvent("clsBaseFighter"_n, {event_InitFighterGift},
           [this](const Raised& raised) { LoadTalents(raised[0].AsName()); });
}

void clsBaseFighter::TakeStrength(const clsPlayerData* owner) {
  const Ref<clsMercenaryData> character = owner ? owner->FindMercenary(GetUseMid()) : nullptr;
  if (!character) return;
  for (const auto& [group, counters] : character->GetCounts()) {
    if (group.Text().find("BUFF_") != std::string_view::npos) continue;
    // A counter that this client does not know spoils only its own group.
    Guarded([&, &group = group, &counters = counters] {
      AddCounterGroup(group.AsName(), counters.AsTable());
    });
  }
}

// Others are whole, though they may be the same characters.
void clsBaseFighter::SetStartHp() {
  const clsBaseFighter* const leader = GetOwnerFighter() ? GetOwnerFighter() : this;
  const double left = leader->HasHeroUid() ? wounds().LeftOf(stage::Type(), GetId()) : 100;
  SetHp(left < 100 ? std::floor(GetMaxHp() * left / 100) : GetMaxHp());
}

void clsBaseFighter::OnStageEnter() {
  if (IsPlayer() && wounds().LeftOf(stage::Type(), GetId()) < 100) SetStartHp();
  SetClipping();
  m_BuffMgr->OnStageType();
}

void clsBaseFighter::EnterWorld(double X, double Y) {
  clsSceneObj::EnterWorld(X, Y);
  roster().Enter(*this);
}

void clsBaseFighter::LeaveWorld() {
  roster().Leave(*this);
  clsSceneObj::LeaveWorld();
}

void clsBaseFighter::OnMoved() { roster().Move(*this); }

void clsBaseFighter::OnUpdate() {
  clsSceneObj::OnUpdate();
  if (IsDestroyed()) return;
  if (clsMonsterAi* const ai = GetAiMgr()) ai->OnUpdate();
  if (IsHero()) shooting.UpdateFireMode();
  grapple.OnUpdate();
  hits.OnUpdate();
  following.OnFollowUpdate();
  if (turning.IsRotating()) turning.OnRotateUpdate();
  m_BuffDataMgr->visuals.OnBuffEffectReadyToAdd();
  passives.DoSkillOnUpdate();
  battleState.OnUpdate();
  m_BuffDataMgr->CheckHalos();
  m_BuffMgr->OnUpdate();
  rampScale.OnRampChangeScaleUpdate();
}

void clsBaseFighter::OnDestroy() {
  weapons.ClearWeapon();
  shooting.OnDestroy();
  grapple.RemoveThorn();
  if (clsMonsterAi* const ai = GetAiMgr()) ai->OnDestroy();
  m_BuffMgr->OnDestroy();
  m_BuffDataMgr->OnDestroy();
  hits.OnDestroy();
  following.CancelFollow();
  roster().Leave(*this);
  clsSceneObj::OnDestroy();
}

void clsBaseFighter::StopLogic() {
  m_BuffMgr->ClearAll();
  SetIsStopLogic(true);
  constexpr double kPastEveryEnd = 99999.0 * Const::FPS_UTIME;
  if (casting.m_XuLiBtnName) body.PlayAnimationToTime(kPastEveryEnd);
}

clsBaseFighter* clsBaseFighter::GetOwnerFighter() const { return FindFighter(GetOwner()); }

double clsBaseFighter::GetReach() const {
  constexpr double kRounding = 1e-3;
  return std::max(GetRadius(), body.Get() ? body.Get()->BodyReach() + kRounding : 0);
}

bool clsBaseFighter::IsAvailableTarget(TargetType type, const clsBaseFighter* Target,
                                       bool IgnoreTriggerObj) const {
  if (!Target || !Target->IsAlive()) return false;
  if (type < TargetType::Other && Target->GetIgnoreHatred()) return false;
  if (IgnoreTriggerObj && Target->IsTriggerObj()) return false;
  if (stage::IsAsyncArenaStage() && Target->IsBounceNoHurt()) return false;

  const bool isOther = Target != this;
  switch (type) {
    case TargetType::Enemy: return isOther && IsEnemyOf(*Target, true);
    case TargetType::OtherFriend: return isOther && !IsEnemyOf(*Target, false);
    case TargetType::Self: return !isOther;
    case TargetType::Friend: return !IsEnemyOf(*Target, false);
    case TargetType::OtherOfCamp:
      return isOther && campMgr().IsSameCamp(GetCamp(), Target->GetCamp());
    case TargetType::OwnersTarget: {
      const clsBaseFighter* const owner = GetOwnerFighter();
      return owner && std::ranges::count(owner->strikes.CurAttackTargets, Target->GetObjUid()) > 0;
    }
    case TargetType::Other: return isOther;
    case TargetType::Any: return true;
  }
  return false;
}

bool clsBaseFighter::IsEnemyOf(const clsSceneObj& other, bool mainCampsOnly) const {
  return campMgr().IsEnemy(GetCamp(), other.GetCamp(), mainCampsOnly);
}

double clsBaseFighter::GetMoveSpeed(bool IsRun) const {
  const bool hangs = grapple.GetThornState() != THORN_STATE::None;
  if (hangs && GetThornWalkSpeed() > 0) return GetThornWalkSpeed();
  if (IsRanged() && GetRangeWalkSpeed() > 0) return GetRangeWalkSpeed();
  return IsRun ? GetRunSpeed() : GetWalkSpeed();
}

Vec3 clsBaseFighter::PointAhead(double distance) const {
  return GetPosition() + StepTowards(GetRotationY() + Const::PI) * distance;
}

Vec3 clsBaseFighter::CheckPath(const Vec3& Pos, double Radius) const {
  return host().world.CheckScenePath(GetPosition(), Pos, Radius);
}

void clsBaseFighter::StartEnterFighting(int EffectId, int AudioId, double Duration) {
  following.CancelFollow();
  CancelMoveTo();
  if (EffectId != 0) {
    if (!EffectRow::kTable.Find(EffectId)) {
      Fail("通用特效表中没找到特效Id=[" + std::to_string(EffectId) + "]的特效配置信息");
    }
    if (sockets.GetBloodNode()) {
      PlayEffect(EffectId, {.SocketName = "bloodpoint"_n})->SetPosition({0, 20, 0});
    }
  }
  if (AudioId != 0) audio().PlaySound(AudioId, GetPosition());

  m_bEnterFighting = true;
  RemoveTimer("EnterFighting"_n);
  CreateTimer("EnterFighting"_n, Duration, false, [this] {
    if (IsDead()) return;
    m_bEnterFighting = false;
    if (clsMonsterAi* const ai = GetAiMgr()) ai->Run(AiStatus::Fight);
  });
}

bool clsBaseFighter::HasBuff(int BuffId) const { return m_BuffMgr->HasBuff(BuffId); }

void clsBaseFighter::AddOwnBuff(int BuffId) {
  m_BuffMgr->AddBuff(BuffId, {.CasterFid = GetObjUid()});
}

void clsBaseFighter::ResetBuffs() {
  if (HasHeroUid()) buffRpc().ClearData();
  m_BuffMgr->Clear();
}

void clsBaseFighter::AddDuelBuff(int BuffId) {
  if (!stage::IsAsyncArenaStage()) return;
  m_BuffMgr->AddBuff(BuffId, {.CasterFid = GetObjUid(), .Param1 = "Mercenary"_n});
}

void clsBaseFighter::AddStatus(Name Status) {
  if (GetCurScene()) limit.On(Status);
}

void clsBaseFighter::DelStatus(Name Status) {
  if (GetCurScene()) limit.Off(Status);
}

int clsBaseFighter::GetShapeType() const { return GetByName("ShapeType"_n).Int(1); }
double clsBaseFighter::GetModelClipping() const { return GetByName("ClippingDistance"_n).Number(); }
double clsBaseFighter::GetAtkSpeed() const { return GetByName("AtkSpeed"_n).Number(1); }

void clsBaseFighter::SetSpeed(const Velocity& speed, bool IsNotSync) {
  clsSceneObj::SetSpeed(speed);
  if (clsSyncCmdComp* const sync = IsNotSync ? nullptr : OutSyncOf(*this)) sync->TellSpeed(speed);
}

void clsBaseFighter::SyncRotationY() {
  if (clsSyncCmdComp* const sync = OutSyncOf(*this)) {
    sync->AddOutCmd(Const::SYNC_ROTATIONY, {{"RotationY"_n, wire::Milli(GetRotationY())}});
  }
}

void clsBaseFighter::ActionComplete() {
  strikes.Forget();
  if (IsActionComplete()) return;
  clsSceneObj::ActionComplete();
  GetCompObj<clsTailShadowComp>()->CleanFollowShadow(true, 5);
}

bool clsBaseFighter::IsInParryState() const {
  const auto* const parry = GetCompObj<clsParryComp>();
  return parry && parry->IsInParryState();
}

// Only a parry that is pressed between these two cues counts.
void clsBaseFighter::OnParryNow() {
  if (GetNextCmd() == "Parry"_n) SetNextCmd({});
}

void clsBaseFighter::OnDoParryNow() {
  if (GetNextCmd() != "Parry"_n) return;
  CallState(ActState::Parry, true);
  SetNextCmd({});
}

clsBaseFighter* FindFighter(ObjUid uid) { return roster().Find(uid); }

clsBaseFighter* HeroFighter() { return AsFighter(global().Hero.Get()); }

clsBaseFighter* AsFighter(clsBaseSceneObj* object) { return dynamic_cast<clsBaseFighter*>(object); }

#include "combat/fighter/shooting.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/sight.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missile.h"
#include "combat/skill/consumeComp.h"
#include "combat/sync/syncCmdComp.h"
#include "combat/wire.h"
#include "core/math.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/scene/baseTouchMgr.h"
#include "world/action/actionComp.h"

namespace {

constexpr int kRound = 74001;  // in a missile key it stands for what is loaded

double RangeOf(const MissileRow& row) { return row.MoveParams[0] * row.LifeTime / 1000; }

bool IsKnownMissile(int MissileId) {
  if (MissileRow::kTable.Find(MissileId)) return true;
  host().app.Log("the server names the unknown missile " + std::to_string(MissileId));
  return false;
}

}  // namespace

// ---- Firing

clsBullet* Shooting::EmitBullet(const Shot& shot) {
  if (auto* const resources = m_Owner.GetCompObj<clsConsumeComp>()) resources->AllowRecovery();
  return clsBullet::Fire(m_Owner, shot);
}

void Shooting::ShootEmit(Shot shot) {
  using wire::Milli;
  shot.AtkType = m_Owner.GetAtkType();
  if (!EmitBullet(shot) || global().IsLocalMode) return;
  const Vec2 end = shot.TargetPos.value_or(Vec2());
  for_caller().Send("s_create_missile"_n,
                    {m_Owner.GetUid(), shot.Id, Milli(shot.StartPos.x), Milli(shot.StartPos.y),
                     Milli(shot.StartPos.z), Milli(shot.RadianX), shot.AtkType.Str(),
                     shot.Target ? shot.Target->GetObjUid() : 0, shot.SkillId,
                     shot.IsNotBoom ? 1 : 0, shot.TargetPos ? 1 : 0, Milli(end.x), Milli(end.y),
                     static_cast<int>(shot.FlyingType), shot.MissileSerialNum});
}

void Shooting::DoShoot(const Volume& Bounding) {
  const HitData* const key = Bounding.Data();
  if (!key || key->MissileId <= 0) return;
  const Shot shot{.Id = key->MissileId,
                  .StartPos = Bounding.WorldPosition(),
                  .MissileSerialNum = key->MissileSerialNum};
  shot.Id == kRound ? FireLoaded(shot) : void(Fire(shot));
}

void Shooting::PullTrigger(bool isSecond) {
  m_IsSecond = isSecond;
  m_Owner.casting.m_CurSkillInfo = &NeededRow<SkillInfo, kSkill>();  // whose start the shot runs
  const bool mayShoot = m_Owner.IsAlive() && m_Owner.IsCanAddState(ActState::GroundA1);
  if (mayShoot && !m_Owner.GetMoveCmd()) m_Owner.GetActionComp().CallCmd("A"_n);
}

bool Shooting::HoldsTrigger() {
  const Ref<clsBaseTouchMgr> touches =
      m_Owner.IsHero() && m_Owner.GetCurScene() ? m_Owner.GetCurScene()->GetTouchMgr() : nullptr;
  const bool isSecond = touches && touches->GetBKeyDown();
  const bool isHeld = isSecond || (touches && touches->GetAKeyDown());
  if (isHeld) m_IsSecond = isSecond;
  return isHeld;
}

void Shooting::CheckMoveShoot() {
  constexpr double kArm = 70, kShoulder = 130;
  if (!HoldsTrigger()) return;
  FireLoaded({.Id = kRound, .StartPos = m_Owner.PointAhead(kArm) + Vec3{0, kShoulder, 0}});
}

Ref<clsItemData> Shooting::GetMagazine(bool isSecond) const {
  const Ref<clsUserData> record = UserMgr().GetUserDataByUid(m_Owner.GetUid());
  if (!record) return {};
  return bag().GetItemDataByUid(isSecond ? record->GetBulletBUid() : record->GetBulletAUid());
}

// As often as that fires. Whose magazines nobody knows, such as an opponent, has a plain one.
void Shooting::FireLoaded(Shot shot) {
  constexpr int kPlain = 49005;
  constexpr double kUnsetRate = 1000;
  constexpr double kHaste = 16;  // ms: frames don't meet the very moment
  HoldsTrigger();
  const Ref<clsItemData> magazine = GetMagazine(m_IsSecond);
  const ItemRow* const row = magazine ? magazine->GetItemCfg() : ItemRow::Find(kPlain);
  const auto now = static_cast<double>(battleClock().NowMs());
  if (!row || now - m_LastShot < (row->FireRate > 0 ? row->FireRate : kUnsetRate) - kHaste) return;
  const int level = magazine ? magazine->GetLevel() : 1;
  const int breaks = magazine ? magazine->GetBreakTime() : 0;
  shot.Id = row->FlyItemId;
  shot.DamageRate = row->GetBulletPower(level, breaks).value_or(0);
  shot.UnActiveSpecialInfo = ThirdGetUnActiveSpecialInfo(row->id, breaks);
  if (Fire(shot)) m_LastShot = now;
}

// False if it can't, for want of a target or of what it costs.
bool Shooting::Fire(Shot shot) {
  if (m_Owner.IsHero() && m_Owner.IsRanged()) m_CurMissileId = shot.Id;
  const MissileRow* const row = MissileRow::kTable.Find(shot.Id);
  if (!row || (row->IsNeedTarget && !m_Owner.strikes.m_TargetList)) return false;
  auto* const resources = m_Owner.GetCompObj<clsConsumeComp>();
  if (resources && !resources->OnConsumeMissile(row->UsePoint)) return false;
  if (clsMissile* const last = row->Single ? m_Missiles[row->id].Get() : nullptr) last->OnDestroy();

  shot.RadianX = m_Owner.GetRotationY() + Const::PI;
  shot.Offset = shot.StartPos - m_Owner.GetPosition();
  shot.AtkType = m_Owner.GetAtkType();
  m_Owner.GetAiMgr() ? ShootAsAi(shot) : ShootByHand(shot, *row);
  return true;
}

void Shooting::ShootAsAi(Shot shot) {
  clsMonsterAi& ai = *m_Owner.GetAiMgr();
  const clsMonsterSkill* const skill = ai.GetCurSkill();
  const AiTargets::List targets = skill ? ai.GetTargetList() : AiTargets::List();
  if (targets.empty()) return void(EmitBullet(shot));

  if (!m_Owner.IsMercenary()) shot.TargetType = skill->row.TargetType;
  for (const Ref<clsBaseFighter>& target : targets) {
    shot.AiTarget = target;
    EmitBullet(shot);
  }
}

void Shooting::ShootByHand(Shot shot, const MissileRow& row) {
  if (row.IsBullet) shot.AttackAttr = bag().GetCurWeaponAttributeByUser();
  shot.RadianY = GetPitch(shot.StartPos, row.id);
  if (m_Owner.IsRanged()) shot.SkillId = kSkill;
  if (m_Owner.GetState() == ActState::ThornLand) shot.SkillId = Grapple::kSkill;
  shot.RadianX = YawOf(row, shot.StartPos);
  shot.ThrowRate = ThrowRateOf(row, shot.StartPos);
  // The others know the missiles of a cast by the cast. These they only hear of.
  if (clsSyncCmdComp* const sync = shot.SkillId != 0 ? OutSyncOf(m_Owner) : nullptr) {
    shot.IsAimed = true;
    const Ref<clsItemData> magazine = m_Owner.IsRanged() ? GetMagazine(m_IsSecond) : nullptr;
    sync->TellShot(shot, magazine ? magazine->GetItemId() : 0,
                   magazine ? magazine->GetBreakTime() : 0);
  }
  if (!m_Owner.strikes.m_TargetList) return void(EmitBullet(shot));

  for (const TargetEntry& entry : *m_Owner.strikes.m_TargetList) {
    if (!entry.Target) continue;
    shot.RadianX = math::Point2Rotation(shot.StartPos, entry.Target->GetPosition());
    shot.Target = entry.Target;
    EmitBullet(shot);
  }
}

void Shooting::OnCreateMissile(Shot shot) {
  shot.AtkType = m_Owner.GetAtkType();
  if (IsKnownMissile(shot.Id)) EmitBullet(shot);
}

void Shooting::OnServerMissile(Shot shot) {
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle || battle->GetBulletMap().Find(shot.BUid) || !IsKnownMissile(shot.Id)) return;
  const double yaw = m_Owner.GetRotationY();
  shot.StartPos = Transform::Of(m_Owner.GetPosition(), {0, yaw, 0}, 1).ToWorld(shot.StartPos);
  shot.RadianX = yaw + Const::PI;
  shot.IsSvrMode = true;
  EmitBullet(shot);
}

// ---- Aiming

bool Shooting::IsAimedByHand() const {
  return m_Owner.IsRanged() && m_Owner.IsHero() && !host().camera.locked;
}

Vec3 Shooting::AimPointOf(const MissileRow& row) const {
  constexpr double kBlast = 0.25;  // a shell need not meet anybody
  const bool bursts = row.FireMode == MissileRow::Aim::Arc;
  return Sight(m_Owner).AimPoint(RangeOf(row), bursts ? kBlast : Sight::kHair);
}

// The camera stands to the right of the hero, so what he aims at is not straight ahead.
double Shooting::YawOf(const MissileRow& row, const Vec3& muzzle) const {
  if (!IsAimedByHand()) return m_Owner.GetRotationY() + Const::PI;
  return missileMotion::Along(AimPointOf(row) - muzzle).yaw;
}

// So that a shell comes down where he aims, as far as he can throw it.
double Shooting::ThrowRateOf(const MissileRow& row, const Vec3& muzzle) const {
  constexpr double kUsual = 100, kLeast = 30, kMost = 180;
  if (row.FireMode != MissileRow::Aim::Arc || !IsAimedByHand()) return kUsual;
  const auto [SpeedX, SpeedY, Gravity] = row.MoveParams;
  const double feet = m_Owner.GetPosition().y;
  double usualWay = 0;
  int frame = 0;
  for (double y = muzzle.y; y > feet && frame * 1000 < row.LifeTime * Const::FPS;) {
    const Vec3 step = missileMotion::ParabolaStep({SpeedX, SpeedY, Gravity}, 0, ++frame);
    usualWay += step.z;
    y += step.y;
  }
  const Vec3 way = AimPointOf(row) - muzzle;
  if (usualWay <= 0) return kUsual;
  return std::clamp(std::hypot(way.x, way.z) / usualWay * kUsual, kLeast, kMost);
}

double Shooting::GetPitch(const Vec3& Pos, int MissileId) const {
  return m_Owner.IsHero() && !host().camera.locked ? GetElevation(Pos, MissileId) : 0;
}

double Shooting::GetElevation(const Vec3& Pos, int MissileId) const {
  const MissileRow* const row = MissileRow::kTable.Find(MissileId);
  if (!row || row->Type == MissileRow::kLevel) return 0;

  return missileMotion::Along(AimPointOf(*row) - Pos).pitch;
}

void Shooting::UpdateFireMode() {
  if (m_ShapeNode) m_ShapeNode->Clear();
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle || !m_Owner.IsRanged()) return;
  const int MissileId = m_CurMissileId != 0 ? m_CurMissileId : GetDefaultMissileId();
  if (MissileId == 0) return;

  const MissileRow* const row = MissileRow::kTable.Find(MissileId);
  if (!row || row->FireMode == MissileRow::Aim::Sight) return battle->hud().ShowSightIcon();
  battle->hud().HideSightIcon();
  if (row->FireMode == MissileRow::Aim::Arc) ShowArc(*row);
}

void Shooting::ShowArc(const MissileRow& row) {
  constexpr std::uint32_t kArcColor = 0xFFD040;
  if (!m_ShapeNode) m_ShapeNode = host().world.CreateShape();
  if (!m_ShapeNode->GetParent()) host().world.Add(m_ShapeNode);

  const Ref<SceneNode> muzzle = m_Owner.GetEntity()->Child("muzzle"_n);
  std::vector<Vec3> way{muzzle ? muzzle->WorldPosition() : m_Owner.GetPosition() + Vec3{0, 100, 0}};
  const double yaw = YawOf(row, way.front()) + row.InitDir.x;
  const auto [SpeedX, SpeedY, Gravity] = row.MoveParams;
  const missileMotion::Parabola arc{SpeedX * ThrowRateOf(row, way.front()) / 100, SpeedY, Gravity};
  for (int frame = 0; frame * 1000 < row.LifeTime * Const::FPS; ++frame) {
    const Vec3 from = way.back();
    way.push_back(from + missileMotion::ParabolaStep(arc, yaw, frame + 1));
    const auto ground = host().world.SurfaceTest(from, way.back());
    if (!ground) continue;
    way.back() = ground->point;
    break;
  }
  m_ShapeNode->AddLine(std::move(way), kArcColor);
}

int Shooting::GetDefaultMissileId() const {
  const Ref<clsItemData> bullet = GetMagazine(false);
  const ItemRow* const row = bullet ? bullet->GetItemCfg() : nullptr;
  return row ? row->FlyItemId : 0;
}

void Shooting::OnDestroy() {
  if (m_ShapeNode) std::exchange(m_ShapeNode, {})->Detach();
}

std::shared_ptr<const UnActiveSpecials> ThirdGetUnActiveSpecialInfo(int ItemId, int BreakTime) {
  const ItemRow* const row = ItemRow::Find(ItemId);
  if (!row) return nullptr;
  return std::make_shared<UnActiveSpecials>(row->GetUnActiveSpecialInfo(BreakTime));
}

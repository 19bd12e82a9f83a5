#include "combat/hit/health.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/global.h"
#include "base/guarded.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/indicator/bossHpStrandComp.h"
#include "combat/simulation.h"
#include "combat/wire.h"
#include "world/model/boxMgr.h"

namespace {

bool IsForTheServer(const HitInfo& hit) {
  return !global().IsLocalMode && !hit.IsNotSync && !hit.IsLocalPerformance;
}

clsHitInfoComp& HitCompOf(const clsBaseFighter& fighter) {
  return *fighter.GetCompObj<clsHitInfoComp>();
}

void Regain(clsBaseFighter* fighter, double amount) {
  if (!fighter || amount <= 0) return;
  HitInfo heal;
  heal.AttackerId = fighter->GetObjUid();
  heal.HitPoint = fighter->sockets.GetCenterPoint();
  heal.Heal = std::ceil(amount);
  heal.IsRecover = true;
  fighter->health.AddHp(heal);
}

}  // namespace

double GetRealHealNumByStage(double Heal) {
  switch (stage::Type()) {
    case STAGE_SYNC_ARENA_TYPE:
    case STAGE_ZHENYING_PVP_TYPE: return std::floor(Heal * 0.1);
    case STAGE_ARENA_TYPE:
    case STAGE_EXPLORE_FIGHT_TYPE: return std::floor(Heal * 0.5);
    default: return Heal;
  }
}

bool Health::IsDown() const { return m_Owner.GetState() == ActState::Dead || m_Owner.GetHp() <= 0; }

// ---- Losses

void Health::SubHp(HitInfo& hit, bool IsNotShow) {
  if (IsDown() && !hit.IsNotSync) return;
  clsBaseFighter* const attacker = FindFighter(hit.AttackerId);
  if (global().IsLocalMode) return SubHpLocally(attacker, hit, IsNotShow);

  if (hit.AttackFlag && m_Owner.IsPlayer()) {
    OnProcessHit(attacker, m_Owner, hit);
  } else if (hit.AttackFlag && attacker && attacker->IsPlayer()) {
    attacker->GetBuffMgr().Raise({BuffEvent::Attack, attacker, &m_Owner, &hit});
  }
  ObjSubHp(hit, IsNotShow);
}

void Health::SubHpLocally(clsBaseFighter* attacker, HitInfo& hit, bool IsNotShow) {
  if (hit.Damage > 0) OnProcessSubHp(attacker, m_Owner, hit);
  const double before = m_Owner.GetHp() - m_LossToCome;
  const double outer = std::exchange(m_LossToCome, m_LossToCome + std::ceil(hit.Damage));
  Guarded([&] {
    if (hit.Damage > 0) TellOfLoss(attacker, hit, before);
    OnProcessHit(attacker, m_Owner, hit);
  });
  m_LossToCome = outer;
  ObjSubHp(hit, IsNotShow);
  clsMonster* const monster = AsMonster(&m_Owner);
  if (monster && attacker && attacker->IsPlayer()) monster->OnPlayersBlow(hit);

  Regain(attacker, std::exchange(hit.AttackerRegain, 0));
  Regain(&m_Owner, std::exchange(hit.HitterRegain, 0));
  if (hit.Damage > 0) m_Owner.GetBuffMgr().Raise({BuffEvent::HpChange, attacker, &m_Owner, &hit});
}

void Health::TellOfLoss(clsBaseFighter* attacker, HitInfo& hit, double before) {
  const double after = before - std::ceil(hit.Damage);
  simulation().OnHpChange(m_Owner.GetObjUid(), std::max(after, 0.0), m_Owner.GetMaxHp());
  if (before > 0 && after <= 0 && m_Owner.IsMonster()) {
    simulation().OnNoHp(m_Owner.GetObjUid());
    OnProcessKillMonster(attacker, m_Owner, hit);
  }
  hit.HpAfter = after;
  m_Owner.DispatchEvent("OBJ_HP_CHANGE"_n, {m_Owner.GetUid(), hit.Damage});
}

// A player who dodges in time makes a boss open by and by, as by his blows.
void Health::OnEvaded(clsBaseFighter& attacker) {
  constexpr int kOfOneDodge = 500;  // ms
  const std::int64_t now = battleClock().NowMs();
  const bool isFirst = now - std::exchange(m_LastRushEvadeTime, now) > kOfOneDodge;
  clsMonster* const boss = AsMonster(&attacker);
  if (boss && m_Owner.IsPlayer() && isFirst && global().IsLocalMode) boss->OnMissedPlayer();
}

void Health::ObjSubHp(HitInfo& hit, bool IsNotShow) {
  IsNotShow |= hit.IsLocalPerformance;  // whoever works it out tells the number
  const double damage = std::ceil(hit.Damage);
  double rest = damage;
  for (std::size_t i = 0; i + 1 < hit.DamageTimes.size(); ++i) {
    const double piece = std::floor(damage * hit.DamageTimes[i] / 100);
    HitCompOf(m_Owner).SubHp(piece, hit, IsNotShow);
    rest -= piece;
  }
  HitCompOf(m_Owner).SubHp(rest, hit, IsNotShow);

  if (auto* const bar = m_Owner.GetCompObj<clsBossHpStrandComp>()) bar->AttackById(hit.AttackerId);
  CountHit(m_Owner, hit);
  if (IsForTheServer(hit)) Report(hit, IsNotShow);
}

void Health::Report(const HitInfo& hit, bool IsNotShow) const {
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle) return;
  battle->reports.SubHp(
      {.SubUid = m_Owner.GetObjUid(),
       .AttackerUid = hit.AttackerId,
       .SubValue = hit.Damage,
       .IsMiss = hit.IsMiss,
       .IsCrit = hit.IsCrit,
       .HitPoint = hit.HitPoint,
       .SkillId = hit.SkillId,
       .DeadType = hit.DeadType == DeathKind::Ordinary ? 0 : static_cast<int>(hit.DeadType),
       .IsNotShow = IsNotShow});
}

// ---- Heals

void Health::OnHeal(clsBaseFighter& healer, HitInfo& hit, int HealId, double HealPercent,
                    double BaseHeal) {
  const DamageRow& row = DamageRow::Of(HealId != 0 ? HealId : hit.DamageId);
  const double attack = row.DamageType == 1 ? healer.GetAtk() : healer.GetMagAtk();
  const double factor = row.BoxFactor / 100 * std::max(0.0, 1 + HealPercent / 100);
  hit.AttackerId = healer.GetObjUid();
  hit.Heal = GetRealHealNumByStage((BaseHeal + attack * factor) * (1 + healer.GetTreatEff()) *
                                   (1 + m_Owner.GetCurativeEff()));
  if (hit.Heal > 0) m_LastHealedTime = battleClock().NowMs();

  // The record may go on to serve a blow.
  HitInfo heal = hit;
  heal.IsCrit = false;
  heal.IsRecover = true;
  if (&healer == &m_Owner) heal.HitPoint = m_Owner.sockets.GetCenterPoint();
  AddHp(heal);
}

void Health::AddHp(HitInfo& hit, bool IsNotShow) {
  if (!IsDown()) ObjAddHp(hit, IsNotShow);
}

void Health::ObjAddHp(HitInfo& hit, bool IsNotShow) {
  HitCompOf(m_Owner).AddHp(hit.Heal, hit, IsNotShow);
  if (!IsForTheServer(hit)) return;
  for_caller().Send("s_add_hp"_n, {m_Owner.GetUid(), hit.AttackerId, hit.Heal, IsNotShow ? 1 : 0});
}

// ---- For the eye

void Health::ShowDamage(clsBaseFighter& Attacker, const ShownDamage& shown) {
  const HitData* const key =
      BoxMgrInst().FindHit(Attacker.body.GetBoxPath(), shown.AnimName, shown.AtkBoxIndex);
  HitInfo hit = key ? HitInfo(*key) : HitInfo();
  hit.Attacker = &Attacker;
  hit.AttackerId = Attacker.GetObjUid();
  hit.HitPoint = shown.HitPoint;
  hit.Damage = shown.Damage;
  hit.IsMiss = shown.IsMiss;
  hit.IsCrit = shown.IsCrit;
  HitCompOf(m_Owner).ShowDamage(hit.Damage, hit);
  if (!key) return;
  m_Owner.hits.OnHitEffect(hit);
  m_Owner.hits.OnHitAudio(hit);
}

void Health::ShowHeal(ObjUid AttackerId, double Heal) {
  HitInfo hit;
  hit.AttackerId = AttackerId;
  hit.HitPoint = m_Owner.sockets.GetCenterPoint();
  HitCompOf(m_Owner).ShowHeal(Heal, hit);
}

// ---- Energy

void Health::AddOp(double AddValue, bool IsNotSync) {
  constexpr double kWorthTelling = 10;  // what each blow brings would hide the damage
  m_Owner.SetOp(std::min(m_Owner.GetMaxOp(), m_Owner.GetOp() + AddValue));
  if (m_Owner.IsHero() && AddValue >= kWorthTelling) {
    HitInfo gain;
    gain.HitPoint = m_Owner.sockets.GetCenterPoint();
    HitCompOf(m_Owner).ShowEnergy(AddValue, gain);
  }
  if (global().IsLocalMode || IsNotSync) return;
  for_caller().Send("s_add_op"_n, {m_Owner.GetUid(), wire::Tenths(AddValue)});
}

void Health::SubOp(double SubValue, bool IsNotSync) {
  m_Owner.SetOp(std::max(0.0, m_Owner.GetOp() - SubValue));
  if (global().IsLocalMode || IsNotSync) return;
  for_caller().Send("s_sub_op"_n, {m_Owner.GetUid(), wire::Tenths(SubValue)});
}

#include "combat/hit/battleState.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/battleClock.h"
#include "base/combatConst.h"
#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/funcs/companionFuncs.h"
#include "combat/skill/skillInfo.h"

namespace {

constexpr int kBattleLasts = 7000;  // ms
constexpr int kLeechPeriod = 500;
constexpr double kLesserLeech = 0.33;  // of spells, and of the magic attack as its limit

double LeechShare(clsBaseFighter& fighter, const SkillInfo& skill) {
  double share = fighter.GetLeech();
  for (std::size_t i = 0; i < skill.SuckBloodParam.size(); ++i) {
    const int param = skill.SuckBloodParam[i];
    share += (i == 0 ? param : SkillFuncs::TalentValue(fighter, param)) / 100;
  }
  return std::min(share, 1.0);
}

// The more are struck at once, the less life each of them loses to the thief.
double CrowdFactor(int struck) {
  const std::array keys{"一人吸血衰减系数"_n, "二人吸血衰减系数"_n, "三人吸血衰减系数"_n,
                        "四人吸血衰减系数"_n, "五人吸血衰减系数"_n};
  const int last = static_cast<int>(keys.size()) - 1;
  return CONST()["Const"_n][keys[std::clamp(struck - 1, 0, last)]].Number(1);
}

}  // namespace

void BattleState::OnUpdate() {
  if (m_SuckBloodHeal > 0) DoSuckBloodHeal();
  if (!m_IsInBattle || battleClock().NowMs() - m_LastBattleTime <= kBattleLasts) return;
  m_IsInBattle = false;
  const clsCombatScene* const battle = BattleOf(m_Owner);
  if (battle && battle->damageRecord.IsMarked(m_Owner.GetObjUid()))
    battle->damageRecord.ShowDamageRecord();
}

void BattleState::EnterBattle() {
  m_LastBattleTime = battleClock().NowMs();
  m_IsInBattle = true;
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (battle && DEBUG_FLAG().DAMAGELOG) battle->damageRecord.Mark(m_Owner.GetObjUid());
}

void BattleState::OnSuckBlood(const clsBaseFighter& Target, int SkillId, double Damage) {
  if (&Target == &m_Owner || Damage <= 0 || Target.IsTriggerObj()) return;
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  const double share = skill ? LeechShare(m_Owner, *skill) : 0;
  if (share <= 0) return;
  const double ofKind = skill->SkillType == SkillInfo::kFullLeech ? 1 : kLesserLeech;
  m_SuckBloodHeal +=
      std::floor(share * Damage * ofKind * CrowdFactor(m_Owner.strikes.m_TargetListNum));
}

void BattleState::DoSuckBloodHeal() {
  const std::int64_t now = battleClock().NowMs();
  if (!m_Owner.IsAlive() || now - m_LastSuckBloodTime < kLeechPeriod) return;
  m_LastSuckBloodTime = now;
  const double most = std::max(m_Owner.GetAtk(), m_Owner.GetMagAtk() * kLesserLeech);
  const double stolen = std::min(std::exchange(m_SuckBloodHeal, 0), most);

  HitInfo heal;
  heal.DamageId = DamageRow::kLeech;
  heal.IsRecover = true;
  heal.Heal = std::ceil(GetRealHealNumByStage(stolen) * (1 + m_Owner.GetCurativeEff()));
  heal.AttackerId = m_Owner.GetObjUid();
  heal.HitPoint = m_Owner.sockets.GetCenterPoint();
  heal.IsLocalPerformance = global().IsLocalPerformance && !m_Owner.IsRunHere();
  m_Owner.health.AddHp(heal);
}

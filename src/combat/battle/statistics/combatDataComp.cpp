#include "combat/battle/statistics/combatDataComp.h"

#include <algorithm>
#include <cmath>

#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/hitInfo.h"
#include "record/userMgr.h"

clsCombatDataComp::clsCombatDataComp(clsBaseFighter& owner) : Comp(owner), moveTips(owner) {}

void clsCombatDataComp::OnDestroy() {
  m_Combo.Remove();
  moveTips.Remove();
  clsBaseComp::OnDestroy();
}

void clsCombatDataComp::UpdataCombat() {
  m_Combo.Count();
  if (GetCombatNum() > GetHighestCombo()) SetHighestCombo(GetCombatNum());
}

// ---- Sums

void clsCombatDataComp::AddHurtSum(double Num) {
  SetHurtSum(GetHurtSum() + Num);
  if (m_IsConfineHurt) SetConfineHurt(GetConfineHurt() + Num);
  if (clsCombatScene* const battle = BattleOf(m_CtrlObj)) battle->hud().meter.OnDamageDealt();
  StatAllNumByType(&CombatSums::HurtSum, Num);
}

void clsCombatDataComp::AddHitNumSum(double Num) {
  SetHitNumSum(GetHitNumSum() + Num);
  StatAllNumByType(&CombatSums::HitNum, Num);
}

void clsCombatDataComp::AddCureSum(double Num) {
  SetCureSum(GetCureSum() + Num);
  StatAllNumByType(&CombatSums::CureNum, Num);
}

void clsCombatDataComp::ChangeConfineStatu(bool isOpen) {
  m_IsConfineHurt = isOpen;
  if (isOpen) SetConfineHurt(0);
}

void clsCombatDataComp::SaveSums() const {
  const clsBaseFighter& owner = GetCtrlObj();
  auto& stat = stage::InstMgr().run.CombatStat;
  if (owner.IsPlayer()) stat[owner.GetObjUid()].HurtSum = GetHurtSum();
  if (!owner.IsMercenary() || !global().IsLocalMode) return;
  // One that was replaced has added to the same sums before.
  CombatSums& kept = stat[owner.GetOwner()].MercenaryData[owner.GetId()];
  kept = {std::max(kept.HurtSum, GetHurtSum()), std::max(kept.HitNum, GetHitNumSum()),
          std::max(kept.CureNum, GetCureSum())};
}

void clsCombatDataComp::StatAllNumByType(double CombatSums::*NumType, double Num) const {
  const clsBaseFighter& owner = GetCtrlObj();
  auto& stat = stage::InstMgr().run.CombatStat;
  if (owner.IsPlayer()) {
    stat[owner.GetObjUid()].*NumType += Num;
  } else if (owner.IsMercenary() && !global().IsLocalMode) {
    stat[owner.GetOwner()].*NumType += Num;  // as the server counts them
  } else if (owner.IsMercenary() && owner.GetOwner() == ToObjUid(UserMgr().HEROUID)) {
    stat[owner.GetOwner()].MercenaryData[owner.GetId()].*NumType += Num;
  }
  if (clsCombatScene* const battle = BattleOf(owner)) battle->hud().meter.UpdateData();
}

// ---- Kills

int clsCombatDataComp::GetMonsterKillById(int MonsterId) const {
  const auto kills = m_KillMonsterList.find(MonsterId);
  return kills == m_KillMonsterList.end() ? 0 : kills->second;
}

int clsCombatDataComp::GetAllMonsterKill() const {
  int all = 0;
  for (const auto& [id, kills] : m_KillMonsterList) all += kills;
  return all;
}

// ---- For those who deal the blows

clsCombatDataComp* CombatDataOf(const clsBaseFighter* fighter) {
  return fighter ? fighter->GetCompObj<clsCombatDataComp>() : nullptr;
}

clsCombatDataComp* HeroCombatData() { return CombatDataOf(HeroFighter()); }

void CountHit(const clsBaseFighter& target, const HitInfo& hit) {
  const clsBaseFighter* const attacker = FindFighter(hit.AttackerId);
  if (hit.IsMiss || attacker == &target || !(global().IsLocalMode || hit.IsNotSync)) return;
  const double damage = std::ceil(hit.Damage);
  const bool isHeros = attacker && attacker->IsHero();
  if (clsCombatDataComp* const dealer = CombatDataOf(attacker)) {
    if (isHeros) dealer->UpdataCombat();
    dealer->AddHurtSum(damage);
  }
  if (clsCombatDataComp* const taker = CombatDataOf(&target)) {
    if (!isHeros) taker->UpdataHitSum();
    taker->AddHitNumSum(damage);
  }
}

void CountKill(const clsBaseFighter& victim) {
  const Camps& CAMP = campMgr().CAMP;
  const std::array counted{CAMP.MONSTER, CAMP.MONSTER2, CAMP.MONSTER_NPC, CAMP.MONSTER_W,
                           CAMP.MONSTER_WW};
  if (!victim.IsMonster() || std::ranges::count(counted, victim.GetCamp()) == 0) return;
  if (clsCombatDataComp* const hero = HeroCombatData()) hero->KillMonster(victim.GetId());
}

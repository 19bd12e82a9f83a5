#pragma once

#include "combat/battle/stage/stage.h"
#include "combat/battle/statistics/comboCount.h"
#include "combat/battle/statistics/moveTips.h"
#include "core/pool.h"
#include "world/component/baseComp.h"

class clsBaseFighter;
struct HitInfo;

// What a player or a companion has done and suffered in this fight. The sums of players, and of the
// hero's companions, also go into the stage's CombatStat.
class clsCombatDataComp : public Comp<CompType::CombatDataComp, clsBaseFighter> {
  GAME_CLASS(clsCombatDataComp, clsBaseComp)

 public:
  explicit clsCombatDataComp(clsBaseFighter& owner);

  void OnUpdate() override { m_Combo.OnUpdate(); }
  void OnDestroy() override;

  void UpdataCombat();                                         // the hero has landed a hit
  int GetCombatNum() const { return m_Combo.GetCombatNum(); }  // of this series, or of the last
  int GetRunningCombo() const { return m_Combo.GetRunningCombo(); }
  void UpdataHitSum() { SetHitSum(GetHitSum() + 1); }

  void AddHurtSum(double Num);
  void AddHitNumSum(double Num);
  void AddCureSum(double Num);
  void ChangeConfineStatu(bool isOpen);
  void SaveSums() const;  // into the CombatStat, whoever owns it

  void KillMonster(int MonsterId) { ++m_KillMonsterList[MonsterId]; }
  int GetMonsterKillById(int MonsterId) const;
  int GetAllMonsterKill() const;
  void UpdateItemNum() { SetItemNum(GetItemNum() + 1); }

  MoveTips moveTips;

  SAVE_VAR(int, HighestCombo)
  SAVE_VAR(int, HitSum)          // hits taken
  SAVE_VAR(double, HurtSum)      // damage dealt
  SAVE_VAR(double, HitNumSum)    // damage taken
  SAVE_VAR(double, CureSum)      // healing done
  SAVE_VAR(double, ConfineHurt)  // damage dealt since a buff last opened its window
  SAVE_VAR(double, MoneyNum)     // picked up
  SAVE_VAR(int, ItemNum)

 private:
  void StatAllNumByType(double CombatSums::*NumType, double Num) const;

  ComboCount m_Combo;
  PoolMap<int, int> m_KillMonsterList;
  bool m_IsConfineHurt = false;
};

// Or none: monsters and shadows have none.
clsCombatDataComp* CombatDataOf(const clsBaseFighter* fighter);
clsCombatDataComp* HeroCombatData();

// Counts a hit for both sides. Online that waits for the server's word of it.
void CountHit(const clsBaseFighter& target, const HitInfo& hit);
void CountKill(const clsBaseFighter& victim);  // a hostile monster is the hero's, whoever struck

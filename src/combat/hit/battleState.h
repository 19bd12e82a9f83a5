#pragma once

#include <cstdint>

class clsBaseFighter;

// What follows from the damage that a fighter deals and takes: it counts as in battle for a while,
// and it steals life, which is paid out twice a second at most.
class BattleState {
 public:
  explicit BattleState(clsBaseFighter& owner) : m_Owner(owner) {}

  void OnUpdate();
  void EnterBattle();
  bool IsInBattle() const { return m_IsInBattle; }
  void OnSuckBlood(const clsBaseFighter& Target, int SkillId, double Damage);

 private:
  void DoSuckBloodHeal();

  clsBaseFighter& m_Owner;
  double m_SuckBloodHeal = 0;
  std::int64_t m_LastSuckBloodTime = 0, m_LastBattleTime = 0;  // ms
  bool m_IsInBattle = false;
};

#pragma once

#include <memory>

#include "base/clsCoreObj.h"
#include "sim/simBuffs.h"
#include "sim/simScene.h"

// A player or a monster as the server of a shared stage keeps it: health, death and buffs. It tells
// all who watch the scene of each change.
class SimFighter {
 public:
  SimFighter(const SimScene& scene, const Table& object);

  const Value& GetUid() const { return m_Uid; }
  clsCoreObj& Attributes() const { return *m_Attributes; }  // by the tables that the clients use
  double GetHp() const { return m_Hp; }
  double GetMaxHp() const;
  bool IsAlive() const { return m_Hp > 0; }

  // The dead take neither.
  void SubHp(double amount, int DeadType = 0);
  void AddHp(double amount);
  void Vanish() { m_Hp = 0; }  // a death that the clients play by themselves
  void Revive() { SetHp(GetMaxHp()); }

  void Tell(Name message, const Args& fields) const { m_Scene.Tell(message, fields); }
  void TellState(const Viewer& viewer) const;  // to a client that has just made the fighter

  SimBuffs buffs{*this};

 private:
  void SetHp(double Hp);

  const SimScene& m_Scene;
  Value m_Uid;
  std::unique_ptr<clsCoreObj> m_Attributes;
  double m_Hp;
};

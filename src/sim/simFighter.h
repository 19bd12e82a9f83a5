#pragma once

#include <map>
#include <memory>

#include "base/clsCoreObj.h"
#include "combat/fighter/armour.h"
#include "sim/simBuffs.h"
#include "sim/simScene.h"

struct PeakAttrRow;

// A player or a monster as the server of a shared stage keeps it: health, death and buffs. It tells
// all who watch the scene of each change.
class SimFighter : public Tracked {
 public:
  using All = std::map<ObjUid, SimFighter>;

  SimFighter(const SimScene& scene, const Table& object, All& all);

  const Value& GetUid() const { return m_Uid; }
  clsCoreObj& Attributes() const { return *m_Attributes; }  // by the tables that the clients use
  double GetHp() const { return m_Hp; }
  double GetMaxHp() const;
  bool IsAlive() const { return m_Hp > 0; }
  bool IsThere() const { return IsAlive() && Object(); }  // and its player not away

  // The dead take neither.
  void SubHp(double amount, int DeadType = 0);
  void AddHp(double amount);
  void WearArmour(double amount);  // of a boss, by a player's blow
  void Vanish() { m_Hp = 0; }  // a death that the clients play by themselves
  void Revive() { SetHp(GetMaxHp()); }
  // From now on it is the companion whom the row names, with that strength alone.
  void TakePeak(const PeakAttrRow& peak);

  SimFighter* FindOther(ObjUid uid) const;  // or none
  double DistanceTo(const SimFighter& other) const;
  // The living, by their last reports: around it, or around another place.
  std::vector<ObjUid> InRange(const HaloRange& range, std::optional<Vec2> centre = {}) const;

  void TakeSkillHit(const SimFighter& attacker, int SkillId) const;  // its client works it out
  void Tell(Name message, const Args& fields) const { m_Scene.Tell(message, fields); }
  void TellState(const Viewer& viewer) const;  // to a client that has just made the fighter

  SimBuffs buffs{*this};
  bool hasStartedFight = false;  // of a monster: its bar shows from then on

 private:
  void SetHp(double Hp);
  void TellPeak(const Viewer& viewer) const;
  Value Object() const { return m_Scene.AllSceneObjs()[m_Uid]; }  // nothing while it is away
  int GetCamp() const;

  const SimScene& m_Scene;
  All& m_All;
  Value m_Uid;
  std::unique_ptr<clsCoreObj> m_Attributes;
  Armour m_Armour;
  double m_Hp;
  const PeakAttrRow* m_Peak = nullptr;
};

#pragma once

#include "combat/buff/buffList.h"
#include "combat/buff/buffRules.h"
#include "sim/simScene.h"

class SimFighter;

// The buffs of one fighter in a shared stage: stacking, life, and those deciding hooks that need no
// client. What a buff holds is given back at its end, so no destroy hook runs.
class SimBuffs {
 public:
  struct Holds {
    Table counters;  // a list of {key, value}
    bool isNoHurt = false, isNoHitAct = false;
  };
  struct Buff : clsBuffData, Holds {
    Buff(const BuffRow& config, int pid, BuffArgs values);

    BuffClock clock;
  };

  explicit SimBuffs(SimFighter& owner) : m_Owner(owner) {}

  void Add(const BuffRow& row, const BuffArgs& args);
  void DelById(int BuffId);
  void Clear();
  void Step();  // those of the dead end

  void TellAll(const Viewer& viewer) const;

 private:
  void Begin(Buff& buff);
  void End(Buff& buff, Name reason);
  void TakeBack(const Buff& buff, Name reason);
  void TellOf(const Buff& buff, const Viewer& viewer) const;

  SimFighter& m_Owner;
  BuffList m_Buffs;
  int m_LastPid = 0;
};

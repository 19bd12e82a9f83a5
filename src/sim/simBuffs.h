#pragma once

#include "combat/buff/buffList.h"
#include "combat/buff/buffRules.h"
#include "sim/simScene.h"

class SimFighter;

// The buffs of one fighter in a shared stage: stacking, life, and what their hooks make them hold.
class SimBuffs {
 public:
  struct Buff : clsBuffData {
    Buff(const BuffRow& config, int pid, BuffArgs values);
    std::optional<double> GetLife() const override;

    BuffClock clock;
    Table counters;  // a list of {key, value}
    bool isNoHurt = false, isNoHitAct = false;
    bool isShield = false;  // of AbsorbValue points
    ObjUid partner = 0;     // to whom it is linked,
    std::weak_ptr<clsBuffData> farEnd = {};  // which has that for as long
  };

  explicit SimBuffs(SimFighter& owner) : m_Owner(owner) {}

  Buff* Add(const BuffRow& row, const BuffArgs& args);  // the one that stands for it now, or none
  bool Has(int BuffId) const { return m_Buffs.Has(BuffId); }
  void End(Buff& buff, Name reason);
  void DelById(int BuffId);
  void Clear();
  void Step();  // those of the dead end

  // Each is given back at the end of the buff.
  void HoldCounter(Buff& buff, Name counter, double value);
  void HoldNoHurt(Buff& buff);
  void HoldNoHitAct(Buff& buff);
  void Link(Buff& buff, SimFighter& partner, const BuffRow& farEnd);

  // What the shields leave of it. No message tells a client of one, so they are kept here.
  double Absorb(double damage);

  void TellAll(const Viewer& viewer) const;

 private:
  void Begin(Buff& buff);
  void TakeBack(const Buff& buff, Name reason);
  void TellOf(const Buff& buff, const Viewer& viewer) const;
  void CountIn(const Buff& buff);

  SimFighter& m_Owner;
  BuffList m_Buffs;
  int m_LastPid = 0;
};

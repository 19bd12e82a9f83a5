#pragma once

#include <optional>

#include "core/handle.h"
#include "core/pool.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
struct HitInfo;

// The enemies that a fighter has noticed, each with its threat. They enter by coming near or by
// hitting it, and leave by dying or going far away. The target changes for a tenth more threat.
class clsHatredMgr {
 public:
  explicit clsHatredMgr(clsBaseFighter& owner);

  void OnUpdate();

  // Each gives none if there is none.
  clsBaseFighter* GetTarget();
  clsBaseFighter* GetCommonTarget();  // that its group has alarmed it with; never too far away
  std::optional<double> GetHatred(const clsBaseFighter& enemy) const;
  // Adds the `count` greatest threats; before them, and not counted, one who holds it by a taunt.
  void GetTargetList(int count, PoolVector<Ref<clsBaseFighter>>& list);

  void OnHit(clsBaseFighter* attacker, const HitInfo& hit);
  void IntoField(clsBaseFighter& enemy);
  void UpdateByCommonTarget(clsBaseFighter& enemy, double leastHatred);
  void AddHatredValue(clsBaseFighter& enemy, double value);
  void SubHatredValue(const clsBaseFighter& enemy, double value);
  void RemoveFighter(const clsBaseFighter& enemy);

  // Does nothing while it has no target. The target then stays until the release.
  void TauntTarget(clsBaseFighter& taunter);
  void ReleaseTaunt() { m_LockTarget = false; }

 private:
  struct Entry {
    Ref<clsBaseFighter> enemy;
    ObjUid uid;
    int arrival;  // decides among equal threats
    double Hatred = 0;
  };

  Entry* Find(const clsBaseFighter* enemy);
  Entry* AddFighter(clsBaseFighter& enemy);  // none for the dead and for its own camp
  void DropGone();
  void DropGoneTargets();
  void AfterRemoval();
  void CheckTarget();
  void CheckField();

  clsBaseFighter& m_Owner;
  const double m_GuardDistance, m_MissingDistance;
  PoolVector<Entry> m_HatredList;  // by uid
  PoolVector<const Entry*> m_Ranking;
  Ref<clsBaseFighter> m_Target, m_CommonTarget;
  int m_CurFrame = 1, m_Arrivals = 0;
  bool m_LockTarget = false;
};

// How far a fighter notices enemies, and how far it keeps after them.
double GuardDistanceOf(const clsBaseFighter& fighter);
double MissingDistanceOf(const clsBaseFighter& fighter);

#pragma once

#include "combat/hitInfo.h"
#include "core/pool.h"

// Whom a fighter's attacks have struck.
class Strikes {
 public:
  // A key of an animation strikes a fighter once in each play.
  bool HasStruck(ObjUid target, const HitData& key) const;
  void Record(ObjUid target, const HitData& key);
  void Forget() { m_HitRecord.clear(); }
  void Restart() {
    Forget();
    m_CurAtkBoxIndex = 0;
  }

  int m_CurAtkBoxIndex = 0;                  // of the key that has struck last
  const TargetList* m_TargetList = nullptr;  // while its hits are dealt
  int m_TargetListNum = 0;                   // stays afterwards
  PoolVector<ObjUid> CurAttackTargets;       // of the last frame that had any
  int m_LastBurst = -1;                      // the scene's frame: one victim bursts in each
  bool m_IsDamageChangeHeal = false;         // its hits heal

 private:
  PoolVector<std::pair<ObjUid, const HitData*>> m_HitRecord;
};

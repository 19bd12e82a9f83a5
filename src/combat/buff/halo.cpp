#include "combat/buff/halo.h"

#include <algorithm>

#include "combat/buff/buffContext.h"
#include "combat/buff/buffData.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

namespace {

void RunHaloHook(const BuffHook& hook, clsBuffData& buff, clsBaseFighter& owner, ObjUid uid) {
  clsBaseFighter* const other = FindFighter(uid);
  if (other && other->IsRunHere()) RunHook(hook, buff, owner, other);
}

}  // namespace

PoolVector<ObjUid> GetObjInRange(const clsBaseFighter& centre, const HaloRange& range) {
  PoolVector<ObjUid> found;
  roster().ForNear(centre.GetPosition(), range.Range, [&](const clsBaseFighter& other) {
    if (!other.IsAlive() || other.IsTriggerObj()) return;
    if (&other == &centre && !range.IsIncludeSelf) return;
    if (centre.IsEnemyOf(other, false) == range.IsEnemy) found.push_back(other.GetObjUid());
  });
  return found;
}

// The list is right before each hook, as any of them may end the buff.
void Halo::Check(const HaloRange& range, clsBuffData& buff, clsBaseFighter& owner) {
  if (buff.IsEnding()) return;
  const PoolVector<ObjUid> near = GetObjInRange(owner, range);

  for (std::size_t i = 0; i < m_HaloInObjList.size();) {
    const ObjUid uid = m_HaloInObjList[i];
    if (std::ranges::count(near, uid) > 0) {
      ++i;
      continue;
    }
    std::erase(m_HaloInObjList, uid);
    RunHaloHook(buff.level.EventHaloLeave, buff, owner, uid);
  }
  for (const ObjUid uid : near) {
    if (buff.IsEnding() || std::ranges::count(m_HaloInObjList, uid) > 0) continue;
    m_HaloInObjList.push_back(uid);
    RunHaloHook(buff.level.EventHaloEnter, buff, owner, uid);
  }
}

void Halo::End(clsBuffData& buff, clsBaseFighter& owner) {
  watched.reset();
  for (const ObjUid uid : std::exchange(m_HaloInObjList, {})) {
    RunHaloHook(buff.level.EventHaloLeave, buff, owner, uid);
  }
}

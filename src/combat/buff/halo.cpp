#include "combat/buff/halo.h"

#include <algorithm>

#include "combat/buff/buffContext.h"
#include "combat/buff/buffData.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

namespace {

Halo::OnCross HaloHooksOf(clsBuffData& buff, clsBaseFighter& owner) {
  return [&buff, &owner](ObjUid uid, bool enters) {
    clsBaseFighter* const other = FindFighter(uid);
    if (!other || !other->IsRunHere()) return;
    RunHook(enters ? buff.level.EventHaloEnter : buff.level.EventHaloLeave, buff, owner, other);
  };
}

}  // namespace

PoolVector<ObjUid> GetObjInRange(const clsBaseFighter& centre, const HaloRange& range) {
  PoolVector<ObjUid> found;
  roster().ForNear(centre.GetPosition(), range.Range, [&](const clsBaseFighter& other) {
    // The dead take no buffs. Who rises comes in anew.
    if (!other.IsAlive() || other.IsTriggerObj()) return;
    if (&other == &centre && !range.IsIncludeSelf) return;
    if (centre.IsEnemyOf(other, false) == range.IsEnemy) found.push_back(other.GetObjUid());
  });
  return found;
}

void Halo::Check(const HaloRange& range, clsBuffData& buff, clsBaseFighter& owner) {
  if (!buff.IsEnding()) Admit(GetObjInRange(owner, range), buff, HaloHooksOf(buff, owner));
}

void Halo::End(clsBuffData& buff, clsBaseFighter& owner) {
  watched.reset();
  for (const ObjUid uid : std::exchange(m_HaloInObjList, {})) HaloHooksOf(buff, owner)(uid, false);
}

// The list is right before each hook, as any of them may end the buff.
void Halo::Admit(std::span<const ObjUid> near, const clsBuffData& buff, const OnCross& onCross) {
  for (std::size_t i = 0; i < m_HaloInObjList.size();) {
    const ObjUid uid = m_HaloInObjList[i];
    if (std::ranges::count(near, uid) > 0) {
      ++i;
      continue;
    }
    std::erase(m_HaloInObjList, uid);
    onCross(uid, false);
  }
  for (const ObjUid uid : near) {
    if (buff.IsEnding() || std::ranges::count(m_HaloInObjList, uid) > 0) continue;
    m_HaloInObjList.push_back(uid);
    onCross(uid, true);
  }
}

/*
 * Remembers struck targets by the address of the key, so keys with equal contents still count
 * separately.
 */
#include "combat/hit/strikes.h"

#include <algorithm>

bool Strikes::HasStruck(ObjUid target, const HitData& key) const {
  return std::ranges::count(m_HitRecord, std::pair(target, &key)) > 0;
}

void Strikes::Record(ObjUid target, const HitData& key) {
  m_HitRecord.emplace_back(target, &key);
  m_CurAtkBoxIndex = key.AtkBoxIndex;
}

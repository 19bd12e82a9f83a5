/*
 * Keeps a fighter's shields in order of age and lets them take damage from the front of the list.
 */
#include "combat/hit/shields.h"

#include <algorithm>

#include "base/userHub.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"

void Shields::AddDamageAbsorb(int Key, double AbsorbValue) {
  // A known key gets new points but keeps its place in the order; a new one goes to the end.
  const auto known = std::ranges::find(m_DamageAbsorbList, Key, &Shield::key);
  (known != m_DamageAbsorbList.end() ? *known : m_DamageAbsorbList.emplace_back()) = {Key,
                                                                                      AbsorbValue};
}

void Shields::RemoveDamageAbsorb(int Key) {
  std::erase_if(m_DamageAbsorbList, [Key](const Shield& shield) { return shield.key == Key; });
}

double Shields::AbsorbDamage(double Damage, HitInfo& hit) {
  // All points are taken before anybody hears of it: the end of a buff may bring a new shield.
  PoolVector<Shield> struck;
  double left = Damage;
  while (left > 0 && !m_DamageAbsorbList.empty()) {
    Shield& oldest = m_DamageAbsorbList.front();
    // Damage 100 against shields of 30 and 50 takes 30, then 50, and leaves 20. Points below 0
    // take nothing, and that shield is dropped.
    const double taken = std::clamp(oldest.points, 0.0, left);
    oldest.points -= taken;
    left -= taken;
    // Copied after the points are taken and before the erase, which ends the life of the
    // reference.
    struck.push_back(oldest);
    if (oldest.points <= 0) m_DamageAbsorbList.erase(m_DamageAbsorbList.begin());
  }

  for (const Shield& shield : struck) {
    if (m_Owner.IsHero()) UserHub().DispatchEvent("ShellBuffVal"_n, {shield.key, shield.points});
    m_Owner.GetBuffMgr().OnShieldStruck(shield.key, shield.points);
  }
  hit.IsAbsorb = left < Damage;
  // This is the whole damage, not the part taken: 100 in the example above, not 80.
  if (hit.IsAbsorb) hit.AbsorbDamage = Damage;
  return left;
}

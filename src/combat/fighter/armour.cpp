#include "combat/fighter/armour.h"

#include <algorithm>

#include "base/clsCoreObj.h"

bool Armour::Wear(clsCoreObj& boss, double damage, std::int64_t nowMs) {
  constexpr double kShareOfHealth = 0.3;  // with which all of it goes
  return Lose(boss, damage / (boss.GetByName("MaxHp"_n).Number() * kShareOfHealth), nowMs);
}

bool Armour::Lose(clsCoreObj& boss, double share, std::int64_t nowMs) {
  constexpr int kOpenMs = 10500;  // a little longer than the buffs of a broken armour
  const double most = boss.GetByName("MaxFaintVal"_n).Number();
  if (most <= 0 || share <= 0 || nowMs < m_FullAgainMs) return false;

  const double whole = boss.GetByName("FaintVal"_n).Number();
  const double left = (whole > 0 ? whole : most) - most * share;
  if (left <= 0) m_FullAgainMs = nowMs + kOpenMs;
  return boss.SetByName("FaintVal"_n, std::max(left, 0.0));
}

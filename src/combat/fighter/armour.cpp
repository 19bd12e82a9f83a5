#include "combat/fighter/armour.h"

#include <algorithm>

#include "base/clsCoreObj.h"

bool Armour::Wear(clsCoreObj& boss, double damage, std::int64_t nowMs) {
  constexpr double kShareOfHealth = 0.3;  // with which all of it goes
  constexpr int kOpenMs = 10500;          // a little longer than the buffs of a broken armour
  const auto number = [&](Name attribute) { return boss.GetByName(attribute).Number(); };
  const double most = number("MaxFaintVal"_n);
  if (most <= 0 || damage <= 0 || nowMs < m_FullAgainMs) return false;

  const double before = number("FaintVal"_n) > 0 ? number("FaintVal"_n) : most;
  const double left = before - most * damage / (number("MaxHp"_n) * kShareOfHealth);
  if (left <= 0) m_FullAgainMs = nowMs + kOpenMs;
  return boss.SetByName("FaintVal"_n, std::max(left, 0.0));
}

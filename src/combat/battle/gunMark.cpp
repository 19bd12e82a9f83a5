#include "combat/battle/gunMark.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "combat/fighter/fighter.h"
#include "core/math.h"

namespace {

constexpr double kPatience = 2000;  // ms

double MarkTime() { return static_cast<double>(battleClock().NowMs()); }

}  // namespace

double GunMark::CostOf(const clsSceneObj& hero, const clsBaseFighter& enemy, double gap) const {
  constexpr double kAhead = 80;           // degrees: beyond that he would shoot behind himself
  constexpr double kLoyalty = 200;        // so much nearer another one has to be
  constexpr double kWorse = 10 * kReach;  // than all who lack the fault
  const Vec3 middle = enemy.sockets.GetCenterPoint(), chest = hero.GetPosition() + Vec3{0, 130, 0};
  double cost = math::distance3(chest, middle);
  if (m_Marked == &enemy) cost -= kLoyalty;
  if (gap > kAhead) cost += kWorse;
  if (enemy.GetNoHurt() || host().world.FullTest(chest, middle)) cost += 2 * kWorse;
  if (std::ranges::count(m_InVain, &enemy)) cost += 4 * kWorse;
  return cost;
}

void GunMark::Follow(clsSceneObj* marked, bool shoots) {
  if (!shoots) m_InVain.clear();
  const double hp = marked ? marked->GetHp() : 0;
  if (!shoots || m_Marked != marked || m_Hp != hp) {
    m_Marked = marked;
    m_Hp = hp;
    m_Since = MarkTime();
  } else if (MarkTime() - m_Since > kPatience && !std::ranges::count(m_InVain, marked)) {
    m_InVain.push_back(marked);
  }
}

void GunMark::AimByHand() { m_HandUntil = MarkTime() + kPatience; }
bool GunMark::IsAimedByHand() const { return MarkTime() < m_HandUntil; }

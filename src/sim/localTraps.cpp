#include "sim/localTraps.h"

#include <utility>

#include "base/const.h"
#include "base/guarded.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/skillInfo.h"
#include "sim/simScene.h"
#include "world/kind/triggerRow.h"

namespace {

// Whether anybody was caught.
bool SpringTrap(const LocalTraps::Trap& trap, clsBaseFighter& owner) {
  bool isSprung = false;
  roster().ForNear({trap.place.x, 0, trap.place.y}, trap.row->TrapRange, [&](clsBaseFighter& prey) {
    if (!owner.IsAvailableTarget(TargetType::Enemy, &prey, true)) return;
    isSprung = true;
    const SkillInfo* const skill = SkillInfo::kTable.Find(trap.SkillId);
    if (!skill) return;
    HitInfo hit = SkillFuncs::CreateHitInfo(owner, prey, 1);
    Guarded([&] { skill->Run(SkillPhase::Hit, owner, prey, hit); });
    if (hit.Damage > 0) prey.hits.OnHitEffect(hit);
  });
  return isSprung;
}

bool IsTrapSpent(LocalTraps::Trap& trap) {
  constexpr double kArmingTime = 0.5;
  const double age = ++trap.frames * Const::FPS_TIME;
  clsBaseFighter* const owner = FindFighter(trap.Owner);
  if (!owner || age > trap.row->TrapLife) return true;
  return age >= kArmingTime && trap.row->TrapRange > 0 && SpringTrap(trap, *owner);
}

}  // namespace

// A trap that springs may lay others.
void LocalTraps::Step(SimScene& scene) {
  for (std::size_t i = m_Traps.size(); i-- > 0;) {
    Trap trap = m_Traps[i];
    const bool isSpent = IsTrapSpent(trap);
    if (i >= m_Traps.size()) return;  // the scene has gone
    m_Traps[i] = trap;
    if (!isSpent) continue;
    m_Traps.erase(m_Traps.begin() + static_cast<std::ptrdiff_t>(i));
    scene.DelSceneObj(trap.Uid);
  }
}

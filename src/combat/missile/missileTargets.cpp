/*
 * Chooses fighters for the behaviours of a missile by walking the roster once per call and keeping
 * the best candidate so far. Two of the searches start from the shooter and share MayAimAt as
 * their filter. The third starts from the fighter struck last and leaves the choice of valid
 * targets to the missile's own CheckHit. Nothing is remembered between calls, and callers must
 * expect a null result.
 */
#include "combat/missile/missileTargets.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "base/client.h"
#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/missile/missile.h"
#include "core/math.h"

namespace {

// The shooter himself and the dead are out even if the missile may hit its own camp.
bool MayAimAt(const clsMissile& missile, const clsBaseFighter& fighter) {
  const clsBaseFighter& shooter = missile.GetFighter();
  if (&fighter == &shooter || fighter.IsDead()) return false;
  return missile.rules.CanHitSelfCamp || shooter.IsEnemyOf(fighter, true);
}

}  // namespace

clsBaseFighter* GetMinAngleFighter(const clsMissile& missile, double mostYaw, double mostPitch) {
  constexpr double kRounding = 1e-6;
  const clsBaseFighter& shooter = missile.GetFighter();
  // The rotation is half a turn away from the yaw that directions use, where 0 is +z.
  const double ahead = shooter.GetRotationY() + Const::PI;
  const Vec3 front{std::sin(ahead), 0, std::cos(ahead)};
  // Saves most angles, and their roots.
  const auto signedSquare = [](double x) { return x * std::abs(x); };
  // The limit is capped at pi because the cosine rises again beyond it. The small rounding term
  // loosens the quick test, so that it does not drop a fighter whom the exact one would take.
  double least = signedSquare(std::cos(std::min(mostYaw, std::numbers::pi)) - kRounding);
  const Vec3 from = shooter.GetPosition();
  clsBaseFighter* best = nullptr;
  roster().ForEach([&](clsBaseFighter& fighter) {
    const Vec3 apart = fighter.GetPosition() - from;
    const double along = apart.x * front.x + apart.z * front.z;
    // Compares cosines without a root; the kept sign tells ahead from behind. For a limit of 60
    // degrees least is about 0.25: somebody 10 away at 45 degrees has 50 against 25 and stays, at
    // 120 degrees he has -25 and is dropped.
    if (signedSquare(along) < least * (apart.x * apart.x + apart.z * apart.z)) return;
    if (!MayAimAt(missile, fighter) || fighter.GetIgnoreHatred()) return;
    const auto way = missileMotion::Along(apart);
    const double turn = std::abs(math::RelativeRad(ahead, way.yaw));
    if (turn >= mostYaw || std::abs(way.pitch) >= mostPitch) return;
    // Narrows the search to the angle just found. Pitch is a fixed limit and plays no part in the
    // ranking.
    mostYaw = turn;
    least = signedSquare(std::cos(turn) - kRounding);
    best = &fighter;
  });
  return best;
}

clsBaseFighter* GetRandomTargetInRange(const clsMissile& missile, double range) {
  const Vec3& centre = missile.GetFighter().GetPosition();
  clsBaseFighter* chosen = nullptr;
  int seen = 0;
  bool isThreat = false;  // a thing such as a rune is chosen only if there is nobody else
  roster().ForNear(centre, range, [&](clsBaseFighter& fighter) {
    if (!MayAimAt(missile, fighter) || math::distance3(centre, fighter.GetPosition()) > range)
      return;
    if (fighter.GetIgnoreHatred() && isThreat) return;
    // The first real threat sets the count back to 0, so the next draw is from 1 to 1 and surely
    // replaces a thing chosen before.
    if (!fighter.GetIgnoreHatred() && !std::exchange(isThreat, true)) seen = 0;
    // Gives equal chances without a list: the third candidate wins with 1/3, and the first two
    // keep 1/2 * 2/3 = 1/3 each.
    if (host().time.Random(1, ++seen) == 1) chosen = &fighter;
  });
  return chosen;
}

clsBaseFighter* GetNextEnemy(const clsMissile& missile) {
  const clsBaseFighter* const last = missile.GetHitter();
  if (!last) return nullptr;
  clsBaseFighter* nearest = nullptr;
  double least = std::numeric_limits<double>::infinity();
  roster().ForEach([&](clsBaseFighter& fighter) {
    const double way = math::distance3Square(last->GetPosition(), fighter.GetPosition());
    // The fighter struck last is at distance 0 from himself and would win if he were not left out.
    if (way >= least || &fighter == last) return;
    if (fighter.GetIgnoreHatred() || !missile.CheckHit(fighter)) return;
    least = way;
    nearest = &fighter;
  });
  return nearest;
}

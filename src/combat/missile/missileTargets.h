#pragma once

#include <numbers>

class clsBaseFighter;
class clsMissile;

// Whom the behaviours of a missile choose. Each may give none.

// The one nearest to where the shooter looks, within so many radians to the side and up or down.
clsBaseFighter* GetMinAngleFighter(const clsMissile& missile, double mostYaw = std::numbers::pi,
                                   double mostPitch = std::numbers::pi / 2);
// Around the shooter.
clsBaseFighter* GetRandomTargetInRange(const clsMissile& missile, double range);
// The nearest to the one that it has just struck.
clsBaseFighter* GetNextEnemy(const clsMissile& missile);

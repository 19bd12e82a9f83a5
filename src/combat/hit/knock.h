#pragma once

#include "combat/hitInfo.h"

// The mathematics of being knocked about.
namespace knock {

inline constexpr int kReacts = 1, kStandsFirm = 2, kOnlyShakes = 3;  // NoHitAct
inline constexpr int kLeft = 1, kMiddle = 2, kRight = 3;             // AtkDir

int Frames(double ms);  // rounded up

// Away from a volume that strikes all round, else the way that the attacker looks.
double Direction(const HitInfo& hit, double attackerYaw, const Vec3& target);

// The animations of a stagger and of the return from it either leave time to stand stiff, or play
// faster. All in ms.
struct Fit {
  double stiff = 0;
  double speed = 1;
};
Fit FitStiff(double hurtTime, double returnTime, double Stiff, double hitStop);

// Until a body that starts so high over the ground, so fast upwards, has come down.
int FlightFrames(double height, double speedUp);

}  // namespace knock

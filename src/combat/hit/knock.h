#pragma once

#include "combat/hitInfo.h"

// The mathematics of being knocked about.
namespace knock {

inline constexpr int kReacts = 1, kStandsFirm = 2, kOnlyShakes = 3;  // NoHitAct
inline constexpr int kLeft = 1, kMiddle = 2, kRight = 3;             // AtkDir

int Frames(double ms);  // rounded up

// Of a volume that strikes all round. What comes down on the target itself strikes from its
// attacker.
std::optional<Vec3> Centre(const HitInfo& hit, const Vec3& attacker, const Vec3& target);

// Away from there, else the way that the attacker looks.
double Direction(const HitInfo& hit, const Vec3& attacker, double attackerYaw, const Vec3& target);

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

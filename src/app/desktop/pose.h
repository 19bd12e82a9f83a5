#pragma once

#include "app/desktop/words.h"

class AnimNode;
class Volume;

namespace desktop {

// What a face shows.
ENUM_OF_WORDS(Mood, Calm, Speaking, Fierce, Hurt, Shut);

// How a doll holds itself. Angles are degrees: limbs count from hanging down (90 = to the front),
// `Out` turns a raised arm to its own side.
struct Pose {
  double hip = 80;             // height
  double tilt = 0;             // of the whole body, to the front
  double lean = 0, twist = 0;  // of the upper body
  double rightArm = 30, rightOut = 62, wrist = 126;
  double leftArm = 14, leftOut = 70;
  double rightLeg = -4, leftLeg = 4;
  Mood mood = Mood::Calm;
  bool isAtEase = false;  // the weapon is put away, or held upright
};

// The blow of the running clip that is nearest in time.
struct Blow {
  const Volume* volume = nullptr;  // none if the clip has none
  double sinceMs = 0;              // below 0 before it
  int style = 0;                   // differs from blow to blow
};

Blow NearestBlow(const AnimNode& node);
// By the name and the time of its clip. Where nobody fights, who stands or walks is at ease.
Pose PoseOf(const AnimNode& node, bool isPeaceful);

}  // namespace desktop

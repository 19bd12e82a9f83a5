#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/pose.h"

class Model;

namespace desktop {

// A jointed figure, about 200 high. `place` is that of its feet; it looks along -z. Of `model` come
// only the parts that can be broken off.
void DrawDoll(Figures& figures, const Transform& place, const Model& model, const ModelLook& look,
              const Pose& pose, double seconds);

// The same on four legs and about 75 high.
void DrawBeast(Figures& figures, const Transform& place, const Model& model, const ModelLook& look,
               const Pose& pose, double seconds);

// What has no joints, such as a lamp.
void DrawThing(Figures& figures, const Transform& place, const ModelLook& look);

// On somebody's back, which is at `place`.
void DrawWings(Figures& figures, const Transform& place, const ModelLook& look, double seconds);

// `along` has the length of one of the doll's units.
void DrawWeapon(Figures& figures, const ModelLook& look, const Vec3& grip, const Vec3& along);

}  // namespace desktop

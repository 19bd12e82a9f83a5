#pragma once

#include "core/name.h"
#include "host/scene/transform.h"

// Where a bone rests on a body of the usual size, relative to the model's root. Bones do not move.
Vec3 BoneRest(Name bone);

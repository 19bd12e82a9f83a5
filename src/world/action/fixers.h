#pragma once

#include <span>

#include "core/name.h"

class clsSceneObj;

// The animation with which the state that an object has just entered begins. Most begin with the
// first of their list; some choose by the blow, the direction or the weapon, and turn the object.
Name FixFirstAction(clsSceneObj& object, std::span<const Name> actions);

Name CheckRunDirection(const clsSceneObj& object, std::span<const Name> actions);
// Of a gun's animation: the one for aiming high, "..._up", while the camera looks up.
Name AimedAction(Name action);

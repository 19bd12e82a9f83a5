#pragma once

#include "core/closure.h"

class clsSceneObj;
struct FetterSkillInfo;

// Turns the caster of a joint skill to its target. Gives the step that puts the caster and its
// partner in their places and sets the partner off; it must not outlive the caster.
Closure<void(bool)> StartJointSkill(clsSceneObj& caster, const FetterSkillInfo& info);

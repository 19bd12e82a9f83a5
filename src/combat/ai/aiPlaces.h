#pragma once

#include <optional>

#include "core/vec.h"

class clsBaseFighter;
class clsMonster;
struct AiSkillRow;
struct SceneFile;

// Where an AI sends its fighter.

const SceneFile* SceneFileOf(const clsBaseFighter& fighter);  // or none

// The direction from another one to the fighter; its own back where they stand on one spot.
double DirectionAway(const clsBaseFighter& fighter, const clsBaseFighter& from);
void FaceAtOnce(clsBaseFighter& fighter, const clsBaseFighter& other);

// So far to the side of another one, and so far along its facing; at the fighter's own height.
Vec3 PlaceBeside(const clsBaseFighter& fighter, const clsBaseFighter& other, const Vec2& offset);

// In the nearest of its escape areas, or without one anywhere around.
Vec3 FindEscapePos(const clsMonster& monster);

// Whether a straight jump is possible: a walk leads there, and the ground stays about level.
bool CheckBlock(const Vec3& start, const Vec3& end);
// The end of the shortest jump that brings the target within the skill's NeedDistance.
std::optional<Vec3> GetSuitableJumpPoint(const Vec3& here, const Vec3& target,
                                         const AiSkillRow& skill);

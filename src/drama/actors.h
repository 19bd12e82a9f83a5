#pragma once

#include <string_view>

#include "core/name.h"
#include "core/vec.h"

class clsSceneObj;

// Who plays in the cut-scene by that alias, or none; "zhujue" is the hero. With a command the log
// tells that it cannot be carried out.
clsSceneObj* FindActor(Name alias, std::string_view command = {});
// The hero for an empty type, a monster for "monster", else an NPC; these by the id of their row.
clsSceneObj* FindActor(Name Type, int Id);

// Where somebody can stand who is to go there: if it is another place, the log tells.
Vec2 FindStand(double x, double z);
void PlaceActor(clsSceneObj& actor, double x, double z);  // there, on the ground, standing

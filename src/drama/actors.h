#pragma once

#include <string_view>

#include "core/name.h"

class clsSceneObj;

// Who plays in the cut-scene by that alias, or none; "zhujue" is the hero. With a command the log
// tells that it cannot be carried out.
clsSceneObj* FindActor(Name alias, std::string_view command = {});
// The hero for an empty type, a monster for "monster", else an NPC; these by the id of their row.
clsSceneObj* FindActor(Name Type, int Id);

void PlaceActor(clsSceneObj& actor, double x, double z);  // on the ground, standing

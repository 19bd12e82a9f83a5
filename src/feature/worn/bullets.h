#pragma once

#include "feature/goals.h"

// The hero's guns and all his magazines, each with the way to what can be done with it.
std::vector<Goal> ListArms();

#pragma once

#include <string>
#include <vector>

#include "recipe.h"

// A file as it is heard in play.
struct Heard {
  std::string name;
  Recipe recipe;
  Sound sound;
};

// What a listener would notice first: clicks, delays, wrong levels, what a phone swallows, and
// sounds that nobody tells apart. A line each; none if all is well.
std::vector<std::string> FaultsOf(const std::vector<Heard>& files);

#pragma once

#include <string>

// What the player of the current client sees, for replays to wait for and checks to read:
// "scene=MainScene view=none stage=none result=won hp=900", and " drama=NAME" while a cut-scene
// plays.
std::string StateLine();

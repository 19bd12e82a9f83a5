#pragma once

#include <string>

class Caller;

std::string BarrierToChristmas(Caller& me);  // empty while it may come to the festival's stage
std::string RestAfterDinner(Caller& me);     // empty once it may fight there again

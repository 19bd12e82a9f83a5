#pragma once

#include <string>

class Caller;

bool IsFeatureOpen(Caller& me, int id);
std::string BarrierToFeature(Caller& me, int id);  // empty if it is open
void OpenFeature(Caller& me, int id);  // and tells its client, unless it is open already

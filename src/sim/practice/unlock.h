#pragma once

#include <string>

#include "core/value.h"

class Caller;

// By its name in openfunc_cfg, or its id.
bool IsFeatureOpen(Caller& me, const Value& feature);
std::string BarrierToFeature(Caller& me, const Value& feature);  // empty if it is open
// Refuses, and names the level: the first check of a request that takes or gives something.
bool IsClosed(Caller& me, const Value& feature);
void OpenFeature(Caller& me, int id);  // and tells its client, unless it is open already

struct FeatureOpened {
  int id;
};

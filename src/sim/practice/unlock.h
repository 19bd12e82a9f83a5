#pragma once

#include <string>

#include "core/value.h"

class Account;
struct FuncOpenRow;

bool IsOpenByLevel(const Account& me, const FuncOpenRow& feature);  // or by `AllOpen`
// By its name in openfunc_cfg, or its id.
bool IsFeatureOpen(Account& me, const Value& feature);
std::string BarrierToFeature(Account& me, const Value& feature);  // empty if it is open
// Refuses, and names the level: the first check of a request that takes or gives something.
bool IsClosed(Account& me, const Value& feature);
void OpenFeature(Account& me, int id);  // and tells its client, unless it is open already

struct FeatureOpened {
  int id;
};

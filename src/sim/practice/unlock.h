#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "feature/funcOpenRow.h"

class Account;

// A feature by its id, or by one of kFeaturesInCode.
struct Feature {
  Feature(int id) : id(id) {}
  consteval Feature(const char* name) : Feature(std::string_view(name)) {}
  consteval Feature(std::string_view name) : name(name) {
    if (std::ranges::count(kFeaturesInCode, name) == 0) throw "kFeaturesInCode lacks that name";
  }
  const FuncOpenRow* Row() const { return FuncOpenRow::Find(id ? Value(id) : Value(name)); }

  int id = 0;
  std::string_view name;
};

bool IsOpenByLevel(const Account& me, const FuncOpenRow& feature);  // or by `AllOpen`
bool IsFeatureOpen(Account& me, Feature feature);
std::string BarrierToFeature(Account& me, Feature feature);  // empty if it is open
// Refuses, and names the level: the first check of a request that takes or gives something.
bool IsClosed(Account& me, Feature feature);
void OpenFeature(Account& me, int id);  // and tells its client, unless it is open already

struct FeatureOpened {
  int id;
};

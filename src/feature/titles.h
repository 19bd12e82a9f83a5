#pragma once

#include <map>
#include <set>

#include "base/module.h"
#include "core/table.h"

// The hero's titles, as the server tells them.
class Titles : public Module {
 public:
  Titles();

  struct Told {
    std::map<int, Table> HonorList;  // by id
    std::set<int> Open;              // that can be won
    std::set<int> FullFrameList;     // groups of which the hero has all titles
    int ActivedHonorId = 0;
    int ActivedFrame = 0;  // the group that has become whole last
    double FightAdd = 0;
  };
  const Told& Get() const { return told; }
  // As their window opens, where the new ones stay marked until it opens again.
  enum NewTitle { kNewTitle = 1, kSeenTitle };
  void See();

  void ClearData() override { told = {}; }

 private:
  void Add(const Table& HonorList);

  Told told;
};

Titles& titles();

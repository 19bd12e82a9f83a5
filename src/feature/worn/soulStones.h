#pragma once

#include <map>

#include "combat/services.h"

// The soul stones in the holes of the hero's god bodies.
class SoulStones : public GodBodyService {
 public:
  SoulStones();

  int LevelIn(int type, int hole) const;  // 0 if it is empty
  static int BestFree(int type);          // the level of the best in the bag, or 0
  static int LowestPair(int type);        // the lowest level of which the bag has two, or 0
  bool HasBetter(int type, int worn) const;

  double GetPassiveValue(ObjUid Uid, int ItemId) const override;
  void ClearData() override;

 private:
  void Put(const Value& stone);  // in place of what was there

  struct Told {
    std::map<std::pair<int, int>, int> levels;  // by type and hole
  } told;
};

SoulStones& soulStones();

#pragma once

#include <string>

#include "base/row/rowTable.h"
#include "core/vec.h"
#include "record/item/reward.h"

class Node;
struct StageRow;

// A festival's stage, which a snowman in the town offers.
struct ChristmasRules {
  static const OneRow<ChristmasRules> kTable;
  void Read(RowReader& in);

  Id<StageRow> Stage;
  int Npc = 0;
  Vec2 Place;               // his
  std::string Town;         // the world of the town meanwhile
  int Level = 0;            // from which on one may come
  int Times = 0, Rest = 0;  // dinners a day, and seconds from one to the next fight
  Reward Share, Alone;      // for who has stood until the end, and for who was the only one
};

void ShowFestiveMark(int NpcId, const Ref<Node>& panel);  // over the snowman, once

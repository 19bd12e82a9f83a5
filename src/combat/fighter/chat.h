#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/row/rowTable.h"

// What monsters and companions say in a fight. Tables number the occasions: 3 is a death, 6 a
// flight from a target that has come too near.
struct ChatLine {
  void Read(RowReader& in);

  enum class Place { Panel, Bubble, Report };

  std::vector<int> GroupIds;  // who says it; none = anybody
  std::string Tips;
  Place ChatType = Place::Panel;  // for companions; monsters always speak in a bubble
};

// The lines of one occasion, by type of stage; 0 = in any.
struct ChatRow {
  static const RowTable<ChatRow> kOfMonsters, kOfMercenaries;
  void Read(RowReader& in);

  std::map<int, std::vector<ChatLine>> byStage;
};

// None where the dice of its row's ChatProbability say so, or no line fits. A monster that has
// lines of its own says no others; a companion says those of anybody too.
const ChatLine* DrawMonsterLine(int Id, int ConditionType);
const ChatLine* DrawMercenaryLine(int Id, int ConditionType);

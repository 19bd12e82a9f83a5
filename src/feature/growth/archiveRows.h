#pragma once

#include <map>
#include <string>

#include "base/row/rowTable.h"
#include "record/sheetRows.h"

struct StageRow;

// What is told of a companion once its player has won a stage, and what residents say of it.
struct BiographyRow {
  static const RowTable<BiographyRow> kTable;
  void Read(RowReader& in);
  static const BiographyRow* Of(int companion);  // or none

  int Mercenary = 0;
  Id<StageRow> StageId;
  std::string Text;
  std::map<int, std::string> Words;  // by the NPC
};

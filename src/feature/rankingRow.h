#pragma once

#include <string>

#include "base/row/rowTable.h"

// A ranking that the player can open, by its type, and what its second column shows: an attribute
// of the players, or a figure that the server knows.
struct ToplistRow {
  static const RowTable<ToplistRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string Name, Title;
  ::Name Column;
};

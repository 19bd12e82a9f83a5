#pragma once

#include "base/row/rowTable.h"

// A place of the game. Its columns are read as values.
struct MapResRow : RawRow {
  static const RowTable<MapResRow> kTable;
  void Read(RowReader& in);
};

Name PictureOfMap(const Value& row);  // of a place, from above

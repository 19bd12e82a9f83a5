#pragma once

#include "base/row/rowTable.h"
#include "host/gui/sprites.h"

// A place of the game. Its columns are read as values.
struct MapResRow : RawRow {
  static const RowTable<MapResRow> kTable;
  void Read(RowReader& in);
};

// The present place from above: the picture of its row, failing that one that the window draws from
// the world itself.
struct PlaceMap {
  Hold<Sprite> picture;
  double cells;  // of the walk grid across it
};
PlaceMap MapOfPlace(const Value& row);

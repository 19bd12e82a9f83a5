#pragma once

#include "base/row/rowTable.h"

// Sections of the resource table, for ids to point into.

struct PictureRow : RawRow {
  static const RowTable<PictureRow> kTable;

  void Read(RowReader& in);
};

struct ButtonRow : RawRow {
  static const RowTable<ButtonRow> kTable;
};

struct GaugeRow : RawRow {
  static const RowTable<GaugeRow> kTable;
};

struct TextIconRow : RawRow {
  static const RowTable<TextIconRow> kTable;
};

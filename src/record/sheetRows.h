#pragma once

#include "base/row/rowTable.h"

// The main sheets of the attribute files, for ids to point into. Their columns are read through the
// attributes of the records.

struct MonsterSheetRow : RawRow {
  static const RowTable<MonsterSheetRow> kTable;
};

struct PartSheetRow : RawRow {
  static const RowTable<PartSheetRow> kTable;
};

struct NpcSheetRow : RawRow {
  static const RowTable<NpcSheetRow> kTable;
};

struct MercenarySheetRow : RawRow {
  static const RowTable<MercenarySheetRow> kTable;
  void Read(RowReader& in);

  int id = 0;
};

#pragma once

#include <initializer_list>
#include <vector>

#include "base/row/rowTable.h"

// Stands below the declaration of tables that the game cannot be without:
//
//   const RowTable<WellRow> WellRow::kTable("setting/well_cfg");
//   const NeededRows kNeededWells{&WellRow::kTable};
//
// If one is empty, the table check names it, and so does the practice server, which then lets
// nobody in.
class NeededRows {
 public:
  NeededRows(std::initializer_list<const RowSource*> tables);

  static std::vector<const RowSource*> Missing();
};

namespace needed {

struct SingleRow {
  SingleRow(const RowSource& table, int id);
  static std::vector<SingleRow> Missing();

  const RowSource* table;
  int id;
};

template <class Row, auto id>
inline const SingleRow kRow{Row::kTable, +id};

}  // namespace needed

// A single row that code asks for by its id, as in NeededRow<DonationRow, 2>(). If it is missing,
// the table check names it.
template <class Row, auto id>
const Row& NeededRow() {
  return Row::kTable.At(needed::kRow<Row, id>.id);
}

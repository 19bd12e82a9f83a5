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

#include "base/row/neededRows.h"

#include "base/row/rowStore.h"
#include "base/setting.h"

namespace {

std::vector<const RowSource*>& DeclaredNeeds() {  // filled before main
  static std::vector<const RowSource*> tables;
  return tables;
}

std::vector<needed::SingleRow>& SingleNeeds() {  // as well
  static std::vector<needed::SingleRow> rows;
  return rows;
}

}  // namespace

NeededRows::NeededRows(std::initializer_list<const RowSource*> tables) {
  DeclaredNeeds().insert(DeclaredNeeds().end(), tables);
}

std::vector<const RowSource*> NeededRows::Missing() {
  std::vector<const RowSource*> missing = DeclaredNeeds();
  std::erase_if(missing, [](const RowSource* table) { return setting().Rows().HasAny(*table); });
  return missing;
}

needed::SingleRow::SingleRow(const RowSource& table, int id) : table(&table), id(id) {
  SingleNeeds().push_back(*this);
}

std::vector<needed::SingleRow> needed::SingleRow::Missing() {
  std::vector<SingleRow> missing = SingleNeeds();
  std::erase_if(
      missing, [](const SingleRow& row) { return setting().Rows().IsWritten(*row.table, row.id); });
  return missing;
}

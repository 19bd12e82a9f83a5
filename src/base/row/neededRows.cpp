#include "base/row/neededRows.h"

#include "base/row/rowStore.h"
#include "base/setting.h"

namespace {

std::vector<const RowSource*>& DeclaredNeeds() {  // filled before main
  static std::vector<const RowSource*> tables;
  return tables;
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

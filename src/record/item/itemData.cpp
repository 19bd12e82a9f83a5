#include "record/item/itemData.h"

#include "core/tableTools.h"

void clsItemData::OnCreate(const Value& Oci) {
  UpdateInfo(Oci);  // its row depends on it
  if (const ItemRow* const row = GetItemCfg()) UpdateInfo(row->columns);
  UpdateInfo(Oci);
}

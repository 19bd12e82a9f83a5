#include "record/item/itemData.h"

#include "core/tableTools.h"

void clsItemData::OnCreate(const Value& Oci) {
  UpdateInfo(Oci);  // its row depends on it
  if (const ItemRow* const row = GetItemCfg()) UpdateInfo(row->columns);
  UpdateInfo(Oci);
}

bool clsItemData::HasGrown() const {
  const bool beginsAtOne =
      GetCategory() == "防具" || GetCategory() == "魂石" || GetCategory() == "子弹";
  return GetLevel() > (beginsAtOne ? 1 : 0) || GetExp() > 0 || GetStarLv() > 0 ||
         !GetExtraInfo().Empty() || !GetAttributeInfos().Empty();
}

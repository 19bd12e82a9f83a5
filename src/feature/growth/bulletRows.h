#pragma once

#include "record/item/itemRow.h"

// Magazines, the items of the kind "子弹", and the guns that take them.

const ItemRow* FindMagazine(int ItemId);  // none if it is something else
bool TakesMagazine(const ItemRow& gun, const ItemRow& magazine);

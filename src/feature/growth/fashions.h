#pragma once

#include <utility>

#include "core/handle.h"

class clsComp2D;
class clsCompBaseUI;
class clsMercenaryData;

bool CanMakeFashion(const clsMercenaryData& companion);  // one that its player lacks
bool HasNewFashion(const clsMercenaryData& companion);   // that its player has not looked at
// Tells that he can wear one from now on, of which his player has so many.
Ref<clsComp2D> TellNewFashion(int companion, int fashion, int owned, int best);
// A companion, and what his player looks at. The frame of what he lacks stays open until he has it.
using OpenedItem = std::pair<int, int>;
// The page of what a companion wears for its looks.
void ShowFashions(clsCompBaseUI& page, clsMercenaryData& companion, OpenedItem& opened);

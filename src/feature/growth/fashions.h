#pragma once

#include <utility>

class clsCompBaseUI;
class clsMercenaryData;

bool CanMakeFashion(const clsMercenaryData& companion);  // one that its player lacks
// A companion, and what he lacks: its frame stays open until he has it.
using OpenedItem = std::pair<int, int>;
// The page of what a companion wears for its looks.
void ShowFashions(clsCompBaseUI& page, clsMercenaryData& companion, OpenedItem& opened);

#pragma once

class clsCompBaseUI;
class clsMercenaryData;

bool CanMakeFashion(const clsMercenaryData& companion);  // one that its player lacks
// The page of what a companion wears for its looks.
void ShowFashions(clsCompBaseUI& page, clsMercenaryData& companion);

#pragma once

class clsCompBaseUI;
class clsMercenaryData;

// The page of what a companion wears for its looks.
void ShowFashions(clsCompBaseUI& page, clsMercenaryData& companion);

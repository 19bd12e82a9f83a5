#pragma once

class clsCompBaseUI;
class clsMercenaryData;

// The page of a companion's story, and of what players think of it.
void ShowArchive(clsCompBaseUI& page, clsMercenaryData& companion);

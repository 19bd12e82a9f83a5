#pragma once

class Caller;
struct StageRow;

int BestOf(Caller& me, int StageId);  // its stars; 0 = it is yet to be won
void EnterStage(Caller& me, const StageRow& row, int DramaId = 0);
void WinStage(Caller& me, int stars);  // the one that it is in

#pragma once

class Caller;
struct StageRow;

void EnterStage(Caller& me, const StageRow& row, int DramaId = 0);
void WinStage(Caller& me, int stars);  // the one that it is in
// That its client has to run. A client that does so already goes on.
void TellStage(Caller& me, bool isReconnect);

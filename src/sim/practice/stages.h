#pragma once

#include "core/value.h"

class Caller;
struct StageRow;

void EnterStage(Caller& me, const StageRow& row, const Value& DramaId = {});
void WinStage(Caller& me, int stars);  // the one that it is in

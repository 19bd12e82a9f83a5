#pragma once

class Caller;

int ExploredMap(Caller& me);  // the last that it has gone to
// After each change of what it can explore today.
void TellTriesToExplore(Caller& me);

#pragma once

class Caller;

// Call it after each change of what companions grow by, and of what they or their player wear: its
// client is told what has changed, and their power rises by what that is worth.
void TellGear(Caller& me);

#pragma once

class Caller;

// What its side has bought for the run, in percent of attack; 0 outside its layers.
double AttackInExpedition(Caller& me);
int StarsInExpedition(Caller& me);  // of all time
bool HasPassedInExpedition(Caller& me, int level);

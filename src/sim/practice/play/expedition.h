#pragma once

class Caller;

int StarsInExpedition(Caller& me);  // of all time
bool HasPassedInExpedition(Caller& me, int level);

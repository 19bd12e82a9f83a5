#pragma once

class Caller;

bool IsFeatureOpen(Caller& me, int id);
void OpenFeature(Caller& me, int id);  // and tells its client, unless it is open already

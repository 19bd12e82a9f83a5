#pragma once

class Caller;

void OpenFeature(Caller& me, int id);  // and tells its client, unless it is open already

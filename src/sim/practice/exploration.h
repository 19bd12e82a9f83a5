#pragma once

class Caller;

int ExploredMap(Caller& me);  // the last that it has gone to

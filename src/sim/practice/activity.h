#pragma once

class Caller;
struct ActivityRow;

const ActivityRow* RunningActivity(Caller& me, int sort);  // of that kind, or none

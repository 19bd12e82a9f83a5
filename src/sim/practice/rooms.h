#pragma once

#include <vector>

class Caller;

std::vector<Caller*> RoomMates(const Caller& me);  // all in its team room, itself too

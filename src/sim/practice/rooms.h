#pragma once

#include <vector>

class Account;

std::vector<Account*> RoomMates(const Account& me);  // all in its team room, itself too

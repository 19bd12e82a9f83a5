#pragma once

#include <string>

class Account;

std::string BarrierToChristmas(Account& me);  // empty while it may come to the festival's stage
std::string RestAfterDinner(Account& me);     // empty once it may fight there again

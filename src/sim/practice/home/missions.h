#pragma once

#include <string_view>

#include "core/value.h"

class Account;

// Why he can neither fight nor be sent out: he is on a mission, until its reward has been taken, or
// for hire. Empty if he is there.
std::string_view AwayBarrier(Account& me, const Value& companion);
inline bool IsAway(Account& me, const Value& companion) {
  return !AwayBarrier(me, companion).empty();
}
// Until when he is on a mission of somebody who has hired him; 0 if he isn't.
double HiredUntil(Account& owner, const Value& companion);

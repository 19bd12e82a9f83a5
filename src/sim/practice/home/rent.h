#pragma once

#include "core/value.h"

class Account;

// Companions for hire: friends may take them along on a mission of the bounty hunter.

bool IsForHire(Account& owner, const Value& companion);
// The companion of a friend, if it can be hired now.
Value ForHire(Account& me, const Value& owner, const Value& companion);
void TellForHire(Account& me);                              // whom its friends offer
void PayOwner(Account& me, Account& owner, int companion);  // who has just been hired

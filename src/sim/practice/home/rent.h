#pragma once

#include "core/value.h"

class Caller;

// Companions for hire: friends may take them along on a mission of the bounty hunter.

bool IsForHire(Caller& owner, const Value& companion);
// The companion of a friend, if it can be hired now.
Value ForHire(Caller& me, const Value& owner, const Value& companion);
void TellForHire(Caller& me);                             // whom its friends offer
void PayOwner(Caller& me, Caller& owner, int companion);  // who has just been hired

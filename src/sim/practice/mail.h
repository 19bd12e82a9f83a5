#pragma once

#include "record/item/reward.h"

class Caller;

// Brings what could not be given otherwise. `MailID` is one of RewardMails in setting/practice,
// whose texts name `what` it is for.
void SendRewards(Caller& me, Name MailID, const Value& what, const Rewards& rewards);

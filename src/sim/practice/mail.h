#pragma once

#include "record/item/reward.h"

class Caller;

// `MailID` is one of RewardMails in setting/practice, whose texts name `what` it is about.
void SendMail(Caller& me, Name MailID, const Value& what);
// The same with what could not be given otherwise.
void SendRewards(Caller& me, Name MailID, const Value& what, const Rewards& rewards);

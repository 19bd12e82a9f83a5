#pragma once

#include "record/item/reward.h"

class Account;

// `MailID` is one of RewardMails in setting/practice, whose texts name `what` it is about.
void SendMail(Account& me, Name MailID, const Value& what);
// The same with what could not be given otherwise.
void SendRewards(Account& me, Name MailID, const Value& what, const Rewards& rewards);

#pragma once

class Account;

int StarsInExpedition(Account& me);  // of all time
bool HasPassedInExpedition(Account& me, int level);

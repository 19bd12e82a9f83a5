#pragma once

class Account;

int ExploredMap(Account& me);  // the last that it has gone to
// After each change of what it can explore today.
void TellTriesToExplore(Account& me);

#pragma once

class Account;
struct StageRow;

// Which stages are open to an account, and how often it may still win them today.

void TellStages(Account& me);
bool IsOpen(Account& me, const StageRow& row);
int TriesLeft(Account& me, const StageRow& row);
void TakeTries(Account& me, const StageRow& row, int times);
// So many wins of today, where a day has only a few.
int TriesTaken(Account& me, const StageRow& row);
// The row of feedback_cfg that tells why it can pay for no win there today; 0 if it can.
int LackFor(Account& me, const StageRow& row);
// Else its request is refused.
bool MayEnter(Account& me, const StageRow& row);

// Claims of who has won a stage of the trials for the first time.
constexpr const char* kFirstWin = "first win";

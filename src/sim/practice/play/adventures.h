#pragma once

class Account;
struct StageRow;

// Where somebody waits for this account's help; none once that is over.
const StageRow* StageOfAdventure(Account& me, int index);

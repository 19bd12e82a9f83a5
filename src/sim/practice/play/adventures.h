#pragma once

class Caller;
struct StageRow;

// Where somebody waits for this account's help; none once that is over.
const StageRow* StageOfAdventure(Caller& me, int index);

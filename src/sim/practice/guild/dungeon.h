#pragma once

class Account;
struct StageRow;

int BestInDungeon(Account& me, int dungeon);  // the hardest difficulty that it has won; 0 = none
int BestInDungeons(Account& me);              // in any of them
// Each difficulty opens the next, to those who are in a guild. Other stages are none of its.
bool IsDungeonOpen(Account& me, const StageRow& stage);

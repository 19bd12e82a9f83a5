#pragma once

class Caller;
struct StageRow;

int BestInDungeon(Caller& me, int dungeon);  // the hardest difficulty that it has won; 0 = none
int BestInDungeons(Caller& me);              // in any of them
// Each difficulty opens the next, to those who are in a guild. Other stages are none of its.
bool IsDungeonOpen(Caller& me, const StageRow& stage);

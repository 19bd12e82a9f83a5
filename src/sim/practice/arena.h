#pragma once

#include <string>
#include <vector>

#include "feature/arena/arenaTable.h"
#include "sim/practice/states.h"

class Account;

// Whom a client meets in a duel and moves by itself. The first of his companions is the one in
// whose form he fights.
struct Opponent {
  LASTS(Opponent, hero, companions, effects)
  Table hero, companions;
  Table effects;  // of what he wears
};
Opponent OpponentOf(Account& player);
Opponent OpponentOf(const std::string& name, int level, double fighting,
                    const std::vector<int>& companions);
Opponent OpponentOf(const ArenaTable::Robot& robot);
// By the place under which its client asks for him.
void TellOpponent(Account& me, int section, int rank, const Opponent& opponent);

// On the ladder. Both count from the best, which is 1.
struct ArenaPlace {
  int grade, rank;  // -1 = unranked
};
ArenaPlace PlaceInArena(Account& me);
bool HasRisenInArena(Account& me);  // by its last duel, into the upper section

#pragma once

class Caller;

// On the ladder. Both count from the best, which is 1.
struct ArenaPlace {
  int grade, rank;  // -1 = unranked
};
ArenaPlace PlaceInArena(Caller& me);

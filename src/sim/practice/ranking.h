#pragma once

#include <vector>

#include "core/value.h"

class Account;
class PracticeServer;

struct RankedPlayer {
  Value player;
  double value;
};

// All who play, and the visitors, by such a column of toplist_cfg. Who has nothing to show is left
// out.
std::vector<RankedPlayer> RankedBy(PracticeServer& server, Name column);
// A page of them, in a message like those of the rankings.
void TellRanked(Account& me, Name reply, const std::vector<RankedPlayer>& all, Name column,
                int type, int page);

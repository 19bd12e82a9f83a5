#pragma once

#include <map>

#include "core/name.h"
#include "record/item/reward.h"

class Account;
struct StageRow;

int BestOf(Account& me, int StageId);                  // its stars; 0 = it is yet to be won
bool WasAlwaysOpen(Account& me, const StageRow& row);  // to that account: it keeps the stage
// Its monsters are of that level; 0 = the stage's own.
void EnterStage(Account& me, const StageRow& row, int DramaId = 0, int level = 0);
// The one that it is in. It brings that share of the rewards; a whole one a star at least.
void WinStage(Account& me, int stars, double share = 1);
// Who drops what for a player of that level, as clients get it. It is all noted for the win.
Table RollDrops(const StageRow& row, int level, Rewards& all);
// That its client has to run. A client that does so already goes on.
void TellStage(Account& me, bool isReconnect);
void TellStageMeans(Account& me);  // how hard others strike there

const std::map<int, int>& StageStars(Account& me);  // the best of each stage that it has won
double StarsOf(Account& me);                        // of the city's chapters
double StarsOf(Account& me, Name line);      // of its main line, "主线", or of the elite one
double MostStarsOf(Account& me, Name line);  // that there are

struct StageBegun {  // that its client runs
  const StageRow& stage;
};

struct StageWon {
  const StageRow& stage;
  int stars;
};

struct WoundsToKeep {  // before its end, of a duel against another guild
  const Value& lineUp;
};

struct StageSwept {
  const StageRow& stage;
  int times;
};

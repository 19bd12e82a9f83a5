#pragma once

#include <vector>

#include "core/name.h"

class Account;
class PracticeServer;

// Its client is told, and it wears the last of them if it wears none. Some last for hours only.
void GrantTitles(Account& me, const std::vector<int>& ids);
void TakeTitles(Account& me, const std::vector<int>& ids);

// The places of a ranking win its row of RankRewardHonorList, as long as `isOn`. What is not
// offered is not shown to those who have not got it.
void OfferTitles(PracticeServer& server, Name ranking, bool (*isOn)(PracticeServer&));

#pragma once

#include "core/value.h"
#include "record/item/reward.h"

class Account;

// Who fights for an account. Their records lie in its role, as clients get them.

Value CompanionOf(const Account& me, const Value& Id);  // none if it has not joined
void SetOf(Account& me, const Value& companion, Name attribute, double value);
// By a card. Who has joined already brings the fragments of his card instead.
void Recruit(Account& me, int companion, int stars);
Rewards WhatComes(const Account& me, const Reward& reward);  // as a list of prizes tells it
// Those of the line-up who fight at its side, in their order and with all that they have grown.
std::vector<Table> FollowersOf(Account& me);
// The captain first. Who is away stays so, and whoever else stands there makes room. False if none
// of them can come.
bool PutInLineUp(Account& me, const std::vector<int>& companions);
int FreePlace(const Account& me);  // the first in the line-up; 0 if there is none
// In whose form it fights. The old captain takes the place of the new one.
void MakeCaptain(Account& me, const Value& Id);
// After each step by which one has grown. Any counts as training, as one that has caught up with
// its player learns from no book.
void TellGrowth(Account& me);
// No level is above that of its player.
void TeachCompanion(Account& me, const Value& companion, double exp);

struct CaptainChanged {};
struct CompanionJoined {
  int id;
};

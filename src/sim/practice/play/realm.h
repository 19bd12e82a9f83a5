#pragma once

#include <string>

#include "sim/practice/states.h"

class Account;

// Its win with the hardest key, as its friends see it.
struct RealmBest {
  LASTS(RealmBest, key, time, team, place)

  int key = 0;  // 0 = none yet
  double time = 0;
  std::string team;   // the other players
  std::string place;  // the stage
};
const RealmBest& BestRealmWin(Account& me);

// What a win would bring now, in percent of the key's prize.
int RealmDegreeOf(Account& me);
struct RealmDegreeChanged {};  // by its player

int BestKey(Account& me);  // the hardest with which it has won in the time realm; 0 = none yet
int NextKey(Account& me);  // the hardest that it may use
// With these keys, as the one who has led the team, as another, or both.
enum RealmRole { kLeader = 1, kMember = 2, kAnyRole = kLeader | kMember };
double CountRealmWins(Account& me, RealmRole role, int leastKey, int mostKey);

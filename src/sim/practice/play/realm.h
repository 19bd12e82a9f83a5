#pragma once

class Caller;

int BestKey(Caller& me);  // the hardest with which it has won in the time realm; 0 = none yet
int NextKey(Caller& me);  // the hardest that it may use
// With these keys, as the one who has led the team, as another, or both.
enum RealmRole { kLeader = 1, kMember = 2, kAnyRole = kLeader | kMember };
double CountRealmWins(Caller& me, RealmRole role, int leastKey, int mostKey);

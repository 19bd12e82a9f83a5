#pragma once

#include <string>
#include <vector>

#include "core/value.h"

class Caller;

struct FriendshipAsked {  // of an account, by another one
  Caller& by;
};
struct FriendshipBegan {
  Caller& with;
};

const std::vector<Caller*>& FriendsOf(Caller& me);
bool IsBlocked(Caller& by, const Caller& other);  // it doesn't want to hear the other
std::string LineOf(std::string typed);             // in one line
// A message that waits until its client plays.
void SendLetter(Caller& to, Name message, std::vector<Value> fields);
void SendNews(Caller& to, const std::string& news);  // such a one, as a line of the system's chat

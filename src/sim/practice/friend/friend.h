#pragma once

#include <string>
#include <vector>

#include "core/value.h"

class Account;

struct FriendshipAsked {  // of an account, by another one
  Account& by;
};
struct FriendshipBegan {
  Account& with;
};

const std::vector<Account*>& FriendsOf(Account& me);
bool IsBlocked(Account& by, const Account& other);  // it doesn't want to hear the other
std::string LineOf(std::string typed);              // in one line
// A message that waits until its client plays.
void SendLetter(Account& to, Name message, std::vector<Value> fields);
void SendNews(Account& to, const std::string& news);  // such a one, as a line of the system's chat

#pragma once

#include <string>

#include "base/extension/webApi.h"

// Who plays, and where. The login view fills it in; it holds until the next login.
class LoginData : public LoginChoice {
 public:
  LoginData();

  std::string Account;
  int HostId = 0;  // of the game server, 0 = none: local play
  std::string ServerName = "本地体验";

  std::string GetAccount() const override { return Account; }
  int GetHostId() const override { return HostId; }
  std::string GetServerName() const override { return ServerName; }
};

LoginData& loginData();

#pragma once

#include <string>
#include <vector>

#include "base/extension/webApi.h"

// Who plays, and where. The login view fills it in; it holds until the next login.
class LoginData : public LoginChoice {
 public:
  struct Server {
    int HostId = 0;
    std::string Name;
    std::string Address;
    int Port = 0;
  };

  LoginData();

  // Reads what this device remembers and, unless servers are set already, those of the package.
  void Init();
  void RememberAccount() const;  // its name and the server, never the password

  std::string Account = "guest";
  std::string Password;
  std::string CheckStr;  // from the server: proves a reconnect

  std::vector<Server> Servers;
  void Choose(int HostId) { m_HostId = HostId; }
  const Server* GetServer() const;  // the chosen one, else the first; none without any
  const Server* FindServer(int HostId) const;

  std::string GetAccount() const override { return Account; }
  int GetHostId() const override { return GetServer() ? GetServer()->HostId : 0; }
  std::string GetServerName() const override { return GetServer() ? GetServer()->Name : ""; }

  void ClearData() override { CheckStr.clear(); }

 private:
  int m_HostId = 0;
};

LoginData& loginData();

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/extension/webApi.h"
#include "core/closure.h"
#include "host/keptFile.h"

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
  // For one of several programs that run side by side: each remembers an account of its own, and
  // proposes none that another plays.
  void TakePlace();
  void RememberAccount() const;  // its name and the server, never the password
  Closure<void()> FindServers;   // if set: when the login view shows, and before each connect

  std::string Notice;             // that the login view shows once
  std::string Account = "guest";  // without one, Init() makes one up
  std::string Password;
  std::string CheckStr;  // from the server: proves a reconnect
  Value PrologueRole;    // uid of the role that has yet to enter, while its prologue is played

  struct Bulletin {
    std::string title, content;
    bool isSeen = false;  // since the start
  } bulletin;             // of the operator

  std::vector<Server> Servers;
  void ReadServers(const Value& list);  // rows of { HostId, Name, Address, Port }
  void Choose(int HostId) { m_HostId = HostId; }
  const Server* GetServer() const;  // the chosen one, else the first; none without any
  const Server* FindServer(int HostId) const;

  std::string GetAccount() const override { return Account; }
  int GetHostId() const override { return GetServer() ? GetServer()->HostId : 0; }
  std::string GetServerName() const override { return GetServer() ? GetServer()->Name : ""; }

  void ClearData() override {
    CheckStr.clear();
    PrologueRole = {};
  }

 private:
  void Recall();

  std::string m_File = "login_data.txt";
  std::unique_ptr<KeptFile> m_Place;  // says which account is played there
  int m_HostId = 0;
};

LoginData& loginData();

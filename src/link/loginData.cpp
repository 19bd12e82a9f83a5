#include "link/loginData.h"

#include <algorithm>

#include "base/client.h"
#include "base/setting.h"
#include "base/tableText.h"

namespace {

constexpr const char* kFile = "login_data.txt";

}  // namespace

LoginData& loginData() { return Client::Current().Get<LoginData>(); }

LoginData::LoginData() { Client::Current().Provide<LoginChoice>(*this); }

void LoginData::Init() {
  host().app.Guard([this] {
    const Value kept = table::load(kFile);
    if (kept["Account"].IsText()) Account = kept["Account"].Text();
    m_HostId = kept["HostId"].Int();
  });
  if (!Servers.empty()) return;
  const Value listed = setting().Get("setting/server_list");
  for (const auto& [place, row] : listed) {
    Servers.push_back({row["HostId"].Int(), std::string(row["Name"].Text()),
                       std::string(row["Address"].Text()), row["Port"].Int()});
  }
}

void LoginData::RememberAccount() const {
  table::save(Table{{"Account", Account}, {"HostId", GetHostId()}}, kFile);
}

const LoginData::Server* LoginData::GetServer() const {
  if (const Server* const chosen = FindServer(m_HostId)) return chosen;
  return Servers.empty() ? nullptr : &Servers.front();
}

const LoginData::Server* LoginData::FindServer(int HostId) const {
  const auto found = std::ranges::find(Servers, HostId, &Server::HostId);
  return found == Servers.end() ? nullptr : &*found;
}

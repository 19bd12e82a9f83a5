#include "link/loginData.h"

#include <algorithm>
#include <random>

#include "base/client.h"
#include "base/setting.h"
#include "base/tableText.h"
#include "core/tableTools.h"

namespace {

// So many that two new players hardly ever meet under one.
std::string MakeUpName() {
  std::random_device random;
  const Value parts = setting().Get("setting/robot_cfg")["随机名字"];
  const auto any = [&] {
    return parts[random() % std::max<std::size_t>(table::size(parts), 1) + 1];
  };
  return any()["FirstName"].ToText() + any()["LastName"].ToText() +
         std::to_string(random() % 90 + 10);
}

}  // namespace

LoginData& loginData() { return Client::Current().Get<LoginData>(); }

LoginData::LoginData() { Client::Current().Provide<LoginChoice>(*this); }

void LoginData::Recall() {
  host().app.Guard([this] {
    const Value kept = table::load(m_File);
    if (kept["Account"].IsText()) Account = kept["Account"].Text();
    m_HostId = kept["HostId"].Int();
  });
  if (Account.empty()) Account = MakeUpName();
}

void LoginData::BeSecond() {
  constexpr const char* kFile = "login_data_2.txt";
  if (std::exchange(m_File, kFile) == kFile) return;
  Account.clear();
  Recall();
}

void LoginData::Init() {
  Recall();
  if (!Servers.empty()) return;
  const Value listed = setting().Get("setting/server_list");
  for (const auto& [place, row] : listed) {
    Servers.push_back({row["HostId"].Int(), std::string(row["Name"].Text()),
                       std::string(row["Address"].Text()), row["Port"].Int()});
  }
}

void LoginData::RememberAccount() const {
  table::save(Table{{"Account", Account}, {"HostId", GetHostId()}}, m_File);
}

const LoginData::Server* LoginData::GetServer() const {
  if (const Server* const chosen = FindServer(m_HostId)) return chosen;
  return Servers.empty() ? nullptr : &Servers.front();
}

const LoginData::Server* LoginData::FindServer(int HostId) const {
  const auto found = std::ranges::find(Servers, HostId, &Server::HostId);
  return found == Servers.end() ? nullptr : &*found;
}

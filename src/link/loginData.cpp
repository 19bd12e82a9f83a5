/*
 * Holds the account and the server for the login, and keeps both in a small file between runs.
 * Init recalls them for a single program, while TakePlace first looks for a file that no other
 * running program has claimed. RememberAccount writes them back.
 */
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
    // Rows count from 1, so the remainder is moved up by one: 5 rows give 1 to 5. The max avoids a
    // division by zero when there are none.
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

void LoginData::TakePlace() {
  std::vector<std::string> played;
  for (int number = 1;; ++number) {
    const std::string file = number == 1 ? m_File : "login_data_" + std::to_string(number) + ".txt";
    // Having found its own place, the loop goes on through the existing files to collect the
    // accounts that others play. If login_data.txt is taken and the second file is free, m_File
    // becomes login_data_2.txt, and Account is cleared so that Recall fills it from there or makes
    // one up.
    if (m_Place && !host().files.Exists(file)) break;
    auto place = std::make_unique<KeptFile>(host().files.WritableDir() + file);
    if (!place->IsOurs()) {
      played.push_back(place->GetNote());
    } else if (!m_Place) {
      m_Place = std::move(place);
      if (std::exchange(m_File, file) != file) Account.clear();
    }
  }
  Recall();
  if (std::ranges::count(played, Account)) Account = MakeUpName();
  RememberAccount();
}

void LoginData::Init() {
  Recall();
  if (!Servers.empty()) return;
  ReadServers(setting().Get("setting/server_list"));
}

void LoginData::ReadServers(const Value& list) {
  std::vector<Server> servers;
  for (const auto& [place, row] : list) {
    servers.push_back({row["HostId"].Int(), std::string(row["Name"].Text()),
                       std::string(row["Address"].Text()), row["Port"].Int()});
  }
  // A list without rows leaves the servers known so far in place.
  if (!servers.empty()) Servers = std::move(servers);
}

void LoginData::RememberAccount() const {
  // The note is what TakePlace in another program reads as the account played here.
  if (m_Place) m_Place->SetNote(Account);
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

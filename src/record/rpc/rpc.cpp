#include "record/rpc/rpc.h"

#include <charconv>
#include <cmath>

#include "core/text.h"
#include "link/loginData.h"
#include "record/userMgr.h"

Rpc& rpc() { return Client::Current().Get<Rpc>(); }

Rpc::Rpc() {
  InstallLoginHandlers();
  InstallOtherHandlers();
  InstallHeroHandlers();
  InstallMercenaryHandlers();
  InstallWorldHandlers();
  InstallSceneHandlers();
}

clsSdkTools::RoleData SdkRoleInfo() {
  clsSdkTools::RoleData role{.Uid = UserMgr().HEROUID,
                             .ServerName = loginData().GetServerName(),
                             .HostId = loginData().GetHostId()};
  if (const clsUserData* const hero = UserMgr().Hero()) {
    role.Name = hero->GetName();
    role.Level = hero->GetLevel();
    role.CreateTime = hero->GetCreateTime();
    role.LevelUpTime = hero->GetLevelUpTime();
    role.Balance = hero->GetGold();
    role.VipLevel = hero->GetVipLevel();
    role.GuildName = hero->GetGuildName();
  }
  return role;
}

Table CounterList(const Value& counterList) {
  Table list;
  for (const auto& [place, one] : counterList)
    list.Push(Table::List({one["key"_n], one["value"_n]}));
  return list;
}

Value ToNumber(std::string_view text) {
  const std::string digits = text::trim(text);
  const char* const end = digits.data() + digits.size();
  double number = 0;
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  return error == std::errc() && stop == end && std::isfinite(number) ? Value(number) : Value();
}

// What the SDK is told of the player's role, and the payments that it makes.

#include "base/extension/sdk.h"

#include <algorithm>
#include <vector>

#include "base/client.h"
#include "base/extension/webApi.h"
#include "base/userHub.h"

namespace {

// Leaves one line of values for the channel's own program, in place of an older one.
bool HandOff(const std::string& file, const std::vector<Value>& values) {
  // Tabs part the values and the list is one line, so a tab or line break inside a value becomes a
  // space; otherwise a player's name could shift the values after it.
  const auto isParting = [](char c) { return c == '\t' || c == '\n' || c == '\r'; };
  std::string line;
  for (const Value& value : values) {
    std::string text = value.ToText();
    std::ranges::replace_if(text, isParting, ' ');
    line.append(text).append("\t");
  }
  // Each value leaves a tab behind it, and the last one goes. The list must not be empty, as
  // pop_back on an empty string is undefined; the callers here pass twelve or thirteen values.
  line.pop_back();
  return host().files.Remove(file) && host().files.Write(file, line);
}

// Who pays, and on which server.
struct Payer {
  // The id and name stay as Value so that GetPayer can tell a missing one before it is turned into
  // text.
  Value RoleId;
  Value RoleName;
  int RoleLevel;
  std::string RoleCreateTime;
  std::string PartyName;
  double Balance;
  int VipLevel;
  int ServerId;
  std::string ServerName;
};

// Joins the hero's data with the server chosen at login. The result is empty without a living
// hero, or when the role's id or name or the server's id or name is missing. Other gaps are
// filled: the level falls back to 1 and the creation time to -1.
std::optional<Payer> GetPayer() {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  if (!hero.Alive()) return {};
  const LoginChoice& server = Client::Current().Get<LoginChoice>();
  Payer payer{
      .RoleId = hero->GetByName("Uid"),
      .RoleName = hero->GetByName("Name"),
      .RoleLevel = hero->GetByName("Level").Int(1),
      .RoleCreateTime = Value(hero->GetByName("CreateTime").Number(-1)).ToText(),
      .PartyName = std::string(hero->GetByName("GuildName").Text()),
      .Balance = hero->GetByName("Gold").Number(),
      .VipLevel = hero->GetByName("VipLevel").Int(),
      .ServerId = server.GetHostId(),
      .ServerName = server.GetServerName(),
  };
  if (!payer.RoleId || !payer.RoleName || !payer.ServerId || payer.ServerName.empty()) return {};
  return payer;
}

// A payment as the SDK takes it.
std::vector<Value> Payment(const Payer& payer, const clsSdkTools::PayItem& item,
                           const std::string& orderNumber, const std::string& extra) {
  // The values are told apart by position alone, and "payinfo.txt" and the "pay" request share
  // this order, so moving one changes both.
  return {payer.RoleId,
          payer.RoleName,
          payer.RoleLevel,
          payer.RoleCreateTime,
          payer.PartyName,
          payer.Balance,
          payer.VipLevel,
          payer.ServerId,
          payer.ServerName,
          item.Name,
          item.Cost,
          orderNumber,
          extra};
}

// The item is not part of the text, so two charges by the same payer at the same clock reading get
// the same number.
std::string GenOrderNumber(const Payer& payer) {
  return Files::Md5(std::to_string(host().time.Wall()) + std::to_string(payer.ServerId) +
                    payer.ServerName + payer.RoleId.ToText() + payer.RoleName.ToText());
}

std::string OrNone(const std::string& text) { return text.empty() ? "无" : text; }

}  // namespace

void clsSdkTools::SubmitExtendData(RoleDataKind kind, const RoleData& role) {
  // A role that was just created has gained no level, so -1 is sent whatever the caller filled in.
  const double levelUpTime = kind == SDK_ROLE_INFO_CREATE ? -1 : role.LevelUpTime;
  const std::vector<Value> values = {
      role.Uid.ToText(),
      role.Name,
      std::to_string(role.Level),
      Value(role.CreateTime).ToText(),
      Value(levelUpTime).ToText(),
      OrNone(role.GuildName),
      role.Balance,
      role.VipLevel,
      std::to_string(role.HostId),
      role.ServerName,
      static_cast<int>(kind),
      OrNone(role.Extra),
  };
  // The result is not used: the phone is asked even if the file could not be written, unlike in
  // Pay and Charge. The file is also written when no SDK is needed.
  HandOff("extendData.txt", values);
  if (NeedSdk()) host().phone.Ask("submitExtendData", Args(values));
}

bool clsSdkTools::Pay(const PayItem& item) {
  const std::optional<Payer> payer = GetPayer();
  if (!payer || item.OrderNumber.empty() || !item.Cost || item.Name.empty() || !item.ItemId) {
    host().app.Log("提交支付数据有误???");
    return false;
  }
  // Order "A1" for item 5 on platform 61 gives "orderId=A1#itemId=5#pf_id=61".
  const std::string extra = "orderId=" + item.OrderNumber +
                            "#itemId=" + std::to_string(item.ItemId) +
                            "#pf_id=" + vorn_extools::GetPlatformId();
  const std::vector<Value> payment = Payment(*payer, item, item.OrderNumber, extra);
  // The file comes first, so a failed write ends the payment before the phone is asked.
  if (!HandOff("payinfo.txt", payment)) {
    host().app.Log("文件不存在???");
    return false;
  }
  host().phone.Ask("pay", Args(payment));
  return true;
}

void clsSdkTools::Charge(const PayItem& item) {
  const std::optional<Payer> payer = GetPayer();
  if (!payer || !item.Cost || item.Name.empty()) return;
  // Made once and used twice: a second call could read a later clock, and the file and the phone
  // would then hold different numbers.
  const std::string orderNumber = GenOrderNumber(*payer);
  if (!HandOff("payinfo.txt", Payment(*payer, item, orderNumber, "extra data"))) return;
  if (!NeedSdk()) return;
  host().phone.Ask("pay", Args(Payment(*payer, item, orderNumber, "pay extra data")));
}

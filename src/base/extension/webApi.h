#pragma once

#include <string>
#include <string_view>

#include "base/module.h"
#include "core/closure.h"
#include "core/table.h"

// What the player chose in the login view.
class LoginChoice : public Module {
 public:
  virtual std::string GetAccount() const { return {}; }
  virtual int GetHostId() const { return 0; }  // of the game server, 0 = none
  virtual std::string GetServerName() const { return {}; }
};

// The operator's web services: reports, pay orders, the server list and the login bulletin. Each
// request is a signed GET. Its answer comes in a later frame; either callback may be left out.
namespace vorn_extools {

using OnSucceed = Closure<void(const Value& reply)>;
using OnError = Closure<void(const Value& problem)>;  // a status or a text
using OnBulletin = Closure<void(std::string_view title, std::string_view content)>;

// Time-outs are in seconds.
void GMSReqLoginStep(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                     int stepId);
void GMSReqClientError(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                       std::string_view text);
void GMSReqServerList(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                      const std::string& userName = "", const std::string& loginCode = "");
void GMSGetLoginBulletin(const OnBulletin& onSucceed, const OnError& onError, double timeOut);
// Only after login.
void GMSReqPayOrder(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                    const Value& itemId, const Value& money, const Value& moneyType);
Value GMSGetPayMoney(const Value& itemId);  // the price of an item, if the environment sets one

std::string GetPlatformId();  // of the environment, else 61
// Every byte but letters, digits, "_", "/" and "-" as "%" and two digits.
std::string UrlEncode(std::string_view text);

}  // namespace vorn_extools

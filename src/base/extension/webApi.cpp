/*
 * Builds signed GET requests to the operator's services and hands the replies to callbacks. Each
 * request function fills a Request with an address and a table of fields; Request::Send joins the
 * fields into one text, signs it, sends it and sorts the outcome into success or error. Functions
 * that the environment switches off return without calling either callback, so a caller must not
 * wait for one.
 */
#include "base/extension/webApi.h"

#include <algorithm>
#include <cctype>
#include <cstdint>

#include "base/client.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/json.h"
#include "base/setting.h"
#include "base/userHub.h"

namespace vorn_extools {

namespace {

constexpr std::size_t kMaxContent = 500;  // bytes of an error that a report carries

const LoginChoice& Chosen() { return Client::Current().Get<LoginChoice>(); }
Value OperatorCfg() { return setting().Get("setting/operator_cfg"); }
// The services of the current environment.
Value GMSInfo() { return OperatorCfg()["GMSInfo"][EnvConst().PACKAGE_TYPE]; }

// The address of a service of the kind "Api", "Sdk" or "Mgr"; empty if there is none.
std::string GetApiAddr(const char* kind, const std::string& path) {
  const Value endpoint = GMSInfo()[kind];
  std::string address(endpoint[1].Text());
  if (address.empty()) return {};
  if (address.find("://") == address.npos) address = "http://" + address;
  if (endpoint[2]) address += ":" + endpoint[2].ToText();
  return address + path + "/g/" + std::to_string(Global::GAMEID);
}

std::string TextOr(const Value& value, const std::string& otherwise) {
  return value.IsNothing() ? otherwise : value.ToText();
}

// Empty without a living hero, so reports can also be sent before the player is in the game.
std::string HeroText(Name field) {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  return hero.Alive() ? TextOr(hero->GetByName(field), "") : "";
}

std::string VersionText() {
  return std::to_string(global().ENGINE_VER) + "." + std::to_string(global().VER);
}

// The current server goes first, and the one chosen in the login view stands in while that is 0.
// With neither, srv_id is sent as an empty text, not as "0". devOS is 2 on iOS and 1 everywhere
// else, the desktop included.
Table WithBaseParams(Table params) {
  int hostId = global().CurSvrHostId;
  if (hostId == 0) hostId = Chosen().GetHostId();
  params.Set("devOS", host().app.GetPlatform() == Platform::Ios ? 2 : 1);
  params.Set("pf_id", GetPlatformId());
  params.Set("srv_id", hostId == 0 ? "" : std::to_string(hostId));
  return params;
}

// The signature covers the fields as one text. What players write must not add fields to it.
std::string FreeText(std::string_view written) {
  std::string text(written);
  std::ranges::replace_if(
      text, [](char c) { return c == '&' || c == '='; }, ' ');
  return text;
}

// Nothing is escaped here, as the signature is made over the plain text. An empty value keeps its
// key: pf_id 61 and an empty srv_id give "pf_id=61&srv_id=".
std::string FormatDataParams(const Table& params) {
  std::string data;
  for (const auto& [key, value] : params) {
    if (!data.empty()) data += '&';
    data.append(key.Text()).append("=").append(value.ToText());
  }
  return data;
}

struct Request {
  std::string address;
  Table params;
  bool logsReply = false;
  bool mayBeEmpty = false;  // an empty reply counts as one without fields
  // Read once when the request is made, so the deviceTime of a report equals the time that is
  // signed and sent.
  std::int64_t time = host().time.Wall();

  void Send(const OnSucceed& onSucceed, const OnError& onError, double timeOut) const {
    // This error arrives before Send returns, not in a later frame like an answer.
    if (address.empty()) return onError ? onError("no service is set") : void();
    const std::string data = FormatDataParams(params);
    const std::string stamp = std::to_string(time);
    // Covers the fields, the time and the token, joined in this order. The query below carries the
    // same fields and time, so a change to either after this point would no longer match the
    // signature.
    const std::string sign = Files::Md5(data + stamp + TextOr(GMSInfo()["Token"], ""));
    // The query tells of the account and its login, so the log gets none of it.
    host().app.Log(address.substr(0, address.find('?')));

    const auto fail = [onError](const Value& problem) {
      if (onError) onError(problem);
    };
    // Holds copies of the callbacks and flags instead of the request itself, which is a local of
    // the calling function and gone when the reply comes.
    const auto take = [onSucceed, fail, logsReply = logsReply, mayBeEmpty = mayBeEmpty](
                          int status, const std::string& body) {
      if (logsReply) host().app.Log(body);
      if (status != 200) return fail(status);
      // Without onSucceed the body is not parsed, so a malformed reply then goes unreported to
      // onError.
      if (!onSucceed) return;
      const std::optional<Value> reply = ReadJson(mayBeEmpty && body.empty() ? "{}" : body);
      reply ? onSucceed(*reply) : fail("the reply is no JSON");
    };
    host().http.Get(address + "?data=" + UrlEncode(data) + "&time=" + stamp + "&sign=" + sign,
                    timeOut, take, fail);
  }
};

// Desktop builds report only in the inner test environment; phones always do.
bool SendsReports() {
  return host().app.GetPlatform() != Platform::Desktop || EnvConst().GMS_INNER_TEST;
}

}  // namespace

std::string GetPlatformId() { return TextOr(EnvConst().PLATFORM_ID, "61"); }

std::string UrlEncode(std::string_view text) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string encoded;
  for (const unsigned char c : text) {
    // The test for 128 keeps the bytes of Chinese text out of isalnum, whose answer for them
    // depends on the locale.
    if (c < 128 && (std::isalnum(c) || c == '_' || c == '/' || c == '-')) {
      encoded += static_cast<char>(c);
    } else {
      // The upper four bits pick the first digit and the lower four the second: "=" is 61, so 61
      // >> 4 = 3 and 61 & 15 = 13 give "%3d". The unsigned byte keeps both indexes within 0 to 15.
      encoded.append({'%', kDigits[c >> 4], kDigits[c & 15]});
    }
  }
  return encoded;
}

void GMSReqLoginStep(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                     int stepId) {
  const EnvSettings& env = EnvConst();
  // Both must hold: the environment records steps, and this build sends reports.
  if (!env.RECORD_GAME_STEP || !SendsReports()) return;
  Request request{.address = GetApiAddr("Api", "/Api/ClientServer/loginStepLogs"),
                  .logsReply = true};
  request.params = WithBaseParams({
      {"version", VersionText()},
      {"devVer", TextOr(env.PHONE_SYS_VER, "")},
      {"device", TextOr(env.PHONE_MODEL, "test")},
      {"deviceId", ""},
      {"uuid", TextOr(env.PHONE_IMEI, "test")},
      {"mobile", ""},
      {"channel_id", global().CHANNEL_ID},
      {"ip", OperatorCfg()["ReportIp"]},
      {"account_id", Chosen().GetAccount()},
      {"player_id", HeroText("Uid")},
      {"step", stepId},
      {"deviceTime", request.time},
  });
  request.Send(onSucceed, onError, timeOut);
}

void GMSReqClientError(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                       std::string_view text) {
  if (!SendsReports()) return;
  Request request{.address = GetApiAddr("Api", "/Api/ClientServer/clientBugLogs"),
                  .logsReply = true};
  // The hero's fields are empty for an error before the game is entered. The error text is cut to
  // 500 bytes first and then cleared of "&" and "=", which keeps its length.
  request.params = WithBaseParams({
      {"version", VersionText()},
      {"channel_id", global().CHANNEL_ID},
      {"mobile", ""},
      {"accountId", Chosen().GetAccount()},
      {"accountName", ""},
      {"device", TextOr(EnvConst().PHONE_MODEL, "test")},
      {"playerId", HeroText("Uid")},
      {"playerName", FreeText(HeroText("Name"))},
      {"level", HeroText("Level")},
      {"content", FreeText(text.substr(0, kMaxContent))},
      {"deviceTime", request.time},
  });
  request.Send(onSucceed, onError, timeOut);
}

void GMSReqServerList(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                      const std::string& userName, const std::string& loginCode) {
  const EnvSettings& env = EnvConst();
  const bool desktop = host().app.GetPlatform() == Platform::Desktop;
  // The desktop asks only if GMS_INNER_LIST is set, while SELF_SERVER stops the request on every
  // platform.
  if ((desktop && !env.GMS_INNER_LIST) || env.SELF_SERVER) return;
  // An address set by the environment is used as it stands, without the path or the game's id that
  // GetApiAddr adds.
  const Request request{
      .address = env.SERVER_LIST_URL ? env.SERVER_LIST_URL.ToText()
                                     : GetApiAddr("Mgr", "/ApiServer/getPfSrvList"),
      .params = {{"pf_id", GetPlatformId()},
                 {"version", "1." + VersionText()},
                 {"user_name", userName.empty() ? "test" : userName},
                 {"login_code", loginCode},
                 {"srv_group", env.SRV_GROUP}},
  };
  request.Send(onSucceed, onError, timeOut);
}

void GMSGetLoginBulletin(const OnBulletin& onSucceed, const OnError& onError, double timeOut) {
  const Request request{
      .address = GetApiAddr("Api", "/Api/Bulletin/getLoginBulletin"),
      .params = {{"pf_id", TextOr(EnvConst().MJPF_ID, GetPlatformId())},
                 {"channel_id", global().CHANNEL_ID}},
      .mayBeEmpty = true,
  };
  // Send sees this wrapper as a set callback even if the caller gave none, so the check for an
  // empty onSucceed is made here.
  const auto take = [onSucceed](const Value& reply) {
    const Value& data = reply["data"];
    if (onSucceed) onSucceed(data["title"].Text(), data["content"].Text());
  };
  request.Send(take, onError, timeOut);
}

void GMSReqPayOrder(const OnSucceed& onSucceed, const OnError& onError, double timeOut,
                    const Value& itemId, const Value& money, const Value& moneyType) {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  Assert(hero.Alive(), "a pay order without a hero");
  const std::string service = GetApiAddr("Sdk", "/Pay/order");
  // An empty service must stay empty: with "/pf/" added, Send would take it for an address and not
  // report that none is set.
  const Request request{
      .address = service.empty() ? "" : service + "/pf/" + TextOr(EnvConst().ORDER_PFID, "62"),
      .params = WithBaseParams({
          {"channel", global().CHANNEL_ID},
          {"account_id", Chosen().GetAccount()},
          {"player_id", hero->GetByName("Uid")},
          {"player_name", FreeText(HeroText("Name"))},
          {"level", hero->GetByName("Level")},
          {"itemId", itemId},
          {"money", money},
          {"moneyType", moneyType},
      }),
  };
  request.Send(onSucceed, onError, timeOut);
}

Value GMSGetPayMoney(const Value& itemId) { return EnvConst().TMP_ITEM_CFG[itemId]; }

}  // namespace vorn_extools

#include "launch/addresses.h"

#include <algorithm>
#include <vector>

#include "base/client.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/global.h"
#include "core/text.h"

namespace {

std::string TextOf(const Value& setting, std::string_view otherwise = "") {
  return setting.IsNothing() ? std::string(otherwise) : setting.ToText();
}

void InitSdkParams() {
  std::vector<std::string> fields = text::split(extension_sdktools().GetSdkInfo(), ";");
  fields.resize(std::max<std::size_t>(fields.size(), 3));
  global().APPID = fields[0];
  global().CHANNEL_ID = fields[1];
  global().SUB_CHANNEL_ID = fields[2];
}

// Only what would end the value or the address is written in digits; a blank becomes "+".
std::string QueryValue(std::string_view text) {
  std::string value;
  for (const char c : text) {
    if (c == ' ') {
      value += '+';
    } else if (c > ' ' && c < 127 && std::string_view("&#%").find(c) == std::string_view::npos) {
      value += c;
    } else {
      value += text::Format("%%%02x", {static_cast<unsigned char>(c)});
    }
  }
  return value;
}

// The key that the host application leaves for the operator's services.
std::string GetMagicString() {
  return host().files.Read("magickey.txt").value_or(TextOf(EnvConst().ENV_MAGIC_NUM));
}

std::string GetPhoneInfo() {
  const EnvSettings& env = EnvConst();
  std::string info;
  for (const Value* fact :
       {&env.PHONE_MODEL, &env.PHONE_BRAND, &env.PHONE_SYS_VER, &env.PHONE_SDK_VER,
        &env.PHONE_SIM_OPERA, &env.PHONE_WIDTH, &env.PHONE_HEIGHT, &env.PHONE_IMEI, &env.PHONE_IMSI,
        &env.IS_EMULATOR}) {
    info += TextOf(*fact, fact == &env.PHONE_IMEI ? "" : "UNKNOWN") + ";";
  }
  info.pop_back();
  return info;
}

}  // namespace

std::string FormatEnvUrl(std::string_view base) {
  InitSdkParams();
  global().MAGIC_NUMBER = GetMagicString();
  const EnvSettings& env = EnvConst();
  const std::pair<const char*, std::string> fields[] = {
      {"app_id", global().APPID},
      {"cch_id", global().CHANNEL_ID},
      {"md_id", global().SUB_CHANNEL_ID},
      {"imei", TextOf(env.PHONE_IMEI)},
      {"phoneinfo", GetPhoneInfo()},
      {"magickey", global().MAGIC_NUMBER},
      {"pf", TextOf(env.PF)},
      {"pf_id", TextOf(env.PLATFORM_ID)},
      {"package_type", TextOf(env.PACKAGE_TYPE)},
      {"os", TextOf(env.OS)},
      {"mjtag", TextOf(env.MAJIA_TAG)},
      {"launchparams", extension_sdktools().GetAndroidLaunchParams().value_or("")},
  };
  std::string url(base);
  for (const auto& [name, value] : fields) {
    if (name != fields[0].first) url += '&';
    url.append(name).append("=").append(QueryValue(value));
  }
  return url;
}

std::string AssetUrl(std::string_view path) {
  const EnvSettings& env = EnvConst();
  return env.ASSET_URL.ToText() + std::string(path) + "?v=" + TextOf(env.CDN_VER, "1");
}

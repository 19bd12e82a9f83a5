#pragma once

#include <string>
#include <string_view>

#include "base/module.h"
#include "core/nameMap.h"
#include "core/value.h"

#define ENV_SETTING(Setting, ...) Value Setting = Declare(#Setting, &Setting, Value(__VA_ARGS__));

// The environment settings: where the client runs and what it offers there. They come from the
// package, from the phone and from the environment service, later ones winning. A switch is on when
// its value counts as true, so 0 and the empty text switch on.
class EnvSettings : public Module {
 private:
  struct Known {
    Value* value = nullptr;
    Value start;
  };

  Value Declare(Name name, Value* value, Value start) {
    m_Known[name] = {value, start};
    return start;
  }

  NameMap<Known> m_Known;

 public:
  // Lines such as NAME = "text", with texts, numbers, true and false. All of them apply, or none if
  // one has another form; the log then names it by `source` and number. Unknown names are passed
  // over.
  bool Apply(std::string_view text, std::string_view source = "settings");
  bool ApplyFile(const std::string& path);
  // Settings without a start value keep what they have.
  void SetDefaults();

  ENV_SETTING(ENV_URL, "https://login.invalid/www/env_mgr_common.php?")
  ENV_SETTING(PACKAGE_TYPE, "INNER")  // "INNER", "OUTER" or "RELEASE"
  bool IsRelease() const { return PACKAGE_TYPE == Value("RELEASE"); }  // nothing for developers
  ENV_SETTING(PF, "")
  ENV_SETTING(PF_TAG)
  ENV_SETTING(PLATFORM_ID)
  ENV_SETTING(OS)
  ENV_SETTING(ENV_MAGIC_NUM)

  // The number of an alternate package.
  ENV_SETTING(MAJIA)
  ENV_SETTING(MAJIA_TAG)
  ENV_SETTING(MJPF_ID)

  // What the law wants to be shown on the launch screen, a line each.
  ENV_SETTING(PUBLISHER_TEXT)  // rights holder and publishing service unit
  ENV_SETTING(APPROVAL_TEXT)   // numbers of approval, publication and registration

  // Switches.
  ENV_SETTING(NEED_SDK)
  ENV_SETTING(GLOBAL_SWITCH_YY, true)  // voice chat and sharing
  ENV_SETTING(SHOW_SHARE, true)
  ENV_SETTING(RECORD_GAME_STEP, false)
  ENV_SETTING(DISALLOW_REQUEST_NATIVE_BATTERY, false)
  ENV_SETTING(IS_CHECKFPS, false)
  // What desktop builds ask of the operator's web services, too.
  ENV_SETTING(GMS_INNER_TEST, true)   // reports
  ENV_SETTING(GMS_INNER_LIST, false)  // the server list

  // Updates.
  ENV_SETTING(ASSET_URL)  // ends with "/"
  ENV_SETTING(CDN_VER, 1)
  ENV_SETTING(IS_WHITE, false)
  ENV_SETTING(RECHECK_VER)
  ENV_SETTING(SKIPCHECK_MD5, false)
  ENV_SETTING(SLUP, false)  // no size prompt, no progress bar
  ENV_SETTING(DISABLE_RELOCATION, false)
  ENV_SETTING(IOS_APK_URL)
  ENV_SETTING(ANDROID_APK_URL)

  // Services.
  ENV_SETTING(SELF_SERVER)
  ENV_SETTING(SRV_GROUP)
  ENV_SETTING(SERVER_LIST_URL)
  ENV_SETTING(ORDER_PFID)
  ENV_SETTING(TMP_ITEM_CFG)
  ENV_SETTING(CHAT_DOWNLOAD_SERVER_URL)
  ENV_SETTING(CHAT_UPLOAD_SERVER_URL)
  ENV_SETTING(QUEST_URL)

  // The device.
  ENV_SETTING(PHONE_MODEL)
  ENV_SETTING(PHONE_BRAND)
  ENV_SETTING(PHONE_SYS_VER)
  ENV_SETTING(PHONE_SDK_VER)
  ENV_SETTING(PHONE_SIM_OPERA)
  ENV_SETTING(PHONE_WIDTH)
  ENV_SETTING(PHONE_HEIGHT)
  ENV_SETTING(PHONE_IMEI)
  ENV_SETTING(PHONE_IMSI)
  ENV_SETTING(IS_EMULATOR)
  ENV_SETTING(cpu)
};

#undef ENV_SETTING

EnvSettings& EnvConst();

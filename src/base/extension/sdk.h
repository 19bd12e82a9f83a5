#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/module.h"
#include "core/value.h"

// Steps on the way into the game that extension_sdktools().DoStep reports.
namespace GameStepCollector {
enum {
  OpenGame = 1,
  GetVersion = 10,
  GetCDNVersion = 20,
  GetUpdateResList = 30,
  FinishUpdate = 40,
  StartLogin = 50,
  FinishSDKInit = 60,
  FinishSDKLogin = 70,
  FinishGetServerList = 80,
};
}

// The game's side of the SDK of a distribution channel, which owns account login, payments, the
// back key and the exit dialog. Desktop builds run without one.
//
// What the SDK tells of payments and the battery becomes events of the UserHub. So do a text for
// the player, "ShowMessage" with text and style, and the end of the wait for a payment,
// "CloseRechargeWaitView" with true.
class clsSdkTools : public Module {
 public:
  clsSdkTools();

  bool NeedSdk() const;

  // Fields parted by ";": app id, channel id, sub-channel id, SDK version and more. "error" after a
  // failed start, empty while nothing is known.
  const std::string& GetSdkInfo();
  const std::string& GetToken() const { return m_Token; }  // of the login, empty without one
  std::optional<std::string> GetAndroidLaunchParams() const;
  bool IsHuaweiSdk() const { return m_IsHuaweiSdk; }
  bool CheckSdkInit();
  bool CheckSdkLogin() const { return !m_Token.empty(); }

  bool _NEED_SDK = false;             // what the environment says; the launcher sets it
  bool Sdk_First_Init = true;         // the SDK was never asked to start
  bool Sdk_Init_HasReturned = false;  // it answered the last request to start
  bool Sdk_Logout_InBackground = false;
  bool __HasEnterBackground = false;

  void ResetEnterBackgroundFlags() { __HasEnterBackground = false; }
  void ResetDataWhenLogout();

  // Reports a step on the way into the game.
  void DoStep(int stepId);

  enum RoleDataKind {
    SDK_ROLE_INFO_CREATE = 1,
    SDK_ROLE_INFO_LOGIN = 2,
    SDK_ROLE_INFO_LEVELUP = 3,  // once for every level gained
    SDK_ROLE_INFO_RENAME = 4,
  };
  struct RoleData {
    Value Uid;
    std::string Name;
    int Level = 0;
    double CreateTime = 0;  // seconds since 1970, as the next one
    double LevelUpTime = -1;
    double Balance = 0;  // gold
    int VipLevel = 0;
    std::string GuildName;
    std::string ServerName;
    int HostId = 0;
    std::string Extra;  // the old name of a renamed role
  };
  void SubmitExtendData(RoleDataKind kind, const RoleData& role);

  struct PayItem {
    std::string OrderNumber;  // made by the server; none for a charge
    double Cost = 0;
    std::string Name;
    int ItemId = 0;  // none for a charge
  };
  // Nothing is paid while any of this, or of the hero or the server, is missing.
  bool Pay(const PayItem& item);  // false if the phone has not been asked
  void Charge(const PayItem& item);

  // Asks for a review in the store when a feature unlocks (its name) or a login reward is taken
  // (its day), if it is one of the two chosen for that.
  void ShowIOSReviewWhenConditionsMeet(const Value& condition);

  // What the SDK knows outlives the launcher.
  void OnReload() override;

 private:
  void OnInit(int resultCode, std::string_view sdkInfo);
  void OnLogin(int resultCode, std::string_view token);
  void OnLogout();
  void OnPay(int resultCode);
  void OnBackPress();
  bool ParseAndCheckHuaweiSdk();

  std::string m_SdkInfo;
  std::string m_Token;
  bool m_IsHuaweiSdk = false;
  std::int64_t m_LastClickTime = -1;  // device seconds at the last press of the back key
};

clsSdkTools& extension_sdktools();

#include "base/global.h"

#include <algorithm>

#include "base/client.h"
#include "base/envConst.h"

Global& global() { return Client::Current().Get<Global>(); }

std::size_t Neighbours::Mcount() const {
  std::size_t count = 0;
  for (const Kind kind : {modle, fashion, vip, guild, friends}) count += m_Players[kind].Size();
  return count;
}

void Neighbours::Reset() {
  for (Table& players : m_Players) players.Clear();
}

void Global::ReadSwitches() {
  const EnvSettings& env = EnvConst();
  const bool hasVoiceServers = env.CHAT_DOWNLOAD_SERVER_URL && env.CHAT_UPLOAD_SERVER_URL;
  EnableVoiceMsg = env.GLOBAL_SWITCH_YY && (hasVoiceServers || host().phone.desk);
  EnableEmote = host().gui.fonts.AnimatesIcons();
  EnableShare = env.GLOBAL_SWITCH_YY && env.SHOW_SHARE && !env.MAJIA;
}

void Global::ClearData() {
  IsLocalMode = false;
  IsLoadingFrist = true;
  ProtocolCallBackWaittingList.clear();
  LoginPush = false;
  AutoFlag = false;
}

std::string Global::GetPhoneInfo() const {
  const EnvSettings& env = EnvConst();
  std::string info;
  for (const Value* fact : {&env.PHONE_SYS_VER, &env.PHONE_WIDTH, &env.PHONE_HEIGHT,
                            &env.PHONE_SDK_VER, &env.PHONE_MODEL, &env.PHONE_BRAND, &env.PHONE_IMEI,
                            &env.cpu, &env.PHONE_IMSI, &env.IS_EMULATOR}) {
    const char* unknown = fact == &env.PHONE_IMEI ? "11111111111111" : "UNKNOWN";
    info += (fact->IsNothing() ? unknown : fact->ToText()) + ';';
  }
  info.pop_back();
  std::ranges::replace(info, ' ', '+');
  return info;
}

std::string Global::GetDevStr() const {
  const auto part = [](const Value& fact) { return fact.IsNothing() ? "N" : fact.ToText(); };
  return part(EnvConst().PHONE_BRAND) + ":" + part(EnvConst().PHONE_MODEL);
}

Value Global::GetDevUid() const { return EnvConst().PHONE_IMEI; }

/*
 * Sends and plays voice messages. A recording that the phone reports as sent goes out as a public
 * chat line with a link; playing such a line downloads the sound to one file and plays it from
 * there.
 */
#include "feature/chat/voice.h"

#include <algorithm>

#include "base/client.h"
#include "base/messages.h"
#include "base/setting.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "screen/render/audio.h"

namespace {

// With an encrypted link to a server that the operator names.
bool IsFromOperator(const std::string& address) {
  for (const auto& [place, host] : setting().Get("setting/operator_cfg"_n)["VoiceHosts"_n]) {
    // The slash ends the host's name. Without it, a host "voice.ab" would also match an address at
    // "voice.abc".
    if (address.starts_with("https://" + host.ToText() + "/")) return true;
  }
  return false;
}

}  // namespace

void AddVoice(Client& client) {
  client.host.phone.On("OnVoiceSent"_n, [](const Args& answer) {
    const std::string link = text::Format("%d|%d|%s", {+kVoiceLink, answer[0], answer[1]});
    for_caller().Send("s_public_chat"_n, {ChatMgr().GetCurChannel(), "点击播放", link});
  });
}

void PlayVoice(const Table& line) {
  constexpr double kLongest = 60;  // all else is silent meanwhile
  constexpr std::int64_t kMostBytes = 1 << 20;
  constexpr double kTimeOut = 20;
  constexpr const char *kSample = "sounds/voice.ogg", *kFile = "voice/newest";
  if (!line["IsVoice"_n]) return;
  // The length comes from the line itself, so it is held to 1 to 60 seconds: 0 becomes 1 and 300
  // becomes 60.
  const double seconds = std::clamp(line["VoiceTime"_n].Number(), 1.0, kLongest);
  const std::string address = line["VoiceUrl"_n].ToText();
  if (address.empty()) return void(audio().PlayLocalFile(kSample, seconds));
  if (!IsFromOperator(address)) return host().app.Log("a voice message from elsewhere");
  // The download ends after this function has returned, so the callback holds copies.
  const auto play = [=](int status, const std::string&, const std::string&) {
    constexpr int kFound = 200;
    if (status == kFound) audio().PlayLocalFile(kFile, seconds);
  };
  const auto fail = [](const std::string& reason) {
    host().app.Log("no voice message: " + reason);
  };
  host().http.Download(address, kFile, kTimeOut, {}, play, fail, kMostBytes);
}

#include "app/desktop/desk.h"

#include <algorithm>
#include <utility>

#include <SDL.h>

#include "app/desktop/snapshot.h"
#include "host/host.h"

namespace desktop {

namespace {

// Platform, type, title, content, image, address.
std::string SharedText(const Phone::Request& share) {
  std::string text = share.values[2].ToText();
  for (const std::size_t part : {3, 5}) {
    const std::string more = share.values[part].ToText();
    if (!more.empty()) text += "\n" + more;
  }
  return text;
}

}  // namespace

Desk::Desk(Host& host) : m_Host(host) {
  host.phone.desk = [this](const Phone::Request& request) { Do(request); };
}

Desk::~Desk() { m_Host.phone.desk = nullptr; }

void Desk::Do(const Phone::Request& request) {
  Phone& phone = m_Host.phone;
  if (request.name == "openLink"_n) SDL_OpenURL(request.values[0].ToText().c_str());
  if (request.name == "share"_n) {
    const bool isCopied = SDL_SetClipboardText(SharedText(request).c_str()) == 0;
    phone.Answer("SharedResultCallback"_n, {request.values[0], isCopied ? "已复制" : "分享失败"});
  }
  if (request.name == "screenshot"_n) {
    m_Picture = Size{request.values[0].Number(), request.values[1].Number()};
  }
  if (request.name == "batteryLevel"_n) {
    int percent = -1;  // it has none
    SDL_GetPowerInfo(nullptr, &percent);
    if (percent >= 0) phone.Answer("OnBatteryChange"_n, {percent});
  }
  if (request.name == "createNotification"_n) {
    constexpr double kLongest = 1e9;      // which nobody awaits
    const auto& values = request.values;  // id, delay in seconds, title, content, daily
    const double delay = std::clamp(values[1].Number(), 0.0, kLongest);
    m_Notices.Plan(values[0].Int(), {m_Host.time.NowMs() + static_cast<std::int64_t>(1000 * delay),
                                     values[2].ToText(), values[3].ToText(), values[4] == true});
  }
  if (request.name == "removeNotification"_n) m_Notices.Cancel(request.values[0].Int());
  if (request.name == "voiceStart"_n) m_VoiceBegan = m_Host.time.NowMs();
  if (request.name == "voiceSend"_n) {
    constexpr std::int64_t kLongest = 60;
    const std::int64_t seconds = (m_Host.time.NowMs() - m_VoiceBegan + 999) / 1000;
    phone.Answer("OnVoiceSent"_n, {std::clamp<std::int64_t>(seconds, 1, kLongest), ""});
  }
}

void Desk::Follow() {
  m_Notices.Follow(m_Host.time.NowMs());
  constexpr const char* kFile = "screenshot.jpg";
  if (!m_Picture) return;
  const Size size = *std::exchange(m_Picture, std::nullopt);
  Snapshot snapshot(m_Host.app.DeviceSize());
  snapshot.Take(m_Host);
  const bool isSaved = snapshot.SaveSmall(m_Host.files.WritableDir() + kFile, size);
  m_Host.phone.Answer("ImageScreenshotCallback"_n, {isSaved ? 1 : 0, kFile});
}

}  // namespace desktop

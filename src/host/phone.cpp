#include "host/phone.h"

#include <strings.h>

#include <algorithm>
#include <utility>

#include "core/error.h"
#include "host/host.h"

namespace {

bool IsWebAddress(std::string_view text) {
  for (const std::string_view scheme : {"http://", "https://"}) {
    if (text.size() <= scheme.size()) continue;
    if (strncasecmp(text.data(), scheme.data(), scheme.size()) == 0) return true;
  }
  return false;
}

}  // namespace

void Phone::PlayFilm(const std::string& file) {
  const auto plane = [this](int part) {
    return m_Host.render.CreateTexture(1280 / part, 720 / part, Texture::Format::R8);
  };
  Audio::Video video{.file = m_Host.files.ShortPath(file),
                     .planes = {plane(1), plane(2), plane(2)}};
  video.onFirstFrame = [this, planes = video.planes] {
    m_Film = planes;
    m_FilmSince = m_Host.time.NowMs();
  };
  video.onEnd = [this](bool /*ok*/) {
    m_Film = {};
    Answer("NativeVideoCallback"_n, {"completed"});
  };
  m_FilmId = m_Host.audio.PlayVideo(std::move(video));
}

void Phone::EndFilm() {
  constexpr int kDoubleTap = 400;  // ms; its second half was for the button that stood there
  if (m_Host.time.NowMs() - m_FilmSince > kDoubleTap) m_Host.audio.StopVideo(m_FilmId);
}

void Phone::Ask(Name request, const Args& values) {
  const auto form = std::ranges::find(kForms, request.Text(), &Form::request);
  Assert(form != std::end(kForms), "the phone knows no such request: " + request.Str());
  Assert(form->values == values.Count(), "wrong number of values for " + request.Str());

  const std::string text(values[0].Text());
  if (request == "openLink"_n && !IsWebAddress(text))
    return m_Host.app.Log("no web address: " + text);
  requests.push_back({request, {values.begin(), values.end()}});

  if (m_Host.app.GetPlatform() != Platform::Desktop) return;
  if (desk) desk(requests.back());
  if (request == "openLink"_n) m_Host.app.Log("open link: " + text);
  if (request == "pay"_n) {
    constexpr std::size_t kCost = 10;
    Answer("OnPay"_n, {wallet >= values[kCost].Number() ? -1 : 0});
  }
  if (request == "playVideo"_n) PlayFilm(text);
  if (request == "closeApp"_n) {
    m_Host.app.Log(text);
    m_Host.app.Quit();
  }
}

void Phone::Answer(Name answer, const Args& values) {
  m_Answers.push_back({answer, {values.begin(), values.end()}});
}

void Phone::Poll() {
  for (const Request& answer : std::exchange(m_Answers, {})) {
    const Callback* call = m_Callbacks.Find(answer.name);
    if (call) m_Host.app.Guard([&] { (*call)(Args(answer.values)); });
  }
}

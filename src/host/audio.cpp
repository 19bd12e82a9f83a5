#include "host/audio.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/app.h"
#include "host/files.h"
#include "host/soundLength.h"
#include "host/time.h"

namespace {

void Show(const Film::Plane& from, Texture& to) {
  to.pixels.resize(static_cast<std::size_t>(to.width) * to.height);
  std::uint8_t* pixel = to.pixels.data();
  for (int y = 0; y < to.height; ++y) {
    const std::uint8_t* const row = from.pixels + y * from.height / to.height * from.pitch;
    if (from.width == to.width) {
      pixel = std::copy_n(row, to.width, pixel);
    } else {
      for (int x = 0; x < to.width; ++x) *pixel++ = row[x * from.width / to.width];
    }
  }
}

}  // namespace

std::optional<int> Audio::Play(Name bank, Name event, std::optional<Vec3> position,
                               Closure<void()> onEnd) {
  if (bank.Empty() || event.Empty()) return {};
  return Start({.bank = bank, .event = event, .position = position, .onEnd = std::move(onEnd)},
               NextOf(event));
}

std::optional<int> Audio::PlayFile(Name path) {
  if (path.Empty()) return {};
  return Start({.event = path}, Load(path));  // anew each time: the file may have changed
}

int Audio::Start(Sound sound, const Source& source) {
  sound.id = ++m_LastId;
  sound.file = source.file;
  sound.volume = m_Volume;
  sound.paused = m_Paused;
  sound.leftMs = source.lengthMs;
  sound.asOfMs = m_Time.NowMs();
  m_Sounds.push_back(std::move(sound));
  return m_LastId;
}

void Audio::Prepare(Name event) {
  if (m_Events.Find(event)) return;
  for (const Source& source : Find(event).sources) {
    if (!source.file.Empty()) m_Prepared.push_back(source.file);
  }
}

// "name.ogg" or "name.wav", and after the first "name-2.ogg", "name-3.ogg" ...
Audio::Event& Audio::Find(Name event) {
  if (Event* const known = m_Events.Find(event)) return *known;
  const std::string path = "sounds/" + event.Str();
  Event& found = m_Events[event];
  Source source = Load(path + ".ogg");
  if (source.file.Empty()) source = Load(path + ".wav");
  do {
    found.sources.push_back(source);
    source = Load(path + '-' + std::to_string(found.sources.size() + 1) + ".ogg");
  } while (!source.file.Empty());
  return found;
}

const Audio::Source& Audio::NextOf(Name event) {
  Event& found = Find(event);
  return found.sources[found.turn++ % found.sources.size()];
}

Audio::Source Audio::Load(Name path) const {
  const auto content = m_Files.Read(path.Str());
  if (!content) return {};
  return {path, SoundLength(*content).value_or(kUnknownMs)};
}

void Audio::Stop(int id) {
  End([id](const Sound& sound) { return sound.Is(id); });
}

void Audio::Pause(int id, bool on) {
  if (id == kAll) m_Paused = on;
  if (id == kRecorder) m_RecorderPaused = on;
  for (Sound& sound : m_Sounds) {
    if (!sound.Is(id)) continue;
    PlayOn(sound);
    sound.paused = on;
  }
}

bool Audio::IsPaused(int id) const {
  if (id == kAll) return m_Paused;
  if (id == kRecorder) return m_RecorderPaused;
  return std::ranges::any_of(m_Sounds, [id](const Sound& s) { return s.id == id && s.paused; });
}

void Audio::SetVolume(int id, double volume) {
  if (id == kAll) m_Volume = volume;
  for (Sound& sound : m_Sounds) {
    if (sound.Is(id)) sound.volume = volume;
  }
}

void Audio::SetPosition(int id, const Vec3& position) {
  for (Sound& sound : m_Sounds) {
    if (sound.Is(id)) sound.position = position;
  }
}

void Audio::SetParam(int id, Name name, double value) {
  for (Sound& sound : m_Sounds) {
    if (sound.Is(id)) sound.params[name] = value;
  }
}

void Audio::PlayMusic(Name bank, Name event) {
  if (bank.Empty() || event.Empty()) return;
  m_Music = {.id = ++m_LastId,
             .bank = bank,
             .event = event,
             .file = NextOf(event).file,
             .volume = m_Music.volume};
}

void Audio::StopMusic() { m_Music = {.volume = m_Music.volume}; }

int Audio::PlayVideo(Video video) {
  video.id = ++m_LastId;
  m_Videos.push_back(std::move(video));
  return m_LastId;
}

void Audio::StopVideo(int id) {
  for (Video& video : m_Videos) {
    if (!video.Is(id) || !video.onEnd) continue;
    m_Ended.push_back([onEnd = std::move(video.onEnd)] { onEnd(false); });
  }
  std::erase_if(m_Videos, [id](const Video& video) { return video.Is(id); });
}

void Audio::PauseVideo(int id, bool on) {
  for (Video& video : m_Videos) {
    if (video.Is(id)) video.paused = on;
  }
}

bool Audio::IsVideoFinished(int id) const {
  return std::ranges::find(m_Videos, id, &Video::id) == m_Videos.end();
}

void Audio::Poll() {
  const int newest = m_LastId;  // what a callback starts waits for the next results
  for (Sound& sound : m_Sounds) PlayOn(sound);
  End([](const Sound& sound) { return sound.leftMs <= 0; });
  for (const auto& onEnd : std::exchange(m_Ended, {})) m_App.Guard(onEnd);

  std::vector<Closure<void()>> calls;
  std::erase_if(m_Videos, [&](Video& video) {
    if (video.paused) video.asOfMs = m_Time.NowMs();
    if (video.paused || video.id > newest) return false;
    const bool isFirst = !video.film;
    const bool isShown = PlayOn(video);
    if (isFirst && isShown && video.onFirstFrame) calls.push_back(video.onFirstFrame);
    const bool isOver = !isShown || (!video.loop && video.passedMs >= video.film->LengthMs());
    if (isOver && video.onEnd) {
      calls.push_back([onEnd = std::move(video.onEnd), isShown] { onEnd(isShown); });
    }
    return isOver;
  });
  for (const auto& call : calls) m_App.Guard(call);

  m_VideoSound = {};
  for (const Video& video : m_Videos) {
    if (!video.film || !video.film->HasSound()) continue;
    m_VideoSound = {.id = video.id, .file = video.file, .volume = m_Volume, .paused = video.paused};
  }
}

const Audio::Sound& Audio::HeardMusic() const {
  return m_VideoSound.id > 0 ? m_VideoSound : m_Music;
}

// False if it has no picture to show.
bool Audio::PlayOn(Video& video) const {
  constexpr std::int64_t kMostMs = 100;  // a long pause is not made up for
  const std::int64_t now = m_Time.NowMs();
  if (!video.film) {
    video.film = std::make_unique<Film>(m_Files.Read(video.file.Str()).value_or(""));
    video.passedMs = video.film->TimeOf(video.firstFrame);
  } else {
    video.passedMs += static_cast<double>(std::min(now - video.asOfMs, kMostMs));
  }
  video.asOfMs = now;
  const double length = video.film->LengthMs();
  if (video.loop && length > 0) video.passedMs = std::fmod(video.passedMs, length);
  if (!video.film->MoveTo(video.passedMs)) return false;
  for (std::size_t i = 0; i < video.planes.size(); ++i) {
    if (video.planes[i]) Show(video.film->Planes()[i], *video.planes[i]);
  }
  return true;
}

void Audio::PlayOn(Sound& sound) const {
  const std::int64_t now = m_Time.NowMs();
  if (!sound.paused) sound.leftMs -= now - sound.asOfMs;
  sound.asOfMs = now;
}

// Takes the sounds that fit off the list. Their ends are told at the next results.
template <class Fits>
void Audio::End(Fits fits) {
  for (Sound& sound : m_Sounds) {
    if (fits(sound) && sound.onEnd) m_Ended.push_back(std::move(sound.onEnd));
  }
  std::erase_if(m_Sounds, fits);
}

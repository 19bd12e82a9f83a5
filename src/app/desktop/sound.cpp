#include "app/desktop/sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/host.h"

namespace desktop {

namespace {

int MixerVolume(double volume) {
  return static_cast<int>(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME);
}

}  // namespace

Sound::Sound() : m_IsOpen(Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) == 0) {
  if (m_IsOpen) Mix_AllocateChannels(static_cast<int>(m_Channels.size()));
}

Sound::~Sound() {
  if (!m_IsOpen) return;
  Mix_HaltChannel(-1);
  m_Chunks.Clear();
  m_Music.reset();
  Mix_CloseAudio();
}

void Sound::Follow(Host& host) {
  if (!m_IsOpen) return;
  const auto& sounds = host.audio.Sounds();
  for (std::size_t channel = 0; channel < m_Channels.size(); ++channel) {
    const int id = m_Channels[channel];
    if (id == 0 || std::ranges::find(sounds, id, &Audio::Sound::id) != sounds.end()) continue;
    Mix_HaltChannel(static_cast<int>(channel));
    m_Channels[channel] = 0;
  }
  for (const Audio::Sound& sound : sounds) {
    if (sound.file.Empty()) continue;
    if (sound.id > m_Newest) Start(host, sound);
    const auto place = std::ranges::find(m_Channels, sound.id);
    if (place == m_Channels.end()) continue;
    const int channel = static_cast<int>(place - m_Channels.begin());
    Mix_Volume(channel, MixerVolume(sound.volume));
    Place(host, sound, channel);
    sound.paused ? Mix_Pause(channel) : Mix_Resume(channel);
  }
  FollowMusic(host);
}

// Not heard if all channels are taken.
void Sound::Start(Host& host, const Audio::Sound& sound) {
  m_Newest = sound.id;
  const auto place = std::ranges::find(m_Channels, 0);
  if (place == m_Channels.end()) return;
  if (sound.bank.Empty()) m_Chunks.Erase(sound.file);  // a file of its own may have changed
  Mix_Chunk* const chunk = Load(host, sound.file);
  if (!chunk) return;
  Mix_PlayChannel(static_cast<int>(place - m_Channels.begin()), chunk, 0);
  *place = sound.id;
}

void Sound::Place(Host& host, const Audio::Sound& sound, int channel) {
  if (!sound.position) return;
  constexpr double kReach = 4000;  // beyond it all is equally faint
  const Vec3 way = *sound.position - host.audio.Listener();
  const double angle =
      std::atan2(math::dot(way, host.camera.Right()), math::dot(way, host.camera.Forward())) * 180 /
      std::numbers::pi;
  const double distance = std::min(1.0, std::hypot(way.x, way.y, way.z) / kReach);
  Mix_SetPosition(channel, static_cast<Sint16>(angle), static_cast<Uint8>(distance * 255));
}

Mix_Chunk* Sound::Load(Host& host, Name file) {
  if (const auto* chunk = m_Chunks.Find(file)) return chunk->get();
  auto& chunk = m_Chunks[file];
  if (const auto data = host.files.Read(file.Str())) {
    chunk.reset(
        Mix_LoadWAV_RW(SDL_RWFromConstMem(data->data(), static_cast<int>(data->size())), 1));
  }
  return chunk.get();
}

void Sound::FollowMusic(Host& host) {
  const Audio::Sound& music = host.audio.Music();
  if (music.id != m_MusicId) {
    m_MusicId = music.id;
    m_Music.reset();
    m_MusicData = music.file.Empty() ? "" : host.files.Read(music.file.Str()).value_or("");
    m_Music.reset(Mix_LoadMUS_RW(
        SDL_RWFromConstMem(m_MusicData.data(), static_cast<int>(m_MusicData.size())), 1));
    if (m_Music) Mix_PlayMusic(m_Music.get(), -1);
  }
  if (!m_Music) return;
  Mix_VolumeMusic(MixerVolume(music.volume));
  music.paused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

}  // namespace desktop

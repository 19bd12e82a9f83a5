#include "app/desktop/sound.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include <SDL_timer.h>

#include "host/host.h"

namespace desktop {

namespace {

int MixerVolume(double volume) {
  return static_cast<int>(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME);
}

// These two run on the thread of the sound card.

// What plays together never exceeds full scale: a peak turns it all down for a moment.
void Limit(void* lastGain, Uint8* stream, int bytes) {
  constexpr float kCeiling = 0.97f, kRecovery = 1.00005f;  // some 2 dB in a tenth of a second
  float& gain = *static_cast<float*>(lastGain);
  for (float& value : std::span(reinterpret_cast<float*>(stream), bytes / sizeof(float))) {
    gain = std::min({1.0f, gain * kRecovery, kCeiling / std::max(std::abs(value), kCeiling)});
    value *= gain;
  }
}

// What is stopped fades within a block. The mixer's own fade goes a block a step, which clicks.
void FadeOut(int /*channel*/, void* stream, int bytes, void* hasFaded) {
  const std::span values(static_cast<float*>(stream), bytes / sizeof(float));
  bool& isSilent = *static_cast<bool*>(hasFaded);
  for (std::size_t i = 0; i < values.size(); ++i) {
    values[i] *= isSilent ? 0 : 1 - static_cast<float>(i) / static_cast<float>(values.size());
  }
  isSilent = true;
}

}  // namespace

// With floats a sum may be beyond full scale until it is limited.
Sound::Sound() : m_IsOpen(Mix_OpenAudio(44100, AUDIO_F32SYS, 2, 1024) == 0) {
  if (!m_IsOpen) return;
  Mix_AllocateChannels(static_cast<int>(m_Channels.size()));
  Mix_SetPostMix(&Limit, &m_Gain);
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
  for (Channel& channel : m_Channels) {
    const auto isIt = [&](const Audio::Sound& sound) { return sound.id == channel.id; };
    if (channel.id != 0 && std::ranges::none_of(sounds, isIt)) Stop(channel);
  }
  for (const Audio::Sound& sound : sounds) {
    if (sound.file.Empty()) continue;
    if (sound.id > m_Newest) Start(host, sound);
    const auto place = std::ranges::find(m_Channels, sound.id, &Channel::id);
    if (place == m_Channels.end()) continue;
    place->leftMs = sound.leftMs;
    const int channel = NumberOf(*place);
    Mix_Volume(channel, MixerVolume(sound.volume));
    Place(host, sound, channel);
    sound.paused ? Mix_Pause(channel) : Mix_Resume(channel);
  }
  FollowMusic(host);
  Prepare(host);
}

int Sound::NumberOf(const Channel& channel) const {
  return static_cast<int>(&channel - m_Channels.data());
}

void Sound::Stop(Channel& channel) {
  constexpr double kLateMs = 100;  // what has run out began a little later here: it may end
  constexpr int kFadeMs = 60;      // more than two blocks
  channel.id = 0;
  const int number = NumberOf(channel);
  if (Mix_Paused(number)) {  // time stands still for it
    Mix_HaltChannel(number);
  } else if (channel.leftMs > kLateMs) {
    channel.hasFaded = false;
    Mix_RegisterEffect(number, &FadeOut, nullptr, &channel.hasFaded);
    Mix_ExpireChannel(number, kFadeMs);
  }
}

// Not heard if all channels are taken.
void Sound::Start(Host& host, const Audio::Sound& sound) {
  m_Newest = sound.id;
  const auto place = std::ranges::find_if(m_Channels, [this](const Channel& channel) {
    return channel.id == 0 && !Mix_Playing(NumberOf(channel));
  });
  if (place == m_Channels.end()) return;
  if (sound.bank.Empty()) m_Chunks.Erase(sound.file);  // a file of its own may have changed
  Mix_Chunk* const chunk = Load(host, sound.file);
  if (!chunk) return;
  Mix_PlayChannel(NumberOf(*place), chunk, 0);
  place->id = sound.id;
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

// Decoding takes some milliseconds a sound, so it is spread over the frames of a loading screen.
void Sound::Prepare(Host& host) {
  constexpr Uint64 kMostMs = 4;
  const Uint64 begin = SDL_GetTicks64();
  const auto& files = host.audio.Prepared();
  while (m_Prepared < files.size() && SDL_GetTicks64() - begin < kMostMs) {
    Load(host, files[m_Prepared++]);
  }
}

void Sound::FollowMusic(Host& host) {
  const Audio::Sound& music = host.audio.HeardMusic();
  if (music.id != m_MusicId) {
    constexpr int kFadeMs = 400;
    if (Mix_PausedMusic()) Mix_HaltMusic();
    if (Mix_PlayingMusic()) {  // the next piece waits until this one has faded
      if (Mix_FadingMusic() != MIX_FADING_OUT) Mix_FadeOutMusic(kFadeMs);
      return;
    }
    m_MusicId = music.id;
    m_MusicVolume = music.volume;
    m_Music.reset();
    m_MusicData =
        music.file.Empty() ? "" : Film::SoundOf(host.files.Read(music.file.Str()).value_or(""));
    m_Music.reset(Mix_LoadMUS_RW(
        SDL_RWFromConstMem(m_MusicData.data(), static_cast<int>(m_MusicData.size())), 1));
    if (m_Music) Mix_PlayMusic(m_Music.get(), -1);
  }
  if (!m_Music) return;
  // Glides, so that a click on a button leaves no hole in it.
  constexpr double kStep = 0.03;  // a frame
  m_MusicVolume += std::clamp(music.volume - m_MusicVolume, -kStep, kStep);
  Mix_VolumeMusic(MixerVolume(m_MusicVolume));
  music.paused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

}  // namespace desktop

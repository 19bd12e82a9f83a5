#pragma once

#include <array>
#include <memory>
#include <string>

#include <SDL_mixer.h>

#include "core/nameMap.h"
#include "host/audio.h"

struct Host;

namespace desktop {

// Plays the sounds and the music that a host lists, as far as there are files. Silent without a
// sound device.
class Sound {
 public:
  Sound();
  ~Sound();
  Sound(const Sound&) = delete;
  Sound& operator=(const Sound&) = delete;

  void Follow(Host& host);

 private:
  struct Free {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
  };

  // Where one sound plays.
  struct Channel {
    int id = 0;         // of the sound; 0 = free, though the last one may still fade
    double leftMs = 0;  // when it was last listed
    bool hasFaded = false;
  };

  void Stop(Channel& channel);
  void Start(Host& host, const Audio::Sound& sound);
  void Place(Host& host, const Audio::Sound& sound, int channel);
  void FollowMusic(Host& host);
  void Prepare(Host& host);
  Mix_Chunk* Load(Host& host, Name file);
  int NumberOf(const Channel& channel) const;

  float m_Gain = 1;  // of the limiter; its thread ends with the device
  bool m_IsOpen;
  std::array<Channel, 32> m_Channels;
  int m_Newest = 0;                                    // id of the last sound started
  NameMap<std::unique_ptr<Mix_Chunk, Free>> m_Chunks;  // by file
  std::size_t m_Prepared = 0;                          // how many of those that the host has listed
  int m_MusicId = 0;
  double m_MusicVolume = 0;
  std::string m_MusicData;  // the mixer reads from it while it plays
  std::unique_ptr<Mix_Music, Free> m_Music;
};

}  // namespace desktop

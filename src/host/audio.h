#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/closure.h"
#include "core/nameMap.h"
#include "core/vec.h"
#include "host/film.h"
#include "host/texture.h"

class App;
class Files;
class Time;

// Sounds, music and videos. Every sound that starts reports its end exactly once, in a later
// results pass of the frame, whether it ran out or was stopped. The window plays what is listed
// here and has a file.
class Audio {
 public:
  static constexpr int kRecorder = 0;  // the id that stands for the voice recorder
  static constexpr int kAll = -1;

  struct Sound {
    bool Is(int wanted) const { return id == wanted || wanted == kAll; }

    int id = 0;
    Name bank;
    Name event;  // or the path that PlayFile was given
    Name file;   // what the window plays; empty = nothing to hear
    std::optional<Vec3> position;
    double volume = 1;  // may be above 1
    bool paused = false;
    NameMap<double> params;

    double leftMs = 0;  // to play after `asOfMs`
    std::int64_t asOfMs = 0;
    Closure<void()> onEnd;
  };

  struct Video {
    bool Is(int wanted) const { return id == wanted || wanted == kAll; }

    int id = 0;
    Name file;
    std::array<Hold<Texture>, 3> planes;  // Y, U and V
    bool loop = false;
    int firstFrame = 0;
    Closure<void(bool ok)> onEnd;
    Closure<void()> onFirstFrame;
    bool paused = false;

    std::unique_ptr<Film> film;  // once it plays
    double passedMs = 0;         // up to `asOfMs`
    std::int64_t asOfMs = 0;
  };

  Audio(App& app, Time& time, Files& files) : m_App(app), m_Time(time), m_Files(files) {}

  void Preload(Name /*bank*/) {}  // has nothing to read: each event has a file of its own
  // Reads the files of an event that will soon be heard, and lists them for the window to decode.
  void Prepare(Name event);
  const std::vector<Name>& Prepared() const { return m_Prepared; }
  void SetListener(const Vec3& position) { m_Listener = position; }
  const Vec3& Listener() const { return m_Listener; }

  // The sound's id, from 1. None for an empty name: then nothing starts and no end follows.
  std::optional<int> Play(Name bank, Name event, std::optional<Vec3> position = {},
                          Closure<void()> onEnd = {});
  std::optional<int> PlayFile(Name path);

  // An id or kAll; unknown ids are harmless. Sounds that start later keep the pause and the volume
  // last set for all.
  void Stop(int id);
  void Pause(int id, bool on);
  void SetVolume(int id, double volume);
  void SetPosition(int id, const Vec3& position);
  void SetParam(int id, Name name, double value);
  bool IsPaused(int id) const;
  const PoolVector<Sound>& Sounds() const { return m_Sounds; }  // what plays now, oldest first

  // One piece at a time, in a loop until it is stopped.
  void PlayMusic(Name bank, Name event);
  void StopMusic();
  void PauseMusic(bool on) { m_Music.paused = on; }
  // True also when nothing plays.
  bool MusicPaused() const { return m_Music.id == 0 || m_Music.paused; }
  void SetMusicVolume(double volume) { m_Music.volume = volume; }  // later pieces keep it
  double GetMusicVolume() const { return m_Music.volume; }
  void SetMusicParam(Name name, double value) { m_Music.params[name] = value; }
  const Sound& Music() const { return m_Music; }  // id 0 = none
  const Sound& HeardMusic() const;                // a video's sound goes before it

  // Begins at the next results. One that cannot be read ends there, and its end tells of it.
  int PlayVideo(Video video);
  void StopVideo(int id);
  void PauseVideo(int id, bool on);
  bool IsVideoFinished(int id) const;
  const std::vector<Video>& Videos() const { return m_Videos; }

  void Poll();  // for the frame: reports ends

 private:
  static constexpr double kUnknownMs = 500;
  struct Source {
    Name file;
    double lengthMs = kUnknownMs;
  };

  // Its files take turns, so that what is heard again and again does not always sound the same.
  struct Event {
    std::vector<Source> sources;  // at least one
    std::size_t turn = 0;
  };

  int Start(Sound sound, const Source& source);
  Event& Find(Name event);
  const Source& NextOf(Name event);
  Source Load(Name path) const;
  bool PlayOn(Video& video) const;
  void PlayOn(Sound& sound) const;  // up to now
  template <class Fits>
  void End(Fits fits);

  App& m_App;
  Time& m_Time;
  Files& m_Files;
  Vec3 m_Listener;
  NameMap<Event> m_Events;
  std::vector<Name> m_Prepared;
  PoolVector<Sound> m_Sounds;
  PoolVector<Closure<void()>> m_Ended;
  std::vector<Video> m_Videos;
  Sound m_Music, m_VideoSound;
  int m_LastId = 0;
  double m_Volume = 1;  // of new sounds
  bool m_Paused = false;
  bool m_RecorderPaused = false;
};

#pragma once

#include <optional>
#include <vector>

#include "base/clsCoreObj.h"
#include "core/closure.h"
#include "core/vec.h"

struct AudioRow;

// The volumes that the player has chosen, from 0 to 1; none = not chosen, which sounds like 1.
class UserVolumes : public Module {
 public:
  virtual std::optional<double> GetSoundVolume() const { return {}; }
  virtual std::optional<double> GetVideoVolume() const { return {}; }  // of voices
  virtual std::optional<double> GetBgMusicVolume() const { return {}; }
};

// Everything that is heard, named by the id of its AudioRow. A sound that plays has a Uid,
// none if it could not start; operations on none do nothing.
class clsAudioMgr : public clsCoreObj, public Module {
  GAME_CLASS(clsAudioMgr, clsCoreObj)

 public:
  using Uid = std::optional<int>;

  clsAudioMgr();

  // Interface sounds. The music is lower while they play. Of those asked for at nearly the same
  // time only the one of the highest priority is heard, once the one before has ended; a forced one
  // plays at once. A unique one cuts off the unique one before it.
  void PlayUISound(int AudioId, bool bForcePlay = false, bool bUnique = false);
  void StopUniqueSound() { StopSound(m_UniqueSound); }

  // Sounds of the scene. `Callback` is called once when a sound has ended or was stopped.
  Uid PlaySound(int AudioId, std::optional<Vec3> Pos = {}, Closure<void()> Callback = {});
  void SetPosition(Uid sound, const Vec3& position);
  void SetParam(Uid sound, Name name, double value);
  void PauseSound(Uid sound, bool pause);  // 0 is the voice recorder
  void StopSound(Uid sound);
  void ClearAllSound();
  // Volumes are scaled by what the player has chosen, unless they are forced.
  void SetVolume(double volume, bool force, Uid sound);
  void SetVolume(double volume, bool force = false);       // of all sounds
  void SetVideoVolume(double volume, bool force = false);  // the same, scaled as a voice

  void PlayBgMusic(int AudioId);
  void StopBgMusic();
  void SetCurBgMusicParam(Name name, double value);
  void SetBgMusicVolume(double volume, bool force = false);
  double GetBgMusicVolume() const;
  void ChangeBgVolume(double factor);  // heard at once, or after the voice message

  // A voice message. Nothing else is heard for `duration` seconds.
  Uid PlayLocalFile(Name path, double duration = 2);

  SAVE_VAR(int, PlayingSoundCount)  // interface sounds that play now
  SAVE_VAR(double, BgVolume)        // of the music, as the open view wants it
  // Kept here for the fighters' sounds.
  SAVE_VAR(bool, StopPlayHitSound)    // the stage has ended
  SAVE_VAR(double, NextHitSoundTime)  // ms: at most one starts in a frame
  SAVE_VAR(bool, StopOtherMerSound)   // an ultimate skill is heard
  SAVE_VAR(Table, PlayingMusic)       // audio id -> how often it plays now

 private:
  struct UISound {
    const AudioRow* entry;
    bool bUnique;
  };

  const AudioRow* GetSoundPath(int AudioId);  // or none, with a line in the log
  void DelayPlay();
  void Play(const UISound& sound);
  void OnUISoundEnd(int uniqueTurn);

  std::vector<UISound> m_Pending;
  int m_QueueTimer = 0;
  Uid m_UniqueSound;
  int m_UniqueTurn = 0;
  int m_VoiceTimer = 0;  // runs while a voice message plays
};

clsAudioMgr& audio();

// Loads the banks that every sound needs. Harmless when they are there.
void __AudioResume__();

#pragma once

#include <optional>

#include "base/clsCoreObj.h"
#include "screen/render/audio.h"

// What the player has set on this device.
class clsSettingData : public clsCoreObj {
  GAME_CLASS(clsSettingData, clsCoreObj)

 public:
  clsSettingData();

  SAVE_VAR(int, FrameQuality)  // of the picture, SettingDataMgr::LOW to PERFECT
  // From 0 to 1.
  SAVE_VAR(double, SoundVolume)
  SAVE_VAR(double, VideoVolume)  // of voices
  SAVE_VAR(double, BgMusicVolume)
};

// The player's settings, kept in the writable directory.
class SettingDataMgr : public UserVolumes {
 public:
  enum Quality { LOW = 1, MID, HIGH, PERFECT };

  SettingDataMgr();

  void Init();  // reads what was kept and applies it
  clsSettingData SettingData;
  void SaveSetting();

  void ApplyFrame();  // the picture quality

  // Measures how fast the game runs here.
  void StartCountFps();
  void StopCountFps();
  double GetAverageFps() const;  // since the start; 0 before the first second is over

  std::optional<double> GetSoundVolume() const override { return SettingData.GetSoundVolume(); }
  std::optional<double> GetVideoVolume() const override { return SettingData.GetVideoVolume(); }
  std::optional<double> GetBgMusicVolume() const override { return SettingData.GetBgMusicVolume(); }

 private:
  int m_FpsTimer = 0;
  int m_FpsSum = 0;
  int m_FpsCount = 0;
};

SettingDataMgr& settingDataMgr();

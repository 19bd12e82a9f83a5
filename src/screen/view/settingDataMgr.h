#pragma once

#include <array>
#include <optional>

#include "base/clsCoreObj.h"
#include "screen/render/audio.h"

// What the player has set on this device.
class clsSettingData : public clsCoreObj {
  GAME_CLASS(clsSettingData, clsCoreObj)

 public:
  clsSettingData();

  SAVE_VAR(int, FrameQuality)  // of the picture, SettingDataMgr::LOW to PERFECT
  SAVE_VAR(int, ServerRecommendQuality)
  SAVE_VAR(bool, CameraFree)   // where a stage leaves the choice
  SAVE_VAR(bool, PowerSaving)  // half the pictures, fewer effects, windows that come at once
  // From 0 to 1.
  SAVE_VAR(double, SoundVolume)
  SAVE_VAR(double, VideoVolume)  // of voices
  SAVE_VAR(double, BgMusicVolume)
};

// The player's settings, kept in the writable directory.
class SettingDataMgr : public UserVolumes {
 public:
  enum Quality { LOW = 1, MID, HIGH, PERFECT };
  static constexpr std::array VOLUME{0.0, 0.3, 0.6, 1.0};  // that a player may choose

  SettingDataMgr();

  void Init();  // reads what was kept and applies it
  clsSettingData SettingData;
  void SaveSetting();
  void ApplyAll();

  // What follows from the picture quality. "FrameQuality" of the UserHub tells the others.
  void ApplyFrame();
  struct Crowd {
    int ownLook;    // other players in the main city who show as they are
    int plainLook;  // and on top of those
  };
  Crowd GetPrimaryShow() const;
  Table AddShadowOci(Table Oci) const;
  bool IsOpenWeather() const { return SettingData.GetFrameQuality() > LOW; }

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

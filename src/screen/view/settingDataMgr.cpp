#include "screen/view/settingDataMgr.h"

#include <algorithm>

#include "base/callout.h"
#include "base/client.h"
#include "base/tableText.h"
#include "base/userHub.h"
#include "screen/render/audio.h"
#include "screen/render/renderMgr.h"

namespace {

constexpr const char* kFile = "setting_data.txt";

}  // namespace

SettingDataMgr& settingDataMgr() { return Client::Current().Get<SettingDataMgr>(); }

clsSettingData::clsSettingData() {
  SetFrameQuality__Slient(SettingDataMgr::HIGH);
  SetSoundVolume__Slient(1);
  SetVideoVolume__Slient(1);
  SetBgMusicVolume__Slient(1);
}

SettingDataMgr::SettingDataMgr() { Client::Current().Provide<UserVolumes>(*this); }

void SettingDataMgr::Init() {
  Guarded([this] { SettingData.OnCreate(table::load(kFile)); });
  ApplyAll();
}

void SettingDataMgr::ApplyAll() {
  ApplyFrame();
  audio().SetVolume(1);
  audio().SetBgMusicVolume(1);
}

void SettingDataMgr::SaveSetting() {
  Table kept;
  for (const Name name : SettingData.VarNames(SaveVars)) {
    kept.Set(name, SettingData.GetByName(name));
  }
  table::save(kept, kFile);
}

void SettingDataMgr::ApplyFrame() {
  const int quality = SettingData.GetFrameQuality();
  const bool isPerfect = quality >= PERFECT;
  renderMgr().SetEffectLevel(
      (SettingData.GetPowerSaving() ? std::min<int>(quality, MID) : quality) - LOW);
  renderMgr().EnableBloom(isPerfect);
  renderMgr().EnableDistort(quality > LOW);
  if (isPerfect) {
    renderMgr().DefineDynamicShadowCamera({1, -2, 1});  // the world has its own sun
  } else {
    renderMgr().UndefineDynamicShadowCamera();
    renderMgr().DisableShadow();  // nothing casts one
  }
  UserHub().DispatchEvent("FrameQuality"_n);
}

SettingDataMgr::Crowd SettingDataMgr::GetPrimaryShow() const {
  constexpr Crowd kCrowds[] = {{2, 3}, {5, 5}, {10, 10}, {20, 10}};
  return kCrowds[std::clamp<int>(SettingData.GetFrameQuality(), LOW, PERFECT) - LOW];
}

Table SettingDataMgr::AddShadowOci(Table Oci) const {
  if (SettingData.GetFrameQuality() <= LOW) Oci.Set("NoShadow"_n, true);
  if (SettingData.GetFrameQuality() >= PERFECT) Oci.Set("TrueShadow"_n, true);
  return Oci;
}

void SettingDataMgr::StartCountFps() {
  StopCountFps();
  m_FpsSum = m_FpsCount = 0;
  m_FpsTimer = callout().Call(1, true, [this] {
    m_FpsSum += host().app.Fps();
    ++m_FpsCount;
  });
}

void SettingDataMgr::StopCountFps() { callout().Remove(m_FpsTimer); }

double SettingDataMgr::GetAverageFps() const {
  return m_FpsCount ? static_cast<double>(m_FpsSum) / m_FpsCount : 0;
}

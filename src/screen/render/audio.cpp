#include "screen/render/audio.h"

#include <algorithm>
#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "core/text.h"
#include "screen/render/audioRow.h"

namespace {

constexpr double kMusicShare = 0.7;  // the music at its loudest
constexpr double kLowered = 0.5;     // the music while interface sounds play
constexpr double kVoiceGain = 10;

const UserVolumes& User() { return Client::Current().Get<UserVolumes>(); }
double SoundVolume() { return User().GetSoundVolume().value_or(1); }
double VoiceVolume() { return User().GetVideoVolume().value_or(1); }
double MusicVolume() { return User().GetBgMusicVolume().value_or(1); }

}  // namespace

clsAudioMgr& audio() { return Client::Current().Get<clsAudioMgr>(); }

void __AudioResume__() {
  host().audio.Preload("sounds/Master Bank.bank"_n);
  host().audio.Preload("sounds/Master Bank.strings.bank"_n);
}

clsAudioMgr::clsAudioMgr() {
  SetPlayingSoundCount__Slient(0);
  SetBgVolume__Slient(1);
  SetPlayingMusic__Slient({});
}

const AudioRow* clsAudioMgr::GetSoundPath(int AudioId) {
  const auto log = [&](std::string_view pattern) {
    host().app.Log(text::Format(pattern, {AudioId}));
    return nullptr;
  };
  if (AudioId == 0) return log("音效ID为空");
  const AudioRow* const entry = AudioRow::kTable.Find(AudioId);
  if (!entry) return log("音效配置表中找不到音效Id=%d的配置信息");
  if (entry->bank.Empty() || entry->event.Empty()) {
    return log("音效配置表中的音效Id=%d的音效路径配置错误");
  }
  return entry;
}

void clsAudioMgr::PlayUISound(int AudioId, bool bForcePlay, bool bUnique) {
  const AudioRow* const entry = GetSoundPath(AudioId);
  if (!entry) return;
  if (bForcePlay) return Play({entry, bUnique});
  m_Pending.push_back({entry, bUnique});
  DelayPlay();
}

// Waits a little for sounds of higher priority. What loses is not played any more.
void clsAudioMgr::DelayPlay() {
  if (m_QueueTimer || GetPlayingSoundCount() > 0 || m_Pending.empty()) return;
  m_QueueTimer = callout().Call(2 * Const::FPS_TIME, false, [this] {
    m_QueueTimer = 0;
    const auto priority = [](const UISound& sound) { return sound.entry->SoundPriority; };
    const UISound first = *std::ranges::max_element(m_Pending, {}, priority);
    m_Pending.clear();
    Play(first);
  });
}

void clsAudioMgr::Play(const UISound& sound) {
  SetPlayingSoundCount(GetPlayingSoundCount() + 1);
  // Under a voice message the music is silent: lowering it would bring it back.
  if (!m_VoiceTimer) SetBgMusicVolume(kLowered);
  if (sound.bUnique) StopSound(m_UniqueSound);
  const int uniqueTurn = sound.bUnique ? ++m_UniqueTurn : 0;
  const Uid started = host().audio.Play(sound.entry->bank, sound.entry->event, {},
                                        [=, this] { OnUISoundEnd(uniqueTurn); });
  if (sound.bUnique) m_UniqueSound = started;
}

void clsAudioMgr::OnUISoundEnd(int uniqueTurn) {
  SetPlayingSoundCount(GetPlayingSoundCount() - 1);
  if (GetPlayingSoundCount() == 0) {
    if (!m_VoiceTimer) SetBgMusicVolume(GetBgVolume());
    DelayPlay();
  }
  if (uniqueTurn == 0 || uniqueTurn != m_UniqueTurn) return;  // another one has cut it off
  m_UniqueSound.reset();
  PauseSound(Audio::kRecorder, false);
}

clsAudioMgr::Uid clsAudioMgr::PlaySound(int AudioId, std::optional<Vec3> Pos,
                                        Closure<void()> Callback) {
  const AudioRow* const entry = GetSoundPath(AudioId);
  if (!entry) return {};
  return host().audio.Play(entry->bank, entry->event, Pos, std::move(Callback));
}

void clsAudioMgr::SetPosition(Uid sound, const Vec3& position) {
  if (sound) host().audio.SetPosition(*sound, position);
}

void clsAudioMgr::SetParam(Uid sound, Name name, double value) {
  if (sound) host().audio.SetParam(*sound, name, value);
}

void clsAudioMgr::PauseSound(Uid sound, bool pause) {
  if (sound) host().audio.Pause(*sound, pause);
}

void clsAudioMgr::StopSound(Uid sound) {
  if (sound) host().audio.Stop(*sound);
}

void clsAudioMgr::ClearAllSound() { host().audio.Stop(Audio::kAll); }

void clsAudioMgr::SetVolume(double volume, bool force, Uid sound) {
  if (sound) host().audio.SetVolume(*sound, volume * (force ? 1 : SoundVolume()));
}

void clsAudioMgr::SetVolume(double volume, bool force) { SetVolume(volume, force, Audio::kAll); }

void clsAudioMgr::SetVideoVolume(double volume, bool force) {
  SetVolume(volume * (force ? 1 : VoiceVolume()), true);
}

void clsAudioMgr::PlayBgMusic(int AudioId) {
  if (const AudioRow* const entry = GetSoundPath(AudioId)) {
    host().audio.PlayMusic(entry->bank, entry->event);
  }
}

void clsAudioMgr::StopBgMusic() { host().audio.StopMusic(); }

void clsAudioMgr::SetCurBgMusicParam(Name name, double value) {
  host().audio.SetMusicParam(name, value);
}

void clsAudioMgr::SetBgMusicVolume(double volume, bool force) {
  host().audio.SetMusicVolume(volume * (force ? 1 : MusicVolume()) * kMusicShare);
}

void clsAudioMgr::ChangeBgVolume(double factor) {
  SetBgVolume(factor);
  if (!m_VoiceTimer) SetBgMusicVolume(factor);
}

double clsAudioMgr::GetBgMusicVolume() const { return host().audio.GetMusicVolume(); }

clsAudioMgr::Uid clsAudioMgr::PlayLocalFile(Name path, double duration) {
  const Uid voice = host().audio.PlayFile(path);
  if (!voice) return {};
  SetVolume(0);
  SetBgMusicVolume(0);
  SetVolume(VoiceVolume() * kVoiceGain, true, voice);
  callout().Remove(m_VoiceTimer);
  m_VoiceTimer = callout().Call(duration, false, [this] {
    m_VoiceTimer = 0;
    SetVolume(1);
    SetBgMusicVolume(GetBgVolume());
  });
  return voice;
}

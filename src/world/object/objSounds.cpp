/*
 * Starts the sounds that cues name and counts, in the audio manager, how many copies of each id
 * are playing. PlayAudio raises the count once a sound has started, and the end callback lowers
 * it. Only sounds with DelByChange are kept here, for RemoveAudioByAni to stop.
 */
#include "world/object/objSounds.h"

#include <algorithm>

#include "base/setting.h"
#include "screen/render/audio.h"
#include "screen/render/audioRow.h"
#include "screen/scene/sceneMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

int PlayCount(int AudioId) { return audio().GetPlayingMusic()[AudioId].Int(); }

void CountPlay(int AudioId, int change) {
  Table counts = audio().GetPlayingMusic();
  counts.Set(AudioId, std::max(PlayCount(AudioId) + change, 0));
  audio().SetPlayingMusic__Slient(counts);
}

}  // namespace

void ObjSounds::PlayAudio(const Value& Data) {
  const AudioRow* const row = AudioRow::kTable.Find(Data["AudioId"_n]);
  if (!row) return;
  const Value& tuning = CONST()["OTHER_CONST"_n];
  const bool isHero = m_Owner.IsHero();
  const bool isFinal = row->MusicType == AudioRow::Type::FinalSkill;
  if (sceneMgr().IsCombatScene()) {
    // The monster limit is compared strictly: with a limit of 3 a fourth copy still starts at
    // count 3, and a fifth is dropped.
    const bool isSkipped = row->MusicType == AudioRow::Type::Monster
                               ? PlayCount(row->id) > tuning["AUDIO_VOL_5"_n].Int()
                               : !isHero && !Data["SpecialTag"_n];
    if (isSkipped) return;
  }

  // A final skill silences everything else for as long as it is heard.
  const bool isMuted = audio().GetStopOtherMerSound();
  if (isMuted && !isFinal) return;
  if (!isMuted && isFinal) audio().ClearAllSound();
  // The callback copies the id and the flag, so it needs neither the row nor this object when it
  // runs.
  const clsAudioMgr::Uid sound = audio().PlaySound(row->id, {}, [id = row->id, isFinal] {
    if (isFinal) audio().SetStopOtherMerSound(false);
    CountPlay(id, -1);
  });
  if (!sound) return;

  // Set only after a successful start: a sound that failed would leave everything else muted, with
  // no end to lift it.
  if (isFinal) audio().SetStopOtherMerSound(true);
  CountPlay(row->id, 1);
  if (!isHero) audio().SetVolume(tuning["AUDIO_VOL_2"_n].Number() / 100, false, sound);
  if (Data["DelByChange"_n]) m_AudioUidList.push_back(*sound);
}

void ObjSounds::RemoveAudioByAni() {
  for (const int sound : m_AudioUidList) audio().StopSound(sound);
  m_AudioUidList.clear();
}

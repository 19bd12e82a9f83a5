// Sounds and music.

#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "screen/render/audio.h"
#include "screen/render/audioRow.h"
#include "world/object/clsSceneObj.h"

namespace {

void PlaySound(DramaStep& step, Id<AudioRow> sound, Name name, std::optional<Vec3> Pos) {
  if (!Pos && BoundHero()) Pos = BoundHero()->GetPosition();
  const clsAudioMgr::Uid uid = audio().PlaySound(sound.Int(), Pos, step.done);
  if (!uid) return step.done();
  if (!name.Empty()) step.player.sounds.Put(name, [uid] { audio().StopSound(uid); });
}

void StopSound(DramaStep& step, Name name) {
  step.player.sounds.Remove(name);
  step.done();
}

void PlayBgMusic(DramaStep& step, Id<AudioRow> music) {
  audio().PlayBgMusic(music.Int());
  step.done();
}

void StopBgMusic(DramaStep& step) {
  audio().StopBgMusic();
  step.done();
}

}  // namespace

void AddSoundCommands(RuleBook<DramaStep>& book) {
  book.Add<PlaySound>("播放音效", {"", {}});
  book.Add<StopSound>("停止音效", {""});
  book.Add<PlayBgMusic>("播放背景音乐");
  book.Add<StopBgMusic>("停止背景音乐");
}

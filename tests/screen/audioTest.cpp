/*
 * Checks how the audio manager turns ids of a sound table into sounds on the host, and how the
 * video manager plays a file in a sprite. The fixture writes a small table and offers volumes that
 * a test can change. Time passes in Frames, so the tests count frames to tell a waiting sound from
 * a playing or an ended one. Heard() gives the state of the host after each step.
 */
#include "screen/render/audio.h"

#include "screen/render/video.h"
#include "screenFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class TestVolumes : public UserVolumes {
 public:
  std::optional<double> GetSoundVolume() const override { return sound; }
  std::optional<double> GetVideoVolume() const override { return voice; }
  std::optional<double> GetBgMusicVolume() const override { return music; }

  // An empty volume counts as 1: with music unset, the background music stands at its plain 0.7.
  std::optional<double> sound, voice, music;
};

class AudioTest : public ScreenTest {
 protected:
  AudioTest() : user(client.Add<TestVolumes>()) {
    client.Provide<UserVolumes>(user);
    // Priorities equal the ids here. Row 8 has a bank but no event, row 9 has no priority, and an
    // id such as 7 is absent on purpose.
    Write("audio_cfg", R"(
      make ui(event, priority) = { Path = { "ui.bank", event }, SoundPriority = priority }
      Content = {
        [1] = ui("low", 1), [3] = ui("middle", 3), [5] = ui("high", 5),
        [8] = { Desc = "没有事件", Path = { "ui.bank" } },
        [9] = { Path = { "music.bank", "theme" } },
      })");
  }

  // What is heard now, with volumes other than 1.
  std::vector<std::string> Heard() {
    std::vector<std::string> heard;
    for (const Audio::Sound& sound : host.audio.Sounds()) {
      // A sound at full volume is just its event, such as "high"; at half volume it reads "high
      // 0.5".
      std::string& line = heard.emplace_back(sound.event.Text());
      if (sound.volume != 1) line += " " + Value(sound.volume).ToText();
    }
    return heard;
  }

  // Each sound without a file lasts half a second.
  static constexpr int kSound = 16;

  Host& host = client.host;
  TestVolumes& user;
  clsAudioMgr& mgr = client.Add<clsAudioMgr>();
};

TEST_F(AudioTest, OfInterfaceSoundsAskedForTogetherTheMostImportantPlays) {
  mgr.PlayUISound(1);
  mgr.PlayUISound(5);
  mgr.PlayUISound(3);
  // Requests are gathered before one is chosen, so the first frame is still silent and the second
  // starts the one with priority 5, whatever the order of the calls.
  Frames(1);
  EXPECT_THAT(Heard(), IsEmpty());
  Frames(1);
  EXPECT_THAT(Heard(), ElementsAre("high"));

  mgr.PlayUISound(1);
  mgr.PlayUISound(3);
  // 14 of the 16 frames of "high" have passed, so the two new requests still wait.
  Frames(kSound - 2);
  EXPECT_THAT(Heard(), ElementsAre("high"));
  mgr.PlayUISound(1, true);
  EXPECT_THAT(Heard(), ElementsAre("high", "low")) << "a forced one does not wait";
  // 18 frames outlast the forced "low" as well, and of the two that waited, priority 3 beats 1.
  Frames(kSound + 2);
  EXPECT_THAT(Heard(), ElementsAre("middle"));
  Frames(2 * kSound);
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(AudioTest, AUniqueInterfaceSoundCutsOffTheOneBefore) {
  mgr.PauseSound(Audio::kRecorder, true);
  mgr.PlayUISound(1, true, true);
  mgr.PlayUISound(3, true);
  Frames(5);
  // The unique "high" stops "low", which was unique too, but leaves "middle", which was not.
  mgr.PlayUISound(5, true, true);
  EXPECT_THAT(Heard(), ElementsAre("middle", "high"));
  // "middle" is now 19 frames old and has ended; "high" is 14 frames old and still keeps the
  // recorder paused. Three frames later it is over and the recorder runs again.
  Frames(kSound - 2);
  EXPECT_THAT(Heard(), ElementsAre("high"));
  EXPECT_TRUE(host.audio.IsPaused(Audio::kRecorder));
  Frames(3);
  EXPECT_FALSE(host.audio.IsPaused(Audio::kRecorder));
  EXPECT_EQ(mgr.GetPlayingSoundCount(), 0);
}

TEST_F(AudioTest, TheMusicIsLowerWhileInterfaceSoundsPlay) {
  user.music = 0.5;
  mgr.PlayUISound(1, true);
  // The user's 0.5, halved while an interface sound plays, times the constant 0.7 gives 0.175.
  // Once the sound ends, 0.35 is left.
  EXPECT_DOUBLE_EQ(mgr.GetBgMusicVolume(), 0.5 * 0.5 * 0.7);
  Frames(kSound);
  EXPECT_DOUBLE_EQ(mgr.GetBgMusicVolume(), 0.5 * 0.7);

  mgr.SetBgVolume(0.4);
  mgr.PlayUISound(1, true);
  mgr.ClearAllSound();  // what is stopped has ended, too
  // The end of a stopped sound is taken in with the next frame, and the halving goes with it.
  Frames();
  EXPECT_DOUBLE_EQ(mgr.GetBgMusicVolume(), 0.5 * 0.4 * 0.7);
  // With true the given volume replaces both the user's 0.5 and the 0.4 set above; just the factor
  // 0.7 stays.
  mgr.SetBgMusicVolume(1, true);
  EXPECT_DOUBLE_EQ(mgr.GetBgMusicVolume(), 0.7);
}

TEST_F(AudioTest, UnderAVoiceMessageAllElseIsSilent) {
  user.sound = 0.5;
  user.voice = 0.2;
  mgr.SetVolume(1);
  mgr.PlaySound(3);
  mgr.PlayUISound(1, true);
  mgr.PlayLocalFile("first.amr", 1);
  // The message silences sounds that were already playing, not just those that start later.
  EXPECT_THAT(Heard(), ElementsAre("middle 0", "low 0", "first.amr 2"));
  Frames(kSound);
  EXPECT_EQ(mgr.GetBgMusicVolume(), 0) << "though the interface sound has ended";

  // The last argument is the length in seconds. This message starts at frame 16 and lasts about 32
  // frames, so the end of the first one at frame 32 must not lift the silence.
  mgr.PlayLocalFile("second.amr", 1);
  Frames(kSound);  // the first message's time is over
  mgr.PlayUISound(1, true);
  EXPECT_THAT(Heard(), ElementsAre("low 0"));
  EXPECT_EQ(mgr.GetBgMusicVolume(), 0);
  Frames(kSound - 1);
  // "low" began at 0 under the message and has one of its 16 frames left when the silence ends and
  // it gets the user's 0.5.
  EXPECT_THAT(Heard(), ElementsAre("low 0.5"));
  EXPECT_DOUBLE_EQ(mgr.GetBgMusicVolume(), 0.7);
}

TEST_F(AudioTest, SoundsOfTheSceneAreReachedByTheirUid) {
  user.sound = 0.5;
  bool ended = false;
  const clsAudioMgr::Uid sound = mgr.PlaySound(3, Vec3{1, 2, 3}, [&] { ended = true; });
  mgr.PlaySound(5);
  // 0.6 is scaled by the user's 0.5 to 0.3. "high" is not addressed and stays at 1.
  mgr.SetVolume(0.6, false, sound);
  mgr.SetVolume(0.1, true, mgr.PlaySound(7));  // did not start: all others stay as they are
  mgr.SetPosition(sound, {4, 5, 6});
  EXPECT_THAT(Heard(), ElementsAre("middle 0.3", "high"));
  EXPECT_EQ(host.audio.Sounds()[0].position, (Vec3{4, 5, 6}));
  // Stopping counts as an end, so the callback runs for it too.
  mgr.StopSound(sound);
  Frames();
  EXPECT_TRUE(ended);

  mgr.PlayBgMusic(9);
  EXPECT_EQ(host.audio.Music().event, "theme"_n);
}

TEST_F(AudioTest, WhatTheTableLacksIsLoggedAndSilent) {
  // No id, an id without a row, and a row without an event. Each is asked for twice, so each
  // message is logged twice.
  for (const int id : {0, 7, 8}) {
    EXPECT_FALSE(mgr.PlaySound(id));
    mgr.PlayUISound(id, true);
  }
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_THAT(log, ElementsAre("音效ID为空", "音效ID为空", "音效配置表中找不到音效Id=7的配置信息",
                               "音效配置表中找不到音效Id=7的配置信息",
                               "音效配置表中的音效Id=8的音效路径配置错误",
                               "音效配置表中的音效Id=8的音效路径配置错误"));
}

TEST_F(AudioTest, AVideoPlaysInASprite) {
  clsVideoMgr2& player = client.Add<clsVideoMgr2>();
  const Hold<Sprite> sprite = host.gui.CreateSprite("a.png");
  // No sprite, no file name or no width: each is refused with -1 before the host is given a video.
  EXPECT_EQ(player.Play("a.mp4", {}, 640, 360), -1);
  EXPECT_EQ(player.Play("", sprite, 640, 360), -1);
  EXPECT_EQ(player.Play("a.mp4", sprite, 0, 360), -1);
  EXPECT_THAT(host.audio.Videos(), IsEmpty());

  std::vector<bool> ends;
  const auto end = [&](bool ok) { ends.push_back(ok); };
  const int id = player.Play("a.mp4", sprite, 640, 360, {.Callback = end});
  EXPECT_EQ(sprite->GetMaterial(), "gui_video"_n);
  // The V plane is half as wide as the picture: 640 gives 320.
  EXPECT_EQ(sprite->GetMaterialTexture("textureV")->width, 320);
  EXPECT_FALSE(sprite->CustomTexture());
  player.Pause(id, true);
  player.Pause(-1, false);  // one that did not start is not all of them
  player.Stop(-1);
  // While paused, the video does not get as far as finding its file missing; that happens in the
  // frame after it is resumed.
  Frames();
  EXPECT_FALSE(player.IsVideoFinished(id));
  player.Pause(id, false);
  Frames();
  EXPECT_TRUE(player.IsVideoFinished(id));
  player.Play("a.mp4", sprite, 640, 360, {.Callback = end});
  // A video that is stopped reports false to its callback, like one that fails.
  player.StopAll();
  Frames();
  EXPECT_THAT(ends, ElementsAre(false, false)) << "there is no such file";
}

}  // namespace

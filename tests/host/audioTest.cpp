/*
 * Checks how the length of a sound is read from its file and how playback reports what ends. The
 * first test feeds small WAV and Ogg files, put together byte by byte, to SoundLength. The others
 * drive the audio of a quiet host, whose time moves only when a test advances it. End callbacks
 * made by Note write into one shared list, and EndedAfter moves the time and empties that list, so
 * each check sees just the ends since the one before.
 */
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "host/host.h"
#include "host/soundLength.h"
#include "support/testFolder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Lowest byte first, as both formats store numbers: Bytes(8000, 4) gives 40 1F 00 00. Higher bytes
// that do not fit into `count` are dropped.
std::string Bytes(std::uint64_t number, int count) {
  std::string bytes;
  for (; count > 0; --count, number >>= 8) bytes += static_cast<char>(number & 0xFF);
  return bytes;
}

// 8000 bytes a second.
std::string Wav(std::size_t dataBytes, std::uint64_t toldBytes) {
  // The "odd " chunk holds one byte and a padding byte, so a reader that forgets to round up to
  // even sizes misses "fmt ". The chunk "data" begins at byte 12 + 10 + 24 = 46, where one of the
  // cases cuts the file. `toldBytes` is what the header claims, `dataBytes` what really follows.
  return "RIFF" + Bytes(0, 4) + "WAVE" + "odd " + Bytes(1, 4) + "x" + Bytes(0, 1) + "fmt " +
         Bytes(16, 4) + Bytes(1, 2) + Bytes(1, 2) + Bytes(8000, 4) + Bytes(8000, 4) + Bytes(1, 2) +
         Bytes(8, 2) + "data" + Bytes(toldBytes, 4) + std::string(dataBytes, '\0');
}

// A page with a single segment, whose length must fit into one byte and stay below 255, since 255
// would mean that the packet goes on. Sequence number and checksum are left at zero.
std::string OggPage(std::uint64_t samples, int stream, const std::string& packet) {
  return std::string("OggS") + Bytes(0, 2) + Bytes(samples, 8) + Bytes(stream, 4) + Bytes(0, 8) +
         Bytes(1, 1) + Bytes(packet.size(), 1) + packet;
}

// The first page carries the codec's mark, a version of 0, two channels and the rate. It belongs
// to stream 7, so later pages count only with that number.
std::string Ogg(const std::string& codec, std::uint64_t rate, const std::string& laterPages) {
  return OggPage(0, 7, codec + Bytes(0, 4) + Bytes(2, 1) + Bytes(rate, 4)) + laterPages;
}

TEST(SoundLength, IsReadFromTheHeaders) {
  // In Ogg a position with all bits set says that no packet ends on the page, so it must not be
  // taken for a number of samples.
  constexpr std::uint64_t kNoPacketEnds = ~0ull;
  const std::string vorbis = "\1vorbis";
  const std::string second = OggPage(44100, 7, "sound");
  const struct {
    const char* what;
    std::string file;
    // In milliseconds. Empty means that no length can be told, which is not the same as the 0 of a
    // wav without sound.
    std::optional<double> length;
  } cases[] = {
      {"wav with a chunk of odd size first", Wav(800, 800), 100},
      {"wav that was cut off", Wav(800, 0xFFFFFFFF), 100},
      {"wav without sound", Wav(0, 0), 0},
      {"wav without its data chunk", Wav(0, 0).substr(0, 46), {}},
      {"vorbis", Ogg(vorbis, 44100, second), 1000},
      {"vorbis whose last page ends no packet",
       Ogg(vorbis, 44100, second + OggPage(kNoPacketEnds, 7, "tail")), 1000},
      {"vorbis followed by another stream", Ogg(vorbis, 44100, second + OggPage(9, 8, "")), 1000},
      {"vorbis of one page", Ogg(vorbis, 44100, ""), {}},
      {"vorbis without rate", Ogg(vorbis, 0, second), {}},
      {"another codec", Ogg("OpusHead", 44100, second), {}},
      {"broken first page", Ogg(vorbis, 44100, second).substr(0, 30), {}},
      {"only a mark", "OggS", {}},
      {"something else", "\x89PNG", {}},
      {"nothing", "", {}},
  };
  // A wav is measured by the bytes that are there: 800 / 8000 makes 100 ms, even if 0xFFFFFFFF are
  // told. For vorbis the last valid position counts: 44100 samples / 44100 a second make 1000 ms.
  for (const auto& test : cases) EXPECT_EQ(SoundLength(test.file), test.length) << test.what;
}

class AudioTest : public testing::Test {
 protected:
  std::function<void()> Note(const std::string& text) {
    return [this, text] { ended.push_back(text); };
  }
  // Taking the list leaves it empty, so an end that is reported twice shows up in a later call.
  std::vector<std::string> EndedAfter(int ms) {
    host.Advance(ms);
    return std::exchange(ended, {});
  }

  // Must stand before the host, which is given its path while the members are set up.
  TestFolder folder;
  Host host{{.package = {}, .writable = folder.Path(), .quiet = true}};
  Audio& audio = host.audio;
  std::vector<std::string> ended;
};

TEST_F(AudioTest, ASoundLastsAsLongAsItsFile) {
  ASSERT_TRUE(host.files.Write("sounds/hero/short.wav", Wav(800, 800)));
  ASSERT_TRUE(host.files.Write("voice.wav", Wav(8000, 8000)));

  // Ids count up over Play and PlayFile alike. A sound without a file still gets one and is listed
  // with an empty file name.
  EXPECT_EQ(audio.Play("bank", "hero/short", {}, Note("short")), 1);
  EXPECT_EQ(audio.Play("bank", "hero/unknown", {}, Note("unknown")), 2);
  EXPECT_EQ(audio.PlayFile("voice.wav"), 3);
  EXPECT_EQ(audio.Sounds()[0].file, "sounds/hero/short.wav"_n);
  EXPECT_TRUE(audio.Sounds()[1].file.Empty());

  // The 100 ms of "short" are over between 99 and 132. The sound without a file ends between 495
  // and 528, and the 1000 ms of the voice are over at 1028.
  EXPECT_THAT(EndedAfter(99), IsEmpty());
  EXPECT_THAT(EndedAfter(33), ElementsAre("short"));
  EXPECT_THAT(EndedAfter(363), IsEmpty());
  EXPECT_THAT(EndedAfter(33), ElementsAre("unknown"));
  EXPECT_EQ(audio.Sounds().size(), 1u);
  EXPECT_THAT(EndedAfter(500), IsEmpty());
  EXPECT_THAT(audio.Sounds(), IsEmpty());
}

TEST_F(AudioTest, TheFilesOfASoundTakeTurns) {
  const Name files[] = {"sounds/hit.ogg"_n, "sounds/hit-2.ogg"_n};
  // The content is no real sound, as only the choice of the file matters here.
  for (const Name file : files) host.files.Write(file.Str(), "a sound");
  audio.Prepare("hit"_n);
  EXPECT_THAT(audio.Prepared(), testing::ElementsAreArray(files));
  for (int i = 0; i < 4; ++i) {
    audio.Play("bank", "hit");
    EXPECT_EQ(audio.Sounds().back().file, files[i % 2]);
  }
}

TEST_F(AudioTest, WithoutANameNothingStartsAndNothingEnds) {
  EXPECT_FALSE(audio.Play("", "event", {}, Note("no bank")));
  EXPECT_FALSE(audio.Play("bank", "", {}, Note("no event")));
  EXPECT_FALSE(audio.PlayFile(""));
  EXPECT_THAT(EndedAfter(1000), IsEmpty());
}

TEST_F(AudioTest, AStoppedSoundReportsItsEndOnceInTheFrame) {
  const int id = *audio.Play("bank", "event", {}, Note("stopped"));
  audio.Play("bank", "event", {}, Note("other"));
  // The sound leaves the list at once, but its callback waits for the next advance. The second
  // Stop finds nothing and must not add another report.
  audio.Stop(id);
  audio.Stop(id);
  EXPECT_THAT(audio.Sounds(), testing::SizeIs(1));
  EXPECT_THAT(ended, IsEmpty());
  EXPECT_THAT(EndedAfter(33), ElementsAre("stopped"));

  audio.Stop(Audio::kAll);
  EXPECT_THAT(EndedAfter(1000), ElementsAre("other"));
}

TEST_F(AudioTest, AnEndMayStartAndStopSoundsAndFail) {
  int second = 0;
  // `second` is captured by reference, since its id is known only after this call. The callback
  // first runs when the time is advanced.
  audio.Play("bank", "event", {}, [&] {
    audio.Stop(second);
    audio.Stop(*audio.Play("bank", "event", {}, Note("third")));
    Fail("broken");
  });
  second = *audio.Play("bank", "event", {}, Note("second"));
  // Both sounds run out at 16 * 33 = 528 ms. The error of the first callback is counted and does
  // not keep "second" from being reported, while "third", stopped inside the callback, follows one
  // frame later.
  EXPECT_THAT(EndedAfter(16 * 33), ElementsAre("second"));
  EXPECT_EQ(host.app.ErrorCount(), 1);
  EXPECT_THAT(EndedAfter(33), ElementsAre("third"));
}

TEST_F(AudioTest, APausedSoundEndsLater) {
  const int id = *audio.Play("bank", "event", {}, Note("end"));
  host.Advance(330);
  audio.Pause(id, true);
  EXPECT_THAT(EndedAfter(3300), IsEmpty());
  audio.Pause(id, false);
  // Only time that is not paused counts: 330 + 165 = 495 ms is still too early, 33 more are
  // enough.
  EXPECT_THAT(EndedAfter(165), IsEmpty());
  EXPECT_THAT(EndedAfter(33), ElementsAre("end"));
}

TEST_F(AudioTest, WhatIsSetForAllHoldsForLaterSoundsToo) {
  audio.Play("bank", "early");
  audio.SetVolume(Audio::kAll, 0);
  audio.Pause(Audio::kAll, true);
  const int voice = *audio.PlayFile("voice.ogg");
  audio.SetVolume(voice, 10);
  audio.Pause(voice, false);

  EXPECT_EQ(audio.Sounds()[0].volume, 0);
  EXPECT_TRUE(audio.Sounds()[0].paused);
  EXPECT_EQ(audio.Sounds()[1].volume, 10);
  EXPECT_FALSE(audio.Sounds()[1].paused);
  // Takes the values set for all, not those that the voice was given on its own.
  audio.Play("bank", "late");
  EXPECT_EQ(audio.Sounds()[2].volume, 0);
  EXPECT_TRUE(audio.Sounds()[2].paused);
}

TEST_F(AudioTest, MusicCountsAsPausedUntilItPlays) {
  EXPECT_TRUE(audio.MusicPaused());
  audio.SetMusicVolume(0.35);
  audio.PlayMusic("bank", "town");
  EXPECT_FALSE(audio.MusicPaused());
  host.Advance(10'000);
  EXPECT_FALSE(audio.MusicPaused());

  audio.PauseMusic(true);
  EXPECT_TRUE(audio.MusicPaused());
  audio.PlayMusic("bank", "battle");
  EXPECT_FALSE(audio.MusicPaused());
  audio.StopMusic();
  EXPECT_TRUE(audio.MusicPaused());
  // The volume set before any music played outlasts new music, pause and stop.
  EXPECT_EQ(audio.GetMusicVolume(), 0.35);
}

TEST_F(AudioTest, AVideoWithoutAFileEndsAtTheNextResults) {
  const auto play = [this] {
    return audio.PlayVideo({.file = "intro.mp4",
                            .onEnd = [this](bool ok) { ended.push_back(ok ? "shown" : "cut off"); },
                            .onFirstFrame = Note("first frame")});
  };
  const int shown = play();
  EXPECT_FALSE(audio.IsVideoFinished(shown));
  // The end comes with `ok` false, and the callback for the first frame is never called.
  EXPECT_THAT(EndedAfter(33), ElementsAre("cut off"));
  EXPECT_TRUE(audio.IsVideoFinished(shown));

  const int paused = play();
  // Stops a second video, so the one report that follows is from this one. The paused video holds
  // back its end until it goes on.
  audio.StopVideo(play());
  audio.PauseVideo(paused, true);
  EXPECT_THAT(EndedAfter(33), ElementsAre("cut off"));
  audio.PauseVideo(paused, false);
  EXPECT_THAT(EndedAfter(33), ElementsAre("cut off"));
}

}  // namespace

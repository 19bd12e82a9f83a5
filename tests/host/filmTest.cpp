#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

#include "host/host.h"
#include "support/testFolder.h"

namespace {

using testing::ElementsAre;

TEST(Film, ShowsTheOpeningAndNothingOfABrokenFile) {
  std::ifstream in(SOURCE_DIR "/package/cg01.mp4", std::ios::binary);
  const std::string file{std::istreambuf_iterator<char>(in), {}};
  Film film(file);
  ASSERT_GT(film.LengthMs(), 30'000);
  for (const double ms : {0.0, 1000.0, 500.0, film.LengthMs()}) {  // it may go back
    ASSERT_TRUE(film.MoveTo(ms));
    EXPECT_EQ(film.Planes()[0].width, 1280);
    EXPECT_EQ(film.Planes()[2].height, 360);
  }
  EXPECT_TRUE(film.HasSound());
  EXPECT_EQ(Film::SoundOf(file).substr(0, 1), "\xFF") << "the head of an MP3 frame";
  EXPECT_EQ(Film::SoundOf("OggS and so on"), "OggS and so on");
  for (const std::size_t size :
       {std::size_t{0}, std::size_t{9}, std::size_t{5000}, file.size() / 2}) {
    EXPECT_FALSE(Film(file.substr(0, size)).MoveTo(0)) << size;
  }
}

TEST(Film, CoversTheScreenUntilATouchOrAKey) {
  Host host({.package = SOURCE_DIR "/package", .quiet = true});
  std::string event;
  host.phone.On("NativeVideoCallback", [&](const Args& args) { event = args[0].Text(); });
  for (const Event& touch : {Event(input::TouchDown{0, 5, 5}), Event(input::KeyInput{32, true})}) {
    event.clear();
    host.phone.Ask("playVideo", {host.files.FullPath("cg01.mp4").value_or("")});
    host.Advance(100);
    host.Inject(touch);  // as a double tap does that was meant for a button
    host.Advance(900);
    ASSERT_TRUE(host.phone.ScreenFilm()[0]);
    EXPECT_EQ(host.phone.ScreenFilm()[0]->pixels.size(), 1280u * 720);
    EXPECT_EQ(event, "");
    host.Inject(touch);
    host.Advance(66);
    EXPECT_EQ(event, "completed");
    EXPECT_FALSE(host.phone.ScreenFilm()[0]);
  }
}

TEST(Film, PlaysSeveralAtOnce) {
  Host host({.package = SOURCE_DIR "/tests/host", .quiet = true});
  std::vector<std::string> heard;
  const auto play = [&](const std::string& name, bool loops, int firstFrame) {
    const auto plane = [&](int w, int h) {
      return host.render.CreateTexture(w, h, Texture::Format::R8);
    };
    Audio::Video video{
        .file = "redThenBlue.mp4",  // half a second each
        .planes = {plane(9, 5), plane(5, 3), plane(5, 3)},
        .loop = loops,
        .firstFrame = firstFrame,
        .onEnd = [&, name](bool ok) { heard.push_back(name + (ok ? " ends" : " is stopped")); },
        .onFirstFrame = [&, name] { heard.push_back(name + " begins"); }};
    const Hold<Texture> red = video.planes[2];
    host.audio.PlayVideo(std::move(video));
    return red;
  };
  const Hold<Texture> once = play("once", false, 0), again = play("again", true, 5);
  const auto shown = [&](int ms) {
    host.Advance(ms);
    std::string colours;
    for (const auto& red : {once, again}) colours += red->pixels.back() > 200 ? 'r' : 'b';
    return colours;
  };
  EXPECT_EQ(shown(66), "rb");
  EXPECT_EQ(shown(500), "br") << "the second has begun anew";
  EXPECT_EQ(shown(500), "bb");
  host.audio.StopVideo(Audio::kAll);
  host.Advance(33);
  EXPECT_THAT(heard, ElementsAre("once begins", "again begins", "once ends", "again is stopped"));
}

}  // namespace

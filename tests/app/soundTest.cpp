#include "app/desktop/sound.h"

#include <gmock/gmock.h>

#include <SDL.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>

#include "host/host.h"
#include "support/testFolder.h"

namespace {

// The sound card is a file.
class SoundTest : public testing::Test {
 protected:
  SoundTest() {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "card").c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "5", 1);
  }
  ~SoundTest() override {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
  }

  // A tone that grows to full scale.
  void WriteTone(const std::string& name, double seconds) {
    const int frames = static_cast<int>(seconds * 44100);
    std::string data;
    const auto put = [&](std::uint32_t number, int bytes) {
      for (int i = 0; i < bytes; ++i) data += static_cast<char>(number >> (8 * i));
    };
    data += "RIFF", put(36 + frames * 2, 4), data += "WAVEfmt ", put(16, 4), put(1, 2), put(1, 2);
    put(44100, 4), put(88200, 4), put(2, 2), put(16, 2), data += "data", put(frames * 2, 4);
    for (int i = 0; i < frames; ++i) {
      const double size = 32767 * std::min(1.0, i / 500.0);
      put(static_cast<std::uint16_t>(std::lround(size * std::sin(i * 0.0627))), 2);
    }
    host.files.Write("sounds/" + name + ".wav", data);
  }

  // Waits until the card has taken some more blocks.
  void Listen() {
    const auto size = [&] { return std::filesystem::file_size(folder / "card"); };
    const auto enough = size() + 8 * 1024 * 2 * sizeof(float);
    for (int i = 0; i < 1000 && size() < enough; ++i) SDL_Delay(5);
  }

  // Without the silence of a block that the card may take as the window closes it.
  static std::vector<float> UpToTheEnd(std::vector<float> heard) {
    while (!heard.empty() && heard.back() == 0) heard.pop_back();
    return heard;
  }

  // What the card got on the left while `during` ran and a little after.
  std::vector<float> Heard(const std::function<void(desktop::Sound&)>& during) {
    {
      desktop::Sound sound;
      Listen();
      during(sound);
      Listen();
    }
    std::ifstream in(folder / "card", std::ios::binary);
    std::vector<float> left;
    for (float sides[2]; in.read(reinterpret_cast<char*>(sides), sizeof sides);) {
      left.push_back(sides[0]);
    }
    return left;
  }

  // What is cut off, at full scale or in time, bends sharply.
  static float Sharpest(const std::vector<float>& heard) {
    float most = 0;
    for (std::size_t i = 2; i < heard.size(); ++i) {
      most = std::max(most, std::abs(heard[i] - 2 * heard[i - 1] + heard[i - 2]));
    }
    return most;
  }

  TestFolder folder;
  Host host{{.writable = folder / "data", .quiet = true}};
};

TEST_F(SoundTest, ManySoundsAtOnceAreTurnedDown) {
  WriteTone("loud", 5);
  const std::vector<float> heard = UpToTheEnd(Heard([&](desktop::Sound& sound) {
    for (int i = 0; i < 20; ++i) host.audio.Play("bank", "loud");
    sound.Follow(host);
  }));
  const float peak = *std::ranges::max_element(heard);
  EXPECT_GT(peak, 0.9);
  EXPECT_LT(peak, 0.98);
  const std::vector<float> later(heard.end() - 4096, heard.end());
  EXPECT_LT(Sharpest(later), 0.01);
}

TEST_F(SoundTest, WhatIsStoppedFades) {
  WriteTone("long", 5);
  const std::vector<float> heard = Heard([&](desktop::Sound& sound) {
    const auto id = host.audio.Play("bank", "long");
    sound.Follow(host);
    Listen();
    host.audio.Stop(*id);
    sound.Follow(host);
  });
  EXPECT_EQ(heard.back(), 0);
  EXPECT_LT(Sharpest(heard), 0.02);
}

TEST_F(SoundTest, WhatIsStoppedWhileItIsPausedLeavesItsChannel) {
  WriteTone("long", 5);
  Heard([&](desktop::Sound& sound) {
    const auto id = host.audio.Play("bank", "long");
    host.audio.Pause(*id, true);
    sound.Follow(host);
    EXPECT_EQ(Mix_Playing(-1), 1);
    host.audio.Stop(*id);
    sound.Follow(host);
    EXPECT_EQ(Mix_Playing(-1), 0);
  });
}

TEST_F(SoundTest, APieceOfMusicFadesBeforeTheNextBegins) {
  WriteTone("city", 5);
  WriteTone("fight", 5);
  host.audio.SetMusicVolume(0.7);
  const std::vector<float> heard = UpToTheEnd(Heard([&](desktop::Sound& sound) {
    host.audio.PlayMusic("bank", "city");
    sound.Follow(host);
    Listen();
    host.audio.PlayMusic("bank", "fight");
    do {
      sound.Follow(host);
      SDL_Delay(1);
    } while (Mix_PlayingMusic() && Mix_FadingMusic() == MIX_FADING_OUT);
    sound.Follow(host);
  }));
  EXPECT_GT(*std::max_element(heard.end() - 1024, heard.end()), 0.5);
  EXPECT_LT(Sharpest(heard), 0.1);
}

}  // namespace

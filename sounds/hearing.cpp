#include "hearing.h"

#include "filter.h"

namespace {

double InLufs(double power) { return -0.691 + 10 * std::log10(std::max(power, 1e-12)); }

// What a head does to a sound, with the filters of the standard.
class Ear {
 public:
  double Hear(double in) {
    m_Shelf.Feed(in);
    m_Cut.Feed(m_Shelf.Low() + kBand * m_Shelf.Band() + kHigh * m_Shelf.High());
    return m_Cut.High();
  }

 private:
  static constexpr double kHigh = 1.58486470, kBand = 1.25872093;  // 4 dB, and about half of it
  Filter m_Shelf{1681.97445, 0.70717524}, m_Cut{38.1354709, 0.50032704};
};

}  // namespace

double Loudness(const Sound& sound, bool isLoop, double above) {
  const std::size_t hop = Frames(100);
  std::vector<double> powers(sound[0].size() / hop + 1);
  for (const Samples& side : sound) {
    Ear ear;
    Filter speaker(above);
    for (std::size_t i = 0; i < side.size(); ++i) {
      speaker.Feed(side[i]);
      const double heard = ear.Hear(above > 0 ? speaker.High() : side[i]);
      powers[i / hop] += heard * heard / static_cast<double>(hop);
    }
  }
  if (sound.size() == 1) {  // comes from both sides
    for (double& power : powers) power *= 2;
  }
  // Windows of 400 ms. What is shorter is as loud as if silence followed.
  std::vector<double> windows;
  for (std::size_t i = 0; i < powers.size(); ++i) {
    double sum = 0;
    for (std::size_t j = i; j < std::min(i + 4, powers.size()); ++j) sum += powers[j] / 4;
    windows.push_back(sum);
  }
  if (!isLoop) return InLufs(*std::ranges::max_element(windows));
  const auto meanOver = [&](double gate) {
    double sum = 0, count = 0;
    for (const double power : windows) {
      if (InLufs(power) > gate) sum += power, ++count;
    }
    return InLufs(sum / std::max(count, 1.0));
  };
  return meanOver(meanOver(-70) - 10);
}

double Peak(const Sound& sound) {
  double peak = 0;
  for (const Samples& side : sound) {
    for (const double value : side) peak = std::max(peak, std::abs(value));
  }
  return peak;
}

double BeginsMs(const Sound& sound) {
  const double enough = Peak(sound) / 10;
  std::size_t first = sound[0].size();
  for (const Samples& side : sound) {
    const auto isHeard = [enough](double value) { return std::abs(value) >= enough; };
    first = std::min<std::size_t>(first, std::ranges::find_if(side, isHeard) - side.begin());
  }
  return static_cast<double>(first) * 1000 / kRate;
}

double Centre(const Sound& sound) {
  double sum = 0, power = 0;
  for (double hz = 50; hz < 16000; hz *= std::exp2(1.0 / 3)) {
    constexpr double kThirdOfAnOctave = 4.3;
    double passed = 0;
    for (const Samples& side : sound) {
      Filter band(hz, kThirdOfAnOctave);
      for (const float value : side) band.Feed(value), passed += band.Band() * band.Band();
    }
    sum += passed * std::log(hz);
    power += passed;
  }
  return std::exp(sum / std::max(power, 1e-12));
}

double SeamBend(const Sound& loop) {
  double worst = 0;
  for (const Samples& side : loop) {
    const std::size_t length = side.size();
    const auto bend = [&](std::size_t i) {
      return std::abs(side[i] - 2 * side[(i + 1) % length] + side[(i + 2) % length]);
    };
    std::vector<float> bends(length);
    for (std::size_t i = 0; i < length; ++i) bends[i] = bend(i);
    const auto sharp = bends.begin() + static_cast<std::ptrdiff_t>(length * 99 / 100);
    std::ranges::nth_element(bends, sharp);
    worst = std::max<double>(worst, std::max(bend(length - 2), bend(length - 1)) / *sharp);
  }
  return worst;
}

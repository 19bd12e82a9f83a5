#include "finish.h"

#include "filter.h"
#include "hearing.h"

namespace {

constexpr double kCeiling = 0.64;  // some 4 dB below full scale, since an encoder overshoots

// Comes back after a while, time and again.
class Echo {
 public:
  explicit Echo(int length, double back = 0.5) : m_Line(length), m_Back(static_cast<float>(back)) {}

  float Repeat(float in) {  // duller each time
    const float out = m_Line[m_At];
    m_Dull = out * 0.65f + m_Dull * 0.35f;
    Keep(in + m_Dull * m_Back);
    return out;
  }
  float Scatter(float in) {  // all pitches alike
    const float out = m_Line[m_At] - in;
    Keep(in + m_Line[m_At] * m_Back);
    return out;
  }

 private:
  void Keep(float value) {
    m_Line[m_At] = value;
    if (++m_At == m_Line.size()) m_At = 0;
  }

  Samples m_Line;
  std::size_t m_At = 0;
  float m_Back, m_Dull = 0;
};

// The walls are no multiples of each other, or it would ring.
Samples HallOf(const Samples& dry, double seconds, int wider, int rounds) {
  std::vector<Echo> walls, corners;
  for (const int length : {1103, 1181, 1259, 1327, 1429, 1499, 1571, 1637}) {
    walls.emplace_back(length + wider, std::pow(0.001, (length + wider) / (seconds * kRate)));
  }
  for (const int length : {547, 433, 337, 229}) corners.emplace_back(length + wider);
  Samples wet(dry.size());
  for (int round = 0; round < rounds; ++round) {
    for (std::size_t i = 0; i < dry.size(); ++i) {
      float sum = 0;
      for (Echo& wall : walls) sum += wall.Repeat(dry[i]);
      for (Echo& corner : corners) sum = corner.Scatter(sum);
      wet[i] = sum / static_cast<float>(walls.size());
    }
  }
  return wet;
}

}  // namespace

void AddHall(Sound& sound, const Hall& hall, bool isLoop) {
  if (hall.seconds <= 0) return;
  const auto gain = static_cast<float>(Gain(hall.level));
  int wider = 0;  // the sides hear it a little differently
  for (Samples& side : sound) {
    if (!isLoop) side.resize(side.size() + Frames(hall.seconds * 800));
    const Samples wet = HallOf(side, hall.seconds, wider, isLoop ? 2 : 1);
    for (std::size_t i = 0; i < wet.size(); ++i) side[i] += gain * wet[i];
    wider += 23;
  }
}

void CutRumble(Sound& sound, bool isLoop) {
  for (Samples& side : sound) {
    Filter filter(35);
    if (isLoop) {
      for (const float value : side) filter.Feed(value);
    }
    for (float& value : side) {
      filter.Feed(value);
      value = static_cast<float>(filter.High());
    }
  }
}

void Level(Sound& sound, double loudness, bool isLoop) {
  // Rounding the peaks takes a little away, so it is done in steps.
  for (int step = 0; step < 4; ++step) {
    const double gain = Gain(loudness - Loudness(sound, isLoop));
    constexpr double kKnee = kCeiling / 2;
    for (Samples& side : sound) {
      for (float& value : side) {
        const double wanted = std::abs(value * gain), over = (wanted - kKnee) / (kCeiling - kKnee);
        const double size = over > 0 ? kKnee + (kCeiling - kKnee) * std::tanh(over) : wanted;
        value = static_cast<float>(std::copysign(size, value));
      }
    }
  }
}

void Trim(Sound& sound) {
  const double quiet = Peak(sound) * Gain(-56);
  std::ptrdiff_t end = 0;
  for (const Samples& side : sound) {
    const auto isHeard = [quiet](double value) { return std::abs(value) > quiet; };
    end = std::max(end, side.rend() - std::find_if(side.rbegin(), side.rend(), isHeard));
  }
  constexpr double kFadeMs = 15, kPauseMs = 3;  // an encoder blurs what begins at once
  const auto fade = std::min<std::ptrdiff_t>(end, Frames(kFadeMs));
  for (Samples& side : sound) {
    side.resize(end);
    for (std::ptrdiff_t i = 0; i < fade; ++i) {
      const double share = static_cast<double>(i) / static_cast<double>(fade);
      side[end - 1 - i] *= static_cast<float>(0.5 - 0.5 * std::cos(std::numbers::pi * share));
    }
    side.insert(side.begin(), Frames(kPauseMs), 0);
  }
}

#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

constexpr int kRate = 44100;  // that of the mixer, so that nothing has to be converted in play

using Samples = std::vector<float>;
using Sound = std::vector<Samples>;  // the left and the right, or one for both

inline int Frames(double ms) { return static_cast<int>(ms * kRate / 1000); }
inline double Gain(double db) { return std::pow(10, db / 20); }

// The same in every run.
class Dice {
 public:
  explicit Dice(std::uint32_t seed) : m_State(seed * 2654435761u + 1) {}
  double Next() {  // from -1 to 1
    m_State ^= m_State << 13;
    m_State ^= m_State >> 17;
    m_State ^= m_State << 5;
    return m_State / 2147483648.0 - 1;
  }

 private:
  std::uint32_t m_State;
};

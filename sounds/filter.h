#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sound.h"

// Parts what it is fed into low, band and high. It may be tuned while it works.
class Filter {
 public:
  Filter() = default;
  explicit Filter(double hz, double sharp = std::numbers::sqrt2 / 2) { Tune(hz, sharp); }

  void Tune(double hz, double sharp) {
    m_Pitch = std::tan(std::numbers::pi * std::clamp(hz, 10.0, 0.45 * kRate) / kRate);
    m_Loss = 1 / sharp;
  }

  void Feed(double in) {
    m_High = (in - (m_Pitch + m_Loss) * m_First - m_Second) / (1 + m_Pitch * (m_Pitch + m_Loss));
    m_Band = m_Pitch * m_High + m_First;
    m_First = m_Pitch * m_High + m_Band;
    m_Low = m_Pitch * m_Band + m_Second;
    m_Second = m_Pitch * m_Band + m_Low;
  }
  double Low() const { return m_Low; }
  double High() const { return m_High; }
  double Band() const { return m_Band * m_Loss; }

 private:
  double m_Pitch = 0, m_Loss = 1;
  double m_First = 0, m_Second = 0;  // what it remembers
  double m_Low = 0, m_High = 0, m_Band = 0;
};

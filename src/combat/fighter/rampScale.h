#pragma once

#include <optional>

class clsBaseFighter;

// Lets a fighter's model grow or shrink over time.
class RampScale {
 public:
  explicit RampScale(clsBaseFighter& owner) : m_Owner(owner) {}

  // `Scale` is a factor of the size as built, the speed its change in a second.
  void StarChangeRampScale(double Scale, std::optional<double> ScaleSpeed = {});
  void OnRampChangeScaleUpdate();
  double Get() const { return m_RampScale; }

 private:
  clsBaseFighter& m_Owner;
  double m_RampScale = 1;
  double m_RampChangeScale = 1;  // where it is going
  double m_RampScaleSpeed = 2;
};

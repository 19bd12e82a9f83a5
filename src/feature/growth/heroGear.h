#pragma once

#include "screen/view/services.h"

// The windows about what the hero wears. While one is open, his own power shows as it changes.
class HeroGear : public HeroPowerService {
 public:
  HeroGear();
  bool IsOpen() const override;
};

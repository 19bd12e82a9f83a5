#pragma once

#include "core/name.h"

// A button that a stage or a buff lends the hero, besides those of its slots.
struct ExSkillButton {
  int SkillId = 0;
  double SkillCd = 10;  // seconds
  int SkillCount = 0;   // uses that are left
  int MaxCount = 0;     // 0 or less = without limit
  Name BtnSlotBG;       // a sprite, or "blink"
  double BtnScale = 1;
  Name BtnName = {};       // given when it is shown
  double LastUseTime = 0;  // battle clock
};

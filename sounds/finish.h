#pragma once

#include "sound.h"

// What a sound goes through once its tones or its instruments are together. A loop goes round
// twice, so that its beginning has what its end leaves behind.

struct Hall {
  double level = -20;  // dB
  double seconds = 0;
};
void AddHall(Sound& sound, const Hall& hall, bool isLoop);

void CutRumble(Sound& sound, bool isLoop);               // what lies too low to be heard
void Level(Sound& sound, double loudness, bool isLoop);  // to so many LUFS, its peaks rounded off
void Trim(Sound& sound);  // without silence at its end, which it reaches smoothly

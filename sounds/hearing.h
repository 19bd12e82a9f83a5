#pragma once

#include "sound.h"

// What can be told of a sound without listening.

// How loud it is to the ear (ITU-R BS.1770), in LUFS: a loop over all, anything else where it is
// loudest. `above` leaves out what lies below so many Hz, as a phone's loudspeaker does.
double Loudness(const Sound& sound, bool isLoop, double above = 0);
double Peak(const Sound& sound);
double BeginsMs(const Sound& sound);  // when it reaches a tenth of its peak
double Centre(const Sound& sound);    // Hz, of all that sounds in it
// How sharply a loop bends where it begins anew, by the sharpest hundredth of the whole.
double SeamBend(const Sound& loop);

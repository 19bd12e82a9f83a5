#pragma once

#include <string>
#include <vector>

#include "finish.h"
#include "piece.h"
#include "tone.h"

// A row of sounds/*.cfg: a sound, whose tones are the entries without a name, or a loop of music.
struct Recipe {
  void Read(RowReader& in);
  // One of its `Turns`, from 0 on: a little higher or lower than the others, and with other noise.
  Sound Make(int turn, std::uint32_t seed, const std::string& soundFont) const;
  bool IsLoop() const { return !Music.Parts.empty(); }

  std::vector<Tone> tones;
  int Turns = 1;  // files that take turns when it is heard
  Piece Music;
  Hall hall;          // Hall = { dB, seconds }
  double Loud = -18;  // LUFS, as Loudness tells them

  // On purpose, so that tools/sounds does not call it a fault.
  bool Swells = false;  // it begins late
  bool IsDeep = false;  // a phone gives less of it
  // Those that name the same have to be easy to tell apart.
  std::string Unlike;
};

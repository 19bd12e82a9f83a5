#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "sound.h"

// Who plays what in a piece. A word a step, and all again until the end:
//   1 1+3+5 8   of the bar's chord; * = the whole chord, as near as it goes
//   a3 f#4      a note
//   x           a beat
//   - .         holds on, rests
// A "!" behind it makes it louder, a "?" softer. A "|" is for the eye.
struct Part {
  void Read(RowReader& in);

  static constexpr int kDrums = 128;
  int Program = 0;  // an instrument of General MIDI, from 0 on, or kDrums
  int Key = 38;     // of a beat: which drum
  OneOrList<std::string> Play;
  int Steps = 8;     // a bar
  int Octave = 4;    // of what the chord gives
  double Level = 0;  // dB; that of the tune is 0, whatever the instrument
  double Side = 0;   // from -1, left, to 1
  std::pair<int, int> Bars{1, 999};
};

// A loop of music, played by the instruments of a sound font.
struct Piece {
  void Read(RowReader& in);
  Sound Play(const std::string& soundFont, Dice& dice) const;

  double Tempo = 100;  // beats a minute
  int Beats = 4;       // a bar
  std::string Chords;  // one a bar
  std::vector<Part> Parts;
};

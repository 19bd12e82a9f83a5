#pragma once

#include <array>

#include "sound.h"

class RowReader;

// From the first value to the last, evenly to the ear. One number stands for both.
struct Glide {
  void Read(RowReader& in);
  double At(double share) const;
  explicit operator bool() const { return from > 0; }

  double from = 0, to = 0;
};

// What a sound is made of. sounds/0-words.cfg has words for the usual ones.
struct Tone {
  void Read(RowReader& in);
  void Play(Samples& out, Dice& dice) const;  // adds it
  void Transpose(double by);                  // all that it has in Hz
  double EndMs() const { return At + Rise + Hold + Fall; }

  enum class Form { Sine, Triangle, Saw, Square, Noise, String, Metal };

  Form Wave = Form::Sine;
  Glide Pitch{1, 1};                // Hz
  double Bend = 0;                  // ms that the pitch glides, 0 = all the time
  double At = 0;                    // ms
  double Rise = 2;                  // ms
  double Hold = 0;                  // ms
  double Fall = 100;                // ms until it is 60 dB down
  double Level = 0;                 // dB
  int Voices = 1;                   // slightly out of tune with each other
  double Ratio = 0;                 // of a second sine that bends the first: bells and growls
  double Depth = 0;                 // how much it does at the start
  std::array<double, 2> Waver{};    // of the pitch: times a second, and semitones
  std::array<double, 2> Flutter{};  // of the level: times a second, and its share
  Glide Low, High, Band;            // Hz that pass: what is below, above or around
  double Sharp = 0.7;               // how sharply they cut
  double Drive = 0;                 // dB into a soft limit

 private:
  double Strength(double ms) const;
  double PitchAt(double ms) const;
};

#include "recipe.h"

#include <algorithm>

#include "base/row/rowReader.h"

void Recipe::Read(RowReader& in) {
  std::pair<double, double> Hall{hall.level, hall.seconds};
  FIELDS(in, Turns, Music, Hall, Loud, Swells, IsDeep, Unlike);
  hall = {Hall.first, Hall.second};
  in.Rest(tones);
}

Sound Recipe::Make(int turn, std::uint32_t seed, const std::string& soundFont) const {
  Dice dice(seed);
  Sound sound;
  if (IsLoop()) {
    sound = Music.Play(soundFont, dice);
  } else {
    double ms = 0;
    for (const Tone& tone : tones) ms = std::max(ms, tone.EndMs());
    sound = {Samples(Frames(ms) + 1)};
    constexpr double kApart[] = {1, 1.03, 0.97};
    for (Tone tone : tones) {
      tone.Transpose(kApart[turn % std::size(kApart)]);
      tone.Play(sound[0], dice);
    }
  }
  AddHall(sound, hall, IsLoop());
  CutRumble(sound, IsLoop());
  Level(sound, Loud, IsLoop());
  if (!IsLoop()) Trim(sound);
  return sound;
}

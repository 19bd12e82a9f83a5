#pragma once

#include <array>

#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

// What companions have in them beside their rank and stars. Clients and the server read it here.

// ---- Their potential: four ratings in tenths, which each washing changes

using Ratings = std::array<int, 4>;
constexpr int kLeastRating = 10;
constexpr int MostRating(int star) { return kLeastRating * star; }

struct RatingRow {
  const char* text;
  Name now, before;  // in its record; before is 0 if nothing can be taken back
};
std::array<RatingRow, 4> RatingsOf(int companion);
AttributeGains GainsOfRating(int companion, int place, int rating);
GrowthStep ToWash(const Ratings& now, int star);

// ---- Their god strength: the energy with which the captain begins a fight

constexpr int kStartEnergy = 75010;  // the buff, whose level it is
constexpr int EnergyOf(int magicPower) { return 10 * magicPower; }
AttributeGains WorthOfMagicPower(int magicPower);  // in combat power
GrowthStep ToMagicPower(int magicPower);           // the step after it

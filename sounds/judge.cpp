#include "judge.h"

#include <algorithm>
#include <cstdio>

#include "hearing.h"

namespace {

std::string Line(const char* pattern, double measured, double allowed) {
  char line[120];
  std::snprintf(line, sizeof line, pattern, measured, allowed);
  return line;
}

void Judge(const Heard& file, std::vector<std::string>& faults) {
  const auto expect = [&](bool holds, const char* pattern, double measured, double allowed) {
    if (!holds) faults.push_back(file.name + ": " + Line(pattern, measured, allowed));
  };
  const auto& [name, recipe, sound] = file;
  const bool isLoop = recipe.IsLoop();
  const double peak = Peak(sound), loudness = Loudness(sound, isLoop);
  constexpr double kInexact = 1, kHighestPeak = -3, kPhone = 400;
  expect(std::abs(loudness - recipe.Loud) <= kInexact, "%.1f LUFS, not %.0f", loudness,
         recipe.Loud);
  expect(peak <= Gain(kHighestPeak), "a peak of %.1f dB, above %.0f", 20 * std::log10(peak),
         kHighestPeak);
  const double lost = loudness - Loudness(sound, isLoop, kPhone), mayLose = recipe.IsDeep ? 6 : 4;
  expect(lost <= mayLose, "%.1f dB softer on a phone, not %.0f", lost, mayLose);
  if (isLoop) {
    const double bend = SeamBend(sound);
    expect(bend <= 1, "clicks as it begins anew: bends %.1f times as sharply as it may", bend, 1);
    return;
  }
  for (const Samples& side : sound) {
    const double edge = std::max(std::abs(side.front()), std::abs(side.back())) / peak * 100;
    expect(edge < 1, "clicks: begins or ends at %.1f %% of its peak, not below %.0f", edge, 1);
  }
  constexpr double kLateMs = 60;
  const double begins = BeginsMs(sound);
  expect(recipe.Swells || begins <= kLateMs, "begins after %.0f ms, not %.0f", begins, kLateMs);
}

// By pitch or by length.
void Compare(const Heard& one, const Heard& other, std::vector<std::string>& faults) {
  const auto ratio = [](double a, double b) { return std::max(a, b) / std::min(a, b); };
  const double pitch = ratio(Centre(one.sound), Centre(other.sound));
  const double length =
      ratio(static_cast<double>(one.sound[0].size()), static_cast<double>(other.sound[0].size()));
  if (pitch >= 4.0 / 3 || length >= 2) return;
  faults.push_back(one.name + " and " + other.name + " sound alike: " +
                   Line("%.2f times the pitch and %.2f times the length", pitch, length));
}

}  // namespace

std::vector<std::string> FaultsOf(const std::vector<Heard>& files) {
  std::vector<std::string> faults;
  for (const Heard& file : files) {
    Judge(file, faults);
    if (file.recipe.Unlike.empty()) continue;
    for (const Heard& other : files) {
      if (&other == &file) break;  // each pair once
      if (other.recipe.Unlike == file.recipe.Unlike) Compare(other, file, faults);
    }
  }
  return faults;
}

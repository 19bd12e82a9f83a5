#include <cstdio>

#include "figures.h"

namespace {

void Print(const char* name, double measured, const char* unit, double budget) {
  std::printf("figure: %s %.3g %s budget %g\n", name, measured, unit, budget);
}

}  // namespace

int main() {
  Print("getter", MeasureGetter(), "ns", 2);
  Print("setter", MeasureSetter(), "ns", 15);
  Print("table", MeasureTableReading(), "MB/s", 150);
  Print("timers", MeasureTimerPass(), "us", 1);
  constexpr double kShare = 0.33;  // 1 % of a frame
  Print("layout", MeasureLayout(), "ms", kShare);
  Print("frame", MeasureSceneFrame(), "ms", kShare);
  const ColdStart start = MeasureColdStart();
  Print("start", start.ms, "ms", 150);
  Print("memory", start.megabytes, "MB", 60);
}

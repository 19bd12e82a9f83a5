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
  Print("rule_condition", MeasureRuleCondition(), "ns", 25);
  Print("rule_hook", MeasureRuleHook(), "ns", 45);
  Print("timers", MeasureTimerPass(), "us", 1);
  constexpr double kShare = 0.33;  // 1 % of a frame
  Print("layout", MeasureLayout(), "ms", kShare);
  Print("frame", MeasureSceneFrame(), "ms", kShare);
  const Coding coding = MeasureCoding();
  constexpr double kMessageBytes = 50;  // about the mean of that mix
  Print("encode", coding.encode.messages / 1e6, "Mmsg/s", 1);
  Print("encode_bytes", coding.encode.megabytes, "MB/s", kMessageBytes);
  Print("decode", coding.decode.messages / 1e6, "Mmsg/s", 1);
  Print("decode_bytes", coding.decode.megabytes, "MB/s", kMessageBytes);
  const ColdStart start = MeasureColdStart();
  Print("start", start.ms, "ms", 150);
  Print("memory", start.megabytes, "MB", 60);
}

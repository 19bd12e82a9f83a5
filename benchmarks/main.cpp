#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "app/desktop/heap.h"
#include "figures.h"

namespace {

void Print(const char* name, double measured, const char* unit, double budget) {
  std::printf("figure: %s %.3g %s budget %g\n", name, measured, unit, budget);
}

Battle Fight(int fighters, int missiles) {
  const Battle battle = MeasureBattle(fighters, missiles);
  std::printf("%d fighters, %d missiles: %d frames held %d hits, %d casts and %d new buffs\n",
              fighters, missiles, battle.frames, battle.hits, battle.casts, battle.buffs);
  return battle;
}

void PrintBattle() {
  Print("stage_load", MeasureStageLoad(), "ms", 150);
  const Battle battle = Fight(60, 200), fourfold = Fight(240, 800);
  Print("battle", battle.medianMs, "ms", 0.5);
  Print("battle_p99", battle.p99Ms, "ms", 2);
  Print("battle_growth", fourfold.medianMs / battle.medianMs, "times", 8);
  Print("battle_allocations", battle.allocations, "a-frame", 0);
  Print("draw_crowd", battle.drawMs, "ms", 33);
}

void PrintBasics() {
  const ColdStart start = MeasureColdStart();
  Print("start", start.ms, "ms", 150);
  Print("memory", start.megabytes, "MB", 60);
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
}

void PrintWindows() {
  const auto [opening, picture] = MeasureWindows();
  std::printf("the slowest window to open: %s, to draw at first: %s\n", opening.window.c_str(),
              picture.window.c_str());
  Print("windows", opening.ms, "ms", 3);
  Print("windows_picture", picture.ms, "ms", 5);
}

}  // namespace

int main(int count, const char* const* words) {
  desktop::UseLargePages();
  setenv("TZ", ":/etc/localtime", 0);  // or each date would look whether that file has changed
  const std::string_view chosen = count > 1 ? words[1] : "";
  const auto wants = [chosen](std::string_view part) { return chosen.empty() || chosen == part; };
  if (wants("basics")) PrintBasics();  // first: a child's memory counts from its parent's
  if (wants("draw")) Print("draw", MeasureDrawing(), "ms", 10);
  if (chosen == "hour") Print("late_frames", CountLateFrames(), "frames", 3);  // takes minutes
  if (wants("city")) Print("city", MeasureCityFrame(), "ms", 0.15);
  if (wants("windows")) PrintWindows();
  if (wants("battle")) PrintBattle();
}

#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <span>

#include "core/name.h"
#include "core/pool.h"

class clsCombatScene;

// Decides when the battle takes a step: 30 times a second, more often to catch up with the clock
// online, not at all in a pause, or in one of two kinds of slow motion.
class FrameLoop {
 public:
  explicit FrameLoop(clsCombatScene& scene) : m_Scene(scene) {}

  void OnUpdate();  // one step, and those that are overdue
  void OneStep() { OnUpdate(); }
  // Every pause is ended by who began it, and the battle rests until the last has ended. Its clock
  // stands meanwhile. The first begins with one more step.
  void Pause(bool pause);
  bool IsHeld() const { return m_Pauses > 0; }
  bool IsPause() const;  // also in slow motion, and before there is a hero

  // Each rate holds for its number of steps; 0.5 is half the speed. A call is ignored while one of
  // its kind runs or the scene is paused, and if the lists are empty or differ in length.
  void ChangeUpdateRate(std::span<const double> Rates, std::span<const double> FrameCounts);
  // The scene keeps its pace, but only a free hero and its bullets move in every step. Here a rate
  // may be 0.
  void ChangeUpdateRateOfFree(std::span<const double> Rates, std::span<const double> FrameCounts,
                              bool isHeroFree);

  void OnHide();

 private:
  struct Segment {
    double rate;
    double steps;  // that are left
  };
  using Segments = std::deque<Segment, pool::Allocator<Segment>>;

  static Segments SegmentsOf(std::span<const double> Rates, std::span<const double> FrameCounts);
  void StartSlowSegment();
  void StartFreeSegment();
  bool CountStep(Segments& segments, Name timer);  // true if their next one is to start
  void EndSlowMotion();
  void Run(bool on);

  clsCombatScene& m_Scene;
  std::optional<std::int64_t> m_UpdateLastTime;  // ms: where the clock should stand by the steps
  int m_Pauses = 0;
  Segments m_Slow, m_Free;
};

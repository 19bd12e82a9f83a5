#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <vector>

#include "core/closure.h"

class App;

// Clocks, timers and the one random generator of a client.
class Time {
 public:
  explicit Time(App& app) : m_App(app) {}

  // Once after `seconds`, or every `seconds`. 0 s once is the next timer pass, 0 s looping every
  // frame. Periods are cut to whole ms, and what is due within the next 10 ms fires too.
  int Call(double seconds, bool loop, Closure<void()> call);
  void Remove(int id);  // harmless for fired and unknown ids
  std::size_t TimerCount() const { return m_Timers.size(); }

  std::int64_t NowMs() const { return m_Now; }  // stands still within a frame
  static double ProfileMs();                    // the real clock, for measuring only

  // Whole seconds since 1970. The real clock unless a test has set it; then it follows the frames.
  std::int64_t Wall() const;
  void SetWall(std::int64_t seconds) { m_WallOffset = seconds * 1000 - m_Now; }
  // Calendar time in the device's zone, or in the one a test has set in minutes east of Greenwich.
  std::tm Local(std::int64_t seconds) const;
  std::int64_t FromLocal(std::tm local) const;
  void SetZone(int minutesEast) { m_Zone = minutesEast; }
  void UseDeviceZone() { m_Zone.reset(); }

  // The same seed gives the same numbers on every device.
  void Seed(std::uint64_t seed) {
    if (!m_IsSeedFixed) m_Random = seed;
  }
  // For a run that is to repeat: later seeds are ignored.
  void FixSeed(std::uint64_t seed) {
    m_Random = seed;
    m_IsSeedFixed = true;
  }
  int Random(int low, int high);  // both ends included
  double Random();                // in [0, 1)

  // Scales only models and effects that update themselves.
  void SetTimeScale(double scale) { m_Scale = scale; }
  double GetTimeScale() const { return m_Scale; }

  // For the frame.
  void MoveOn(int ms) { m_Now += ms; }
  void RunDue();

 private:
  struct Timer {
    std::int64_t period;
    bool loop;
    Closure<void()> call;
  };
  struct Due {
    std::int64_t at;
    int id;  // grows with each timer, so the older one comes first
    auto operator<=>(const Due&) const = default;
  };

  void Enqueue(Due due);
  std::uint64_t NextRandom();

  App& m_App;
  std::int64_t m_Now = 0;
  PoolHashMap<int, Timer> m_Timers;
  std::vector<Due> m_Queue;  // a heap, earliest first; removed timers may still stand in it
  std::vector<Due> m_Pass;   // empty between passes, kept for its memory
  int m_LastId = 0;

  std::optional<std::int64_t> m_WallOffset;  // ms between the wall clock and m_Now
  std::optional<int> m_Zone;
  std::uint64_t m_Random = 0;
  bool m_IsSeedFixed = false;
  double m_Scale = 1;
};

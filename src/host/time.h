#pragma once

#include <cstdint>
#include <ctime>
#include <functional>
#include <map>
#include <random>

class App;

// Clocks, timers and the one random generator of a client.
class Time {
 public:
  explicit Time(App& app);

  // Once after `seconds`, or every `seconds`. 0 s once is the next timer pass, 0 s looping every
  // frame. Periods are cut to whole ms, and what is due within the next 10 ms fires too.
  int Call(double seconds, bool loop, std::function<void()> call);
  void Remove(int id);  // harmless for fired and unknown ids
  std::size_t TimerCount() const;

  std::int64_t NowMs() const { return m_Now; }  // stands still within a frame
  double ProfileMs() const;                     // the real clock, for measuring only

  // Whole seconds since 1970. The real clock unless a test has set it; then it follows the frames.
  std::int64_t Wall() const;
  void SetWall(std::int64_t seconds);
  // Local calendar time. Tests set the zone as minutes east of Greenwich.
  std::tm Local(std::int64_t seconds) const;
  std::int64_t FromLocal(std::tm local) const;
  void SetZone(int minutesEast);

  void Seed(std::uint64_t seed);
  int Random(int low, int high);  // both ends included
  double Random();                // in [0, 1)

  // Scales only models and effects that update themselves.
  void SetTimeScale(double scale) { m_Scale = scale; }
  double GetTimeScale() const { return m_Scale; }

  // For the frame.
  void MoveOn(int ms) { m_Now += ms; }
  void RunDue();

 private:
  App& m_App;
  std::int64_t m_Now = 0;
  double m_Scale = 1;
};

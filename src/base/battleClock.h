#pragma once

#include <cstdint>
#include <optional>

#include "base/module.h"

// The clock of the battle. It runs with the game clock, but stands while the battle rests. Buffs,
// cooldowns, minds and the timers of scene objects go by it.
class BattleClock : public Module {
 public:
  std::int64_t NowMs() const;
  double Seconds() const { return static_cast<double>(NowMs()) / 1000; }
  // Seconds since 1970. Online this is the server's time, but for the rests between the bouts of a
  // duel.
  double GetTime() const;

  bool IsHeld() const { return m_HeldSince.has_value(); }
  void Hold(bool on);
  void Reset();  // with the battle ends what it has rested

 private:
  std::int64_t Rested() const;

  std::optional<std::int64_t> m_HeldSince;  // ms of the host's clock
  std::int64_t m_Rested = 0;                // ms, before that
};

BattleClock& battleClock();

#include "base/battleClock.h"

#include <utility>

#include "base/client.h"
#include "base/timeMgr.h"

BattleClock& battleClock() { return Client::Current().Get<BattleClock>(); }

std::int64_t BattleClock::Rested() const {
  return m_Rested + (m_HeldSince ? host().time.NowMs() - *m_HeldSince : 0);
}

std::int64_t BattleClock::NowMs() const { return host().time.NowMs() - Rested(); }

double BattleClock::GetTime() const {
  return TimeMgr().GetTime() - static_cast<double>(Rested()) / 1000;
}

void BattleClock::Hold(bool on) {
  if (on == IsHeld()) return;
  m_Rested = Rested();
  m_HeldSince = on ? std::optional(host().time.NowMs()) : std::nullopt;
}

void BattleClock::Reset() {
  m_HeldSince.reset();
  m_Rested = 0;
}

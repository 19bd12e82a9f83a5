#include "combat/ai/pursuit.h"

#include "base/battleClock.h"
#include "base/client.h"
#include "combat/fighter/fighter.h"

Closure<Following::Pace()> ChangingPace(clsBaseFighter& fighter, double seconds) {
  using Pace = Following::Pace;
  return [&fighter, seconds, lastDraw = battleClock().NowMs()]() mutable {
    const std::int64_t now = battleClock().NowMs();
    if (now - lastDraw < seconds * 1000) return fighter.motion.m_IsRun ? Pace::Run : Pace::Walk;
    lastDraw = now;
    const int draw = host().time.Random(1, 5);
    if (draw > 1) return draw <= 3 ? Pace::Walk : Pace::Run;
    fighter.InterruptCurSkill();
    fighter.CallState(ActState::Taunt);
    return Pace::Stop;
  };
}

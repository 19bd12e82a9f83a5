#include "combat/ai/pursuit.h"

#include "base/client.h"
#include "combat/fighter/fighter.h"

std::function<Following::Pace()> ChangingPace(clsBaseFighter& fighter, double seconds) {
  using Pace = Following::Pace;
  const auto lastDraw = std::make_shared<std::int64_t>(host().time.NowMs());
  return [&fighter, seconds, lastDraw] {
    const std::int64_t now = host().time.NowMs();
    if (now - *lastDraw < seconds * 1000) return fighter.motion.m_IsRun ? Pace::Run : Pace::Walk;
    *lastDraw = now;
    const int draw = host().time.Random(1, 5);
    if (draw > 1) return draw <= 3 ? Pace::Walk : Pace::Run;
    fighter.InterruptCurSkill();
    fighter.CallState(ActState::Taunt);
    return Pace::Stop;
  };
}

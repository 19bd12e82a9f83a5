#pragma once

#include "combat/skill/skillContext.h"

// The effect functions that move the hitter. Each works out the whole way at once and, online,
// reports it.
namespace SkillFuncs {

// Units a frame, for a hitter on the ground and for one in the air.
struct KnockSpeeds {
  double LandSpeedH = 0, LandSpeedL = 0;  // upwards, and away
  double AirSpeedH = 0, AirSpeedL = 0;
};

// 浮空. False if the hitter stays where it is.
bool Launch(SkillContext& context, const KnockSpeeds& speeds);
// 硬直. One that flies is kept in the air instead.
void Stagger(SkillContext& context, double LandSpeedL = 0, double AirSpeedH = 0,
             double AirSpeedL = 0);
// 抓取: to a point before the attacker, or with a distance of 0 straight up.
void Catch(SkillContext& context, double UpHeight, double OffsetDistance, int UpFrame,
           int StopFrame, bool IsPlayEffect = false);

}  // namespace SkillFuncs

#pragma once

#include "core/table.h"

class clsCoreObj;

// The named formulas of the constants table. Code calls these functions, tables the names.
namespace formula {

// Speed lost in a frame at a vertical speed.
double Gravity(double speedY);
double JumpGravity(double speedY);
double DoubleJumpGravity(double speedY);  // while rising
double AirDrag(double speed);

// Rates are fractions. `levelFactor` grows with the level of the fighter; the defence formulas get
// the level itself.
double HitChance(double hitRate, double dodgeRate);
double HitRate(double hit, double levelFactor);
double DodgeRate(double dodge, double levelFactor);
double CritRate(double points, double levelFactor);
double MasteryRate(double mastery, double levelFactor);
double DefenceRate(double defence, double level);

// Critical points that go into the attribute "Crit" or "MagCrit": by the kind of attack that the
// fighter's AttrPrint tells. Nothing for any other attribute.
Value CritPoints(const clsCoreObj& object, Name attribute);
// What a monster has in secret areas, where teams play, and what it has elsewhere.
double MonsterStageAttr(const clsCoreObj& monster, double attr, double teamAttr);
// What a captain has, or who follows one.
double ByPlace(const clsCoreObj& fighter, double leader, double follower);
// Share of a hit that a boss part dodges or keeps off, `percent` of its rate; none once broken.
double PartRate(double percent, double rate, bool broken);

// Each formula as a function under its name.
Table All();

}  // namespace formula

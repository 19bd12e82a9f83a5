#pragma once

#include <span>
#include <vector>

// The mathematics of a hit. Rates are fractions unless a name says percent.

// What a damage type code makes of the two fighters. Its hundreds choose the reductions that apply,
// the rest where the damage comes from.
struct DamageSource {
  enum class Side { None, Physical, Magic };

  struct Given {
    double atk = 0, magAtk = 0;
    double fixedDamage = 0;
    double targetMaxHp = 0, targetHpPercent = 0;
  };
  static DamageSource Of(int code, const Given& given);

  Side side = Side::None;  // of crit rate, defence and penetration
  double attack = 0;
  double extra = 0;
  bool takesBonus = true;  // the attacker's on all damage
  bool meetsDefence = true;
  bool meetsReduction = true;  // the target's of all damage
};

struct DamageTerms {
  double skillDamage = 0;
  double attack = 0;
  double boxFactor = 1;
  double extra = 0;
  double critFactor = 1;
  double passiveFactor = 1;
  double bonus = 0;  // the sum of all that add up
  double defence = 0;
  double reduction = 0;
  double skillReduction = 0;
  double companionDefence = 0;
};

// At least 1, and not rounded.
double DamageOf(const DamageTerms& terms);
// Of a critical hit, never below 1.2.
double CritFactorOf(double multiplier, double resistance);
// A passive factor after one more change in percent.
double WithPassivePercent(double factor, double percent);
// Percents that multiply, as one: 20 and 30 make 56.
double CombinePercents(std::span<const double> percents);

// How much harder or softer monsters hit for their level above that of their target.
class LevelSuppression {
 public:
  LevelSuppression() = default;
  // Ascending differences of level, each with its change in percent.
  LevelSuppression(std::span<const int> differences, std::span<const double> percents);

  double PercentAt(int difference) const;  // 0 = none
  static double Apply(double damage, double percent);

 private:
  std::vector<double> m_ByLevel;
  int m_ZeroIdx = 0;  // from 1
};

#include "combat/hit/damage.h"

#include <algorithm>
#include <cmath>

DamageSource DamageSource::Of(int code, const Given& given) {
  const int hundreds = code / 100;
  DamageSource source{.meetsDefence = hundreds != 2 && hundreds != 3,
                      .meetsReduction = hundreds != 1 && hundreds != 3};
  const Side stronger = given.atk >= given.magAtk ? Side::Physical : Side::Magic;
  switch (code % 100) {
    case 1: source.side = Side::Physical; break;
    case 2: source.side = Side::Magic; break;
    case 3: source.side = stronger; break;
    case 4:
    case 5:
      source.side = stronger;
      source.takesBonus = false;
      source.extra = code % 100 == 4 ? given.fixedDamage
                                     : std::floor(given.targetMaxHp * given.targetHpPercent / 100);
      return source;
    default: return source;
  }
  source.attack = source.side == Side::Physical ? given.atk : given.magAtk;
  return source;
}

double DamageOf(const DamageTerms& terms) {
  const double base = terms.skillDamage + terms.attack * terms.boxFactor + terms.extra;
  return std::max(base * terms.critFactor * terms.passiveFactor * (1 + terms.bonus) *
                      (1 - terms.defence) * (1 - terms.reduction) * (1 - terms.skillReduction) *
                      (1 - terms.companionDefence),
                  1.0);
}

double CritFactorOf(double multiplier, double resistance) {
  return std::max(multiplier - resistance, 1.2);
}

double WithPassivePercent(double factor, double percent) {
  return factor * std::max(0.0, (100 + percent) / 100);
}

double CombinePercents(std::span<const double> percents) {
  double product = 100;
  for (const double percent : percents) product = product * (100 + percent) / 100;
  return std::floor(product) - 100;
}

LevelSuppression::LevelSuppression(std::span<const int> differences,
                                   std::span<const double> percents) {
  if (differences.empty() || differences.size() > percents.size()) return;
  if (!std::ranges::is_sorted(differences)) return;
  m_ByLevel.resize(differences.back() - differences.front() + 1);

  // A step below 0 holds back to the one before it, a step above 0 up to the next.
  for (std::size_t i = 0; i < differences.size(); ++i) {
    const int step = differences[i];
    const int before = i > 0 ? differences[i - 1] : step - 1;
    const int next = i + 1 < differences.size() ? differences[i + 1] : step + 1;
    const int first = step < 0 ? before + 1 : step;
    const int last = step > 0 ? next - 1 : step;
    for (int difference = first; difference <= last; ++difference) {
      m_ByLevel[difference - differences.front()] = percents[i];
    }
    const int place = step - differences.front() + 1;
    if (step == 0 || (step < 0 && next > 0)) m_ZeroIdx = place - step;
  }
}

double LevelSuppression::PercentAt(int difference) const {
  if (m_ByLevel.empty()) return 0;
  const int place = std::clamp(m_ZeroIdx + difference, 1, static_cast<int>(m_ByLevel.size()));
  const double percent = m_ByLevel[place - 1];
  return percent == 100 ? 0 : percent;
}

double LevelSuppression::Apply(double damage, double percent) {
  return std::ceil(percent == 0 ? damage : damage * (std::max(-99.0, percent) + 100) / 100);
}

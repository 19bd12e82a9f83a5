#include "feature/growth/potentialRows.h"

#include <algorithm>

#include "feature/growth/companionRows.h"

std::array<RatingRow, 4> RatingsOf(int companion) {
  const bool isMage = AttackOf(companion, 1).front().first == "AddMagAtkPer"_n;
  return {{isMage ? RatingRow{"攻击", "MagAtkA"_n, "AnMagAtk"_n}
                  : RatingRow{"攻击", "AtkA"_n, "AnAtk"_n},
           {"生命", "MaxHpA"_n, "AnHp"_n},
           {"物理防御", "DefA"_n, "AnDef"_n},
           {"法术抵抗", "MagDefA"_n, "AnMagDef"_n}}};
}

AttributeGains GainsOfRating(int companion, int place, int rating) {
  constexpr double kPercentOfTenth = 0.3;
  constexpr const char* kOthers[] = {"AddMaxHppercent", "AddDefPer", "AddMagDefPer"};
  if (rating <= kLeastRating) return {};
  const double percent = kPercentOfTenth * (rating - kLeastRating);
  return place == 0 ? AttackOf(companion, percent) : AttributeGains{{kOthers[place - 1], percent}};
}

GrowthStep ToWash(const Ratings& now, int star) {
  constexpr int kStone = 47001, kPrice = 3;
  if (std::ranges::min(now) < MostRating(star)) return {.price = {Reward(kStone, kPrice)}};
  if (star < CompanionStarRow::kMost) return {.barrier = "升星后可以继续洗练"};
  return GrowthStep::Done("潜力已达到最高");
}

AttributeGains WorthOfMagicPower(int magicPower) {
  constexpr double kWorthOfStep = 600;
  if (magicPower == 0) return {};
  return {{kWorthOfEffect, kWorthOfStep * magicPower}};
}

GrowthStep ToMagicPower(int magicPower) {
  constexpr int kMost = 5, kSoul = 1004, kPriceOfFirst = 40;
  if (magicPower >= kMost) return GrowthStep::Done("神力已达到最高");
  return {.price = {Reward(kSoul, kPriceOfFirst * (magicPower + 1))}};
}

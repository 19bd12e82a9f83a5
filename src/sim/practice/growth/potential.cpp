// What companions have in them: the ratings that washing changes, and the strength of a god, with
// which a captain begins his fights.

#include <algorithm>
#include <cmath>
#include <numeric>

#include "feature/growth/potentialRows.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/quests.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// ---- Its ratings

Ratings RatingsIn(const Value& companion) {
  Ratings ratings{};
  std::ranges::transform(
      RatingsOf(companion["Id"_n].Int()), ratings.begin(),
      [&](const RatingRow& row) { return std::max(companion[row.now].Int(), kLeastRating); });
  return ratings;
}

// Tells them, and answers what has changed.
Table Rate(Account& me, const Value& companion, const Ratings& now, const Ratings& before) {
  const std::array<RatingRow, 4> rows = RatingsOf(companion["Id"_n].Int());
  Table attributes;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    SetOf(me, companion, rows[i].now, now[i]);
    SetOf(me, companion, rows[i].before, before[i]);
    attributes.Push(Table{{"key", rows[i].now.Str()}, {"value", now[i]}});
  }
  const double sum = std::accumulate(now.begin(), now.end(), 0.0);
  SetOf(me, companion, "An"_n, std::floor(sum / static_cast<double>(now.size())));
  TellGrowth(me);
  return attributes;
}

void s_mercenary_refine(Account& me, const Value& Id) {
  constexpr int kMostChange = 4;
  if (IsClosed(me, "潜力")) return;
  const Value companion = CompanionOf(me, Id);
  if (!companion) return me.Refuse();
  const int star = companion["Star"_n].Int();
  const Ratings before = RatingsIn(companion);
  if (!me.Pay(ToWash(before, star))) return;
  Ratings now = before;
  for (int& rating : now) {
    rating = std::clamp(rating + host().time.Random(-kMostChange, kMostChange), kLeastRating,
                        std::max(MostRating(star), rating));
  }
  const Table attributes = Rate(me, companion, now, before);
  CountForQuests(me, "佣兵洗练"_deed);
  me.Send("c_mercenary_refine"_n, {Id, 1, attributes});
}

// The last two change places, so that neither is lost.
void s_mercenary_revert(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion) return me.Refuse();
  Ratings before{};
  std::ranges::transform(RatingsOf(Id.Int()), before.begin(),
                         [&](const RatingRow& row) { return companion[row.before].Int(); });
  if (before.front() == 0) return me.Refuse("没有可以还原的潜力");
  me.Send("c_mercenary_revert"_n, {Id, 1, Rate(me, companion, before, RatingsIn(companion))});
}

void AddPotential(Account& /*me*/, const GearAsked& asked) {
  const Ratings ratings = RatingsIn(asked.companion);
  for (int place = 0; std::cmp_less(place, ratings.size()); ++place) {
    asked.Add("潜力", GainsOfRating(asked.id, place, ratings[place]));
  }
}

// ---- Its god strength

void RaiseMagicPower(Account& me, const Value& Id, bool isAwake, Name answer) {
  if (IsClosed(me, "神力")) return;
  const Value companion = CompanionOf(me, Id);
  const int power = companion["MagicPower"_n].Int();
  if (!companion || isAwake != (power > 0)) return me.Refuse();
  if (!me.Pay(ToMagicPower(power))) return;
  companion.AsTable().Set("MPowerOpen"_n, 1);
  companion.AsTable().Set("MagicPower"_n, power + 1);
  TellGrowth(me);
  me.Send(answer, {me.Uid(), Id, 1, power + 1});
}

void s_mercenary_magic_open(Account& me, const Value& Id) {
  RaiseMagicPower(me, Id, false, "c_mercenary_magic_open"_n);
}
void s_mercenary_magic_up(Account& me, const Value& Id) {
  RaiseMagicPower(me, Id, true, "c_mercenary_magic_up"_n);
}

void AddMagicPower(Account& /*me*/, const GearAsked& asked) {
  if (asked.isCaptain) {
    asked.Add("神力", WorthOfMagicPower(asked.companion["MagicPower"_n].Int()));
  }
}

void AddStartEnergy(Account& /*me*/, const EffectsAsked& asked) {
  const int power = asked.captain["MagicPower"_n].Int();
  if (power > 0) asked.Add(kStartEnergy, power);
}

}  // namespace

void AnswerPotential(PracticeServer& server) {
  ANSWER(s_mercenary_refine);
  ANSWER(s_mercenary_revert);
  ANSWER(s_mercenary_magic_open);
  ANSWER(s_mercenary_magic_up);
  server.On(AddPotential);
  server.On(AddMagicPower);
  server.On(AddStartEnergy);
}

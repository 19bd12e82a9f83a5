// The draws by which companions are recruited.

#include <utility>

#include "core/text.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/bag.h"
#include "sim/practice/clock.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"

namespace {

struct Draws : DrawRecord {
  LASTS(Draws, Times, hasDrawnTen, LastTime, points)

  int points = 0;  // towards a lucky one
};

Draws& DrawsOf(Account& me) {
  Draws& draws = me.State<Draws>();
  ComesWithin(draws.LastTime);
  return draws;
}

void TellDraws(Account& me) {
  const Draws& draws = DrawsOf(me);
  me.Send("c_lottery_ten_data"_n, {Table::List({Table{{"Type", +DrawRow::COMMON},
                                                      {"Times", draws.Times},
                                                      {"FirstEvenGet", draws.hasDrawnTen ? 1 : 0},
                                                      {"LastTime", draws.LastTime}}})});
}

// The rule of the next prize.
int DrawOnce(Draws& draws, const DrawRow& row) {
  draws.points += host().time.Random(row.PointRange.front(), row.PointRange.back());
  draws.points += row.CritId.value_or(0);  // an offer's luck
  if (++draws.Times % DrawRow::kAtOnce == 0) return row.Best;
  if (draws.points < row.MiddlePoint) return row.Normal;
  draws.points -= row.MiddlePoint;
  return row.Middle;
}

void s_lottery_mercenary_and_chip(Account& me, int Type, int Times) {
  if (Type != DrawRow::COMMON || (Times != 1 && Times != DrawRow::kAtOnce)) return me.Refuse();
  const ActivityRow* const offer = RunningActivity(me, Schedule::kTenDraw);
  const DrawRow& row = DrawRow::Recruiting(offer ? offer->ID : 0);
  Draws& draws = DrawsOf(me);
  const double now = PracticeServer::Now();
  const GrowthStep step =
      row.Step(Times, draws, now, [&me](int item) { return CountItem(me, item); });
  if (!me.Pay(step)) return;

  bool isFirst = Times == 1 ? draws.Times == 0 : !draws.hasDrawnTen;
  if (Times == 1 && step.price.empty()) draws.LastTime = now;
  draws.hasDrawnTen |= Times == DrawRow::kAtOnce;
  Table prizes;
  Rewards best;
  for (int i = 0; i < Times; ++i) {
    int rule = DrawOnce(draws, row);
    const bool isBest = rule == row.Best;
    if (!isBest && std::exchange(isFirst, false)) {
      rule = Times == 1 ? row.FirstReward : row.FirstTimesReward;
    }
    for (const Reward& won : GetRewardListByBonusId(rule)) {
      for (const Reward& prize : WhatComes(me, won)) {
        me.Give(prize);
        if (isBest) best.push_back(prize);
        prizes.Push(
            Table{{"ItemId", prize.item.Int()}, {"Num", prize.Amount}, {"Best", isBest ? 1 : 0}});
      }
    }
  }
  CountForQuests(me, "十连抽"_deed, 0, Times);
  TellDraws(me);
  me.Send("c_lottery_mercenary_and_chip"_n, {Type, Times, prizes});
  if (best.empty()) return;
  me.server.Announce(text::Format("恭喜%s招募到%s！", {me.role["Name"_n], WordsFor(best)}));
}

}  // namespace

void AnswerLottery(PracticeServer& server) {
  ANSWER(s_lottery_mercenary_and_chip);
  server.OnLogin(TellDraws);
}

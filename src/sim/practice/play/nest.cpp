// The rune sanctuary: its visits, what they bring, and the lord whom they call.

#include "sim/practice/play/nest.h"

#include <algorithm>

#include "base/setting.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/play/nest.h"
#include "sim/practice/clock.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct Visits {
  LASTS(Visits, fullAt)

  double fullAt = 0;  // when all of them have come back
};

double UntilFull(Account& me) {
  const double left = me.State<Visits>().fullAt - PracticeServer::Now();
  const bool canBe = left <= MostNestVisits() * NestVisitPeriod();  // or a clock was wrong
  return canBe ? std::max(left, 0.0) : 0;
}

void s_nest_strength(Account& me) {
  me.Send("c_nest_strength"_n, {NestVisitsOf(me), UntilFull(me)});
}

// ---- Further visits, for diamonds

struct BoughtVisits {
  LASTS(BoughtVisits, day, times)
  int day = 0, times = 0;
};

double VisitPriceOf(Account& me) {  // 0 = none are for sale today
  const int bought = OfToday<BoughtVisits>(me).times;
  return CONST()["NEST_CONST"_n]["BUY_COST"_n][bought + 1].Number();
}

void TellVisitPrice(Account& me) {
  constexpr int kVisits = 1;
  me.Send("c_nest_return_refresh_time"_n,
          {kVisits, OfToday<BoughtVisits>(me).times, VisitPriceOf(me)});
}

void s_nest_return_refresh_time(Account& me) {
  if (IsClosed(me, "符文")) return;
  const double price = VisitPriceOf(me);
  if (!price || NestVisitsOf(me) + kBoughtNestVisits > MostNestVisits()) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, price)) return;
  ++OfToday<BoughtVisits>(me).times;
  me.State<Visits>().fullAt -= kBoughtNestVisits * NestVisitPeriod();
  s_nest_strength(me);
  TellVisitPrice(me);
}

// ---- The lord

struct NestLord {
  LASTS(NestLord, wins, leavesAt, beaten)

  static constexpr double kStays = 24 * 60 * 60;
  int wins = 0;
  double leavesAt = 0;
  int beaten = 0;
};

bool IsNestLordThere(Account& me) {
  return ComesWithin(me.State<NestLord>().leavesAt, NestLord::kStays) > PracticeServer::Now();
}

void TellNestLord(Account& me) {
  if (!IsFeatureOpen(me, "石心之主")) return;
  const NestLord& lord = me.State<NestLord>();
  me.Send("c_nest_refresh"_n, {lord.wins, IsNestLordThere(me) ? lord.leavesAt : 0});
}

void CallNestLord(Account& me, int wins) {
  if (!IsFeatureOpen(me, "石心之主")) return;
  NestLord& lord = me.State<NestLord>();
  const int before = std::exchange(lord.wins, lord.wins + wins);
  const bool isCalled = before / kWinsToNestLord < lord.wins / kWinsToNestLord;
  if (isCalled) lord.leavesAt = PracticeServer::Now() + NestLord::kStays;
  TellNestLord(me);
}

void s_start_neststage(Account& me) {
  if (IsClosed(me, "石心之主")) return;
  const StageRow* const stage =
      NestLordStage([&me](int StageId) { return BestOf(me, StageId) > 0; });
  if (!stage || !me.IsInCity() || !IsNestLordThere(me)) return me.Refuse();
  EnterStage(me, *stage);
}

// Each fifth time he leaves a fine rune as well.
void BeatNestLord(Account& me) {
  constexpr int kChosenRune = 49058, kEach = 5;
  NestLord& lord = me.State<NestLord>();
  lord.leavesAt = 0;
  Rewards finds = me.run->drops;
  if (++lord.beaten % kEach == 0) {
    me.Give(kChosenRune, 1);
    finds.emplace_back(kChosenRune, 1);
  }
  me.Send("c_nest_killboss_reward"_n, {lord.beaten, ListRewards(finds)});
  ShowRewards(me, finds);
  TellNestLord(me);
}

// ---- What takes a visit

void TakeVisits(Account& me, const StageRow& stage, int times) {
  if (stage.type == STAGE_BONUS_TYPE) return BeatNestLord(me);
  if (stage.type != STAGE_MONSTERNEST_TYPE) return;
  me.State<Visits>().fullAt = PracticeServer::Now() + UntilFull(me) + times * NestVisitPeriod();
  s_nest_strength(me);
  CallNestLord(me, times);
}

struct NestSweeps {
  LASTS(NestSweeps, day, times)
  int day = 0, times = 0;
};

void TellNestSweeps(Account& me) {
  me.Send("c_nest_refreshfastsweeptime"_n, {OfToday<NestSweeps>(me).times});
}

void CountNestSweeps(Account& me, const StageSwept& swept) {
  if (swept.stage.type != STAGE_MONSTERNEST_TYPE) return;
  OfToday<NestSweeps>(me).times += swept.times;
  TellNestSweeps(me);
}

}  // namespace

int NestVisitsOf(Account& me) {
  constexpr int kRunes = 10;  // in openfunc_cfg
  return IsFeatureOpen(me, kRunes) ? NestVisits(UntilFull(me)) : 0;
}

void ShowNestFinds(Account& me) { me.Send("c_nest_reward"_n, {0, ListRewards(me.run->drops)}); }

void AnswerNest(PracticeServer& server) {
  ANSWER(s_nest_strength);
  ANSWER(s_nest_return_refresh_time);
  ANSWER(s_start_neststage);
  server.OnLogin(s_nest_strength);
  server.Tells(TellVisitPrice);
  server.OnLogin(TellNestLord);
  server.Tells(TellNestSweeps);
  server.On(CountNestSweeps);
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { TellNestLord(me); });
  server.On<StageWon>([](Account& me, const StageWon& won) { TakeVisits(me, won.stage, 1); });
  server.On<StageSwept>(
      [](Account& me, const StageSwept& swept) { TakeVisits(me, swept.stage, swept.times); });
}

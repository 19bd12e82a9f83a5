// The rune sanctuary: its visits, and what they bring.

#include "sim/practice/play/nest.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "feature/play/nest.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct Visits {
  LASTS(Visits, fullAt)

  double fullAt = 0;  // when all of them have come back
};

double UntilFull(Caller& me) {
  const double left = me.State<Visits>().fullAt - PracticeServer::Now();
  const bool canBe = left <= MostNestVisits() * NestVisitPeriod();  // or a clock was wrong
  return canBe ? std::max(left, 0.0) : 0;
}

void s_nest_strength(Caller& me) {
  me.Send("c_nest_strength"_n, {NestVisitsOf(me), UntilFull(me)});
}

void TakeVisits(Caller& me, const StageRow& stage, int times) {
  if (stage.type != STAGE_MONSTERNEST_TYPE) return;
  me.State<Visits>().fullAt = PracticeServer::Now() + UntilFull(me) + times * NestVisitPeriod();
  s_nest_strength(me);
}

}  // namespace

int NestVisitsOf(Caller& me) {
  constexpr int kRunes = 10;  // in openfunc_cfg
  return IsFeatureOpen(me, kRunes) ? NestVisits(UntilFull(me)) : 0;
}

void ShowNestFinds(Caller& me) { me.Send("c_nest_reward"_n, {0, ListRewards(me.run->drops)}); }

void AnswerNest(PracticeServer& server) {
  ANSWER(s_nest_strength);
  server.OnLogin(s_nest_strength);
  server.On<StageWon>([](Caller& me, const StageWon& won) { TakeVisits(me, won.stage, 1); });
  server.On<StageSwept>(
      [](Caller& me, const StageSwept& swept) { TakeVisits(me, swept.stage, swept.times); });
}

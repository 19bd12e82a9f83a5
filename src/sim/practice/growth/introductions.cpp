// Companions who introduce themselves: how far a player is with what they ask for.

#include "feature/growth/introductionRows.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/ledger.h"
#include "sim/practice/measures.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

constexpr const char* kIntroductions = "introductions";

struct ToldIntroductions {
  Goals goals;
};

Goals IntroductionsOf(Account& me) {
  Goals goals;
  for (const IntroductionRow& row : IntroductionRow::kTable) {
    const double done = MeasureOf(me, row.Measure.first, row.Measure.second);
    const bool isTaken = Taken(me, kIntroductions).contains(row.id);
    goals[row.id] = {isTaken ? kTakenGoal : done >= row.Need ? kReadyGoal : kOpenGoal, done};
  }
  return goals;
}

void TellIntroductions(Account& me, const Goals& goals) {
  Table list;
  for (const auto& [id, state] : goals) {
    list.Push(Table{{"Id", id}, {"Status", state.first}, {"Count", state.second}});
  }
  me.Send("c_mer_rec_info"_n, {list});
}

void TellAllIntroductions(Account& me) {
  TellIntroductions(me, me.State<ToldIntroductions>().goals = IntroductionsOf(me));
}

void TellMovedIntroductions(Account& me, const GoalsMoved& /*event*/) {
  const Goals news = NewsOf(me.State<ToldIntroductions>().goals, IntroductionsOf(me));
  if (!news.empty()) TellIntroductions(me, news);
}

void s_mer_rec_get(Account& me, int Id) {
  const IntroductionRow* const row = IntroductionRow::kTable.Find(Id);
  if (!row) return me.Refuse();
  const bool isDue = IntroductionsOf(me).at(Id).first != kOpenGoal;
  if (!Claim(me, kIntroductions, Id, isDue, row->Rewards)) return;
  ShowRewards(me, row->Rewards);
  TellAllIntroductions(me);
}

}  // namespace

void AnswerIntroductions(PracticeServer& server) {
  ANSWER(s_mer_rec_get);
  server.OnLogin(TellAllIntroductions);
  server.On(TellMovedIntroductions);
}

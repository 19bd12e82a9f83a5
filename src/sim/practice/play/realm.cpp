// The time realm: with which keys an account has won, and what that pays. rooms.cpp has the keys.

#include "sim/practice/play/realm.h"

#include <algorithm>
#include <map>

#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "feature/activity/schedule.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

constexpr int kPaidADay = 5;

struct RealmWins {
  LASTS(RealmWins, asLeader, asMember)
  std::map<int, int> asLeader, asMember;  // by key
};
struct RealmToday {
  LASTS(RealmToday, day, wins)
  int day = 0;
  int wins = 0;
};

void TellRealm(Caller& me) {
  const StageRow* stage = nullptr;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_SECRET_TYPE) stage = &row;
  }
  const int best = BestKey(me), wins = OfToday<RealmToday>(me).wins;
  const double all = CountRealmWins(me, kAnyRole, 0, best);
  me.Send("c_secret_stage_info"_n,
          {NextKey(me), best, 1, stage ? stage->id : 0, 0, std::max(kPaidADay - wins, 0), 0, 0,
           best, all, 0, wins, 0, 0, 0});
}

bool PaysDouble(Caller& me) {
  const int hour = host().time.Local(static_cast<std::int64_t>(me.run->begin)).tm_hour;
  const bool isLonger = RunningActivity(me, Schedule::kDoubleIncome, me.run->begin);
  const auto [start, end] = clsTimeMgr::SecretDoubleHours(isLonger);
  return start <= hour && hour < end;
}

void CountRealmWin(Caller& me, const StageWon& /*won*/) {
  const SharedStage* const shared = me.Shared();
  const SecretKeyRow* const key = shared ? shared->errand.key : nullptr;
  if (!key) return;
  RealmWins& wins = me.State<RealmWins>();
  ++(shared->errand.leader == me.Uid() ? wins.asLeader : wins.asMember)[key->id];
  if (++OfToday<RealmToday>(me).wins <= kPaidADay) PayWinner(me, key->Reward, PaysDouble(me));
  TellRealm(me);
}

}  // namespace

int BestKey(Caller& me) {
  const RealmWins& wins = me.State<RealmWins>();
  int best = 0;
  for (const std::map<int, int>* const keys : {&wins.asLeader, &wins.asMember}) {
    if (!keys->empty()) best = std::max(best, keys->rbegin()->first);
  }
  return best;
}

int NextKey(Caller& me) { return SecretKeyRow::After(BestKey(me)); }

double CountRealmWins(Caller& me, RealmRole role, int leastKey, int mostKey) {
  const RealmWins& wins = me.State<RealmWins>();
  double count = 0;
  const auto add = [&](const std::map<int, int>& keys) {
    for (const auto& [key, times] : keys) count += key >= leastKey && key <= mostKey ? times : 0;
  };
  if (role & kLeader) add(wins.asLeader);
  if (role & kMember) add(wins.asMember);
  return count;
}

void AnswerRealm(PracticeServer& server) {
  server.Tells(TellRealm);
  server.On(CountRealmWin);
}

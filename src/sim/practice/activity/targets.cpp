// Lists of targets, one after the other. What is left at the end of one comes by mail.

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/activity/signing.h"
#include "sim/practice/measures.h"
#include "sim/practice/rewards.h"

namespace {

constexpr int kTargetType = 1;

const TargetSet* TargetsOf(Caller& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  return activity ? TargetSet::kTable.Find(activity->ID) : nullptr;
}

// Days in a row are those of the event: what there was before may break off.
double CountFor(Caller& me, const TargetRow& target, const ActivityRow& event) {
  if (target.Test->Word == "GetContinueLogins"_n) {
    const Ledger& ledger = me.State<Ledger>();
    return ledger.DaysInARow(ledger.LastLogin(), FirstDayOf(me, event));
  }
  return MeasureOf(me, target.Test->Word, target.Test->EventStagetype);
}

// Whoever has been in another run before begins anew.
void BeginTargets(Caller& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  std::map<int, std::map<int, double>>& runs = me.State<Ledger>().beforeTargets;
  if (!activity || runs.contains(activity->ActivityID)) return;
  const bool isFirst = runs.empty();
  std::map<int, double>& before = runs[activity->ActivityID];
  if (isFirst) return;
  int place = 0;
  for (const TargetRow& target : TargetsOf(me)->targets) {
    before[++place] = CountFor(me, target, *activity);
  }
}

Goals TargetsIn(Caller& me, const ActivityRow& activity) {
  Goals goals;
  const TargetSet* const set = TargetSet::kTable.Find(activity.ID);
  if (!set) return goals;
  const std::string kind = Ledger::TargetsTaken(activity.ActivityID);
  std::map<int, double>& before = me.State<Ledger>().beforeTargets[activity.ActivityID];
  int place = 0;
  for (const TargetRow& target : set->targets) {
    const double count = CountFor(me, target, activity) - before[++place];
    goals[place] = StateOf(me, kind, place, count, target.CompCount);
  }
  return goals;
}

Goals TargetStates(Caller& me) {
  BeginTargets(me);  // something may come to it before its next login
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  return activity ? TargetsIn(me, *activity) : Goals();
}

// What is done later does not count.
void PayForTargets(Caller& me, const LoginDayComes& /*event*/) {
  PayForPast(me, Schedule::kTargets, [](Caller& who, const ActivityRow& activity) {
    Rewards owed;
    const TargetSet* const set = TargetSet::kTable.Find(activity.ID);
    const bool hasBegun = who.State<Ledger>().beforeTargets.contains(activity.ActivityID);
    if (!set || !hasBegun) return owed;
    const std::string kind = Ledger::TargetsTaken(activity.ActivityID);
    for (const auto& [place, state] : TargetsIn(who, activity)) {
      if (state.first != kUsual.ready) continue;
      TakeUnasked(who, kind, place, set->targets[place - 1].Rewards, owed);
    }
    return owed;
  });
  BeginTargets(me);  // this day counts for them
}

void TellTargets(Caller& me) {
  Table statuses, counts;
  for (const auto& [index, state] : me.State<Ledger>().targets = TargetStates(me)) {
    statuses.Push(state.first);
    counts.Push(state.second);
  }
  me.Send("c_TargetReward_List"_n,
          {RunningActivity(me, Schedule::kTargets) ? 1 : 0, kTargetType, statuses, counts});
}

void TellMovedTargets(Caller& me, const GoalsMoved& /*event*/) {
  for (const auto& [index, state] : NewsOf(me.State<Ledger>().targets, TargetStates(me))) {
    me.Send("c_TargetReward_chgstatus"_n, {1, kTargetType, index, state.first, state.second});
  }
}

void s_TargetReward_getreward(Caller& me, int TypeId, int Index) {
  const bool isDue = IsReached(TargetStates(me), Index);
  const Rewards rewards = isDue ? TargetsOf(me)->targets[Index - 1].Rewards : Rewards();
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  const std::string kind = Ledger::TargetsTaken(activity ? activity->ActivityID : 0);
  if (!Claim(me, kind, Index, isDue, rewards)) return;
  me.Send("c_TargetReward_getreward"_n, {TypeId, Index, 1});
  ShowRewards(me, rewards);
}

}  // namespace

void AnswerTargets(PracticeServer& server) {
  ANSWER(s_TargetReward_getreward);
  server.OnLogin(TellTargets);
  server.On(PayForTargets);
  server.On(TellMovedTargets);
}

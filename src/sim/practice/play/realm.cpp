// The time realm: with which keys an account has won, and what that pays. rooms.cpp has the keys.

#include "sim/practice/play/realm.h"

#include <algorithm>
#include <map>

#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "feature/activity/schedule.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/boughtTries.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

constexpr int kPaidADay = 5;

struct RealmWins {
  LASTS(RealmWins, asLeader, asMember)
  std::map<int, int> asLeader, asMember;  // by key
};
struct RealmToday : BoughtTries {
  LASTS(RealmToday, day, wins, unpaid, bought, kept)

  int Left() const { return std::max(kPaidADay + Further() + unpaid - wins, 0); }  // that still pay

  int day = 0, wins = 0;
  int unpaid = 0;  // of these wins: they use up none that is bought later
};

// One a day: it doubles the next win that pays and is not doubled already.
struct DoubleTicket {
  LASTS(DoubleTicket, day, isSpent, isOn)

  int day = 0;
  bool isSpent = false, isOn = false;
};

struct RealmWeek {
  LASTS(RealmWeek, week, best)
  int week = 0;
  int best = 0;  // key
};

int BestKeyOfLastWeek(Account& me) {
  const int thisWeek = OfThisWeek<RealmWeek>(me).week;
  const RealmWeek& former = me.State<WeekPages<RealmWeek>>().former;
  return former.week == thisWeek - 1 ? former.best : 0;
}

void TellRealm(Account& me) {
  const StageRow* stage = nullptr;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_SECRET_TYPE) stage = &row;
  }
  const int best = BestKey(me);
  const RealmToday& today = OfToday<RealmToday>(me);
  const double all = CountRealmWins(me, kAnyRole, 0, best);
  me.Send("c_secret_stage_info"_n,
          {NextKey(me), best, 1, stage ? stage->id : 0, 0, today.Left(), today.bought, 0, best, all,
           0, today.wins, 0, BestKeyOfLastWeek(me), 0});
}

bool IsDoubled(Account& me, double time) {
  const int hour = host().time.Local(static_cast<std::int64_t>(time)).tm_hour;
  const bool isLonger = RunningActivity(me, Schedule::kDoubleIncome, time);
  const auto [start, end] = clsTimeMgr::SecretDoubleHours(isLonger);
  return start <= hour && hour < end;
}

constexpr int kUsesTicket = 2;

void TellTicket(Account& me) {
  const DoubleTicket& ticket = OfToday<DoubleTicket>(me);
  me.Send("c_secret_stage_left_double_ticket"_n, {ticket.isSpent ? 0 : 1});
  me.Send("c_secret_stage_use_double_ticket"_n, {ticket.isOn ? kUsesTicket : 1});
}

bool SpendTicket(Account& me) {
  DoubleTicket& ticket = OfToday<DoubleTicket>(me);
  if (!std::exchange(ticket.isOn, false)) return false;
  ticket.isSpent = true;
  TellTicket(me);
  return true;
}

void NoteBest(Account& me, const SecretKeyRow& key) {
  std::string team;
  for (const auto& [name, other] : me.server.Accounts()) {
    if (&other == &me || other.Shared() != me.Shared()) continue;
    team += (team.empty() ? "" : "、") + other.role["Name"_n].ToText();
  }
  me.State<RealmBest>() = {key.id, PracticeServer::Now(), team, me.run->stage->name};
}

void CountRealmWin(Account& me, const StageWon& /*won*/) {
  const SharedStage* const shared = me.Shared();
  const SecretKeyRow* const key = shared ? shared->errand.key : nullptr;
  if (!key) return;
  if (key->id > BestKey(me)) NoteBest(me, *key);
  RealmWins& wins = me.State<RealmWins>();
  ++(shared->errand.leader == me.Uid() ? wins.asLeader : wins.asMember)[key->id];
  int& best = OfThisWeek<RealmWeek>(me).best;
  best = std::max(best, key->id);
  RealmToday& today = OfToday<RealmToday>(me);
  const bool isPaid = today.Left() > 0;
  ++today.wins;
  if (!isPaid) ++today.unpaid;
  if (isPaid) PayWinner(me, key->Reward, IsDoubled(me, me.run->begin) || SpendTicket(me));
  TellRealm(me);
}

void s_secret_stage_use_double_ticket(Account& me, int CheckUse) {
  if (IsClosed(me, "时光秘境")) return;
  DoubleTicket& ticket = OfToday<DoubleTicket>(me);
  if (ticket.isSpent) return me.Refuse("今天的双倍券已经用掉了");
  ticket.isOn = CheckUse == kUsesTicket;
  TellTicket(me);
  me.server.Raise(me, RealmDegreeChanged{});
}

// One more win that pays, once none is left.
void s_secret_stage_buy_times(Account& me) {
  constexpr int kNoneForSale = 1302;  // in feedback_cfg
  if (IsClosed(me, "时光秘境")) return;
  RealmToday& today = OfToday<RealmToday>(me);
  const auto price = StageLineRow::kTable.At(+STAGE_SECRET_TYPE)
                         .PriceOf(today.bought, me.role["VipLevel"_n].Int());
  if (today.Left() > 0) return me.Refuse();
  if (!price) return me.Refuse(kNoneForSale);
  if (!me.Pay(ItemRow::kDiamonds, *price)) return;
  ++today.bought;
  me.Send("c_secret_stage_buy_times"_n, {1, today.bought, today.wins, today.wins + today.Left()});
}

}  // namespace

int RealmDegreeOf(Account& me) {
  if (OfToday<RealmToday>(me).Left() == 0) return 0;
  return OfToday<DoubleTicket>(me).isOn || IsDoubled(me, PracticeServer::Now()) ? 200 : 100;
}

int BestKey(Account& me) {
  const RealmWins& wins = me.State<RealmWins>();
  int best = 0;
  for (const std::map<int, int>* const keys : {&wins.asLeader, &wins.asMember}) {
    if (!keys->empty()) best = std::max(best, keys->rbegin()->first);
  }
  return best;
}

// Accounts have not always kept more than the key.
const RealmBest& BestRealmWin(Account& me) {
  me.State<RealmBest>().key = BestKey(me);
  return me.State<RealmBest>();
}

int NextKey(Account& me) { return SecretKeyRow::After(BestKey(me)); }

double CountRealmWins(Account& me, RealmRole role, int leastKey, int mostKey) {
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
  ANSWER(s_secret_stage_buy_times);
  ANSWER(s_secret_stage_use_double_ticket);
  server.Tells(TellRealm);
  server.Tells(TellTicket);
  server.On(CountRealmWin);
}

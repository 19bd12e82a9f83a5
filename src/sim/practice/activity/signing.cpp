// The days on which a player logs in: their rewards, and those for signing in.

#include "sim/practice/activity/signing.h"

#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/ledger.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

void s_total_login_get_reward(Account& me, int Day) {
  const LoginDayRow* const row = LoginDayRow::kTable.Find(Day);
  const bool isDue = row && Day <= me.Get("TotalLoginDays"_n);
  if (Claim(me, "login", Day, isDue, row ? row->Reward : Rewards())) {
    me.Send("c_total_login_get_reward"_n, {Day});
  }
}

std::tm GameDate() { return DateOfGameDay(PracticeServer::Now()); }

// Each month has a page of its own.
Ledger::SignMonth& SignsOf(Account& me) {
  constexpr int kMonths = 12;
  const std::tm date = GameDate();
  return me.State<Ledger>().signs[date.tm_year * kMonths + date.tm_mon];
}

int LeftToReplenish(const Ledger::SignMonth& month) {
  return std::max(SignRules::kTable->Replenished - month.replenished, 0);
}

void TellSigns(Account& me) {
  const Ledger::SignMonth& month = SignsOf(me);
  const int lastPaid = month.totals.empty() ? 0 : *month.totals.rbegin();
  me.Send("c_sign_info"_n,
          {ListIds(month.days), LeftToReplenish(month), lastPaid, month.days.size()});
  me.Send("c_sign_share"_n, {ListIds(month.shared)});
}

// For so many days of the month, besides what each day brings.
void PaySignTotals(Account& me) {
  Ledger::SignMonth& month = SignsOf(me);
  for (const SignTotalRow& total : SignTotalRow::kTable) {
    const bool isDue = std::cmp_less_equal(total.Day, month.days.size());
    if (!isDue || !month.totals.insert(total.Day).second) continue;
    GiveWon(me, total.Reward);
    ShowRewards(me, total.Reward);
  }
}

// What the next day of signing in brings; none if the month has no more.
Rewards NextSignReward(Account& me) {
  const std::vector<SignMonth::Day>& days = SignMonth::kTable.At(GameDate().tm_mon + 1).days;
  const std::size_t taken = SignsOf(me).days.size();
  return taken < days.size() ? Rewards{days[taken].For(me.role["VipLevel"_n].Int())} : Rewards();
}

void Sign(Account& me, int day, const Rewards& rewards) {
  Ledger::SignMonth& month = SignsOf(me);
  month.days.insert(day);
  GiveWon(me, rewards);
  PaySignTotals(me);
  me.Send("c_sign"_n, {day, month.days.size(), LeftToReplenish(month)});
}

// By the date, as the window does: in summer it begins an hour before the day of all else.
void s_sign(Account& me) {
  constexpr int kTaken = 1304;  // in feedback_cfg
  const int date = GameDate().tm_mday;
  if (SignsOf(me).days.contains(date)) return me.Refuse(kTaken);
  const Rewards rewards = NextSignReward(me);
  if (rewards.empty()) return me.Refuse();
  Sign(me, date, rewards);
  CountForQuests(me, "每日签到"_deed);
}

void s_sign_replenish(Account& me) {
  if (IsClosed(me, "福利")) return;
  Ledger::SignMonth& month = SignsOf(me);
  const int missed = FirstMissed(month.days, GameDate().tm_mday);
  const Rewards rewards = NextSignReward(me);
  if (!missed || rewards.empty() || !LeftToReplenish(month)) return me.Refuse();
  if (!me.Pay(SignRules::kTable->ReplenishPrice)) return;
  ++month.replenished;
  Sign(me, missed, rewards);
}

// He has told others that he has signed in for so many days.
void s_sign_share(Account& me, int Day) {
  if (IsClosed(me, "福利")) return;
  Ledger::SignMonth& month = SignsOf(me);
  const SignTotalRow* const row = SignTotalRow::kShared.Find(Day);
  const bool isDue = row && std::cmp_less_equal(Day, month.days.size());
  if (!isDue || !month.shared.insert(Day).second) return me.Refuse();
  GiveWon(me, row->Reward);
  ShowRewards(me, row->Reward);
  me.Send("c_sign_share"_n, {ListIds(month.shared)});
}

void CountLoginDay(Account& me) {
  me.server.Raise(me, LoginDayComes{});
  Ledger& ledger = me.State<Ledger>();
  ledger.NoteLogin();
  me.Set("TotalLoginDays"_n, static_cast<double>(ledger.loginDays.size()));
}

void TellLoginDays(Account& me) {
  CountLoginDay(me);
  if (me.role["PushesSeen"_n]) me.Send("c_login_push"_n, {1});
  me.Send("c_total_login_info"_n, {ListIds(Taken(me, "login"))});
  PaySignTotals(me);  // an earlier version has not
  TellSigns(me);
}

}  // namespace

void AnswerSigning(PracticeServer& server) {
  ANSWER(s_total_login_get_reward);
  ANSWER(s_sign);
  ANSWER(s_sign_replenish);
  ANSWER(s_sign_share);
  server.Tells(TellLoginDays);
}

// The days on which a player logs in: their rewards, and those for signing in.

#include "sim/practice/activity/signing.h"

#include "base/const.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/ledger.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

void s_total_login_get_reward(Caller& me, int Day) {
  const LoginDayRow* const row = LoginDayRow::kTable.Find(Day);
  const bool isDue = row && Day <= me.Get("TotalLoginDays"_n);
  if (Claim(me, "login", Day, isDue, row ? row->Reward : Rewards())) {
    me.Send("c_total_login_get_reward"_n, {Day});
  }
}

std::tm GameDate() {
  return host().time.Local(
      static_cast<std::int64_t>(PracticeServer::Now() - Const::DAILY_HOUR * 3600));
}

// Each month has a page of its own.
Ledger::SignMonth& SignsOf(Caller& me) {
  constexpr int kMonths = 12;
  const std::tm date = GameDate();
  return me.State<Ledger>().signs[date.tm_year * kMonths + date.tm_mon];
}

void TellSigns(Caller& me) {
  const Ledger::SignMonth& month = SignsOf(me);
  const int lastPaid = month.totals.empty() ? 0 : *month.totals.rbegin();
  me.Send("c_sign_info"_n, {ListIds(month.days), 0, lastPaid, month.days.size()});
}

// For so many days of the month, besides what each day brings.
void PaySignTotals(Caller& me) {
  Ledger::SignMonth& month = SignsOf(me);
  for (const SignTotalRow& total : SignTotalRow::kTable) {
    const bool isDue = std::cmp_less_equal(total.Day, month.days.size());
    if (!isDue || !month.totals.insert(total.Day).second) continue;
    GiveWon(me, total.Reward);
    ShowRewards(me, total.Reward);
  }
}

void s_sign(Caller& me) {
  const std::tm date = GameDate();
  std::set<int>& signedDays = SignsOf(me).days;
  const std::vector<SignMonth::Day>& days = SignMonth::kTable.At(date.tm_mon + 1).days;
  const std::size_t number = signedDays.size() + 1;
  if (number > days.size()) return me.Refuse();
  const Reward reward = days[number - 1].For(me.role["VipLevel"_n].Int());
  if (!Claim(me, "sign", PracticeServer::Today(), true, {reward})) return;
  signedDays.insert(date.tm_mday);
  PaySignTotals(me);
  me.Send("c_sign"_n, {date.tm_mday, number, 0});
}

// False if this one was counted.
bool CountLoginDay(Caller& me) {
  me.server.Raise(me, LoginDayComes{});
  std::set<int>& days = me.State<Ledger>().loginDays;
  const bool isNew = days.insert(PracticeServer::Today()).second;
  me.Set("TotalLoginDays"_n, static_cast<double>(days.size()));
  return isNew;
}

void TellLoginDays(Caller& me) {
  const bool isFirstToday = CountLoginDay(me);
  if (me.role["PushesSeen"_n] || !isFirstToday) me.Send("c_login_push"_n, {1});
  me.Send("c_total_login_info"_n, {ListIds(Taken(me, "login"))});
  PaySignTotals(me);  // an earlier version has not
  TellSigns(me);
}

}  // namespace

void AnswerSigning(PracticeServer& server) {
  ANSWER(s_total_login_get_reward);
  ANSWER(s_sign);
  server.Tells(TellLoginDays);
}

// What logging in, achievements and activities bring. What needs a payment is not offered.

#include "sim/practice/activity/activity.h"

#include <algorithm>

#include "base/const.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/activity/achieveRow.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "record/honorRow.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/measures.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kSoldOut = 1176;  // in feedback_cfg
constexpr int kTargetType = 1;

// The statuses of a kind of goal, as clients know them.
struct StatusNumbers {
  int ready, taken;
};
constexpr StatusNumbers kUsual{1, 2}, kOfSevenDays{2, 1};
constexpr int kOpen = 0;  // of all kinds

// ---- The activities that run

void TellSchedule(Caller& me) {
  Table windows;
  for (const ActivityRow& row : ActivityRow::kTable) {
    const auto window = row.At(PracticeServer::Now(), me.server.OpenTime());
    windows.Push(Table{{"ActivityID", row.ActivityID},
                       {"Sort", row.Sort},
                       {"ID", row.ID},
                       {"BeginTime", window.begin},
                       {"EndTime", window.end}});
  }
  me.Send("c_activity_control_list"_n, {windows});
}

// ---- Goals

// What was once reached can be claimed, though days in a row have broken off or a rank is lost.
std::pair<int, double> StateOf(Caller& me, const std::string& what, int id, double have,
                               double need, StatusNumbers numbers) {
  std::set<int>& reached = me.State<Ledger>().reached[what];
  if (Taken(me, what).contains(id)) {
    reached.erase(id);
    return {numbers.taken, have};
  }
  if (have >= need) reached.insert(id);
  if (!reached.contains(id)) return {kOpen, have};
  return {numbers.ready, std::max(have, need)};
}

Goals AchievementsOf(Caller& me) {
  Goals goals;
  for (const AchieveRow& row : AchieveRow::kTable) {
    if (!IsWithinReach(me, row.CurValue, row.ToValue)) continue;
    goals[row.id] =
        StateOf(me, "achievement", row.id, MeasureOf(me, row.CurValue), row.ToValue, kUsual);
  }
  return goals;
}

int FirstDayOf(const Caller& me, const ActivityRow& event) {
  const double begin = event.At(PracticeServer::Now(), me.server.OpenTime()).begin;
  return TimeMgr().GetRelaDayNo(begin, Const::DAILY_HOUR);
}

int SevenDayToday(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  return event ? PracticeServer::Today() - FirstDayOf(me, *event) + 1 : 0;
}

// None before its day has come.
Goals GoalsOf(Caller& me, const SevenEdition& edition, int today) {
  Goals goals;
  for (const auto& [id, goal] : edition.Goals()) {
    const double need = std::max(goal.Total(), 1.0);
    if (goal.Day > today || !IsWithinReach(me, goal.Fuc, need)) continue;
    goals[id] = StateOf(me, "seven days", id, MeasureOf(me, goal.Fuc), need, kOfSevenDays);
  }
  return goals;
}

Goals SevenDaysOf(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const SevenEdition* const edition = event ? SevenEdition::kTable.Find(event->ID) : nullptr;
  return edition ? GoalsOf(me, *edition, SevenDayToday(me)) : Goals();
}

// What has been taken of an event, apart from its other editions. The first has no number, as
// accounts have always kept it.
std::string OfEdition(const std::string& what, int edition) {
  return edition > 1 ? what + " " + std::to_string(edition) : what;
}

int PointsIn(Caller& me, const SevenEdition& edition) {
  int points = 0;
  for (const auto& [id, goal] : edition.Goals()) {
    if (Taken(me, "seven days").contains(id)) points += goal.Point;
  }
  return points;
}

void TakeUnasked(Caller& me, const std::string& what, int id, const Rewards& rewards,
                 Rewards& owed) {
  if (Taken(me, what).insert(id).second) owed.insert(owed.end(), rewards.begin(), rewards.end());
}

// What the event owes when it is over comes by mail.
void WatchSevenDays(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const int running = event ? event->ID : 0;
  const int before = std::exchange(me.State<Ledger>().sevenDaysEdition, running);
  const SevenEdition* const edition = SevenEdition::kTable.Find(before);
  if (!edition || before == running) return;
  Rewards owed;
  for (const auto& [id, state] : GoalsOf(me, *edition, SevenEdition::kDays)) {
    if (state.first != kOfSevenDays.ready) continue;
    TakeUnasked(me, "seven days", id, FindSevenGoal(id)->Reward, owed);
  }
  const int points = PointsIn(me, *edition);
  int id = 0;
  for (const SevenPrize& prize : edition->Prizes()) {
    if (++id; points < prize.Point) continue;
    TakeUnasked(me, OfEdition("prize", before), id, prize.Reward, owed);
  }
  SendRewards(me, edition->MailID, edition->AchieveName, owed);
}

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
    goals[place] = StateOf(me, kind, place, count, target.CompCount, kUsual);
  }
  return goals;
}

Goals TargetStates(Caller& me) {
  BeginTargets(me);  // something may come to it before its next login
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  return activity ? TargetsIn(me, *activity) : Goals();
}

// Only days of the festival count.
Goals FestivalIn(Caller& me, const ActivityRow& event) {
  Goals goals;
  const GoalGroup* const festival = GoalGroup::kFestival.Find(event.ID);
  const std::set<int>& logins = me.State<Ledger>().loginDays;
  const auto days = std::distance(logins.lower_bound(FirstDayOf(me, event)), logins.end());
  for (int i = 1; festival && std::cmp_less_equal(i, festival->goals.size()); ++i) {
    goals[i] = StateOf(me, OfEdition("festival", event.ID), i, static_cast<double>(days),
                       festival->goals[i - 1].CompCount, kUsual);
  }
  return goals;
}

void TellFestival(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kFestival);
  Table list;
  for (const auto& [place, state] : event ? FestivalIn(me, *event) : Goals()) {
    list.Push(Table{{"CompCount", state.second}, {"Status", state.first}});
  }
  me.Send("c_festival_achieve_data"_n, {list});
}

template <class Rows>
void TakeReady(Caller& me, const std::string& what, const Goals& goals, const Rows& rows,
               Rewards& owed) {
  for (const auto& [place, state] : goals) {
    if (state.first == kUsual.ready) TakeUnasked(me, what, place, rows[place - 1].Rewards, owed);
  }
}

// What targets and festivals owe when they are over comes by mail, once: what is done later does
// not count.
void PayForEvents(Caller& me) {
  const double now = PracticeServer::Now();
  std::set<int>& paid = Taken(me, "event");
  for (const ActivityRow& event : ActivityRow::kTable) {
    const int id = event.ActivityID;
    const bool hasTargets = me.State<Ledger>().beforeTargets.contains(id);
    const bool isFestival = event.Sort == Schedule::kFestival;
    if (!hasTargets && !isFestival) continue;
    if (event.At(now, me.server.OpenTime()).end >= now) {
      paid.erase(id);  // a clock may have been wrong
      continue;
    }
    if (!paid.insert(id).second) continue;
    const TargetSet* const set = hasTargets ? TargetSet::kTable.Find(event.ID) : nullptr;
    const GoalGroup* const festival = isFestival ? GoalGroup::kFestival.Find(event.ID) : nullptr;
    Rewards owed;
    if (set) TakeReady(me, Ledger::TargetsTaken(id), TargetsIn(me, event), set->targets, owed);
    if (festival) {
      TakeReady(me, OfEdition("festival", event.ID), FestivalIn(me, event), festival->goals, owed);
    }
    SendRewards(me, "OPEN_SERVER_REWARD"_n, event.name, owed);
  }
}

// Those that differ from what the client knows, which then knows them.
Goals NewsOf(Goals& known, const Goals& now) {
  Goals news;
  for (const auto& [id, state] : now) {
    const auto found = known.find(id);
    if (found == known.end() || found->second != state) news[id] = state;
  }
  known = now;
  return news;
}

Table ListOf(const Goals& goals) {
  Table list;
  for (const auto& [id, state] : goals) {
    list.Push(Table{{"id", id}, {"status", state.first}, {"curvalue", state.second}});
  }
  return list;
}

// The titles that it has earned since this was last asked. One that lasts for a while comes again
// with each further time.
void GrantEarnedTitles(Caller& me) {
  std::vector<int> earned;
  for (const HonorRow& title : HonorRow::kTable) {
    if (!title.CurValue) continue;
    const int times = static_cast<int>(MeasureOf(me, title.CurValue) / title.ToValue);
    const std::string turn = OfEdition("title", title.Delay ? times : 1);
    if (times > 0 && Taken(me, turn).insert(title.id).second) earned.push_back(title.id);
  }
  GrantTitles(me, earned);
}

// Which goals have moved.
void TellGoals(Caller& me) {
  GrantEarnedTitles(me);
  Ledger& ledger = me.State<Ledger>();
  Table ids, statuses, values;
  for (const auto& [id, state] : NewsOf(ledger.achievements, AchievementsOf(me))) {
    ids.Push(id);
    statuses.Push(state.first);
    values.Push(state.second);
  }
  if (!ids.Empty()) me.Send("c_achieve_chgstatus"_n, {ids, statuses, values});
  const Goals sevenDays = NewsOf(ledger.sevenDays, SevenDaysOf(me));
  if (!sevenDays.empty()) me.Send("c_seven_act_achieve_info"_n, {ListOf(sevenDays)});
  for (const auto& [index, state] : NewsOf(ledger.targets, TargetStates(me))) {
    me.Send("c_TargetReward_chgstatus"_n, {1, kTargetType, index, state.first, state.second});
  }
}

// ---- Requests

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

// Also if it has been taken, which Claim tells.
bool IsReached(const Goals& goals, int id) {
  const auto found = goals.find(id);
  return found != goals.end() && found->second.first != kOpen;
}

void s_achieve_getreward(Caller& me, int Id) {
  const bool isDue = IsReached(AchievementsOf(me), Id);
  const Rewards rewards = isDue ? AchieveRow::kTable.At(Id).Reward : Rewards();
  if (!Claim(me, "achievement", Id, isDue, rewards)) return;
  TellGoals(me);
  me.Send("c_achieve_getreward"_n, {Id, 1});
}

void s_seven_act_achieve_get_reward(Caller& me, int Id) {
  const bool isDue = IsReached(SevenDaysOf(me), Id);
  if (!Claim(me, "seven days", Id, isDue, isDue ? FindSevenGoal(Id)->Reward : Rewards())) return;
  me.Send("c_seven_act_achieve_get_reward"_n, {Id});
}

void s_seven_act_exchange(Caller& me, int Id) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return me.Refuse();
  const SevenEdition& edition = SevenEdition::kTable.At(event->ID);
  if (Id < 1 || std::cmp_greater(Id, edition.Prizes().size())) return me.Refuse();
  const SevenPrize& prize = edition.Prizes()[Id - 1];
  const bool isDue = PointsIn(me, edition) >= prize.Point;
  if (Claim(me, OfEdition("prize", edition.id), Id, isDue, prize.Reward)) {
    me.Send("c_seven_act_exchange"_n, {Id});
  }
}

// To all accounts together.
int SoldOf(Caller& me, const std::string& offers, const SevenOffer& offer) {
  return static_cast<int>(std::ranges::count_if(me.server.Accounts(), [&](auto& entry) {
    return Taken(entry.second, offers).contains(offer.id);
  }));
}

void TellOffers(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return;
  const SevenEdition& edition = SevenEdition::kTable.At(event->ID);
  const std::string offers = OfEdition("offer", edition.id);
  Table bought, sold;
  for (int day = 1; day <= SevenEdition::kDays; ++day) {
    for (int number = 1; const SevenOffer* const offer = edition.OfferOf(day, number); ++number) {
      sold.Push(Table{{"Id", offer->id}, {"Count", SoldOf(me, offers, *offer)}});
      if (Taken(me, offers).contains(offer->id)) {
        bought.Push(Table{{"Day", day}, {"Number", number}});
      }
    }
  }
  me.Send("c_seven_act_buy_info"_n, {bought});
  me.Send("c_seven_act_buy_limit_buy_count_info"_n, {sold});
}

// One of each, on its day.
void s_seven_act_buy(Caller& me, int Day, int Number) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const SevenOffer* const offer = event && Day == SevenDayToday(me)
                                      ? SevenEdition::kTable.At(event->ID).OfferOf(Day, Number)
                                      : nullptr;
  const std::string offers = OfEdition("offer", event ? event->ID : 0);
  if (!offer || Taken(me, offers).contains(offer->id) || me.Get("VipLevel"_n) < offer->VipLimit) {
    return me.Refuse();
  }
  if (SoldOf(me, offers, *offer) >= offer->LimitCount) return me.Refuse(kSoldOut);
  if (!me.Pay(ItemRow::kDiamonds, offer->Cost)) return;
  Claim(me, offers, offer->id, true, {offer->Item});
  me.Send("c_seven_act_limit_buy_count"_n, {offer->id, SoldOf(me, offers, *offer)});
  me.Send("c_seven_act_buy"_n, {Day, Number});
}

void s_seven_act_get_all_limit_buy_count(Caller& me) { TellOffers(me); }

void TellPrizesAndOffers(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const std::string prizes = OfEdition("prize", event ? event->ID : 0);
  me.Send("c_seven_act_exchange_info"_n, {ListIds(Taken(me, prizes))});
  TellOffers(me);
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

void s_festival_achieve_get_reward(Caller& me, int Index) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kFestival);
  if (!event) return me.Refuse();
  const bool isDue = IsReached(FestivalIn(me, *event), Index);
  const Rewards rewards =
      isDue ? GoalGroup::kFestival.At(event->ID).goals[Index - 1].Rewards : Rewards();
  if (!Claim(me, OfEdition("festival", event->ID), Index, isDue, rewards)) return;
  TellFestival(me);
  ShowRewards(me, rewards);
}

// ---- What happens

// False if this one was counted.
bool CountLoginDay(Caller& me) {
  PayForEvents(me);
  BeginTargets(me);  // this day counts for them
  std::set<int>& days = me.State<Ledger>().loginDays;
  const bool isNew = days.insert(PracticeServer::Today()).second;
  me.Set("TotalLoginDays"_n, static_cast<double>(days.size()));
  return isNew;
}

void TellAll(Caller& me) {
  Ledger& ledger = me.State<Ledger>();
  const bool isFirstToday = CountLoginDay(me);
  WatchSevenDays(me);
  if (me.role["PushesSeen"_n] || !isFirstToday) me.Send("c_login_push"_n, {1});
  TellSchedule(me);
  me.Send("c_first_recharge"_n, {1, 0});  // nobody can pay here, so nothing asks for it
  me.Send("c_vip_info"_n, {1, Table::List({me.Vip()["NeedGold"_n].ToText()})});
  me.Send("c_total_login_info"_n, {ListIds(Taken(me, "login"))});
  PaySignTotals(me);  // an earlier version has not
  TellSigns(me);

  GrantEarnedTitles(me);
  me.Send("c_achieve_open"_n, {ListOf(ledger.achievements = AchievementsOf(me))});
  me.Send("c_seven_act_achieve_info"_n, {ListOf(ledger.sevenDays = SevenDaysOf(me))});
  TellPrizesAndOffers(me);
  Table statuses, counts;
  for (const auto& [index, state] : ledger.targets = TargetStates(me)) {
    statuses.Push(state.first);
    counts.Push(state.second);
  }
  me.Send("c_TargetReward_List"_n,
          {RunningActivity(me, Schedule::kTargets) ? 1 : 0, kTargetType, statuses, counts});
  TellFestival(me);
}

void CountClears(Caller& me, const StageRow& stage, int times) {
  me.State<Ledger>().clears[stage.type] += times;
  TellGoals(me);
}

}  // namespace

const ActivityRow* RunningActivity(Caller& me, int sort, double now) {
  for (const ActivityRow& row : ActivityRow::kTable) {
    const ActivityRow::Window window = row.At(now, me.server.OpenTime());
    if (row.Sort == sort && window.begin <= now && now <= window.end) return &row;
  }
  return nullptr;
}

void AnswerActivity(PracticeServer& server) {
  CheckMeasures();
  ANSWER(s_total_login_get_reward);
  ANSWER(s_sign);
  ANSWER(s_achieve_getreward);
  ANSWER(s_seven_act_achieve_get_reward);
  ANSWER(s_seven_act_exchange);
  ANSWER(s_seven_act_buy);
  ANSWER(s_seven_act_get_all_limit_buy_count);
  ANSWER(s_TargetReward_getreward);
  ANSWER(s_festival_achieve_get_reward);
  server.OnLogin(TellAll);
  server.On<StageWon>([](Caller& me, const StageWon& won) { CountClears(me, won.stage, 1); });
  server.On<StageSwept>(
      [](Caller& me, const StageSwept& swept) { CountClears(me, swept.stage, swept.times); });
  server.On<DeedDone>([](Caller& me, const DeedDone& deed) {
    me.State<Ledger>().deeds[std::string(deed.what)] += deed.count;
    TellGoals(me);
  });
  server.On<LevelRose>([](Caller& me, const LevelRose&) { TellGoals(me); });
  server.On<QuestDone>([](Caller& me, const QuestDone&) { TellGoals(me); });
  server.On<CompanionGrew>([](Caller& me, const CompanionGrew&) { TellGoals(me); });
  server.On<GuildJoined>([](Caller& me, const GuildJoined&) { TellGoals(me); });
  server.On<DuelOver>([](Caller& me, const DuelOver& duel) {
    const bool isLost = duel.stage.type == STAGE_ARENA_TYPE && !duel.isWon;
    if (isLost) ++me.State<Ledger>().deeds["竞技场落败"];
    TellGoals(me);
  });
  server.On<ClockSet>([](Caller& me, const ClockSet&) { TellSchedule(me); });
  server.On<DayBegan>([](Caller& me, const DayBegan&) {
    TellSchedule(me);
    CountLoginDay(me);
    WatchSevenDays(me);
    TellPrizesAndOffers(me);
    TellSigns(me);
    TellGoals(me);
    TellFestival(me);
  });
}

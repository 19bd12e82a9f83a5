// The seven-day event: its goals, prizes and offers. What is left at its end comes by mail.

#include <algorithm>

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/mail.h"
#include "sim/practice/measures.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

constexpr StatusNumbers kOfSevenDays{2, 1};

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

int PointsIn(Caller& me, const SevenEdition& edition) {
  int points = 0;
  for (const auto& [id, goal] : edition.Goals()) {
    if (Taken(me, "seven days").contains(id)) points += goal.Point;
  }
  return points;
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

void TellSevenGoals(Caller& me, const Goals& goals) {
  Table list;
  for (const auto& [id, state] : goals) {
    list.Push(Table{{"id", id}, {"status", state.first}, {"curvalue", state.second}});
  }
  me.Send("c_seven_act_achieve_info"_n, {list});
}

void TellMovedSevenGoals(Caller& me, const GoalsMoved& /*event*/) {
  const Goals news = NewsOf(me.State<Ledger>().sevenDays, SevenDaysOf(me));
  if (!news.empty()) TellSevenGoals(me, news);
}

void s_seven_act_achieve_get_reward(Caller& me, int Id) {
  if (IsClosed(me, "七日活动")) return;
  const bool isDue = IsReached(SevenDaysOf(me), Id);
  if (!Claim(me, "seven days", Id, isDue, isDue ? FindSevenGoal(Id)->Reward : Rewards())) return;
  me.Send("c_seven_act_achieve_get_reward"_n, {Id});
}

void s_seven_act_exchange(Caller& me, int Id) {
  if (IsClosed(me, "七日活动")) return;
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

void TellSevenOffers(Caller& me) {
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
  if (IsClosed(me, "七日活动")) return;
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

void s_seven_act_get_all_limit_buy_count(Caller& me) { TellSevenOffers(me); }

void TellSevenDays(Caller& me) {
  WatchSevenDays(me);
  TellSevenGoals(me, me.State<Ledger>().sevenDays = SevenDaysOf(me));
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const std::string prizes = OfEdition("prize", event ? event->ID : 0);
  me.Send("c_seven_act_exchange_info"_n, {ListIds(Taken(me, prizes))});
  TellSevenOffers(me);
}

}  // namespace

void AnswerSevenDays(PracticeServer& server) {
  ANSWER(s_seven_act_achieve_get_reward);
  ANSWER(s_seven_act_exchange);
  ANSWER(s_seven_act_buy);
  ANSWER(s_seven_act_get_all_limit_buy_count);
  server.Tells(TellSevenDays);
  server.On(TellMovedSevenGoals);
}

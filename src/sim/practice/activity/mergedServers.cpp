// What there is after servers were merged. Its race ends on the evening of the last day, also for
// who is not there.

#include <algorithm>

#include "base/keyedTimers.h"
#include "base/row/neededRows.h"
#include "base/timeMgr.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/ranking.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

struct MergedPacks {
  LASTS(MergedPacks, day, bought)
  int day = 0;
  std::map<int, int> bought;  // by pack
};

constexpr std::pair<int, DealPage::Id> kMergedPages[] = {
    {ActivityEntry::kLogins, DealPage::kMergedLogins},
    {ActivityEntry::kPays, DealPage::kMergedPays}};

void TellMergedPage(Account& me, int entry, DealPage::Id page) {
  Table list;
  for (const auto& [id, state] : DealsOf(me, page)) {
    list.Push(Table{{"CompCount", state.have}, {"Status", state.status}});
  }
  me.Send("c_act_combined_server_achieve_data"_n, {entry, list});
}

void TellMergedPacks(Account& me) {
  Table bought;
  for (const auto& [id, count] : OfToday<MergedPacks>(me).bought) {
    bought.Push(Table{{"Id", id}, {"Count", count}});
  }
  me.Send("c_act_combined_server_shop_data"_n, {+ActivityEntry::kPacks, bought});
}

void TellMovedMerged(Account& me, const GoalsMoved& /*event*/) {
  for (const auto& [entry, page] : kMergedPages) {
    if (!NewsOfDeals(me, page).empty()) TellMergedPage(me, entry, page);
  }
}

void s_act_combined_server_achieve_get_reward(Account& me, int ActId, int Index) {
  if (IsClosed(me, "福利")) return;
  const auto* const found =
      std::ranges::find(kMergedPages, ActId, &std::pair<int, DealPage::Id>::first);
  if (found == std::end(kMergedPages)) return me.Refuse();
  const std::optional<Rewards> rewards = TakeDeal(me, found->second, Index);
  if (!rewards) return;
  ShowRewards(me, *rewards);
  TellMergedPage(me, ActId, found->second);
}

void s_act_combined_server_buy(Account& me, int Id) {
  if (IsClosed(me, "福利")) return;
  if (!RunningActivity(me, Schedule::kMerged)) return me.Refuse("活动已结束");
  const std::vector<MergedGoods>& packs = NeededRow<MergedShop, 1>().goods;
  if (Id < 1 || std::cmp_greater(Id, packs.size())) return me.Refuse();
  const MergedGoods& pack = packs[Id - 1];
  if (OfToday<MergedPacks>(me).bought[Id] >= pack.BuyTimes) return me.Refuse(kSoldOut);
  if (!me.Pay(pack.Currency.Int(), pack.Price)) return;
  ++OfToday<MergedPacks>(me).bought[Id];
  GiveWon(me, pack.ItemList);
  ShowRewards(me, pack.ItemList);
  TellMergedPacks(me);
}

// ---- The race

struct MergedRaces {  // by the turn of their activity
  LASTS(MergedRaces, ends, over)

  std::map<int, double> ends;  // of those that are still to be paid for
  std::set<int> over;
  KeyedTimers timers;
};

const MergedRace& RaceRow() { return NeededRow<MergedRace, 1>(); }

std::vector<RankedPlayer> RacersOf(PracticeServer& server) {
  std::vector<RankedPlayer> all = RankedBy(server, "Fighting"_n);
  for (RankedPlayer& racer : all) racer.value *= MergedRace::kCounted;
  std::erase_if(all, [](const RankedPlayer& racer) { return racer.value < RaceRow().Least(); });
  return all;
}

void s_act_combined_server_toplist(Account& me, int Page) {
  if (Page < 1) return me.Refuse();
  TellRanked(me, "c_act_combined_server_toplist"_n, RacersOf(me.server), "Fighting"_n, 1, Page);
}

// Who has not been there on any of its days takes no part.
void PayRacers(PracticeServer& server, double end) {
  const int last = TimeMgr().GameDay(end), days = RaceRow().AwardTime.day;
  std::vector<RankedPlayer> all = RacersOf(server);
  std::erase_if(all, [&](const RankedPlayer& racer) {
    Account* const account = server.Find(racer.player["Uid"_n]);
    if (!account) return false;
    return std::ranges::none_of(account->State<Ledger>().loginDays,
                                [=](int day) { return day > last - days && day <= last; });
  });
  for (std::size_t place = 0; place < all.size(); ++place) {
    Account* const racer = server.Find(all[place].player["Uid"_n]);
    if (!racer) continue;
    const double power = all[place].value;
    const MergedRace::Tier* reached = nullptr;
    for (const MergedRace::Tier& tier : RaceRow().Tiers()) {
      if (tier.Fighting <= power) reached = &tier;
    }
    if (reached) {
      SendRewards(*racer, RaceRow().FightMailID, Value(reached->Fighting).ToText(),
                  reached->Rewards);
    }
    const std::vector<MergedRace::Tier>& places = RaceRow().Places();
    if (place < places.size()) {
      SendRewards(*racer, RaceRow().TopMailID, std::to_string(place + 1), places[place].Rewards);
    }
  }
}

void LookForRaceEnd(PracticeServer& server) {
  MergedRaces& races = server.State<MergedRaces>();
  std::vector<double> unpaid;
  std::erase_if(races.ends, [&](const auto& race) {
    const auto& [turn, end] = race;
    if (end > PracticeServer::Now()) return false;
    if (races.over.insert(turn).second) unpaid.push_back(end);
    return true;
  });
  for (const double end : unpaid) PayRacers(server, end);
}

void TellMerged(Account& me) {
  for (const auto& [entry, page] : kMergedPages) TellMergedPage(me, entry, page);
  TellMergedPacks(me);

  constexpr double kMinute = 60;
  MergedRaces& races = me.server.State<MergedRaces>();
  if (const ActivityRow* const activity = RunningActivity(me, Schedule::kMerged)) {
    const int turn = TurnNumber(me, *activity);
    const double begin = WindowOf(me, *activity).begin;
    if (!races.over.contains(turn)) {
      races.ends[turn] = ActivityRow::MomentOf(begin, RaceRow().AwardTime);
    }
  }
  LookForRaceEnd(me.server);
  if (races.timers.Has("End"_n)) return;
  races.timers.Create("End"_n, kMinute, true, [&server = me.server] { LookForRaceEnd(server); });
}

}  // namespace

void AnswerMergedServers(PracticeServer& server) {
  ANSWER(s_act_combined_server_achieve_get_reward);
  ANSWER(s_act_combined_server_buy);
  ANSWER(s_act_combined_server_toplist);
  server.Tells(TellMerged);
  server.On(TellMovedMerged);
}

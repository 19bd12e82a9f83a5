// The time exploration: draws for the best prize of an edition. The points that they bring last
// into the next one.

#include <algorithm>

#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/activity/signing.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

struct OriginDraws {
  LASTS(OriginDraws, points, gifts, freeDays, edition, end)

  double points = 0;
  std::set<int> gifts;     // that have been taken since the last of them
  std::set<int> freeDays;  // on which the free draw was made
  int edition = 0;         // in which that or another was made
  double end = 0;          // of that one, until what is ready has come by mail
};

struct OriginLog {  // for all accounts
  LASTS(OriginLog, best)

  struct Draw {
    LASTS(Draw, who, item, count)
    Account* who = nullptr;
    int item = 0;
    double count = 1;
  };
  std::vector<Draw> best;  // the last comes first
};

const OriginRow* EditionOf(Account& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kExploration);
  return activity ? OriginRow::kTable.Find(activity->ID) : nullptr;
}

// A card of who has joined comes as fragments.
Rewards WhatPrizeBrings(Account& me, const Rewards& prize) {
  Rewards all;
  for (const Reward& won : prize) std::ranges::copy(WhatComes(me, won), std::back_inserter(all));
  return all;
}

void TellOriginLog(Account& me) {
  Table list;
  for (const OriginLog::Draw& draw : me.server.State<OriginLog>().best) {
    list.Push(
        Table{{"Name", draw.who->role["Name"_n]}, {"ItemId", draw.item}, {"Num", draw.count}});
  }
  me.Send("c_lottery_fashion_best_list"_n, {list});
}

void TellOriginGifts(Account& me) {
  Table gifts;
  for (const int id : me.State<OriginDraws>().gifts) {
    gifts.Push(Table{{"Id", id}, {"Count", 1}});
  }
  me.Send("c_lottery_fashion_exchange"_n, {gifts});
}

double OriginPrice(Account& me, const OriginRow& row, int times) {
  if (times > 1) return row.CostFiveGold;
  return me.State<OriginDraws>().freeDays.contains(PracticeServer::Today()) ? row.CostGold : 0;
}

void TellOriginPrices(Account& me) {
  const OriginRow* const row = EditionOf(me);
  Table data;
  if (row) {
    data.Push(Table{{"Integral", me.State<OriginDraws>().points},
                    {"Times", OriginPrice(me, *row, 1)},
                    {"FreeTimes", OriginPrice(me, *row, OriginRow::kAtOnce)}});
  }
  me.Send("c_lottery_fashion_data"_n, {data});
}

void TellOrigin(Account& me) {
  TellOriginLog(me);
  TellOriginGifts(me);
  TellOriginPrices(me);
}

void KeepBest(Account& me, const Rewards& prize) {
  constexpr std::size_t kKept = 20;
  std::vector<OriginLog::Draw>& best = me.server.State<OriginLog>().best;
  best.insert(best.begin(), {&me, prize.front().item.Int(), prize.front().Amount});
  if (best.size() > kKept) best.pop_back();
  for (auto& [name, account] : me.server.Accounts()) {
    if (account.IsOnline()) TellOriginLog(account);
  }
}

void s_lottery_fashion(Account& me, int Times) {
  if (IsClosed(me, "时空探索")) return;
  const OriginRow* const row = EditionOf(me);
  if (!row) return me.Refuse("活动已结束");
  if (Times != 1 && Times != OriginRow::kAtOnce) return me.Refuse();
  const double price = OriginPrice(me, *row, Times);
  if (price > 0 && !me.Pay(ItemRow::kDiamonds, price)) return;

  const ActivityRow& activity = *RunningActivity(me, Schedule::kExploration);
  OriginDraws& draws = me.State<OriginDraws>();
  draws.edition = activity.ID;
  draws.end = WindowOf(me, activity).end;
  draws.points += Times * OriginRow::kPointsOfOne;
  if (price == 0) draws.freeDays.insert(PracticeServer::Today());
  Table prizes;
  for (int i = 0; i < Times; ++i) {
    const std::size_t place = row->At(host().time.Random(1, 100));
    const Rewards prize = GetRewardListByBonusId(row->Prizes[place].Rule.Key());
    for (const Reward& won : WhatPrizeBrings(me, prize)) {
      me.Give(won);
      prizes.Push(
          Table{{"ItemId", won.item.Int()}, {"Num", won.Amount}, {"Best", place == 0 ? 1 : 0}});
    }
    if (place == 0) KeepBest(me, prize);
  }
  TellOriginPrices(me);
  me.Send("c_lottery_fashion"_n, {draws.points, prizes});
}

// ---- Gifts for points

// With the last one all begin anew, so that it brings those that have been left, too.
Rewards TakeOriginGift(Account& me, const OriginRow& row, int id) {
  OriginDraws& draws = me.State<OriginDraws>();
  const int last = static_cast<int>(row.Gifts.size());
  Rewards gives;
  for (int each = id == last ? 1 : id; each <= id; ++each) {
    if (!draws.gifts.insert(each).second) continue;
    std::ranges::copy(WhatPrizeBrings(me, row.Gifts[each - 1].Gives()), std::back_inserter(gives));
  }
  if (id == last) {
    draws.gifts.clear();
    draws.points -= row.Gifts.back().Points;
  }
  return gives;
}

bool IsOriginGiftReady(Account& me, const OriginRow& row, int id) {
  const OriginDraws& draws = me.State<OriginDraws>();
  return draws.points >= row.Gifts[id - 1].Points && !draws.gifts.contains(id);
}

void s_lottery_fashion_exchange(Account& me, int Id) {
  if (IsClosed(me, "时空探索")) return;
  const OriginRow* const row = EditionOf(me);
  if (!row) return me.Refuse("活动已结束");
  if (Id < 1 || std::cmp_greater(Id, row->Gifts.size())) return me.Refuse();
  if (!IsOriginGiftReady(me, *row, Id)) return me.Refuse("探索积分不足");
  const Rewards gives = TakeOriginGift(me, *row, Id);
  GiveWon(me, gives);
  ShowRewards(me, gives);
  TellOriginPrices(me);
  TellOriginGifts(me);
}

// What the points of an edition have earned and nobody has taken.
void EndOrigin(Account& me, const LoginDayComes& /*event*/) {
  OriginDraws& draws = me.State<OriginDraws>();
  const OriginRow* const row = OriginRow::kTable.Find(draws.edition);
  if (!row || !draws.end || draws.end >= PracticeServer::Now()) return;
  draws.end = 0;
  Rewards owed;
  for (int id = static_cast<int>(row->Gifts.size()); id > 0; --id) {
    while (IsOriginGiftReady(me, *row, id)) {
      std::ranges::copy(TakeOriginGift(me, *row, id), std::back_inserter(owed));
    }
  }
  SendRewards(me, "OPEN_SERVER_REWARD"_n, "时空探索", owed);
}

}  // namespace

void AnswerOrigin(PracticeServer& server) {
  ANSWER(s_lottery_fashion);
  ANSWER(s_lottery_fashion_exchange);
  server.On(EndOrigin);
  server.Tells(TellOrigin);
}

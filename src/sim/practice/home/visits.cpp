// A friend who comes by finds something in the home town, which pays both.

#include <algorithm>

#include "base/row/neededRows.h"
#include "core/text.h"
#include "feature/home/homeRows.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/home/homeTown.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct HomeVisits {
  LASTS(HomeVisits, day, all)

  struct Visit {
    LASTS(Visit, host, event, isTaken)

    Account* host = nullptr;
    const VisitEventRow* event = nullptr;
    bool isTaken = false;
  };
  int day = 0;
  std::vector<Visit> all;
};

const VisitEventRow& DrawEvent() {
  const VisitEventRow* event = nullptr;
  int drawn = 0;
  for (const VisitEventRow& row : VisitEventRow::kTable) {
    if (!event) drawn = host().time.Random(1, row.Weight.second);
    if (drawn > 0) event = &row;
    drawn -= row.Weight.first;
  }
  return *event;
}

// Today's, or none with a refusal.
HomeVisits::Visit* VisitOf(Account& me, double Uid) {
  Account* const host = me.server.Find(Uid);
  if (IsClosed(me, "家园")) return nullptr;
  if (!host || !std::ranges::count(FriendsOf(me), host)) {
    me.Refuse("只能拜访好友的家园");
    return nullptr;
  }
  if (host->Get("Level"_n) < NeededRow<BuildingRow, BuildingRow::kAlchemy>().OpenLevel) {
    me.Refuse("这位好友还没有家园");
    return nullptr;
  }
  auto& all = OfToday<HomeVisits>(me).all;
  const auto visit = std::ranges::find(all, host, &HomeVisits::Visit::host);
  return visit != all.end() ? &*visit : &all.emplace_back(host, &DrawEvent());
}

bool CanTake(Account& me, const HomeVisits::Visit& visit) {
  const auto& all = OfToday<HomeVisits>(me).all;
  return !visit.isTaken && std::ranges::count(all, true, &HomeVisits::Visit::isTaken) <
                               HomeConstRow::kTable.At("拜访帮助次数控制"_n).IValue;
}

void TellVisit(Account& me, const HomeVisits::Visit& visit) {
  const int event = CanTake(me, visit) ? visit.event->id : 0;
  me.Send("c_visit_friend_home_town"_n,
          {visit.host->Uid(), visit.host->role["Name"_n], BuildingsOf(*visit.host), event});
}

void s_visit_friend_home_town(Account& me, double Uid) {
  const HomeVisits::Visit* const visit = VisitOf(me, Uid);
  if (visit) TellVisit(me, *visit);
}

void s_take_visit_event(Account& me, double Uid) {
  HomeVisits::Visit* const found = VisitOf(me, Uid);
  if (!found) return;
  if (!CanTake(me, *found)) return me.Refuse("今天已经帮过忙了");
  found->isTaken = true;
  const HomeVisits::Visit visit = *found;
  const VisitEventRow& event = *visit.event;
  GiveWon(me, {event.FriendReward});
  ShowRewards(me, {event.FriendReward});
  GiveWon(*visit.host, {event.MineReward});
  SendNews(*visit.host, text::Format("%s拜访了你的家园，你获得%s",
                                     {me.role["Name"_n], WordsFor({event.MineReward})}));
  TellVisit(me, visit);
}

}  // namespace

void AnswerVisits(PracticeServer& server) {
  ANSWER(s_visit_friend_home_town);
  ANSWER(s_take_visit_event);
}

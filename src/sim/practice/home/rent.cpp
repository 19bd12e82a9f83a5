#include "sim/practice/home/rent.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/home/homeRows.h"
#include "feature/home/missionRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/home/homeTown.h"
#include "sim/practice/home/missions.h"
#include "sim/practiceServer.h"

namespace {

struct Rentals {
  LASTS(Rentals, offers)

  struct Offer {
    LASTS(Offer, companion, since, earned)

    double BackFrom() {
      return ComesWithin(since) + HomeConstRow::kTable.At("最少回收时间"_n).IValue;
    }

    int companion = 0;
    double since = 0, earned = 0;
  };
  // None if he isn't for hire.
  Offer* Find(const Value& companion) {
    const auto offer = std::ranges::find(offers, companion.Int(), &Offer::companion);
    return offer == offers.end() ? nullptr : &*offer;
  }

  std::vector<Offer> offers;
};

Table RecordOf(Account& owner, Rentals::Offer& offer) {
  const Value companion = CompanionOf(owner, offer.companion);
  return {{"Uid", owner.Uid()},
          {"Id", offer.companion},
          {"Name", owner.role["Name"_n]},
          {"Level", companion["MLevel"_n]},
          {"RankLv", companion["RankLv"_n]},
          {"Star", companion["Star"_n]},
          {"HiredUntil", HiredUntil(owner, offer.companion)},
          {"BackFrom", offer.BackFrom()},
          {"Earned", offer.earned}};
}

void TellOwnOffers(Account& me) {
  Table list;
  for (Rentals::Offer& offer : me.State<Rentals>().offers) list.Push(RecordOf(me, offer));
  me.Send("c_my_rent_list"_n, {list});
}

void TellEverybody(Account& owner) {
  for (Account* const each : FriendsOf(owner)) TellForHire(*each);
  TellOwnOffers(owner);
}

void s_mercenary_rent_out(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion || !HomeBuildingLevel(me, BuildingRow::kBountyHunter)) return me.Refuse();
  if (companion["Fight"_n] == 1) return me.Refuse("伙伴正在出战阵容中");
  if (IsAway(me, Id)) return me.Refuse(AwayBarrier(me, Id));
  me.State<Rentals>().offers.push_back({Id.Int(), PracticeServer::Now()});
  TellEverybody(me);
}

// A client that has missed the answer may ask for somebody who is back already.
void s_mercenary_rent_back(Account& me, const Value& Id) {
  Rentals& rentals = me.State<Rentals>();
  if (Rentals::Offer* const offer = rentals.Find(Id)) {
    if (HiredUntil(me, Id) > 0) return me.Refuse("伙伴正在为好友执行任务");
    const double left = offer->BackFrom() - PracticeServer::Now();
    if (left > 0) return me.Refuse(text::Format("%d分钟后才能召回", {std::ceil(left / 60)}));
    rentals.offers.erase(rentals.offers.begin() + (offer - rentals.offers.data()));
  }
  TellEverybody(me);
}

}  // namespace

bool IsForHire(Account& owner, const Value& companion) {
  return owner.State<Rentals>().Find(companion);
}

Value ForHire(Account& me, const Value& owner, const Value& companion) {
  for (Account* const each : FriendsOf(me)) {
    if (each->Uid() != owner) continue;
    const bool isFree = IsForHire(*each, companion) && !HiredUntil(*each, companion);
    return isFree ? CompanionOf(*each, companion) : Value();
  }
  return {};
}

void TellForHire(Account& me) {
  constexpr std::size_t kMost = 200;
  if (!me.IsOnline()) return;
  Table list;
  for (Account* const each : FriendsOf(me)) {
    for (Rentals::Offer& offer : each->State<Rentals>().offers) {
      if (list.Count() < kMost) list.Push(RecordOf(*each, offer));
    }
  }
  me.Send("c_mercneary_mission_rent_list"_n, {list});
}

void PayOwner(Account& me, Account& owner, int companion) {
  Rentals::Offer& offer = *owner.State<Rentals>().Find(companion);
  const double pay = RentRow::PayOf(companion, CompanionOf(owner, companion)["MLevel"_n].Int());
  offer.earned += pay;
  owner.Give(ItemRow::kMoney, pay);
  SendNews(owner, text::Format("%s雇佣了你的%s，你获得%d金币",
                               {me.role["Name"_n], NameOfCompanion(companion), pay}));
  TellEverybody(owner);
}

void AnswerRent(PracticeServer& server) {
  ANSWER(s_mercenary_rent_out);
  ANSWER(s_mercenary_rent_back);
  server.OnLogin(TellOwnOffers);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellOwnOffers(me); });
}

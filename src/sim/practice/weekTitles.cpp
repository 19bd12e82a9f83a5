// The titles that the end of each week brings: for the hardest key and the most damage in the time
// realm, and for the strongest of each companion.

#include <algorithm>

#include "combat/fighter/stageBoost.h"
#include "record/honorRow.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/stages.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

struct RealmFeats {
  LASTS(RealmFeats, week, key, damage)

  int week = 0;
  int key = 0;
  double damage = 0;  // the most in one win
};

struct CrownedWeek {
  LASTS(CrownedWeek, week)
  int week = 0;  // the last in which somebody has played
};

void NoteRealmWin(Account& me, const StageWon& /*won*/) {
  const SharedStage* const shared = me.Shared();
  if (!shared || !shared->errand.key) return;
  RealmFeats& feats = OfThisWeek<RealmFeats>(me);
  feats.key = std::max(feats.key, shared->errand.key->id);
  feats.damage = std::max(feats.damage, shared->DealtBy(ToObjUid(me.Uid())));
}

RealmFeats FeatsOf(Account& who, int week) {
  OfThisWeek<RealmFeats>(who);
  const auto& [now, former] = who.State<WeekPages<RealmFeats>>();
  return now.week == week ? now : former.week == week ? former : RealmFeats();
}

// Whoever has something to show, by that.
template <class ValueOf>
void Crown(PracticeServer& server, const HonorRankRow& ranking, ValueOf valueOf) {
  std::vector<std::pair<double, Account*>> ranked;
  for (auto& [name, account] : server.Accounts()) {
    const double value = account.IsPlayed() ? valueOf(account) : 0;
    if (value > 0) ranked.emplace_back(value, &account);
  }
  std::ranges::stable_sort(ranked, std::greater(), &std::pair<double, Account*>::first);
  for (std::size_t i = 0; i < std::min(ranked.size(), ranking.places.size()); ++i) {
    GrantTitles(*ranked[i].second, {ranking.places[i].Int()});
  }
}

// Again, if it has begun by a wrong clock before.
void BeginWeek(PracticeServer& server) {
  const int thisWeek = PracticeServer::ThisWeek();
  const int last = std::exchange(server.State<CrownedWeek>().week, thisWeek);
  if (last == 0 || last >= thisWeek) return;
  Crown(server, HonorRankRow::kTable.At("SECRETSTAGE"_n),
        [last](Account& who) { return FeatsOf(who, last).key; });
  Crown(server, HonorRankRow::kTable.At("SECRETSTAGEDPS"_n),
        [last](Account& who) { return FeatsOf(who, last).damage; });
  for (const HonorRankRow& ranking : HonorRankRow::kTable) {
    const Value companion = ranking.Companion();
    if (!companion) continue;
    Crown(server, ranking,
          [companion](Account& who) { return CompanionOf(who, companion)["Fighting"_n].Number(); });
  }
}

}  // namespace

void AnswerWeekTitles(PracticeServer& server) {
  for (const Name ranking : {"SECRETSTAGE"_n, "SECRETSTAGEDPS"_n}) {
    OfferTitles(server, ranking, [](PracticeServer&) { return true; });
  }
  server.On(NoteRealmWin);
  server.OnLogin([](Account& me) { BeginWeek(me.server); });
  server.On<DayBegan>([](Account& me, const DayBegan&) { BeginWeek(me.server); });
}

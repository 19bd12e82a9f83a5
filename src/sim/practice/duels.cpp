// The battlefield's search for an opponent, and the way into the ring.

#include <algorithm>
#include <cmath>

#include "base/keyedTimers.h"
#include "base/row/neededRows.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/battlefieldRow.h"
#include "record/sheetRows.h"
#include "sim/practice/battlefield.h"
#include "sim/practice/clock.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/home/missions.h"
#include "sim/practiceServer.h"

namespace {

struct DuelTeam {
  LASTS(DuelTeam, companions)
  std::vector<int> companions;
};

struct DuelSearch {
  struct Seeker {
    Account* player;
    double since;
    double score;
  };
  std::vector<Seeker> seekers;
  KeyedTimers timers;
};

// Everybody may send the ones that all have.
bool MaySend(Account& me, int companion) {
  return PeakAttrRow::kTable.Find(companion) &&
         ((CompanionOf(me, companion) && !IsAway(me, companion)) ||
          std::ranges::count(DuelRules::kTable->DefaultMercenaryList, companion));
}

bool IsTeam(Account& me, const std::vector<int>& companions) {
  const auto isSound = [&](int id) {
    return MaySend(me, id) && std::ranges::count(companions, id) == 1;
  };
  return companions.size() == DuelRules::kTeam && std::ranges::all_of(companions, isSound);
}

void StopSearch(Account& me) {
  DuelSearch& search = me.server.State<DuelSearch>();
  if (std::erase_if(search.seekers, [&](const auto& seeker) { return seeker.player == &me; })) {
    me.Send("c_battlefield_stop_match"_n);
  }
  if (search.seekers.empty()) search.timers.ClearAll();
}

void BeginDuel(Account& one, Account& other) {
  constexpr int kBattlefield = 111;
  const StageRow& row = NeededRow<StageRow, kBattlefield>();
  const auto stage = one.server.OpenStageOf<DuelStage>(row);
  for (const auto& [me, opponent] : {std::pair(&one, &other), std::pair(&other, &one)}) {
    stage->Expect(me->role, TeamForDuels(*me), DuelRankOf(*me),
                  DuelTierRow::For(DuelScoreOf(*me)).id);
    const auto* const first = MercenarySheetRow::kTable.Find(TeamForDuels(*opponent).front());
    me->Send("c_battlefield_matched"_n, {opponent->Uid(), opponent->role["Name"_n],
                                         DuelRankOf(*opponent), first->fields["ShapeId"_n]});
  }
  stage->onOver = [&server = one.server, &row](const DuelStage::Side& a, const DuelStage::Side& b) {
    SettleDuel(*server.Find(a.role["Uid"_n]), row, a, b);
    SettleDuel(*server.Find(b.role["Uid"_n]), row, b, a);
  };
  one.JoinStage(row, stage);
  other.JoinStage(row, stage);
}

// Those whose scores are nearest fight first.
void MatchSeekers(PracticeServer& server) {
  std::vector<DuelSearch::Seeker>& seekers = server.State<DuelSearch>().seekers;
  std::ranges::sort(seekers, {}, &DuelSearch::Seeker::score);
  while (seekers.size() > 1) {
    std::size_t best = 1;
    const auto gap = [&](std::size_t i) { return seekers[i].score - seekers[i - 1].score; };
    for (std::size_t i = 2; i < seekers.size(); ++i) {
      if (gap(i) < gap(best)) best = i;
    }
    Account &one = *seekers[best - 1].player, &other = *seekers[best].player;
    StopSearch(one);
    StopSearch(other);
    BeginDuel(one, other);
  }
  const double longest = DuelRules::kTable->MaxMatchTime;
  if (seekers.empty() || PracticeServer::Now() < ComesWithin(seekers[0].since) + longest) return;
  Account& alone = *seekers[0].player;
  StopSearch(alone);
  alone.Refuse("现在没有人在等对手。再打开一个窗口，就能和另一个账号决斗");
}

void s_battlefield_stmatch(Account& me, const std::vector<int>& ChooseMercenaryList) {
  if (!me.IsInCity() || !IsTeam(me, ChooseMercenaryList)) return me.Refuse();
  me.State<DuelTeam>().companions = ChooseMercenaryList;
  me.Send("c_battlefield_stmatch"_n);
  DuelSearch& search = me.server.State<DuelSearch>();
  if (std::ranges::count(search.seekers, &me, &DuelSearch::Seeker::player)) return;
  search.seekers.push_back({&me, PracticeServer::Now(), DuelScoreOf(me)});
  if (search.timers.Has("Match"_n)) return;
  search.timers.Create("Match"_n, DuelRules::kTable->CheckMatchTime, true,
                       [&server = me.server] { MatchSeekers(server); });
}

void s_battlefield_stop_match(Account& me) { StopSearch(me); }

}  // namespace

// His line-up at first, filled up with those whom all have.
std::vector<int> TeamForDuels(Account& me) {
  const std::vector<int>& chosen = me.State<DuelTeam>().companions;
  if (IsTeam(me, chosen)) return chosen;
  std::vector<int> team;
  const auto add = [&](int id) {
    const bool isNew = std::ranges::count(team, id) == 0;
    if (isNew && team.size() < DuelRules::kTeam && MaySend(me, id)) team.push_back(id);
  };
  add(me.role["UseMid"_n].Int());
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] == 1) add(companion["Id"_n].Int());
  }
  for (const int id : DuelRules::kTable->DefaultMercenaryList) add(id);
  return team;
}

void AnswerDuels(PracticeServer& server) {
  ANSWER(s_battlefield_stmatch);
  ANSWER(s_battlefield_stop_match);
  server.On<LinkLost>([](Account& me, const LinkLost&) { StopSearch(me); });
  // Its client may still wait for what it has looked for before it lost the link.
  server.OnLogin([](Account& me) { me.Send("c_battlefield_stop_match"_n); });
  server.On<SceneEntered>([](Account& me, const SceneEntered&) {
    if (!me.IsInCity()) StopSearch(me);
  });
}

#include "sim/practice/activity/goals.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/measures.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"

std::pair<int, double> StateOf(Caller& me, const std::string& what, int id, double have,
                               double need, StatusNumbers numbers) {
  std::set<int>& reached = me.State<Ledger>().reached[what];
  if (Taken(me, what).contains(id)) {
    reached.erase(id);
    return {numbers.taken, have};
  }
  if (have >= need) reached.insert(id);
  if (!reached.contains(id)) return {kOpenGoal, have};
  return {numbers.ready, std::max(have, need)};
}

bool IsReached(const Goals& goals, int id) {
  const auto found = goals.find(id);
  return found != goals.end() && found->second.first != kOpenGoal;
}

Goals NewsOf(Goals& known, const Goals& now) {
  Goals news;
  for (const auto& [id, state] : now) {
    const auto found = known.find(id);
    if (found == known.end() || found->second != state) news[id] = state;
  }
  known = now;
  return news;
}

std::string OfEdition(const std::string& what, int edition) {
  return edition > 1 ? what + " " + std::to_string(edition) : what;
}

void TakeUnasked(Caller& me, const std::string& what, int id, const Rewards& rewards,
                 Rewards& owed) {
  if (Taken(me, what).insert(id).second) owed.insert(owed.end(), rewards.begin(), rewards.end());
}

namespace {

void TellMoved(Caller& me) { me.server.Raise(me, GoalsMoved{}); }

void CountClears(Caller& me, const StageRow& stage, int times) {
  me.State<Ledger>().clears[stage.type] += times;
  TellMoved(me);
}

}  // namespace

void AnswerGoals(PracticeServer& server) {
  CheckMeasures();
  server.On<StageWon>([](Caller& me, const StageWon& won) { CountClears(me, won.stage, 1); });
  server.On<StageSwept>(
      [](Caller& me, const StageSwept& swept) { CountClears(me, swept.stage, swept.times); });
  server.On<DeedDone>([](Caller& me, const DeedDone& deed) {
    me.State<Ledger>().deeds[std::string(deed.what)] += deed.count;
    TellMoved(me);
  });
  server.On<DuelOver>([](Caller& me, const DuelOver& duel) {
    const bool isLost = duel.stage.type == STAGE_ARENA_TYPE && !duel.isWon;
    if (isLost) ++me.State<Ledger>().deeds["竞技场落败"];
    TellMoved(me);
  });
  server.On<LevelRose>([](Caller& me, const LevelRose&) { TellMoved(me); });
  server.On<QuestDone>([](Caller& me, const QuestDone&) { TellMoved(me); });
  server.On<CompanionGrew>([](Caller& me, const CompanionGrew&) { TellMoved(me); });
  server.On<GuildJoined>([](Caller& me, const GuildJoined&) { TellMoved(me); });
  server.On<DayBegan>([](Caller& me, const DayBegan&) { TellMoved(me); });
}

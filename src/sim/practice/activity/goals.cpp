#include "sim/practice/activity/goals.h"

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/ledger.h"
#include "sim/practice/measures.h"
#include "sim/practice/quests.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

void TellMoved(Account& me) { me.server.Raise(me, GoalsMoved{}); }

void CountClears(Account& me, const StageRow& stage, int times) {
  me.State<Ledger>().clears[stage.type] += times;
  TellMoved(me);
}

}  // namespace

void AnswerGoals(PracticeServer& server) {
  CheckMeasures();
  server.On<StageWon>([](Account& me, const StageWon& won) { CountClears(me, won.stage, 1); });
  server.On<StageSwept>(
      [](Account& me, const StageSwept& swept) { CountClears(me, swept.stage, swept.times); });
  server.On<DeedDone>([](Account& me, const DeedDone& deed) {
    me.State<Ledger>().deeds[std::string(deed.what)] += deed.count;
    TellMoved(me);
  });
  server.On<DuelOver>([](Account& me, const DuelOver& duel) {
    const bool isLost = duel.stage.type == STAGE_ARENA_TYPE && !duel.isWon;
    if (isLost) ++me.State<Ledger>().deeds["竞技场落败"];
    TellMoved(me);
  });
  server.On<LevelRose>([](Account& me, const LevelRose&) { TellMoved(me); });
  server.On<QuestDone>([](Account& me, const QuestDone&) { TellMoved(me); });
  server.On<CompanionGrew>([](Account& me, const CompanionGrew&) { TellMoved(me); });
  server.On<GuildJoined>([](Account& me, const GuildJoined&) { TellMoved(me); });
  server.On<DayBegan>([](Account& me, const DayBegan&) { TellMoved(me); });
}

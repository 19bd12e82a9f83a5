// Adventures: after a quest somebody may need help. Whoever comes in time gets fragments of that
// companion, and more for the first of a day.

#include "sim/practice/play/adventures.h"

#include <algorithm>
#include <map>

#include "combat/battle/stage/stageRow.h"
#include "feature/growth/companionRows.h"
#include "feature/play/adventures.h"
#include "feature/quest/questRow.h"
#include "record/sheetRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/sharedStage.h"

namespace {

struct Adventures {
  LASTS(Adventures, open, last)
  std::map<int, double> open;  // by the companion: until when
  double last = 0;             // when it has helped
};
struct AdventuresToday {
  LASTS(AdventuresToday, day, wins)
  int day = 0;
  int wins = 0;
};

int DoublesLeft(Account& me) {
  return std::max(AdventureRules::kTable->Doubles - OfToday<AdventuresToday>(me).wins, 0);
}

Adventures& AdventuresOf(Account& me) {
  Adventures& adventures = me.State<Adventures>();
  ComesWithin(adventures.last);
  for (auto& [companion, end] : adventures.open) {
    ComesWithin(end, AdventureRules::kTable->Seconds);
  }
  return adventures;
}

void TellAdventures(Account& me) {
  Adventures& adventures = AdventuresOf(me);
  std::erase_if(adventures.open,
                [](const auto& entry) { return entry.second <= PracticeServer::Now(); });
  Table list;
  for (const auto& [companion, end] : adventures.open) {
    const StageRow* const stage = StageOfAdventure(me, companion);
    if (stage) list.Push(Table{{"Index", companion}, {"StageId", stage->id}, {"EndTime", end}});
  }
  me.Send("c_adventure_stage_info"_n, {DoublesLeft(me), adventures.last});
  me.Send("c_adventure_stage_list"_n, {list});
}

int AnyCompanion() {
  std::vector<int> companions;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    if (ItemRow::Find(FragmentOf(row.id))) companions.push_back(row.id);
  }
  return companions[host().time.Random(1, static_cast<int>(companions.size())) - 1];
}

// One at a time.
void MeetSomebody(Account& me, const QuestDone& quest) {
  const AdventureRules& rules = *AdventureRules::kTable;
  Adventures& adventures = AdventuresOf(me);
  const double now = PracticeServer::Now();
  const bool isBusy =
      std::ranges::any_of(adventures.open, [now](const auto& entry) { return entry.second > now; });
  if (isBusy || now < adventures.last + rules.Seconds || !rules.StageAt(me.role["Level"_n].Int()) ||
      !std::ranges::count(rules.Quests, QuestRow::kTable.At(quest.id).TaskType) ||
      host().time.Random(1, 100) > rules.Percent) {
    return;
  }
  adventures.open = {{AnyCompanion(), now + rules.Seconds}};
  TellAdventures(me);
}

void ThankHelper(Account& me, const StageWon& /*won*/) {
  const SharedStage* const shared = me.Shared();
  const int companion = shared ? shared->errand.adventure : 0;
  if (!companion) return;
  PayWinner(me, {ThanksOf(companion)}, DoublesLeft(me) > 0);
  ++OfToday<AdventuresToday>(me).wins;
  Adventures& adventures = me.State<Adventures>();
  adventures.last = PracticeServer::Now();
  if (shared->errand.leader == me.Uid() && adventures.open.erase(companion)) {
    me.Send("c_adventure_stage_del"_n, {companion});
  }
  TellAdventures(me);
}

}  // namespace

const StageRow* StageOfAdventure(Account& me, int index) {
  const std::map<int, double>& open = me.State<Adventures>().open;
  const auto found = open.find(index);
  if (found == open.end() || found->second <= PracticeServer::Now()) return nullptr;
  return AdventureRules::kTable->StageAt(me.role["Level"_n].Int());
}

void AnswerAdventures(PracticeServer& server) {
  server.Tells(TellAdventures);
  server.On(MeetSomebody);
  server.On(ThankHelper);
}

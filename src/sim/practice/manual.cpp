// How far each entry of the function manual is.

#include "feature/manual.h"

#include <map>
#include <set>

#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct Manual {
  LASTS(Manual, wins, isDone)

  std::map<int, int> wins;  // by entry, since it has opened
  std::set<int> isDone;
};

clsManualMgr::Status StatusOf(Account& me, const ManualRow& row) {
  Manual& manual = me.State<Manual>();
  if (manual.isDone.contains(row.ID)) return clsManualMgr::FINISH;
  if (!IsFeatureOpen(me, row.FuncId)) return clsManualMgr::BNOTOPEN;
  return manual.wins[row.ID] < row.Wins ? clsManualMgr::BOPEN : clsManualMgr::CANFINISH;
}

Table Describe(Account& me, const ManualRow& row) {
  return Table{{"Status", +StatusOf(me, row)},
               {"Targets", Table::List({me.State<Manual>().wins[row.ID]})}};
}

void TellEntry(Account& me, const ManualRow& row) {
  me.Send("c_funcmanual_chgstatus"_n, {row.ID, Describe(me, row)});
}

void TellManual(Account& me) {
  Table entries;
  for (const ManualRow& row : ManualRow::kTable) entries.Push(Describe(me, row));
  me.Send("c_funcmanual_open"_n, {entries});
}

void CountWins(Account& me, int wins) {
  for (const ManualRow& row : ManualRow::kTable) {
    if (StatusOf(me, row) != clsManualMgr::BOPEN) continue;
    me.State<Manual>().wins[row.ID] += wins;
    TellEntry(me, row);
  }
}

void OpenEntry(Account& me, const FeatureOpened& feature) {
  for (const ManualRow& row : ManualRow::kTable) {
    if (row.FuncId == feature.id) TellEntry(me, row);
  }
}

void s_funcmanual_getreward(Account& me, int ManualId) {
  const ManualRow* const row = ManualRow::kTable.Find(ManualId);
  if (!row || StatusOf(me, *row) != clsManualMgr::CANFINISH) return me.Refuse();
  me.State<Manual>().isDone.insert(ManualId);
  GiveWon(me, row->GetRewards());
  me.Send("c_funcmanual_getreward"_n, {ManualId, 1});
  TellEntry(me, *row);
}

}  // namespace

void AnswerManual(PracticeServer& server) {
  ANSWER(s_funcmanual_getreward);
  server.OnLogin(TellManual);
  server.On<StageWon>([](Account& me, const StageWon&) { CountWins(me, 1); });
  server.On<StageSwept>([](Account& me, const StageSwept& swept) { CountWins(me, swept.times); });
  server.On(OpenEntry);
}

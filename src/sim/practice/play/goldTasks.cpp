// The board of paid tasks: six notices a day, of which three are paid.

#include "feature/play/goldTasks.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/mail.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct GoldTask {
  LASTS(GoldTask, row, done, isPaid)

  int Status() const {
    if (isPaid) return GoldTaskRow::kPaid;
    return done >= row->Cond.front().Count ? GoldTaskRow::kMet : GoldTaskRow::kOpen;
  }
  Table Info() const { return Table{{"id", row->id}, {"Status", Status()}, {"Count", done}}; }

  const GoldTaskRow* row;
  int done = 0;
  bool isPaid = false;
};

struct GoldBoard {
  LASTS(GoldBoard, day, next, changes, tasks)

  int Prizes() const {
    return static_cast<int>(std::ranges::count(tasks, true, &GoldTask::isPaid));
  }

  int day = 0;
  int next = 0;  // place in the table, from which further ones are taken
  int changes = 0;
  std::vector<GoldTask> tasks;
};

bool MayBePosted(Account& me, const GoldTaskRow& row) {
  const StageRow* const stage = StageRow::kTable.Find(row.Cond.front().Id);
  return row.MinLV <= me.Get("Level"_n) && (!stage || IsOpen(me, *stage));
}

// In their order, so that all come, and none that was there a moment ago.
void PostGoldTasks(Account& me, GoldBoard& board) {
  constexpr std::size_t kPosted = 6;
  std::vector<const GoldTaskRow*> rows;
  for (const GoldTaskRow& row : GoldTaskRow::kTable) rows.push_back(&row);
  for (std::size_t looked = 0; looked < rows.size() && board.tasks.size() < kPosted; ++looked) {
    const GoldTaskRow* const row = rows[board.next++ % rows.size()];
    const bool isPosted = std::ranges::count(board.tasks, row, &GoldTask::row) > 0;
    if (!isPosted && MayBePosted(me, *row)) board.tasks.push_back({.row = row});
  }
}

// What the last one owes comes by mail.
GoldBoard& GoldBoardOf(Account& me) {
  constexpr int kStep = 5;  // so that the next days begin elsewhere
  GoldBoard& board = me.State<GoldBoard>();
  if (board.day == PracticeServer::Today()) return board;
  int prizes = board.Prizes();
  Rewards owed;
  for (GoldTask& task : board.tasks) {
    if (task.Status() != GoldTaskRow::kMet || ++prizes > GoldTaskRow::kPrizes) continue;
    task.isPaid = true;
    std::ranges::copy(task.row->GetRewards(), std::back_inserter(owed));
  }
  OfToday<GoldBoard>(me);
  if (board.tasks.empty()) {
    board.next = board.day * kStep;
    PostGoldTasks(me, board);
  }
  SendRewards(me, "DAY_REWARD"_n, "悬赏任务", owed);
  return board;
}

void TellGoldBoard(Account& me) {
  if (!IsFeatureOpen(me, "悬赏任务")) return;
  const GoldBoard& board = GoldBoardOf(me);
  Table list;
  for (const GoldTask& task : board.tasks) list.Push(task.Info());
  me.Send("c_goldtask_finishtime"_n, {board.Prizes()});
  me.Send("c_goldtask_refreshtime"_n, {board.changes});
  me.Send("c_goldtask_list"_n, {list});
}

void s_goldtask_refresh(Account& me) {
  if (IsClosed(me, "悬赏任务")) return;
  GoldBoard& board = GoldBoardOf(me);
  const auto isNew = [](const GoldTask& task) { return task.done == 0; };
  if (std::ranges::none_of(board.tasks, isNew)) return me.Refuse();
  const bool isFree = board.changes < GoldTaskRow::kFreeChanges;
  if (!isFree && !me.Pay(ItemRow::kDiamonds, GoldTaskRow::kPrice)) return;
  ++board.changes;
  std::erase_if(board.tasks, isNew);
  PostGoldTasks(me, board);
  TellGoldBoard(me);
}

void s_goldtask_reward(Account& me, int Id) {
  if (IsClosed(me, "悬赏任务")) return;
  GoldBoard& board = GoldBoardOf(me);
  const auto task =
      std::ranges::find(board.tasks, Id, [](const GoldTask& each) { return each.row->id; });
  const bool isDue = task != board.tasks.end() && task->Status() == GoldTaskRow::kMet;
  if (!isDue || board.Prizes() >= GoldTaskRow::kPrizes) return me.Refuse();
  task->isPaid = true;
  const GoldTask paid = *task;
  GiveWon(me, paid.row->GetRewards());
  ShowRewards(me, paid.row->GetRewards());
  me.Send("c_goldtask_finishtime"_n, {board.Prizes()});
  me.Send("c_goldtask_update"_n, {paid.Info()});
}

void CountForGoldTasks(Account& me, const DeedDone& deed) {
  if (!IsFeatureOpen(me, "悬赏任务")) return;
  for (GoldTask& task : GoldBoardOf(me).tasks) {
    const QuestRow::Target& target = task.row->Cond.front();
    if (task.Status() != GoldTaskRow::kOpen || !IsMetBy(target, deed.what, deed.id)) continue;
    task.done = std::min(task.done + deed.count, target.Count);
    me.Send("c_goldtask_update"_n, {task.Info()});
  }
}

}  // namespace

void AnswerGoldTasks(PracticeServer& server) {
  ANSWER(s_goldtask_refresh);
  ANSWER(s_goldtask_reward);
  server.On(CountForGoldTasks);
  server.Tells(TellGoldBoard);
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { TellGoldBoard(me); });
}

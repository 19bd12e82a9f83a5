// The board of paid tasks: of the day's notices the player chooses three.

#include "feature/play/goldTasks.h"

#include "base/client.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/quest/taskMgr.h"
#include "feature/quest/taskViews.h"
#include "screen/view/uiMgr.h"

const RowTable<GoldTaskRow> GoldTaskRow::kTable("setting/goldtask_cfg");

namespace {

class GoldTasks : public Module {
 public:
  GoldTasks();
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> List() const;
  Goal GoalFor(const GoldTaskRow& row) const;
  Goal OtherNotices() const;

  struct {
    GoalStates tasks{GoldTaskRow::kMet, GoldTaskRow::kPaid};
    int prizes = 0, changes = 0;  // of today
  } told;
};

GoldTasks::GoldTasks() {
  for_maker().Install("c_goldtask_list", [this](const Table& taskList) {
    told.tasks.Clear();
    told.tasks.Keep(taskList, "id"_n, "Status"_n, "Count"_n);
  });
  for_maker().Install("c_goldtask_update", [this](const Value& goldInfo) {
    told.tasks.Set(goldInfo["id"_n].Int(), goldInfo["Status"_n].Int(),
                   goldInfo["Count"_n].Number());
  });
  KEEP(c_goldtask_finishtime, told.prizes);
  KEEP(c_goldtask_refreshtime, told.changes);
  RedDotMgr().Answer(1301, [this] { return HasReward(List()); });
  OfferGoals(
      "RewardTaskView"_n, "悬赏任务",
      {"c_goldtask_list", "c_goldtask_update", "c_goldtask_finishtime", "c_goldtask_refreshtime"},
      [this] {
        return std::vector<GoalPage>{{"悬赏", [this] { return List(); }}};
      });
}

// Those that are done stand before those that are to be.
std::vector<Goal> GoldTasks::List() const {
  std::vector<Goal> changes, met, others;
  for (const GoldTaskRow& row : GoldTaskRow::kTable) {
    if (!told.tasks.Has(row.id)) continue;
    const GoalStates::Entry known = told.tasks.Get(row.id);
    (known.state == Goal::kReady ? met : others).push_back(GoalFor(row));
    const bool isNew = known.state == Goal::kOpen && known.count == 0;
    if (isNew && changes.empty() && told.prizes < GoldTaskRow::kPrizes) {
      changes.push_back(OtherNotices());
    }
  }
  for (const std::vector<Goal>* const part : {&met, &others}) {
    changes.insert(changes.end(), part->begin(), part->end());
  }
  return changes;
}

Goal GoldTasks::OtherNotices() const {
  const bool isFree = told.changes < GoldTaskRow::kFreeChanges;
  return {.text = "换一批",
          .state = Goal::kReady,
          .claim = Claims("s_goldtask_refresh", {}, "c_goldtask_list"),
          .action = "更换",
          .price = isFree ? Reward() : Reward(ItemRow::kDiamonds, GoldTaskRow::kPrice),
          .pays = isFree ? "" : "换一批任务",
          .isQuiet = true,
          .note = isFree ? "首次免费，保留已开始的" : "保留已开始的"};
}

Goal GoldTasks::GoalFor(const GoldTaskRow& row) const {
  const GoalStates::Entry known = told.tasks.Get(row.id);
  const QuestRow::Target& target = row.Cond.front();
  clsTaskData task;
  task.Type = TASK_TYPE_DAILY;
  task.Status = TASK_STATUS_HAS;
  task.Cond = {{target.Type, target.Id, static_cast<int>(known.count)}};
  task.Cfg = &row;
  Goal goal{.text = row.name, .rewards = row.GetRewards(), .state = known.state};
  if (known.state == Goal::kTaken) return goal;
  goal.note = GoalOf(task);
  if (told.prizes == GoldTaskRow::kPrizes) {
    goal.state = Goal::kOpen;
    goal.note = text::Format("今日已领%d次", {told.prizes});
  } else if (known.state == Goal::kReady) {
    goal.claim = Claims("s_goldtask_reward", {row.id}, "c_goldtask_update");
  } else {
    goal.state = Goal::kReady;  // to be done, for which the same button leads there
    goal.isQuiet = true;
    goal.action = "前往";
    goal.claim = [task] {
      uiMgr().Release("RewardTaskView"_n);
      TaskMgr().TaskGuide(&task);
    };
  }
  return goal;
}

}  // namespace

void AddGoldTasks(Client& client) { client.Add<GoldTasks>(); }

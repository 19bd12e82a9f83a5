#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "feature/activity/christmas.h"
#include "feature/quest/questRow.h"
#include "world/overhead/services.h"

// A quest of the hero, as the server has told it.
struct clsTaskData {
  clsTaskData() = default;
  explicit clsTaskData(const Value& info);
  bool Asks(std::string_view type) const { return !Cond.empty() && Cond[0].Type == type; }

  struct Progress {
    std::string Type;
    int Id = 0;
    int CompCount = 0;
  };

  int Id = 0;
  int Type = 0;
  int Status = 0;
  int LoopTimes = 0;  // of a loop quest: its step in the ring, from 1
  std::vector<Progress> Cond;
  const QuestRow* Cfg = nullptr;
};

// The hero's quests: the main chain, the ring of loop quests that are handed out one by one, and
// the daily ones. "TASK_INFO_UPDATE" on EventMgr() tells of each change.
class clsTaskMgr : public NpcQuestService {
 public:
  clsTaskMgr();

  // ---- The main chain. Its current quest has status 0 when the server offers no further one.

  int GetCurMainTaskId() const { return told.m_CurMainTaskId; }
  int GetCurMainTaskStatus() const { return told.m_CurMainTaskStatus; }
  const clsTaskData* GetMainTaskData() const;          // or none
  bool JudgeTaskStatus(int TaskId, int Status) const;  // it is the current one, in that status
  bool IsCurTask(int TaskId) const;                    // the current one, and accepted
  bool IsDoneTask(int TaskId) const;                   // it lies before the current one
  bool IsAccedTask(int TaskId) const { return IsCurTask(TaskId) || IsDoneTask(TaskId); }

  // ---- Any quest

  using Tasks = std::map<int, clsTaskData>;  // by id
  const Tasks& GetTaskDataByType(int TaskType) const;
  const clsTaskData* GetTaskDataByTaskId(int TaskId) const;  // or none
  bool CheckAllTaskStatus(int TaskId, int Status) const;

  // What is to be done next: the first target that is not met, or else the last one. The server
  // may have chosen another NPC, stage or item for it than the table.
  struct Target : QuestRow::Target {
    int CompCount = 0;
  };
  std::optional<Target> GetCurCondInfo(const clsTaskData& TaskData) const;

  Rewards GetCurLoopRewardList() const;  // of the ring's present step

  Mark GetMark(int NpcId) const override;
  void UpdateFete(int NpcId, const Ref<Node>& panel) override { ShowFestiveMark(NpcId, panel); }
  void AddItemIcon(const Ref<Node>& parent, int ItemId, double scale) override;

  // ---- The day's liveness, which daily quests raise, and its chests

  int GetCurLiveness() const { return told.m_CurLiveness; }
  int GetWeekLiveness() const { return told.m_WeekLiveness; }
  int GetTotalLiveness() const;
  const std::map<int, int>& GetLivenssGifts() const { return told.m_AllGifts; }  // id -> status
  void ReqLiveness();
  void ReqGetLivenessGifts(const std::vector<int>& Gifts);

  // Leads the player to the next step of a quest; of the main one unless another is given.
  void TaskGuide(const clsTaskData* TaskData = nullptr);

  // ---- Requests

  void RequestTaskData(int TaskType = TASK_TYPE_MAIN);  // once, but always for daily ones
  void AccTask(int TaskId);
  void SubTask(int TaskId);
  void DialogFinish(int TaskId, int NpcId);
  void SyncTask(int TaskId, const std::string& CondType, const Table& more);
  void SyncCollectionTask(int TaskId);  // one thing has been gathered

  int GetCurLoopRound() const { return told.m_CurLoopRound; }  // of the ring, from 0 on

  void ClearData() override { told = {}; }

 private:
  void InitTaskData(const std::vector<clsTaskData>& TaskInfos,
                    const std::vector<int>& FinishTaskIds);
  void UpdateTaskInfo(const clsTaskData& TaskInfo);
  void Store(const clsTaskData& info);
  void NameHero(int TaskId, int Status);
  void TaskResultHandle(const clsTaskData& info);  // shows what a finished quest has paid
  void InitLivenessGifts(const Table& GiftInfos);
  void UpdateNpcStatus();

  struct Told {
    std::map<int, Tasks> m_AllTasks;  // by type
    int m_CurMainTaskId = 0, m_CurMainTaskStatus = 0;
    int m_CurLoopRound = 0, m_CurLoopTask = 0;  // finished rings, and steps of this one
    int m_CurLiveness = 0, m_WeekLiveness = 0;
    std::map<int, int> m_AllGifts;
    std::map<int, Mark> m_NpcStatus;  // worked out once for each change: plates ask in every frame
  } told;
};

clsTaskMgr& TaskMgr();

#include "feature/quest/taskMgr.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/pay/cards.h"
#include "feature/quest/npcTalk.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/popupMgr.h"

clsTaskMgr& TaskMgr() { return Client::Current().Get<clsTaskMgr>(); }

clsTaskData::clsTaskData(const Value& info)
    : Id(info["Id"_n].Int()),
      Type(info["Type"_n].Int()),
      Status(info["Status"_n].Int()),
      LoopTimes(info["LoopTimes"_n].Int()),
      Cfg(QuestRow::kTable.Find(info["Id"_n])) {
  for (const auto& [place, entry] : info["Cond"_n]) {
    Cond.push_back(
        {std::string(entry["Type"_n].Text()), entry["Id"_n].Int(), entry["CompCount"_n].Int()});
  }
}

void AddQuests(Client& client) { client.Add<clsTaskMgr>(); }

clsTaskMgr::clsTaskMgr() {
  Client::Current().Provide<NpcQuestService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_task_info", [this](const std::vector<clsTaskData>& TaskInfos,
                                   const std::vector<int>& FinishTaskIds) {
    InitTaskData(TaskInfos, FinishTaskIds);
    exbtnMgr().CheckTaskBtn();
    guide().LookAgain();
  });
  on.Install("c_task_info_update", [this](int /*ActionType*/, const clsTaskData& TaskInfo) {
    UpdateTaskInfo(TaskInfo);
    EventMgr().DispatchEvent("TASK_INFO_UPDATE"_n);
    exbtnMgr().CheckTaskBtn();
  });
  on.Install("c_loop_task_info", [this](int LoopRound, int LoopTask) {
    told.m_CurLoopRound = LoopRound;
    told.m_CurLoopTask = LoopTask;
    std::erase_if(told.m_AllTasks[TASK_TYPE_LOOP],
                  [&](const auto& task) { return task.second.LoopTimes == LoopTask; });
  });

  KEEP(c_liveness_returnliveness, told.m_CurLiveness, told.m_WeekLiveness);
  on.Install("c_liveness_chests", [this](const Table& GiftInfos) { InitLivenessGifts(GiftInfos); });
  on.Install("c_liveness_update", [this](int GiftId, int Status) {
    InitLivenessGifts(Table::List({Table{{"Id", GiftId}, {"Status", Status}}}));
    EventMgr().DispatchEvent("TASK_GIFT_UPDATE"_n);
  });

  RedDotMgr().Answer(60, [this] {
    const auto isReady = [](const auto& entry) {
      const clsTaskData& task = entry.second;
      const bool isMeal = task.Cfg->IsOpenAt(TimeMgr().GetTime());
      return task.Status == TASK_STATUS_SUB || (isMeal && task.Status != TASK_STATUS_END);
    };
    return std::ranges::any_of(GetTaskDataByType(TASK_TYPE_DAILY), isReady) ||
           !cards().GetDueCards().empty();
  });
  RedDotMgr().Answer(61, [this] {
    return std::ranges::any_of(told.m_AllGifts,
                               [](const auto& gift) { return gift.second == LivenessRow::kFull; });
  });

  const auto requestAll = [this] {
    for (const int type : kTaskTypes) RequestTaskData(type);
  };
  UserMgr().AddEvent("clsTaskMgr", {"RequestTaskData"}, [=](const Raised&) { requestAll(); });
  // What has happened while the link was away is not told again.
  networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, "clsTaskMgr", [=, this] {
    told.m_AllTasks.clear();
    requestAll();
  });
}

// ---- What the server tells

void clsTaskMgr::InitTaskData(const std::vector<clsTaskData>& TaskInfos,
                              const std::vector<int>& FinishTaskIds) {
  for (const clsTaskData& info : TaskInfos) Store(info);
  // What the day's list lacks was yesterday's: the player has been there since.
  if (std::ranges::count(TaskInfos, +TASK_TYPE_DAILY, &clsTaskData::Type) > 0) {
    std::erase_if(told.m_AllTasks[TASK_TYPE_DAILY], [&](const auto& task) {
      return std::ranges::count(TaskInfos, task.first, &clsTaskData::Id) == 0;
    });
  }
  // All that was offered of the main chain is done: the last one stays the current one.
  const auto isFinished = [&](const Id<QuestRow>& quest) {
    return quest && std::ranges::count(FinishTaskIds, quest.Int());
  };
  const auto first = std::ranges::find_if(FinishTaskIds, [](int id) {
    const QuestRow* const row = QuestRow::kTable.Find(id);
    return row && row->TaskType == TASK_TYPE_MAIN;
  });
  if (!GetMainTaskData() && first != FinishTaskIds.end()) {
    const QuestRow* last = &QuestRow::kTable.At(*first);
    while (isFinished(last->Next)) last = &*last->Next;
    told.m_CurMainTaskId = last->id;
    told.m_CurMainTaskStatus = 0;
  }
  UpdateNpcStatus();
}

void clsTaskMgr::UpdateTaskInfo(const clsTaskData& TaskInfo) {
  const bool isAccepted = TaskInfo.Type == TASK_TYPE_MAIN && TaskInfo.Status == TASK_STATUS_HAS &&
                          CheckAllTaskStatus(TaskInfo.Id, TASK_STATUS_ACC);
  Store(TaskInfo);
  UpdateNpcStatus();
  if (isAccepted) NpcTalkMgr().ShowAcceptedTask(TaskInfo);
}

void clsTaskMgr::Store(const clsTaskData& info) {
  const clsTaskData::Progress first = info.Cond.empty() ? clsTaskData::Progress() : info.Cond[0];
  host().app.Log(text::Format(
      "TaskLog: ID:%d, Type:%d, Status:%d, LoopTimes:%d, Count:%s,%d,%d",
      {info.Id, info.Type, info.Status, info.LoopTimes, first.Type, first.Id, first.CompCount}));
  if (!info.Cfg) return;
  const bool isMain = info.Type == TASK_TYPE_MAIN, isDone = info.Status == TASK_STATUS_END;
  Tasks& tasks = told.m_AllTasks[info.Type];
  const bool isNewRing =
      info.Type == TASK_TYPE_LOOP && info.LoopTimes == 1 && info.Status == TASK_STATUS_HAS;
  if (isNewRing) tasks.clear();
  if (const auto held = tasks.find(info.Id);
      isDone && held != tasks.end() && held->second.Status != TASK_STATUS_END) {
    TaskResultHandle(info);
  }
  if (isDone && info.Type != TASK_TYPE_DAILY) {
    tasks.erase(info.Id);
  } else {
    tasks[info.Id] = info;
  }
  if (isMain && (!isDone || info.Id == told.m_CurMainTaskId)) {
    told.m_CurMainTaskId = info.Id;
    told.m_CurMainTaskStatus = isDone ? 0 : info.Status;
  }
  if (isMain && info.Asks("角色改名")) NameHero(info.Id, info.Status);
}

// A quest asks the player for the hero's name.
void clsTaskMgr::NameHero(int TaskId, int Status) {
  constexpr int kNamed = 130;
  if (Status == TASK_STATUS_HAS) {
    popupMgr().AddFrame([] {
      const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
      return scene ? scene->ShowNameFrame() : Ref<clsComp2D>();
    });
  } else if (Status == TASK_STATUS_SUB && sceneMgr().IsMainScene()) {
    TaskGuide();
  } else if (Status == TASK_STATUS_END &&
             TaskId == CONST()["OTHER_CONST"_n]["MAIN_CHANGE_NAME_ID"_n]) {
    ReportLoginStep(kNamed);
  }
}

namespace {

const Name kRingBox = "师门轮奖励宝箱";  // as a Sort of items

// The box takes a turn of its own.
Ref<clsComp2D> OpenRingBox() {
  const Bag::Items boxes = bag().GetItemBySort(kRingBox);
  if (!boxes.empty()) itemFrames().acts[kRingBox].run(boxes.front()->GetUid());
  return {};
}

}  // namespace

void clsTaskMgr::TaskResultHandle(const clsTaskData& info) {
  constexpr int kStepDone = 10211;
  if (info.Type != TASK_TYPE_LOOP) {
    return AddRewardPopup(UpdateNumByVip(info.Cfg->GetRewards(UserMgr().Hero()->GetLevel())));
  }
  const Rewards rewards = UpdateNumByVip(GetCurLoopRewardList());
  const bool isRingDone = told.m_CurLoopTask > LoopQuests::kTable->CountSteps();
  const auto isBox = [](const Reward& reward) { return reward.item->Sort == kRingBox; };
  if (isRingDone && std::ranges::any_of(rewards, isBox)) return popupMgr().AddFrame(OpenRingBox);
  if (!isRingDone) MessageMgr().AddMessageById(kStepDone);
  AddRewardPopup(rewards, -1, isRingDone ? RewardService::kRingDone : RewardService::kPlain);
}

Rewards clsTaskMgr::GetCurLoopRewardList() const {
  return LoopQuests::kTable->GetRewards(told.m_CurLoopRound, told.m_CurLoopTask,
                                        UserMgr().Hero()->GetLevel());
}

// ---- The day's liveness

int clsTaskMgr::GetTotalLiveness() const {
  int total = 0;
  for (const LivenessRow& row : LivenessRow::kTable) {
    if (row.Type == LivenessRow::kAtBar) total = std::max(total, row.CondValue);
  }
  return total;
}

// Chests that a list does not name stay as they are, but an empty one takes them all.
void clsTaskMgr::InitLivenessGifts(const Table& GiftInfos) {
  if (GiftInfos.Empty()) told.m_AllGifts.clear();
  Rewards rewards;
  for (const auto& [place, gift] : GiftInfos) {
    const int id = gift["Id"_n].Int(), status = gift["Status"_n].Int();
    const int before = std::exchange(told.m_AllGifts[id], status);
    const LivenessRow* const row = LivenessRow::kTable.Find(id);
    if (!row || before != LivenessRow::kFull || status != LivenessRow::kTaken) continue;
    for (const Reward& reward : row->GetRewards()) rewards.push_back(reward);
  }
  AddRewardPopup(UpdateNumByVip(rewards));
}

void clsTaskMgr::ReqLiveness() {
  networkMgr().SendPto("s_liveness_getliveness"_n, {"c_liveness_returnliveness"_n});
}

void clsTaskMgr::ReqGetLivenessGifts(const std::vector<int>& Gifts) {
  for (const int id : Gifts) {
    networkMgr().SendPto("s_liveness_give"_n, {"c_liveness_update"_n}, {}, {id});
  }
}

// ---- Marks over the heads of NPCs

void clsTaskMgr::UpdateNpcStatus() {
  told.m_NpcStatus.clear();
  const auto mark = [this](int NpcId, Mark mark) {
    if (NpcId) told.m_NpcStatus[NpcId] = std::max(told.m_NpcStatus[NpcId], mark);
  };
  for (const auto& [id, task] : GetTaskDataByType(TASK_TYPE_MAIN)) {
    const QuestRow::Target& wanted = task.Cfg->Cond.front();
    const int accNpc = task.Cfg->AccNpc.Int();
    if (task.Status == TASK_STATUS_ACC) mark(accNpc, Mark::Accept);
    if (task.Status == TASK_STATUS_SUB) mark(task.Cfg->SubNpc.Int(), Mark::Submit);
    if (task.Status != TASK_STATUS_HAS) continue;
    if (wanted.Type == "对话") mark(wanted.Id, Mark::Talk);
    if (wanted.Type == "完成剧情") mark(accNpc, Mark::Story);
  }
}

NpcQuestService::Mark clsTaskMgr::GetMark(int NpcId) const {
  const auto found = told.m_NpcStatus.find(NpcId);
  return found == told.m_NpcStatus.end() ? Mark::None : found->second;
}

void clsTaskMgr::AddItemIcon(const Ref<Node>& parent, int ItemId, double scale) {
  clsItemIcon icon(parent, Reward(ItemId, 1));
  icon.ShowIcon2();
  icon.CreateHoverTips();
  icon.Root()->SetScale(scale);
}

// ---- Questions

const clsTaskMgr::Tasks& clsTaskMgr::GetTaskDataByType(int TaskType) const {
  static const Tasks kNone;
  const auto tasks = told.m_AllTasks.find(TaskType);
  return tasks == told.m_AllTasks.end() ? kNone : tasks->second;
}

const clsTaskData* clsTaskMgr::GetTaskDataByTaskId(int TaskId) const {
  const QuestRow* const row = QuestRow::kTable.Find(TaskId);
  if (!row) return nullptr;
  const Tasks& tasks = GetTaskDataByType(row->TaskType);
  const auto task = tasks.find(TaskId);
  return task == tasks.end() ? nullptr : &task->second;
}

const clsTaskData* clsTaskMgr::GetMainTaskData() const {
  const Tasks& tasks = GetTaskDataByType(TASK_TYPE_MAIN);
  return tasks.empty() ? nullptr : &tasks.begin()->second;
}

bool clsTaskMgr::CheckAllTaskStatus(int TaskId, int Status) const {
  const clsTaskData* const task = GetTaskDataByTaskId(TaskId);
  return task && task->Status == Status;
}

bool clsTaskMgr::JudgeTaskStatus(int TaskId, int Status) const {
  return TaskId == told.m_CurMainTaskId && Status == told.m_CurMainTaskStatus;
}

bool clsTaskMgr::IsCurTask(int TaskId) const {
  return TaskId == told.m_CurMainTaskId && told.m_CurMainTaskStatus > TASK_STATUS_ACC;
}

bool clsTaskMgr::IsDoneTask(int TaskId) const {
  const QuestRow* row = QuestRow::kTable.Find(told.m_CurMainTaskId);
  while (row && row->id != TaskId) row = row->Pre.Find();
  return row && TaskId != told.m_CurMainTaskId;
}

std::optional<clsTaskMgr::Target> clsTaskMgr::GetCurCondInfo(const clsTaskData& TaskData) const {
  std::optional<Target> current;
  for (const QuestRow::Target& target : TaskData.Cfg->Cond) {
    const clsTaskData::Progress* done = nullptr;
    for (const clsTaskData::Progress& entry : TaskData.Cond) {
      if (entry.Type == target.Type && (!done || entry.Id == target.Id)) done = &entry;
    }
    if (!done) continue;
    current = Target{target, done->CompCount};
    if (done->Id) current->Id = done->Id;
    if (done->CompCount < target.Count) return current;
  }
  if (!current) host().app.Log(text::Format("当前任务无未完成条件: %d", {TaskData.Id}));
  return current;
}

// ---- Requests

void clsTaskMgr::RequestTaskData(int TaskType) {
  if (TaskType != TASK_TYPE_DAILY && told.m_AllTasks.contains(TaskType)) return;
  for_caller().Send("s_task_get_tasklist_bytype"_n, {TaskType});
}

void clsTaskMgr::AccTask(int TaskId) {
  networkMgr().SendPto("s_task_accept"_n, {"c_task_info_update"_n}, {}, {TaskId});
}

void clsTaskMgr::SubTask(int TaskId) {
  networkMgr().SendPto("s_task_submit"_n, {"c_task_info_update"_n}, {}, {TaskId});
}

void clsTaskMgr::DialogFinish(int TaskId, int NpcId) {
  networkMgr().SendPto("s_task_chat"_n, {"c_task_info_update"_n}, {}, {TaskId, NpcId});
}

void clsTaskMgr::SyncTask(int TaskId, const std::string& CondType, const Table& more) {
  networkMgr().SendPto("s_task_sync_info"_n, {"c_task_sync_info"_n}, {}, {TaskId, CondType, more});
}

void clsTaskMgr::SyncCollectionTask(int TaskId) {
  const clsTaskData* const task = GetTaskDataByTaskId(TaskId);
  const auto target = task ? GetCurCondInfo(*task) : std::nullopt;
  if (!target || target->Type != "师门采集" || target->CompCount >= target->Count) return;
  networkMgr().SendPto("s_task_collect"_n, {"c_task_info_update"_n}, {}, {TaskId, target->Id});
}

// What the rules of the extra buttons may ask and do.

#include <cmath>

#include "base/messages.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "core/math.h"
#include "feature/buttons/exbtnRow.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"
#include "world/action/actionRows.h"
#include "world/object/ground.h"
#include "world/object/objWalk.h"

namespace ExBtnFuncs {
namespace {

// That one of the scene, if it is no further off.
const clsSceneObj* FindNpc(const clsBaseFighter& hero, int NpcId, double reach) {
  const clsSceneObj* const npc = GetNpcById(NpcId);
  // A missing NPC and a hidden one give the same null, so callers need one test only.
  if (!npc || !npc->IsVisible()) return nullptr;
  const Vec3 &a = npc->GetPosition(), &b = hero.GetPosition();
  // Height is left out: only x and z count, and the limit itself is still near. With offsets of
  // 120 and 160 the distance is 200, which passes for a reach of 200.
  return std::hypot(a.x - b.x, a.z - b.z) <= reach ? npc : nullptr;
}

// ---- Which quest it is about

bool IsUnderWay(Id<QuestRow> quest) {
  return TaskMgr().CheckAllTaskStatus(quest.Int(), TASK_STATUS_HAS);
}

std::optional<clsTaskMgr::Target> WantedBy(Id<QuestRow> quest) {
  const clsTaskData* const task = TaskMgr().GetTaskDataByTaskId(quest.Int());
  return task ? TaskMgr().GetCurCondInfo(*task) : std::nullopt;
}

void TakeTaskData(ExBtnContext& c, Id<QuestRow> quest) {
  // Without a target the data stays as it was. In a new context TaskId is then still 0, which the
  // submitting and reporting rules below take as no quest.
  if (const auto wanted = WantedBy(quest)) c.data = {quest.Int(), *wanted};
}

bool IsNearNpc(ExBtnContext& c, Id<NpcSheetRow> npc) {
  // About 715.5, worked out once. An NPC off by 500 on both axes is 707.1 away and passes.
  static const double kReach = std::sqrt(512'000);
  return FindNpc(c.OP, npc.Int(), kReach) != nullptr;
}

bool IsNearWantedNpc(ExBtnContext& c, Id<QuestRow> quest) {
  // The target is looked up afresh and not taken from c.data, which is still empty when
  // DoCheckTaskBtn asks a group's check.
  const auto wanted = WantedBy(quest);
  return wanted && IsNearNpc(c, Id<NpcSheetRow>(wanted->Id));
}

// ---- What the hero does

void PlayEffect(ExBtnContext& c, Id<EffectRow> EffectId, bool IsSync) {
  constexpr double kAbove = 200;
  const Vec3& at = c.OP.GetPosition();
  // Whole coordinates, 200 above the hero: (10.7, 5.2, 3.9) becomes (10, 205, 3). The server is
  // sent these same numbers when IsSync is set.
  const Vec3 place{std::floor(at.x), std::floor(at.y + kAbove), std::floor(at.z)};
  c.OP.PlayEffect(EffectId.Int(), {.OtherPos = place});
  if (!IsSync) return;
  for_caller().Send("s_nobj_playeffect"_n, {c.OP.GetUid(), EffectId.Int(),
                                            Table{{"x", place.x}, {"y", place.y}, {"z", place.z}}});
}

// The server takes away the first thing of that kind, if it stands near.
void Clear(ExBtnContext& c, Name TypeName, double reach) {
  const clsSceneObj* found = nullptr;
  ForEachObj(*Cur3DScene(), [&](const clsSceneObj& object) {
    if (found || object.GetObjKind() != ObjKind::Npc) return;
    const NpcSheetRow& row = NpcSheetRow::kTable.At(object.GetByName("Id"_n));
    const bool isOne = row.fields["TypeName"_n] == TypeName;
    // One of the right kind that stands too far off does not end the search; a later one may still
    // be near enough.
    if (isOne && GroundDistance(object.GetPosition(), c.OP.GetPosition()) <= reach) found = &object;
  });
  if (found) for_caller().Send("s_nobj_die"_n, {found->GetUid()});
}

void Limit(ExBtnContext& c, Id<StatusRow> status, double seconds) {
  const Name Status = status.Key().AsName();
  // The status is part of the key, so different statuses run out independently of each other.
  const std::string key = "ExBtnStatusLimit_" + Status.Str();
  // The old timer goes first so that the time starts over. Limited for 10 s and again 6 s later,
  // the hero is free at 16 s, not at 10 s.
  c.OP.RemoveTimer(key);
  c.OP.AddStatus(Status);
  c.OP.CreateTimer(key, seconds, false, [&hero = c.OP, Status] { hero.DelStatus(Status); });
}

// ---- What the quest hears of it

void SubmitTask(ExBtnContext& c) {
  if (c.data.TaskId) TaskMgr().SubTask(c.data.TaskId);
}

void ReportProgress(ExBtnContext& c) {
  const auto& [TaskId, Cond] = c.data;
  if (TaskId) TaskMgr().SyncTask(TaskId, Cond.Type, Table::List({Cond.Id}));
}

void ReportCollection(ExBtnContext& c) {
  if (c.data.TaskId) TaskMgr().SyncCollectionTask(c.data.TaskId);
}

// The quest's Count names the gesture that its NPC waits for.
void GreetNpc(ExBtnContext& c, int ActId, Id<EffectRow> EffectId, Name ActionName,
              Id<StatusRow> ErrStatus) {
  constexpr int kNoQuest = 1132, kNobodyNear = 1134, kWrongGesture = 1135;
  constexpr double kReach = 200, kShame = 10;
  const clsTaskMgr::Target& wanted = c.data.Cond;
  // Both are needed: a quest without a target Id has nobody to greet.
  if (!c.data.TaskId || !wanted.Id) return MessageMgr().AddMessageById(kNoQuest);
  const clsSceneObj* const npc = FindNpc(c.OP, wanted.Id, kReach);
  if (!npc) return MessageMgr().AddMessageById(kNobodyNear);
  c.OP.turning.FaceTo(*npc);
  if (EffectId) c.OP.PlayEffect(EffectId.Int());
  if (!ActionName.Empty()) c.OP.GetActionComp().PlayThenIdle(ActionName);
  // Turning, effect and gesture have run by now, so a wrong gesture is seen too. With Count 3,
  // ActId 3 reports progress, while ActId 2 brings the message and, if a status is given, 10 s of
  // it.
  if (wanted.Count == ActId) return ReportProgress(c);
  MessageMgr().AddMessageById(kWrongGesture);
  if (ErrStatus) Limit(c, ErrStatus, kShame);
}

}  // namespace
}  // namespace ExBtnFuncs

// Ties each function to the name by which the setting's rules call it, so a changed name here must
// change there too. The values in braces stand for trailing arguments: false for IsSync, and three
// for GreetNpc's effect, action and status.
void ExBtnContext::Describe(RuleBook<ExBtnContext>& book) {
  book.Add<ExBtnFuncs::IsUnderWay>("任务进行中");
  book.Add<ExBtnFuncs::TakeTaskData>("获取任务数据");
  book.Add<ExBtnFuncs::IsNearNpc>("在NPC附近");
  book.Add<ExBtnFuncs::IsNearWantedNpc>("靠近互动NPC");
  book.Add<ExBtnFuncs::PlayEffect>("播放特效", {false});
  book.Add<ExBtnFuncs::Clear>("击杀对象");
  book.Add<ExBtnFuncs::Limit>("进入限制状态");
  book.Add<ExBtnFuncs::SubmitTask>("提交任务");
  book.Add<ExBtnFuncs::ReportProgress>("提交任务进度");
  book.Add<ExBtnFuncs::ReportCollection>("完成单次采集");
  book.Add<ExBtnFuncs::GreetNpc>("Npc互动", {0, "", ""});
}

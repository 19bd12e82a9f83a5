// Leads the player to the next step of a quest.

#include <algorithm>

#include "base/client.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageType.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/skillRows.h"
#include "feature/guild/guild.h"
#include "feature/item/itemFrames.h"
#include "feature/quest/taskMgr.h"
#include "feature/shop/shop.h"
#include "feature/team/team.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

// Where a condition can be met.
const ViewCall* ViewOf(std::string_view condition) {
  const auto call = [](Name key, std::vector<Value> params = {}) {
    ViewCall view;
    view.key = key;
    view.params = std::move(params);
    return view;
  };
  static const std::map<std::string_view, ViewCall> kViews{
      {"雕文激活", call("MercenarynewView", {Value(), 2})},
      {"佣兵洗练", call("MercenarynewView", {Value(), 3})},
      {"佣兵喂药", call("MercenarynewView")},
      {"每日签到", call("WelfareView", {"每日签到"})},
      {"金币购买", call("WelfareView", {"聚宝盆"})},
      {"赠送友情点", call("FriendMainView")},
      {"十连抽", call("LotterytenMainView")},
      {"赏金猎人", call("HomeTownView")},
      {"消耗钻石", call("VipMallView")},
      {"商城购买", call("MallView")},
      {"商品购买", call("MallView")},
      {"竞技场", call("AthleticsView")},
      {"公会BOSS", call("GuildAdventureView", {2})},
  };
  const auto found = kViews.find(condition);
  return found == kViews.end() ? nullptr : &found->second;
}

constexpr int kNotYet = 2;  // in feedback_cfg

void Open(Name view, const Args& params = {}) {
  uiMgr().IsOffered(view) ? uiMgr().Show(view, params) : MessageMgr().AddMessageById(kNotYet);
}

void HandIn(const clsTaskData& task, const clsTaskMgr::Target& target) {
  if (target.Type == "装备上交") {
    const auto confirm = [id = task.Id, item = target.Id] { ShowTaskGiveItemConfirm({id, item}); };
    if (bag().Has(target.Id)) return confirm();
    return itemFrames().ShowShedFrame({.ItemId = target.Id, .NeedAmount = 1, .whenFound = confirm});
  }
  const auto gold = LoopQuests::kTable->GetGold(target.Count, UserMgr().Hero()->GetLevel());
  if (!gold) return;
  if (bag().GetItemAmountByItemId(ItemRow::kMoney) >= *gold) {
    return ShowTaskGiveGoldConfirm({task.Id, ItemRow::kMoney, *gold});
  }
  itemFrames().ShowShedFrame({.ItemId = ItemRow::kMoney, .NeedAmount = *gold});
}

// ---- By the kind of the condition, if it is not met in a view

using QuestTarget = clsTaskMgr::Target;

// The chapter of an elite stage has begun.
bool IsChapterOpen(int StageId) {
  const int chapter = StageRow::kTable.At(StageId).ChapterID;
  return std::ranges::any_of(StageRecords().stages, [chapter](const auto& entry) {
    const StageRow* const row = StageRow::kTable.Find(entry.first);
    return row && row->ChapterID == chapter;
  });
}

void GoToStage(const clsTaskData& task, const QuestTarget& target) {
  const StageRow* const stage = StageRow::kTable.Find(target.Id);
  const StageType type = stage ? stage->OfferedAs() : target.StageType;
  const bool isElite = type == STAGE_ELITE_TYPE;
  if (type == STAGE_STORY_TYPE) return TeamMgr().ShowTeamView(0, STAGE_STORY_TYPE);
  if (type == STAGE_GUILD_SUBLINE_TYPE) return Open("GuildAdventureView", {1});
  if (!isElite && type != STAGE_NORMAL_TYPE) {
    const Name view = TraitsOf(type).view;
    if (stage && TraitsOf(type).isInList) return Open(view, {stage->id});
    return Open(view.Empty() ? "MethodView"_n : view);
  }
  const bool isForLater =
      target.Id && (isElite ? !IsChapterOpen(target.Id)
                            : task.Type == TASK_TYPE_LOOP && !StageRecords().CanSweep(target.Id));
  if (!isForLater) return npcTalk().MoveToStagePoint(target.Id, isElite ? "精英"_n : "主线"_n);
  task.Type == TASK_TYPE_MAIN ? MessageMgr().AddMessageById(kNotYet) : TaskMgr().TaskGuide();
}

void TalkTo(const clsTaskData& task, int NpcId) {
  if (NpcId) npcTalk().Talk2Npc(NpcId, false, task.Type);
}

void GoToNpc(const clsTaskData& task, const QuestTarget& target) { TalkTo(task, target.Id); }

void TellWhereInTown(const clsTaskData& /*task*/, const QuestTarget& target) {
  constexpr int kFireworks = 1137, kSweeping = 1136;
  MessageMgr().AddMessageById(target.Id == 1 ? kFireworks : kSweeping);
}

const std::map<std::string_view, void (*)(const clsTaskData&, const QuestTarget&)> kWays{
    {"通关", GoToStage},
    {"随机副本通关", GoToStage},
    {"对话", GoToNpc},
    {"NPC互动", GoToNpc},
    {"师门采集", GoToNpc},
    {"完成剧情",
     [](const clsTaskData& task, const QuestTarget&) { TalkTo(task, task.Cfg->AccNpc.Int()); }},
    {"佣兵升阶",
     [](const clsTaskData&, const QuestTarget&) {
       Open("MercenarynewView", {WhoMayRise(), 2});
     }},
    {"技能升级",
     [](const clsTaskData&, const QuestTarget& target) {
       Open("SkillMainView", {CompanionOfSkill(target.Id)});
     }},
    {"天赋加点",
     [](const clsTaskData&, const QuestTarget& target) {
       Open("SkillMainView", {CompanionOfTalent(target.Id), 2});
     }},
    {"武器升级",
     [](const clsTaskData&, const QuestTarget& target) {
       Open("WeaponnewView", {target.Id, 2});
     }},
    {"符文镶嵌",
     [](const clsTaskData&, const QuestTarget& target) {
       Open("WeaponnewView", {target.Id, 3});
     }},
    {"体力领取", [](const clsTaskData& task, const QuestTarget&) { TaskMgr().SubTask(task.Id); }},
    {"体力购买", [](const clsTaskData&, const QuestTarget&) { ShopDataMgr().AskForStamina(); }},
    {"公会捐献",
     [](const clsTaskData&, const QuestTarget&) {
       Open(OwnGuildUid() == 0 ? "GuildView"_n : "GuildWorkView"_n);
     }},
    {"金币上缴", HandIn},
    {"装备上交", HandIn},
    {"角色改名",
     [](const clsTaskData&, const QuestTarget&) { sceneMgr().GetCurScene()->ShowNameFrame(); }},
    {"场景互动", TellWhereInTown},
};

}  // namespace

bool QuestRow::Target::IsKind(std::string_view type) {
  return ViewOf(type) || kWays.contains(type);
}

void clsTaskMgr::TaskGuide(const clsTaskData* TaskData) {
  if (!TaskData) TaskData = GetMainTaskData();
  if (!TaskData) return;
  const clsTaskData& task = *TaskData;
  const auto talkTo = [&](int NpcId) { npcTalk().Talk2Npc(NpcId, false, task.Type); };
  const auto target = GetCurCondInfo(task);
  if (task.Status == TASK_STATUS_ACC) {
    return task.Cfg->AccNpc ? talkTo(task.Cfg->AccNpc.Int()) : AccTask(task.Id);
  }
  if (task.Status == TASK_STATUS_SUB) {
    const bool isAtTalk = target && target->Type == "对话" && task.Cfg->DialogSub;
    const int npc = task.Cfg->SubNpc ? task.Cfg->SubNpc.Int() : isAtTalk ? target->Id : 0;
    return npc ? talkTo(npc) : SubTask(task.Id);
  }
  if (task.Status != TASK_STATUS_HAS || !target) return;

  const std::string& type = target->Type;
  if (const ViewCall* const view = ViewOf(type)) return Open(view->key, Args(view->params));
  if (const auto way = kWays.find(type); way != kWays.end()) return way->second(task, *target);
  host().app.Log(text::Format("已接任务处理: %s %d %d", {type, target->Id, target->Count}));
}

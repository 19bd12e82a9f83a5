// Leads the player to the next step of a quest.

#include <algorithm>

#include "base/client.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageType.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/quest/taskMgr.h"
#include "feature/shop.h"
#include "feature/team/team.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"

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
      {"佣兵升阶", call("MercenarynewView", {Value(), 2})},
      {"雕文激活", call("MercenarynewView", {Value(), 2})},
      {"佣兵洗练", call("MercenarynewView", {Value(), 3})},
      {"佣兵喂药", call("MercenarynewView")},
      {"每日签到", call("WelfareView", {"每日签到"})},
      {"金币购买", call("WelfareView", {"聚宝盆"})},
      {"天赋加点", call("SkillMainView")},
      {"技能升级", call("SkillMainView")},
      {"赠送友情点", call("FriendMainView")},
      {"十连抽", call("LotterytenMainView")},
      {"赏金猎人", call("HomeTownView")},
      {"消耗钻石", call("VipMallView")},
      {"商城购买", call("MallView")},
      {"商品购买", call("MallView")},
      {"竞技场", call("AthleticsView")},
      {"公会捐献", call("GuildView")},
      {"公会BOSS", call("GuildView")},
  };
  const auto found = kViews.find(condition);
  return found == kViews.end() ? nullptr : &found->second;
}

// Where stages of a type are started, unless that is the gate of the city.
Name ViewOfStages(int StageType) {
  switch (StageType) {
    case STAGE_STORY_EXPEND_TYPE: return "FigureWillView";
    case STAGE_TRIAL_TYPE: return "TrialView";
    case STAGE_MONSTERNEST_TYPE: return "NestView";
    case STAGE_EXPEDITION_TYPE: return "FBExpeditionView";
    case STAGE_SECRET_TYPE: return "FBSecretView";
    case STAGE_GUILD_SUBLINE_TYPE: return "GuildView";
    default: return "MethodView";
  }
}

bool CanSweep(int StageId) {
  const auto& stages = StageRecords().stages;
  const auto found = stages.find(StageId);
  return found != stages.end() && found->second.Score >= StageRow::kStars;
}

void Open(Name view, const Args& params = {}) {
  constexpr int kNotYet = 2;
  uiMgr().IsOffered(view) ? uiMgr().Show(view, params) : MessageMgr().AddMessageById(kNotYet);
}

void HandIn(const clsTaskData& task, const clsTaskMgr::Target& target) {
  if (target.Type == "装备上交") {
    const auto confirm = [id = task.Id, item = target.Id] {
      uiMgr().ShowTaskGiveItemConfirm({id, item});
    };
    if (bag().Has(target.Id)) return confirm();
    return itemFrames().ShowShedFrame({.ItemId = target.Id, .NeedAmount = 1, .whenFound = confirm});
  }
  const auto gold = LoopQuests::kTable->GetGold(target.Count, UserMgr().Hero()->GetLevel());
  if (!gold) return;
  if (bag().GetItemAmountByItemId(ItemRow::kMoney) >= *gold) {
    return uiMgr().ShowTaskGiveGoldConfirm({task.Id, ItemRow::kMoney, *gold});
  }
  itemFrames().ShowShedFrame({.ItemId = ItemRow::kMoney, .NeedAmount = *gold});
}

}  // namespace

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
  if (type == "通关" || type == "随机副本通关") {
    if (target->StageType == STAGE_STORY_TYPE) {
      return TeamMgr().ShowTeamView(0, STAGE_STORY_TYPE);
    }
    const bool isForLater = task.Type == TASK_TYPE_LOOP && target->Id && !CanSweep(target->Id);
    if (isForLater && target->StageType == STAGE_NORMAL_TYPE) return TaskGuide();
    const bool isAtGate =
        target->StageType == STAGE_NORMAL_TYPE || target->StageType == STAGE_ELITE_TYPE;
    return isAtGate ? npcTalk().MoveToStagePoint(target->Id)
                    : Open(ViewOfStages(target->StageType));
  }
  if (type == "对话" || type == "NPC互动" || type == "师门采集") return talkTo(target->Id);
  if (type == "完成剧情") return task.Cfg->AccNpc ? talkTo(task.Cfg->AccNpc.Int()) : void();
  if (type == "武器升级") return Open("WeaponnewView", {target->Id, 2});
  if (type == "符文镶嵌") return Open("WeaponnewView", {target->Id, 3});
  if (type == "体力领取") return SubTask(task.Id);
  if (type == "体力购买") return ShopDataMgr().AskForStamina();
  if (type == "金币上缴" || type == "装备上交") return HandIn(task, *target);
  if (type == "角色改名") return void(sceneMgr().GetCurScene()->ShowNameFrame());
  if (type == "场景互动") {
    constexpr int kFireworks = 1137, kSweeping = 1136;
    return MessageMgr().AddMessageById(target->Id == 1 ? kFireworks : kSweeping);
  }
  host().app.Log(text::Format("已接任务处理: %s %d %d", {type, target->Id, target->Count}));
}

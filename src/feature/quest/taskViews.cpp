#include "feature/quest/taskViews.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageView.h"
#include "core/text.h"
#include "feature/activity/welfareRows.h"
#include "feature/item/itemFrames.h"
#include "feature/pay/cards.h"
#include "feature/quest/taskMgr.h"
#include "host/gui/buttons.h"
#include "host/gui/sprites.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"

namespace {

const std::vector<Name> kTaskNews{"c_task_info", "c_task_info_update", "c_loop_task_info",
                                  "c_level_up"};  // by which they pay

std::string NpcName(int id) {
  const NpcSheetRow* const npc = NpcSheetRow::kTable.Find(id);
  return npc ? npc->fields["Name"_n].ToText() : "";
}

std::string ItemName(int id) {
  const ItemRow* const item = ItemRow::kTable.Find(id);
  return item ? item->name : "";
}

// Elite stages and ruins are numbered from 1-1 on, as the main line is.
std::string StageName(int id) {
  const StageRow* const stage = StageRow::kTable.Find(id);
  if (!stage) return "任意关卡";
  if (stage->type == STAGE_ELITE_TYPE) return "精英" + stage->name;
  return (stage->type == STAGE_STORY_EXPEND_TYPE ? "遗迹" : "") + stage->name;
}

// The place in the day's list is short.
std::string StageNumber(int id) {
  const StageRow* const stage = StageRow::kTable.Find(id);
  return stage ? NumberOf(*stage) : StageName(id);
}

std::string ChapterName(int id) {
  const StoryGroup* const chapter = StoryGroup::OfChapter(id);
  return chapter ? chapter->title : "";
}

// What a condition asks for. Any other is told by its own name.
constexpr struct {
  std::string_view type, text;
  std::string (*nameOf)(int id) = nullptr;
} kGoals[] = {
    {"通关", "通关%s", StageName},
    {"对话", "与%s交谈", NpcName},
    {"NPC互动", "与%s互动", NpcName},
    {"师门采集", "采集%s", NpcName},
    {"装备上交", "上交%s", ItemName},
    {"金币上缴", "上缴金币"},
    {"角色改名", "为自己取名"},
    {"场景互动", "在城中点击动作按钮"},
    {"佣兵升阶", "让一位伙伴进阶"},
    {"佣兵喂药", "培养一位伙伴"},
    {"佣兵洗练", "洗练一次伙伴的潜力"},
    {"技能升级", "提升一次技能"},
    {"天赋加点", "提升一次天赋"},
    {"武器升级", "强化一次武器"},
    {"符文镶嵌", "为武器镶嵌一枚符文"},
    {"雕文激活", "为伙伴激活一件装备"},
    {"每日签到", "在福利中签到"},
    {"赠送友情点", "向好友赠送友情点"},
    {"十连抽", "招募一次伙伴"},
    {"竞技场", "在竞技场对战一次"},
    {"公会捐献", "为公会捐献一次"},
    {"公会BOSS", "挑战一次公会BOSS"},
    {"赏金猎人", "完成赏金猎人任务"},
    {"金币购买", "在聚宝盆换取金币"},
    {"体力购买", "购买一次体力"},
    {"消耗钻石", "消耗钻石"},
    {"商城购买", "在商城购买一件商品"},
    {"商品购买", "购买%s", ItemName},
    {"随机副本通关", "通关%s", StageNumber},
    {"完成剧情", "经历“%s”", ChapterName},
};

// There is a stage to sweep that counts for it. A win in the arena or a domain is kept with all
// stars, too, but there are none to earn, and nobody can sweep there.
bool MayBeSwept(const QuestRow::Target& target) {
  if (target.Type != "通关" && target.Type != "随机副本通关") return false;
  return std::ranges::any_of(StageRecords().stages, [&](const auto& entry) {
    const StageRow* const row = StageRow::kTable.Find(entry.first);
    if (!row || row->ThreeStar.empty()) return false;
    const bool counts =
        target.Id ? row->id == target.Id
                  : target.StageType <= STAGE_NORMAL_TYPE || row->type == target.StageType;
    return counts && StageRecords().CanSweep(row->id);
  });
}

}  // namespace

std::string GoalOf(const clsTaskData& task) {
  const QuestRow& row = *task.Cfg;
  if (task.Status == TASK_STATUS_ACC) {
    return row.AccNpc ? "找" + NpcName(row.AccNpc.Int()) + "接受任务" : "点击接受任务";
  }
  if (task.Status == TASK_STATUS_SUB) {
    return row.SubNpc ? "回复" + NpcName(row.SubNpc.Int()) : "点击领取奖励";
  }
  const auto target = TaskMgr().GetCurCondInfo(task);
  if (!target) return "";
  if (row.TimeFrame) {
    return text::Format("%d点到%d点领取", {row.TimeFrame->first, row.TimeFrame->second});
  }
  const auto goal = std::ranges::find(kGoals, target->Type, [](const auto& g) { return g.type; });
  if (goal == std::end(kGoals)) return target->Type;
  const StageTraits& traits = TraitsOf(target->StageType);
  const std::string kind = target->Id ? "" : traits.name;
  const std::string_view form = MayBeSwept(*target)                   ? "通关或扫荡%s"
                                : !kind.empty() && traits.isArenaLike ? "在%s获胜"
                                                                      : goal->text;
  const std::string name = goal->nameOf && kind.empty() ? goal->nameOf(target->Id) : kind;
  const std::string text = text::Format(form, {name});
  const bool isCounted = target->Count > 1 && target->Type != "NPC互动";  // there it is the gesture
  return isCounted ? text + text::Format(" %d/%d", {target->CompCount, target->Count}) : text;
}

namespace {

// ---- The panel in the city

// The next quest of the main chain, which may be for a higher level; none at its end.
const QuestRow* NextOfChain() {
  const QuestRow* const last = QuestRow::kTable.Find(TaskMgr().GetCurMainTaskId());
  return last ? last->Next.Find() : nullptr;
}

// The last stage of the main line that can be swept here; 0 if there is none.
int LastToSweep() {
  int last = 0;
  for (const auto& [id, stage] : StageRecords().stages) {
    const StageRow* const row = StageRow::kTable.Find(id);
    const bool isHere = row && row->type == STAGE_NORMAL_TYPE && row->ChapterID &&
                        !RadarMgr::OtherCityOf(row->ChapterID);
    if (isHere && StageRecords().CanSweep(id)) last = std::max(last, id);
  }
  return last;
}

// Without a quest of the main chain the stages go on.
std::string MeanwhileGoal() {
  if (!QuestRow::kTable.Find(TaskMgr().GetCurMainTaskId()) || !UserMgr().Hero()) return "";
  const QuestRow* const next = NextOfChain();
  if (!next) return "主线已完成，继续挑战关卡";
  if (UserMgr().Hero()->GetLevel() >= next->MinLV) return "";
  return text::Format(LastToSweep() ? "%d级后继续，去扫荡关卡吧" : "%d级后继续，先去挑战关卡",
                      {next->MinLV});
}

void ShowTasks(const clsCompBaseUI& panel) {
  const clsTaskData* const main = TaskMgr().GetMainTaskData();
  const auto& loops = TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP);
  const std::string goal = main ? GoalOf(*main) : MeanwhileGoal();
  panel.Show("Main"_n, !goal.empty());
  panel.Show("Loop"_n, !loops.empty());
  Table texts{{"MainName", main ? main->Cfg->name : "主线任务"}, {"MainGoal", goal}};
  if (!loops.empty()) {
    const clsTaskData& loop = loops.begin()->second;
    texts.Set("LoopName", text::Format("%s（第%d环）", {loop.Cfg->name, loop.LoopTimes}));
    texts.Set("LoopGoal", GoalOf(loop));
    const LoopQuests& ring = *LoopQuests::kTable;
    const int steps = static_cast<int>(ring.BASE_CFG.size());
    const Rewards prize =
        ring.GetRewards(TaskMgr().GetCurLoopRound(), steps - 1, UserMgr().Hero()->GetLevel());
    texts.Set("LoopPrize", text::Format("走完%d环，最后一环带来#r%s", {steps, NamesOf(prize, 2)}));
  }
  panel.FillTexts(texts);
}

// ---- The day's quests

void TakeTask(const clsTaskData& task) {
  const bool isElsewhere = task.Status == TASK_STATUS_HAS && !task.Cfg->TimeFrame;
  if (isElsewhere) ReleaseTaskView();
  TaskMgr().TaskGuide(&task);
}

// In the order of the list.
enum Turn { kToTake, kToDo, kLater, kDone };

Turn TurnOf(const clsTaskData& task) {
  if (task.Status == TASK_STATUS_END) return kDone;
  if (task.Cfg->TimeFrame) return task.Cfg->IsOpenAt(TimeMgr().GetTime()) ? kToTake : kLater;
  return task.Status == TASK_STATUS_SUB ? kToTake : kToDo;
}

Table DailyRecords() {
  std::vector<Table> records;
  for (const int id : cards().GetDueCards()) {
    const MonthCardRow& card = MonthCardRow::kTable.At(id);
    records.push_back(Table{{"Card", id},
                            {"Turn", +kToTake},
                            {"Name", card.name},
                            {"Goal", "每日领取"},
                            {"Act", "领取"},
                            {"Rewards", NamesOf({{ItemRow::kDiamonds, card.DailyRewardGold}})}});
  }
  const auto add = [&](const clsTaskData& task, const std::string& name, const Rewards& rewards) {
    records.push_back(Table{{"Id", task.Id},
                            {"Turn", +TurnOf(task)},
                            {"Name", name},
                            {"Goal", GoalOf(task)},
                            {"Rewards", NamesOf(rewards)},
                            {"Act", task.Status == TASK_STATUS_ACC ? "接受"
                                    : TurnOf(task) == kToDo        ? "前往"
                                                                   : "领取"}});
  };
  for (const auto& [id, task] : TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP)) {
    add(task, text::Format("第%d环 %s", {task.LoopTimes, task.Cfg->name}),
        TaskMgr().GetCurLoopRewardList());
  }
  for (const auto& [id, task] : TaskMgr().GetTaskDataByType(TASK_TYPE_DAILY)) {
    add(task, task.Cfg->name, task.Cfg->GetRewards(UserMgr().Hero()->GetLevel()));
  }
  std::ranges::stable_sort(records, {}, [](const Table& record) { return record["Turn"_n].Int(); });
  Table sorted;
  for (const Table& record : records) sorted.Push(record);
  return sorted;
}

void ListDailyTasks(clsCompBaseUI& view) {
  const auto fill = [](clsCompBaseUI& row, const Value& record) {
    const int turn = record["Turn"_n].Int();
    const Name button = turn == kToTake ? "TakeBtn"_n : "GoBtn"_n;
    row.Show("TakeBtn"_n, turn == kToTake);
    row.Show("GoBtn"_n, turn == kToDo);
    row.Show("DoneLab"_n, turn == kDone);
    if (const Value& card = record["Card"_n]) {
      return row.OnClick(button, Claims("s_month_card_get_reward"_n, {card}));
    }
    row.OnClick(button, [id = record["Id"_n].Int()] {
      if (const clsTaskData* const task = TaskMgr().GetTaskDataByTaskId(id)) TakeTask(*task);
    });
  };
  view.FillList("List"_n, "quest/dailyRow", DailyRecords(), fill);
}

// One that is full shows what was in it by bringing that.
void ShowDailyGiftPanel(int GiftId, int Status) {
  if (Status == +LivenessRow::kFull) return TaskMgr().ReqGetLivenessGifts({GiftId});
  itemFrames().ShowBoxView(LivenessRow::kTable.At(GiftId).GetRewards());
}

void ShowChests(clsCompBaseUI& view) {
  Table records;
  for (const LivenessRow& chest : LivenessRow::kTable) {
    const auto& gifts = TaskMgr().GetLivenssGifts();
    const auto gift = gifts.find(chest.id);
    const int status = gift == gifts.end() ? LivenessRow::kClosed : gift->second;
    records.Push(Table{{"Id", chest.id},
                       {"Points", chest.CondValue},
                       {"Status", status},
                       {"Text", status == LivenessRow::kTaken  ? "已领取"
                                : status == LivenessRow::kFull ? "可领取"
                                                               : "未达成"}});
  }
  view.FillList("Chests"_n, "quest/chest", records, [](clsCompBaseUI& row, const Value& record) {
    const int id = record["Id"_n].Int(), status = record["Status"_n].Int();
    row.Show("Mark"_n, status == LivenessRow::kFull);
    row.OnClick("Btn"_n, [&row, id, status] {
      row.Comp<CheckButton>("Btn"_n).SetCheck(false);
      ShowDailyGiftPanel(id, status);
    });
  });
  const int points = TaskMgr().GetCurLiveness(), total = TaskMgr().GetTotalLiveness();
  view.FillTexts(
      Table{{"Liveness", points}, {"Total", total}, {"Week", TaskMgr().GetWeekLiveness()}});
  view.Comp<ProgressBar>("Bar"_n).SetMaxValue(total);
  view.Comp<ProgressBar>("Bar"_n).SetValue(std::min(points, total));
}

// Before something is handed in: the quest, the item and how many.
void AskToGive(clsCompBaseUI& view, const Args& params) {
  const Value amount = params[2] ? params[2] : Value(1);
  view.FillTexts(Table{{"What", text::Format("%s ×%d", {ItemName(params[1].Int()), amount})}});
  view.OnClick("EnterBtn"_n, [&view, id = params[0].Int()] {
    uiMgr().Close(view);
    TaskMgr().SubTask(id);
  });
}

}  // namespace

std::unique_ptr<clsCompBaseUI> NewTaskTraceView() {
  auto panel = std::make_unique<clsCompBaseUI>();
  panel->OnCreate("quest/trace");
  panel->OnClick("MainBtn"_n, [] {
    if (TaskMgr().GetMainTaskData()) return TaskMgr().TaskGuide();
    npcTalk().MoveToStagePoint(NextOfChain() ? LastToSweep() : 0);
  });
  panel->OnClick("LoopBtn"_n, [] {
    const auto& loops = TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP);
    if (!loops.empty()) TaskMgr().TaskGuide(&loops.begin()->second);
  });
  panel->Follow(kTaskNews, [&panel = *panel] { ShowTasks(panel); });
  return panel;
}

// The day's quests with their chests, and what is asked before something is handed in.
void AddQuestViews(Client&) {
  uiMgr().Offer("TaskView"_n, "quest/view", [](clsCompBaseUI& view, const Args&) {
    TaskMgr().RequestTaskData(TASK_TYPE_DAILY);
    TaskMgr().ReqLiveness();
    std::vector<Name> news = kTaskNews;
    news.insert(news.end(), {"c_month_card_info", "c_month_card_get_reward"});
    view.Follow(news, [&view] { ListDailyTasks(view); });
    view.Follow(EventMgr(), {"TIME_POINT_CHANGE"_n}, [&view] { ListDailyTasks(view); });  // meals
    view.Follow({"c_liveness_returnliveness", "c_liveness_chests", "c_liveness_update"},
                [&view] { ShowChests(view); });
  });
  uiMgr().Offer("TaskGiveItemConfirm"_n, "quest/give", AskToGive);
  uiMgr().Offer("TaskGiveGoldConfirm"_n, "quest/give", AskToGive);
}

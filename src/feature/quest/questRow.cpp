#include "feature/quest/questRow.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "base/setting.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/buttons/exbtnRow.h"
#include "feature/funcOpenRow.h"
#include "feature/home/homeRows.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"

const RowTable<QuestRow> QuestRow::kTable("setting/task_cfg");
const OneRow<LoopQuests> LoopQuests::kTable("setting/loop_task_cfg");
const RowTable<LivenessRow> LivenessRow::kTable("setting/liveness_cfg");

namespace {

Rewards Joined(Rewards rewards, const Rewards& more) {
  rewards.insert(rewards.end(), more.begin(), more.end());
  return rewards;
}

// Coins and experience.
Rewards ForLevel(Rewards rewards, int level) {
  constexpr double kPlainUpTo = 20;
  for (Reward& reward : rewards) {
    const int item = reward.item.Int();
    if (item != ItemRow::kMoney && item != ItemRow::kExp) continue;
    reward.Amount = std::round(reward.Amount * std::max(level / kPlainUpTo, 1.0));
  }
  return rewards;
}

bool StandsInACity(int NpcId) {
  for (const auto& [order, city] : CONST()["MAIN_SCENES"_n]) {
    const std::vector<SceneFile::Npc>& npcs = SceneFile::kTable.At(city).NpcInfo;
    if (std::ranges::any_of(npcs, [&](const auto& npc) { return npc.id.Int() == NpcId; })) {
      return true;
    }
  }
  return false;
}

// What a quest asks for by gestures takes buttons. Of an NPC's, its Count is the right one.
bool HasButtonsFor(int quest, const QuestRow::Target& target) {
  const bool isForNpc = target.Type == "NPC互动";
  if (!isForNpc && target.Type != "场景互动" && target.Type != "师门采集") return true;
  for (const ExBtnGroupRow& group : ExBtnGroupRow::kTable) {
    if (group.TaskId.Int() != quest) continue;
    if (!isForNpc || std::ranges::count(group.BtnList, Id<ExBtnRow>(target.Count)) > 0) return true;
  }
  return false;
}

// Of the hero, at which what it asks for opens.
int LevelOf(const QuestRow::Target& target) {
  if (target.Type == "赏金猎人") {
    return NeededRow<BuildingRow, BuildingRow::kBountyHunter>().OpenLevel;
  }
  const StageType type = target.StageType;
  const StageLineRow* const line = StageLineRow::kTable.Find(+type);
  const Name view = TraitsOf(type).view;
  if (!line && view.Empty()) return 0;
  const FuncOpenRow* const feature =
      line ? FuncOpenRow::Find(line->Feature.Key()) : FuncOpenRow::OfView(view);
  return feature ? feature->TeamLvRe : 0;
}

}  // namespace

void QuestRow::Target::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Type);
  FIELDS(in, Id, Count, StageType);
  if (StageType >= kStageTypes) in.Complain("StageType", "no type of stage");
  in.CheckLater("Type", [Type = Type] { return IsKind(Type) ? "" : "unknown condition " + Type; });
  in.CheckWithin({"Count"}, 1);
  if (Type == "对话" || Type == "NPC互动") {
    in.CheckLater("Id", [npc = Id] { return StandsInACity(npc) ? "" : "stands in no city"; });
  }
  if (Type == "完成剧情") {
    in.CheckLater("Id", [chapter = Id] {
      return StoryGroup::OfChapter(chapter) ? "" : "the story has no such chapter";
    });
  }
  if (Type != "通关") return;
  in.CheckAs<::Id<StageRow>>({"Id"});
  in.CheckLater("Id", [stage = Id] {
    const StageRow* const row = StageRow::kTable.Find(stage);
    return !row || row->ChapterID ? "" : "nobody is offered that stage";
  });
  in.CheckLater("StageType", [stage = Id, type = StageType] {
    const StageRow* const row = StageRow::kTable.Find(stage);
    return !row || !type || row->type == type ? "" : "that stage is of another type";
  });
}

void QuestRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Cond);
  CheckRoom(in, "Name", 8);
  CheckHeroName(in);
  FIELDS(in, TaskType, Pre, Next, MinLV, Turn, AccNpc, SubNpc, DialogTask, DialogSub, TimeFrame,
         AccTalk, AccedTalk, DialogTalk, SubTalk, Rewards, VirtualCurrency, Strength, Liveness);
  in.CheckWithin({"Turn"}, 0, kTurns);
  if (Cond.empty()) in.Complain("Cond", "a quest asks for something");
  if (!in.IsTableCheck()) return;
  in.CheckLater([quest = *this] {
    const QuestRow* const next = quest.Next.Find();
    return next && next->Pre.Int() != quest.id ? "Next: that quest has another Pre" : "";
  });
  in.CheckLater([npc = AccNpc.Int()] {
    return !npc || StandsInACity(npc) ? "" : "nobody can accept it: its AccNpc stands in no city";
  });
  if (!AccNpc && std::ranges::count(Cond, "完成剧情", &Target::Type)) {
    in.Complain("AccNpc", "the way to a chapter of the story begins with them");
  }
  in.CheckLater([npc = SubNpc.Int()] {
    return !npc || StandsInACity(npc) ? "" : "nobody can end it: its SubNpc stands in no city";
  });
  in.CheckLater("Cond", [quest = *this] {
    const auto hasButtons = [&](const Target& target) { return HasButtonsFor(quest.id, target); };
    return std::ranges::all_of(quest.Cond, hasButtons) ? "" : "exbtn_cfg has no button for it";
  });
  in.CheckLater("MinLV", [quest = *this]() -> std::string {
    if (quest.TaskType == TASK_TYPE_LOOP) return "";
    int level = 0;
    for (const Target& target : quest.Cond) level = std::max(level, LevelOf(target));
    return std::max(quest.MinLV, 1) < level
               ? "what it asks for opens at level " + std::to_string(level)
               : "";
  });
  in.CheckLater("Cond", [quest = *this]() -> std::string {
    constexpr int kGrowth = 10;  // for so many levels the main chain may wait
    const bool isLoop = quest.TaskType == TASK_TYPE_LOOP;
    const FuncOpenRow* const ring = FuncOpenRow::Find("环任务"_n);
    if (isLoop && !ring) return "";
    const int hardest = isLoop ? ring->TeamLvRe : quest.MinLV + kGrowth;
    const bool isTooHard = std::ranges::any_of(quest.Cond, [&](const Target& target) {
      const StageRow* const stage = StageRow::kTable.Find(target.Type == "通关" ? target.Id : 0);
      return stage && stage->Level > hardest;
    });
    return isTooHard ? "who gets it at its level is stuck there, as that stage is too hard" : "";
  });
  if (TimeFrame && TimeFrame->first >= TimeFrame->second)
    in.Complain("TimeFrame", "it never comes");
  in.CheckLater([quest = *this]() -> std::string {
    const QuestRow* first = &quest;
    for (std::size_t step = 0; step < kTable.Size() && first->Pre; ++step) first = &*first->Pre;
    if (first->Pre) return "nobody can accept it: its chain has no beginning";
    const QuestRow* const pre = quest.Pre.Find();
    return pre && pre->Next.Int() != quest.id ? "nobody can accept it: its Pre has another Next"
                                              : "";
  });
}

bool QuestRow::IsOpenAt(double time) const {
  const int hour = host().time.Local(static_cast<std::int64_t>(time)).tm_hour;
  return TimeFrame && hour >= TimeFrame->first && hour < TimeFrame->second;
}

Rewards QuestRow::GetRewards(int level) const {
  ::Rewards rewards = Joined(Rewards, VirtualCurrency);
  if (Strength) rewards.emplace_back(ItemRow::kStamina, Strength);
  return TaskType == TASK_TYPE_DAILY ? ForLevel(rewards, level) : rewards;
}

void LoopQuests::Step::Read(RowReader& in) {
  FIELDS(in, Flag);
  for (Rewards ring; in.Field(std::to_string(rewards.size() + 1) + "RoundReward", ring);) {
    rewards.push_back(ring);
  }
}

void LoopQuests::Require::Read(RowReader& in) { REQUIRED_FIELDS(in, LevelRange, NeedRequire); }

void LoopQuests::Read(RowReader& in) { REQUIRED_FIELDS(in, BASE_CFG, TASK_REQUIRE); }

int LoopQuests::CountSteps() const {
  return static_cast<int>(std::ranges::count(BASE_CFG, false, &Step::Flag));
}

Rewards LoopQuests::GetRewards(int ring, int step, int level) const {
  if (ring < 0 || step < 0 || std::cmp_greater_equal(step, BASE_CFG.size())) return {};
  const std::vector<Rewards>& rewards = BASE_CFG[step].rewards;
  return std::cmp_less(ring, rewards.size()) ? ForLevel(rewards[ring], level) : Rewards();
}

std::optional<double> LoopQuests::GetGold(int Count, int level) const {
  const auto found = TASK_REQUIRE.find(Count);
  if (found == TASK_REQUIRE.end()) return {};
  for (const Require& require : found->second) {
    const auto [least, most] = require.LevelRange;
    if (level >= least && level <= most) return require.NeedRequire;
  }
  return {};
}

void LivenessRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Type, CondValue);
  FIELDS(in, Items, Vir);
}

Rewards LivenessRow::GetRewards() const { return Joined(Items, Vir); }

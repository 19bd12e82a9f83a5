/*
 * Builds the goal pages of the expedition, one page per level, from what StageRecords() holds. A
 * page lists the layers with their state, supplies after a win, and an entry that starts a run.
 * Claims send requests, and the pages are built anew from the records.
 */
#include "feature/expedition.h"

#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/services.h"
#include "core/text.h"
#include "feature/activity/goals.h"
#include "feature/badge.h"
#include "feature/expeditionRows.h"
#include "feature/growth/lineUp.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"

namespace {

using Expedition = clsStageRecords::Expedition;
using Layer = Expedition::Layer;

const Expedition& Told() { return StageRecords().told.expedition; }

// How many layers of a level the run has won.
int LayersWon(const Expedition::LevelInfo& info) {
  return static_cast<int>(std::ranges::count_if(
      info.layers, [](const Layer& layer) { return layer.Status != Layer::kAhead; }));
}

// Another run gives up the one that is under way.
Goal NewRun(const ExpeditionRow& level) {
  const GrowthStep step = ExpeditionRow::RunAfter(Told().Times);
  const auto run = Told().levels.find(Told().Level);
  // With no current level in the records, the run counts as complete, so no run is under way and
  // no confirmation is asked.
  const int won = run == Told().levels.end() ? ExpeditionRow::kLayers : LayersWon(run->second);
  const bool isUnderWay = won < ExpeditionRow::kLayers;
  Goal goal{.text = isUnderWay ? "重新出征" : "率队出征",
            .action = "出征",
            .isQuiet = true,
            .note = step.barrier.empty() ? "所有伙伴恢复如初，从第1层开始" : step.barrier};
  // With a barrier the goal keeps its default state and gets no claim; the note tells the reason.
  if (!step.barrier.empty()) return goal;
  goal.state = Goal::kReady;
  if (!step.price.empty()) goal.price = step.price.front();
  const Closure<void()> begin = Claims("s_expedition_stage_open", {level.id});
  goal.claim = begin;
  if (isUnderWay) {
    goal.claim = [begin, won] {
      // The run stands at the layer after the last one won: with 3 won, the question names layer
      // 4.
      MessageMgr().Ask(text::Format("放弃已到第%d层的出征，重新开始？", {won + 1}), begin);
    };
  }
  return goal;
}

Goal LayerOf(const ExpeditionRow& level, int number, const Layer& layer) {
  std::string note = layer.Star ? text::Format("最佳%d星   ", {layer.Star}) : "";
  if (level.HasPiece(number)) note += "另得一件" + level.PieceName;
  return {.text = text::Format("第%d层  %s",
                               {number, StageRow::kTable.At(level.StageOf(number)).WinEventStr}),
          .rewards = UpdateNumByVip(level.Prize),
          .action = "挑战",
          .done = "已通过",
          .isQuiet = true,
          .note = note};
}

void AddSupplies(std::vector<Goal>& goals, int layer) {
  for (const SupplyRow& supply : SupplyRow::kTable) {
    goals.push_back({.text = supply.name,
                     .state = Goal::kReady,
                     .claim = Claims("s_expedition_stage_buy_attr", {layer, supply.id}),
                     .action = "购买",
                     .price = {ItemRow::kExpeditionMoney, supply.Price},
                     .note = supply.Text});
  }
}

std::vector<Goal> LayersOf(const ExpeditionRow& level, const Expedition::LevelInfo& info) {
  const int won = LayersWon(info);
  // A run belongs to one level at a time, so on the pages of other levels no layer can be fought.
  const bool isRunning = Told().Level == level.id && won < ExpeditionRow::kLayers;
  std::vector<Goal> goals;
  for (int number = 1; std::cmp_less_equal(number, info.layers.size()); ++number) {
    Goal& goal = goals.emplace_back(LayerOf(level, number, info.layers[number - 1]));
    if (number <= won) goal.state = Goal::kTaken;
    // In a running level with 2 layers won, layers 1 and 2 are taken, layer 3 is ready and the
    // later ones keep the default state.
    if (!isRunning || number != won + 1) continue;
    goal.state = Goal::kReady;
    // `level` is held by reference, which works because the row lives in ExpeditionRow::kTable;
    // `number` changes with the loop and must be copied.
    goal.claim = [&level, number] {
      ChooseLineUp(level.StageOf(number), "s_start_expedition_stage", {level.id, number});
    };
  }
  // Supplies depend on the last layer won still having exactly the status kWon; LayersWon() also
  // counts other statuses that are not kAhead.
  if (isRunning && won > 0 && info.layers[won - 1].Status == Layer::kWon) AddSupplies(goals, won);
  // A run with no layer won and no companion on record is still at its start, so starting it over
  // is not offered.
  const bool isFresh = won == 0 && MercenaryMgr().GetExpeditionMercenaryInfos().Empty();
  if (!isRunning || !isFresh) goals.push_back(NewRun(level));
  return goals;
}

std::vector<GoalPage> Levels() {
  std::vector<GoalPage> pages;
  for (const auto& [id, info] : Told().levels) {
    // The page keeps the id alone and looks up the level at each call, so it shows the current
    // records and not those of the moment the page was made.
    pages.push_back({text::Format("第%d级  %d星", {id, info.Star}), [id = id] {
                       return LayersOf(ExpeditionRow::kTable.At(id), Told().levels.at(id));
                     }});
  }
  return pages;
}

}  // namespace

void OfferExpedition() {
  OfferGoals("FBExpeditionView"_n, "文明之战",
             {"c_expedition_get_base_info", "c_expedition_stage_buy_attr"}, Levels);
  wounds().Follow(STAGE_EXPEDITION_TYPE,
                  [](int companion) { return MercenaryMgr().GetExpeditionHp(companion); });
  RedDotMgr().Answer(314, [] { return Told().FreeTimes; });
}

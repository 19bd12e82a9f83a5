// What the server tells of the stages outside the fight: their lists and counts.

#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/rpc/stageRpc.h"
#include "combat/simulation.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/views.h"

namespace {

// ---- Chapters and stories

void c_chapterstage_list(const Value& Ids, const Value& Statuses, const Value& Scores,
                         const Value& LeftTimes, const Value& ResetTimes) {
  for (const auto& [i, id] : Ids) {
    clsStageRecords::Stage& stage = StageRecords().stages[id.Int()];
    const int before = std::exchange(stage, {Statuses[i].Int(), Scores[i].Int(), LeftTimes[i].Int(),
                                             ResetTimes[i].Int()})
                           .status;
    // What the list of a login tells for the first time is no news.
    if (before && before != clsStageRecords::STATUS_CLEAR &&
        stage.status == clsStageRecords::STATUS_CLEAR) {
      EventMgr().DispatchEvent("STAGE_PASS_FIRST"_n, {id});
    }
  }
  EventMgr().DispatchEvent("StageDataChange"_n);
  UserMgr().DispatchEvent("UpdateSource"_n);
}

void c_chapterstage_reset(int StageId, int Flag) {
  if (Flag != 1) return;
  auto& stages = StageRecords().stages;
  if (!stages.contains(StageId)) Fail("no record of stage " + std::to_string(StageId));
  stages[StageId].LeftTimes = StageRow::kTable.At(StageId).DayTimes;
  ++stages[StageId].ResetTimes;
  StageRecords().DispatchEvent("UpdateStageAttribute"_n, {StageId});
}

constexpr int kHeroStories = 2, kDramaStages = 3;  // kinds of daily counts

void c_stage_info(const Value& Info) {
  clsStageRecords::Told& told = StageRecords().told;
  for (const auto& [place, counts] : Info) {
    if (counts["Type"_n] == kDramaStages) told.DramaTimes = counts["Times"_n].Int();
    if (counts["Type"_n] != kHeroStories) continue;
    told.FigureTimes = counts["Times"_n].Int();
    told.FigureResetTimes = counts["ResetTimes"_n].Int();
    told.FigureBuyTimes = counts["BuyTimes"_n].Int();
    StageRecords().DispatchEvent("UpdateTimes"_n);
  }
}

void c_buy_hero_story_times(int Flag, int BuyTimes, int LeftTimes) {
  constexpr int kBought = 1174;
  if (Flag != 1) return;
  StageRecords().told.FigureTimes = LeftTimes;
  StageRecords().told.FigureBuyTimes = BuyTimes;
  StageRecords().DispatchEvent("UpdateTimes"_n);
  MessageMgr().AddMessageById(kBought);
}

void c_hero_story_reset(int Result) {
  if (Result != 1) return;
  const Value times = ALLSETTING("STAGE_CFG"_n)["StageInfoCfg"_n][kHeroStories]["Times"_n];
  StageRecords().told.FigureTimes = times.Int(5);
  StageRecords().DispatchEvent("UpdateTimes"_n);
}

// ---- Trials

void c_trialstage_list(const Value& Ids, const Value& Statuses, const Value& Stars,
                       const Value& FirstRewards, const Value& LeftTimes) {
  clsStageRecords& records = StageRecords();
  for (const auto& [i, id] : Ids) {
    records.trialStages[id.Int()] = {Statuses[i].Int(), Stars[i].Int(), FirstRewards[i] == 1};
  }
  for (const auto& [place, trial] : LeftTimes) {
    records.trials[trial["TrialId"_n].Int()] = {trial["Times"_n].Int(), trial["BuyTimes"_n].Int()};
  }
  if (UserMgr().Hero()) UserMgr().Hero()->DispatchEvent("c_trialstage_list"_n);
}

// BuyTimes counts all purchases so far.
void c_trialstage_buy(int TrialId, int BuyTimes) {
  auto& trials = StageRecords().trials;
  if (!trials.contains(TrialId)) Fail("no record of trial " + std::to_string(TrialId));
  clsStageRecords::Trial& trial = trials[TrialId];
  trial = {Value(1.0 * trial.Times + BuyTimes - trial.BuyTimes).Int(), BuyTimes};
  if (UserMgr().Hero()) UserMgr().Hero()->DispatchEvent("c_trialstage_buy"_n);
}

// ---- Duels

void c_arena_fight(int StageId, const Value& /*Uid*/, int Section, int Rank) {
  simulation().rank = {Section, Rank};
  if (StageId == 0) return UserMgr().DispatchEvent("CloseThreateFrame"_n);
  ReleaseAthleticsView();
  UserMgr().DispatchEvent("NeedShowView"_n, {"AthleticsView"});
}

void c_guild_pvp_fight(const Value& /*StageId*/, const Value& /*Uid*/) {
  UserMgr().DispatchEvent("RefreshMainView"_n);
}

}  // namespace

void InstallStageListHandlers() {
  clsStageRecords::Told& told = StageRecords().told;
  INSTALL_HANDLER(c_chapterstage_list);
  INSTALL_HANDLER(c_chapterstage_reset);
  INSTALL_HANDLER(c_stage_info);
  INSTALL_HANDLER(c_buy_hero_story_times);
  INSTALL_HANDLER(c_hero_story_reset);
  KEEP(c_get_chapter_donate, told.DrawChapterList);
  INSTALL_HANDLER(c_trialstage_list);
  INSTALL_HANDLER(c_trialstage_buy);
  INSTALL_HANDLER(c_arena_fight);
  INSTALL_HANDLER(c_guild_pvp_fight);
}

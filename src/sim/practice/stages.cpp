// The way into a stage and out, and its rewards.

#include "sim/practice/stages.h"

#include <algorithm>

#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "screen/scene/mapResRow.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

struct ClearedStages {
  LASTS(ClearedStages, stars, sweeps, today)

  explicit ClearedStages(const Caller& me) {
    for (const auto& [place, id] : me.role["Cleared"_n]) stars[id.Int()] = StageRow::kStars;
  }

  std::map<int, int> stars;   // the best of each
  std::map<int, int> sweeps;  // of today
  int today = PracticeServer::Today();

  int TriesLeft(const StageRow& row) {
    if (std::exchange(today, PracticeServer::Today()) != today) sweeps.clear();
    return row.DayTimes - sweeps[row.id];
  }
};

// What has been rolled is noted for the win.
Table RollDrops(const std::vector<StageDrop>& drops, Rewards& all) {
  Table rolled;
  for (const StageDrop& drop : drops) {
    if (host().time.Random(1, 100) > drop.Chance) continue;
    for (const Reward& reward : GetRewardListByBonusId(drop.Rule.Key())) {
      all.push_back(reward);
      rolled.Push(Table{{"ItemId", reward.item.Int()}, {"Count", reward.Amount}});
    }
  }
  return rolled;
}

// All that its monsters carry: who smashes a crate has seen the coins.
double CoinsOf(const StageRow& row) {
  double coins = 0;
  for (const Id<SceneFile>& file : row.SrcIds) {
    for (const SceneFile::Monster& ball : file->MonsterInfo) {
      coins += ball.Money * ball.Amount * ball.Times;
    }
  }
  return coins;
}

// A client stays where it is rather than go to a place that it does not know.
bool HasPlaces(const StageRow& row) {
  return std::ranges::all_of(row.SrcIds, [](const Id<SceneFile>& scene) {
    return scene.Find() && MapResRow::kTable.Find(scene.Key());
  });
}

void s_chapterstage_list(Caller& me) {
  ClearedStages& stages = me.State<ClearedStages>();
  const std::map<int, int>& best = stages.stars;
  Table ids, statuses, scores, leftTimes, resetTimes;
  for (const StageRow& row : StageRow::kTable) {
    if (!row.ChapterID) continue;
    const auto cleared = best.find(row.id);
    const bool isCleared = cleared != best.end();
    ids.Push(row.id);
    statuses.Push(+(isCleared ? clsStageRecords::STATUS_CLEAR : clsStageRecords::STATUS_ALLOW));
    scores.Push(isCleared ? cleared->second : 0);
    leftTimes.Push(stages.TriesLeft(row));
    resetTimes.Push(0);
  }
  me.Send("c_chapterstage_list"_n, {ids, statuses, scores, leftTimes, resetTimes});
}

void s_start_chapterstage(Caller& me, int StageId, int DramaId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row || !HasPlaces(*row)) return me.Refuse();
  EnterStage(me, *row, DramaId);
}

void s_chapterstage_sweep(Caller& me, int StageId, int Times, int /*ItemId*/, double /*Amount*/) {
  constexpr int kMostAtOnce = 10;
  constexpr int kSweeping = 12;                                           // in openfunc_cfg
  constexpr int kTooTired = 912, kNoTriesLeft = 915, kTooFewStars = 946;  // in feedback_cfg
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row || Times < 1 || Times > kMostAtOnce || !IsFeatureOpen(me, kSweeping)) return me.Refuse();
  ClearedStages& stages = me.State<ClearedStages>();
  const auto best = stages.stars.find(StageId);
  if (best == stages.stars.end() || best->second < StageRow::kStars) return me.Refuse(kTooFewStars);
  if (me.Get("Strength"_n) < row->EnterStrength * Times) return me.Refuse(kTooTired);
  if (Times > stages.TriesLeft(*row)) return me.Refuse(kNoTriesLeft);
  stages.sweeps[StageId] += Times;
  Table swept;
  for (int i = 0; i < Times; ++i) {
    Rewards found;
    for (const auto* const drops : {&row->MonsterDrop, &row->BossDrop, &row->StagePassDrop}) {
      RollDrops(*drops, found);
    }
    Table info;
    for (const Reward& reward : found) {
      me.Give(reward.item.Int(), reward.Amount);
      info.Push(Table{{"Id", reward.item.Int()}, {"Amount", reward.Amount}});
    }
    swept.Push(Table{{"info", info}});
  }
  me.Add("Strength"_n, -row->EnterStrength * Times);
  me.Add("Money"_n, row->RewardMoney * Times);
  me.AddExp(row->RewardExp * Times);
  me.server.Raise(me, StageSwept{*row, Times});
  // Last, as the client counts back from what the hero has.
  me.Send("c_sweep_stage"_n, {StageId, Times, swept, stages.TriesLeft(*row)});
}

// It may be told again, if the answer was lost, and pays once.
void s_finish_stage(Caller& me, int StageId, double /*Time*/, int Stars) {
  if (!me.run || me.run->shared || StageId != me.run->stage->id) return me.Refuse();
  WinStage(me, Stars);
  me.Send("c_end_chapterstage"_n, {StageId});
}

void EndDuel(Caller& me, const Args& fields) {
  const StageRow* const row = me.run ? me.run->stage : nullptr;
  if (!row || !row->Traits().isArenaLike) return me.Refuse();
  const bool isWon = fields[2] == 1, isNews = !me.run->isOver;
  if (isWon) WinStage(me, StageRow::kStars);
  me.run->isOver = true;
  if (isNews) me.server.Raise(me, DuelOver{*row, isWon});
  me.Send(row->type == STAGE_ARENA_TYPE       ? "c_arena_fight_end"_n
          : row->type == STAGE_GUILD_PVP_TYPE ? "c_guild_pvp_fight_end"_n
                                              : "c_explore_fight_end"_n,
          {isWon ? 1 : 0});
}

void s_hero_reborn(Caller& me, int /*StageId*/, int /*GoldFlag*/) {
  if (!me.run || me.run->revivals >= me.run->stage->RebornTimes.value_or(0)) return me.Refuse();
  SharedStage* const shared = me.run->shared.get();
  const ObjUid uid = ToObjUid(me.Uid());
  if (shared && !shared->MayRevive(uid)) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, RebornCost(me.run->stage->type, me.run->revivals))) return;
  ++me.run->revivals;
  if (shared) return shared->Revive(uid);
  me.Send("c_hero_reborn"_n, {1, me.run->stage->id, me.Uid(), 1});
}

void LeaveStage(Caller& me, const Args& /*fields*/) {
  if (!me.run) return me.Refuse();
  me.server.TellMissed(me);
  me.run->leadsBack ? me.run->leadsBack(me) : GoBack(me);
}

void KeepStars(Caller& me, const StageWon& won) {
  int& best = me.State<ClearedStages>().stars[won.stage.id];
  best = std::max(best, won.stars);
  s_chapterstage_list(me);
}

}  // namespace

int BestOf(Caller& me, int StageId) {
  const std::map<int, int>& stars = me.State<ClearedStages>().stars;
  const auto best = stars.find(StageId);
  return best == stars.end() ? 0 : best->second;
}

void EnterStage(Caller& me, const StageRow& row, int DramaId, int level) {
  if (row.NotLocalMode) return me.JoinStage(row);
  me.EnterPlace(row.SrcIds.front().Key());
  me.run = Caller::Run{&row, DramaId, level > 0 ? level : row.Level,
                       me.server.City().AllocSceneObjUid()};
  Rewards& drops = me.run->drops;
  me.Send("c_drop_stage"_n, {Table{{"Monster", RollDrops(row.MonsterDrop, drops)},
                                   {"Boss", RollDrops(row.BossDrop, drops)},
                                   {"StagePassDrop", RollDrops(row.StagePassDrop, drops)}}});
  TellStage(me, false);
}

void TellStage(Caller& me, bool isReconnect) {
  const StageRow& row = *me.run->stage;
  me.Send("c_stage_enter"_n, {row.id, me.run->uid, me.run->level, PracticeServer::Now(),
                              me.run->DramaId, isReconnect ? 1 : 0});
}

const std::map<int, int>& StageStars(Caller& me) { return me.State<ClearedStages>().stars; }

double StarsOf(Caller& me) {
  double sum = 0;
  for (const auto& [id, stars] : StageStars(me)) sum += stars;
  return sum;
}

void WinStage(Caller& me, int stars) {
  if (std::exchange(me.run->isOver, true)) return;
  const StageRow& row = *me.run->stage;
  stars = std::clamp(stars, 1, StageRow::kStars);
  me.Add("Money"_n, row.RewardMoney + CoinsOf(row));
  me.AddExp(row.RewardExp);
  for (const Reward& drop : me.run->drops) me.Give(drop.item.Int(), drop.Amount);
  if (row.type == STAGE_MONSTERNEST_TYPE) me.Send("c_nest_reward"_n, {0, Table()});
  me.server.Raise(me, StageWon{row, stars});
}

void AnswerStages(PracticeServer& server) {
  ANSWER(s_chapterstage_list);
  ANSWER(s_start_chapterstage);
  ANSWER(s_chapterstage_sweep);
  ANSWER(s_finish_stage);
  ANSWER(s_hero_reborn);
  for (const char* const request :
       {"s_arena_fight_end", "s_explore_fight_end", "s_guild_pvp_fight_end"}) {
    server.Answer(request, EndDuel);
  }
  for (const char* const request :
       {"s_leave_chapterstage", "s_leave_trialstage", "s_leave_onhookstage", "s_leave_neststage",
        "s_leave_expedition_stage", "s_leave_adventure_stage", "s_leave_christmas_stage",
        "s_leave_lucky_stage", "s_leave_arena", "s_leave_explore_stage", "s_leave_stage",
        "s_pvp_quit"}) {
    server.Answer(request, LeaveStage);
  }
  server.OnLogin(s_chapterstage_list);
  server.On(KeepStars);
  server.On<DayBegan>([](Caller& me, const DayBegan&) { s_chapterstage_list(me); });
}

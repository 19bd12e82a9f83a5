// The way into a stage and out, and its rewards.

#include "sim/practice/stages.h"

#include <algorithm>

#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "screen/scene/mapResRow.h"
#include "sim/practice/nest.h"
#include "sim/practice/rewards.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

struct ClearedStages {
  LASTS(ClearedStages, stars)

  explicit ClearedStages(const Caller& me) {
    for (const auto& [place, id] : me.role["Cleared"_n]) stars[id.Int()] = StageRow::kStars;
  }

  std::map<int, int> stars;  // the best of each
};

// A try is taken when a stage is won or swept.
struct TriesOfToday {
  LASTS(TriesOfToday, day, taken)

  int day = 0;
  std::map<int, int> taken;  // by stage

  int LeftFor(const StageRow& row) const {
    const StageLineRow* const line = row.Line();
    const bool areShared = line && line->Times;
    int left = areShared ? line->Times : row.DayTimes;
    for (const auto& [id, times] : taken) {
      const StageRow* const other = StageRow::kTable.Find(id);
      if (id == row.id || (areShared && other && other->Line() == line)) left -= times;
    }
    return std::max(left, 0);
  }
};

int TriesLeft(Caller& me, const StageRow& row) {
  return row.type == STAGE_MONSTERNEST_TYPE ? NestVisitsOf(me)
                                            : OfToday<TriesOfToday>(me).LeftFor(row);
}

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
  const auto add = [&coins](const std::vector<SceneFile::Monster>& balls) {
    for (const SceneFile::Monster& ball : balls) coins += ball.Money * ball.Amount * ball.Times;
  };
  for (const Id<SceneFile>& file : row.SrcIds) add(file->MonsterInfo);
  add(row.MoreMonsters);
  return coins;
}

// A client stays where it is rather than go to a place that it does not know.
bool HasPlaces(const StageRow& row) {
  return std::ranges::all_of(row.SrcIds, [](const Id<SceneFile>& scene) {
    return scene.Find() && MapResRow::kTable.Find(scene.Key());
  });
}

constexpr int kTooTired = 912, kNoTriesLeft = 915, kTooFewStars = 946;  // in feedback_cfg

bool IsOpen(Caller& me, const StageRow& row) {
  const StageLineRow* const line = row.Line();
  const StageRow* const before = row.Before();
  return !line || (IsFeatureOpen(me, line->Feature.Int()) && (!before || BestOf(me, before->id)));
}

// Those that are open.
void s_chapterstage_list(Caller& me) {
  Table ids, statuses, scores, leftTimes, resetTimes;
  for (const StageRow& row : StageRow::kTable) {
    if (!row.ChapterID || !IsOpen(me, row)) continue;
    const int stars = BestOf(me, row.id);
    ids.Push(row.id);
    statuses.Push(+(stars ? clsStageRecords::STATUS_CLEAR : clsStageRecords::STATUS_ALLOW));
    scores.Push(stars);
    leftTimes.Push(TriesLeft(me, row));
    resetTimes.Push(0);
  }
  me.Send("c_chapterstage_list"_n, {ids, statuses, scores, leftTimes, resetTimes});
}

// Any other stage has a way of its own.
void s_start_chapterstage(Caller& me, int StageId, int DramaId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  const bool isOffered = row && (row->ChapterID || row->type == STAGE_NORMAL_TYPE);
  if (!isOffered || !HasPlaces(*row) || !IsOpen(me, *row)) return me.Refuse();
  if (row->Line() || row->type == STAGE_MONSTERNEST_TYPE) {
    if (!TriesLeft(me, *row)) return me.Refuse(kNoTriesLeft);
    if (me.Get("Strength"_n) < row->EnterStrength) return me.Refuse(kTooTired);
  }
  EnterStage(me, *row, DramaId);
}

void s_chapterstage_sweep(Caller& me, int StageId, int Times, int /*ItemId*/, double /*Amount*/) {
  constexpr int kMostAtOnce = 10;
  constexpr int kSweeping = 12;  // in openfunc_cfg
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row || Times < 1 || Times > kMostAtOnce || !IsFeatureOpen(me, kSweeping)) return me.Refuse();
  if (BestOf(me, StageId) < StageRow::kStars) return me.Refuse(kTooFewStars);
  Times = std::min(Times, TriesLeft(me, *row));
  if (Times == 0) return me.Refuse(kNoTriesLeft);
  if (me.Get("Strength"_n) < row->EnterStrength * Times) return me.Refuse(kTooTired);
  OfToday<TriesOfToday>(me).taken[StageId] += Times;
  Table swept;
  for (int i = 0; i < Times; ++i) {
    Rewards found;
    for (const auto* const drops : {&row->MonsterDrop, &row->BossDrop, &row->StagePassDrop}) {
      RollDrops(*drops, found);
    }
    Table info;
    GiveWon(me, found);
    for (const Reward& reward : found) {
      info.Push(Table{{"Id", reward.item.Int()}, {"Amount", reward.Amount}});
    }
    swept.Push(Table{{"info", info}});
  }
  me.Add("Strength"_n, -row->EnterStrength * Times);
  me.Add("Money"_n, row->RewardMoney * Times);
  me.AddExp(row->RewardExp * Times);
  me.server.Raise(me, StageSwept{*row, Times});
  s_chapterstage_list(me);
  // Last, as the client counts back from what the hero has.
  me.Send("c_sweep_stage"_n, {StageId, Times, swept, TriesLeft(me, *row)});
}

// It may be told again, if the answer was lost, and pays once.
void s_finish_stage(Caller& me, int StageId, double /*Time*/, int Stars) {
  if (!me.run || me.run->shared || StageId != me.run->stage->id) return me.Refuse();
  WinStage(me, Stars);
  if (me.run->stage->type == STAGE_MONSTERNEST_TYPE) ShowNestFinds(me);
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
  const Table prices = CONST()["STAGE_CONST"_n]["STAGE_REBORN_COST"_n].AsTable();
  const std::size_t time = std::min<std::size_t>(me.run->revivals + 1, prices.Count());
  if (!me.Pay(ItemRow::kDiamonds, prices[time].Number())) return;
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
  const StageRow& row = won.stage;
  int& best = me.State<ClearedStages>().stars[row.id];
  best = std::max(best, won.stars);
  if (row.Line()) {
    ++OfToday<TriesOfToday>(me).taken[row.id];
    me.Set("Strength"_n, std::max(me.Get("Strength"_n) - row.EnterStrength, 0.0));
  }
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

double StarsOf(Caller& me, Name line) {
  double sum = 0;
  const std::vector<int>& chapters = RadarMgr::GetChapterList(me.server.City().GetId(), line);
  for (const auto& [id, stars] : StageStars(me)) {
    const StageRow* const row = StageRow::kTable.Find(id);
    if (row && std::ranges::count(chapters, row->ChapterID) > 0) sum += stars;
  }
  return sum;
}

double StarsOf(Caller& me) { return StarsOf(me, "主线"_n) + StarsOf(me, "精英"_n); }

void WinStage(Caller& me, int stars) {
  if (std::exchange(me.run->isOver, true)) return;
  const StageRow& row = *me.run->stage;
  stars = std::clamp(stars, 1, StageRow::kStars);
  me.Add("Money"_n, row.RewardMoney + CoinsOf(row));
  me.AddExp(row.RewardExp);
  GiveWon(me, me.run->drops);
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
  server.On<FeatureOpened>([](Caller& me, const FeatureOpened&) { s_chapterstage_list(me); });
}

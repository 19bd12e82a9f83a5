// The way into a stage and out, and its rewards.

#include "sim/practice/stages.h"

#include <algorithm>
#include <cmath>

#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/play/expeditionRows.h"
#include "screen/scene/mapResRow.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/arena.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/hero.h"
#include "sim/practice/play/nest.h"
#include "sim/practice/play/trialCards.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

struct ClearedStages {
  static constexpr std::string_view kKeptAs = "ClearedStages";
  // Before the main line had an order, an account could enter all of it: up to that stage.
  void Read(RowReader& in) {
    openUpTo = 108;
    FIELDS(in, stars, openUpTo);
    in.IgnoreRest();
  }
  void Write(RowWriter& out) const { WRITE_FIELDS(out, stars, openUpTo); }

  explicit ClearedStages(const Account& me) {
    for (const auto& [place, id] : me.role["Cleared"_n]) stars[id.Int()] = StageRow::kStars;
    const int wars = me.role["Wars"_n].Int();
    for (const ExpeditionRow& war : ExpeditionRow::kTable) {
      if (war.id > wars) continue;
      for (int layer = 1; layer <= ExpeditionRow::kLayers; ++layer) {
        stars[war.StageOf(layer)] = StageRow::kStars;
      }
    }
    const int level = me.role["ClearedLevel"_n].Int();
    if (level == 0) return;
    for (const StageRow& stage : StageRow::kTable) {
      if (stage.ChapterID && stage.Level <= level) stars[stage.id] = StageRow::kStars;
    }
  }

  std::map<int, int> stars;  // the best of each
  int openUpTo = 0;          // of the main line, whatever has been won
};

// What has been rolled is noted for the win.
Table RollDrops(const std::vector<StageDrop>& drops, int level, Rewards& all) {
  Table rolled;
  for (const StageDrop& drop : drops) {
    if (level < drop.Level || host().time.Random(1, 100) > drop.Chance) continue;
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

// How many times a stage brings its money and finds: at weekends trials bring them twice.
int SharesOf(Account& me, const StageRow& row, double begin) {
  return row.type == STAGE_TRIAL_TYPE && RunningActivity(me, Schedule::kDoubleIncome, begin) ? 2
                                                                                             : 1;
}

// None for any other stage, which has a way of its own.
const StageRow* FindOffered(int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  return row && (row->ChapterID || row->type == STAGE_NORMAL_TYPE) ? row : nullptr;
}

void s_start_chapterstage(Account& me, int StageId, int DramaId) {
  const StageRow* const row = FindOffered(StageId);
  const bool isInAnother = me.run && me.run->stage != row;  // the same may begin anew
  if (!row || !HasPlaces(*row) || isInAnother) return me.Refuse();
  if (MayEnter(me, *row)) EnterStage(me, *row, DramaId);
}

void s_chapterstage_sweep(Account& me, int StageId, int Times, int /*ItemId*/, double /*Amount*/) {
  constexpr int kMostAtOnce = 10;
  constexpr int kTooTired = 912, kNoTriesLeft = 915, kTooFewStars = 946;  // in feedback_cfg
  const StageRow* const row = FindOffered(StageId);
  if (!row || Times < 1 || Times > kMostAtOnce) return me.Refuse();
  if (IsClosed(me, "扫荡")) return;
  if (BestOf(me, StageId) < StageRow::kStars) return me.Refuse(kTooFewStars);
  Times = std::min(Times, TriesLeft(me, *row));
  if (Times == 0) return me.Refuse(kNoTriesLeft);
  if (row->EnterStrength > 0) {
    const double affordable = me.Get("Strength"_n) / row->EnterStrength;
    Times = static_cast<int>(std::clamp<double>(affordable, 0, Times));
  }
  if (Times == 0) return me.Refuse(kTooTired);
  TakeTries(me, *row, Times);
  const int shares = SharesOf(me, *row, PracticeServer::Now());
  Table swept;
  for (int i = 0; i < Times; ++i) {
    Rewards found;
    RollDrops(row->AllDrops(), me.role["Level"_n].Int(), found);
    for (Reward& reward : found) reward.Amount *= shares;
    // The client counts one share of money by itself.
    if (shares > 1) found.emplace_back(ItemRow::kMoney, row->RewardMoney * (shares - 1));
    GiveWon(me, found);
    swept.Push(Table{{"info", ListRewards(found)}});
  }
  SpendStamina(me, row->EnterStrength * Times);
  me.Add("Money"_n, row->RewardMoney * Times);
  me.AddExp(row->RewardExp * Times);
  me.server.Raise(me, StageSwept{*row, Times});
  TellStages(me);
  // Last, as the client counts back from what the hero has.
  me.Send("c_sweep_stage"_n, {StageId, Times, swept, TriesLeft(me, *row)});
}

// The one that its client runs.
bool IsIn(Account& me, int StageId) {
  return me.run && !me.run->shared && StageId == me.run->stage->id;
}

// It may be told again, if the answer was lost, and pays once.
void s_finish_stage(Account& me, int StageId, double /*Time*/, int Stars) {
  if (!IsIn(me, StageId) || me.run->stage->type == STAGE_TRIAL_TYPE) return me.Refuse();
  WinStage(me, Stars);
  if (me.run->stage->type == STAGE_MONSTERNEST_TYPE) ShowNestFinds(me);
  if (me.run->stage->type == STAGE_ONHOOK_TYPE) {
    me.Send("c_trial_reward_list"_n, {StageId, ListRewards(me.run->drops)});
  }
  me.Send("c_end_chapterstage"_n, {StageId});
}

// The same of a trial, which pays by the percent of its monsters that have fallen.
void s_end_trialstage(Account& me, int StageId, double /*Time*/, int Stars, int Rate, int Kills) {
  if (!IsIn(me, StageId) || me.run->stage->type != STAGE_TRIAL_TYPE) return me.Refuse();
  WinStage(me, Stars, std::clamp(Rate, 0, 100) / 100.0);
  TellTrialCards(me);
  me.Send("c_trial_reward_list"_n, {StageId, ListRewards(me.run->drops)});
  me.Send("c_end_trialstage"_n, {StageId, std::to_string(Rate), Kills});
}

void EndDuel(Account& me, const Args& fields) {
  const StageRow* const row = me.run ? me.run->stage : nullptr;
  if (!row || !row->Traits().isArenaLike) return me.Refuse();
  const bool isWon = fields[2] == 1, isNews = !me.run->isOver;
  if (isWon) WinStage(me, StageRow::kStars);
  me.run->isOver = true;
  if (isNews && fields[3]) me.server.Raise(me, WoundsToKeep{fields[3]});
  if (isNews) me.server.Raise(me, DuelOver{*row, isWon});
  me.Send(row->type == STAGE_ARENA_TYPE       ? "c_arena_fight_end"_n
          : row->type == STAGE_GUILD_PVP_TYPE ? "c_guild_pvp_fight_end"_n
                                              : "c_explore_fight_end"_n,
          {isWon ? 1 : 0, HasRisenInArena(me) ? 1 : 0});
}

void s_hero_reborn(Account& me, int /*StageId*/, int /*GoldFlag*/) {
  if (!me.run || me.run->revivals >= me.run->stage->RebornTimes.value_or(0)) return me.Refuse();
  SharedStage* const shared = me.Shared();
  const ObjUid uid = ToObjUid(me.Uid());
  if (shared && !shared->MayRevive(uid)) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, RebornCost(me.run->stage->type, me.run->revivals))) return;
  ++me.run->revivals;
  if (shared) return shared->Revive(uid);
  me.run->isReviving = true;
  me.Send("c_hero_reborn"_n, {1, me.run->stage->id, me.Uid(), 1});
}

// Its client asks again over the next link, unless the fight is over: then it has had the answer.
void TakeBackRevival(Account& me, const LinkLost& /*event*/) {
  if (!me.run || me.run->isOver || !std::exchange(me.run->isReviving, false)) return;
  const int cost = RebornCost(me.run->stage->type, --me.run->revivals);
  me.Give(ItemRow::kDiamonds, cost);
  me.server.Raise(me, DeedDone{kDiamondsSpent, -cost});
}

void LeaveStage(Account& me, const Args& /*fields*/) {
  if (!me.run) {  // it has left, but the answer was lost with the link: nothing to tell the player
    me.Send("c_stage_leave"_n, {0});
    return me.Send("c_feedback_message"_n, {0, Table()});
  }
  me.server.TellMissed(me);
  me.run->leadsBack ? me.run->leadsBack(me) : GoBack(me);
}

void KeepStars(Account& me, const StageWon& won) {
  int& best = me.State<ClearedStages>().stars[won.stage.id];
  best = std::max(best, won.stars);
  TellStages(me);
}

// Who has left it, or has closed his window, reads it in the chat, whose line in the city is short.
void TellMissedDuel(Account& me, const DuelOver& duel) {
  const bool seesResult = me.IsPlaying() && me.run && me.run->stage == &duel.stage;
  if (seesResult) return;
  const std::string kind = duel.stage.Traits().name;
  SendNews(me, text::Format("%s的对决以%s告终",
                            {kind.empty() ? duel.stage.name : kind, duel.isWon ? "胜利" : "失败"}));
}

// As a sweep does.
void PayForWin(Account& me, const StageRow& row) {
  TakeTries(me, row, 1);
  SpendStamina(me, row.EnterStrength);
}

}  // namespace

Table RollDrops(const StageRow& row, int level, Rewards& all) {
  return {{"Monster", RollDrops(row.MonsterDrop, level, all)},
          {"Boss", RollDrops(row.BossDrop, level, all)},
          {"StagePassDrop", RollDrops(row.StagePassDrop, level, all)}};
}

int BestOf(Account& me, int StageId) {
  const std::map<int, int>& stars = me.State<ClearedStages>().stars;
  const auto best = stars.find(StageId);
  return best == stars.end() ? 0 : best->second;
}

bool WasAlwaysOpen(Account& me, const StageRow& row) {
  return row.type == STAGE_NORMAL_TYPE && row.id <= me.State<ClearedStages>().openUpTo;
}

void EnterStage(Account& me, const StageRow& row, int DramaId, int level) {
  if (row.NotLocalMode) return me.JoinStage(row);
  me.EnterPlace(row.SrcIds.front().Key());
  me.run = Account::Run{&row, DramaId, level > 0 ? level : row.Level,
                        me.server.City().AllocSceneObjUid()};
  me.Send("c_drop_stage"_n, {RollDrops(row, me.role["Level"_n].Int(), me.run->drops)});
  TellStage(me, false);
  me.server.Raise(me, StageBegun{row});
}

void TellStage(Account& me, bool isReconnect) {
  const StageRow& row = *me.run->stage;
  me.Send("c_stage_enter"_n, {row.id, me.run->uid, me.run->level, PracticeServer::Now(),
                              me.run->DramaId, isReconnect ? 1 : 0});
  TellStageMeans(me);
}

const std::map<int, int>& StageStars(Account& me) { return me.State<ClearedStages>().stars; }

double StarsOf(Account& me, Name line) {
  double sum = 0;
  const std::vector<int>& chapters = RadarMgr::GetChapterList(me.server.City().GetId(), line);
  for (const auto& [id, stars] : StageStars(me)) {
    const StageRow* const row = StageRow::kTable.Find(id);
    if (row && std::ranges::count(chapters, row->ChapterID) > 0) sum += stars;
  }
  return sum;
}

double MostStarsOf(Account& me, Name line) {
  const std::vector<int>& chapters = RadarMgr::GetChapterList(me.server.City().GetId(), line);
  double most = 0;
  for (const StageRow& row : StageRow::kTable) {
    if (std::ranges::count(chapters, row.ChapterID) > 0) most += StageRow::kStars;
  }
  return most;
}

double StarsOf(Account& me) { return StarsOf(me, "主线"_n) + StarsOf(me, "精英"_n); }

void WinStage(Account& me, int stars, double share) {
  // Its client asks again, as the link broke: the result shows what the hero has by now.
  if (std::exchange(me.run->isOver, true)) return me.server.TellMissed(me);
  const StageRow& row = *me.run->stage;
  stars = std::clamp(stars, share < 1 ? 0 : 1, StageRow::kStars);
  const int shares = SharesOf(me, row, me.run->begin);
  if (row.DayTimes) PayForWin(me, row);  // first, as a new level tells the stamina that is left
  me.Add("Money"_n, std::round((row.RewardMoney + CoinsOf(row)) * share) * shares);
  me.AddExp(std::round(row.RewardExp * share));
  if (share == 0) me.run->drops.clear();
  for (Reward& drop : me.run->drops) drop.Amount = std::ceil(drop.Amount * share) * shares;
  GiveWon(me, me.run->drops);
  // A trial in which too few have fallen is none that was won.
  stars > 0 ? me.server.Raise(me, StageWon{row, stars}) : TellStages(me);
}

void AnswerStages(PracticeServer& server) {
  ANSWER(s_start_chapterstage);
  ANSWER(s_chapterstage_sweep);
  ANSWER(s_finish_stage);
  ANSWER(s_end_trialstage);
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
  server.On(KeepStars);
  server.On(TellMissedDuel);
  server.On(TakeBackRevival);
}

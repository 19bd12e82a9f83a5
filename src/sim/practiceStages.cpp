// The practice server's side of a stage: the way in and out, and the rewards.

#include <algorithm>

#include "base/client.h"
#include "base/setting.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

Table RollDrops(const std::vector<StageDrop>& drops) {
  Table rolled;
  for (const StageDrop& drop : drops) {
    if (host().time.Random(1, 100) > drop.Chance) continue;
    rolled.Push(Table{{"ItemId", drop.ItemId}, {"Count", drop.Count}});
  }
  return rolled;
}

// What the monsters that a win takes have dropped.
double CoinsOf(const StageRow& row) {
  double coins = 0;
  for (const Id<SceneFile>& file : row.SrcIds) {
    for (const SceneFile::Monster& ball : file->MonsterInfo) {
      if (!ball.IsOptional) coins += ball.Money * ball.Amount * ball.Times;
    }
  }
  return coins;
}

}  // namespace

void PracticeServer::TellStages(Session& session, const Args& /*fields*/) {
  const std::map<int, int>& best = session.account->stars;
  Table ids, statuses, scores, leftTimes, resetTimes;
  for (const StageRow& row : StageRow::kTable) {
    if (!row.ChapterID) continue;
    const auto cleared = best.find(row.id);
    const bool isCleared = cleared != best.end();
    ids.Push(row.id);
    statuses.Push(+(isCleared ? clsStageRecords::STATUS_CLEAR : clsStageRecords::STATUS_ALLOW));
    scores.Push(isCleared ? cleared->second : 0);
    leftTimes.Push(row.DayTimes);
    resetTimes.Push(0);
  }
  session.Send("c_chapterstage_list"_n, {ids, statuses, scores, leftTimes, resetTimes});
}

void PracticeServer::StartStage(Session& session, const Args& fields) {
  const StageRow* const row = StageRow::kTable.Find(fields[0]);
  if (!row) return Refuse(session);
  Account& account = *session.account;
  if (account.run) {
    EndRun(session);
  } else {
    LeaveCity(session);
  }
  account.run = StageRun{row};
  if (row->NotLocalMode) {
    account.run->shared = OpenStage(*row);
    return JoinStage(session);
  }

  const Table& role = account.role;
  const int SceneId = row->SrcIds.front().Int();
  const Vec2 entry = SimScene::EntryOf(SceneId);
  session.Send("c_enter_place"_n, {City().AllocSceneObjUid(), entry.x, entry.y, SceneId, 1});
  session.Send("c_create_player_ver"_n, {role["Uid"_n], entry.x, entry.y, role["Version"_n],
                                         role["ShapeVer"_n], role["WeaponType"_n], role["Camp"_n]});
  session.Send("c_drop_stage"_n, {Table{{"Monster", RollDrops(row->MonsterDrop)},
                                        {"Boss", RollDrops(row->BossDrop)},
                                        {"StagePassDrop", RollDrops(row->StagePassDrop)}}});
  session.Send("c_stage_enter"_n,
               {row->id, City().AllocSceneObjUid(), row->Level, host().time.Wall(), fields[1], 0});
}

std::shared_ptr<SharedStage> PracticeServer::OpenStage(const StageRow& row) {
  constexpr double kUidsOfOne = 100'000;  // clear of the city's, and below those of local play
  constexpr int kRanges = 9'000;
  for (const auto& kept : m_SharedStages) {
    auto stage = kept.lock();
    if (stage && &stage->Row() == &row && stage->IsOpen()) return stage;
  }
  auto stage = std::make_shared<SharedStage>(row, kUidsOfOne * (1 + m_StagesOpened++ % kRanges));
  m_SharedStages.push_back(stage);
  return stage;
}

void PracticeServer::JoinStage(Session& session) {
  SharedStage& stage = *session.account->Shared();
  stage.Join(session.account->role, ViewerOf(session));
  TellWhoIsGone(session, stage.Scene());
}

// Who is away at the win has its reward when it is back.
void PracticeServer::StepSharedStages() {
  std::erase_if(m_SharedStages, [](const auto& kept) { return kept.expired(); });
  for (const auto& kept : m_SharedStages) kept.lock()->Step();
  for (Session& session : m_Sessions) {
    const Account* const account = session.account;
    if (!account || !account->Shared() || account->run->isOver) continue;
    if (const int stars = account->Shared()->StarsOf(account->Uid())) Reward(session, stars);
  }
}

void PracticeServer::TellGifts(Session& session, const Args& /*fields*/) {
  const Table& role = session.account->role;
  session.Send("c_combat_gift_level_list"_n, {role["Uid"_n], role["Gifts"_n].AsTable()});
}

void PracticeServer::FinishStage(Session& session, const Args& fields) {
  const auto& run = session.account->run;
  if (run && !run->shared && !run->isOver && fields[0] == run->stage->id) {
    Reward(session, fields[2].Int());
  }
}

// Roles do not rise in level here: their experience stops at the next one.
void PracticeServer::Reward(Session& session, int stars) {
  Account& account = *session.account;
  const StageRow& row = *account.run->stage;
  account.run->isOver = true;
  int& best = account.stars[row.id];
  best = std::max(best, std::clamp(stars, 1, 3));

  const Table& role = account.role;
  ChangeRole(session, "Money"_n, role["Money"_n].Number() + row.RewardMoney + CoinsOf(row));
  ChangeRole(session, "Exp"_n,
             std::min(role["Exp"_n].Number() + row.RewardExp, role["LevelExp"_n].Number()));
  if (row.type == STAGE_MONSTERNEST_TYPE) session.Send("c_nest_reward"_n, {0, Table()});
  TellStages(session);
}

void PracticeServer::EndDuel(Session& session, const Args& fields) {
  const auto& run = session.account->run;
  if (!run || !run->stage->Traits().isArenaLike) return Refuse(session);
  const bool isWon = fields[2] == 1;
  if (isWon) FinishStage(session, {run->stage->id, 0, 3});
  const StageType type = run->stage->type;
  session.Send(type == STAGE_ARENA_TYPE       ? "c_arena_fight_end"_n
               : type == STAGE_GUILD_PVP_TYPE ? "c_guild_pvp_fight_end"_n
                                              : "c_explore_fight_end"_n,
               {isWon ? 1 : 0});
}

void PracticeServer::Revive(Session& session, const Args& /*fields*/) {
  constexpr int kGold = 1002;
  Account& account = *session.account;
  if (!account.run || account.run->revivals >= account.run->stage->RebornTimes.value_or(0)) {
    return Refuse(session);
  }
  SharedStage* const shared = account.Shared();
  if (shared && !shared->MayRevive(account.Uid())) return Refuse(session);
  const Table prices = CONST()["STAGE_CONST"_n]["STAGE_REBORN_COST"_n].AsTable();
  const double price =
      prices[std::min<std::size_t>(account.run->revivals + 1, prices.Count())].Number();
  const double gold = account.role["Gold"_n].Number();
  if (gold < price) return session.Send("c_lack_money"_n, {kGold, price - gold});
  ++account.run->revivals;
  ChangeRole(session, "Gold"_n, gold - price);
  if (shared) return shared->Revive(account.Uid());
  session.Send("c_hero_reborn"_n, {1, account.run->stage->id, account.role["Uid"_n], 1});
}

void PracticeServer::LeaveStage(Session& session, const Args& /*fields*/) {
  if (!session.account->run) return Refuse(session);
  EndRun(session);
  session.account->GoToSeat();  // and not into the portal that it left by
  EnterCity(session);
}

void PracticeServer::EndRun(Session& session) {
  const StageRun run = *std::exchange(session.account->run, {});
  if (run.shared) run.shared->Leave(session.account->Uid());
  session.Send("c_stage_leave"_n, {run.stage->id});
}

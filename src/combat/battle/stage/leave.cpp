#include "combat/battle/stage/leave.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/global.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "record/userMgr.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/views.h"

namespace {

using stage::LeaveFrom;

// It leads back into the city, or into the town of a chapter that goes on.
void AskToLeave(Name request, std::vector<Value> fields = {},
                std::vector<Name> replies = {"c_enter_place"_n, "c_enter_mini_city"_n}) {
  constexpr bool kCountsOnce = true;
  stage::InstMgr().run.end.Ask(request, std::move(fields), std::move(replies), {}, kCountsOnce);
}

LeaveWay WayOut(LeaveFrom from) {
  const StageTraits::Leaving& ways = stage::Traits().leave;
  switch (from) {
    case LeaveFrom::Exit: return ways.exit;
    case LeaveFrom::Stars: return ways.stars;
    case LeaveFrom::Failure:
    case LeaveFrom::Growth: return ways.failure;
    case LeaveFrom::Revive: return ways.revive;
    case LeaveFrom::Result: break;
  }
  return ways.result;
}

void LeaveChapter(int StageId, LeaveFrom from) {
  const bool hasFailed = from == LeaveFrom::Failure || from == LeaveFrom::Growth;
  const bool isEarly =
      from == LeaveFrom::Exit || from == LeaveFrom::Growth || from == LeaveFrom::Result;
  settingDataMgr().StopCountFps();
  AskToLeave("s_leave_chapterstage"_n, {StageId, isEarly ? 1 : 0},
             {hasFailed ? "c_stage_leave"_n : "c_enter_place"_n, "c_enter_mini_city"_n});
}

// Percent that is left of a companion of the hero, or of himself. Who has fallen may have left the
// scene.
double HealthOf(int companion) {
  const clsBaseFighter* const fighter = roster().FindIf([=](const clsBaseFighter& one) {
    return one.GetId() == companion &&
           (one.IsHero() || (one.IsMercenary() && one.GetOwner() == ToObjUid(UserMgr().HEROUID)));
  });
  if (!fighter || fighter->GetHp() <= 0) return 0;
  return std::max(std::round(100 * fighter->GetHp() / fighter->GetMaxHp()), 1.0);
}

Table HealthOfLineUp() {
  Table health;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (companion->GetFight() != 1 && id != UserMgr().Hero()->GetUseMid()) continue;
    const double left = HealthOf(id.Int());
    health.Push(Table{{"MercenaryId", id}, {"HpPercent", left}, {"IsDie", left > 0 ? 0 : 1}});
  }
  return health;
}

void LeaveExpedition() {
  stage::TellWounds();
  AskToLeave("s_leave_expedition_stage"_n);
}

void LeaveExploration() {
  const ExplorationService::Exploration board = exploration().GetExploration();
  AskToLeave("s_leave_explore_stage"_n, {board.SceneId, board.X, board.Y},
             {"c_enter_explore_scence"_n, "c_enter_place"_n});
}

void QuitPvp() {
  stage::SendPvpReport();
  for_caller().Send("s_pvp_quit"_n, {UserMgr().HEROUID});
}

// In a duel against another guild nothing is left of who gives up.
Table LineUpAfterDuel() {
  const bool isOver = stage::InstMgr().run.end.Verdict().has_value();
  Table lineUp;
  for (const int id : guild().GetEmbattle()) {
    lineUp.Push(Table{{"LeftHp", isOver ? HealthOf(id) : 0}, {"MerId", id}});
  }
  return lineUp;
}

// As long as it has not come, it is as its guild has left it. What it heals takes nothing back, but
// it falls only once it does so here.
double LeftOfBoss() {
  StageRun& run = stage::InstMgr().run;
  if (!run.BossHpMet) return guildBoss().GetBossHp();
  const clsBaseFighter* const boss = roster().FindIf([](const clsBaseFighter& other) {
    return other.IsMonster() && other.GetId() == guildBoss().GetBossId();
  });
  const double now = boss && boss->IsAlive() ? boss->GetHp() : 0;
  const double lost = std::max(std::exchange(run.BossHpSeen, now) - now, 0.0);
  return run.BossHpLeft = now > 0 ? std::max(run.BossHpLeft - lost, 1.0) : 0;
}

// Whatever has been taken off the boss counts, also for who gives up.
void LeaveBoss(int StageId, LeaveFrom from) {
  const bool hasHurt = LeftOfBoss() < stage::InstMgr().run.BossHpMet;
  hasHurt ? stage::EndDuel(false) : LeaveChapter(StageId, from);
}

void LeaveBy(LeaveWay way, LeaveFrom from) {
  const int id = stage::InstMgr().GetCurrentId();
  switch (way) {
    case LeaveWay::Chapter: return LeaveChapter(id, from);
    case LeaveWay::Trial: return AskToLeave("s_leave_trialstage"_n, {id});
    case LeaveWay::OnHook: return AskToLeave("s_leave_onhookstage"_n);
    case LeaveWay::OnHookSettlement: return ShowOnHookSettlementView({false});
    case LeaveWay::Nest: return AskToLeave("s_leave_neststage"_n);
    case LeaveWay::Expedition: return LeaveExpedition();
    case LeaveWay::Adventure: return AskToLeave("s_leave_adventure_stage"_n);
    case LeaveWay::Activity: return AskToLeave("s_leave_christmas_stage"_n);
    case LeaveWay::Lucky: return AskToLeave("s_leave_lucky_stage"_n);
    case LeaveWay::ArenaFightEnd:
    case LeaveWay::ExploreFightEnd:
    case LeaveWay::GuildPvpFightEnd: return stage::EndDuel(false);
    case LeaveWay::GuildBossFightEnd: return LeaveBoss(id, from);
    case LeaveWay::Arena: return AskToLeave("s_leave_arena"_n);
    case LeaveWay::Explore: return LeaveExploration();
    case LeaveWay::PvpQuit: return QuitPvp();
    case LeaveWay::Stage: return AskToLeave("s_leave_stage"_n, {id});
  }
}

// Where a stage was chosen: from there the next try is one tap away.
Value WindowOf(const StageRow& row) {
  const StageTraits& traits = TraitsOf(row.OfferedAs());
  const bool isOffered = row.type != STAGE_NORMAL_TYPE || row.ChapterID;
  const bool isForRank = simulation().rank.Rank >= 1;  // then the arena has told its own window
  if (!*traits.view || row.Traits().isMultiPlayer || !isOffered || isForRank) return {};
  if (!traits.isInList) return traits.view;
  return Table::List({traits.view, row.id, "", !stage::InstMgr().run.wasWon});
}

}  // namespace

void stage::Leave(LeaveFrom from) {
  if (!InstMgr().GetCurStageCfg() || InstMgr().run.end.IsAsking()) return;
  if (IsPrologue()) return FinishPrologue();
  // The result comes at once, and leads on.
  if (InstMgr().run.end.IsWinDue() && CurBattle()) return CurBattle()->frames().HideExitFrame();
  const Value window = WindowOf(*InstMgr().GetCurStageCfg());
  // Some see a settlement all the same.
  const bool hasGivenUp =
      from == LeaveFrom::Exit || (from == LeaveFrom::Stars && !InstMgr().run.end.IsWon());
  if (!hasGivenUp && window) UserMgr().DispatchEvent("NeedShowView"_n, {window});
  LeaveBy(WayOut(from), from);
  if (from == LeaveFrom::Exit || from == LeaveFrom::Revive) UserMgr().DispatchEvent("LeaveTeam"_n);
}

bool stage::IsInTeam() { return !teamService().GetMemberUids().empty(); }

void stage::EndDuel(bool isWon) {
  const Value id = InstMgr().GetCurrentId(), hero = UserMgr().HEROUID;
  const Value result = InstMgr().run.end.Verdict().value_or(isWon) ? 1 : 0;
  const LeaveWay way = Traits().leave.exit;
  if (Traits().isCamp) {
    const double left = global().Hero ? global().Hero->GetHp() : 0;
    AskToLeave("s_zhenying_fight_fight_monser_end"_n, {result, left},
               {"c_zhenying_fight_pve_end"_n});
  } else if (way == LeaveWay::ArenaFightEnd) {
    AskToLeave("s_arena_fight_end"_n, {id, hero, result}, {"c_arena_fight_end"_n});
  } else if (way == LeaveWay::ExploreFightEnd) {
    const ExplorationService::Exploration board = exploration().GetExploration();
    AskToLeave("s_explore_fight_end"_n, {board.MapId, board.ProgressCount, result},
               {"c_explore_fight_end"_n});
  } else if (way == LeaveWay::GuildPvpFightEnd) {
    AskToLeave("s_guild_pvp_fight_end"_n, {id, hero, result, LineUpAfterDuel()},
               {"c_guild_pvp_fight_end"_n});
  } else if (way == LeaveWay::GuildBossFightEnd) {
    InstMgr().run.end.Ask("s_guild_boss_fight_end"_n, {LeftOfBoss(), HealthOfLineUp()},
                          {"c_guild_boss_fight_end"_n}, {}, true);
  }
}

void stage::TellBossHurt() {
  if (Type() != STAGE_GUILD_BOSS_TYPE) return;
  const double told = InstMgr().run.BossHpLeft, left = LeftOfBoss();
  if (left < told) for_caller().Send("s_guild_boss_hurt"_n, {left, HealthOfLineUp()});
}

void stage::TellWounds() {
  if (Type() != STAGE_EXPEDITION_TYPE) return;
  for_caller().Send("s_expedition_mercenary_info"_n, {HealthOfLineUp()});
}

void stage::SendPvpReport() {
  if (const clsCombatDataComp* const sums = HeroCombatData()) {
    for_caller().Send("s_send_pvp_report_data"_n,
                      {UserMgr().HEROUID, sums->GetHighestCombo(), sums->GetHurtSum()});
  }
}

bool stage::IsPrologue() { return static_cast<bool>(UserMgr().TMPHEROUID); }

void stage::FinishPrologue() {
  const int id = InstMgr().GetCurrentId();
  for_maker().Call("c_stage_leave"_n, {id});
  for_maker().Call("c_login_drama_finish"_n, {id, 1});
}

#include "combat/battle/stage/stageType.h"

#include <array>

namespace {

const auto kStageTraits = [] {
  using Stars = StageTraits::Stars;
  using Ending = StageTraits::Ending;
  using Death = StageTraits::Death;
  using Info = StageTraits::Info;
  using enum LeaveWay;
  const auto duel = [](LeaveWay giveUp, LeaveWay afterwards) -> StageTraits {
    return {.isArenaLike = true,
            .death = Death::Nothing,
            .leave = {giveUp, Chapter, Chapter, Chapter, afterwards}};
  };
  const auto team = [](StageTraits traits) {
    traits.isMultiPlayer = true;
    traits.stars = Stars::Server;
    return traits;
  };
  const auto camp = [](StageTraits traits) {
    traits.isCamp = true;
    traits.ending = Ending::Leave;
    traits.death = Death::Nothing;
    return traits;
  };

  std::array<StageTraits, kStageTypes> of;
  of[STAGE_NORMAL_TYPE] = {.view = "StageView", .isInList = true, .stars = Stars::Simulation};
  of[STAGE_ELITE_TYPE] = {
      .name = "精英关卡", .view = "StageView", .isInList = true, .stars = Stars::Simulation};
  of[STAGE_DRAMA_TYPE] = {.stars = Stars::Simulation};
  of[STAGE_STORY_EXPEND_TYPE] = {
      .name = "圣物遗迹", .view = "FigureWillView", .isInList = true, .stars = Stars::Simulation};
  of[STAGE_EXPEDITION_TYPE] = {.name = "文明之战",
                               .view = "FBExpeditionView",
                               .countsFallen = true,
                               .stars = Stars::Simulation,
                               .leave = {Expedition}};
  of[STAGE_TRIAL_TYPE] = {.name = "日常试炼",
                          .view = "TrialView",
                          .isInList = true,
                          .stars = Stars::Simulation,
                          .ending = Ending::Trial,
                          .death = Death::ReviveOrFinish,
                          .leave = {.exit = Trial, .revive = Chapter}};
  of[STAGE_ONHOOK_TYPE] = {.name = "致命领地",
                           .view = "OnHookView",
                           .waves = 6,
                           .ending = Ending::OnHook,
                           .leave = {OnHookSettlement, OnHook, OnHook, OnHook}};
  of[STAGE_MONSTERNEST_TYPE] = {.name = "符文圣地",
                                .view = "NestView",
                                .ending = Ending::Nest,
                                .leave = {Nest, Chapter, Chapter, Chapter}};
  of[STAGE_BONUS_TYPE] = {
      .name = "石心之主", .view = "NestView", .leave = {.stars = Nest, .revive = Nest}};
  of[STAGE_LUCKY_TYPE] = {.leave = {Lucky, Chapter, Chapter, Chapter}};
  of[STAGE_GUILD_BOSS_TYPE] = {.death = Death::Nothing,
                               .leave = {GuildBossFightEnd, Chapter, Chapter, Chapter}};

  of[STAGE_ARENA_TYPE] = duel(ArenaFightEnd, Arena);
  of[STAGE_ARENA_TYPE].name = "竞技场";
  of[STAGE_ARENA_TYPE].view = "AthleticsView";
  of[STAGE_EXPLORE_FIGHT_TYPE] = duel(ExploreFightEnd, Explore);
  of[STAGE_GUILD_PVP_TYPE] = duel(GuildPvpFightEnd, Chapter);
  of[STAGE_SYNC_ARENA_TYPE] = {.isSyncPvp = true,
                               .locksCamera = true,
                               .death = Death::Wait,
                               .leave = {PvpQuit, Chapter, Chapter, Chapter}};

  of[STAGE_STORY_TYPE] = team({.hasRobots = true});
  of[STAGE_SECRET_TYPE] = team({.name = "时光秘境",
                                .view = "FBSecretView",
                                .isSecret = true,
                                .hasRobots = true,
                                .info = Info::Secret});
  of[STAGE_GUILD_SUBLINE_TYPE] = team({.name = "公会副本", .info = Info::GuildSubline});
  of[STAGE_ADVENTURE_TYPE] = team({.leave = {Adventure}});
  of[STAGE_ACTIVITY_TYPE] =
      team({.name = "圣诞吃鸡", .view = "ChristmasView", .hasRobots = true, .leave = {Activity}});

  of[STAGE_ZHENYING_PVE_TYPE] = camp({});
  of[STAGE_ZHENYING_PVP_TYPE] = camp({.isSyncPvp = true, .leave = {Stage}});
  return of;
}();

}  // namespace

const StageTraits& TraitsOf(StageType type) {
  return kStageTraits[type < kStageTypes ? type : STAGE_NO_TYPE];
}

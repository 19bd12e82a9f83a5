#pragma once

#include <cstdint>

// As the stage table and STAGE_CONST number them.
enum StageType : std::uint8_t {
  STAGE_NO_TYPE,  // outside a stage
  STAGE_NORMAL_TYPE,
  STAGE_STORY_EXPEND_TYPE,
  STAGE_GUILD_PVP_TYPE,
  STAGE_TRIAL_TYPE,
  STAGE_MONSTERNEST_TYPE,
  STAGE_DRAMA_TYPE,
  STAGE_EXPEDITION_TYPE,
  STAGE_STORY_TYPE,
  STAGE_ONHOOK_TYPE,
  STAGE_ARENA_TYPE,
  STAGE_SECRET_TYPE,
  STAGE_SYNC_ARENA_TYPE,
  STAGE_GUILD_BOSS_TYPE,
  STAGE_GUILD_SUBLINE_TYPE,
  STAGE_ELITE_TYPE,
  STAGE_EXPLORE_FIGHT_TYPE,
  STAGE_ACTIVITY_TYPE,
  STAGE_ADVENTURE_TYPE,
  STAGE_BONUS_TYPE,
  STAGE_LUCKY_TYPE,
  STAGE_ZHENYING_PVE_TYPE,
  STAGE_ZHENYING_PVP_TYPE,
  kStageTypes
};

// The ways to ask for the end of a stay in a stage; leave.cpp has their requests.
enum class LeaveWay : std::uint8_t {
  Chapter,
  Trial,
  OnHook,
  OnHookSettlement,  // no request: the view of that name opens
  Nest,
  Expedition,
  Adventure,
  Activity,
  Lucky,
  ArenaFightEnd,
  ExploreFightEnd,
  GuildPvpFightEnd,
  GuildBossFightEnd,
  Arena,
  Explore,
  PvpQuit,
  Stage,
};

// What sets the types of stage apart.
struct StageTraits {
  // The way to play that it is, if players have a name for that, and the view where it begins.
  const char* name = "";
  const char* view = "";
  bool isInList = false;  // that view lists such stages, and can open on one

  // A duel against a stored line-up: its own HUD and camera, a count of three, auto-battle.
  bool isArenaLike = false;
  bool isSyncPvp = false;  // against a player who is there
  bool isMultiPlayer = false;
  bool isCamp = false;       // of the factions: their own exit frame, and no revival
  bool isSecret = false;     // a revival has no countdown
  bool hasRobots = false;    // hired members fill the team
  bool locksCamera = false;  // onto any target
  enum class Info : std::uint8_t { None, Secret, GuildSubline } info = Info::None;  // on the HUD
  bool countsFallen = false;  // the second star is for losing nobody, not for no revival
  int waves = 0;              // in place of the row's WareTime

  // Who counts the stars of a won stage.
  enum class Stars : std::uint8_t { Nobody, Simulation, Server } stars = Stars::Nobody;
  // What follows the result.
  enum class Ending : std::uint8_t {
    Frames,  // stars or failure
    Trial,   // when won its settlement
    OnHook,  // its settlement either way
    Nest,    // when won nothing: its reward comes by itself
    Leave,   // at once
  } ending = Ending::Frames;
  // What follows the hero's death. Online the first two both offer a revival.
  enum class Death : std::uint8_t {
    Revive,          // while revivals are left, then failure
    ReviveOrFinish,  // then the stage counts as it stands
    Wait,            // the AI stops until the server has its say
    Nothing,         // it decides the fight
  } death = Death::Revive;

  // By who asks.
  struct Leaving {
    LeaveWay exit = LeaveWay::Chapter, stars = exit, failure = exit, revive = exit, result = exit;
  } leave;

  // Whoever wins, a request of its own tells the end.
  bool HasOwnEnd() const {
    return isArenaLike || isCamp || leave.exit == LeaveWay::GuildBossFightEnd;
  }
  // A win brings the coins that its monsters have dropped.
  bool BringsCoins() const { return !isSyncPvp && !HasOwnEnd(); }
};

const StageTraits& TraitsOf(StageType type);  // of an unknown one as outside

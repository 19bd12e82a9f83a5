// What the server tells of the stages outside the fight: lists, counts, and the state of each way
// to play them.

#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/rpc/stageRpc.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/uiMgr.h"

namespace {

using Feature = clsStageRecords::Feature;

clsFeatureData& DataOf(Feature feature) { return StageRecords().features[feature]; }

// Stores the values under these names, one for each.
void Keep(Feature feature, std::span<const Name> names, const Args& values) {
  for (std::size_t i = 0; i < names.size(); ++i) DataOf(feature).values.Set(names[i], values[i]);
}

void Keep(Feature feature, const Table& values) {
  for (const auto& [name, value] : values) DataOf(feature).values.Set(name, value);
}

// A table among a feature's values, to be changed in place.
Table TableOf(Feature feature, Name name) {
  const Table table = DataOf(feature).values[name].AsTable();
  DataOf(feature).values.Set(name, table);
  return table;
}

// ---- Messages that are only kept and passed on

struct PlainMessage {
  Name message;
  Feature feature;
  std::vector<Name> kept;  // its first fields, under these names
  Name event = {};         // is raised on the feature with all fields
  Name news = {};          // and then on EventMgr()
};

const PlainMessage kPlainMessages[] = {
    {"c_onhookstage_times", Feature::OnHook, {"OnHookTimes"}},
    {"c_onhookstage_refreshtimes", Feature::OnHook, {"OnHookRefreshTimes"}},
    {"c_onhookstage_record", Feature::OnHook, {"OnHookRecord"}},

    {"c_adventure_stage_info", Feature::Adventure, {"DoubleRewardTimes", "LastJoinTime"}},
    {"c_adventure_stage_list", Feature::Adventure, {"AdventureList"}},

    {"c_secret_stage_info",
     Feature::Secret,
     {"KeyId", "Hierarchy", "Status", "StageId", "LessTime", "LeftTimes", "BuyTimes", "LastKeyId",
      "MaxSecretLV", "PassSecretCount", "DayEnergy", "DayPassCount", "DayEnergyStatus",
      "LastWeekMaxkeyId", "MaxHierarchyTeamer"}},
    {"c_allow_insert_key", Feature::Secret, {}},
    {"c_notallow_insert_key", Feature::Secret, {}},

    {"c_expedition_get_base_info",
     Feature::Expedition,
     {"HighLevel", "HighLayer", "Times", "FreeTimes", "Level", "HistoryTotalStar", "LevelInfos"}},
    {"c_expedition_stage_open", Feature::Expedition, {}},
    {"c_expedition_stage_result",
     Feature::Expedition,
     {},
     "ShowFBExpeditionResult",
     "HAS_CULTURE_USE_NUM"},
    {"c_expedition_stage_buy_attr", Feature::Expedition, {}, "FB_EXPEDITION_EVENT_BUYATTR"},
    {"c_expedition_stage_buy_chests", Feature::Expedition, {}, "FB_EXPEDITION_EVENT_BUYCHESTS"},
    {"c_expedition_stage_close_reward",
     Feature::Expedition,
     {},
     "FB_EXPEDITION_EVENT_CLOSE_REWARD"},
    {"c_expedition_stage_clean_up", Feature::Expedition, {}, "FB_EXPEDITION_EVENT_CLEAN"},

    {"c_nest_strength", Feature::Nest, {"Str", "Gap"}},
    {"c_nest_refreshfastsweeptime",
     Feature::Nest,
     {"FastSweepTime"},
     "c_nest_refreshfastsweeptime"},
    {"c_nest_killboss_reward",
     Feature::Nest,
     {"KillDeadBossNum", "ReWardList"},
     "c_nest_killboss_reward",
     "NEST_UPDATE"},
    {"c_nest_return_refresh_time",
     Feature::Nest,
     {"FreshType", "FreshTime", "FreshNeedGlod"},
     "c_nest_return_refresh_time"},
};

void HandlePlain(const PlainMessage& plain, const Args& fields) {
  Keep(plain.feature, plain.kept, fields);
  if (!plain.event.Empty()) DataOf(plain.feature).DispatchEvent(plain.event, fields);
  if (!plain.news.Empty()) EventMgr().DispatchEvent(plain.news);
}

// ---- Chapters and stories

void c_chapterstage_list(const Value& Ids, const Value& Statuses, const Value& Scores,
                         const Value& LeftTimes, const Value& ResetTimes) {
  for (const auto& [i, id] : Ids) {
    StageRecords().stages[id.Int()] = {Statuses[i].Int(), Scores[i].Int(), LeftTimes[i].Int(),
                                       ResetTimes[i].Int()};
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

void KeepHeroStories(const Table& counts) {
  Keep(Feature::Chapters, counts);
  StageRecords().DispatchEvent("UpdateTimes"_n);
}

void c_stage_info(const Value& Info) {
  for (const auto& [place, counts] : Info) {
    if (counts["Type"_n] == kDramaStages) Keep(Feature::Dramas, {{"Times", counts["Times"_n]}});
    if (counts["Type"_n] != kHeroStories) continue;
    KeepHeroStories({{"FigureTimes", counts["Times"_n]},
                     {"FigureResetTimes", counts["ResetTimes"_n].Number()},
                     {"FigureBuyTimes", counts["BuyTimes"_n].Number()}});
  }
}

void c_buy_hero_story_times(int Flag, int BuyTimes, int LeftTimes) {
  constexpr int kBought = 1174;
  if (Flag != 1) return;
  KeepHeroStories({{"FigureTimes", LeftTimes}, {"FigureBuyTimes", BuyTimes}});
  MessageMgr().AddMessageById(kBought);
}

void c_hero_story_reset(int Result) {
  if (Result != 1) return;
  const Value times = ALLSETTING("STAGE_CFG"_n)["StageInfoCfg"_n][kHeroStories]["Times"_n];
  KeepHeroStories({{"FigureTimes", times.Number(5)}});
}

void c_get_chapter_donate(const Value& List) {
  Keep(Feature::Chapters, {{"DrawChapterList", List}});
  UserMgr().DispatchEvent("c_get_chapter_donate"_n);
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
  uiMgr().ReleaseAthleticsView();
  UserMgr().DispatchEvent("NeedShowView"_n, {"AthleticsView"});
}

void c_guild_pvp_fight(const Value& /*StageId*/, const Value& /*Uid*/) {
  UserMgr().DispatchEvent("RefreshMainView"_n);
}

// ---- On-hook stages

void c_start_onhookstage(int Diff) { stage::InstMgr().Diff = Diff; }

void c_onhookstage_buff_tips() {
  if (clsCombatScene* const battle = CurBattle()) battle->hud().counters.AddBuffAtr();
}

int AnyKeyOf(const Value& rows) {
  std::vector<int> keys;
  for (const auto& [key, row] : rows) keys.push_back(key.Int());
  return keys.empty() ? 0 : keys[host().time.Random(0, static_cast<int>(keys.size()) - 1)];
}

// Type 0 draws the kind of the bonus, any other its rate.
void c_onhookstage_pay(int Type) {
  clsStageMgr& stages = stage::InstMgr();
  const Value kinds = ALLSETTING("ONHOOK_CFG"_n)["BuffInfo"_n];
  if (Type == 0) {
    stages.BuffType = AnyKeyOf(kinds);
  } else {
    stages.RateId = AnyKeyOf(kinds[std::max(stages.BuffType, 1)]["RateInfo"_n]);
  }
}

void c_onhookstage_refresh_result(int Type, int Arg) {
  if (Type == 0) stage::InstMgr().BuffType = std::max(Arg, 0);
  if (Type == 1) stage::InstMgr().RateId = std::max(Arg, 0);
}

// ---- Adventures and secret areas

void c_adventure_stage_del(int Index) {
  Table open = TableOf(Feature::Adventure, "AdventureList"_n);
  for (std::size_t i = open.Count(); i >= 1; --i) {
    if (open[i]["Index"_n] == Index) open.RemoveAt(i);
  }
}

void c_adventure_stage_create_room(int Index, const std::string& /*Name*/,
                                   const Value& /*Fighting*/, const Value& /*View*/) {
  UserMgr().DispatchEvent("SetAdventureIndex"_n, {Index});
}

void c_secret_apply_insert_key(const Value& Uid, int KeyId) {
  UserMgr().DispatchEvent("c_secret_apply_insert_key"_n, {Uid, KeyId});
}

void c_secret_stage_buy_times(int Result, int BuyTimes, double EnterTimes, double MaxTimes) {
  if (Result != 1) return;
  Keep(Feature::Secret, {{"BuyTimes", BuyTimes}, {"LeftTimes", MaxTimes - EnterTimes}});
  DataOf(Feature::Secret).DispatchEvent("FB_SCRECT_EVENT_BUY"_n);
}

void c_secret_active_key(int Flag, int KeyId, int Status) {
  if (Flag != 1) return;
  Keep(Feature::Secret, {{"KeyId", KeyId}, {"Status", Status}});
  DataOf(Feature::Secret).DispatchEvent("FB_SCRECT_EVENT_UPDATE"_n);
}

// ---- The expedition

void c_expedition_get_level_info(int Level, int Star, int SDTimes, const Value& StageList) {
  TableOf(Feature::Expedition, "Levels"_n)
      .Set(Level, Table{{"Star", Star}, {"SDTimes", SDTimes}, {"StageList", StageList}});
}

void c_expedition_stage_get_level_first_reward(int Level, const Value& RewardList) {
  TableOf(Feature::Expedition, "FirstRewards"_n).Set(Level, RewardList);
}

void c_expedition_star_exchange_info(const Value& StarExchangeInfos) {
  Keep(Feature::Expedition, {{"StarExchangeInfos", StarExchangeInfos}});
  DataOf(Feature::Expedition).DispatchEvent("FB_EXPEDITION_EVENT_STAREXCHANGE"_n);
}

void c_expedition_star_exchange(int Id, const Value& RewardList) {
  TableOf(Feature::Expedition, "StarExchangeInfos"_n).Push(Id);
  DataOf(Feature::Expedition).DispatchEvent("FB_EXPEDITION_EVENT_STAREXCHANGE"_n, {Id});
  if (RewardList[1]) AddRewardPopup(RewardList.AsTable());
}

void c_start_expedition_stage(const Value& /*Layer*/) { uiMgr().ReleaseFBExpeditionView(); }

// ---- The nest

void c_nest_info(int Id, int Star, double Prob) {
  Keep(Feature::Nest, {{"Id", Id}, {"Star", Star}, {"Prob", Prob}, {"GoldSweep", false}});
  DataOf(Feature::Nest).DispatchEvent("c_nest_info"_n, {Table()});
  networkMgr().SendPto("s_nest_strength"_n, {"c_nest_strength"_n});
}

void c_nest_refresh(int times, double BossTime) {
  constexpr int kRefreshSound = 2147;
  if (DataOf(Feature::Nest).values.Has("Ref"_n)) audio().PlayUISound(kRefreshSound);
  Keep(Feature::Nest, {{"Ref", times}, {"BossTime", BossTime}});
  DataOf(Feature::Nest).DispatchEvent("c_nest_refresh"_n, {Table()});
}

void c_nest_reward(int Type, const Value& Reward) {
  Keep(Feature::Nest, {{"Reward", Reward}});
  if (Type == 1) Keep(Feature::Nest, {{"GoldSweep", true}});
  DataOf(Feature::Nest).DispatchEvent("ShowRewardPanel"_n);
  clsCombatScene* const battle = CurBattle();
  if (battle && stage::Type() == STAGE_MONSTERNEST_TYPE) battle->frames().ShowNestReward();
}

}  // namespace

void InstallStageListHandlers() {
  for (const PlainMessage& plain : kPlainMessages) {
    for_maker().Install(plain.message,
                        [&plain](const Args& fields) { HandlePlain(plain, fields); });
  }
  INSTALL_HANDLER(c_chapterstage_list);
  INSTALL_HANDLER(c_chapterstage_reset);
  INSTALL_HANDLER(c_stage_info);
  INSTALL_HANDLER(c_buy_hero_story_times);
  INSTALL_HANDLER(c_hero_story_reset);
  INSTALL_HANDLER(c_get_chapter_donate);
  INSTALL_HANDLER(c_trialstage_list);
  INSTALL_HANDLER(c_trialstage_buy);
  INSTALL_HANDLER(c_arena_fight);
  INSTALL_HANDLER(c_guild_pvp_fight);
  INSTALL_HANDLER(c_start_onhookstage);
  INSTALL_HANDLER(c_onhookstage_buff_tips);
  INSTALL_HANDLER(c_onhookstage_pay);
  INSTALL_HANDLER(c_onhookstage_refresh_result);
  INSTALL_HANDLER(c_adventure_stage_del);
  INSTALL_HANDLER(c_adventure_stage_create_room);
  INSTALL_HANDLER(c_secret_apply_insert_key);
  INSTALL_HANDLER(c_secret_stage_buy_times);
  INSTALL_HANDLER(c_secret_active_key);
  INSTALL_HANDLER(c_expedition_get_level_info);
  INSTALL_HANDLER(c_expedition_stage_get_level_first_reward);
  INSTALL_HANDLER(c_expedition_star_exchange_info);
  INSTALL_HANDLER(c_expedition_star_exchange);
  INSTALL_HANDLER(c_start_expedition_stage);
  INSTALL_HANDLER(c_nest_info);
  INSTALL_HANDLER(c_nest_refresh);
  INSTALL_HANDLER(c_nest_reward);
}

// What the server tells of the stages outside the fight: lists, counts, and the state of each way
// to play them.

#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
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
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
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
  Table& open = StageRecords().told.AdventureList;
  for (std::size_t i = open.Count(); i >= 1; --i) {
    if (open[i]["Index"_n] == Index) open.RemoveAt(i);
  }
}

void c_adventure_stage_create_room(int Index, const std::string& /*Name*/,
                                   const Value& /*Fighting*/, const Value& /*View*/) {
  UserMgr().DispatchEvent("SetAdventureIndex"_n, {Index});
}

void c_secret_stage_buy_times(int Result, int BuyTimes, int EnterTimes, int MaxTimes) {
  if (Result != 1) return;
  StageRecords().told.secret.BuyTimes = BuyTimes;
  StageRecords().told.secret.LeftTimes = MaxTimes - EnterTimes;
}

void c_secret_active_key(int Flag, int KeyId, int Status) {
  if (Flag != 1) return;
  StageRecords().told.secret.KeyId = KeyId;
  StageRecords().told.secret.Status = Status;
}

// ---- The expedition

void c_expedition_get_level_info(int Level, int Star, int /*SDTimes*/, const Value& StageList) {
  clsStageRecords::Expedition::LevelInfo info{.Star = Star};
  for (const auto& [place, layer] : StageList) {
    info.layers.push_back({layer["Star"_n].Int(), layer["Status"_n].Int()});
  }
  StageRecords().told.expedition.levels[Level] = info;
}

// What a layer has brought shows back in the city.
void c_expedition_stage_result(int /*IsFirstReward*/, int /*CompeleteLayer*/, double Money,
                               double YZMoney, double GiftEnergy, int /*TotalStar*/,
                               const Rewards& RewardList) {
  Rewards won;
  for (const auto& [currency, amount] : {std::pair(ItemRow::kMoney, Money),
                                         {ItemRow::kExpeditionMoney, YZMoney},
                                         {ItemRow::kGiftEnergy, GiftEnergy}}) {
    if (amount > 0) won.emplace_back(currency, amount);
  }
  std::ranges::copy(RewardList, std::back_inserter(won));
  AddRewardPopup(won);
  EventMgr().DispatchEvent("HAS_CULTURE_USE_NUM"_n);
}

void c_expedition_stage_get_level_first_reward(int Level, const Rewards& RewardList) {
  StageRecords().told.expedition.FirstRewards[Level] = RewardList;
}

void c_expedition_star_exchange(int Id, const Rewards& RewardList) {
  StageRecords().told.expedition.StarExchangeInfos.insert(Id);
  AddRewardPopup(RewardList);
}

void c_start_expedition_stage(const Value& /*Layer*/) { ReleaseFBExpeditionView(); }

// ---- The nest

void c_nest_info(int Id, int Star, double Prob) {
  clsStageRecords::Nest& nest = StageRecords().told.nest;
  nest.Id = Id;
  nest.Star = Star;
  nest.Prob = Prob;
  nest.GoldSweep = false;
  networkMgr().SendPto("s_nest_strength"_n, {"c_nest_strength"_n});
}

void c_nest_refresh(int times, double BossTime) {
  constexpr int kRefreshSound = 2147;
  clsStageRecords::Nest& nest = StageRecords().told.nest;
  if (nest.Ref) audio().PlayUISound(kRefreshSound);
  nest.Ref = times;
  nest.BossTime = BossTime;
}

void c_nest_strength(int /*Str*/, double Gap) {
  StageRecords().told.nest.FullAt = TimeMgr().GetTime() + Gap;
}

void c_nest_reward(int Type, const Value& Reward) {
  StageRecords().told.nest.Reward = Reward.AsTable();
  if (Type == 1) StageRecords().told.nest.GoldSweep = true;
  clsCombatScene* const battle = CurBattle();
  if (battle && stage::Type() == STAGE_MONSTERNEST_TYPE)
    battle->frames().ShowNestReward(RewardsOf(Reward));
}

void c_nest_killboss_reward(int KillDeadBossNum, const Value& ReWardList) {
  StageRecords().told.nest.KillDeadBossNum = KillDeadBossNum;
  StageRecords().told.nest.ReWardList = ReWardList.AsTable();
  EventMgr().DispatchEvent("NEST_UPDATE"_n);
}

}  // namespace

void InstallStageListHandlers() {
  clsStageRecords::Told& told = StageRecords().told;
  clsStageRecords::Secret& secret = told.secret;
  clsStageRecords::Expedition& expedition = told.expedition;
  clsStageRecords::Nest& nest = told.nest;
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
  INSTALL_HANDLER(c_start_onhookstage);
  INSTALL_HANDLER(c_onhookstage_buff_tips);
  INSTALL_HANDLER(c_onhookstage_pay);
  INSTALL_HANDLER(c_onhookstage_refresh_result);
  KEEP(c_onhookstage_times, told.OnHookTimes);
  KEEP(c_onhookstage_refreshtimes, told.OnHookRefreshTimes);
  KEEP(c_onhookstage_record, told.OnHookRecord);

  KEEP(c_adventure_stage_info, told.DoubleRewardTimes, told.LastJoinTime);
  KEEP(c_adventure_stage_list, told.AdventureList);
  INSTALL_HANDLER(c_adventure_stage_del);
  INSTALL_HANDLER(c_adventure_stage_create_room);

  KEEP(c_secret_stage_info, secret.KeyId, secret.Hierarchy, secret.Status, secret.StageId,
       secret.LessTime, secret.LeftTimes, secret.BuyTimes, secret.LastKeyId, secret.MaxSecretLV,
       secret.PassSecretCount, secret.DayEnergy, secret.DayPassCount, secret.DayEnergyStatus,
       secret.LastWeekMaxkeyId, secret.MaxHierarchyTeamer);
  INSTALL_HANDLER(c_secret_stage_buy_times);
  INSTALL_HANDLER(c_secret_active_key);

  KEEP(c_expedition_get_base_info, expedition.HighLevel, expedition.HighLayer, expedition.Times,
       expedition.FreeTimes, expedition.Level, expedition.HistoryTotalStar, std::ignore);
  INSTALL_HANDLER(c_expedition_get_level_info);
  INSTALL_HANDLER(c_expedition_stage_get_level_first_reward);
  INSTALL_HANDLER(c_expedition_stage_result);
  KEEP(c_expedition_star_exchange_info, expedition.StarExchangeInfos);
  INSTALL_HANDLER(c_expedition_star_exchange);
  INSTALL_HANDLER(c_start_expedition_stage);

  INSTALL_HANDLER(c_nest_info);
  INSTALL_HANDLER(c_nest_refresh);
  INSTALL_HANDLER(c_nest_strength);
  INSTALL_HANDLER(c_nest_reward);
  INSTALL_HANDLER(c_nest_killboss_reward);
  KEEP(c_nest_refreshfastsweeptime, nest.FastSweepTime);
  KEEP(c_nest_return_refresh_time, nest.FreshType, nest.FreshTime, nest.FreshNeedGlod);
}

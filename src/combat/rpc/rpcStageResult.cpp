// How a stage has ended, and what it brings.

#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/tableText.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/fighter/player.h"
#include "combat/rpc/stageRpc.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "record/item/reward.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/views.h"

namespace {

// ---- The result

void NoteEndOfFight(bool isWon) {
  stage::InstMgr().run.end.Report(isWon);
  if (clsPlayer* const hero = AsPlayer(HeroFighter())) hero->EnableAutoFight(false);
  if (CurBattle()) CurBattle()->hud().ShowAutoFight(false);
}

void ReportTeamMembers() {
  Table members;
  for (const ObjUid uid : teamService().GetMemberUids()) {
    const clsBaseFighter* const fighter = FindFighter(uid);
    if (!fighter) continue;
    const Ref<clsUserData> record = UserMgr().GetUserDataByUid(uid);
    const bool hasBonus = record && record->GetCounterGroupDesc("TeamAttrAdd"_n);
    members.Push(Table{{"Uid", uid}, {"Atk", fighter->GetAtk()}, {"Have", +hasBonus}});
  }
  for_caller().Send(
      "s_stage_member_info"_n,
      {UserMgr().HEROUID, stage::InstMgr().GetStageUid().Number(), table::serialize(members)});
}

StageResult CountStars(const StageTraits& traits, double Time, ObjUid MvpUid) {
  const StageRun& run = stage::InstMgr().run;
  switch (traits.stars) {
    case StageTraits::Stars::Simulation: {
      const StarConditions met = simulation().StarGet(Time);
      return {static_cast<int>(met.size()), met, Time, MvpUid};
    }
    case StageTraits::Stars::Server:
      return {run.Stars, run.Condition, run.PassStageTime.value_or(1), MvpUid};
    case StageTraits::Stars::Nobody: break;
  }
  return {0, {}, Time, MvpUid};
}

void ShowVictory(clsCombatScene& battle, const StageTraits& traits, double Time, ObjUid MvpUid) {
  battle.hud().meter.SaveCombatStat();
  battle.hud().meter.SendCombatMeanData();
  battle.frames().OnVictory();
  const StageResult result = CountStars(traits, Time, MvpUid);
  StageRun& run = stage::InstMgr().run;
  run.Stars = result.StarNum;
  run.MoneyWon = UserMgr().GetHeroMoney() - run.MoneyBefore;
  switch (traits.ending) {
    case StageTraits::Ending::Frames: return battle.frames().ShowEvaluate(result);
    case StageTraits::Ending::Trial:
      battle.ai.StopAllAi();
      return battle.frames().ShowTrialEvaluate(result);
    case StageTraits::Ending::OnHook: return ShowOnHookSettlementView({0});
    case StageTraits::Ending::Leave: return stage::Leave(stage::LeaveFrom::Result);
    case StageTraits::Ending::Nest: return;
  }
}

void ShowDefeat(clsCombatScene& battle, const StageTraits& traits) {
  if (traits.ending == StageTraits::Ending::OnHook) return ShowOnHookSettlementView({1});
  if (traits.ending == StageTraits::Ending::Leave) return stage::Leave(stage::LeaveFrom::Result);
  battle.frames().ShowPassFail();
}

void c_result_stage(int StageId, int Result, double Time, const Value& MvpUid) {
  const bool isWon = Result == 0;
  audio().SetPlayingMusic(Table());
  audio().SetStopPlayHitSound(true);
  stage::InstMgr().LastStageId = StageId;
  const StageTraits& traits = StageRow::kTable.At(StageId).Traits();
  NoteEndOfFight(isWon);
  if (traits.isSecret && !global().IsLocalMode) ReportTeamMembers();
  if (isWon && stage::IsPrologue()) return stage::FinishPrologue();
  if (stage::InstMgr().run.hasShownStars) return stage::Leave(stage::LeaveFrom::Stars);

  const int Drama = stage::InstMgr().GetDrama();
  if (clsCombatScene* const battle = CurBattle()) {
    isWon ? ShowVictory(*battle, traits, Time, ToObjUid(MvpUid)) : ShowDefeat(*battle, traits);
  }
  if (isWon && Drama && Cur3DScene()) for_maker().Call("c_stage_drama_finish"_n, {StageId, Drama});
}

void c_star_num(int /*StageId*/, int Stars, const Value& Condition, double Time) {
  StageRun& run = stage::InstMgr().run;
  run.Stars = Stars;
  run.PassStageTime = Time;
  run.Condition.clear();
  for (const auto& [place, star] : Condition) run.Condition.push_back(star.Int());
}

void c_stage_statistics_info(int StageId, double MaxDPS, double MinDPS) {
  stage::InstMgr().MeanHurtNumList = {StageId, MinDPS, MaxDPS};
}

// ---- Fights with an end of their own. Here 1 is a win.

// The frames of the battle, if it is still there.
StageFrames* FramesAfterFight(int Flag) {
  clsCombatScene* const battle = CurBattle();
  if (!battle) return nullptr;
  NoteEndOfFight(Flag == 1);
  return &battle->frames();
}

void c_arena_fight_end(int Flag, int /*Raise*/) {
  if (StageFrames* const frames = FramesAfterFight(Flag)) frames->ShowArenaBalance(Flag == 1);
}

void c_guild_pvp_fight_end(int Flag) {
  if (StageFrames* const frames = FramesAfterFight(Flag)) frames->ShowArenaBalance(Flag == 1, true);
}

void c_explore_fight_end(int Flag) {
  if (StageFrames* const frames = FramesAfterFight(Flag))
    frames->ShowExploreFightBalance(Flag == 1);
}

void c_guild_boss_fight_end(int result) {
  if (result != 0 && result != 1) return;
  StageFrames* const frames = FramesAfterFight(result);
  if (frames) result == 1 ? frames->StopForResult() : frames->ShowPassFail();
  if (result == 1) ShowGuildBossEvaluateView();
}

void c_zhenying_fight_pve_end(int result, double left_hp) {
  constexpr int kUsualScore = 50;
  const bool isLate = !factions().IsBattleOn();  // the lobby has the result already
  Table data{{"MonsterName", "怪物"},
             {"MonsterLevel", "B"},
             {"MonsterScore", 0},
             {"Hp", left_hp},
             {"IsLate", isLate}};
  if (const int id = factions().GetChallengeMosntId()) {
    const Value name = AttrSheet("MONSTER_CFG"_n, "怪物表"_n)[id]["Name"_n];
    const Value row = ALLSETTING("FACTION_CFG"_n)["MONSTERSTAGE"_n][id];
    data.Set("MonsterId"_n, id);
    if (name) data.Set("MonsterName"_n, name);
    if (row["MonsterLevel"_n]) data.Set("MonsterLevel"_n, row["MonsterLevel"_n]);
    if (result != 0) data.Set("MonsterScore"_n, row["Score"_n].Number(kUsualScore));
  }
  if (StageFrames* const frames = FramesAfterFight(result != 0)) {
    frames->ShowCampEvaluateFrame(false, result != 0, data);
  }
}

void c_zhenying_fight_pvp_end(int result, double score, double own_hp, double other_hp,
                              double get_or_lose_score) {
  const Table data{{"score", score},
                   {"own_hp", own_hp},
                   {"other_hp", other_hp},
                   {"get_or_lose_score", get_or_lose_score}};
  if (StageFrames* const frames = FramesAfterFight(result)) {
    frames->ShowCampEvaluateFrame(true, result != 0, data);
  }
}

// ---- Drops, cards and boxes

void c_drop_stage(const Value& List) {
  Simulation& sim = simulation();
  sim.MonsterDrop = table::clone(List["Monster"_n]);
  sim.BossDrop = table::clone(List["Boss"_n]);
  table::insert_ex(sim.BossDrop, List["StagePassDrop"_n].AsTable());

  clsStageMgr::Settlement& settlement = stage::InstMgr().settlement;
  settlement = {};
  for (const Table& drops : {sim.MonsterDrop, sim.BossDrop}) {
    for (const auto& [place, drop] : drops) {
      if (const int id = drop["ItemId"_n].Int()) settlement.items[id] += drop["Count"_n].Number();
    }
  }
  for (const auto& [place, card] : List["Card"_n]) settlement.cards.Set(card["idx"_n], card);
}

void c_drop_card_pos(int pos) {
  if (pos >= 0) stage::InstMgr().settlement.CardPos = pos;
}

void c_can_select_box_num(int BoxNum) {
  stage::InstMgr().run.OpenBoxNum = BoxNum;
  stage::InstMgr().settlement.hasBoxes = true;
}

void c_mvp_reward(const Value& /*Uid*/, const Value& Item) {
  stage::InstMgr().run.MvpItem = Item.AsTable();
}

void c_select_box_reward(const Value& Uid, int Pos, const Value& List, int OverlayTimes) {
  stage::InstMgr().run.TeamBoxOpen.Set(
      Uid, Table{{"Pos", Pos}, {"Item", List}, {"OverlayTimes", OverlayTimes}});
}

// ---- Rewards of the chapters

void c_first_reward(const Rewards& list) { AddRewardPopup(UpdateNumByVip(list)); }

void PopUpBonus(const BonusId& bonus) { c_first_reward(GetRewardListByBonusId(bonus.id)); }

void c_chapterstage_get_bossreward(int StageId, int Result) {
  if (Result == 1) PopUpBonus(StageRow::kTable.At(StageId).BossBox);
}

void c_chapterstage_Reward(int ChapterId, int step, int Result) {
  if (Result == 1) PopUpBonus(ChapterRow::kTable.At(ChapterId).StarReward(step));
}

void c_chapterstage_box_reward(int ChapterId, int Flag) {
  if (Flag != 1) return;
  StageRecords().OpenChapterBox.insert(ChapterId);
  PopUpBonus(ChapterRow::kTable.At(ChapterId).ChapterBox);
}

void c_chapterstage_Boss_Reward(const Value& List) {
  for (const auto& [place, id] : List) StageRecords().OpenBossBox.insert(id.Int());
}

void c_chapterstage_Reward_list(const Value& List) {
  for (const auto& [place, box] : List) {
    StageRecords().OpenStarBox.emplace(box["ChapterId"_n].Int(), box["Step"_n].Int());
  }
}

void c_chapterstage_boxreward_list(const Value& list) {
  for (const auto& [place, id] : list) StageRecords().OpenChapterBox.insert(id.Int());
}

// ---- Trials and sweeps

void c_get_first_reward(int StageId, int Flag) {
  if (Flag != 1) return;
  auto& trials = StageRecords().trialStages;
  if (trials.contains(StageId)) trials[StageId].FirstReward = true;
  if (UserMgr().Hero()) UserMgr().Hero()->DispatchEvent("c_trialstage_list"_n);
}

void c_trial_diamond_card(int Flag, int StageId, int Pos) {
  clsStageMgr& stages = stage::InstMgr();
  if (Flag && StageId == stages.LastStageId) stages.settlement.SoldPos = Pos;
}

void c_trial_reward_list(int /*StageId*/, const Value& RewardList) {
  stage::InstMgr().run.TrialItemData = RewardList.AsTable();
}

void c_end_trialstage(int StageId, const Value& Rate, const Value& Kills) {
  clsStageMgr& stages = stage::InstMgr();
  const Value rate = Rate.IsNumber() ? Rate : text::ToNumber(Rate.Text());
  if (rate) stages.Rate = text::Format("%.1f", {rate});
  if (Kills) stages.Kills = Kills.Int();
  stages.LastStageId = StageId;
}

void c_sweep_stage(int StageId, int /*Times*/, const Value& /*Reward*/, int TimeLimit) {
  const StageRow& row = StageRow::kTable.At(StageId);
  stage::InstMgr().LastStageId = StageId;
  if (row.type == STAGE_TRIAL_TYPE) {
    StageRecords().trials[row.ChapterID].Times = TimeLimit;
  } else {
    StageRecords().stages[StageId].LeftTimes = TimeLimit;
  }
}

}  // namespace

void InstallStageResultHandlers() {
  INSTALL_HANDLER(c_result_stage);
  INSTALL_HANDLER(c_star_num);
  INSTALL_HANDLER(c_stage_statistics_info);
  INSTALL_HANDLER(c_arena_fight_end);
  INSTALL_HANDLER(c_guild_pvp_fight_end);
  INSTALL_HANDLER(c_explore_fight_end);
  INSTALL_HANDLER(c_guild_boss_fight_end);
  INSTALL_HANDLER(c_zhenying_fight_pve_end);
  INSTALL_HANDLER(c_zhenying_fight_pvp_end);
  INSTALL_HANDLER(c_drop_stage);
  INSTALL_HANDLER(c_drop_card_pos);
  INSTALL_HANDLER(c_can_select_box_num);
  INSTALL_HANDLER(c_mvp_reward);
  INSTALL_HANDLER(c_select_box_reward);
  INSTALL_HANDLER(c_first_reward);
  INSTALL_HANDLER(c_chapterstage_get_bossreward);
  INSTALL_HANDLER(c_chapterstage_Reward);
  INSTALL_HANDLER(c_chapterstage_box_reward);
  INSTALL_HANDLER(c_chapterstage_Boss_Reward);
  INSTALL_HANDLER(c_chapterstage_Reward_list);
  INSTALL_HANDLER(c_chapterstage_boxreward_list);
  INSTALL_HANDLER(c_get_first_reward);
  INSTALL_HANDLER(c_trial_diamond_card);
  INSTALL_HANDLER(c_trial_reward_list);
  INSTALL_HANDLER(c_end_trialstage);
  INSTALL_HANDLER(c_sweep_stage);
}

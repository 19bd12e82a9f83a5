// A stage from its entry to its leave.

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/lockOn.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageSetup.h"
#include "combat/battle/stageFrames.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/rpc/stageRpc.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "link/networkMgr.h"
#include "record/objdata.h"
#include "record/rpc/rpc.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/view/settingDataMgr.h"

namespace {

// ---- Entry

void ChooseOpponent(const StageRow& row) {
  Simulation& sim = simulation();
  if (row.type == STAGE_GUILD_PVP_TYPE) {
    sim.opponent = guild().GetSpyGuildPvpInfo();
  } else if (row.Traits().isArenaLike && sim.rank.Rank >= 1) {
    sim.opponent = ladder().GetAhtleticsDataByRankId(sim.rank.Section, sim.rank.Rank);
  }
}

void DressScene(clsBase3DScene& scene, const StageRow& row) {
  ApplyStageWorld(row);
  ApplyStageCamera(scene, row, true);
  if (!row.CameraEff) return;
  scene.m_CameraEffId = row.CameraEff;
  if (clsSceneObj* const hero = BoundHero()) hero->cameraEffects.CheckSceneCameraEffect();
}

void ShowStageHud(clsCombatScene& battle, const StageRow& row) {
  battle.hud().ShowStageButton(row);
  battle.hud().counters.ShowMoneyComp();
  if (row.AutoLock) battle.lockOn().SetAutoLock(true);
}

// They enter before the team forgets them.
void BringRobots(const StageRow& row) {
  if (row.Traits().hasRobots) {
    UserMgr().DispatchEvent("AddNPCMemberIntoStage"_n, {row.id});
    UserMgr().DispatchEvent("CreateInviteNPCInfos"_n);
  }
  UserMgr().DispatchEvent("KickNPCMember"_n);
}

bool RecordsMessages() { return global().IsOpenPtoRecord && !global().IsLocalMode; }

void c_stage_enter(int StageId, const Value& StageUid, int Level, double Time, int Drama,
                   int IsReconnect) {
  const StageRow& row = StageRow::kTable.At(StageId);
  clsCombatScene* const battle = CurBattle();
  if (!stage::InstMgr().Enter(row, StageUid, Time, Drama, IsReconnect == 1)) {
    simulation().OnObjEnter(row, Level, true);
    if (!battle) return;
    const bool isWon = stage::InstMgr().run.end.Verdict() == true;  // its result hides them
    if (!isWon) battle->hud().ShowStageButton(row);
    return battle->SetStageId(StageId);
  }

  ChooseOpponent(row);
  if (clsBase3DScene* const scene = Cur3DScene()) DressScene(*scene, row);
  if (battle) {
    ShowStageHud(*battle, row);
    battle->SetStageId(StageId);
    settingDataMgr().ApplyFrame();
  }
  BringRobots(row);
  roster().ForEach([](clsBaseFighter& fighter) { fighter.OnStageEnter(); });
  simulation().OnObjEnter(row, Level, false);
  clsPlayer* const hero = AsPlayer(HeroFighter());
  if (hero && IsReconnect != 1) hero->StartFinalSkillCd(row.CDTime);
  if (RecordsMessages()) networkMgr().ptoRecord.StartPtoRecord(StageId);
  networkMgr().SendPto("s_get_sync_attr"_n, {"c_peak_attr"_n}, {}, {UserMgr().HEROUID});
  for_caller().Send("s_combat_gift_level_list"_n);
}

void c_switch_scene(int StageId, const Value& StageUid, int Level) {
  const Value& running = stage::InstMgr().GetStageUid();
  if (!running || running != StageUid) return;
  const StageRow& row = StageRow::kTable.At(StageId);
  if (clsBase3DScene* const scene = Cur3DScene()) ApplyStageCamera(*scene, row, false);
  if (clsCombatScene* const battle = CurBattle()) ShowStageHud(*battle, row);
  simulation().SwitchScene(row, Level);
}

void c_stage_leave(int StageId) {
  stage::InstMgr().Leave(StageId);
  simulation().ResetStage();
  host().camera.locked = false;
  global().IsSyncControl = false;
  if (clsCombatScene* const battle = CurBattle()) battle->m_IsStartArenaFighting = false;
  if (RecordsMessages()) networkMgr().ptoRecord.EndPtoRecord();
  if (global().Hero) global().Hero->m_NoCleanAttrList.Clear();
}

// ---- While it runs

void c_stage_count_down(int /*StageId*/, double Time, double NowTime) {
  clsCombatScene* const battle = CurBattle();
  if (!battle) return;
  // The battle's clock is behind by each of its rests.
  stage::InstMgr().run.CurrentTime = std::min(NowTime, battleClock().GetTime());
  battle->hud().counters.ShowCountTime(Time);
}

void c_stage_pause() {
  if (clsCombatScene* const battle = CurBattle()) battle->ai.StopAllAi();
}

void c_refresh_monster_times(int Count) {
  if (clsCombatScene* const battle = CurBattle(); battle && Count)
    battle->hud().counters.AddWareTime(Count);
}

void StrikeDown(clsBaseFighter& monster) {
  if (clsMonsterAi* const ai = monster.GetAiMgr()) ai->Stop();
  monster.SetHp(0);
  const std::optional<FlyUpInfo>& launch = monster.reactions.m_FlyUpInfo;
  if (monster.GetState() == ActState::FlyUp && launch && launch->IsFly) {
    monster.m_NextState = ActState::Dead;
  } else if (monster.GetState() != ActState::Dead) {
    monster.CallState(ActState::Dead, true);
  }
  monster.reactions.m_IsDead = true;
  simulation().OnNoHp(monster.GetObjUid());
}

void c_clean_monsters() {
  const clsSceneObj* const hero = BoundHero();
  if (!CurBattle() || !hero) return;
  roster().ForEach([camp = hero->GetCamp()](clsBaseFighter& fighter) {
    if (!fighter.IsMonster() || fighter.IsDead()) return;
    if (campMgr().IsEnemy(camp, fighter.GetCamp(), true)) return StrikeDown(fighter);
    // A trap stays, but hurts nobody who has won.
    if (fighter.IsTriggerObj() && fighter.GetAiMgr()) fighter.GetAiMgr()->Stop();
  });
}

void c_next_stage() {
  if (clsCombatScene* const battle = CurBattle()) battle->hud().secret.UpdateSecret();
}

// Comes before c_stage_progress_Info, which shows it.
void c_stage_cure_info(const Value& Cures) {
  for (const auto& [place, done] : Cures) {
    stage::InstMgr().run.CombatStat[ToObjUid(done["Uid"_n])].CureNum = done["Cure"_n].Number();
  }
}

void c_stage_progress_Info(int Progress, const Value& Damages, const Value& BeDamageds,
                           int RebornTimes) {
  constexpr int kUntold = -1, kMostReborns = 9999;
  if (!Cur3DScene()) return;
  StageRun& run = stage::InstMgr().run;
  for (const auto& [place, dealt] : Damages) {
    run.CombatStat[ToObjUid(dealt["Uid"_n])].HurtSum = dealt["Damage"_n].Number();
  }
  for (const auto& [place, taken] : BeDamageds) {
    run.CombatStat[ToObjUid(taken["Uid"_n])].HitNum = taken["BeDamaged"_n].Number();
  }
  if (RebornTimes > kUntold) run.RebornTimes = std::min(RebornTimes, kMostReborns);

  clsCombatScene* const battle = CurBattle();
  if (!battle) return;
  if (Progress != kUntold) battle->hud().secret.UpdateSecret(Progress);
  battle->hud().meter.UpdateCombatStat();
  if (clsStageFrame* const frame = battle->frames().Get(StageFrames::kReborn)) {
    frame->InitRebornInfo();
  }
}

void c_finish_stage_gm() { simulation().FinishStage(); }

// ---- The hero's form and strength

// Of a stage or of a chapter; 0 = none.
int PeakAttrOf(int id) {
  const StageRow* const row = StageRow::kTable.Find(id);
  if (row && row->PeakAttr) return row->PeakAttr.Int();
  const ChapterRow* const chapter = ChapterRow::kTable.Find(id);
  if (!chapter || !chapter->DramaGroup) return 0;
  const StoryGroup* const group = StoryGroup::kTable.Find(chapter->DramaGroup);
  if (!group) Fail("剧情组不存在 :" + std::to_string(chapter->DramaGroup));
  return group->PeakAttr;
}

void c_peak_attr(const Value& Uid, int StageId, const Value& Infos) {
  drama().ResumeDrama();
  const Ref<clsBaseFighter> fighter = FindFighter(ToObjUid(Uid));
  const int PeakAttr = fighter ? PeakAttrOf(StageId) : 0;
  if (!PeakAttr) return;
  fighter->OnPeakAttr(PeakAttrRow::kTable.At(PeakAttr));
  const double left = fighter->GetHp() / fighter->GetMaxHp();  // it may come with wounds
  for (const auto& [place, info] : Infos) {
    const Name name = VarName(info["key"_n]);
    const Value number = text::ToNumber(info["value"_n].Text());
    if (number && fighter->SetByName(name, number)) fighter->m_NoCleanAttrList[name] = true;
  }
  fighter->SetHp(std::floor(fighter->GetMaxHp() * left));
}

void c_change_shape_id(int Id) {
  const Ref<clsBaseSceneObj> hero = global().Hero;
  if (!hero) return;
  hero->ClearCounter();
  const Ref<clsUserData> record = UserMgr().Hero();
  if (!record) return;
  record->ClearCounter();
  hero->ResetBuffs();
  record->SetUseMid(Id);
  if (clsPlayer* const player = AsPlayer(HeroFighter())) player->ChangeCharacter(Id);
  EventMgr().DispatchEvent("MERCENARY_FIGHT"_n);
}

void c_hero_object_after_create(const Value& Uid, int StageId) {
  clsSceneObj* const hero = BoundHero();
  if (!hero || Uid != UserMgr().HEROUID || !stage::IsSyncPVPStage()) return;
  if (!StageRow::kTable.Find(StageId)) return;
  hero->reactions.m_IsPVPBounceEffect = true;
}

// ---- Cut-scenes

void c_play_drama(const std::string& DramaName, int /*Loop*/) { drama().PlayDrama(DramaName); }

void c_stage_drama_finish(int /*StageId*/, int DramaId) {
  const StoryGroup* const group = StoryGroup::OfDrama(DramaId);
  if (!group) return;
  networkMgr().SendPto("s_finish_drama"_n, {"c_dramastage_list"_n}, {},
                       {group->ChapterId, DramaId});
}

void c_login_drama_finish(const Value& /*StageId*/, int /*Finish*/) {
  settingDataMgr().StopCountFps();
  UserMgr().RemoveEvent("AddTempUser"_n);
  const Value role = std::exchange(UserMgr().TMPHEROUID, {});
  for_caller().Send("s_login_drama_finish"_n, {role});
  networkMgr().SendPto(
      "s_login_player_enter"_n, {"c_enter_place"_n, "c_enter_mini_city"_n, "c_login_error"_n},
      {.OnOk = objdata::CallBackStopLoadingMusic, .MayRepeat = true}, {role ? role : Value(-1)});
}

}  // namespace

void InstallStageHandlers() {
  INSTALL_HANDLER(c_stage_enter);
  INSTALL_HANDLER(c_switch_scene);
  INSTALL_HANDLER(c_stage_leave);
  INSTALL_HANDLER(c_stage_count_down);
  INSTALL_HANDLER(c_stage_pause);
  INSTALL_HANDLER(c_refresh_monster_times);
  INSTALL_HANDLER(c_clean_monsters);
  INSTALL_HANDLER(c_next_stage);
  INSTALL_HANDLER(c_stage_cure_info);
  INSTALL_HANDLER(c_stage_progress_Info);
  INSTALL_HANDLER(c_finish_stage_gm);
  INSTALL_HANDLER(c_peak_attr);
  INSTALL_HANDLER(c_change_shape_id);
  INSTALL_HANDLER(c_hero_object_after_create);
  INSTALL_HANDLER(c_play_drama);
  INSTALL_HANDLER(c_stage_drama_finish);
  INSTALL_HANDLER(c_login_drama_finish);
}

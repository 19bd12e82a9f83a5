#include "combat/battle/combatScene.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/combatConst.h"
#include "base/guarded.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/lockOn.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "combat/skill/consumeComp.h"
#include "core/text.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/render/audioRow.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/loadingArena.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"

namespace {

constexpr const char* kTablesOfPlay[] = {"ai_cfg",
                                         "ai_group",
                                         "ai_skill",
                                         "autofight_cfg",
                                         "buff",
                                         "combo_cfg",
                                         "damage_cfg",
                                         "damage_effect_cfg",
                                         "damage_number_effect",
                                         "exbtn_cfg",
                                         "feedback_cfg",
                                         "item/item_cfg",
                                         "missile_cfg",
                                         "skill_cfg"};
constexpr const char* kLayoutsOfPlay[] = {"combat/fetterBanner", "combat/optimumFrame",
                                          "commonChatItem2",     "prompt/combatInfo",
                                          "prompt/toast",        "unit/buff"};
constexpr const char* kPicturesOfPlay[] = {"res/combat/combo1/", "res/combat/number/",
                                           "res/indicator/"};

// Without an early reader, the first blow, buff or notice would cost a frame of the fight dearly.
void ReadWhatPlayShows() {
  for (const char* const table : kTablesOfPlay) setting().Get("setting/" + std::string(table));
  for (const char* const layout : kLayoutsOfPlay) {
    auto view = std::make_unique<clsCompBaseUI>();
    view->OnCreate(layout, false, true);
    Destroy(view);
  }
  for (const char* const folder : kPicturesOfPlay) {
    for (const std::string& file : host().files.List(folder)) host().gui.pictures.NaturalSize(file);
  }
  for (const AudioRow& row : AudioRow::kTable) {
    if (row.bank != "sounds/music.bank"_n) host().audio.Prepare(row.event);
  }
}

}  // namespace

clsCombatScene* CurBattle() {
  return dynamic_cast<clsCombatScene*>(sceneMgr().GetCurScene().Get());
}

clsCombatScene* BattleOf(const clsSceneObj& object) {
  return static_cast<clsCombatScene*>(object.GetBattle());
}

clsCombatScene::clsCombatScene()
    : m_LockOn(std::make_unique<LockOn>(*this)),
      m_CameraAni(std::make_unique<CameraAni>(*this)),
      m_Hud(std::make_unique<BattleHud>(*this)),
      m_Frames(std::make_unique<StageFrames>(*this)) {}

clsCombatScene::~clsCombatScene() = default;

// ---- Life

void clsCombatScene::ShowLoading(const Args& params, bool IsAsynArena, Name LastSceneName) {
  if (params[4] == "同步竞技场"_n || params[4] == "阵营PVP场景"_n) {
    m_LastSceneName = LastSceneName;
    return PutUpLoading(std::make_unique<clsSyncArenaLoadingView>(), params);
  }
  clsBase3DScene::ShowLoading(params, IsAsynArena || params[4] == "异步竞技场"_n, LastSceneName);
}

void clsCombatScene::OnShow(const Args& params) {
  const std::vector<Name> begins{"PlayStageLineEffect"_n, "SyncArenaInit"_n};
  for (const Name event : begins) UserMgr().RegisterEvent(event);
  UserMgr().RemoveEvent("clsCombatScene"_n);
  UserMgr().AddEvent("clsCombatScene"_n, begins, [this](const Raised&) { OnStageStart(); });
  Guarded([this] { hud().InitUi(); });
  clsBase3DScene::OnShow(params);
}

std::optional<std::vector<PreLoadResEntry>> clsCombatScene::GetPreLoadRes() {
  ReadWhatPlayShows();
  std::vector<PreLoadResEntry> entries = *clsBase3DScene::GetPreLoadRes();
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return entries;
  const Value rows = AttrSheet("MERCENARY_CFG"_n, "佣兵表"_n);
  for (const auto& [id, companion] : hero->Roster()) {
    if (companion->GetFight() != 1) continue;
    for (const auto& [place, effect] : rows[id]["PreLoadEffect"_n]) {
      const PreLoadResEntry entry{PreLoadResEntry::Type::Effect, effect};
      if (std::ranges::count(entries, entry) == 0) entries.push_back(entry);
    }
  }
  std::ranges::stable_sort(entries, {}, &PreLoadResEntry::type);
  return entries;
}

void clsCombatScene::BindSceneObj(const Value& Uid) {
  clsBase3DScene::BindSceneObj(Uid);
  clsSceneObj* const hero = AsSceneObj(GetHero().Get());
  if (!hero) return;
  hero->RemoveEvent("CombatScene"_n);
  hero->AddEvent("CombatScene"_n, {"WeaponType"_n}, [this](const Raised&) { ChangeWeapon(); });
  if (auto* const resources = hero->GetCompObj<clsConsumeComp>()) resources->OnInit();
  if (hero->IsRanged()) lockOn().SetFollowCamera(true);
  hud().BindHero(*hero);
  hero->bindCamera.InitBindCamera();
}

void clsCombatScene::OnStageStart() {
  constexpr int kCountFrames = 90;
  m_IsLoadingOver = true;
  timeouts.SetTimeOut(kCountFrames, [this] { ArenaCountDown(); });
  const clsStageMgr& stages = stage::InstMgr();
  const StageRow* const row = stages.GetCurStageCfg();
  hud().OnStageStart(row);
  if (row && row->NotLocalMode)
    for_caller().Send("s_stage_progress_Info"_n, {stages.GetStageUid()});
}

void clsCombatScene::ArenaCountDown() {
  if (!stage::Traits().isArenaLike) return;
  m_IsStartArenaFighting = true;
  roster().ForEach([](clsBaseFighter& fighter) {
    if (clsMonsterAi* const mind = fighter.GetAiMgr()) mind->Run(AiStatus::Patrol);
    if (clsPlayer* const player = AsPlayer(&fighter)) player->BeginDuel();
    if (!fighter.IsPlayer() || stage::Type() != STAGE_GUILD_PVP_TYPE) return;
    for (const Name cue : {"bindcamera"_n, "bindcamerafix"_n}) {
      fighter.BindModelEvent(cue, [](const AnimEvent&) {});  // the duel keeps its own camera
    }
  });
  hud().arena.RemoveCountFlash();
  hud().arena.ShowArenaShade(false);
  StageRun& run = stage::InstMgr().run;
  run.CommonSkillTime = run.OpponentSkillTime = battleClock().NowMs();
}

void clsCombatScene::OnHide() {
  UserMgr().RemoveEvent("clsCombatScene"_n);
  WantGhostView(false);
  DisableGhostView();
  loop.OnHide();
  Guarded([this] { lockOn().OnHide(); });
  cameraAni().Reset();
  if (GetHero()) GetHero()->RemoveEvent("CombatScene"_n);
  if (clsPlayer* const hero = AsPlayer(AsFighter(GetHero().Get()))) hero->EnableAutoFight(false);
  frames().OnHide();
  Guarded([this] { hud().OnHide(); });
  RemoveAll();
  ReleaseChatMainView();
  timeouts.RemoveAllTimeOut();
  ai.OnHide();
  audio().ChangeBgVolume(audio().GetBgVolume());  // a boss that still stands has lowered it
  m_IsLoadingOver = m_IsStartArenaFighting = false;
  renderMgr().EnableScreenGray(false);
  clsBase3DScene::OnHide();
}

void clsCombatScene::RemoveAll() {
  GetBulletMap().DestroyAll();
  m_ThornMap.DestroyAll();
  CleanUpFigherMap();
}

// ---- One frame

void clsCombatScene::Step() {
  m_IsStepping = true;
  networkMgr().ptoRecord.UpdateFrameCount();
  Guarded([this] { CountFrame(); });
  if (!DEBUG_FLAG().PAUSEUPDATE) StepWorld();
  Guarded([this] { lockOn().Step(); });
  Guarded([this] { cameraAni().OnCameraAniUpdate(); });
  timeouts.Fire();
  const clsBaseFighter* const hero = AsFighter(GetHero().Get());
  renderMgr().EnableScreenGray(hero && hero->IsDead());  // until he stands again or leaves
  Guarded([this] { hud().Step(); });
  m_IsStepping = false;
}

void clsCombatScene::StepWorld() {
  UpdateTouches();
  UpdateFighters();
  Guarded([] { simulation().Step(); });
  FlushSendPtoList();
  UpdateBullets();
  UpdateOtherObjs();
  if (m_WantsGhostView != IsInGhostView()) OnChangeGhostView();
  UpdateGhostView();
}

// Param4 holds groups such as "{1},{2}". One that begins with 1 stands for the hero.
void clsCombatScene::ChangeUpdateRateOfFree(const AnimEvent& cue) {
  bool isHeroFree = cue.Text(3) == "1";
  const std::string_view groups = cue.Text(4);
  for (std::size_t at = 0; (at = groups.find('{', at)) != groups.npos;) {
    isHeroFree |= std::strtod(groups.data() + ++at, nullptr) == 1;
  }
  loop.ChangeUpdateRateOfFree(cue.Numbers(1), cue.Numbers(2), isHeroFree);
}

// ---- Who is there

void clsCombatScene::RebornPlayer(const Value& Uid, bool IsCostGold) {
  if (Uid == UserMgr().HEROUID) {
    frames().CloseRebornFrame();
    frames().CloseExitConfirm();
  }
  clsBaseFighter* const fighter = FindFighter(ToObjUid(Uid));
  if (!fighter) return;
  fighter->RebornPlayer(IsCostGold);
  fighter->reactions.m_IsDoDead = false;
}

void clsCombatScene::OnFetterSkill(clsSceneObj& caster, clsSceneObj& partner) {
  if (clsBaseFighter* const fighter = AsFighter(&caster)) fighter->casting.m_Others = ai.Hold(true);
  DispatchEvent(event_FETTER_DAMAGE_ST,
                {Table{{"MId1", caster.GetByName("Id"_n)}, {"MId2", partner.GetByName("Id"_n)}}});
}

// ---- Aiming

void clsCombatScene::ChangeWeapon() {
  lockOn().OnLockEnemy(true);
  const bool aims = GetHero()->GetWeaponType() != WEAPON_TYPE::MELEE;
  aims ? hud().ShowSightIcon() : hud().HideSightIcon();
  hud().ShowWeapon(aims);
  lockOn().SetFollowCamera(aims);
}

Ref<clsBaseSceneObj> clsCombatScene::GetLockEnemy() const { return lockOn().GetLockEnemy(); }
void clsCombatScene::SetLockEnemy(clsSceneObj* Enemy) { lockOn().SetLockEnemy(Enemy); }
void clsCombatScene::UpdateLockEnemy() { lockOn().UpdateLockEnemy(); }
void clsCombatScene::UpdateLockUI(bool isAutomatic) { lockOn().UpdateLockUI(isAutomatic); }
void clsCombatScene::UnlockEnemy(bool suspend) { lockOn().UnlockEnemy(suspend); }
clsSceneObj* clsCombatScene::GetRemindEnemy() { return lockOn().GetRemindEnemy(); }
void clsCombatScene::SetRemindEnemy(clsSceneObj* Enemy) { lockOn().SetRemindEnemy(Enemy); }
void clsCombatScene::UpdateLockOffset() {
  cameraAni().StopCameraAniTo();
  lockOn().gun.AimByHand();
}
void clsCombatScene::PlayEnterFovChange() { cameraAni().PlayEnterFovChange(); }
void clsCombatScene::ShowHangFrame() { hud().ShowHangFrame(); }
void clsCombatScene::HideHangFrame() { hud().HideHangFrame(); }

#include "app/startOrder.h"

#include "app/dev/devTools.h"
#include "app/game.h"
#include "base/accountValues.h"
#include "base/battleClock.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/extension/notification.h"
#include "base/extension/sdk.h"
#include "base/extension/snapshot.h"
#include "base/extension/traceback.h"
#include "base/extension/video.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/runTimeLog.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "city/mainScene.h"
#include "combat/battle/hud/hudSkillButtons.h"
#include "combat/battle/input/touchMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageView.h"
#include "combat/buff/buffRpc.h"
#include "combat/camp.h"
#include "combat/fighter/fighterKinds.h"
#include "combat/fighter/roster.h"
#include "combat/hit/floatingNumbers.h"
#include "combat/indicator/shake.h"
#include "combat/missile/bullet.h"
#include "combat/rpc/stageRpc.h"
#include "combat/services.h"
#include "combat/skill/consumeComp.h"
#include "combat/skill/skillButtons.h"
#include "drama/dramaPlayer.h"
#include "feature/features.h"
#include "launch/launch.h"
#include "link/loginData.h"
#include "link/networkMgr.h"
#include "link/pingMgr.h"
#include "link/statMgr.h"
#include "record/arenaUserMgr.h"
#include "record/item/bag.h"
#include "record/item/reward.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/otherData.h"
#include "record/rpc/rpc.h"
#include "record/sceneLineMgr.h"
#include "record/seeInfoMgr.h"
#include "record/services.h"
#include "record/triggerMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/render/poolMgr.h"
#include "screen/render/renderMgr.h"
#include "screen/render/video.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/loading.h"
#include "screen/scene/loadingArena.h"
#include "screen/scene/preloadMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/attrChangeMgr.h"
#include "screen/view/cityClock.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "sim/localSim.h"
#include "sim/practiceServer.h"
#include "world/model/boxMgr.h"
#include "world/object/crowd.h"
#include "world/object/findPathMgr.h"
#include "world/object/objFactory.h"
#include "world/overhead/nameRows.h"
#include "world/overhead/services.h"

void CreateModules(Client& client) {
  client.Add<clsRunTimeLog>();
  client.Add<DebugPrint>();
  client.Add<clsForCaller>();
  client.Add<clsForMaker>();
  client.Add<EnvSettings>();
  client.Add<Global>();
  client.Add<class Const>();
  client.Add<DebugFlags>();
  client.Add<clsCallout>();
  client.Add<PopupMgr>();  // early: a logout clears it first
  client.Add<Setting>();
  client.Add<Classes>();
  client.Add<clsEventMgr>();
  client.Add<clsUserMgr>();  // early, as the hub of everybody's events

  client.Add<RunningStage>();
  client.Add<NotifyTimes>();
  client.Add<AccountValues>();
  client.Add<clsTraceback>();
  client.Add<clsSdkTools>();
  client.Add<clsSnapshot>();
  client.Add<clsNotification>();
  client.Add<clsVideoMgr>();

  client.Add<RenderMgr>();
  client.Add<PoolMgr>();
  client.Add<SettingDataMgr>();
  client.Add<clsAudioMgr>();
  client.Add<clsVideoMgr2>();
  client.Add<ResMgr>();
  client.Add<ActivityService>();
  client.Add<FuncOpenService>();
  client.Add<HeroPowerService>();
  client.Add<MercenaryService>();
  client.Add<clsSceneUnitMgr>();
  client.Add<clsAttrChangeMgr>();
  client.Add<CityClock>();
  client.Add<clsTimeMgr>();
  client.Add<BattleClock>();
  client.Add<UiMgr>();

  client.Add<DramaService>();
  client.Add<GuideService>();
  client.Add<ExBtnService>();
  client.Add<NpcTalkService>();
  client.Add<ArenaService>();
  client.Add<Loading>();
  client.Add<clsPreloadMgr>();
  client.Add<KeyboardMgr>();
  client.Add<SceneMgr>();

  client.Add<LoginData>();
  client.Add<NetworkMgr>();
  client.Add<clsPingMgr>();
  client.Add<clsStatMgr>();

  client.Add<Bag>();
  client.Add<RewardService>();
  client.Add<clsArenaUserMgr>();
  client.Add<clsMercenaryMgr>();
  client.Add<clsMonsterMgr>();
  client.Add<clsNpcMgr>();
  client.Add<clsTriggerMgr>();
  client.Add<clsMessageMgr>();
  client.Add<clsPlayerSeeInfoDataMgr>();
  client.Add<clsOtherData>();
  client.Add<clsSceneLineMgr>();
  client.Add<Rpc>();

  client.Add<clsBoxMgr>();
  client.Add<FriendService>();
  client.Add<NpcQuestService>();
  client.Add<clsFindPathMgr>();
  client.Add<clsSceneObjFactory>();
  client.Add<NameRows>();

  client.Add<CampMgr>();
  client.Add<Roster>();
  client.Add<Shots>();
  client.Add<FloatingNumbers>();
  client.Provide<SkillButtons>(client.Add<HudSkillButtons>());
  client.Add<CameraShake>();
  client.Add<EnergyNotice>();
  client.Add<TeamService>();
  client.Add<ChatService>();
  client.Add<GuildService>();
  client.Add<GuildBossService>();
  client.Add<Wounds>();
  client.Add<GodBodyService>();
  client.Add<LadderService>();
  client.Add<ExplorationService>();
  client.Add<FactionService>();
  client.Add<FighterKinds>();
  client.Add<TouchMgrKinds>();
  client.Add<clsStageMgr>();
  client.Add<clsStageRecords>();
  client.Add<StageRpc>();
  client.Add<BuffRpc>();
  client.Add<CityGate>();

  AddFeatures(client);
  client.Add<City>();
  client.Add<DramaPlayer>();

  client.Add<LocalSim>();
  client.Add<PracticeServer>();

  client.Add<Launch>().EnterGame = [] { game().Enter(); };
  client.Get<Setting>().OnMistake = [](const std::string& file) { launch().NoteDamaged(file); };
  client.Add<Game>();
  client.Add<DevTools>();
}

// The server decides where the hero is. These handlers choose the scene and the way into it.

#include <algorithm>

#include "base/global.h"
#include "base/setting.h"
#include "link/networkMgr.h"
#include "link/vm.h"
#include "record/rpc/rpc.h"
#include "record/services.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/mapResRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

// Where to go, as a scene takes it: scene id, x, y, 1 for local play, scene type ...
using Place = std::vector<Value>;

// Fails for an unknown scene, so that the player stays.
const Value& SceneTypeOf(const Value& SceneId) {
  return MapResRow::kTable.At(SceneId).fields["SceneType"_n];
}

// Only the frame that shows. Those in the queue, such as a level-up won in battle, keep their turn.
void ClearPopupFrame() { UserMgr().DispatchEvent("ClearPopupFrame"_n); }

// The uid goes to whatever 3D scene is current after the change, so Show has to come first.
// Without a uid an empty one is set, and c_enter_place will not take that scene for a numbered
// one.
void Show(Name kind, const Place& place, const Value& SceneUid = {}) {
  sceneMgr().Show(kind, Args(place));
  if (clsBase3DScene* const scene = Cur3DScene()) scene->SetSceneUid(SceneUid);
}

// From the arming view the way leads through the cabin door.
bool TakesCabinDoor() {
  // Asking has an effect: the arming view switches the flag on, and it is not switched off here. A
  // flag that is already on counts as well, but without a current scene there is no door to close.
  if (uiMgr().GetCurUiName() == "ArmingView"_n) global().CLOSE_LOADING_TYPE = true;
  return global().CLOSE_LOADING_TYPE && sceneMgr().GetCurScene();
}

void ShowBehindCabinDoor(Name kind, const Place& place, const Value& SceneUid = {}) {
  // The call runs once the door is shut, so it holds copies of its arguments. The view is asked
  // for again at that moment, as it may have changed since.
  loading().CloseCabinDoor([=] {
    if (uiMgr().GetCurUiName() == "ArmingView"_n) ReleaseArmingView();
    Show(kind, place, SceneUid);
  });
}

// Closes what belongs to the old scene, then goes through the cabin door or changes directly. What
// depends on the old scene is read before Show replaces it.
void EnterBattle(const Place& place, const Value& SceneUid) {
  constexpr int kDoorSound = 2121;
  SceneMgr& scenes = sceneMgr();
  if (uiMgr().IsUiShow("TeamView"_n)) ReleaseTeamView();
  UserMgr().DispatchEvent("ShowFightConfirmPanel"_n);
  // Saved while the main scene is still the current one.
  if (scenes.IsMainScene()) scenes.TmpCameraRadian = Cur3DScene()->GetCameraRadian();
  if (TakesCabinDoor()) {
    audio().PlayUISound(kDoorSound);
    return ShowBehindCabinDoor("CombatScene"_n, place, SceneUid);
  }
  const bool isFromStory = scenes.IsCurScene("MiniScene");
  // Loading shows when coming from the story or from another battle, not from the city.
  global().IS_SHOW_LOADING = isFromStory || scenes.IsCombatScene();
  if (isFromStory) {
    renderMgr().EnableCameraSpeedup(true);
    host().camera.SetFov(CONST()["CAMERA_SWITCH_FOV"_n].Number());
  }
  Show("CombatScene"_n, place, SceneUid);
}

void EnterFactionLobby(const Place& place, const Value& SceneUid) {
  if (uiMgr().IsUiShow("FactionSignUpView"_n)) ReleaseFactionSignUpView();
  global().IS_SHOW_LOADING = false;
  // Already in the lobby: only the uid changes, and the scene is not built again.
  if (sceneMgr().IsCurScene("CampScene")) return Cur3DScene()->SetSceneUid(SceneUid);
  Show("CampScene"_n, place, SceneUid);
}

void EnterExploration(const Place& place, const Value& SceneUid) {
  global().IS_SHOW_LOADING = true;
  Show("ExplorePlayScene"_n, place, SceneUid);
}

void EnterCity(const Place& place, const Value& SceneUid) {
  global().IS_SHOW_LOADING = false;
  Show("MainScene"_n, place, SceneUid);
  // Raised after Show, when the change to the city has been asked for.
  UserMgr().DispatchEvent("RequestTaskData"_n);
}

// What the table does not name is a city, too.
constexpr struct Entry {
  // Must match the SceneType text of the map table letter by letter. Five types share EnterBattle.
  std::string_view SceneType;
  void (*enter)(const Place&, const Value& SceneUid);
} kEntries[] = {
    {"城镇场景", EnterCity},
    {"关卡场景", EnterBattle},
    {"同步竞技场", EnterBattle},
    {"异步竞技场", EnterBattle},
    {"公会刺探副本", EnterBattle},
    {"阵营PVP场景", EnterBattle},
    {"阵营战场场景", EnterFactionLobby},
    {"午夜探险战斗场景", EnterExploration},
};

// Reports each map row whose type has no entry. In play such a row would quietly be entered as a
// city, so a misspelt type shows up here only.
void CheckSceneTypes(const Table& places, const Setting::Complain& complain) {
  for (const auto& [id, place] : places) {
    const Value& type = place["SceneType"_n];
    if (!setting().IsChecking() || std::ranges::count(kEntries, type.Text(), &Entry::SceneType)) {
      continue;
    }
    complain({id, "SceneType"_n}, "no type of scene is called " + type.ToText());
  }
}

// Repeating the current place does nothing. Both uid and scene id must agree for that: the same
// map under a new uid is a new visit and is entered again.
void c_enter_place(const Value& SceneUid, double X, double Y, const Value& SceneId, int LocalMode) {
  const clsBase3DScene* const scene = Cur3DScene();
  if (scene && scene->GetSceneUid() == SceneUid && scene->GetId() == SceneId) return;
  ClearPopupFrame();
  global().Neighborr.Reset();
  audio().SetStopPlayHitSound(false);

  const Value& type = SceneTypeOf(SceneId);
  // "关卡场景" finds EnterBattle. The handler gets the place as scene id, x, y, local mode and type,
  // in the order the scenes expect.
  const Entry* const entry = std::ranges::find(kEntries, type.Text(), &Entry::SceneType);
  (entry == std::end(kEntries) ? EnterCity : entry->enter)({SceneId, X, Y, LocalMode, type},
                                                           SceneUid);
}

// ---- The story's mini-city, always in local play

// Where a chapter's first cut-scene plays; empty if the tables do not tell.
Place PlaceOfChapter(int ChapterId) {
  // Stands in for a coordinate that the row leaves out: a row with only Y 42 gives (10, 42).
  constexpr double kSomewhere = 10;
  const StoryGroup* const group = StoryGroup::OfChapter(ChapterId);
  const StoryRow* const first = group && !group->Dramas.empty() ? group->Dramas[0].Find() : nullptr;
  const MapResRow* const row = first ? first->SrcId.Find() : nullptr;
  // The group, its first drama and the map row can each be absent. One empty place covers all
  // three, and callers must stop on it.
  if (!row) return {};
  return {first->SrcId.Key(), first->X.value_or(kSomewhere), first->Y.value_or(kSomewhere), 1,
          row->fields["SceneType"_n]};
}

// No uid is passed, so the mini-city ends up with an empty one on both ways.
void EnterMiniCity(const Place& place) {
  ClearPopupFrame();
  if (TakesCabinDoor()) return ShowBehindCabinDoor("MiniScene"_n, place);
  // Asked before Show, while the scene being left is still current. Only a battle brings the
  // loading screen and the faster camera.
  global().IS_SHOW_LOADING = sceneMgr().IsCombatScene();
  if (global().IS_SHOW_LOADING) renderMgr().EnableCameraSpeedup(true);
  Show("MiniScene"_n, place);
}

void c_enter_mini_city(int Flag, int ChapterId) {
  const Place place = Flag ? PlaceOfChapter(ChapterId) : Place();
  if (place.empty()) return;
  // Sent only once the place is known, so a chapter missing from the tables causes no request.
  networkMgr().SendPto("s_get_sync_attr"_n, {"c_peak_attr"_n}, {}, {UserMgr().HEROUID});
  EnterMiniCity(place);
}

void c_enter_mini_city_gm(int ChapterId, int DramaID) {
  Place place = PlaceOfChapter(ChapterId);
  if (place.empty()) return;
  // Chapter and drama follow the five usual values, as the sixth and seventh. The place must not
  // be empty here, or they would slip to the front.
  place.insert(place.end(), {ChapterId, DramaID});
  EnterMiniCity(place);
}

// Also from an exploration board.
void c_leave_mini_city(int /*Flag*/, const Value& SceneId, double X, double Y) {
  // Looked up before the popup is cleared, so that an unknown scene fails with nothing changed.
  const Value& type = SceneTypeOf(SceneId);
  ClearPopupFrame();
  // The empty value keeps the slot of the local mode, as the type is read by its position after
  // it.
  EnterCity({SceneId, X, Y, Value(), type}, {});
}

// ---- Others

void c_scene_replace_source(const Value& replaces) { UserMgr().UpdateSceneList(replaces); }

// Revives whoever Uid names, but only in a battle and with a Flag other than 0. The count and the
// buff are for the hero alone. GoldFlag is passed on as yes or no.
void c_hero_reborn(int Flag, int /*StageId*/, const Value& Uid, int GoldFlag) {
  constexpr int kRebornBuff = 1043;
  if (Flag == 0 || !sceneMgr().IsCombatScene()) return;
  const Ref<clsCoreScene> battle = sceneMgr().GetCurScene();
  const bool isHero = Uid == UserMgr().HEROUID;
  if (isHero) Client::Current().Get<StageService>().CountReborn(GoldFlag != 0);
  battle->RebornPlayer(Uid, GoldFlag != 0);
  if (isHero) {
    // The hero is both the target and the caster.
    vm::RPC("s_add_buff"_n, {Uid, kRebornBuff, Table{{"CasterFid", Uid}, {"Param1", "Player"}}});
  }
  // After the revival, so that the AI finds the player standing again.
  battle->ResumeAllAi();
  host().app.Log("-------------------------ResumeAllAi:\t" + Uid.ToText());
  // In local play the scene's VM has to learn of it, too.
  if (global().IsLocalMode) sceneVM().SetReborn();
}

}  // namespace

void InstallSceneHandlers() {
  setting().AddCheck("setting/map_res_cfg", CheckSceneTypes);
  INSTALL_HANDLER(c_enter_place);
  INSTALL_HANDLER(c_enter_mini_city);
  INSTALL_HANDLER(c_enter_mini_city_gm);
  INSTALL_HANDLER(c_leave_mini_city);
  // A second message name for the same handler. It differs from the function's name, so it is
  // given by hand and must stay spelt like this.
  for_maker().Install("c_leave_explore_scence", c_leave_mini_city);
  INSTALL_HANDLER(c_scene_replace_source);
  INSTALL_HANDLER(c_hero_reborn);
}

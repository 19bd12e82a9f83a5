// Who is in a 3-D scene, the hero first of all, and the frame that moves them.

#include <algorithm>
#include <numbers>

#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "screen/render/caches.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"

clsBase3DScene* Cur3DScene() {
  return dynamic_cast<clsBase3DScene*>(sceneMgr().GetCurScene().Get());
}

Ref<clsBaseSceneObj> FindSceneObj(const Value& Uid) {
  const clsBase3DScene* const scene = Cur3DScene();
  return scene ? scene->GetSceneObjByUid(Uid) : nullptr;
}

Ref<clsBaseSceneObj> clsBase3DScene::GetMonsterByAlias(const Value& Alias) {
  Ref<clsBaseSceneObj> found;
  if (Alias.IsNothing()) return found;
  m_FighterMap.Walk([&](clsBaseSceneObj& fighter) {
    if (!found && fighter.GetByName("Alias"_n) == Alias) found = &fighter;
  });
  return found;
}

void clsBase3DScene::AddSceneObj(const Ref<clsCoreObj>& UserData) {
  const auto field = [&](Name name) { return UserData->GetByName(name); };
  const Value uid = field("Uid"_n), shapeVer = field("ShapeVer"_n);
  if (GetSceneObjByUid(uid)) return;

  const Value shape = sceneObjFactory().GetDynShapeId(shapeVer), weapon = field("WeaponType"_n);
  std::unique_ptr<clsBaseSceneObj> player = sceneObjFactory().NewPlayer();
  player->OnCreate(Table{{"HasWeapon", true},
                         {"Uid", uid},
                         {"TypeId", Const::PLAYER_TYPE_ID},
                         {"Level", field("Level"_n)},
                         {"Name", field("Name"_n)},
                         {"CombatScene", this},
                         {"Camp", CONST()["CAMP"_n]["USER1"_n]},
                         {"ShapeId", shape ? shape : Value(Const::PLAIN_SHAPE_ID)},
                         {"WeaponType", weapon ? weapon : Value("近战")}});
  player->CallState("待机"_n, true);
  player->SetByName("BodyBlock"_n, GetIsBodyBlock());
  player->SetByName("CurScene"_n, this);
  player->EnterWorld(field("X"_n).Number(), field("Y"_n).Number());
  player->SetByName("ShapeVer"_n, shapeVer);
  m_FighterMap.Add(std::move(player));
}

void clsBase3DScene::BindSceneObj(const Value& Uid) {
  const Ref<clsBaseSceneObj> hero = GetSceneObjByUid(Uid);
  Assert(hero.Alive(), "the hero is not in the scene");
  m_Hero = hero;
  global().Hero = hero;
  if (m_TouchMgr) m_TouchMgr->BindHero(hero);

  drama().SetFollowNode(hero->GetEntity());
  host().camera.SetOffset({0, 200, 0});
  host().camera.SetParallelOffset({});
  const Value& tuning = CONST();
  const bool playsEntry = global().IS_SHOW_LOADING && OffersEnterFovChange();
  host().camera.SetFov(playsEntry ? tuning["CAMERA_SWITCH_FOV"_n].Number(90) : m_CameraDefaultFov);
  if (GetKind().isMainCity) {
    SetCamera(tuning["CAMERA_CITY_DIST"_n].Number(650), tuning["CAMERA_CITY_HEIGHT"_n].Number(420),
              sceneMgr().TmpCameraRadian.value_or(std::numbers::pi));
  } else if (!m_StageCamera) {
    m_CameraDefaultRadian = std::numbers::pi;
    SetCamera(tuning["CAMERA_MELEE_DIST"_n].Number(650),
              tuning["CAMERA_MELEE_HEIGHT"_n].Number(420), m_CameraDefaultRadian);
  }

  StartUpdate(true);
  hero->OnBindUser();
  if (playsEntry) {
    PlayEnterFovChange();
  } else {
    renderMgr().EnableCameraSpeedup(false);
  }
  global().IS_SHOW_LOADING = false;
  SetCameraFree(m_IsCameraFree, true);
  exbtnMgr().CheckTaskBtn();
}

void clsBase3DScene::CleanUpFigherMap(bool NoHero, bool NoLocalObj) {
  m_FighterMap.DestroyIf([&](const clsBaseSceneObj& fighter) {
    return !(NoHero && m_Hero == &fighter) && !(NoLocalObj && fighter.IsOnlyClient());
  });
  m_OtherObjMap.DestroyAll();
}

void clsBase3DScene::StartUpdate(bool StartFlag) {
  RemoveTimer("Base3DSceneUpdate"_n);
  if (!StartFlag) return;
  CreateTimer("Base3DSceneUpdate"_n, Const::FPS_TIME, true, [this] { OnUpdate(); });
}

void clsBase3DScene::OnUpdate() {
  CountFrame();
  UpdateTouches();
  UpdateFighters();
  FlushSendPtoList();
  UpdateBullets();
  UpdateOtherObjs();
  UpdateGhostView();
}

void clsBase3DScene::CountFrame() {
  ++m_TotalFrame;
  if (m_TotalFrame % GetKind().cacheFrames == 0 && GetId() != global().FirstStageId) {
    ClearAllCache();
  }
}

void clsBase3DScene::UpdateTouches() {
  if (m_TouchMgr) Guarded([this] { m_TouchMgr->OnUpdate(); });
}

void clsBase3DScene::UpdateFighters() {
  m_FighterMap.WalkGuarded([this](clsBaseSceneObj& fighter) {
    if (MovesFreely(fighter.GetUid())) {
      fighter.OnUpdate();
    } else {
      fighter.OnUpdateUI();
    }
  });
}

void clsBase3DScene::UpdateBullets() {
  m_BulletMap.WalkGuarded([this](clsBaseBullet& bullet) {
    if (!m_ChangeUpdateFlag) return bullet.OnUpdate();
    const Ref<clsBaseSceneObj> shooter = bullet.GetFighter();
    if (MovesFreely(shooter ? shooter->GetUid() : Value())) bullet.OnUpdate();
  });
  m_AllFreeFlag = false;
}

void clsBase3DScene::UpdateOtherObjs() {
  m_OtherObjMap.WalkGuarded([](clsBaseSceneObj& object) { object.OnUpdate(); });
}

bool clsBase3DScene::MovesFreely(const Value& Uid) const {
  return !m_ChangeUpdateFlag || m_AllFreeFlag || std::ranges::count(m_UpdateFreeUids, Uid) > 0;
}

void clsBase3DScene::FlushSendPtoList() {
  if (global().IsLocalMode) return;
  for (auto& [message, reports] : m_SendPtoList) {
    if (reports.Empty()) continue;
    const Table sent = std::exchange(reports, Table());
    if (message == "s_sub_hp"_n) {
      Guarded([&, name = message] { for_caller().Send(name, {sent}); });
      continue;
    }
    for (const auto& [about, fields] : sent) {
      PoolVector<Value> values;
      for (const auto& [place, field] : fields) values.push_back(field);
      Guarded([&, name = message] { for_caller().Send(name, Args(values)); });
    }
  }
}

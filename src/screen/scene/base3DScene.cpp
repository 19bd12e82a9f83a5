#include "screen/scene/base3DScene.h"

#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/tableTools.h"
#include "screen/render/audio.h"
#include "screen/render/caches.h"
#include "screen/render/poolMgr.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DJoystick.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

clsBase3DScene::clsBase3DScene() = default;
clsBase3DScene::~clsBase3DScene() = default;

void clsBase3DScene::OnCreate(const Args& params) {
  clsCoreScene::OnCreate(params);
  m_TotalFrame = 0;
  m_GMCount = 0;
  m_SceneCfg = {};
  ResetCameraArgs();
  SetIsBodyBlock(true);

  const Hold<Sprite> dimming = resMgr().CreateSprite("通用_压暗");
  dimming->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  dimming->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  GetUiLayer("CTRL3D"_n)->AddChild(dimming);
}

void clsBase3DScene::OnDestroy() {
  Guarded([this] { OnHide(); });
  DisableGhostView();
  clsCoreScene::OnDestroy();
}

clsBase3DScene::SceneRow clsBase3DScene::GetSpecialScene(const Value& SceneId) const {
  const Value scenes = ALLSETTING("MAP_CFG"_n);
  const Value& row = scenes[SceneId];
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  const Value job = hero ? hero->GetByName("Job"_n) : Value();
  if (!row || job.IsNothing()) return {SceneId, row};
  const std::string digits = "90" + job.ToText() + SceneId.ToText();
  const Value id = std::strtod(digits.c_str(), nullptr);
  if (scenes[id]["SceneType"_n] != "关卡场景") return {SceneId, row};
  Table special = table::deep_clone(scenes[id].AsTable());
  special.Set("Name"_n, row["Name"_n]);
  special.Set("SceneId"_n, row["SceneId"_n]);
  return {id, special};
}

void clsBase3DScene::OnShow(const Args& params) {
  const Value& SceneId = params[0];
  clsCoreScene::OnShow(params);
  AddStrandNodes();
  const SceneRow special = GetSpecialScene(SceneId);
  if (!special.row) return;

  m_SceneCfg = special.row;
  ReadPerfectPoint(SceneId);
  SetId(SceneId);
  if (m_StageCamera) ResetCameraArgs();
  m_CameraEffId = m_SceneCfg["CameraEff"_n];

  LoadWorld(SceneId);
  ApplyTerrain();
  InitWorldItems(SceneId);
  audio().ClearAllSound();
  __AudioResume__();
  StartStageBgMusic();
  m_ForceField = host().world.CreateForceField();
  AddControls();

  global().IsLocalMode = params[3] == 1;
  sceneVM().EnterScene(special.id);
  UserHub().DispatchEvent(CONST()["EVENT_CONST"_n]["ADD_TEMP_USER"_n].AsName(), {Table()});
  drama().WaitDrama();
  if (GetKind().hasFrameSetting) settingDataMgr().ApplyFrame();
}

void clsBase3DScene::OnHide() {
  EventMgr().DispatchEvent("SCENE_HIDE"_n);
  StopStageBgMusic();
  drama().CleanUp();
  StartUpdate(false);
  sceneVM().LeaveScene();
  CleanUpFigherMap();
  m_BulletMap.DestroyAll();
  m_SendPtoList.Clear();
  RemoveControls();
  RestoreBlocks();
  CleanUpWorldItems();
  SetId({});
  SetSceneUid({});
  poolMgr().ClearCharacter();
  if (host().world.Current()) {
    host().camera.SetFov(CONST()["CAMERA_DEFAULT_FOV"_n].Number(60));
    if (!global().IS_SHOW_LOADING) host().world.ReleaseWorld();
  }
  drama().SetFollowNode(nullptr);
  m_ForceField = nullptr;
  exbtnMgr().ClearData();
  clsCoreScene::OnHide();
}

// ---- Showing

void clsBase3DScene::AddStrandNodes() {
  for (Ref<Node>* const node : {&m_HpStrandNode, &m_OtherStrandNode, &m_OwerStrandNode}) {
    const Hold<Node> panel = resMgr().CreatePanel();
    GetUiLayer("TOUCH"_n)->AddChild(panel);
    *node = panel;
  }
}

// The first place of the map where a hero who arrives is to look best.
void clsBase3DScene::ReadPerfectPoint(const Value& SceneId) {
  constexpr int kPerfectPoint = 9002;
  m_PerfectPoint.reset();
  const Value map = GetMapFile(SceneId);
  for (const auto& [place, trigger] : map["TriggerInfo"_n]) {
    if (trigger["TriggerId"_n] != kPerfectPoint) continue;
    m_PerfectPoint.emplace(trigger["AreaX"_n].Number(), trigger["AreaY"_n].Number(),
                           trigger["Face"_n].Number());
    return;
  }
}

void clsBase3DScene::AddControls() {
  m_Joystick = std::make_unique<clsComp2DJoystick>();
  m_Joystick->OnCreate();
  m_Joystick->SetPosition(160, 570);
  m_Joystick->JoinIn(GetUiLayer("MENU"_n), true);

  GetUiLayer("UI"_n)->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove});

  m_TouchMgr = sceneObjFactory().NewTouchMgr();
  m_TouchMgr->OnCreate(*this);
  m_TouchMgr->AddEvent("Base3DSceneCamera"_n, {"slide_r"_n, "slide_l"_n},
                       [this](const Raised& slide) { OnSlide(slide.values); });
  m_TouchMgr->CancelCurTouch();
  m_TouchMgr->InitEvent();

  m_Prompt = std::make_unique<clsComp2DPromptMgr>();
  m_Prompt->OnCreate();
  m_Prompt->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  m_Prompt->JoinIn(GetUiLayer("MODE"_n));
  global().ViewerShared_Prompt = m_Prompt;
}

void clsBase3DScene::RemoveControls() {
  Destroy(m_Joystick);
  Destroy(m_Prompt);
  if (m_TouchMgr) m_TouchMgr->RemoveEvent("Base3DSceneCamera"_n);
  Destroy(m_TouchMgr);
  for (const Ref<Node>& node : {m_HpStrandNode, m_OtherStrandNode, m_OwerStrandNode}) {
    node->RemoveFromParent();
  }
}

// ---- Touches

Ref<clsBaseTouchMgr> clsBase3DScene::GetTouchMgr() const { return m_TouchMgr; }

Ref<clsComp2DJoystick> clsBase3DScene::GetJoystick() const { return m_Joystick; }

void clsBase3DScene::CancelCurTouch() {
  if (m_TouchMgr) m_TouchMgr->CancelCurTouch();
}

bool clsBase3DScene::IsEnableTouch() const { return !m_TouchMgr || m_TouchMgr->IsEnableTouch(); }

void clsBase3DScene::CheckShowGM(double X, double Y) {
  const Vec2 point = math::ConvertPointUIWorldSpace(X, Y);
  if (point.x < 700 || point.x > 900 || point.y < 200 || point.y > 400) return;
  ++m_GMCount;
  if (m_GMCount == 1) CreateTimer("UpdateGMCount"_n, 1, false, [this] { m_GMCount = 0; });
  if (m_GMCount < 3) return;
  m_GMCount = 0;
  RemoveTimer("UpdateGMCount"_n);
  ShowGmView();
}

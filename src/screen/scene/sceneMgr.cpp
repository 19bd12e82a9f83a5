#include "screen/scene/sceneMgr.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/timeMgr.h"
#include "screen/render/caches.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/preloadMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

SceneMgr& sceneMgr() { return Client::Current().Get<SceneMgr>(); }

SceneMgr::SceneMgr() { Client::Current().Provide<ShownScene>(*this); }

int SceneMgr::Id() const { return m_CurScene ? m_CurScene->GetId().Int() : 0; }

bool SceneMgr::TellsStory() const { return drama().IsPlaying() || IsCurScene("MiniScene"); }

void SceneMgr::Offer(Name kind, std::unique_ptr<clsCoreScene> scene) {
  const auto kinds = SceneKinds();
  const auto row = std::ranges::find(kinds, kind, &SceneKind::key);
  Assert(scene && row != kinds.end(), "require module error");
  scene->m_Kind = &*row;
  std::erase_if(m_Scenes, [&](const auto& other) { return other->m_Kind == scene->m_Kind; });
  m_Scenes.push_back(std::move(scene));
}

clsCoreScene& SceneMgr::Find(Name kind) const {
  for (const auto& scene : m_Scenes) {
    if (kind.Text() == scene->GetKind().key) return *scene;
  }
  Fail("require module error");
}

void SceneMgr::Init(Name kind, const Args& params) {
  clsCoreScene& scene = Find(kind);
  if (scene.m_IsInit) return;
  scene.m_IsInit = true;
  scene.OnCreate(params);
}

void SceneMgr::Release(clsCoreScene& scene) {
  if (!scene.m_IsInit) return;
  scene.m_IsInit = false;
  if (m_CurScene == &scene) win32().RemoveListener();
  uiMgr().CloseUiOn(*scene.GetUiParent());
  SceneUnitMgr().CloseLevelUpOn(*scene.GetUiParent());
  Guarded([&] { scene.OnDestroy(); });
  ClearAllCache();
  SceneUnitMgr().ClearAllUnits();
  if (m_CurScene == &scene) m_CurScene = nullptr;
}

void SceneMgr::Show(Name kind, const Args& params) {
  clsCoreScene& scene = Find(kind);
  const SceneKind& traits = scene.GetKind();
  const Ref<clsCoreScene> old = m_CurScene;
  guide().ResetAllGuides();
  PreloadMgr().ClearData();  // of the scene that is left
  if (old) {
    Guarded([&] { old->OnHide(); });
    if (!old->GetKind().staysWhenLeft && old != &scene) Release(*old);
  }
  for (const Name view : {"LoginEnterView"_n, "FansCollectView"_n}) {
    if (uiMgr().GetCurUiName() == view) uiMgr().Release(view);
  }
  host().gui.SetRoot(nullptr);
  ClearUICache();
  uiMgr().IsStageActiveFlag = !traits.isBattle;
  resMgr().ENABLE_MERGE = true;

  Init(kind, params);
  Assert(static_cast<bool>(scene.GetUiParent()), "Scene:GetUiParent() must return GuiNode");
  host().gui.SetRoot(scene.GetUiParent());
  m_CurScene = &scene;
  win32().ResetListener();  // before the scene adds its keys
  host().render.clipByHeroDistance = traits.clipsByDistance;
  host().render.FindStage("main"_n)->active = !(traits.isMainCity && uiMgr().IsCurUiFullScene());
  uiMgr().TakeBlockWait(scene.GetUiLayer("MODE"_n));
  uiMgr().UpdateMusic();

  if (old != &scene) {
    scene.ShowLoading(params, false, old ? Name(old->GetKind().key) : Name());
  } else if (traits.loadsAgain) {
    scene.ShowLoading(params);
  } else {
    // It shows at once, and gets ready before the player's eyes.
    const auto finish = [] {
      PreloadMgr().FinishHandle();
      drama().ResumeDrama();
    };
    PreloadMgr().StartLoading({}, finish, params);
    PreloadMgr().OnUpdate();
  }
  TimeMgr().SwitchMgr(traits.isMainCity);
  EventMgr().DispatchEvent("SCENE_SHOW"_n, {kind});
}

bool SceneMgr::IsMainScene() const { return m_CurScene && m_CurScene->GetKind().isMainCity; }

bool SceneMgr::IsCombatScene() const { return m_CurScene && m_CurScene->GetKind().isBattle; }

bool SceneMgr::IsCurScene(std::string_view kind) const {
  return m_CurScene && m_CurScene->GetKind().key == kind;
}

void SceneMgr::DestroyAll() {
  global().IS_SHOW_LOADING = false;  // no scene follows that could take over the world
  if (m_CurScene) Release(*m_CurScene);
  for (const auto& scene : m_Scenes) Release(*scene);
  host().gui.SetRoot(nullptr);
  ClearUICache();
}

Ref<Node> SceneMgr::LayerFor(Name LayerName) const {
  const Ref<Node> layer = m_CurScene->GetUiLayer(LayerName);
  if (!layer) Fail("图层不存在:sceneMgr:AddView" + LayerName.Str());
  return layer;
}

void SceneMgr::AddView(const Ref<Node>& View, Name LayerName, bool lowest) {
  if (View && m_CurScene) LayerFor(LayerName)->AddChild(View, lowest);
}

void SceneMgr::AddView(clsComp2D& View, Name LayerName) {
  if (m_CurScene) View.JoinIn(LayerFor(LayerName));
}

#include "screen/scene/coreScene.h"

#include "base/client.h"
#include "base/const.h"
#include "base/messages.h"
#include "screen/scene/loadingArena.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/letterbox.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/resMgr.h"

clsCoreScene::clsCoreScene() {
  static constexpr SceneKind kNone;  // until the scene manager has it
  m_Kind = &kNone;
}

void clsCoreScene::OnCreate(const Args& /*params*/) {
  clsCoreObj::OnCreate(Value());
  m_UiParent = resMgr().CreatePanel();
  for (const Name name : LAYER_LIST) {
    const Hold<Node> layer = resMgr().CreatePanel();
    layer->SetSize(65535, 65535);
    m_UiParent->AddChild(layer);
    m_AllUiLayer[name] = layer;
  }
  AdjustUILayout(m_UiParent);

  const Hold<Sprite> blocker = resMgr().CreateSprite("全透明");
  blocker->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  blocker->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  blocker->SetVisible(false);
  blocker->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove});
  blocker->On(UiEvent::OnLButtonDown, [this] { return IsTapBlocked(); });
  blocker->On(UiEvent::OnLButtonUp, [this] { return IsTapBlocked(); });
  blocker->On(UiEvent::OnMouseMove, [] { return true; });
  GetUiLayer("MODE"_n)->AddChild(blocker);
  m_BlockBtn = blocker;
}

void clsCoreScene::OnShow(const Args& /*params*/) { SetBlockBtn(true); }

void clsCoreScene::OnHide() {
  Destroy(m_LoadingView);
  SetBlockBtn(false);
}

void clsCoreScene::OnDestroy() {
  Destroy(m_LoadingView);
  ClearAllTimer();
  m_UiParent = nullptr;
  ClearEvent();
  clsCoreObj::OnDestroy();
}

Ref<Node> clsCoreScene::GetUiLayer(Name name) const {
  const Ref<Node>* const layer = m_AllUiLayer.Find(name);
  return layer ? *layer : Ref<Node>();
}

void clsCoreScene::SetBlockBtn(bool IsVisible) {
  if (IsVisible) m_BlockBtnStTime = host().time.NowMs();
  m_BlockBtn->SetVisible(IsVisible);
}

bool clsCoreScene::IsTapBlocked() {
  constexpr int kBlockedMs = 300;
  if (host().time.NowMs() - m_BlockBtnStTime <= kBlockedMs) return true;
  SetBlockBtn(false);
  return false;
}

void clsCoreScene::ShowLoading(const Args& params, bool IsAsynArena, Name LastSceneName) {
  m_LastSceneName = LastSceneName;
  if (IsAsynArena) {
    PutUpLoading(std::make_unique<clsAsynArenaLoadingView>(), params);
  } else {
    PutUpLoading(std::make_unique<clsLoadingView>(), params);
  }
}

void clsCoreScene::PutUpLoading(std::unique_ptr<clsLoading> LoadingView, const Args& params) {
  Destroy(m_LoadingView);  // first: two would hold back messages for each other
  m_LoadingView = std::move(LoadingView);
  m_LoadingView->OnCreate(params);
  m_LoadingView->JoinIn(GetUiLayer("MODE"_n));
}

void clsCoreScene::RecoverLoading() {
  if (m_LoadingView) m_LoadingView->RecoverLoading();
}

void clsCoreScene::SetLoadingMusicVolume() {
  if (m_LoadingView) m_LoadingView->OpenMusicStatus();
}

void clsCoreScene::HideLoading() {
  const Ref<clsCoreScene>& current = sceneMgr().GetCurScene();
  if (current && current != this) return;
  Destroy(m_LoadingView);
  if (m_LastSceneName == "MiniScene"_n) ShowSweepOpenListFrame();
  if (m_Kind->isMainCity) popupMgr().PopupView();
  for_caller().Send("s_enter_place_end"_n);
  drama().ResumeDrama();
  if (!m_Kind->isBattle) return;
  StatMgr().ClearFpsInfo();
  if (HasTimer("SceneFpsTimer"_n)) return;
  CreateTimer("SceneFpsTimer"_n, 1, true, [] { StatMgr().CountFpsInfo(); });
}

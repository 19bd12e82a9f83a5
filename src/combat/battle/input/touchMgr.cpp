#include "combat/battle/input/touchMgr.h"

#include <algorithm>

#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/services.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DJoystick.h"
#include "world/object/clsSceneObj.h"
#include "world/object/objFactory.h"

TouchMgrKinds::TouchMgrKinds() {
  objFactory().RegisterTouchMgr([]() -> std::unique_ptr<clsBaseTouchMgr> {
    if (CurBattle()) return std::make_unique<clsBattleTouchMgr>();
    return std::make_unique<clsTouchMgr>();
  });
}

void clsTouchMgr::InitEvent() {
  clsMoveTouchMgr::InitEvent();
  OnKey(Const::VK_ENTER, [this](bool isDown) {
    if (isDown && TakesInput() && !clsMoveTouchMgr::GetJoystickDirection()) ToggleChat();
  });
  // As the key comes up: its way down is for the editor, which pastes by it.
  win32().RegisterKeyUp("clsTouchMgr", Const::VK_V, IfAlive(this, [this] {
                          if (TakesInput()) m_CurScene->LookAhead();
                        }));
}

void clsTouchMgr::OnKey(int key, Closure<void(bool isDown)> act) {
  win32().RegisterKeyDown("clsTouchMgr", key, IfAlive(this, [act] { act(true); }));
  win32().RegisterKeyUp("clsTouchMgr", key, IfAlive(this, [act] { act(false); }));
}

void clsTouchMgr::OnUpdate() {
  win32().Poll();
  if (TakesInput()) clsMoveTouchMgr::OnUpdate();
}

void clsTouchMgr::CancelCurTouch() {
  clsMoveTouchMgr::CancelCurTouch();
  win32().Cancel();
  if (clsSceneObj* const hero = AsSceneObj(m_CurScene->GetHero().Get())) hero->SetMoveCmd({});
}

void clsTouchMgr::SetVisible(bool bVisible) {
  for (const Name layer : {"UI"_n, "MENU"_n}) m_CurScene->GetUiLayer(layer)->SetVisible(bVisible);
}

bool clsTouchMgr::AreKeysBarred() const { return !m_CurScene->GetJoystick()->IsVisible(); }

std::optional<double> clsTouchMgr::GetJoystickDirection() const {
  if (AreKeysBarred()) return {};
  if (const std::optional<double> stick = clsMoveTouchMgr::GetJoystickDirection()) return stick;
  const auto axis = [](int less, int more) {
    return win32().IsKeyDown(less) ? -1 : win32().IsKeyDown(more) ? 1 : 0;
  };
  const int right = axis(Const::VK_A, Const::VK_D), down = axis(Const::VK_W, Const::VK_S);
  if (right == 0 && down == 0) return {};
  return ToWorldDirection(right, down);
}

void clsTouchMgr::ToggleChat() {
  if (uiMgr().GetCurUiName() != "ChatMainView"_n) {
    if (drama().IsPlaying()) return;  // its tips would cover the chat, and keep it from closing
    // It would close the result, and the fight would never end.
    if (m_CurScene->GetKind().isBattle && uiMgr().GetCurUi()) return;
    return chatService().Open(CONST()["NAME2CHANNEL_ID"_n]["CHAT_ZONE"_n].Int());
  }
  chatService().SendMsg();
  ReleaseChatMainView();
}

bool clsTouchMgr::OnTouchDown(const Touch& touch) {
  if (IsSliding()) return false;
  clsMoveTouchMgr::OnTouchDown(touch);
  m_bSuccessChangeLockEnemy = false;
  return false;
}

// Who turns the camera talks to nobody. A finger that trembles means the place where it came down.
bool clsTouchMgr::OnTouchUp(const Touch& touch) {
  const std::optional<Vec2> start = GetSlideStart(touch);
  const bool isTap = start && !IsDragging() && !touch.cancelled;
  const bool isTaken = clsMoveTouchMgr::OnTouchUp(touch);
  if (isTap && !m_CurScene->GetKind().isBattle) Pick(*start);
  return isTaken;
}

void clsTouchMgr::Pick(Vec2 place) {
  if (drama().IsPlaying()) return;
  const auto models = host().world.Pick(place.x, place.y);
  const std::string_view scene = m_CurScene->GetKind().key;
  clsSceneObj* picked = nullptr;
  m_CurScene->GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    clsSceneObj* const object = AsSceneObj(&entry);
    if (!object || object->HasHeroUid() || !std::ranges::count(models, object->GetEntity())) return;
    if (object->GetObjKind() == ObjKind::Monster && scene == "MainScene") return;  // an animal
    if (!picked || object->GetPosition().z < picked->GetPosition().z) picked = object;
  });
  if (!picked) return SceneUnitMgr().ShowPlayerHeadUnit(nullptr);
  if (scene == "CampScene") return;

  const ObjKind kind = picked->GetObjKind();
  const int id = picked->GetByName("Id"_n).Int();
  if (scene == "MiniScene") {
    if (kind == ObjKind::Npc) drama().PlayNextnDramaByNpc(id);
    if (kind == ObjKind::Monster) drama().PlayNextnDramaByMonster(id);
  } else if (kind == ObjKind::Npc) {
    npcTalk().Talk2Npc(id, true);
  } else if (kind == ObjKind::Player) {
    SceneUnitMgr().ShowPlayerHeadUnit(picked);
  }
}

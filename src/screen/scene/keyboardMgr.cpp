#include "screen/scene/keyboardMgr.h"

#include <algorithm>

#include "base/client.h"
#include "screen/scene/sceneMgr.h"

namespace {

Ref<Node> ListeningRoot() {
  if (host().app.GetPlatform() != Platform::Desktop) return {};
  const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
  if (!scene) host().app.Log("没找到当前场景");
  return scene ? Ref<Node>(scene->GetUiParent()) : Ref<Node>();
}

}  // namespace

KeyboardMgr& win32() { return Client::Current().Get<KeyboardMgr>(); }

void KeyboardMgr::RegisterKeyDown(Name Module, int Key, Closure<void()> Func, bool CrossScene) {
  Assert(static_cast<bool>(Func), "a key needs a handler");
  m_KeyDownEvent.push_back({Module, Key, std::move(Func), CrossScene});
}

void KeyboardMgr::RegisterKeyUp(Name Module, int Key, Closure<void()> Func) {
  Assert(static_cast<bool>(Func), "a key needs a handler");
  m_KeyUpEvent.push_back({Module, Key, std::move(Func), false});
}

void KeyboardMgr::UnregisterKeyDown(Name Module, int Key) { Remove(m_KeyDownEvent, Module, Key); }

void KeyboardMgr::UnregisterKeyUp(Name Module, int Key) { Remove(m_KeyUpEvent, Module, Key); }

void KeyboardMgr::Remove(std::vector<Handler>& handlers, Name Module, int Key) {
  const auto first = std::ranges::find_if(handlers, [&](const Handler& handler) {
    return handler.Module == Module && handler.Key == Key;
  });
  if (first != handlers.end()) handlers.erase(first);
}

void KeyboardMgr::Poll() {
  for (int key = 0; m_PressingKey.any() && key < kKeys; ++key) {
    if (!host().keys.IsKeyDown(key)) Set(key, false);
  }
}

void KeyboardMgr::TakeUp(int Key) {
  if (!IsKey(Key) || !host().keys.IsKeyDown(Key) || host().gui.GetKeyFocus()) return;
  m_PressingKey[At(Key)] = false;  // it may have gone down while nobody obeyed
  Set(Key, true);
}

// A key that repeats goes down once.
bool KeyboardMgr::Set(int Key, bool isDown) {
  if (!IsKey(Key)) return false;
  const bool isNew = IsKeyDown(Key) != isDown;
  m_PressingKey[At(Key)] = isDown;
  const std::vector<Handler>& handlers = isDown ? m_KeyDownEvent : m_KeyUpEvent;
  const auto first = std::ranges::find(handlers, Key, &Handler::Key);
  if (first == handlers.end()) return false;
  if (isNew) first->Func();
  return true;
}

void KeyboardMgr::RemoveListener() { ListeningRoot()->ClearHandlers(); }

void KeyboardMgr::ResetListener() {
  const Ref<Node> root = ListeningRoot();
  if (!root) return;
  std::erase_if(m_KeyDownEvent, [](const Handler& handler) { return !handler.CrossScene; });
  m_KeyUpEvent.clear();
  root->Enable({UiEvent::OnKeyDown, UiEvent::OnKeyUp});
  root->On(UiEvent::OnKeyDown, [this](const Touch& touch) { return Set(touch.key, true); });
  root->On(UiEvent::OnKeyUp, [this](const Touch& touch) { return Set(touch.key, false); });
}

#include "combat/battle/input/keyboardMgr.h"

#include "base/client.h"

void KeyboardMgr::Listen(const Ref<Node>& root) {
  if (host().app.GetPlatform() != Platform::Desktop) return;
  m_Root = root;
  root->Enable({UiEvent::OnKeyDown, UiEvent::OnKeyUp});
  root->On(UiEvent::OnKeyDown, [this](const Touch& touch) { Set(touch.key, true); });
  root->On(UiEvent::OnKeyUp, [this](const Touch& touch) { Set(touch.key, false); });
}

void KeyboardMgr::Stop() {
  std::exchange(m_Root, {})->Enable({UiEvent::OnKeyDown, UiEvent::OnKeyUp}, false);
  Cancel();
}

void KeyboardMgr::Register(int key, Closure<void(bool)> handler) {
  m_Bindings.push_back({key, std::move(handler)});
}

void KeyboardMgr::Poll() {
  for (int key = 0; m_Held.any() && key < kKeys; ++key) {
    if (!host().keys.IsKeyDown(key)) Set(key, false);
  }
}

void KeyboardMgr::Set(int key, bool isDown) {
  if (key < 0 || key >= kKeys || IsKeyDown(key) == isDown) return;
  m_Held[static_cast<std::size_t>(key)] = isDown;
  for (const Binding& binding : m_Bindings) {
    if (binding.key == key) binding.handler(isDown);
  }
}

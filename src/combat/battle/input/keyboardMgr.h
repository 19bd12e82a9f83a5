#pragma once

#include <bitset>
#include <vector>

#include "core/closure.h"
#include "host/gui/node.h"

// The keys of the desktop, as one scene hears them. A key that repeats goes down once.
class KeyboardMgr {
 public:
  void Listen(const Ref<Node>& root);  // on a phone it hears nothing
  void Stop();
  void Register(int key, Closure<void(bool isDown)> handler);

  bool IsKeyDown(int key) const { return m_Held[static_cast<std::size_t>(key)]; }
  void Cancel() { m_Held.reset(); }  // and tells nobody
  // Lets go of the keys whose release went elsewhere: to a text field or another window.
  void Poll();

 private:
  static constexpr int kKeys = 256;
  struct Binding {
    int key;
    Closure<void(bool isDown)> handler;
  };

  void Set(int key, bool isDown);

  Ref<Node> m_Root;
  std::vector<Binding> m_Bindings;
  std::bitset<kKeys> m_Held;
};

#pragma once

#include <bitset>
#include <vector>

#include "base/module.h"
#include "core/closure.h"
#include "core/name.h"

// The keys of the desktop, as the scene that is shown hears them. On a phone there are none.
//
// Of the handlers of a key only the one that came first runs, until its owner takes it back. What
// does not cross scenes ends with each showing of a scene.
class KeyboardMgr : public Module {
 public:
  void RegisterKeyDown(Name Module, int Key, Closure<void()> Func, bool CrossScene = false);
  void UnregisterKeyDown(Name Module, int Key);  // one handler of this owner
  void RegisterKeyUp(Name Module, int Key, Closure<void()> Func);
  void UnregisterKeyUp(Name Module, int Key);

  bool IsKeyDown(int Key) const { return IsKey(Key) && m_PressingKey[At(Key)]; }
  void Cancel() { m_PressingKey.reset(); }  // and tells nobody
  // Lets go of the keys whose release went elsewhere: to a text field or another window.
  void Poll();
  void TakeUp(int Key);  // goes down anew if it has been held all the time

  // For the switch of scenes.
  void RemoveListener();
  void ResetListener();

 private:
  static constexpr int kKeys = 256;
  struct Handler {
    Name Module;
    int Key;
    Closure<void()> Func;
    bool CrossScene;
  };

  static bool IsKey(int Key) { return Key >= 0 && Key < kKeys; }
  static std::size_t At(int Key) { return static_cast<std::size_t>(Key); }
  static void Remove(std::vector<Handler>& handlers, Name Module, int Key);
  bool Set(int Key, bool isDown);  // whether somebody has taken it

  std::vector<Handler> m_KeyDownEvent, m_KeyUpEvent;
  std::bitset<kKeys> m_PressingKey;
};

KeyboardMgr& win32();

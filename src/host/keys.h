#pragma once

#include <bitset>

// Which keys are down, as of this frame.
class Keys {
 public:
  bool IsKeyDown(int code) const { return IsKey(code) && m_Down[static_cast<std::size_t>(code)]; }

  void Set(int code, bool down) {
    if (IsKey(code)) m_Down[static_cast<std::size_t>(code)] = down;
  }
  void ReleaseAll() { m_Down.reset(); }

 private:
  static bool IsKey(int code) { return code >= 0 && code < 256; }

  std::bitset<256> m_Down;
};

#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "core/handle.h"

class HostObject;

// Frees, at the end of a frame, the objects that nobody holds and nothing contains any more. Until
// then they stay valid, so a callback may destroy its own source.
class Sweep {
 public:
  ~Sweep();

  void Run();
  const std::vector<HostObject*>& Living() const { return m_Living; }

 private:
  friend class HostObject;

  std::vector<HostObject*> m_Living;
  std::vector<Ref<HostObject>> m_Suspects;
};

// Base of everything that the host hands out. It lives while it is held or contained: in a parent
// node, the GUI root, the world, a model texture. What is made without a Sweep is a null object:
// the one that calls through dead handles reach.
class HostObject : public Counted {
 public:
  ~HostObject() override;

  // Also notes how large the new object is.
  static void* operator new(std::size_t bytes) { return Pooled::operator new(s_NewBytes = bytes); }
  std::size_t Bytes() const { return m_Bytes; }

  // A text that no other living object has.
  std::string Identity() const;
  bool IsNull() const { return !m_Sweep; }

 protected:
  explicit HostObject(Sweep* sweep);

  virtual bool IsContained() const = 0;
  // The host goes: drop what the object holds itself, callbacks included, while all others are
  // still there.
  virtual void LetGo() {}
  // To be called when a container lets go of the object.
  void SuspectLost();
  void OnUnheld() final { SuspectLost(); }

 private:
  friend class Sweep;

  Sweep* m_Sweep;
  static inline std::uint32_t s_NewBytes = 0;

  std::size_t m_Place = 0;  // in m_Living
  std::uint32_t m_Bytes = std::exchange(s_NewBytes, 0);
  bool m_Suspected = false;
};

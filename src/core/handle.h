#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "core/error.h"
#include "core/pool.h"

class Tracked;

// Outlives its object for as long as somebody still asks for it.
struct Anchor : Pooled {
  Tracked* object;
  std::uint32_t refs;

  void Drop() {
    if (--refs == 0) delete this;
  }
};

// Base of everything that others refer to without owning it.
class Tracked : public Pooled {
 public:
  Tracked() = default;
  Tracked(const Tracked&) = delete;
  Tracked& operator=(const Tracked&) = delete;
  virtual ~Tracked() { CutRefs(); }

  Anchor* GetAnchor() const {
    if (!m_Anchor) m_Anchor = new Anchor{{}, const_cast<Tracked*>(this), 1};
    return m_Anchor;
  }

 protected:
  // From now on every weak handle to this object reads as dead.
  void CutRefs() {
    if (!m_Anchor) return;
    m_Anchor->object = nullptr;
    m_Anchor->Drop();
    m_Anchor = nullptr;
  }

 private:
  mutable Anchor* m_Anchor = nullptr;
};

// Counted ownership by any number of holders. What its last holder leaves decides itself when it
// goes: usually not before the end of the frame.
class Counted : public Tracked {
 public:
  void AddRef() { ++m_Holders; }
  void Release() {
    if (m_Holders > 0 && --m_Holders == 0) OnUnheld();
  }
  bool IsHeld() const { return m_Holders > 0; }

 protected:
  virtual void OnUnheld() = 0;

 private:
  std::uint32_t m_Holders = 0;
};

template <class T>
class Hold;

// A weak handle. A class that offers a static Null() may be called through a dead handle: the call
// does nothing and gives none, 0 or false. For every other class that is a broken invariant.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : m_Anchor(object ? object->GetAnchor() : nullptr) { Take(); }
  Ref(const std::unique_ptr<T>& owner) : Ref(owner.get()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Hold<U>& hold)
      : Ref(static_cast<T*>(hold.Get())) {}
  template <class U>
  requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
      : Ref(static_cast<T*>(other.Get())) {}

  Ref(const Ref& other) : m_Anchor(other.m_Anchor) { Take(); }
  Ref(Ref&& other) noexcept : m_Anchor(std::exchange(other.m_Anchor, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(m_Anchor, other.m_Anchor);
    return *this;
  }
  ~Ref() {
    if (m_Anchor) m_Anchor->Drop();
  }

  T* Get() const { return m_Anchor ? static_cast<T*>(m_Anchor->object) : nullptr; }
  bool Alive() const { return m_Anchor && m_Anchor->object; }
  explicit operator bool() const { return Alive(); }

  T* operator->() const {
    if (T* object = Get()) [[likely]]
      return object;
    if constexpr (requires { T::Null(); }) {
      return &T::Null();
    } else {
      Fail("call on an object that is gone");
    }
  }
  T& operator*() const { return *operator->(); }

  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

 private:
  void Take() {
    if (m_Anchor) ++m_Anchor->refs;
  }

  Anchor* m_Anchor = nullptr;
};

// A counted handle: what it holds stays.
template <class T>
class Hold {
 public:
  Hold() = default;
  Hold(std::nullptr_t) {}
  explicit Hold(T* object) : m_Object(object) { Take(); }
  explicit Hold(const Ref<T>& ref) : Hold(ref.Get()) {}
  template <class U>
  requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Hold(const Hold<U>& other)
      : Hold(static_cast<T*>(other.Get())) {}

  Hold(const Hold& other) : Hold(other.m_Object) {}
  Hold(Hold&& other) noexcept : m_Object(std::exchange(other.m_Object, nullptr)) {}
  Hold& operator=(Hold other) noexcept {
    std::swap(m_Object, other.m_Object);
    return *this;
  }
  ~Hold() {
    if (m_Object) m_Object->Release();
  }

  T* Get() const { return m_Object; }
  explicit operator bool() const { return m_Object != nullptr; }
  T* operator->() const {
    if (m_Object) [[likely]]
      return m_Object;
    return Ref<T>().operator->();
  }
  T& operator*() const { return *operator->(); }

  friend bool operator==(const Hold& a, const Hold& b) { return a.m_Object == b.m_Object; }

 private:
  void Take() {
    if (m_Object) m_Object->AddRef();
  }

  T* m_Object = nullptr;
};

template <class T>
struct std::hash<Ref<T>> {
  std::size_t operator()(const Ref<T>& ref) const { return std::hash<const T*>()(ref.Get()); }
};

// A callback that does nothing once its owner is gone, and then gives none, 0 or false.
template <class T, class Call>
auto IfAlive(T* owner, Call call) {
  return [owner = Ref<T>(owner), call = std::move(call)]<class... Given>(
             Given&&... given) -> std::invoke_result_t<const Call&, Given...> {
    if (owner.Alive()) return call(std::forward<Given>(given)...);
    return std::invoke_result_t<const Call&, Given...>();
  };
}

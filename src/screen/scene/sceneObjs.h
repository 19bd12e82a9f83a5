#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "base/client.h"
#include "core/pool.h"
#include "core/prefetch.h"

// The objects of a scene, by uid where they have one. It owns them. While it walks over them each
// frame any may go, also the one in hand, and others may come.
template <class T>
class SceneObjs {
 public:
  T& Add(std::unique_ptr<T> object) {
    const Value uid = object->GetUid();
    if (!uid.IsNothing()) {
      DestroyByUid(uid);
      m_ByUid[uid] = object.get();
    }
    return *m_Slots.emplace_back(std::move(object));
  }

  Ref<T> Find(const Value& uid) const {
    const auto found = m_ByUid.find(uid);
    return found == m_ByUid.end() ? nullptr : found->second;
  }

  void DestroyByUid(const Value& uid) {
    if (const auto found = m_ByUid.find(uid); found != m_ByUid.end()) Destroy(*found->second);
  }
  void Destroy(const T& object) {
    const auto slot = std::ranges::find(m_Slots, &object, &Slot::get);
    if (slot == m_Slots.end()) return;
    Slot gone = TakeOut(*slot);
    ::Destroy(gone);
  }
  void DestroyAll() {
    DestroyIf([](const T&) { return true; });
  }
  template <class Fits>
  void DestroyIf(Fits fits) {
    PoolVector<Slot> gone;
    WalkPlaces([&](std::size_t i) {
      if (fits(*m_Slots[i])) gone.push_back(TakeOut(m_Slots[i]));
    });
    for (Slot& object : gone) ::Destroy(object);
  }

  template <class Step>
  void Walk(Step step) {
    WalkPlaces([&](std::size_t i) { step(*m_Slots[i]); });
  }
  // A step that fails is reported, and the walk goes on.
  template <class Step>
  void WalkGuarded(Step step) {
    Walk([&](T& object) { Guarded([&] { step(object); }); });
  }
  std::size_t Count() const { return m_Slots.size() - m_Empty; }

 private:
  using Slot = std::unique_ptr<T>;
  static constexpr std::size_t kHead = 640;  // bytes of the next object that a walk fetches ahead

  struct Walking {
    explicit Walking(int& count) : walks(++count) {}
    ~Walking() { --walks; }
    int& walks;
  };

  // The slot stays, empty, until a walk begins while no other is under way.
  Slot TakeOut(Slot& slot) {
    m_ByUid.erase(slot->GetUid());
    ++m_Empty;
    return std::move(slot);
  }
  template <class Step>
  void WalkPlaces(Step step) {
    if (m_Empty > 0 && m_Walks == 0) m_Empty -= std::erase(m_Slots, nullptr);
    const Walking walking(m_Walks);
    for (std::size_t i = 0, count = m_Slots.size(); i < count; ++i) {
      if (i + 1 < count) Prefetch(m_Slots[i + 1].get(), kHead);
      if (m_Slots[i]) step(i);
    }
  }

  std::vector<Slot> m_Slots;  // in the order of their coming
  PoolHashMap<Value, T*> m_ByUid;
  std::size_t m_Empty = 0;
  int m_Walks = 0;
};

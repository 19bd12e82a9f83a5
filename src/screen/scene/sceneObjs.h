#pragma once

#include <memory>

#include "base/client.h"
#include "core/safeList.h"

// The objects of a scene, by uid where they have one. It owns them. While it walks over them each
// frame any may go, also the one in hand, and others may come.
template <class T>
class SceneObjs {
 public:
  T& Add(std::unique_ptr<T> object) {
    const Value uid = object->GetUid();
    if (!uid.IsNothing()) DestroyByUid(uid);
    Slot& slot = m_Slots.Add(std::move(object));
    if (!uid.IsNothing()) m_ByUid[uid] = &slot;
    return *slot;
  }

  Ref<T> Find(const Value& uid) const {
    const auto found = m_ByUid.find(uid);
    return found == m_ByUid.end() ? nullptr : found->second->get();
  }

  void DestroyByUid(const Value& uid) {
    const auto found = m_ByUid.find(uid);
    if (found == m_ByUid.end()) return;
    Slot gone = TakeOut(*found->second);
    ::Destroy(gone);
  }
  void Destroy(const T& object) {
    if (Find(object.GetUid()).Get() == &object) return DestroyByUid(object.GetUid());
    DestroyIf([&](const T& other) { return &other == &object; });
  }
  void DestroyAll() {
    DestroyIf([](const T&) { return true; });
  }
  template <class Fits>
  void DestroyIf(Fits fits) {
    PoolVector<Slot> gone;
    WalkSlots([&](Slot& slot) {
      if (fits(*slot)) gone.push_back(TakeOut(slot));
    });
    for (Slot& object : gone) ::Destroy(object);
  }

  template <class Step>
  void Walk(Step step) {
    WalkSlots([&](Slot& slot) { step(*slot); });
  }
  // A step that fails is reported, and the walk goes on.
  template <class Step>
  void WalkGuarded(Step step) {
    Walk([&](T& object) { Guarded([&] { step(object); }); });
  }
  std::size_t Count() const { return m_Slots.Count() - m_Empty; }

 private:
  using Slot = std::unique_ptr<T>;

  // The slot stays, empty, until the next walk: taking one out needs no search.
  Slot TakeOut(Slot& slot) {
    m_ByUid.erase(slot->GetUid());
    ++m_Empty;
    return std::move(slot);
  }
  template <class Step>
  void WalkSlots(Step step) {
    if (m_Empty > 0) m_Empty -= m_Slots.RemoveIf([](const Slot& slot) { return !slot; });
    m_Slots.Walk([&](Slot& slot) {
      if (slot) step(slot);
    });
  }

  SafeList<Slot> m_Slots;
  PoolHashMap<Value, Slot*> m_ByUid;
  std::size_t m_Empty = 0;
};

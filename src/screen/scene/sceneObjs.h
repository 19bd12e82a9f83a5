#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "base/client.h"
#include "core/safeList.h"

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
    return *m_Objects.Add(std::move(object));
  }

  Ref<T> Find(const Value& uid) const {
    const auto found = m_ByUid.find(uid);
    return found == m_ByUid.end() ? nullptr : found->second;
  }

  void DestroyByUid(const Value& uid) {
    if (const Ref<T> object = Find(uid)) Destroy(*object);
  }
  void Destroy(const T& object) {
    DestroyIf([&](const T& other) { return &other == &object; });
  }
  void DestroyAll() {
    DestroyIf([](const T&) { return true; });
  }
  template <class Fits>
  void DestroyIf(Fits fits) {
    std::vector<std::unique_ptr<T>> gone;
    m_Objects.Walk([&](std::unique_ptr<T>& object) {
      if (fits(*object)) gone.push_back(std::move(object));
    });
    m_Objects.RemoveIf([](const std::unique_ptr<T>& object) { return !object; });
    for (const std::unique_ptr<T>& object : gone) m_ByUid.erase(object->GetUid());
    for (std::unique_ptr<T>& object : gone) ::Destroy(object);
  }

  template <class Step>
  void Walk(Step step) {
    m_Objects.Walk([&](std::unique_ptr<T>& object) { step(*object); });
  }
  // A step that fails is reported, and the walk goes on.
  template <class Step>
  void WalkGuarded(Step step) {
    Walk([&](T& object) { Guarded([&] { step(object); }); });
  }
  std::size_t Count() const { return m_Objects.Count(); }

 private:
  SafeList<std::unique_ptr<T>> m_Objects;
  std::unordered_map<Value, T*> m_ByUid;
};

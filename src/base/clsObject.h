#pragma once

#include "base/classInfo.h"
#include "core/handle.h"

class ClassData;

// The first line of every class. Its own name and its base follow.
#define GAME_CLASS(Type, Base)                                   \
 public:                                                         \
  using Self = Type;                                             \
  static ClassInfo& Class() {                                    \
    static ClassInfo info(#Type, &Base::Class());                \
    return info;                                                 \
  }                                                              \
  const ClassInfo& GetClass() const override { return Class(); } \
                                                                 \
 private:

// Root of all classes of the game. The constructor builds, OnCreate applies the creation record,
// OnDestroy ends; the owner calls the last two.
class clsObject : public Tracked {
 public:
  using Self = clsObject;
  static ClassInfo& Class() {
    static ClassInfo info("<base class>", nullptr);
    return info;
  }
  virtual const ClassInfo& GetClass() const { return Class(); }

  Name GetType() const { return GetClass().GetName(); }
  bool IsSubObj(Name className) const { return GetClass().IsSub(className); }

  virtual void OnCreate(const Value& /*Oci*/) {}
  virtual void OnDestroy() {}

  // What the current client knows of this object's class.
  ClassData& Data() const {
    if (!m_Data) [[unlikely]]
      FindData();
    return *m_Data;
  }

 private:
  void FindData() const;

  mutable ClassData* m_Data = nullptr;
};

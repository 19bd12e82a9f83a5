#pragma once

#include "base/clsCoreObj.h"
#include "host/scene/model.h"

// The model of a weapon by itself, with its description loaded. It is no scene object.
class clsWeaponObj : public clsCoreObj {
  GAME_CLASS(clsWeaponObj, clsCoreObj)

 public:
  void OnCreate(const Value& Oci) override;  // Uid, ShapeId, NoPool, bNotAsync, IsMacro
  void OnDestroy() override;
  void DoDead() { OnDestroy(); }

  void RefreshModelShow(int ShapeId, bool IsMacro = false);  // a model that is there stays
  Ref<Model> GetEntity() const { return m_Model; }

  SAVE_VAR(Value, Uid)
  SAVE_VAR(int, ShapeId)

 private:
  Hold<Model> m_Model;
  bool m_NoPool = false, m_bNotAsync = false;
};

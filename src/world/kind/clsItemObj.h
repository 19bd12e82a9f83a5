#pragma once

#include "world/object/clsSceneObj.h"

// An item, money or experience that the dead have left. It lies for a while, then flies to the
// hero.
class clsItemObj : public clsSceneObj {
  GAME_CLASS(clsItemObj, clsSceneObj)

 public:
  clsItemObj() : clsSceneObj(ObjKind::Item) {}

  void OnCreate(const Value& Oci) override;
  void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {}) override;
  void OnUpdate() override;
  void DoDead() override;

  SAVE_VAR(int, ItemId)  // 0 = none of the item table
  SAVE_VAR(double, Money)
  SAVE_VAR(double, Exp)
  SAVE_VAR(double, BornTime)  // seconds of the wall clock

 private:
  void Collect(clsSceneObj& hero);
  void OnFly(const clsSceneObj& hero);

  int m_Frame = 1;  // of the flight, which starts over slowly after each cycle
};

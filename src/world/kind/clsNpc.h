#pragma once

#include "world/object/clsSceneObj.h"

// Somebody who stands in a town or a stage to be talked to. Its attributes come from its row of the
// NPC sheet.
class clsNpc : public clsSceneObj {
  GAME_CLASS(clsNpc, clsSceneObj)
  ATTRIBUTE_FILES({"setting/npc_cfg", "Id"})

 public:
  clsNpc() : clsSceneObj(ObjKind::Npc) {}

  void OnCreate(const Value& Oci) override;
  void EnterWorld(double X, double Y) override;
  void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {}) override;
  void PlayStartAnim(Name StartAnim) override;
  void OnIdleAgain() override { PlayCityAnimation(); }
  void ShowTitleComp(bool isBare = false);  // once

  double GetModelClipping() const override { return GetClippingDistance(); }
  double GetMoveSpeed(bool /*IsRun*/) const override { return GetRunSpeed(); }

  SAVE_VAR(int, Id)
  SAVE_VAR(double, Face)  // degrees
  SAVE_VAR(Value, Alias)
  SAVE_VAR(Name, HpStrandName)  // the picture of its health bar

  // The attributes that it reads itself.
  TMP_VAR(Value, AttachList)
  TMP_VAR(Name, CityAnimation)
  TMP_VAR(double, ClippingDistance)
  TMP_VAR(double, DefaultScale)
  TMP_VAR(bool, NoClick)
  TMP_VAR(double, RunSpeed)

 private:
  void PlayCityAnimation();
};

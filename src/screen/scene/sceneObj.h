#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "base/clsCoreObj.h"
#include "host/scene/model.h"

// The uid of something in a scene, once it has left tables and messages. 0 = none.
using ObjUid = std::uint32_t;
inline ObjUid ToObjUid(const Value& uid) { return static_cast<ObjUid>(uid.Int()); }

// Base of everything that stands in a 3-D scene: what the scene itself reads and asks of it. By
// itself it has no model and does nothing.
class clsBaseSceneObj : public clsCoreObj {
  GAME_CLASS(clsBaseSceneObj, clsCoreObj)

 public:
  void OnDestroy() override;  // a subclass calls the base last

  virtual void OnUpdate() {}    // one frame
  virtual void OnUpdateUI() {}  // one frame of its bars only, while slow motion holds it

  virtual void EnterWorld(double /*X*/, double /*Y*/) {}
  virtual Ref<Model> GetEntity() const { return {}; }
  // Sword and gun, each followed by its transformed look.
  virtual std::array<Ref<Model>, 4> GetWeapons() const { return {}; }
  virtual double GetRotationY() const { return 0; }
  virtual void SetRotationY(double /*radian*/) {}

  virtual Name GetCurState() const { return {}; }
  virtual void CallState(Name /*State*/, bool /*ForceReflesh*/ = false) {}
  virtual int GetThornState() const { return 0; }  // of the grapple line, 0 = none

  virtual bool IsBoss() const { return false; }
  virtual bool IsOnlyClient() const { return false; }  // a trigger that the server does not know

  // What the game server orders.
  virtual void AddCallMonster(const Value& /*Uid*/) {}  // one that dies with this fighter

  // As the scene's hero.
  virtual void OnBindUser() {}
  virtual void ResetBuffs() {}  // the server is about to tell them anew
  virtual bool IsAutoFightting() const { return false; }
  virtual void OnGuideIdDone(int /*GuideId*/, int /*Idx*/) {}
  virtual bool IsInAniCamera() const { return false; }  // an animation moves the camera
  virtual void OnCameraSlide() {}                       // the player moves it
  // Glides of the camera, over 9 frames unless told otherwise. The percentage is one of the scene's
  // usual distance.
  virtual void ChangeCameraDistance(double /*Percent*/, std::optional<int> /*NeedCount*/ = {}) {}
  virtual void ChangeCameraHeight(double /*Height*/, std::optional<int> /*NeedCount*/ = {}) {}
  virtual void ChangeCameraFov(double /*StFov*/, double /*TgFov*/,
                               std::optional<int> /*NeedCount*/ = {}) {}

  SAVE_VAR(Value, Uid)
  SAVE_VAR(double, Hp)
  SAVE_VAR(Name, WeaponType)    // "近战" or "远程"
  SAVE_VAR(bool, FollowCamera)  // turns with the camera
};

// From here on it reads as gone, though it is freed only at the end of the frame.
inline void clsBaseSceneObj::OnDestroy() {
  clsCoreObj::OnDestroy();
  CutRefs();
}

// A shot under way in a battle scene.
class clsBaseBullet : public clsCoreObj {
  GAME_CLASS(clsBaseBullet, clsCoreObj)

 public:
  // A subclass calls the base last. From then on the bullet reads as gone.
  void OnDestroy() override {
    clsCoreObj::OnDestroy();
    CutRefs();
  }
  virtual void OnUpdate() {}

  SAVE_VAR(Value, Uid)
  SAVE_VAR(Ref<clsBaseSceneObj>, Fighter)  // who has fired it
};

#pragma once

#include <vector>

#include "core/closure.h"
#include "host/scene/effect.h"
#include "host/scene/model.h"
#include "world/model/attachList.h"

class clsSceneObj;
struct ShapeRow;

// How a model is built anew.
struct Rebuild {
  bool Force = false;         // whatever the crowd of the city allows
  bool IsCallState = false;   // the caller sees to the state; else a new body goes idle
  bool IsTransModel = false;  // shows the element "fashion001"
};

// The model of a scene object: built from a shape, loaded, put into the world and given back.
class ObjBody {
 public:
  explicit ObjBody(clsSceneObj& owner) : m_Owner(owner) {}

  void OnCreate(const Value& Oci);
  void RefreshModelShow(int ShapeId, AttachList Attach, const Rebuild& how);
  void OnDestroy();

  Model* Get() const { return m_Model.Get(); }  // none for an object without a shape
  const ShapeRow* GetShape() const { return m_Shape; }
  bool IsLoadFinish() const { return m_IsLoadFinish; }
  bool IsNeedDelay() const { return m_NeedReloadBox || !m_IsLoadFinish; }  // it has no sockets yet
  // Now, or after whatever else waits for the model; never after the object.
  void WhenLoaded(Closure<void()> call);
  void SetScale(double scale);
  double GetPrimevalScale() const { return m_PrimevalScale; }  // while nothing scales it for a time
  void SetPrimevalScale(double scale);
  Name GetBoxPath() const;                    // its description file, as the loader takes it
  bool IsUiObj() const { return m_IsUiObj; }  // shows in a window, not in the world

  // The attachments that follow play along. An attack goes at the owner's attack speed, and the
  // next one of a combo loses nothing of a frame: else a little more speed would be of no use.
  void PlayAnimation(Name Action, bool IsLoop = false, bool IsAtk = false);
  void PlayAnimationToTime(double ms);
  void SetPace(double rate);  // of this animation and all that follow; 1 = their own

  void AddToWorld();
  void RemoveFromWorld();
  void LoadShadow();  // the blob under it
  void ReleaseShadow();

  bool __OnlyCityAni__ = false;  // set before creation: only the animations of the city are loaded
  bool m_bNotAsync = false;      // models are there at once
  bool m_BoxFullMode = false;    // all volumes even in the city, effects even in a window

 private:
  void RefreshAttach(const ShapeRow& shape, AttachList& Attach);
  void BuildModel(const ShapeRow& shape);
  void OnLoaded(const Rebuild& how);
  void LoadBox();
  void SetEffort();
  void RestoreAttackSpeed();

  clsSceneObj& m_Owner;
  const ShapeRow* m_Shape = nullptr;
  Hold<Model> m_Model;
  double m_PrimevalScale = 1;
  double m_Pace = 1;
  bool m_IsAtk = false;  // as is the present animation
  std::vector<Closure<void()>> m_WhenLoaded;
  bool m_NeedReloadBox = false;
  bool m_IsLoadFinish = true;
  bool m_IsNewModel = false;  // until it has loaded
  bool m_TrueShadow = false, m_bNoShadow = false, m_IsUiObj = false;
  Ref<Effect> m_EffectShadow;
};

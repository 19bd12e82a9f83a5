#pragma once

#include <vector>

#include "world/object/clsSceneObj.h"

struct OrbDrop {
  Vec3 TargetPos;
  double MaxTime = 10;  // seconds on the ground
  double Speed = 2000;  // units a second
  int EffectId = 1171;
};

// A soul orb. It weaves from its owner to a spot on the ground, and lies there until its time is up
// or the owner calls it in. It is only an effect, and never enters the world as an object.
class clsDropObj : public clsSceneObj {
  GAME_CLASS(clsDropObj, clsSceneObj)

 public:
  clsDropObj(clsSceneObj& owner, const OrbDrop& drop);

  void OnCreate(const Value& Oci) override;
  void OnUpdate() override;
  void OnDestroy() override;

  void StartFlyIn();
  bool BelongsTo(const clsSceneObj& fighter) const { return m_Owner == &fighter; }

 private:
  // From point to point, bent sideways as if it were thrown against a gravity.
  struct Leg {
    Vec3 from, to;
    double gravity;  // its sign is the side
    int frames;
    int frame = 0;
  };

  void InitPath();
  void StartLeg(const Vec3& to, double gravity, double speed);
  bool StepLeg();  // whether it has arrived
  void FlyOut();
  void FlyIn();
  void Lie();
  void Vanish();

  Ref<clsSceneObj> m_Owner;
  OrbDrop m_Drop;
  Ref<Effect> m_Orb;
  double m_OutGravity = 0, m_InGravity = 0;
  std::vector<Vec3> m_CheckPoints;  // still to set out for, the target last
  std::optional<Leg> m_Leg;         // none on the ground
  bool m_IsFlyingIn = false;
  int m_FramesLain = 0;
};

// Both need the owner to be in a scene.
void DropOrb(clsSceneObj& owner, const OrbDrop& drop);
int CallInOrbs(const clsSceneObj& owner);  // gives how many

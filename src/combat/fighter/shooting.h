#pragma once

#include <unordered_map>

#include "combat/missile/shot.h"
#include "host/scene/shape.h"

class clsBullet;
class clsItemData;
class clsMissile;
class Volume;
struct MissileRow;

// How a fighter fires missiles, and how the hero aims them.
class Shooting {
 public:
  explicit Shooting(clsBaseFighter& owner) : m_Owner(owner) {}

  static constexpr int kSkill = 2900;  // the hits of a gun count as it

  // Only on this client. Fails on an unknown missile; none outside a scene.
  clsBullet* EmitBullet(const Shot& shot);
  void ShootEmit(Shot shot);             // for a skill: online the other clients fire it too
  void DoShoot(const Volume& Bounding);  // for the missile key of an animation

  // The hero's gun, whose second place has a trigger of its own. Who stands plays the animation of
  // a shot, who walks fires without one.
  void PullTrigger(bool isSecond = false);
  void CheckMoveShoot();
  Ref<clsItemData> GetMagazine(bool isSecond) const;  // or none

  // What the server tells; an unknown missile is logged. The first is another client's ShootEmit.
  void OnCreateMissile(Shot shot);
  // One that the server drives, with its BUid and MUid. StartPos lies in the fighter's own frame.
  void OnServerMissile(Shot shot);

  // The pitch from there to what lies in the middle of the picture.
  double GetElevation(const Vec3& Pos, int MissileId) const;
  double GetPitch(const Vec3& Pos, int MissileId) const;  // that, if the player aims by hand

  void UpdateFireMode();            // the hero's sight or arc, in each frame
  int GetDefaultMissileId() const;  // 0 = none
  void OnDestroy();

  std::unordered_map<int, Ref<clsMissile>> m_Missiles;  // by id, the last of each `Single` one

 private:
  bool Fire(Shot shot);
  void FireLoaded(Shot shot);
  bool HoldsTrigger();
  void ShootAsAi(Shot shot);
  void ShootByHand(Shot shot, const MissileRow& row);
  bool IsAimedByHand() const;
  Vec3 AimPointOf(const MissileRow& row) const;
  double YawOf(const MissileRow& row, const Vec3& muzzle) const;
  double ThrowRateOf(const MissileRow& row, const Vec3& muzzle) const;
  void ShowArc(const MissileRow& row);

  clsBaseFighter& m_Owner;
  int m_CurMissileId = 0;   // of the last shot of the hero's gun
  double m_LastShot = 0;    // ms
  bool m_IsSecond = false;  // the trigger that is pulled, or was last
  Hold<Shape> m_ShapeNode;
};

// What a weapon that has been broken through so often still lacks. None for an unknown item.
std::shared_ptr<const UnActiveSpecials> ThirdGetUnActiveSpecialInfo(int ItemId, int BreakTime);

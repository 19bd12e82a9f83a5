#pragma once

#include <optional>

#include "combat/fighter/fighter.h"
#include "combat/missile/missileBody.h"
#include "combat/missile/missileFlight.h"
#include "core/pool.h"
#include "host/scene/walkGrid.h"

class clsBullet;
struct SkillInfo;

// Percentages of a missile's damage, 100 being neutral.
struct DamageBonus {
  double inherited = 100;  // the total of the missile that has sent it out
  double gravity = 100, distance = 100, time = 100, jump = 100, plain = 100, slaughter = 100;

  double GetTotalDamageBonus() const;
};

// The shot, and what a missile may have from the one that sends it out.
struct MissileInfo : Shot {
  MissileInfo() = default;
  explicit MissileInfo(const Shot& shot) : Shot(shot) {}

  double RadianZ = 0;
  std::optional<Vec3> SpeedDir;
  Ref<clsBaseFighter> CenterTarget;
  double InitDamageBonus = 100;
  double ArmourPiercingRate = 0;
  bool IsOnlyHitTarget = false;
  bool WasAimed = false;        // at a target, which may have gone since
  bool NoCanDoubleHit = false;  // it is a follow-up itself
};

// Whom a missile may strike, and how. Its behaviours set them.
struct StrikeRules {
  int MaxHitTimes = 1;     // on one fighter
  double HitInterval = 1;  // ms between two of them
  double HitDelay = 0;     // ms of flight before the first
  bool CanHitSelfCamp = false;
  bool CheckRushNoHurt = false;  // not who dodges
  bool DisableCollision = false;
  // The bonus for each fighter of one frame. With it all are struck, and it bursts once.
  std::optional<double> slaughter;
  // Up and away, in place of the volume's.
  std::optional<std::pair<double, double>> RepelSpeed, RepelAirSpeed;
  PoolVector<ResourceAmount> OpResume;  // for the shooter, from each hit
};

// One projectile of a shot. It ends with its life, at a burst, and when its shooter has left.
// The row's behaviours (behaviours.h) change its public parts.
class clsMissile : public Tracked {
 public:
  enum class HitType { None, Fighter, Terrain };

  // The bullet has its shooter.
  clsMissile(clsBullet& bullet, const MissileInfo& creation);

  void OnUpdate();
  void OnDestroy();
  bool IsDestroyed() const { return m_bDestroyed; }

  ObjUid GetUid() const { return m_Uid; }
  clsBullet& GetBullet() const { return m_Bullet; }
  // Even one that leaves during a strike stays in memory for the rest of that frame.
  clsBaseFighter& GetFighter() const { return m_Fighter; }
  double GetCurTotalLife() const { return m_TotalLife * LifetimeRate / 100; }
  double GetSecondsOfLeg() const;

  // ---- What it has met

  bool CheckHit(const clsBaseFighter& fighter) const;  // whether it may strike that one now
  void CountPausesDown();                              // by one frame; else they never end
  clsBaseFighter* GetHitter() const { return m_IntersectEnemy.Get(); }  // none after the terrain
  const Vec3& GetDstPoint() const { return m_DstPoint; }                // where it was struck
  const std::optional<SceneHit>& GetTerrainHit() const { return m_TerrainHit; }  // the last

  // ---- Parts

  const MissileRow& row;
  MissileInfo info;
  MissileFlight flight{row};
  MissileBody body;
  StrikeRules rules;
  DamageBonus bonus;
  PoolVector<SubMissile> SubMissiles;  // besides those of its row
  double LifetimeRate = 100;           // percent
  int CurJumpTimes = 0, MaxJumpTimes = 1;

 private:
  struct Contact {
    clsBaseFighter* fighter;
    Vec3 point;
    int PartId;
    const HitData* key = nullptr;   // of the striking volume
    std::optional<Vec3> AtkBoxPos;  // none for a ray
  };
  struct Struck {
    ObjUid target;
    int HitTimes = 0;
    int pause = 0;  // frames
  };

  // Life: missile.cpp
  void InitByFlyingType();
  void RunInitPhase();
  bool RunUpdatePhase();
  void BeginLeg();
  void Load();
  bool IsLifeOver() const;
  void RunEndPhase();
  const Value& GetValueCache();

  // Collision: missileCollision.cpp
  void CheckCollision();
  bool StrikeFighters();
  PoolVector<Contact> FindContacts();
  std::optional<Contact> Touch(clsBaseFighter& fighter) const;
  void CheckTerrain();

  // Strikes and bursts: missileStrikes.cpp
  const Struck* FindStruck(const clsBaseFighter& fighter) const;
  int UpdateHitRecord(const clsBaseFighter& fighter);
  void Strike(const Contact& contact, int HitObjCount);
  HitInfo MakeHit(const Contact& contact);
  bool IsBreakHit();
  void DoDamage(clsBaseFighter& target, HitInfo& hit) const;
  void ShowHit(clsBaseFighter& target, HitInfo& hit) const;
  void Boom();
  bool CheckDestory() const;

  // Further missiles: missileSpawning.cpp
  void OnSubMissilesCall();
  bool CanCallSubMissile(const SubMissile& entry) const;
  MissileInfo GeneMissile(const SubMissile& entry) const;
  bool AimAtSomebodyNear(MissileInfo& child, const SubMissile& entry);

  clsBullet& m_Bullet;
  clsBaseFighter& m_Fighter;  // the bullet knows whether it is still there
  const ObjUid m_Uid;
  const SkillInfo* const m_Skill;  // or none
  const std::shared_ptr<const SpecialIdQue> m_SpecialIdQue;
  Value m_ValueCache;  // a table, once a phase of the skill has run

  int m_DelayFrames = 0;
  bool m_bLoad = false, m_bDestroyed = false;
  bool m_bNeedReset = false;  // it has been sent on: the next frame begins a new leg
  double m_TotalLife;
  std::int64_t m_ShootTime;
  PoolVector<bool> m_CalledSubMissile;  // the row's, then its own

  PoolVector<Struck> m_HitRecord;
  HitType m_HitType = HitType::None;  // of the last
  Ref<clsBaseFighter> m_IntersectEnemy;
  Vec3 m_DstPoint;
  std::optional<SceneHit> m_TerrainHit;
  std::int64_t m_LastSceneHitTime = 0;  // ms
  double m_BreakHitTime = 0;            // its life at the first strike while the extra speed fades
};

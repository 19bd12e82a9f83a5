#pragma once

#include <memory>

#include "base/module.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/shot.h"
#include "core/pool.h"

class clsBase3DScene;
class clsMissile;
struct MissileInfo;

// One shot: its first missile and all that come of it. The scene of its shooter owns it, and it
// ends when the last of them has.
class clsBullet : public clsBaseBullet {
  GAME_CLASS(clsBullet, clsBaseBullet)

 public:
  static constexpr double kDamagerAttenuation = 20;

  clsBullet();
  ~clsBullet() override;

  // Fails on an unknown missile, and then leaves nothing behind. None outside a scene.
  static clsBullet* Fire(clsBaseFighter& shooter, const Shot& shot);

  void OnUpdate() override;
  void OnDestroy() override;
  bool IsDestroyed() const { return m_bDestroyed; }

  const Shot& GetShot() const { return m_Shot; }
  clsBaseFighter* GetShooter() const { return m_Shooter.Get(); }  // none once it has left
  // Of a missile that leaves the shooter: that itself for one that circles it.
  Ref<clsBaseFighter> TargetFor(int MissileId, const Ref<clsBaseFighter>& given) const;
  // The ended ones go with the next update.
  const PoolVector<std::unique_ptr<clsMissile>>& GetMissiles() const { return m_Missiles; }
  // It moves from the next update on. Nothing happens once the shot or its shooter is gone.
  void AddMissile(const MissileInfo& info);

  // Gives the percent of its damage that the shot keeps against that fighter: each further strike
  // of one missile takes some away.
  double RecordStrike(ObjUid target, bool isFirst);

  double DamagerAttenuation = kDamagerAttenuation;
  int DoubleHits = 0;  // missiles that are still to come

 private:
  struct Struck {
    ObjUid target;
    double CurDamage = 100;
  };

  Shot m_Shot;
  Ref<clsBaseFighter> m_Shooter;
  clsBase3DScene* m_CurScene = nullptr;
  PoolVector<std::unique_ptr<clsMissile>> m_Missiles;
  PoolVector<Struck> m_HitRecord;
  bool m_bDestroyed = false;
};

// What all shots of a run share.
class Shots : public Module {
 public:
  // The first two count down from the top, away from the server's.
  ObjUid GenBulletUid() { return --m_BulletUid; }
  ObjUid GenMissileUid() { return --m_MissileUid; }
  int GenThornUid() { return ++m_ThornUid; }

  bool ClaimStartSound();  // true once in a frame

 private:
  ObjUid m_BulletUid = 4294967295, m_MissileUid = 4294967295;
  int m_ThornUid = 0;
  std::int64_t m_StartSoundTime = -1;  // ms
};

Shots& shots();

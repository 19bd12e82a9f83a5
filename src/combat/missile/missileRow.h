#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/hitInfo.h"
#include "combat/missile/shot.h"

struct AudioRow;
struct EffectRow;
struct MissileBehaviour;
struct MissileRow;

// A behaviour with its parameters.
struct SpecialFuncRow {
  static const RowTable<SpecialFuncRow> kTable;
  void Read(RowReader& in);

  // By place, from 1.
  double Param(std::size_t place, double otherwise) const {
    return place <= Params.size() ? Params[place - 1].value_or(otherwise) : otherwise;
  }
  double Abs(std::size_t place, double otherwise) const {
    return std::abs(Param(place, otherwise));
  }

  Name ApiName;
  const MissileBehaviour* behaviour = nullptr;
  std::vector<std::optional<double>> Params;  // none for what is no number
  std::optional<double> Priority;             // of those with one name, only the lowest runs
};

// The special functions of a missile, by phase and in the order in which they run.
struct SpecialIdQue {
  std::vector<const SpecialFuncRow*> init, update, boom;
  bool chains = false;     // a fighter does not end it
  bool bounces = false;    // and it may return to one that it has struck
  bool ricochets = false;  // the terrain does not end it
};

// A missile that another one sends out, once in each leg.
struct SubMissile {
  enum class When {
    Never,
    Life,       // so many ms
    Distance,   //
    End,        //
    Hit,        // 0 at once, 1 after a fighter, 2 after the terrain
    LifeOrEnd,  // from the shooter's muzzle
    Reloaded,   // at somebody near the shooter, who then waits so many frames
  };
  When condition{};
  double parameter = 0;
  int id = 0;
};

struct MissileRow {
  static const RowTable<MissileRow> kTable;
  void Read(RowReader& in);

  enum class Move { Line, Parabola, Circle, CircleShooter, Follow };
  enum class Bounding { Sphere = 1, Box, File };
  enum class Through { Nothing, Fighters, Everything, Terrain };  // what does not end it
  enum class Aim { Sight, Arc, Nothing };                         // what the hero sees
  static constexpr int kLevel = 1;  // the Type that is never aimed up or down

  // Without those that `inactive` lists for this missile. The full one is made once.
  std::shared_ptr<const SpecialIdQue> GetSpecialIdQue(const UnActiveSpecials* inactive) const;
  bool Circles() const { return MoveType == Move::Circle || MoveType == Move::CircleShooter; }

  int id = 0;
  double LifeTime = 0;   // ms of one leg
  double InitDelay = 0;  // ms before it shows and moves
  bool Single = false;   // a fighter's next one ends it
  std::vector<Id<SpecialFuncRow>> SpecialFuncIds;
  std::vector<SubMissile> SubMissiles;

  // ---- Motion

  Move MoveType{};
  // A line: units a second. A parabola: units a second over the ground, the first rise, gravity.
  // A circle: degrees a second, radius.
  std::array<double, 3> MoveParams{};
  Vec3 InitPos;  // right, up and ahead of where it is fired
  Vec3 InitDir;  // yaw, pitch and roll; the table gives degrees
  std::optional<::FlyingType> FlyingType;

  // ---- What it strikes

  std::optional<::TargetType> TargetType;
  Through ThroughType{};
  bool isRay = false;  // strikes with its step, not with a volume
  Bounding BoundingType = Bounding::Sphere;
  std::array<double, 3> BoundingSize{};  // of a sphere, the radius
  Vec3 BoundingPos;
  Vec3 BoundingRot;                     // the table gives degrees
  std::optional<int> BoundingLifetime;  // frames
  Name BoxPath;
  std::shared_ptr<const HitData> hit;  // of its own volume
  Name AttackAttr;                     // for a shot without an element

  // ---- Looks and sounds

  std::vector<Id<EffectRow>> BulletEffectID;  // by element: none, fire, thunder, ice, wind
  bool EffectLoop = false;
  Id<EffectRow> MuzzleEffectID, HitTerrainEffectID, BoomEffectID;
  Id<AudioRow> StartAudioId, MoveAudioId, BoomAudioId;

  // ---- For its shooter

  bool IsNeedTarget = false;
  bool IsBullet = false;  // takes the element of the hero's weapon
  Aim FireMode{};
  int Type = 0;
  std::vector<ResourceAmount> UsePoint, RecoverPoint;  // for a shot, and from each hit

 private:
  mutable std::shared_ptr<const SpecialIdQue> m_FullQue;
};

// What is wrong with an id in a table that does not read it as one, or an empty text.
std::string MistakeInMissileId(int MissileId);

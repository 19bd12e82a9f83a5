#pragma once

#include <cstdint>
#include <memory>

#include "core/handle.h"
#include "core/name.h"
#include "core/pool.h"
#include "host/nullObject.h"
#include "host/scene/solid.h"

class AnimNode;
class ClipInfo;
class VolumeTrack;
struct HitData;  // the game's own: the host only hands it back

// What a hit volume does, as the description files number it.
enum class VolumeKind : std::uint32_t {
  None = 16777215,
  Attack = 16711680,
  Defence = 65280,
  Block = 9608345,
  Missile = 255,
  Warning = 16776960,
};

enum class VolumeShape { Sphere, Box };

struct VolumeKey {
  double ms = 0;
  VolumeKind kind = VolumeKind::None;
  Vec3 position;
  double radius = 0;  // of a sphere
  Vec3 size;          // of a box, from side to side
  Vec3 rotation;
  bool collides = false;  // takes part in body collision
  int partId = 0;         // of the breakable part that a defence volume belongs to
  Name element;           // of the mesh, which shows that part
  std::shared_ptr<const HitData> data;
};

// A hit volume as one key of its track sets it. It goes where its model goes.
class Volume : public Tracked {
 public:
  Volume(const VolumeTrack& track, VolumeKey key);
  explicit Volume(std::nullptr_t) {}
  static Volume& Null() { return FreshNull<Volume>(); }

  double Ms() const { return m_Key.ms; }  // from which it is in force
  VolumeShape GetShape() const { return m_Shape; }
  VolumeKind GetKind() const { return m_Key.kind; }
  bool Collides() const { return m_Key.collides; }
  int PartId() const { return m_Key.partId; }  // 0 = of none
  Name Element() const { return m_Key.element; }
  // The record given with the key, or none. Never a copy of it: callers key on its identity.
  const HitData* Data() const { return m_Key.data.get(); }

  // In the world, at the model's present size.
  double Radius() const;  // 0 for a box
  Vec3 Size() const;      // from side to side
  double Yaw() const;
  Vec3 WorldPosition() const { return Place().origin; }
  Vec3 ToWorld(const Vec3& point) const { return Place().ToWorld(point); }
  Vec3 ToLocal(const Vec3& point) const { return Place().ToLocal(point); }
  Solid GetSolid() const;

 private:
  friend class ClipInfo;
  friend class VolumeTrack;

  Transform Place() const;
  Solid SolidAt(const Transform& place) const;

  const AnimNode* m_Node = nullptr;
  Name m_Bone;
  VolumeShape m_Shape = VolumeShape::Sphere;
  VolumeKey m_Key;
  Transform m_OnBone;
};

// A volume on a bone over the time of a clip: the last key passed is in force until the next one.
class VolumeTrack : public Tracked {
 public:
  VolumeTrack(ClipInfo* clip, VolumeShape shape, Name bone)
      : m_Clip(clip), m_Shape(shape), m_Bone(bone) {}
  explicit VolumeTrack(std::nullptr_t) : VolumeTrack(nullptr, VolumeShape::Sphere, {}) {}
  static VolumeTrack& Null() { return FreshNull<VolumeTrack>(); }

  void AddKey(VolumeKey key);
  Volume* At(double ms) const;            // none before the first key
  double ReachOf(VolumeKind kind) const;  // over the ground from the root of a model at scale 1

 private:
  friend class AnimNode;
  friend class ClipInfo;
  friend class Volume;

  ClipInfo* m_Clip;
  VolumeShape m_Shape;
  Name m_Bone;  // empty = the model's root
  bool m_Removed = false;
  PoolVector<std::unique_ptr<Volume>> m_Volumes;  // by time
};

/*
 * Places hit volumes in the world and keeps the keys of a track in order of time. The offset from
 * the bone is worked out once, when the volume is made; bone and model are asked anew for each
 * query, so the answers follow the model. At finds the key in force by binary search and depends
 * on the order that AddKey keeps.
 */
#include "host/scene/volume.h"

#include <algorithm>
#include <cmath>

#include "host/scene/animNode.h"

Volume::Volume(const VolumeTrack& track, VolumeKey key)
    : m_Node(track.m_Clip->m_Node),
      m_Bone(track.m_Bone),
      m_Shape(track.m_Shape),
      m_Key(std::move(key)),
      m_OnBone(Transform::Of(m_Key.position, m_Key.rotation, 1)) {}

double Volume::Radius() const { return m_Key.radius * Place().Scale(); }

Vec3 Volume::Size() const { return m_Key.size * Place().Scale(); }

double Volume::Yaw() const {
  const Transform place = Place();
  // The heading of the volume's z axis over the ground: (1, 0, 0) gives a quarter turn, in line
  // with Transform::Of.
  return std::atan2(place.z.x, place.z.z);
}

Solid Volume::GetSolid() const { return SolidAt(Place()); }

Solid Volume::SolidAt(const Transform& place) const {
  return GetShape() == VolumeShape::Box ? Solid::Box(place, m_Key.size * 0.5)
                                        : Solid::Sphere(place.origin, m_Key.radius * place.Scale());
}

Transform Volume::Place() const {
  if (!m_Node) return m_OnBone;
  if (m_Bone.Empty()) return m_Node->WorldTransform() * m_OnBone;
  // Read from the right: from the volume to its bone, then to the model's root, then to the world.
  return m_Node->WorldTransform() * m_Node->VolumePlace(m_Bone) * m_OnBone;
}

void VolumeTrack::AddKey(VolumeKey key) {
  if (!m_Clip) return;
  // A key with the same time as others goes behind them, so At returns the one added last.
  const auto later = std::ranges::upper_bound(
      m_Volumes, key.ms, {},
      [](const std::unique_ptr<Volume>& volume) { return volume->m_Key.ms; });
  Volume& added = **m_Volumes.insert(later, std::make_unique<Volume>(*this, std::move(key)));
  m_Clip->NoteVolumeKey(added);
}

double VolumeTrack::ReachOf(VolumeKind kind) const {
  double reach = 0;
  for (const auto& volume : m_Volumes) {
    if (volume->GetKind() != kind) continue;
    const Solid solid = volume->SolidAt(m_Clip->m_Node->VolumePlace(m_Bone) * volume->m_OnBone);
    // A box counts with the sphere around it, so its reach may come out too long but not too
    // short. A centre at x = 3, z = 4 with reach 1 gives 6.
    reach = std::max(reach, std::hypot(solid.centre.x, solid.centre.z) + solid.reach);
  }
  return reach;
}

Volume* VolumeTrack::At(double ms) const {
  const auto later = std::ranges::upper_bound(
      m_Volumes, ms, {}, [](const std::unique_ptr<Volume>& volume) { return volume->m_Key.ms; });
  // With keys at 0 and 200 ms, 199 still gives the first and 200 the second.
  return later == m_Volumes.begin() ? nullptr : std::prev(later)->get();
}

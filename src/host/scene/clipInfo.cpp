#include "host/scene/clipInfo.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/scene/animNode.h"

namespace {

double UsualLength(std::string_view clip) {
  for (const std::string_view weapon : {"sw_", "sc_", "gun_"}) {
    if (clip.starts_with(weapon)) clip.remove_prefix(weapon.size());
  }
  const auto begins = [clip](std::string_view word) { return clip.starts_with(word); };
  if (begins("jump_start")) return 99;
  if (begins("hurt") || begins("jump") || begins("bounce") || clip.ends_with("_re")) return 330;
  if (begins("run") || begins("walk") || begins("turn")) return 660;
  return 990;
}

}  // namespace

ClipInfo::ClipInfo(AnimNode* node, Name name)
    : m_Node(node), m_Name(name), m_UsualLength(UsualLength(name.Text())) {}

double ClipInfo::GetOriTime() const {
  if (m_Node && (m_Length == 0 || m_Original)) m_Length = m_Node->Length(*this);
  return m_Length;
}

void ClipInfo::SetDefenceName(Name clip) {
  m_DefenceName = clip;
  if (m_Node) ++m_Node->m_Changes;
}

void ClipInfo::AddSpeed(double ms, double rate) {
  m_Speeds.Set(ms, rate);
  if (m_Node) m_Node->m_QuietUntil = 0;
}

void ClipInfo::AddSpeedKey(double ms, double rate) {
  m_SpeedKeys.Set(ms, rate);
  AddSpeed(ms, rate);
  NoteKey(ms);
}

void ClipInfo::AddRoot(double ms, const Vec3& point) {
  m_Root.Set(ms, point);
  NoteKey(ms);
}

void ClipInfo::AddScale(double ms, double scale) {
  m_Scales.Set(ms, scale);
  NoteKey(ms);
}

void ClipInfo::AddHeightShare(double ms, double percent) {
  m_HeightShares.Set(ms, percent);
  NoteKey(ms);
}

void ClipInfo::AddCamera(double ms, const Vec3& source, const Vec3& target, double mode) {
  m_Cameras.Set(ms, {source.ToList(), Table::List({target.x, target.y, target.z, mode})});
  NoteKey(ms);
}

void ClipInfo::AddText(double ms, Name event, const Value& data) {
  AddCue({ms, 0, event, data, {}});
}

void ClipInfo::AddEffect(double ms, std::shared_ptr<const EffectStart> effect) {
  AddCue({ms, 0, {}, {}, std::move(effect)});
}

void ClipInfo::AddCue(Cue cue) {
  cue.order = static_cast<unsigned>(m_Cues.size());
  NoteKey(cue.ms);
  const auto later = std::ranges::upper_bound(m_Cues, cue.ms, {}, &Cue::ms);
  m_Cues.insert(later, std::move(cue));
}

const Cue* ClipInfo::CueAfter(double ms, unsigned order) const {
  const auto next = std::ranges::partition_point(m_Cues, [ms, order](const Cue& cue) {
    return cue.ms < ms || (cue.ms == ms && cue.order <= order);
  });
  return next == m_Cues.end() ? nullptr : &*next;
}

Ref<VolumeTrack> ClipInfo::AddVolume(VolumeShape shape, Name bone) {
  if (!m_Node) return {};
  return m_Volumes.emplace_back(std::make_unique<VolumeTrack>(this, shape, bone));
}

void ClipInfo::Clear() {
  m_SpeedKeys = m_Speeds = m_Scales = m_HeightShares = {};
  m_Root = {};
  m_Cameras = {};
  m_Cues.clear();
  m_Volumes.clear();
  m_Strikes.clear();
  m_LastKey = m_LastVolumeKey = 0;
  NoteKey(0);
  SetDefenceName({});
}

bool ClipInfo::HasMovement() const {
  return !m_Root.Empty() || !m_Scales.Empty() || !m_HeightShares.Empty() || !m_Cameras.Empty();
}

void ClipInfo::NoteKey(double ms) {
  m_LastKey = std::max(m_LastKey, ms);
  m_Length = 0;
  if (m_Node) m_Node->m_QuietUntil = 0;
}

void ClipInfo::NoteVolumeKey(Volume& volume) {
  const double ms = volume.m_Key.ms;
  NoteKey(ms);
  m_LastVolumeKey = std::max(m_LastVolumeKey, ms);
  ++m_Node->m_Changes;
  const VolumeKind kind = volume.GetKind();
  if (kind == VolumeKind::Defence) m_Node->m_BodyReach.reset();
  if (kind == VolumeKind::Attack || kind == VolumeKind::Missile) m_Strikes.push_back(&volume);
  if (kind == VolumeKind::Missile) AddCue({ms, 0, "__missile__"_n, &volume, {}});
}

const VolumeSet& ClipInfo::InForce() const {
  if (!m_Node) return m_InForce;
  const double ms = m_Node->GetTime();
  if (m_ChosenAtChanges != m_Node->m_Changes || ms < m_ChosenFrom || ms >= m_ChosenUntil) {
    ChooseVolumes(ms);
    PlaceVolumes();
  } else if (m_PlacedAtMoves != m_Node->Moves()) {
    PlaceVolumes();
  }
  return m_InForce;
}

void ClipInfo::ChooseVolumes(double ms) const {
  m_ChosenAtChanges = m_Node->m_Changes;
  m_ChosenUntil = std::numeric_limits<double>::infinity();
  m_ChosenFrom = -m_ChosenUntil;
  m_InForce.entries.clear();
  for (const auto& track : m_Volumes) {
    if (track->m_Removed) continue;
    if (Volume* const volume = track->At(ms)) {
      m_InForce.entries.push_back({volume});
      m_ChosenFrom = std::max(m_ChosenFrom, volume->Ms());
    }
    for (const auto& key : track->m_Volumes) {
      if (key->Ms() > ms) m_ChosenUntil = std::min(m_ChosenUntil, key->Ms());
    }
  }
}

void ClipInfo::PlaceVolumes() const {
  m_PlacedAtMoves = m_Node->Moves();
  auto& [entries, around] = m_InForce;
  Vec3 sum;
  double count = 0;
  for (auto& [volume, solid] : entries) {
    solid = volume->GetSolid();
    if (volume->GetKind() == VolumeKind::None) continue;
    sum = sum + solid.centre;
    ++count;
  }
  around = Solid::Sphere(sum * (1 / std::max(count, 1.0)), 0);
  for (const auto& [volume, solid] : entries) {
    if (volume->GetKind() == VolumeKind::None) continue;
    around.reach =
        std::max(around.reach, math::distance3(around.centre, solid.centre) + solid.reach);
  }
}

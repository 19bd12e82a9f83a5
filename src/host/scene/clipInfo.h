#pragma once

#include <memory>

#include "core/pool.h"
#include "host/scene/keyList.h"
#include "host/scene/volume.h"

// An effect that a clip starts on its way.
struct EffectStart {
  Name file;
  Name clip;
  Name socket;  // empty = the model's root
  double speed = 1;
  double scale = 1;
  Vec3 position;
  Vec3 rotation;
  bool delByChange = false;  // goes when the clip changes
  bool relyUpdate = false;   // moves on only with the model
  bool specialTag = false;   // played by restricted models too
};

// What happens when a clip reaches a time: an event for the game, or an effect.
struct Cue {
  double ms = 0;
  unsigned order = 0;  // of adding, decides among equal times
  Name event;
  Value data;
  std::shared_ptr<const EffectStart> effect;
};

struct CameraKey {
  Value source;  // {x, y, z}
  Value target;  // {x, y, z, mode}
};

// The hit volumes of a clip as their keys have set them by now, where they are now.
struct VolumeSet {
  struct Entry {
    Volume* volume;
    Solid solid;
  };
  PoolVector<Entry> entries;  // in the order of their making
  Solid around;               // a sphere that holds all that have a kind
};

// The data of one clip of one model: speeds, events, movement of root and camera, hit volumes.
// Times are ms from the start of the clip.
class ClipInfo : public Tracked {
 public:
  ClipInfo(AnimNode* node, Name name);
  explicit ClipInfo(std::nullptr_t) : ClipInfo(nullptr, {}) {}
  static ClipInfo& Null() { return FreshNull<ClipInfo>(); }

  Name GetName() const { return m_Name; }
  double GetOriTime() const;  // length, speeds ignored
  // The clip on whose defence volumes the model is struck while this one plays; empty = "tpose".
  Name GetDefenceName() const { return m_DefenceName; }
  void SetDefenceName(Name clip);

  // A change of speed during play. Unlike a key of the description it says nothing about the clip's
  // length, and it lasts only until the model is reset.
  void AddSpeed(double ms, double rate);

  // Of keys at one time the last one given counts. Speeds change in steps; root, scale and height
  // share change evenly from one key to the next.
  void AddSpeedKey(double ms, double rate);
  void AddRoot(double ms, const Vec3& point);
  void AddScale(double ms, double scale);
  void AddHeightShare(double ms, double percent);
  void AddCamera(double ms, const Vec3& source, const Vec3& target, double mode);

  void AddText(double ms, Name event, const Value& data);
  void AddEffect(double ms, std::shared_ptr<const EffectStart> effect);

  Ref<VolumeTrack> AddVolume(VolumeShape shape, Name bone = {});  // bone empty = the model's root

  // For the window: the volumes with which the clip strikes or shoots.
  const PoolVector<const Volume*>& Strikes() const { return m_Strikes; }

  bool IsBare() const { return m_Cues.empty() && m_Volumes.empty(); }  // no events, no volumes
  void Clear();  // forgets all keys, events and volumes

 private:
  friend class AnimNode;  // which plays it
  friend class Effect;
  friend class Volume;
  friend class VolumeTrack;

  bool HasMovement() const;  // of root, scale, height or camera
  void NoteKey(double ms);
  void NoteVolumeKey(Volume& volume);
  const VolumeSet& InForce() const;  // at the model's present time
  void ChooseVolumes(double ms) const;
  void PlaceVolumes() const;
  void AddCue(Cue cue);
  const Cue* CueAfter(double ms, unsigned order) const;  // or none

  AnimNode* m_Node;
  Name m_Name;
  Name m_DefenceName;
  ClipInfo* m_Original = nullptr;  // of an alias
  KeyList<double> m_SpeedKeys;     // as described
  KeyList<double> m_Speeds;        // in force
  KeyList<Vec3> m_Root;
  KeyList<double> m_Scales;
  KeyList<double> m_HeightShares;
  KeyList<CameraKey> m_Cameras;
  PoolVector<Cue> m_Cues;  // by time and order
  PoolVector<std::unique_ptr<VolumeTrack>> m_Volumes;
  PoolVector<const Volume*> m_Strikes;
  double m_UsualLength;
  double m_LastKey = 0;  // time of the last key or event
  double m_LastVolumeKey = 0;
  mutable double m_Length = 0;  // once worked out
  // The same volumes are in force from one key to the next, and lie still while the model does.
  mutable VolumeSet m_InForce;
  mutable double m_ChosenFrom = 0, m_ChosenUntil = 0;
  mutable unsigned m_ChosenAtChanges = 0, m_PlacedAtMoves = 0;
};

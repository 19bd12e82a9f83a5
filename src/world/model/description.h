#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "core/nameMap.h"
#include "host/scene/clipInfo.h"
#include "world/model/hitData.h"

// What the game adds to a model or an effect: one file below setting/bounding/. Times are ms from
// the start of the clip, angles radians. Tracks and events of an unknown ClassName are skipped.

// A place on a bone where things hang.
struct SocketRecord {
  void Read(RowReader& in);

  Name name;  // may be written as the record's key
  Name Bone;  // empty = the model's root
  Vec3 Position;
  Vec3 Rotation;
  double Scale = 1;
};

// A sphere or a box over the time of an animation.
struct TrackRecord {
  void Read(RowReader& in);

  struct Key : VolumeKey {
    void Read(RowReader& in);
  };

  std::optional<VolumeShape> shape;
  Name SocketName;  // or a bone; empty = the model's root
  std::vector<Key> keys;
};

// An effect, or a cue for the model's owner. A sound is the cue "Audio".
struct EventRecord {
  void Read(RowReader& in);

  bool IsSound() const { return Text == "Audio"_n; }

  double Time = 0;
  Name Text;
  Value UserData;
  std::shared_ptr<const EffectStart> effect;
};

// How an animation moves its owner and the hero's camera, by time.
struct TransformRecord {
  void Read(RowReader& in);

  struct Shot {
    void Read(RowReader& in);

    Vec3 Src;
    Vec3 Dst;
    double Fixed = 0;
  };

  std::map<double, Vec3> Position;
  std::map<double, double> Scale;
  std::map<double, double> PositionY;  // percent of the height above the ground that is taken away
  std::map<double, Shot> Camera;
};

struct AnimationRecord {
  void Read(RowReader& in);

  Name ClipName;        // empty = the clip of the record's own name
  Name UseDefenceName;  // empty = "tpose"
  std::vector<TrackRecord> Bounding;
  std::vector<EventRecord> Event;
  std::map<double, double> Speed;
  TransformRecord Transform;
};

struct ModelDescription {
  static const RowTable<ModelDescription> kTable;
  void Read(RowReader& in);
  bool Knows(Name animation) const;  // it is listed, or known to be missing
  // For one that is not listed: "atk02" is the second of its blows. None for what never strikes.
  const AnimationRecord* BlowFor(Name animation) const;

  std::vector<SocketRecord> Socket;
  // With those of StandIn.Animation that the file does not list itself.
  NameMap<AnimationRecord> Animation;
  // For the animations that skills ask for and that are not listed at all. First comes what the
  // description StandIn.Tricks has under that name, or "throws" for "throws/fire", then those that
  // StandIn.Blows names, or else StandIn.Attack.
  Name tricks;
  std::vector<AnimationRecord> blows;
  std::vector<Name> undrawn;     // some of these, which are known to be missing
  std::optional<double> radius;  // of the owner: the last idle key of "tpose" tells it
};

bool IsDrawn(Name animation);
// For rows that name animations which have to be there: the table check tells of one that no model
// has.
void CheckAnimations(RowReader& in, Name field, std::span<const Name> names);

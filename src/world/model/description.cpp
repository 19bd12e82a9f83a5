#include "world/model/description.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "record/feedbackRow.h"
#include "screen/render/audioRow.h"
#include "screen/render/effectRow.h"
#include "world/model/boxMgr.h"

const RowTable<ModelDescription> ModelDescription::kTable("setting/bounding", FilePerRow());

namespace {

// Play gets along with what is passed here: only the table check tells of it.
void Advise(RowReader& in, const Value& field, std::string text) {
  if (in.IsTableCheck()) in.Complain(field, std::move(text));
}

template <class Row>
void ExpectRow(RowReader& in, int id) {
  Id<Row> checked;
  in.Convert(id, checked);
}

void ReadKeyTime(RowReader& in, double& Time) {
  REQUIRED_FIELDS(in, Time);
  if (std::fmod(Time, Host::kFrameMs) != 0)
    Advise(in, "Time", "is no whole number of frames, each 33 ms");
}

// The UserData of a volume key.
struct KeyData : HitData {
  void Read(RowReader& in) {
    FIELDS(in, AtkBoxIndex, FrameIndex, DamageId, DamageTimes, HitType, AtkDir, Stiff, SelfHitStop,
           SufferHitStop, NoHitAct, AtkRound, IsIgnoreParry, DeadType, SpeedY, SpeedZ, AirSpeedY,
           AirSpeedZ, AtkType, HitBladeFlashDir, HitEffectId, AudioId, NoEffect, MissileId,
           MissileSerialNum, PartId, Element);
    double Length, Width, PosX, PosZ;  // the editor's
    FIELDS(in, Length, Width, PosX, PosZ);
  }

  int PartId = 0;
  Name Element;
};

void CheckHitIds(RowReader& in, const std::shared_ptr<const HitData>& hit) {
  ExpectRow<EffectRow>(in, hit->HitEffectId);
  ExpectRow<AudioRow>(in, hit->AudioId);
  in.CheckLater([hit] { return BoxMgrInst().MistakeIn(*hit); });
}

void ReadCue(RowReader& in, EventRecord& event) {
  REQUIRED_FIELDS(in, event.Text);
  const int id = text::ToNumber(event.UserData["Param1"_n].Text()).Int();
  if (event.Text == "combatbroadcast"_n) ExpectRow<FeedbackRow>(in, id);
  if (event.Text == "cameraeffect"_n) ExpectRow<EffectRow>(in, id);
}

void ReadSoundCue(RowReader& in, EventRecord& event) {
  Id<AudioRow> AudioId;
  bool DelByChange = false, SpecialTag = false;
  FIELDS(in, AudioId, DelByChange, SpecialTag);
  Value RelyUpdate, Position;  // the editor writes them for sounds too
  FIELDS(in, RelyUpdate, Position);

  event.Text = "Audio"_n;
  event.UserData = table::add(
      event.UserData.AsTable(),
      Table{{"AudioId", AudioId.Key()}, {"DelByChange", DelByChange}, {"SpecialTag", SpecialTag}});
}

// An effect of the second kind is a file with one play, which has the file's name.
std::shared_ptr<const EffectStart> ReadEffectStart(RowReader& in, bool isFx) {
  EffectStart start;
  in.Required("FileName", start.file);
  in.Required(isFx ? "FileName" : "PlayName", start.clip);
  in.Field("SocketName", start.socket);
  FIELDS(in, start.speed, start.scale, start.position, start.rotation, start.delByChange,
         start.relyUpdate, start.specialTag);
  bool AttachFull;  // the host keeps every effect on its socket
  FIELDS(in, AttachFull);
  return std::make_shared<const EffectStart>(start);
}

struct StandInRecord {
  void Read(RowReader& in) { FIELDS(in, Socket, Animation, Undrawn, Attack, Blows, Tricks); }

  std::vector<SocketRecord> Socket;
  NameMap<AnimationRecord> Animation;
  std::vector<Name> Undrawn;
  std::optional<AnimationRecord> Attack;
  std::vector<Name> Blows;
  Name Tricks;
};

std::optional<double> RadiusOf(const AnimationRecord& body) {
  std::optional<double> radius;
  for (const TrackRecord& track : body.Bounding) {
    for (const VolumeKey& key : track.keys) {
      if (key.kind != VolumeKind::None) continue;
      radius = track.shape == VolumeShape::Box ? std::max(key.size.x, key.size.z) : key.radius;
    }
  }
  return radius;
}

// The first name in the record that leads nowhere, as a text.
std::string LooseNameIn(const AnimationRecord& record, const ModelDescription& model) {
  const AnimationRecord* const clip = model.Animation.Find(record.ClipName);
  if (clip && clip != &record && !clip->ClipName.Empty()) {
    return record.ClipName.Str() + " is no clip but an alias";
  }
  if (!record.UseDefenceName.Empty() && !model.Animation.Has(record.UseDefenceName)) {
    return "no animation " + record.UseDefenceName.Str();
  }
  for (const EventRecord& event : record.Event) {
    const Name socket = event.effect ? event.effect->socket : Name();
    if (socket.Empty() || std::ranges::count(model.Socket, socket, &SocketRecord::name)) continue;
    return "no socket " + socket.Str();
  }
  return {};
}

}  // namespace

void SocketRecord::Read(RowReader& in) {
  if (in.Key().IsText()) {
    in.Key(name);
  } else {
    REQUIRED_FIELDS(in, name);
  }
  FIELDS(in, Bone, Position, Rotation, Scale);
}

void TrackRecord::Key::Read(RowReader& in) {
  std::shared_ptr<const KeyData> UserData;
  ReadKeyTime(in, ms);
  in.Required("EBName", kind);
  FIELDS(in, position, UserData);
  in.Field("Sphere_Radius", radius);
  in.Field("Sphere_Collision", collides);
  in.Field("Box_Size", size);
  in.Field("Box_Rotation", rotation);
  if (!UserData) return;

  partId = UserData->PartId;
  element = UserData->Element;
  if (kind != VolumeKind::Attack && kind != VolumeKind::Missile) return;
  data = UserData;
  CheckHitIds(in, data);
}

void TrackRecord::Read(RowReader& in) {
  Name ClassName;
  FIELDS(in, ClassName, SocketName);
  if (ClassName == "ExtBoundingBox"_n) shape = VolumeShape::Box;
  if (ClassName == "ExtBoundingSphere"_n) shape = VolumeShape::Sphere;
  if (!shape) {
    Advise(in, "ClassName", "is no kind of volume");
    return in.IgnoreRest();
  }
  in.Rest(keys);
  if (!std::ranges::is_sorted(keys, {}, &Key::ms))
    Advise(in, 1, "the keys are not in order of time");
}

void EventRecord::Read(RowReader& in) {
  Name ClassName;
  FIELDS(in, ClassName, UserData);
  ReadKeyTime(in, Time);
  if (ClassName == "ExtEventText"_n) {
    ReadCue(in, *this);
  } else if (ClassName == "ExtEventAudio"_n) {
    ReadSoundCue(in, *this);
  } else if (ClassName == "ExtEventMissile"_n) {
    Text = "__missile__"_n;
  } else if (ClassName == "ExtEventEffect"_n || ClassName == "ExtEventFx"_n) {
    effect = ReadEffectStart(in, ClassName == "ExtEventFx"_n);
  } else {
    Advise(in, "ClassName", "is no kind of event");
    in.IgnoreRest();
  }
}

void TransformRecord::Shot::Read(RowReader& in) { REQUIRED_FIELDS(in, Src, Dst, Fixed); }

void TransformRecord::Read(RowReader& in) { FIELDS(in, Position, Scale, PositionY, Camera); }

void AnimationRecord::Read(RowReader& in) {
  FIELDS(in, ClipName, UseDefenceName, Bounding, Event, Speed, Transform);
  std::erase_if(Bounding, [](const TrackRecord& track) { return !track.shape; });
  std::erase_if(Event,
                [](const EventRecord& event) { return !event.effect && event.Text.Empty(); });
  for (const auto& [time, rate] : Speed) {
    if (rate <= 0) in.Complain("Speed", "a clip cannot stand still or run backwards");
  }
}

void ModelDescription::Read(RowReader& in) {
  StandInRecord StandIn;
  FIELDS(in, Socket, Animation, StandIn);
  for (auto& [name, record] : StandIn.Animation) {
    if (!Animation.Has(name)) Animation[name] = std::move(record);
  }
  for (SocketRecord& socket : StandIn.Socket) {
    if (!std::ranges::count(Socket, socket.name, &SocketRecord::name)) Socket.push_back(socket);
  }
  undrawn = std::move(StandIn.Undrawn);
  tricks = StandIn.Tricks;
  for (const Name name : StandIn.Blows) {
    const AnimationRecord* const own = Animation.Find(name);
    if (!own) {
      in.Complain("StandIn", "no animation " + name.Str());
      continue;
    }
    blows.push_back(*own);
    if (own->ClipName.Empty()) blows.back().ClipName = name;
  }
  if (blows.empty() && StandIn.Attack) blows.push_back(std::move(*StandIn.Attack));
  if (const AnimationRecord* body = Animation.Find("tpose"_n)) radius = RadiusOf(*body);

  if (!in.IsTableCheck()) return;
  for (const auto& [name, record] : Animation) {
    const std::string mistake = LooseNameIn(record, *this);
    if (!mistake.empty()) in.Complain("Animation", name.Str() + ": " + mistake);
  }
}

bool ModelDescription::Knows(Name name) const {
  return Animation.Has(name) || std::ranges::count(undrawn, name) > 0;
}

const AnimationRecord* ModelDescription::BlowFor(Name animation) const {
  if (blows.empty()) return nullptr;
  const char last = animation.Empty() ? '1' : animation.Text().back();
  return &blows['1' <= last && last <= '9' ? (last - '1') % blows.size() : 0];
}

bool IsDrawn(Name animation) {
  for (const ModelDescription& model : ModelDescription::kTable) {
    if (model.Knows(animation)) return true;
  }
  return false;
}

void CheckAnimations(RowReader& in, Name field, std::span<const Name> names) {
  for (const Name name : names) {
    in.CheckLater(
        field, [name] { return IsDrawn(name) ? "" : "no model has the animation " + name.Str(); });
  }
}

#include "world/model/boxMgr.h"

#include <algorithm>

#include "base/client.h"
#include "base/setting.h"
#include "core/text.h"
#include "screen/render/poolMgr.h"
#include "world/model/description.h"

namespace {

void InstallSockets(AnimNode& node, const ModelDescription& description) {
  for (const SocketRecord& socket : description.Socket) {
    node.AddSocket(socket.name, socket.Bone, socket.Position, socket.Rotation, socket.Scale);
  }
}

// The clip that plays the record, emptied for it. None if the node lacks the clip.
Ref<ClipInfo> ClipFor(AnimNode& node, Name name, const AnimationRecord& record) {
  if (!record.ClipName.Empty()) node.Alias(name, record.ClipName);
  const Ref<ClipInfo> clip = node.Info(name);
  if (clip) clip->Clear();
  return clip;
}

void LogMissingClip(const std::string& heading, Name animation) {
  if (host().app.GetPlatform() != Platform::Desktop) return;
  std::string line = heading + ' ' + animation.Str();
  for (const std::string& call : CallStack().Names()) line += "\n  " + call;
  host().app.Log(line);
}

// So that an attack box begins in front of its fighter and ends no nearer than `reach`, both in the
// model's own size.
VolumeKey StretchedTo(std::optional<double> reach, VolumeKey key, double scale) {
  constexpr double kArm = 100;
  if (!reach || key.kind != VolumeKind::Attack) return key;
  const double from = std::min(-key.position.z - key.size.z / 2, kArm / scale);
  const double to = std::max(-key.position.z + key.size.z / 2, *reach / scale);
  key.size.z = to - from;
  key.position.z = -(from + to) / 2;
  return key;
}

// Block spheres also make up the height of the model.
void InstallVolumes(AnimNode& node, ClipInfo& clip, const AnimationRecord& record, bool onlyBlocks,
                    std::optional<double> reach = {}) {
  clip.SetDefenceName(record.UseDefenceName);
  double height = 0;
  for (const TrackRecord& track : record.Bounding) {
    Ref<VolumeTrack> volume;
    for (const VolumeKey& key : track.keys) {
      const bool blocks = key.kind == VolumeKind::Block;
      if (onlyBlocks && !blocks) continue;
      if (!volume) volume = clip.AddVolume(*track.shape, track.SocketName);
      volume->AddKey(StretchedTo(reach, key, node.GetScale()));
      if (blocks) height += 2 * key.radius;
    }
  }
  if (height > 0) node.hints.maxHeight = height;
}

void InstallEvents(ClipInfo& clip, const AnimationRecord& record, bool onlySoundsAndEffects) {
  for (const EventRecord& event : record.Event) {
    if (event.effect) {
      clip.AddEffect(event.Time, event.effect);
    } else if (!onlySoundsAndEffects || event.IsSound()) {
      clip.AddText(event.Time, event.Text, event.UserData);
    }
  }
}

void InstallSpeeds(ClipInfo& clip, const AnimationRecord& record) {
  for (const auto& [ms, rate] : record.Speed) clip.AddSpeedKey(ms, rate);
}

void InstallTransform(ClipInfo& clip, const TransformRecord& keys) {
  for (const auto& [ms, point] : keys.Position) clip.AddRoot(ms, point);
  for (const auto& [ms, scale] : keys.Scale) clip.AddScale(ms, scale);
  for (const auto& [ms, percent] : keys.PositionY) clip.AddHeightShare(ms, percent);
  for (const auto& [ms, shot] : keys.Camera) clip.AddCamera(ms, shot.Src, shot.Dst, shot.Fixed);
}

void InstallInFull(AnimNode& node, Name name, const AnimationRecord& record,
                   std::optional<double> reach = {}) {
  const Ref<ClipInfo> clip = ClipFor(node, name, record);
  if (!clip) return;
  InstallVolumes(node, *clip, record, false, reach);
  InstallEvents(*clip, record, false);
  InstallSpeeds(*clip, record);
  InstallTransform(*clip, record.Transform);
}

void LoadBoxSimpleMode(Model& model, const ModelDescription& description, bool cityOnly) {
  for (const auto& [name, record] : description.Animation) {
    if (cityOnly && !std::ranges::count(CITY_ANI_TBL(), name)) continue;
    const Ref<ClipInfo> clip = ClipFor(model, name, record);
    if (!clip) {
      LogMissingClip("-----Animation Error", name);
      continue;
    }
    InstallVolumes(model, *clip, record, true);
    InstallEvents(*clip, record, true);
  }
}

}  // namespace

clsBoxMgr& BoxMgrInst() { return Client::Current().Get<clsBoxMgr>(); }

const std::vector<Name>& CITY_ANI_TBL() {
  static const std::vector<Name> names{"idle_city", "run_city", "runstop_city"};
  return names;
}

clsBoxMgr::clsBoxMgr() { Client::Current().Provide<ModelSockets>(*this); }

std::optional<double> clsBoxMgr::LoadBox(const Ref<Model>& model, Name file, BoxMode mode) {
  const ModelDescription* const description = Describe(file);
  if (!description || !model) return std::nullopt;
  InstallSockets(*model, *description);

  if (mode == BoxMode::SocketsOnly) {
    for (const auto& [name, record] : description->Animation) {
      if (!record.ClipName.Empty()) model->Alias(name, record.ClipName);
    }
    return std::nullopt;
  }
  const bool inFull = mode == BoxMode::Full;
  if (poolMgr().NeedLoadBoxCharacter(model, inFull)) {
    if (inFull) {
      for (const auto& [name, record] : description->Animation) InstallInFull(*model, name, record);
    } else {
      LoadBoxSimpleMode(*model, *description, mode == BoxMode::CityOnly);
    }
  }
  return inFull ? description->radius : std::nullopt;
}

void clsBoxMgr::LoadBox(const Ref<Effect>& effect, Name file) {
  const ModelDescription* const description = Describe(file);
  if (!description || !effect) return;
  InstallSockets(*effect, *description);
  for (const auto& [name, record] : description->Animation) InstallInFull(*effect, name, record);
}

void clsBoxMgr::LoadSingleAnimation(const Ref<Model>& model, Name file, Name animation,
                                    bool withSockets) {
  const ModelDescription* const description = Describe(file);
  if (!description || !model) return;
  if (withSockets) InstallSockets(*model, *description);

  const AnimationRecord* const record = description->Animation.Find(animation);
  if (!record) return;
  if (!record->ClipName.Empty()) model->Alias(animation, record->ClipName);
  const Ref<ClipInfo> clip = model->Info(animation);
  if (!clip) return LogMissingClip("-------LoadSingleAnimation Error", animation);
  InstallSpeeds(*clip, *record);
  // A pooled model may have them from an earlier owner.
  if (clip->IsBare()) InstallEvents(*clip, *record, true);
}

void clsBoxMgr::ProvideAttack(const Ref<Model>& model, Name file, Name animation, double reach) {
  const ModelDescription* const description = Describe(file);
  if (!description || description->blows.empty() || description->Animation.Has(animation)) return;
  const Ref<ClipInfo> clip = model->Info(animation);
  if (!clip || !clip->IsBare()) return;
  if (const AnimationRecord* const trick = FindTrick(*description, animation)) {
    InstallInFull(*model, animation, *trick);
  } else {
    InstallInFull(*model, animation, *description->BlowFor(animation), reach);
  }
}

const AnimationRecord* clsBoxMgr::FindTrick(const ModelDescription& description, Name animation) {
  const std::string_view name = animation.Text();
  const std::size_t slash = name.find('/');
  const ModelDescription* const tricks =
      Describe(slash == name.npos ? description.tricks : Name(name.substr(0, slash)));
  return tricks ? tricks->Animation.Find(animation) : nullptr;
}

const HitData* clsBoxMgr::FindHit(Name file, Name animation, int AtkBoxIndex) {
  const ModelDescription* const description = Describe(file);
  if (!description) return nullptr;
  const AnimationRecord* record = description->Animation.Find(animation);
  if (!record) record = FindTrick(*description, animation);
  if (!record) record = description->BlowFor(animation);
  if (!record) return nullptr;
  for (const TrackRecord& track : record->Bounding) {
    for (const VolumeKey& key : track.keys) {
      if (key.kind != VolumeKind::Attack || !key.data) continue;
      if (key.data->AtkBoxIndex == AtkBoxIndex) return key.data.get();
    }
  }
  return nullptr;
}

std::string clsBoxMgr::MistakeIn(const HitData& hit) const {
  for (const HitCheck& check : m_HitChecks) {
    if (std::string mistake = check(hit); !mistake.empty()) return mistake;
  }
  return {};
}

void clsBoxMgr::ReleaseCache() {
  m_Cache.Clear();
  setting().UpdateFolder(ModelDescription::kTable.path);
}

const ModelDescription* clsBoxMgr::Describe(Name file) {
  if (file.Empty()) return nullptr;
  if (const auto* const known = m_Cache.Find(file)) return *known;
  const Value number = text::ToNumber(file.Text());
  const ModelDescription* const read = ModelDescription::kTable.Find(number ? number : file);
  if (!read) host().app.Log("cannot read setting/bounding/" + file.Str());
  return m_Cache[file] = read;
}
